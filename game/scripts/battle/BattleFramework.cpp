#include "battle/BattleFramework.h"

#include "actionevent/RootsLayerer.h"
#include "actor/attributes/CalcActorAtribute.h"
#include "battle/Fighter.h"
#include "battle/GameEventTrigger.h"
#include "battle/Ground.h"
#include "engine/scene/Clock.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "world/World.h"

namespace morvane {

REGISTER(BattleFramework)

bool BattleFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!GameFramework::OnAwake(plusSetting)) return false;

    m_pEventTrigger = RegisterModule<GameEventTrigger>();
    RegisterModule<RootsLayerer>();
    return true;
}

// ---- Time

void BattleFramework::BeginBattle(uint32_t seed) {
    SetRandomSeed(seed);

    // Milliseconds and fixed steps then fall into the same frames in every battle.
    m_fTime = m_fTime.Ceil();
    m_fUnscaledTime = m_fUnscaledTime.Ceil();
    theClock.fixedTime = theClock.time;
}

void BattleFramework::AdvanceClocks() {
    m_fTime += GetFixedFrame(this, true);
    m_fUnscaledTime += GetFixedFrame(this, false);
}

// ---- Actors

Ground& BattleFramework::AddGround() {
    Ground* ground = RegisterModule<Ground>();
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
    return kind == EActorType::Player || kind == EActorType::Monster ? Create<Fighter>() : nullptr;
}

void BattleFramework::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (auto* actor = As<Actor>(pNode); actor && status == EWorldNodeStatus::Create) RequestModel(*actor);
}

// An actor starts no state until its request is answered, so one without a model gets an empty answer.
void BattleFramework::RequestModel(Actor& actor) {
    const std::string& model = RowOf(actor).model;
    InstanceOperiaon* request = model.empty() ? nullptr : FileSystemUtil::SpawnInstance(model, true);
    if (!request) return actor.OnSpawnCallback(InstanceOperiaon());

    request->OnSign = {&actor, &AWorldNode::OnSpawnSign};
    request->OnCallback = {&actor, &AWorldNode::OnSpawnCallback};
    actor.SetInstanceOperiaon(request);
}

void BattleFramework::UpdateActorAttr(Actor* pActor) {
    const ActorRow& row = RowOf(*pActor);
    pActor->GetActorParameter()->ResetBaseAttr(
        CalcActorAtribute::CalcAttribute(shareParams(), &row, row.attributes, CalcExternAttrParam::DEF, pActor));
}

}
