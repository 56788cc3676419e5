#include "battle/GameEventTrigger.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/ActionEventCore.h"
#include "actionevent/effects/ObjScaleController.h"
#include "actionevent/effects/ParticleUtils.h"
#include "actionstate/ActionState.h"
#include "actor/ActorWalk.h"
#include "battle/combat/actors/ASummon.h"
#include "battle/CombatGame.h"
#include "config/sound/AudioUtil.h"
#include "engine/base/FindIn.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"

namespace morvane {

REGISTER(GameEventTrigger)

static Actor* FindNearestEnemy(const Actor& self) {
    Actor* nearest = nullptr;
    auto distanceTo = [&](const Actor& other) { return (other.GetPosition() - self.GetPosition()).sqrMagnitude(); };
    ForEachOtherActor(self, false, true, [&](Actor& enemy) {
        if (enemy.IsKilled() || enemy.IsDestroy()) return;
        if (!nearest || distanceTo(enemy) < distanceTo(*nearest)) nearest = &enemy;
    });
    return nearest;
}

// A state or a world trigger names neither end of a link: it then runs from the actor to its nearest enemy.
void GameEventTrigger::OnLineLinke(const LineLinkEventParameter& param) {
    Actor* self = GetTriggerActor();
    if (param.linkLock || !self || pParentNode() || pTargetNode()) return Base::OnLineLinke(param);

    pParentNode(self);
    pTargetNode(FindNearestEnemy(*self));
    Base::OnLineLinke(param);
    pParentNode(nullptr);
    pTargetNode(nullptr);
}

void GameEventTrigger::OnSound(const SoundEventParameter& param) {
    using enum SoundEventParameter::ESoundType;
    if (param.soundType == StopEffect) return AudioUtil::StopEffect(param.strFile);
    if (param.soundType == StopBG) return AudioUtil::StopBG(param.strFile);
    if (param.soundType == BG) {
        AudioUtil::PlayBG(param.strFile, param.Fade.get(), !param.mixBG, true);
        return;
    }

    // A state that loops fires its event again, and the event can stop only the last sound.
    ActionEvent* event = pActionEvent();
    if (event && event->sound) AudioUtil::StopEffect(static_cast<int>(std::exchange(event->sound, 0)));

    const auto position = static_cast<Vector3>(TriggerEventPos);
    const ISound* sound = nullptr;
    if (param.audioId != 0) sound = AudioUtil::PlayID(param.audioId, position);
    else if (param.use3D) sound = AudioUtil::PlayEffectVolume(param.strFile, param.maxVolume, position);
    else sound = AudioUtil::PlayEffectVolume(param.strFile, param.maxVolume);

    // The running event pauses the sound with its actor, and stops it.
    if (!sound || !event) return;
    event->sound = static_cast<uint32_t>(sound->GetID());
    event->sound3D = param.use3D;
}

// An instance that is placed relative to an acting actor goes to the running event, which keeps it at its slot and ends
// it. Any other is placed like a free particle, and stays until it ends by itself or its scene does.
void GameEventTrigger::OnInstance(const InstanceEventParameter& param) {
    if (InstanceSpawner) return InstanceSpawner->Spawn(param.strFile, param.bAbs, param.offset, param.euler, nullptr);

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(param.strFile, true);
    if (!request) return;

    ActionEvent* event = pActionEvent();
    if (event && !param.bAbs && TriggerActorActionState && !TriggerActorActionState->IsDummy()) {
        request->SetUserData(0, GetTriggerActor());
        request->SetByParent(ARootsHandler::ParticlesRoot());
        request->OnSign = {event, &ActionEvent::OnSign};
        request->OnCallback = {event, &ActionEvent::OnSpawnObject};
        return event->SetInstanceOperiaon(request);
    }

    const Vector3 position = param.bAbs ? param.offset : static_cast<Vector3>(TriggerEventRealPos + m_EventOffset);
    ParticleUtils::Describe(*request, *this, {.position = position, .euler = param.euler, .scale = param.scale});
}

void GameEventTrigger::OnObjScale(const ObjScaleEventParameter& param) {
    if (ObjScaleController* scaler = GetBattleFramework()->objScaler())
        scaler->Add(GetTriggerNode(), param.curve, param.bKeep);
}

// Record starts the cooldown of the firing state's skill. CdRate changes what is left of the cooldowns of the listed
// skills and skill types.
void GameEventTrigger::OnSkillCD(const SkillCDEventParameter& param) {
    SkillInformation* book = GetTriggerActor() ? GetTriggerActor()->GetSkill() : nullptr;
    if (!book) return;
    if (param.ctlType == SkillCDEventParameter::ECtlType::Record)
        return book->SetUsedCD(As<Skill>(TriggerActorActionStateParam));

    for (const auto& [guid, skill] : book->GetSkills()) {
        const bool hasType = param.skillTypes >> (static_cast<int>(skill->skillType) & 31) & 1;
        if (hasType || std::ranges::count(param.skillSets, skill->configId))
            skill->runingCD += skill->runingCD * param.nCDRate / CommonUtility::WAN_VALUE;
    }
}

// `valueID` is a key of the table of props for a BattleObject, and otherwise of the table of actors. A summon follows
// the actor that calls it, for `externParam` milliseconds.
void GameEventTrigger::OnSummon(const SummonEventParameter& param) {
    auto* game = GetFramework<CombatGame>();
    if (!game) return;
    if (param.idType == SummonEventParameter::EIDType::BattleObject) {
        game->Place(param.valueID, TriggerEventPos + FVector3(param.position));
        return;
    }

    const ActorRow* row = FindIn(game->tables.actors, param.valueID);
    if (!row) return Logger::Error("cannot summon the actor " + std::to_string(param.valueID));

    const Ref<Actor> master = GetTriggerActor();
    auto* summon = game->world()->CreateNode<ASummon>(EActorType::Summon, row);
    if (!summon) return;
    summon->SetFollow(master.Get(), true, param.position, param.eulerAngle, param.externLevel, ASummon::NoSlot);

    // SetFollow takes the run speed as the rate, at which the summon would shoot back whenever it has no target.
    constexpr FFloat FollowRate = 2; // of the way to the master, in a second
    summon->GetActorAgent()->FollowTarget(master.Get(), FollowRate, param.position, param.eulerAngle);
    summon->SetLifeTime(static_cast<float>(param.externParam) / 1000);
}

static void LogIgnoredEvent(const BaseEventParameter& param) {
    Logger::Info(std::string("the sample game ignores a ") + param.Type().name);
}

void GameEventTrigger::OnCameraSpline(const CameraSplineEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnCameraOffset(const CameraOffsetEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnRenderCurve(const RenderCurveEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnRenderBlend(const RenderBlendEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnRunerSpeed(const RunerSpeedEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnUIEvent(const UIEventParameter& param) { LogIgnoredEvent(param); }

}
