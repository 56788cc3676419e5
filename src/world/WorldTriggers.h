#pragma once

#include "core/IntersetionUtil.h"
#include "engine/base/Fields.h"

#include <memory>

namespace morvane {

class AFrameworkBase;
class AWorldNode;
class World;
struct BaseEventParameter;

// An authored box that fires action events on the nodes that touch it.
struct WorldTriggerParamter {
    static const WorldTriggerParamter DEF;

    std::string name;
    int32_t typeFlags = 0;           // a bit `1 << EActorType` for each node type that fires it
    int16_t triggetCnt = 0;          // how often it may fire; 0 or less is unlimited
    Vector3 position, eulerAngle;    // added to those of the owner, if it has one
    Vector3 aabb_min, aabb_max;      // in the trigger's own space
    std::vector<std::string> events; // command strings
    FIELDS(name, typeFlags, triggetCnt, position, eulerAngle, aabb_min, aabb_max, events)

    std::vector<std::shared_ptr<BaseEventParameter>> runtimeEvents; // shared by copies of this record

    bool IsValid() const { return !events.empty() && SquaredLength(aabb_max - aabb_min) > 0; }
    void Create(AFrameworkBase* pFramework); // builds `runtimeEvents` unless they exist; skips bad commands
};

// The triggers of a world. There is no entering or leaving: a node fires a trigger in every frame in which it touches
// it. The world checks each node after its update, and fires the touches after the last node.
//
//     int id = world.AddTrigger(nullptr, plate);      // fixed in the world; with an owner it moves and dies with that
//     node
class WorldTriggers {
public:
    struct WorldTriggerData {
        int id = 0; // 0 once it is removed
        Ref<AWorldNode> owner;
        WorldTriggerParamter parameter;
        int triggerCnt = 0;

        FVector3 GetPosition() const;
        FVector3 GetEulerAngle() const;
        void Clear();
    };

    explicit WorldTriggers(World* pWorld) : m_pWorld(pWorld) {}

    // Returns the trigger's id, or 0 if it has no volume or no valid event. After a change of the list, the next node's
    // check is skipped.
    int AddTrigger(AWorldNode* pOwner, WorldTriggerParamter parameter);
    void RemoveTrigger(int id);
    void RemoveTrigger(AWorldNode* pOwner); // null removes all fixed triggers
    void Clear();

    void TriggerCheck(AWorldNode* pNode);
    void Update();

private:
    // A trigger with its box as last placed in the world.
    struct Volume {
        FVector3 worldCenter;
        FFloat sizeSqr;
        int32_t typeFlags = 0;
        bool hasOwner = false;
        std::shared_ptr<WorldTriggerData> data;
        FVector3 position, eulerAngle;
        FVector3 center, half;
        FMatrix4x4 matrix;

        void Place(const FVector3& newPosition, const FVector3& newEulerAngle);
        bool FollowOwner();
        bool IsTouched(AWorldNode& node, const FVector3& sweepStart) const;
    };
    struct FrameTrigger {
        Ref<AWorldNode> pChecker;
        std::shared_ptr<WorldTriggerData> data; // an event may remove its own trigger
    };

    template<class Test> bool RemoveWhere(Test test);
    void Fire(AWorldNode& node, WorldTriggerData& data);

    std::vector<Volume> m_vTriggers; // in the order added
    std::vector<FrameTrigger> m_vFrameTriggereds;
    int m_nTriggerAUTOID = 0;
    bool m_bDirtyList = false;
    World* m_pWorld; // the owner
};

}
