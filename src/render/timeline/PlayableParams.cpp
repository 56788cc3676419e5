/*
 * Turns the command strings of actor clips into step objects and runs those steps against a
 * track's actor, binder or the current pipeline asset. NewParam picks the step by its type code,
 * and FormString fills it from the remaining text and arms it through Reset. OnExcude then works
 * from the clip's time, with what it must remember between evaluations kept in the step itself: a
 * counter, a flag, a rest position or an override. Reset has to run before a step can act afresh,
 * and OnStop or Destroy undoes what is meant to be temporary.
 */
#include "render/timeline/PlayableParams.h"

#include "actionevent/EventHelper.h"
#include "actor/Actor.h"
#include "engine/animation/Animator.h"
#include "engine/base/Numbers.h"
#include "engine/base/Trim.h"
#include "engine/math/Vector.h"
#include "engine/render/pipeline/PipelineAsset.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace morvane {

// ---- Parsing

std::unique_ptr<BasePlayableParam> PlayableParamUtl::NewParam(EPlayableParamType type) {
    switch (type) {
    case EPlayableParamType::ActorAction: return std::make_unique<ActorActionParam>();
    case EPlayableParamType::ActorKill: return std::make_unique<ActorKillParam>();
    case EPlayableParamType::ActorDestroy: return std::make_unique<ActorDestroyParam>();
    case EPlayableParamType::Shake: return std::make_unique<ShakeParam>();
    case EPlayableParamType::ShadowDistance: return std::make_unique<ShadowDistanceParam>();
    default: return nullptr;
    }
}

