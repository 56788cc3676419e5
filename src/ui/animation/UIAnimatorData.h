#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"
#include "ui/animation/DeclareKit.h"
#include "ui/tween/VeskTweenerProperty.h"
#include "ui/tween/VeskTweenUtil.h"

namespace morvane {

enum class ELogicController : uint8_t { Widget, UICamera, GameCamera };
enum class UIAnimatorElementType : int { POSITION, ROTATE, SCALE, PIVOT, COLOR, ALPAH, COUNT };
enum class UIAnimatorEventType : int { Sound, Shake, Active, None };

namespace UIAnimatorUtil {
int GetElementTypeTrackCount(UIAnimatorElementType type); // the number of floats that it animates
}

// Carried for the game's scripts: playback does not act on events.
struct UIAnimatorEvent {
    UIAnimatorEventType _eType = UIAnimatorEventType::Sound;
    float _fTriggerTime = 0;
    std::string strParameter = {};
    FIELDS(_eType, _fTriggerTime, strParameter)
};

// What every track of a UI animation has: the object that it moves. Times are seconds.
struct UIBaseParameter {
    virtual ~UIBaseParameter() = default;

    ELogicController eControllerType = ELogicController::Widget;
    bool isFullPath = false;
    bool bFirstParent = true; // moves the animation's own widget; otherwise one below it, found by tag or name
    std::string strControllerName;
    int controllerTag = 0;

    virtual float GetTrackDuration() const { return 0; }
    virtual float GetTrackFirst() const { return 0; }
    virtual float GetTimelineLength() const { return GetTrackFirst() + GetTrackDuration(); }

    FIELDS(eControllerType, isFullPath, bFirstParent, strControllerName, controllerTag)
};

// A track that eases one property. The fields mean what they do in VeskTweenerParam.
struct UIAnimatorParameter : UIBaseParameter {
    using Base = UIBaseParameter;

    UIAnimatorElementType type = UIAnimatorElementType::POSITION;
    VeskTweenerProperty from, to; // world positions are multiplied by the canvas's scale factor
    float time = 0;
    EEaseType transition = EEaseType::VESK_LINEAR;
    EQuationType equation = EQuationType::VESK_EASE_IN;
    bool pingpong = false;
    float delay = 0;
    int loop = 0; // 0 repeats for ever
    int delay_times = 0;
    bool bLocal = false;
    bool bOffset = true;   // the values are offsets from the backed-up value
    bool bRecover = false; // restores the backed-up value when the animation ends
    float finalValue = 1, initialValue = 0;
    AnimationCurve lerpCurve;
    std::vector<UIAnimatorEvent> EventList;

    float GetTrackDuration() const override { return time; }
    float GetTrackFirst() const override { return delay; }

    FIELDS(type, from, to, time, transition, equation, pingpong, delay, loop, delay_times, bLocal, bOffset, bRecover,
        finalValue, initialValue, lerpCurve, EventList)
};

// A track that moves an object or camera through key frames.
struct UITargetBindTrackParameter : UIBaseParameter {
    using Base = UIBaseParameter;

    struct SplineData {
        float time = 0;
        DeclareKit::Floats propertys; // packed by dataDeclare

        int CompareTo(int /*type*/, const SplineData& other) const { return (time > other.time) - (time < other.time); }
        FIELDS(time, propertys)
    };

    int dataDeclare = DeclareKit::InTag_OutTag_Pos_Euler;
    std::vector<SplineData> datas; // in ascending order of time

    bool HasProperty(eDeclareType type) const { return DeclareKit::HasDeclare(type, dataDeclare); }
    float GetTrackDuration() const override { return datas.empty() ? 0 : datas.back().time - datas.front().time; }
    float GetTrackFirst() const override { return datas.empty() ? 0 : datas.front().time; }

    // Access a field of one key. An index out of range reads as missing and is not written.
    [[nodiscard]] bool GetFloat(eDeclareType type, int index, float& value) const;
    [[nodiscard]] bool GetVector3(eDeclareType type, int index, Vector3& value) const;
    void SetFloat(eDeclareType type, int index, float value);
    void SetVector3(eDeclareType type, int index, const Vector3& value);

private:
    bool HasKey(int index) const { return index >= 0 && index < std::ssize(datas); }

    FIELDS(dataDeclare, datas)
};

// One UI animation: tracks that play together.
struct UIAnimatorGroupData {
    int nID = 0;
    std::string desc;
    float fSpeed = 1;
    std::vector<UIAnimatorParameter> Parameters;
    std::vector<UITargetBindTrackParameter> BindTracks;

    float GetTrackLength() const; // the end of the last track's first cycle

    FIELDS(nID, desc, fSpeed, Parameters, BindTracks)
};

// Groups are shared, so that an animation keeps playing when its asset is unloaded.
using UIAnimatorGroup = std::shared_ptr<UIAnimatorGroupData>;

struct UIAnimatorData {
    std::vector<UIAnimatorGroup> datas;
    FIELDS(datas)
};

// The asset with all UI animations of a game.
class UIAnimatorAssets : public DataAsset {
    TYPE(UIAnimatorAssets, DataAsset)
public:
    std::vector<UIAnimatorGroup> animations;
    FIELDS(animations)
};

// Authored curves for the game's scripts.
class CurveComponent : public Component {
    TYPE(CurveComponent, Component)
public:
    std::vector<AnimationCurve> Curves;
    FIELDS(Curves)
};

// Authored poses for the game's scripts.
class TransformInfo : public Component {
    TYPE(TransformInfo, Component)
public:
    struct TInfo {
        Vector3 LocalPostion, LocalRotation, LocalScale;
        FIELDS(LocalPostion, LocalRotation, LocalScale)
    };
    std::vector<TInfo> infos;
    FIELDS(infos)
};

}
