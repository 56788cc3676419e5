#pragma once

#include "battle/rules/ABattleEventSystemTrigger.h"

namespace morvane {

// The sample's event trigger: it plays sounds, spawns instances, scales nodes, finds the ends of line links, summons,
// handles cooldowns, ends battles and kills or removes actors. What it leaves out, it logs once.
class GameEventTrigger : public ABattleEventSystemTrigger {
    TYPE(GameEventTrigger, ABattleEventSystemTrigger)
public:
    // Raised before each record's handler, while its context stands; for event logs.
    Event<const BaseEventParameter&> executing;

    void PrepareEventDatas(const BaseEventParameter& param) override { executing.Raise(param); }

    void OnSound(const SoundEventParameter& param) override;
    void OnInstance(const InstanceEventParameter& param) override;
    void OnLineLinke(const LineLinkEventParameter& param) override;
    void OnObjScale(const ObjScaleEventParameter& param) override;
    void OnProjectile(const ProjectileEventParameter& param) override;
    void OnSkillCD(const SkillCDEventParameter& param) override;
    void OnSummon(const SummonEventParameter& param) override;
    void OnTrigger(const TriggerEventParameter& param) override;
    void OnVariable(const VariableEventParameter& param) override;

    void OnCameraSpline(const CameraSplineEventParameter& param) override;
    void OnCameraOffset(const CameraOffsetEventParameter& param) override;
    void OnRenderCurve(const RenderCurveEventParameter& param) override;
    void OnRenderBlend(const RenderBlendEventParameter& param) override;
    void OnRunerSpeed(const RunerSpeedEventParameter& param) override;
    void OnUIEvent(const UIEventParameter& param) override;

private:
    void SummonOne(const SummonEventParameter& param, const Vector3& position);
};

}