std::unique_ptr<BasePlayableParam> PlayableParamUtl::NewParam(std::string_view strCmd) {
    strCmd = Trim(strCmd);

    // Without a colon the whole text serves as both code and values. So "1" is a complete command,
    // because its step ignores the values, while "3" fails for want of six numbers.
    const size_t colon = strCmd.find(':');
    std::string typeText(strCmd.substr(0, colon));
    std::erase_if(typeText, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
    const std::optional<int32_t> code = ParseNumber<int32_t>(typeText);

    // The cast may produce a value outside the enum; the switch's default turns that into null.
    std::unique_ptr<BasePlayableParam> param = code ? NewParam(static_cast<EPlayableParamType>(*code)) : nullptr;
    if (!param || !param->FormString(colon == strCmd.npos ? strCmd : strCmd.substr(colon + 1))) return nullptr;
    return param;
}

// ---- Actions

bool ActorActionParam::FormString(std::string_view strCmd) {
    const std::vector<std::string> parts = BaseEventParameter::CheckParameter(strCmd);
    // The first three values must be present, but one that is not a number counts as 0 instead of
    // failing the command.
    if (parts.size() < 3) return false;

    actionStateType = static_cast<EActionStateType>(ParseNumber<int32_t>(parts[0]).value_or(0));
    nTag = ParseNumber<int32_t>(parts[1]).value_or(0);
    ExcudeTimes = ParseNumber<int32_t>(parts[2]).value_or(0);
    actionName = parts.size() > 3 ? parts[3] : "";
    SyncDuration = parts.size() > 4 && parts[4] == "1";

    // 0 means that there is no animator state to play, and OnExcude then leaves the animator
    // alone.
    m_nActionNameID = actionName.empty() ? 0 : HashName(actionName);
    Reset();
    return true;
}

bool ActorActionParam::OnExcude(IUserTrackAsset& userTrack, float time, float, bool bEditor) {
    // The counter blocks once it is below zero. With ExcudeTimes 2 it lets 2, 1 and 0 pass, which
    // makes three runs; with 0 it is not counted down and so never blocks.
    if (m_nTriggedTimes < 0) return false;
    if (ExcudeTimes > 0) --m_nTriggedTimes;

    // A name wins over a tag, and a tag over the bare type. The run is already counted, even if
    // the track has no actor yet.
    if (auto* actor = As<Actor>(userTrack.GetUserPointer())) {
        if (!actionName.empty()) actor->StartActionByName(actionName);
        else if (nTag != 0) actor->StartActionByTag(actionStateType, nTag);
        else actor->StartActionByType(actionStateType);
    }

    Animator* animator = m_nActionNameID != 0 ? userTrack.GetAnimator() : nullptr;
    // Skipped while the state is already current, or a step that acts in every evaluation would
    // keep restarting it.
    if (animator && animator->CurrentState().fullPathHash != m_nActionNameID) {
        // Scrubbing uses the clip's time even without SyncDuration, so that the pose matches the
        // scrubbed position.
        animator->PlayInFixedTime(m_nActionNameID, 0, SyncDuration || bEditor ? time : 0);
        if (bEditor) animator->Evaluate(0);
    }
    return true;
}

bool ActorOnceParam::FormString(std::string_view) {
    Reset();
    return true;
}

bool ActorOnceParam::OnExcude(IUserTrackAsset& userTrack, float, float, bool) {
    // The flag is set before Act and also when the track has no actor, so an actor bound later is
    // left alone until Reset.
    if (std::exchange(m_bTrigged, true)) return false;
    if (auto* actor = As<Actor>(userTrack.GetUserPointer())) Act(*actor);
    return true;
}

void ActorKillParam::Act(Actor& actor) const { actor.SetFlag(EWorldNodeFlag::Killed, true); }
void ActorDestroyParam::Act(Actor& actor) const { actor.Destroy(); }

// ---- Shake

bool ShakeParam::FormString(std::string_view strCmd) {
    constexpr size_t NumberCount = 6;
    const std::vector<std::string> parts = BaseEventParameter::CheckParameter(strCmd);
    if (parts.size() < NumberCount) return false;

    float numbers[NumberCount];
    // All six numbers must be finite, as a NaN or infinity would end up in the object's position.
    for (size_t i = 0; i < NumberCount; ++i) {
        const std::optional<float> number = ParseNumber<float>(parts[i]);
        if (!number || !std::isfinite(*number)) return false;
        numbers[i] = *number;
    }

    intense = {numbers[0], numbers[1], numbers[2]};
    hertz = {numbers[3], numbers[4], numbers[5]};
    revert = parts.size() > NumberCount && parts[NumberCount] == "1";
    Reset();
    return true;
}

// Forgets the captured position; the next evaluation takes the transform's current one as the new
// base.
void ShakeParam::Reset() {
    m_pTransform = nullptr;
    m_BackupPosition = {};
}

bool ShakeParam::OnExcude(IUserTrackAsset& userTrack, float time, float duration, bool) {
    Transform* binder = userTrack.GetBinder();
    if (duration <= 0 || !binder) return false;

    // The base is captured before the first offset is applied, and again if the track is bound to
    // another transform. Offsets are added to this base and not to the current position, so they
    // do not pile up.
    if (m_pTransform.Get() != binder) {
        m_pTransform = binder;
        m_BackupPosition = binder->Position();
    }

    // With intense.x 0.2, hertz.x 10, time 0.5 and duration 2, the forward part is 0.2 * sin(5),
    // about -0.19, and the ramp of 0.25 below reduces it to about -0.05.
    const Vector3 offset = binder->Forward() * (intense.x * std::sin(hertz.x * time)) +
        binder->Up() * (intense.y * std::sin(hertz.y * time)) +
        binder->Right() * (intense.z * std::sin(hertz.z * time));
    binder->SetPosition(m_BackupPosition + offset * Clamp01(time / duration));
    return true;
}

// Only once, and only while it is bound: afterwards the object may have moved on, or belong to another owner.
void ShakeParam::OnStop(IUserTrackAsset& userTrack) {
    // Without revert the object stays where the last evaluation put it, and the base is kept until
    // OnStart resets it.
    if (!revert || !m_pTransform) return;

    if (m_pTransform.Get() == userTrack.GetBinder()) m_pTransform->SetPosition(m_BackupPosition);
    Reset();
}

// ---- Shadow distance

bool ShadowDistanceParam::FormString(std::string_view strCmd) {
    // If no curve can be read, the step is still accepted, but its null curve makes OnExcude do
    // nothing.
    const std::optional<SharedCurve> curve = EventHelper::ReadCurve(strCmd);
    distance = curve.value_or(nullptr);
    Reset();
    return true;
}

bool ShadowDistanceParam::OnExcude(IUserTrackAsset&, float time, float duration, bool) {
    PipelineAsset* asset = PipelineAsset::Current();
    if (duration <= 0 || !distance || !asset) return false;

    const float value = distance->Evaluate(Clamp01(time / duration));
    // A curve value of zero or less is not applied; the last positive one stays in force until
    // Reset or Destroy.
    if (value > 0) m_Shadows.Set(*asset, value);
    return true;
}

}
