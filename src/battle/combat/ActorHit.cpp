/*
 * Carries one hit from its damage parameters to its consequences. The constructor takes a snapshot
 * of both sides, which the AI events quote even after the actors have changed. Resolve then
 * prepares the attributes, decides the dodge, lands the hit if it may and closes it. Landing
 * computes the value, fills m_Record, shares and applies the value, and only then announces it, so
 * the announcements see the HP that the hit has left. Handlers run between the steps, so HP and
 * the battle mark are read again where they matter.
 */
#include "battle/combat/ActorHit.h"

#include "actor/ActorWalk.h"
#include "actor/AttackFrameUtil.h"
#include "actor/attributes/BodyPartParameter.h"
#include "agenttree/AgentTreeManager.h"
#include "ai/AIWrapper.h"
#include "battle/combat/BattleStatus.h"
#include "battle/combat/DamageMath.h"
#include "battle/combat/FinalValue.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/rules/level/ADropItemManager.h"
#include "battle/rules/stats/BattleStats.h"
#include "engine/base/ForEachCopy.h"
#include "engine/base/Scoped.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/buff/GlobalBuff.h"
#include "skill/SkillInformation.h"

namespace morvane {

using namespace DamageMath;

ActorHit::ActorHit(BattleDamager& damager, AFrameworkModule& game, Actor* attacker, Actor& target,
    BattleFrameDamage& param, ActorAttackData& attack, uint8_t damagePostBit)
    : m_Damager(damager), m_Game(game), m_pAttacker(attacker), m_Target(target), m_Param(param), m_Attack(attack),
      m_nPostBits(damagePostBit), m_Battle(damager.m_Battle.Now()) {
    auto describe = [](const Actor& actor) {
        return Party{
            actor.GetInstanceID(), static_cast<int>(actor.GetConfigID()), actor.GetAttackGroup(), actor.GetActorType()};
    };
    if (attacker) m_AttackerInfo = describe(*attacker);
    // Close compares this with the HP after the hit, so an attacker who was already dead is not
    // announced as dying from it.
    m_bAttackerLived = attacker && attacker->IsAlive();
    m_TargetInfo = describe(target);
    // The attacker's element is that of the hit, not of the actor, and it is set even without an
    // attacker, when the ids stay -1.
    m_AttackerInfo.element = CommonUtility::GetFirstElementType(param.damageElements);
    m_TargetInfo.element = CommonUtility::GetFirstElementType(target.GetElementFlags());

    if (Skill* skill = attacker ? As<Skill>(attack.attack_state_param.Get()) : nullptr) {
        m_pSkill = skill;
        m_nSkillID = static_cast<int>(skill->nGuid);
        m_nSkillTag = static_cast<int>(skill->Tag);
        m_eSkillType = skill->skillType;
    }

    if (attack.hit_part_body != NoHitId) m_pBodyPart = SheetOf(target).FindBodyPart(attack.hit_part_body);
    if (m_pBodyPart) m_nBodyID = static_cast<int>(m_pBodyPart->body_id);

    const ActorRuntimeParameter& pools = PoolsOf(target);
    // Widened before multiplying, since 30,000,000 HP times 100 would overflow an int. The
    // percentage is cut: 999 of 1000 HP gives 99. Without maximum HP it stays 0.
    if (pools.max_hp > 0) m_nTargetHpRate = static_cast<int>(int64_t{pools.hp} * 100 / pools.max_hp);
}

template<class Raise> void ActorHit::WithPreparation(Raise raise) const {
    const Party &attacker = m_AttackerInfo, &target = m_TargetInfo;
    raise(attacker.id, attacker.configID, attacker.type, m_nSkillID, m_nSkillTag, m_eSkillType, target.id,
        target.configID, target.type, m_nBodyID, m_Param.damageType, m_nTargetHpRate, attacker.element, target.element,
        attacker.group, target.group);
}

// Carries m_nDamage, which is still 0 if the hit has not landed. The groups are left to the
// callers because Close has to put two flags in front of them.
template<class Raise> void ActorHit::WithBalance(Raise raise) const {
    const Party &attacker = m_AttackerInfo, &target = m_TargetInfo;
    raise(attacker.id, attacker.configID, attacker.type, m_nSkillID, m_nSkillTag, target.id, target.configID,
        target.type, m_nBodyID, m_Param.damageType, m_nDamage, attacker.element, target.element);
}

// ---- The steps

int ActorHit::Resolve() {
    const Scoped attacker(m_Damager.m_pHitAttacker, m_pAttacker), target(m_Damager.m_pHitTarget, &m_Target);
    Prepare();

    // The dodge is decided even when damage_fire is off, so a dodged hit shows the dodge text and
    // only an undodged one shows the immune text.
    const bool isDodged = IsDodged();
    const bool lands = !isDodged && m_Param.damage_fire;
    if (!lands) BattleDamager::PopText(m_Target, isDodged ? BattleDamager::DodgedText : BattleDamager::ImmuneText);

    const int applied = lands ? Land() : 0;
    Close(lands, applied);
    return applied;
}

// Decides how each side reads attributes from here on.
void ActorHit::Prepare() {
    if (m_pAttacker) {
        WithPreparation([&](auto... values) { AIWrapper::DoPrepareDamageAI(m_pAttacker->GetAI(), values...); });

        std::span<const FVector2> attackerExtras, targetExtras;
        if (m_Damager.ApplayEquipElementReaction(m_pAttacker, &m_Target, attackerExtras, targetExtras)) {
            m_Damager.m_AttackSide.AddExtras(attackerExtras);
            m_Damager.m_TargetSide.AddExtras(targetExtras);
        }
        m_Damager.m_AttackSide.SetBuffPower(AttackerAttr(EAttrType::BuffRate));
    }
    // The target's rate is negated: a DeBuffRate of 0.2 sets a power of -0.2. This side is set up
    // without an attacker too.
    m_Damager.m_TargetSide.SetBuffPower(-TargetAttr(EAttrType::DeBuffRate));
}

int ActorHit::Land() {
    int value = CalcValue();
    WithPreparation([&](auto... values) {
        if (m_pAttacker) AIWrapper::DoAfterPrepareDamageAI(m_pAttacker->GetAI(), values..., value);
        AIWrapper::OnAfterPrepareDamageGlobal(m_Game.aiSystem(), nullptr, values..., value);
    });

    const BattleStatus* status = m_Damager.m_pStatus.Get();
    // Read after the preparation events, so what they change counts. In this function it only
    // holds back NotifyActors; the value still goes through the steps below.
    const bool isInvincible = (status && status->IsInvincible(m_TargetInfo.type)) || BuffUtil::IsInvincible(&m_Target);

    // The rate is a bonus on top of the value: 200 with a rate of 0.25 becomes 250.
    if (const auto* skill = As<Skill>(m_Attack.attack_state_param.Get()))
        value = (value + value * skill->skillPowerRate).ToInt();
    value = m_Damager.ApplayElementReaction(m_Param, m_Attack, value, m_bImmune);
    value = m_nDamage = m_Damager.ApplayDamageBuffExtraAI(m_pAttacker, &m_Target, m_Param, value);

    // The record of a heal, a shield or SP shows the value before the damage power.
    if (IsHarmful(m_Param.damageType)) value = AdjustHarm();
    Record(value);
    // A heal of 100 with a power of 1.5 is recorded as 100 and applied as 150. A power of 0 or
    // less leaves the value alone.
    if (!IsHarmful(m_Param.damageType) && m_Attack.damage_power > 0) value = RoundOf(value * m_Attack.damage_power);

    if (BattleLinker* links = IsHarmful(m_Param.damageType) ? m_Damager.m_pLinker.Get() : nullptr)
        value = links->DoDamageShareLinker(m_pAttacker, &m_Target, value);
    // Passed by reference: after a soul link has shared the value, NotifyActors reports the
    // target's share and not the whole.
    const int applied = ApplyThroughSoulLink(value);
    if (!isInvincible) NotifyActors(value);
    Announce();
    return applied;
}

// Has to run before the value is applied, because the soul link reads the damage type from the
// record and Apply hands the record on. The two element types are filled in only if the attack has
// an element effect.
void ActorHit::Record(int value) {
    m_Record.Set(m_Param, &m_Target, m_pAttacker, m_bCritical, false, value,
        static_cast<Vector3>(m_Attack.hit_position), m_pBodyPart.Get());
    m_Record.damagePostBit = m_nPostBits;
    m_Record.bBlock = m_bBlocked;
    m_Record.bCampReaction = m_bCampReaction;

    m_Record.elementEffect = m_Attack.elementEffect;
    if (!m_Record.elementEffect) return;
    m_Record.attackElementType = CommonUtility::GetFirstElementType(m_Param.damageElements);
    m_Record.targetElementType = CommonUtility::GetFirstElementType(m_Attack.target_element_flags);
}

// `valueBeforeSharing` is 0 when no soul link has divided the value; otherwise it is the whole, of
// which `value` is the target's part.
int ActorHit::Apply(int value, int valueBeforeSharing) {
    FinalValue step{
        .damager = m_Damager,
        .param = m_Param,
        .attack = m_Attack,
        .hit = m_Record,
        .attacker = m_pAttacker,
        .target = m_Target,
        .limit = m_nLimit,
        .bodyPart = m_Attack.hit_part_body,
        .isImmune = m_bImmune,
        .valueForReturns = valueBeforeSharing,
        .grantsSp = m_Attack.attacker_target_count < 1, // only for the first target of an attack
    };
    return step.Apply(value);
}

// Friends with a soul link first even out their HP, and then share the value by their maximum HP. `value` becomes the
// target's share.
int ActorHit::ApplyThroughSoulLink(int& value) {
    const bool isCure = m_Record.damageType == EDamageType::Cure;
    if ((!isCure && !IsHarmful(m_Record.damageType)) || !m_Target.HasBuffEffect(EBuffEffectBit::SoulLink))
        return Apply(value, 0);

    std::vector<Actor*>& linked = m_Damager.m_vSoulLinked;
    int64_t hpSum = 0, maxHpSum = 0;
    // The list belongs to the damager and is reused by its hits, so it may still hold the actors
    // of an earlier one.
    linked.clear();
    ForEachActor(m_Target.GetWorld(), [&](Actor& actor) {
        if (!actor.IsCanLogic() || !AttackFrameUtil::CU_IsFriend(&actor, &m_Target)) return;
        if (!actor.HasBuffEffect(EBuffEffectBit::SoulLink)) return;
        linked.push_back(&actor);
        hpSum += PoolsOf(actor).hp;
        maxHpSum += PoolsOf(actor).max_hp;
    });
    if (linked.empty()) return Apply(value, 0);

    auto partOf = [maxHpSum](int64_t part, int whole) {
        return Cut(static_cast<float>(part) / static_cast<float>(maxHpSum) * static_cast<float>(whole));
    };
    // Everyone ends at the same fraction of their maximum: 1000 of 1000 HP and 1000 of 3000 become
    // 500 and 1500. The floor of 1 keeps the evening out itself from killing anyone.
    if (hpSum >= 1 && maxHpSum >= 1)
        for (Actor* actor : linked) PoolsOf(*actor).hp = std::max(partOf(hpSum, PoolsOf(*actor).max_hp), 1);

    // The target comes first.
    std::erase(linked, &m_Target);
    // Erased first and then inserted, so the target is in the list exactly once whether or not the
    // scan found it.
    linked.insert(linked.begin(), &m_Target);

    const int whole = value;
    int applied = 0;
    // Apply can lead to another hit that refills the shared list, hence the walk over a copy.
    ForEachCopy(linked, [&](Actor* actor) {
        // With maximums of 1000 and 3000, a value of 200 splits into 50 and 150. As no share is
        // below 1, small values can add up to more than the whole.
        const int share = std::max(partOf(PoolsOf(*actor).max_hp, whole), 1);
        if (actor == &m_Target) {
            value = share;
            // Only the target takes the full path and counts towards the result; the other linked
            // actors just gain or lose HP.
            applied = Apply(share, whole);
        } else if (isCure) SheetOf(*actor).AppendHP(share);
        else SheetOf(*actor).DoHpDrop(share);
    });
    return applied;
}

void ActorHit::NotifyActors(int value) {
    m_Target.OnHited(m_pAttacker, m_Param.damageType, value);
    if (GlobalBuff* buffs = m_Game.globalBuff()) buffs->OnActorHited(m_pAttacker, &m_Target);
    if (!m_pAttacker) return;

    m_pAttacker->OnAttacked(&m_Target, m_Param.damageType, value);
    if (GlobalBuff* buffs = m_Game.globalBuff()) buffs->OnActorAttack(m_pAttacker, &m_Target);
}

void ActorHit::Announce() {
    // The record keeps the state from before the handlers below. They may change the HP, so the
    // decision to call Kill reads it again.
    m_Record.bKilled = PoolsOf(m_Target).hp <= 0;
    if (m_Record.bKilled && m_Target.CanDoGroundAction()) m_Target.ResetMomentum(false);

    AT::AgentTreeManager::Execute(BattleDamager::HitTreeEvent, BattleDamager::HitTreeHandler, m_Record);
    WithBalance([&](auto... values) {
        AIWrapper::DoDamageBalanceAI(m_Target.GetAI(), values..., m_AttackerInfo.group, m_TargetInfo.group);
    });
    if (PoolsOf(m_Target).hp <= 0 && m_Target.GetWorld()) Kill();

    if (m_Param.eventID != 0)
        log::Guard(m_Game.Type().name, [&] { m_Game.TriggertEvent(static_cast<int>(m_Param.eventID), &m_Target); });
    m_Damager.m_vCallback.Each([this](IBattleDamagerCallback& callback) {
        // Copied anew for each callback, since one that deals another hit would leave that hit's
        // factors in the damager. The battle mark is also tested each time, so once a callback
        // ends the battle the remaining ones are not told.
        m_Damager.m_Factors = m_Factors;
        if (m_Battle) callback.OnBattleFrameDamage(m_Record);
    });
}

void ActorHit::Kill() {
    m_Target.SetKilled(true);
    if (!m_pAttacker) return;

    // Counted before the event, which therefore carries a combo that includes this kill.
    const int combo = ++PoolsOf(*m_pAttacker).combo;
    WithBalance([&](auto... values) {
        AIWrapper::DoComboAI(m_pAttacker->GetAI(), values..., m_AttackerInfo.group, m_TargetInfo.group, combo);
    });

    SkillInformation* book = m_pAttacker->GetSkill();
    // The combo event may have restored the target's HP, in which case the kill triggers no skill.
    if (book && PoolsOf(m_Target).hp <= 0 && AttackFrameUtil::CU_IsAttack(m_pAttacker, &m_Target))
        book->UseSkillByTrigger(ESkillTriggerType::KillEnemy, -1, true);
}

// Also after a hit that has not landed. A battle that has begun meanwhile is not notified.
void ActorHit::Close(bool hasLanded, int applied) {
    if (!m_Battle) return;

    if (m_pAttacker)
        WithBalance([&](auto... values) {
            AIWrapper::OnProduceDamage(m_Game.aiSystem(), nullptr, values..., m_bBlocked, hasLanded,
                m_AttackerInfo.group, m_TargetInfo.group, m_bCritical);
        });
    // Comes before the HP checks, so a death caused by these buffs is announced below as well.
    if (hasLanded)
        m_Damager.ApplayDamageBuff(m_pAttacker, &m_Target, m_Param.buffs, m_Param.buffsProbability, m_Param.skillLevel);

    // Without an attacker the killer is given as 0 and 0, not as the -1 of an empty Party. Drops
    // hear of the hit only if the target has HP left.
    if (PoolsOf(m_Target).hp <= 0) AnnounceDeath(m_Target, m_TargetInfo, m_pAttacker ? m_AttackerInfo : Party{0, 0});
    else if (ADropItemManager* drops = m_Game.dropManager())
        drops->OnHit(m_pAttacker, &m_Target, m_Param.damageType, applied);
    // The hit can also cost the attacker's life; the roles are then swapped and the target is
    // named as the killer.
    if (m_bAttackerLived && PoolsOf(*m_pAttacker).hp <= 0) AnnounceDeath(*m_pAttacker, m_AttackerInfo, m_TargetInfo);

    // The mark is tested again because the events above may have ended the battle.
    if (BattleStats* stats = m_Damager.m_pStats.Get(); stats && m_Battle)
        stats->OnActorHit(m_pSkill.Get(), m_pAttacker, &m_Target, m_Param.damageType, applied);
}

// The ids and the group come from the snapshot, but the career is read from the actor now, so
// `dying` must still be readable.
void ActorHit::AnnounceDeath(Actor& dying, const Party& victim, const Party& killer) {
    AIWrapper::OnOnActorWillKilled(m_Game.aiSystem(), nullptr, victim.id, victim.configID, victim.group,
        SheetOf(dying).GetCareerID(), killer.id, killer.configID);
}

}
