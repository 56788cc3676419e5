/*
 * Ties an actor to others through buffs and shared hits. A buff that begins adds a link here or on
 * its giver's agent, UpdateLinks then advances the links and drops those whose reason has gone,
 * and death or a reset clears them. An imprisoning actor is also kept in its Imprison state for as
 * long as it has someone to hold.
 */
#include "actor/Actor.h"
#include "actor/ConfigUtil.h"
#include "battle/combat/actors/RunerAgent.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/DamageMath.h"
#include "battle/rules/BattleKits.h"
#include "core/Variables.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BufferState.h"
#include "skill/buff/BuffUtil.h"

// The three links of a RunerAgent.

namespace morvane {

void RunerAgent::ClearLinks() {
    m_pLinker.Clear();
    m_pDamageLinker.Clear();
    m_pImprisonActors.Clear();
}

// A dead actor's agent is not updated, so its links would stay on screen.
void RunerAgent::OnKilled() {
    Base::OnKilled();
    ClearLinks();
}

void RunerAgent::OnBeginBuffer(BufferState* buff) {
    constexpr float WhileTheBuffLasts = 10000; // seconds
    const Ref<AWorldNode> applier = buff && m_pActor ? buff->FindGiver(*m_pActor) : nullptr;
    Base::OnBeginBuffer(buff);

    auto* giver = As<Actor>(applier);
    if (!m_pActor || !giver || giver == m_pActor || !buff->IsInEffect()) return;
    // The buff must carry the effect and the actor must really have it, so a buff whose effect
    // does not take hold makes no link.
    auto brings = [&](EBuffEffectBit effect) { return buff->HasEffect(effect) && m_pActor->HasBuffEffect(effect); };

    auto* holder = As<RunerAgent>(giver->GetActorAgent());
    if (holder && brings(EBuffEffectBit::Imprison)) {
        holder->m_pImprisonActors.SetEffectParam(ConfigUtil::ImprisonLinkEffect, {}, {}, {});
        holder->m_pImprisonActors.SetDuration(WhileTheBuffLasts);
        holder->m_pImprisonActors.AddLink(m_pActor, EBuffEffectBit::Imprison);
    }

    if (brings(EBuffEffectBit::Link)) {
        m_pLinker.SetEffectParam(ConfigUtil::LinkEffect, {}, "F_chest01", {});
        // Count asks for no buff on the giver: the Link effect is on this actor, and UpdateLinks
        // ends the link when it is gone.
        m_pLinker.AddLink(giver, EBuffEffectBit::Count);
        m_pLinker.SetDuration(WhileTheBuffLasts);
    }
}

void RunerAgent::UpdateLinks(float step) {
    if (m_pImprisonActors.IsValid()) UpdateHold(step);
    m_pDamageLinker.Update(m_pActor, step);
    if (!m_pLinker.IsValid()) return;

    m_pLinker.Update(m_pActor, step);
    if (m_pActor && !m_pActor->HasBuffEffect(EBuffEffectBit::Link)) m_pLinker.Clear();
}

void RunerAgent::UpdateHold(float step) {
    // Cleared ahead of the update, so that a broken hold reaches the idle branch below in the same
    // step. UpdateLinks calls this only with a valid hold, so idle is not started again later.
    if (!BuffUtil::CanKeepHolding(m_pActor) || BuffUtil::GetBuffEffectAction(m_pActor) != EActionStateType::None)
        m_pImprisonActors.Clear();
    m_pImprisonActors.Update(m_pActor, step);
    if (!m_pActor) return;

    if (!m_pImprisonActors.IsValid()) m_pActor->StartActionByType(m_pActor->GetIdleType());
    else if (m_pActor->CanDoBuffStateAction() && m_pActor->CanDoGroundAction())
        m_pActor->StartActionByType(EActionStateType::Imprison);
}

// The linked nodes take their share on top of the hit.
void RunerAgent::PassHitOn(Actor* pAttacker, int finalValue) {
    if (!m_pActor || !HasLinking()) return;

    const float rate = m_pDamageLinker.GetUserData<Variable1>().floatVal;
    auto* damager = BattleKits::GetBattleLogic<BattleDamager>(m_pActor->GetGameModule());
    if (!damager || !(rate > 0)) return;

    // Each node takes the full share, not a part of it: at a rate of 0.5, a hit of 101 costs each
    // one 51.
    const int share = DamageMath::CeilOf(finalValue * FFloat(rate));
    BattleDamage damage;
    damage.pAttacker = m_pActor;
    damage.finalValue = share;
    damage.damageType = EDamageType::AttackDamage;

    // Goes over a copy, as a passed hit can end in this actor's death, and OnKilled clears the
    // links.
    ForEachCopy(m_pDamageLinker.GetLinkers(), [&](const LinkNode& link) {
        if (!link.IsValid()) return;
        damage.hitPosition = link.GetPosition();
        damager->DoPassedDamage(damage, pAttacker, As<Actor>(link.pNode), share);
    });
}

}
