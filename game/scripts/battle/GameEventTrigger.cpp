#include "battle/GameEventTrigger.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/ActionEventCore.h"
#include "actionevent/effects/ObjScaleController.h"
#include "actionevent/effects/ParticleUtils.h"
#include "actionstate/ActionState.h"
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "battle/combat/actors/ASummon.h"
#include "battle/CombatGame.h"
#include "battle/rules/level/BattleRegions.h"
#include "config/sound/AudioUtil.h"
#include "engine/base/FindIn.h"
#include "engine/base/LogOnce.h"
#include "engine/base/Scoped.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/module/AFrameworkModule.h"
#include "render/timeline/UserTrack.h"
#include "skill/projectile/ProjectileManager.h"
#include "skill/SkillInformation.h"
#include "world/World.h"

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

    // The props of a cut scene's clip go with it.
    auto* clip = As<FollowingBehaviour>(ATuserData());
    if (!clip) return;
    request->pByParent = ARootsHandler::ParticlesRoot();
    request->OnSign = {clip, &FollowingBehaviour::OnSpawnSign};
    request->OnCallback = {clip, [clip](InstanceOperiaon& done) {
                               ParticleUtils::OnSpawnFrameHit(done);
                               if (AInstanceAble* able = done.GetAble()) clip->Keep(*able);
                           }};
}

void GameEventTrigger::OnObjScale(const ObjScaleEventParameter& param) {
    if (ObjScaleController* scaler = GetBattleFramework()->objScaler())
        scaler->Add(GetTriggerNode(), param.curve, param.bKeep);
}

