#include "battle/BattleFramework.h"

#include "actionevent/RootsLayerer.h"
#include "actor/agent/ActorAgent.h"
#include "actor/attributes/CalcActorAtribute.h"
#include "battle/actors/Fighter.h"
#include "battle/actors/SkillBook.h"
#include "battle/GameEventTrigger.h"
#include "battle/Projectiles.h"
#include "battle/TeamRules.h"
#include "engine/base/FindIn.h"
#include "engine/scene/Clock.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/ModuleManager.h"
#include "render/terrain/TerrainManager.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/World.h"

namespace morvane {

REGISTER(BattleFramework)

bool BattleFramework::OnAwake(IFrameworkCore* plusSetting) {
    // These two come first, or the base class would register its plain ones.
    m_pGlobalBuff = RegisterModule<TeamBuffs>();
    m_pGlobalSkillInfomation = RegisterModule<TeamSkills>();
    if (!GameFramework::OnAwake(plusSetting)) return false;
    m_pTerrainManager = nullptr; // until AddGround

    m_pEventTrigger = RegisterModule<GameEventTrigger>();
    RegisterModule<RootsLayerer>();
    RegisterModule<Projectiles>();
    GetProjectileManager()->SetDatas(&tables.projectiles);
    ModuleManager::startUpGame = true; // finished effects return to their pools only while this is set
    return true;
}

// ---- Time

void BattleFramework::BeginBattle(uint32_t seed) {
    SetRandomSeed(seed);
    globalBuff()->Clear();
    globalSkillSystem()->Clear();
    SetCurrentRode(NoRode);

    // Milliseconds and fixed steps then fall into the same frames in every battle.
    m_fTime = m_fTime.Ceil();
    m_fUnscaledTime = m_fUnscaledTime.Ceil();
    theClock.fixedTime = theClock.time;
}

// ---- Actors

TerrainManager& BattleFramework::AddGround() {
    TerrainManager* ground = Get<TerrainManager>();
    m_pTerrainManager = ground;
    return *ground;
}

Actor* BattleFramework::Spawn(const ActorRow& row, const FVector3& position, uint8_t attackGroup, EActorType kind) {
    auto* actor = world()->CreateNode<Actor>(kind, &row);
    if (!actor) return nullptr;

    actor->SetAttackGroup(attackGroup);
    actor->SetFinalPosition(position);
    actor->EnableLogic(true);
    actor->EnableAI(true);
    return actor;
}

AWorldNode* BattleFramework::ExcudeWorldNodeMalloc(EActorType kind) {
    if (kind == EActorType::Projectile) return Create<AProjectile>();
    return kind == EActorType::Player || kind == EActorType::Monster ? Create<Fighter>() : nullptr;
}

void BattleFramework::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (auto* actor = As<Actor>(pNode); actor && status == EWorldNodeStatus::Create)
        RequestModel(*actor, RowOf(*actor).model);
}

// An actor starts no state until its model request completes, so without a model the request completes empty.
void BattleFramework::RequestModel(AWorldNode& node, const std::string& model) const {
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(model, true);
    if (!request) return node.OnSpawnCallback(InstanceOperiaon());

    request->OnSign = {&node, &AWorldNode::OnSpawnSign};
    request->OnCallback = {&node, &AWorldNode::OnSpawnCallback};
    node.SetInstanceOperiaon(request);
    if (spawnsModelsAtOnce) request->Refresh();
}

void BattleFramework::UpdateActorAttr(Actor* pActor) {
    const ActorRow& row = RowOf(*pActor);
    pActor->GetActorParameter()->ResetBaseAttr(
        CalcActorAtribute::CalcAttribute(shareParams(), &row, row.attributes, CalcExternAttrParam::DEF, pActor));
    if (auto* book = As<SkillBook>(pActor->GetSkill())) book->LearnSkills();
}

// ---- Buffs and events

BufferState* BattleFramework::OnCreateBuffer(Actor* pActor, AWorldNode* trigger, BufferState* pBuffer,
    uint32_t dwBufferID, uint32_t nLevel, const IContextData*, const IBuffParam* param) {
    const BuffRow* row = FindIn(tables.buffs, dwBufferID);
    if (!row) {
        Logger::Error("no buff has the id " + std::to_string(dwBufferID));
        return nullptr;
    }

    // A buff with layers gains one, and its time starts again.
    if (pBuffer && !pBuffer->end && row->maxLayer > 1) {
        pBuffer->layer = std::min(pBuffer->layer + 1, row->maxLayer);
        pBuffer->running_delta = 0;
        pActor->GetActorAgent()->UpdateBuffAttr();
        return pBuffer;
    }

    // The new one replaces it, and goes on with its ticks: a buff that is given again before each tick must still tick.
    BufferState* buff = row->Create(*this, nLevel, trigger, param);
    if (pBuffer && !pBuffer->end) {
        buff->step_delta = pBuffer->step_delta;
        pBuffer->end = true;
    }
    return buff;
}

void BattleFramework::OnTriggerEvent(int nEventID, bool bAutoClear) {
    if (const auto* events = tables.FindEvents(static_cast<uint32_t>(nEventID))) OnTriggerEvent(*events, bAutoClear);
    else Logger::Error("no event has the id " + std::to_string(nEventID));
}

void BattleFramework::TriggertEvent(int nEventID, IUserData* pTrigger, IUserData* pTarget) {
    AEventSystemTrigger& trigger = *eventSystem();
    trigger.Begin();
    trigger.ATuserData(pTrigger);
    trigger.pTargetNode(As<AWorldNode>(pTarget));
    OnTriggerEvent(nEventID, false);
    trigger.End();
}

}
