#pragma once

#include "core/FVector.h"
#include "core/UserData.h"
#include "engine/base/OrderedMap.h"

#include <array>

namespace engine {
class EngineObject;
class Transform;
}

namespace morvane {

class ActionNewPool;
class AFrameworkBase;
class AWorldNode;
struct BoundFrame;
class BuffPool;
class EventPool;
class SkillPool;
struct IAttrParam;
struct RunPoint;

// Scratch containers for use within one call. They are emptied after each late update but keep their capacity, so a
// frame's queries do not allocate. Never hold one across frames or across a call that uses the same container. Main
// thread only.
class BaseShareFrameParams : public Object {
    TYPE(BaseShareFrameParams, Object)
public:
    std::vector<uint8_t> catchByteList;
    std::vector<int64_t> longCatchList;
    OrderedMap<int, int> catchIntMapStats;
    OrderedSet<IUserData*> catchUserDataSet;
    OrderedMap<std::string, int> stringCatchStatsMap;
    std::vector<IUserData*> catchUserDataList;
    std::vector<Transform*> catchTransforms;
    std::vector<EngineObject*> catchEngineObjs;
    std::vector<int> catchIntList;
    std::vector<Vector3> catchPoints;
    std::vector<FVector3> catchFPoints;
    std::vector<Vector2Int> catchPointInt2Ds;
    std::vector<Vector3Int> catchPointInt3Ds;
    OrderedSet<Vector3Int> catchPointInt3DSets;
    std::vector<int> LogicArgvs;
    OrderedSet<int> intCatchSet;
    OrderedSet<int64_t> longCatchSet;
    OrderedSet<std::string> stringCatchSet;
    std::vector<std::string> stringCatchList;

    AFrameworkBase* m_pFramework = nullptr; // the owner
    void ClearLogicTemp();

protected:
    virtual void OnClearLogicTemp() {}
};

// The additional scratch containers of a framework with a world.
class ShareFrameParams : public BaseShareFrameParams {
    TYPE(ShareFrameParams, BaseShareFrameParams)
public:
    ShareFrameParams();
    ~ShareFrameParams() override;

    std::vector<AWorldNode*> catchNodeList;
    std::vector<RunPoint> catchRunPoints; // the points of a path
    std::vector<IAttrParam*> attrParamsList;
    std::vector<const BoundFrame*> catchActionFrames;
    std::array<FFloat, 37> arrAttrs; // one value per attribute; never cleared

    EventPool& eventPool();
    ActionNewPool& actioNewPool();
    BuffPool& buffPool();
    SkillPool& skillPool();

protected:
    void OnClearLogicTemp() override;

private:
    std::unique_ptr<EventPool> m_vEventPool;
    std::unique_ptr<ActionNewPool> m_pActionNewPool;
    std::unique_ptr<BuffPool> m_pBuffPool;
    std::unique_ptr<SkillPool> m_pSkillPool;
};

}