// Fighters turn to their targets, but do not look up or down, so a shot is tilted like the ground between them. At a
// target that was thrown into the air, it flies to where that comes down.
void GameEventTrigger::OnProjectile(const ProjectileEventParameter& param) {
    FVector3 direction = TriggerActorDir;
    const AWorldNode *shooter = GetTriggerNode(), *target = GetFirstLockTarget();
    if (shooter && target) {
        const FVector3 way = target->GetTerrain() - shooter->GetTerrain();
        const FFloat distance = FVector3(way.x, 0, way.z).magnitude();
        if (way.y != 0 && distance > 0) direction = (direction + FVector3::up * (way.y / distance)).normalized();
    }

    const Scoped aimed(TriggerActorDir, direction);
    Base::OnProjectile(param);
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
// the actor that calls it, for `externParam` milliseconds. A Monster that a level's event or trigger summons, and not a
// skill, joins the running wave instead. Several stand side by side.
void GameEventTrigger::OnSummon(const SummonEventParameter& param) {
    constexpr float Spacing = 1.5f;
    if (!GetFramework<CombatGame>()) return;

    for (int i = 0; i < std::max<int>(param.nCount, 1); ++i) {
        const int place = i % 2 == 0 ? -i / 2 : (i + 1) / 2; // 0, 1, -1, 2, -2
        SummonOne(param, param.position + Vector3::Right * (static_cast<float>(place) * Spacing));
    }
}

// Adds a monster to the running wave. If it stands ahead of the wave, the fight begins with it, or the team would run
// past.
static void AddToWave(const BattleWorld& battle, Actor* monster, const FVector3& place, const FVector3& angles) {
    BattleRegions& regions = *battle.GetLogic<BattleRegions>();
    regions.AddActor(monster, 1, place, angles, true);
    const bool isAhead = place.z < regions.GetRegionPosition().z - regions.GetActiveRadius();
    if (battle.IsStartingAndActive() || !isAhead) return;

    regions.SetVisibleRadius(0);
    regions.SetActiveRadius(FFloat::MaxValue);
}

void GameEventTrigger::SummonOne(const SummonEventParameter& param, const Vector3& position) {
    auto* game = GetFramework<CombatGame>();
    if (param.idType == SummonEventParameter::EIDType::BattleObject) {
        game->Place(param.valueID, TriggerEventPos + FVector3(position));
        return;
    }

    const ActorRow* row = FindIn(game->tables.actors, param.valueID);
    if (!row) return Logger::Error("cannot summon the actor " + std::to_string(param.valueID));

    const bool isCalledBySkill = pActionEvent() != nullptr, isDuel = game->Battle().IsPvpMode();
    if (param.idType == SummonEventParameter::EIDType::Monster && !isCalledBySkill && !isDuel)
        return AddToWave(game->Battle(), game->world()->CreateNode<Actor>(EActorType::Monster, row),
            TriggerEventPos + FVector3(position), FVector3(param.eulerAngle));

    const Ref<Actor> master = GetTriggerActor();
    auto* summon = game->world()->CreateNode<ASummon>(EActorType::Summon, row);
    if (!summon) return;

    // The place is relative to where the master looks, so both teams of a duel call it to the same side.
    const Vector3 offset = master ? static_cast<Vector3>(master->AlongAxes(position)) : position;
    summon->SetFollow(master.Get(), true, offset, param.eulerAngle, param.externLevel, ASummon::NoSlot);
    summon->SetLifeTime(static_cast<float>(param.externParam) / 1000);
}

// ---- The battle

// Kills or removes all nodes of the given kinds; with an `id`, only those of that row.
static void ClearAway(const World& world, std::initializer_list<EActorType> kinds, int id, bool isKilled) {
    std::vector<Ref<AWorldNode>> nodes;
    for (AWorldNode* node = world.GetRootNode(); node; node = node->GetNext())
        if (std::ranges::count(kinds, node->GetActorType()) && (id == 0 || static_cast<int>(node->GetConfigID()) == id))
            nodes.emplace_back(node);

    for (const Ref<AWorldNode>& node : nodes) {
        if (!node) continue;
        if (isKilled) node->SetKilled(true);
        else node->SetDestroy();
    }
}

// Each is logged once, since states fire their events again and again.
static void LogIgnored(const std::string& what) {
    const std::string message = "the sample game ignores " + what;
    if (log::IsNew(message)) Logger::Info(message);
}

void GameEventTrigger::OnTrigger(const TriggerEventParameter& param) {
    using enum TriggerEventParameter::EDataType;
    BattleWorld* battle = GetBattleWorld();
    if (!battle) return Base::OnTrigger(param);

    AWorldNode* self = GetTriggerNode();
    const World& world = *GetBattleFramework()->world();
    switch (param.dataType) {
    case ForceVictory: return battle->ForceVictory();
    case ForceDefeated: return battle->ForceDefeated(false);
    case KillPlayer: return ClearAway(world, {EActorType::Player, EActorType::Mecha}, param.idValue, true);
    case DestroyPlayer: return ClearAway(world, {EActorType::Player, EActorType::Mecha}, param.idValue, false);
    case KillMonster: return ClearAway(world, {EActorType::Monster}, param.idValue, true);
    case DestroyMonster: return ClearAway(world, {EActorType::Monster}, param.idValue, false);
    case KillSummon: return ClearAway(world, {EActorType::Summon}, param.idValue, true);
    case DestroySummon: return ClearAway(world, {EActorType::Summon}, param.idValue, false);
    case KillHeroSlot:
        if (Actor* hero = battle->GetTeamIndexActor(static_cast<uint8_t>(param.idValue), 0)) hero->SetKilled(true);
        return;
    case KillMySelf:
        if (self) self->SetKilled(true);
        return;
    case DestroyMySelf:
        if (self) self->SetDestroy();
        return;
    case StopAllProjectile: return GetBattleFramework()->GetProjectileManager()->StopAllProjectiles();
    case SlotAvatar:
    case DelAvatar: return Base::OnTrigger(param);
    default: LogIgnored("trigger events with the dataType " + std::to_string(static_cast<int>(param.dataType)));
    }
}

void GameEventTrigger::OnVariable(const VariableEventParameter& param) {
    using enum VariableEventParameter::EVarType;
    constexpr std::array HandledByBase{BattlePoint, BattlePointPower, LevelExternLv, IdleAction};

    Base::OnVariable(param);
    if (param.varType == NodeFreezed) {
        if (AWorldNode* node = GetTriggerNode()) node->Freezed(param.var0 != 0);
    } else if (!std::ranges::count(HandledByBase, param.varType)) {
        LogIgnored("variable events with the varType " + std::to_string(static_cast<int>(param.varType)));
    }
}

static void LogIgnoredEvent(const BaseEventParameter& param) { LogIgnored(std::string("each ") + param.Type().name); }

void GameEventTrigger::OnCameraSpline(const CameraSplineEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnCameraOffset(const CameraOffsetEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnRenderCurve(const RenderCurveEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnRenderBlend(const RenderBlendEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnRunerSpeed(const RunerSpeedEventParameter& param) { LogIgnoredEvent(param); }
void GameEventTrigger::OnUIEvent(const UIEventParameter& param) { LogIgnoredEvent(param); }

}
