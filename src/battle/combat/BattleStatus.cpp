/*
 * Keeps the timed states of a battle: invincibility per actor type and score power per attack
 * group, both counted down in the update, along with skill locks and element counters. It
 * registers itself with the skills of actors, first for the teams that exist at the start and then
 * for nodes as they are created. Listeners hear when a group's score power begins and ends, but
 * not when a running one changes.
 */
#include "battle/combat/BattleStatus.h"

#include "battle/combat/actors/AWingman.h"
#include "core/Variables.h"
#include "skill/SkillInformation.h"

namespace morvane {

REGISTER(BattleStatus)

// ---- Life

void BattleStatus::Clear() {
    m_InvincibleTime.fill(0);
    ClearLock();
    m_vScorePower.Clear();
    m_fRunMillSecondTimes = 0;
    m_vElementTriggerCounters.Clear();
    m_vBuffProbabilityAppends.Clear();
    m_BuffLimits.clear();
    m_vCallbacks.Clear();
}

void BattleStatus::ClearLock() {
    m_nPlayerSkillLock = m_nMonsterSkillLock = m_nPlayerPowerSkillLock = m_nMonsterPowerSkillLock = {};
}

void BattleStatus::Register(IBattleStatusCallback* callback) {
    if (callback) m_vCallbacks.Add(callback);
}

void BattleStatus::Notify(EStatusDirtyType type, const UserData& takeData) {
    m_vCallbacks.Call(&IBattleStatusCallback::OnDirtyStatusCallback, type, takeData);
}

// The teams may have been created before the battle notified its logics of new nodes.
void BattleStatus::OnStart() {
    for (uint8_t group : {0, 1}) {
        if (const auto* players = m_pState->GetPlayers(group))
            for (const Ref<Actor>& player : *players) ListenTo(player.Get());
        ListenTo(m_pState->GetWingMan(group));
    }
}

void BattleStatus::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (status == EWorldNodeStatus::Create) ListenTo(As<Actor>(pNode));
}

void BattleStatus::ListenTo(const Actor* actor) {
    if (actor && actor->GetSkill()) actor->GetSkill()->RegisterCallback(this);
}

void BattleStatus::InnerUpdate(FFloat fFrame) {
    // A timer may stand slightly below zero for one frame before it is set to zero: 0.5 less a
    // step of 0.75 gives -0.25, and 0 on the next update. Readers should therefore test for more
    // than zero.
    for (FFloat& seconds : m_InvincibleTime) seconds = seconds > 0 ? seconds - fFrame : FFloat::zero;
    UpdateScorePowers(fFrame);

    // The clock moves before the counters are updated, so they see the time of this frame.
    m_fRunMillSecondTimes += fFrame;
    UpdateElementCounters();
}

// ---- Invincibility

void BattleStatus::ApplayInvincible(uint32_t bit, FFloat time, bool bAbs) {
    using enum EActorType;
    for (EActorType type : {Player, Monster, Element, Summon, Wingman}) {
        const auto index = static_cast<size_t>(type);
        // The bit at the type's own enum value selects it, so a mask of 6 picks those listed with
        // values 1 and 2. With 3 left and a time of 2, `bAbs` makes it 2, which shortens it, and
        // otherwise it becomes 5.
        if (bit >> index & 1) m_InvincibleTime[index] = bAbs ? time : m_InvincibleTime[index] + time;
    }
}

// ---- Score power

static uint8_t ScoreGroupOf(const AWorldNode* node) { return node ? node->GetAttackGroup() : 0; }

void BattleStatus::SetScorePower(FFloat power, bool bAmount, const AWorldNode* pNode) {
    ScorePower* entry = m_vScorePower.Find(ScoreGroupOf(pNode));
    // The first power of a group creates its entry, whatever `bAmount` says.
    if (!entry) return BeginScorePower(ScoreGroupOf(pNode), {power, 0, 0}, 0);

    entry->scorePower = bAmount ? entry->scorePower + power : power;
}

void BattleStatus::SetScorePowerTimer(FFloat power, float duration, const AWorldNode* pNode) {
    // Ignored as a whole, so a call with no power cannot end a timed power that is running.
    if (power <= 0) return;
    ScorePower* entry = m_vScorePower.Find(ScoreGroupOf(pNode));
    if (!entry) return BeginScorePower(ScoreGroupOf(pNode), {0, power, duration}, duration);

    // A new timed power replaces the old one together with its remaining time; the untimed
    // `scorePower` is left alone.
    entry->timerScorePower = power;
    entry->scorePowerDuration = duration;
}

void BattleStatus::BeginScorePower(uint8_t group, const ScorePower& power, float duration) {
    // Added before the notice goes out, so a listener that calls GetScorePower already finds the
    // entry.
    m_vScorePower.Add(group, power);

    Variable3 report;
    report.intVal0 = group;
    report.floatVal1 = (power.scorePower + power.timerScorePower).ToFloat();
    report.floatVal2 = duration;
    Notify(EStatusDirtyType::ScorePoweBegin, report);
}

FFloat BattleStatus::GetScorePower(const AWorldNode* pOwner) const {
    const ScorePower* entry = m_vScorePower.Find(ScoreGroupOf(pOwner));
    return entry ? entry->scorePower + entry->timerScorePower : FFloat::zero;
}

FFloat BattleStatus::GetScorePowerDuration(const AWorldNode* pOwner) const {
    const ScorePower* entry = m_vScorePower.Find(ScoreGroupOf(pOwner));
    return entry ? entry->scorePowerDuration : FFloat::zero;
}

// What a callback adds waits for the next frame.
void BattleStatus::UpdateScorePowers(FFloat step) {
    size_t index = 0;
    // `left` limits the rounds to the entries present at the start, and the check of `index`
    // covers listeners that remove some. After a removal the index stays, as the next entry moves
    // into its place: if the second of three ends, the former third is handled at index 1.
    for (size_t left = m_vScorePower.Count(); left > 0 && index < m_vScorePower.Count(); --left) {
        auto& [group, entry] = m_vScorePower.begin()[index];
        if (entry.scorePower + entry.timerScorePower <= 0) {
            // Copies the group first, because `group` refers into the entry that is removed next.
            const Variable2 report{group};
            m_vScorePower.Remove(static_cast<uint8_t>(report.longValue));
            Notify(EStatusDirtyType::ScorePoweEnd, report);
            continue;
        }

        if (entry.scorePowerDuration > 0) {
            entry.scorePowerDuration -= step;
            // Running out takes away just the timed part. An entry with no untimed power left is
            // removed, and its end reported, on the next update; one that still has some stays
            // without a time limit.
            if (entry.scorePowerDuration <= 0) entry.timerScorePower = entry.scorePowerDuration = 0;
        }
        ++index;
    }
}

}
