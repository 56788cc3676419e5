#include "battle/combat/actors/GameActorAgent.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/attributes/BodyPartParameter.h"
#include "actor/ConfigUtil.h"
#include "ai/AIWrapper.h"
#include "engine/scene/Clock.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/Skill.h"

namespace morvane {

REGISTER(GameActorAgent)

// ---- Life

void GameActorAgent::Reset() {
    Base::Reset();

    m_nBuffEffectBits = m_nBuffElementFlags = m_nCooldownSkillFags = m_nSkillForbidFlags = 0;
    m_nGlobalPlayerBuffEffectBits = m_nGlobalNpcBuffEffectBits = 0;
    m_nGlobalCooldownSkillFags = m_nGlobalSkillForbidFags = 0;
    m_bTickBuffer = m_bJoined = m_bGlobalBuffed = m_bShieldBuffed = false;
    m_vSpecBuffTick.clear();
    m_vActingBuffs.clear();
    m_BuffMaterial.Reset();
    m_FameBattleDamage.Clear();
    m_bDeadHitFly = false;
}

// A state that is freed while it runs stops none of its events.
void GameActorAgent::ResetRuntime() {
    Base::ResetRuntime();
    for (const HeldLock& lock : std::exchange(m_vHeldLocks, {})) ReleaseLock(lock.nLockBit, nullptr, nullptr);
}

// The revival has emptied the sums.
void GameActorAgent::OnRevived() {
    Base::OnRevived();
    UpdateGlobalAttr();
}

// ---- The frame

void GameActorAgent::Update(FFloat fTime) {
    UpdateLogicLocks();
    Base::Update(fTime);
}

void GameActorAgent::InnerUpdate(FFloat fFrame) {
    Base::InnerUpdate(fFrame);
    if (!std::exchange(m_bJoined, true)) UpdateGlobalAttr();

    // Lowered first: a buff that begins because of these changes raises it for the next update.
    if (std::exchange(m_bTickBuffer, false) && m_pActor) {
        ApplyBuffsToPools();
        OnDirtyBuffAttr();
    }
    BuffUtil::DoBuffEffectAction(m_pActor);
}

// Keeps the pool at the same fraction of its maximum, rounded so that a buff that comes and goes takes nothing.
static void MoveCeiling(int32_t& pool, int32_t& ceiling, int32_t newCeiling) {
    const int64_t old = std::exchange(ceiling, newCeiling);
    if (old > 0 && old != newCeiling) pool = static_cast<int32_t>((2 * int64_t{pool} * newCeiling + old) / (2 * old));
}

// What begins to act because of these changes waits for the next update. They may also reset the agent.
void GameActorAgent::ApplyBuffsToPools() {
    m_vActingBuffs.clear();
    std::swap(m_vActingBuffs, m_vSpecBuffTick);
    if (m_pActor->IsKilled()) m_vActingBuffs.clear(); // the dead gain and lose nothing

    ActorParameter& sheet = *m_pActor->GetActorParameter();
    ActorRuntimeParameter& pools = sheet.GetRuntimeParam();
    MoveCeiling(pools.sp, pools.max_sp, std::max(sheet.GetAttr(EAttrType::MaxSp).ToInt(), 0));
    ApplyPoolChanges();
    if (!m_pActor) return;

    // Neither rounding nor a debuff that exceeds the maximum may leave a living actor without HP.
    const int leastHp = std::min(pools.hp, 1);
    if (const int maxHp = sheet.GetAttr(EAttrType::MaxHp).ToInt(); maxHp != 0)
        MoveCeiling(pools.hp, pools.max_hp, std::max(maxHp, 1));
    pools.hp = std::max(pools.hp, leastHp);

    ApplyShieldTime();
    for (size_t i = 0; i < m_vActingBuffs.size(); ++i) SpecBuffFunc(m_vActingBuffs[i]).Applay(m_pActor);
    m_vActingBuffs.clear();
}

void GameActorAgent::ApplyPoolChanges() {
    if (m_vActingBuffs.empty()) return;

    BuffAttrs values, rates;
    for (const SpecBuffFunc& acting : m_vActingBuffs)
        if (!acting.m_onFunction && acting.pBuffer && !acting.pBuffer->IsRetired())
            ApplayBufferAttr(*acting.pBuffer, values, rates, acting.multiLayer);
    auto changeOf = [&](EBuffAttrType type, int pool) {
        return (values[IndexOf(type)] + pool * rates[IndexOf(type)]).ToInt();
    };

    ActorParameter& sheet = *m_pActor->GetActorParameter();
    const ActorRuntimeParameter& pools = sheet.GetRuntimeParam();
    sheet.ChangeSP(changeOf(EBuffAttrType::InitSp, pools.sp));
    sheet.ChangeHP(changeOf(EBuffAttrType::CurHp, pools.hp));
}

// A shield that no buff has given keeps its own time.
void GameActorAgent::ApplyShieldTime() {
    ActorParameter& sheet = *m_pActor->GetActorParameter();
    const FFloat duration = sheet.GetBuffAttr(EBuffAttrType::ShieldDuration, 0);
    const bool wasBuffed = std::exchange(m_bShieldBuffed, duration != 0);
    if (wasBuffed || m_bShieldBuffed) sheet.AppendShieldDuration(duration, false);
}

// ---- Body parts

void GameActorAgent::OnPartFill() {
    Base::OnPartFill();
    m_BuffMaterial.Show();
    const ActionStateGraph* graph = m_pActor ? m_pActor->GetActionStateGraph() : nullptr;
    if (!graph) return;

    bool isFirst = true;
    for (const auto& [id, part] : graph->GetBodyParts())
        if (part && part->GetBodyID() != BodyPartParameter::NoId)
            m_pActor->GetActorParameter()->AddBodyPart(part.Get(), std::exchange(isFirst, false));
    if (const AFrameworkModule* game = m_pActor->GetGameModule()) CheckRodeActorAimPoint(game->GetCurrentRode());
}

void GameActorAgent::CheckRodeActorAimPoint(int rode) {
    if (!m_pActor || m_pActor->GetActorType() != EActorType::Monster || ConfigUtil::PartAimPoint.empty()) return;

    const bool canBeAimedAt = m_pActor->IsCanLogic() && rode != AFrameworkModule::NoRode;
    for (const auto& [id, part] : m_pActor->GetActorParameter()->GetBodyParts()) {
        const bool isShown = canBeAimedAt && part->IsEnable() && part->rodeLines && part->IsInRode(rode);
        part->UpdateAimPoint(isShown ? ConfigUtil::PartAimPoint : std::string());
    }
}

// ---- Skills

void GameActorAgent::OnBeginAttacked(ActionState* pState, Skill* skill) {
    const Held<Skill> held = skill;
    Base::OnBeginAttacked(pState, skill);
    AFrameworkModule* game = m_pActor ? m_pActor->GetGameModule() : nullptr;
    if (!skill || !game) return;

    const uint32_t guid = skill->nGuid;
    const int actorID = m_pActor->GetInstanceID(), attackGroup = m_pActor->GetAttackGroup();
    AIWrapper::OnSkillDo(game->aiSystem(), m_pActor, guid, skill->Tag, skill->skillType);
    AIWrapper::OnGlobalSkillDo(game->aiSystem(), nullptr, actorID, attackGroup, guid, skill->Tag, skill->skillType);

    if (m_pActor && skill->skillType != ESkillType::Attack && IsBuffEffect(EBuffEffectBit::Detonate)) Detonate();
}

// The first buff with the effect decides whose attack the damage is based on.
void GameActorAgent::Detonate() {
    const auto found = std::ranges::find_if(GetBufferData(), [](const auto& entry) {
        return entry.second->isActived() && entry.second->HasEffect(EBuffEffectBit::Detonate);
    });
    if (found == GetBufferData().end()) return;

    const BufferState& buff = *found->second;
    const Actor* source = buff.targetGroupType == EBuffGroupType::Attacker ? buff.FindAttacker(*m_pActor) : m_pActor;
    if (!source) return;

    ActorParameter& sheet = *m_pActor->GetActorParameter();
    const FFloat attack = source->GetActorParameter()->GetAttr(EAttrType::Attack);
    const FFloat amount = sheet.GetBuffAttr(EBuffAttrType::Detonate, attack);
    if (amount > 0) sheet.DoHpDrop(amount.ToInt());
}

// ---- Lock events

void GameActorAgent::OnExecuteEvent(const ActionState& state, ActionEvent& event) {
    const auto* lock = As<LockEventParameter>(event.m_pCore);
    if (!lock || !lock->bApplay || !lock->autoUnLock) return;

    const FFloat speed = state.GetAnimationSpeed() * m_pActor->GetTimeSpeed(),
                 left = state.GetDuration() - state.GetDelta();
    const FFloat frame = theClock.deltaTime; // this frame's update is still to come
    m_vHeldLocks.push_back({&event, lock->nLockBit, frame + (speed > 0 ? left / speed : left)});
}

void GameActorAgent::UpdateLogicLocks() {
    if (m_vHeldLocks.empty() || !m_pActor->GetGameModule() || m_pActor->GetGameModule()->IsPause()) return;

    for (HeldLock& lock : m_vHeldLocks) lock.secondsLeft -= theClock.deltaTime;
    ReleaseLocks(nullptr, [](const HeldLock& lock) {
        const bool isOver = lock.nLockBit & LockEventParameter::LogicBit && lock.secondsLeft <= 0;
        return isOver || !lock.event; // its graph has been replaced, which stops no events
    });
}

void GameActorAgent::OnStopEvent(ActionState* pState, ActionEvent* pEvent) {
    const Ref<ActionState> state = pState;
    const Ref<ActionEvent> event = pEvent;

    // Once for each firing: a looping state fires its event again.
    ReleaseLocks(state, [&](const HeldLock& lock) { return lock.event == event; });
    Base::OnStopEvent(state.Get(), event.Get());
}

// Searches again after each release, as that runs game code.
template<class Test> void GameActorAgent::ReleaseLocks(const Ref<ActionState>& state, Test isOver) {
    for (;;) {
        const auto found = std::ranges::find_if(m_vHeldLocks, isOver);
        if (found == m_vHeldLocks.end()) return;

        const HeldLock lock = *found;
        m_vHeldLocks.erase(found);
        ReleaseLock(lock.nLockBit, state.Get(), lock.event.Get());
    }
}

// Executes a record of its own, as the event's is shared by all actors of the kind.
void GameActorAgent::ReleaseLock(uint32_t nLockBit, ActionState* state, ActionEvent* event) {
    const AFrameworkModule* game = m_pActor ? m_pActor->GetGameModule() : nullptr;
    AEventSystemTrigger* trigger = game ? game->eventSystem() : nullptr;
    if (!trigger) return;

    const std::unique_ptr<LockEventParameter> release(Create<LockEventParameter>());
    if (event) release->Copy(event->m_pCore.Get());
    release->nLockBit = nLockBit;
    release->bApplay = false;

    trigger->Begin();
    trigger->ATuserData(m_pActor);
    trigger->pActionEvent(event);
    trigger->TriggerActorActionState = state;
    trigger->TriggerActorActionStateParam = state ? state->GetStateParam() : nullptr;
    trigger->bUsedEventOffset = false;
    GetEventPosition(event, trigger->TriggerEventPos);
    trigger->TriggerEventRealPos = trigger->TriggerEventPos;
    trigger->OnTriggerEvent(release.get());
    trigger->End();
}

}
