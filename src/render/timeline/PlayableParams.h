#pragma once

#include "actionevent/BaseEventParameter.h"
#include "render/camera/ShadowDistanceOverride.h"
#include "render/timeline/IUserTrackAsset.h"

namespace morvane {

class Actor;
enum class EActionStateType : uint8_t;

enum class EPlayableParamType { ActorAction, ActorKill, ActorDestroy, Shake, ShadowDistance, Count };

// One thing that an actor clip does to its track while it plays. A step whose subject is missing is skipped silently.
class BasePlayableParam {
public:
    virtual ~BasePlayableParam() = default;

    virtual EPlayableParamType GetParamType() const = 0;
    virtual void Reset() = 0; // lets it act again
    // One evaluation, in seconds of the clip. `bEditor` is set while the director is scrubbed instead of playing.
    // Returns true if it acted.
    virtual bool OnExcude(IUserTrackAsset& userTrack, float time, float duration, bool bEditor) = 0;
    virtual void OnStart(IUserTrackAsset& /*userTrack*/) {}             // the run starts
    virtual void OnStop(IUserTrackAsset& /*userTrack*/) {}              // the clip has reached its end; may come twice
    [[nodiscard]] virtual bool FormString(std::string_view strCmd) = 0; // reads what follows the colon
    virtual void Destroy() {}                                           // the run ends
};

// "0:type,tag,times[,name[,1]]" starts an action of the track's actor. With a name it also plays the animator's state
// of that full path, at the clip's time if the last value is 1.
class ActorActionParam : public BasePlayableParam {
public:
    std::string actionName;
    EActionStateType actionStateType{};
    int nTag = 0;
    int ExcudeTimes = 0; // 0: in every evaluation; above 0: in the first ExcudeTimes + 1; below 0: never
    bool SyncDuration = false;

    EPlayableParamType GetParamType() const override { return EPlayableParamType::ActorAction; }
    void Reset() override { m_nTriggedTimes = ExcudeTimes; }
    bool OnExcude(IUserTrackAsset& userTrack, float time, float duration, bool bEditor) override;
    bool FormString(std::string_view strCmd) override;

private:
    uint32_t m_nActionNameID = 0;
    int m_nTriggedTimes = 0;
};

// Acts on the track's actor in the first evaluation only.
class ActorOnceParam : public BasePlayableParam {
public:
    void Reset() override { m_bTrigged = false; }
    bool OnExcude(IUserTrackAsset& userTrack, float time, float duration, bool bEditor) override;
    bool FormString(std::string_view strCmd) override;

private:
    virtual void Act(Actor& actor) const = 0;

    bool m_bTrigged = false;
};

// "1" kills the actor.
class ActorKillParam : public ActorOnceParam {
public:
    EPlayableParamType GetParamType() const override { return EPlayableParamType::ActorKill; }

private:
    void Act(Actor& actor) const override;
};

// "2" removes the actor from the world.
class ActorDestroyParam : public ActorOnceParam {
public:
    EPlayableParamType GetParamType() const override { return EPlayableParamType::ActorDestroy; }

private:
    void Act(Actor& actor) const override;
};

// "3:ix,iy,iz,hx,hy,hz[,1]" shakes the bound transform, more and more until the clip ends.
class ShakeParam : public BasePlayableParam {
public:
    Vector3 intense;     // x is along the transform's forward axis, y along its up axis, z along its right axis
    Vector3 hertz;       // radians per second
    bool revert = false; // returns to its position at the clip's end

    EPlayableParamType GetParamType() const override { return EPlayableParamType::Shake; }
    void Reset() override;
    bool OnExcude(IUserTrackAsset& userTrack, float time, float duration, bool bEditor) override;
    void OnStart(IUserTrackAsset&) override { Reset(); }
    void OnStop(IUserTrackAsset& userTrack) override;
    bool FormString(std::string_view strCmd) override;

private:
    Ref<Transform> m_pTransform;
    Vector3 m_BackupPosition;
};

// "4:curve" drives the shadow distance of the current pipeline asset, and restores it when the run ends.
class ShadowDistanceParam : public BasePlayableParam {
public:
    SharedCurve distance; // over the clip, from 0 to 1

    EPlayableParamType GetParamType() const override { return EPlayableParamType::ShadowDistance; }
    void Reset() override { m_Shadows.Restore(); }
    bool OnExcude(IUserTrackAsset& userTrack, float time, float duration, bool bEditor) override;
    bool FormString(std::string_view strCmd) override;
    void Destroy() override { m_Shadows.Restore(); }

private:
    ShadowDistanceOverride m_Shadows;
};

namespace PlayableParamUtl {
// Parses a type code, a colon and that type's values. Returns null, silently, if the string is malformed.
std::unique_ptr<BasePlayableParam> NewParam(std::string_view strCmd);
std::unique_ptr<BasePlayableParam> NewParam(EPlayableParamType type); // null for Count and unknown values
}

}
