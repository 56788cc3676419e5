/*
 * Drains and refills an actor's HP, SP, shields and posture, which share m_pRuntimeParam.
 * DrainPool and FillPool clamp a change, Count adds it to the running totals and Report tells the
 * game hook and the listeners; shields are reported but not totalled. DoHpDrop and DoShieldDrop
 * call each other: what a shield cannot absorb goes on to HP, and the shields are emptied before
 * that call so that the hit does not bounce back. TickRecAttr drives what depends on time: shield
 * expiry, then regeneration, then posture recovery.
 */
#include "actionevent/BuffEvents.h"
#include "actor/Actor.h"
#include "actor/attributes/ActorParameter.h"
#include "actor/attributes/BodyPartParameter.h"
#include "core/Variables.h"
#include "framework/module/ABattleWorld.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"

// The pools of ActorParameter: HP, SP, shields and posture.

namespace morvane {

// Saturates instead of wrapping, so pool arithmetic can be done in 64 bits and narrowed at the
// end.
static int32_t ClampToInt(int64_t value) {
    return static_cast<int32_t>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}

// Lowers a pool, but not below 0, and returns the loss.
static int DrainPool(int32_t& pool, int amount) {
    // A pool of 30 and an amount of 50 end at 0 with a loss of 30. A negative amount raises the
    // pool and gives a negative loss.
    int64_t old = pool;
    pool = ClampToInt(std::max<int64_t>(old - amount, 0));
    return ClampToInt(old - pool);
}

// Raises a pool, but not above `max`, and returns the gain.
static int FillPool(int32_t& pool, int32_t max, int amount) {
    // A pool already above `max` is pulled down to it: 120 with a `max` of 100 and an amount of 5
    // gives a gain of -20.
    int64_t old = pool;
    pool = ClampToInt(std::min<int64_t>(old + amount, max));
    return ClampToInt(pool - old);
}

// The type must be below AttrCount, as the index is not checked; ShieldAttr lies beyond both
// arrays.
void ActorParameter::Count(EAttrType type, int value, bool bPlus) {
    int32_t& total = (bPlus ? m_pRuntimeParam.total_add : m_pRuntimeParam.total_drop)[IndexOf(type)];
    total = WrapAdd(total, value);
}

// The game hook runs before the listeners, and only the hook receives externVarial.
void ActorParameter::Report(EAttrType type, int value, int requested, bool bPlus, const UserData& externVarial) {
    if (AFrameworkModule* game = Game())
        log::Guard(
            game->Type().name, [&] { game->OnActorAttrChange(m_pActor, type, value, requested, bPlus, externVarial); });
    if (type != ShieldAttr) m_vEvents[IndexOf(type)].Raise(value, requested, bPlus);
}

FFloat ActorParameter::GetStatAttr(EAttrType type, bool bAdd) const {
    if (IndexOf(type) >= AttrCount) return 0;
    return (bAdd ? m_pRuntimeParam.total_add : m_pRuntimeParam.total_drop)[IndexOf(type)];
}

void ActorParameter::ClearAttrStat(EAttrType type, bool bAdd) {
    if (IndexOf(type) < AttrCount) (bAdd ? m_pRuntimeParam.total_add : m_pRuntimeParam.total_drop)[IndexOf(type)] = 0;
}

// ---- HP

// From then on no HP are lost, or a poison could kill a winner.
bool ActorParameter::IsBattleDecided() const {
    const AFrameworkModule* game = Game();
    // Without a game or a battle world the answer is false, so HP can still be lost.
    return game && game->battleWorld() && game->battleWorld()->IsOvered();
}

// Returns the HP lost, without the part that shields took. The near-death rescue must come after
// the drain and before the kill, or it could not prevent the death.
int ActorParameter::DoHpDrop(
    int amount, uint32_t bodyPartID, bool bEvent, const UserData& externVarial, bool bCheckKilled, bool bShielded) {
    if (amount == 0 || IsBattleDecided()) return 0;

    int shields = bShielded ? m_pRuntimeParam.GetSheild() : 0;
    // Strictly more than the hit, so DoShieldDrop has no remainder to send back here. An equal
    // shield takes the next branch and leaves an amount of 0.
    if (shields > 0 && shields > amount) {
        DoShieldDrop(amount, bodyPartID);
        return 0;
    }
    // Shields of 50 against a hit of 80 are emptied, and 30 goes on to HP.
    if (shields > 0) {
        ClearShields();
        EndShieldBuff();
        Report(ShieldAttr, shields, 0, false);
        amount -= shields;
    }

    int lost = DrainPool(m_pRuntimeParam.hp, amount);
    if (lost > 0) {
        Count(EAttrType::MaxHp, lost, false);
        Variable1 percent;
        // Taken after the drain, so skill and buffs see the HP that is left: 250 of 1000 gives 25.
        percent.intVal = ShareOfMaxHp(m_pRuntimeParam.hp, 100);
        if (m_Skill) m_Skill->OnHPRate(percent.intVal);
        DamageBodyPart(bodyPartID, lost);
        if (bEvent) Report(EAttrType::MaxHp, lost, amount, false, externVarial);
        if (m_pActor) m_pActor->OnActiveBuffCondition(EBuffActiveType::HPRateLower, percent);
    }

    // A buff that has waited for this moment saves the actor.
    if (m_pRuntimeParam.hp <= 0 && m_pActor && m_pActor->OnActiveBuffCondition(EBuffActiveType::NearDeath, {})) {
        m_pRuntimeParam.hp = 1;
        // Raised directly, not through Report, so the game hook is not called again for the same
        // hit.
        if (bEvent) m_vEvents[IndexOf(EAttrType::MaxHp)].Raise(lost, amount, false);
    }

    // A listener may have cleared the world; an actor that has left it does not die.
    if (bCheckKilled && m_pRuntimeParam.hp <= 0 && Game()) m_pActor->SetKilled(true);
    return lost;
}

// `value` as a share of the maximum HP, in units of 1 / `whole`.
int ActorParameter::ShareOfMaxHp(int value, int whole) const {
    if (m_pRuntimeParam.max_hp <= 0) return 0;
    return ToInteger<int>(
        static_cast<float>(value) * static_cast<float>(whole) / static_cast<float>(m_pRuntimeParam.max_hp));
}

void ActorParameter::DamageBodyPart(uint32_t id, int lost) {
    Ref<BodyPartParameter> part = id == NoBodyPart ? nullptr : FindBodyPart(id);
    if (!part) return;

    // The part is charged a share of the actor's maximum HP, not points: 50 lost of 1000 is passed
    // as 500.
    part->DropHp(ShareOfMaxHp(lost, CommonUtility::WAN_VALUE));
    if (!part || part->hp_rate > 0) return;

    part->Broken();
    if (AFrameworkModule* game = part ? Game() : nullptr)
        log::Guard(game->Type().name, [&] { game->OnBodyPartState(m_pActor, part.Get()); });
}

// At 990 of 1000, a heal of 50 gains 10 and is reported with 50 as requested. At full HP a gain of
// 0 is still reported, unlike SP and posture, which go through Record.
int ActorParameter::AppendHP(int amount, bool bEvent, const UserData& externVarial) {
    if (amount == 0) return 0;

    int gained = FillPool(m_pRuntimeParam.hp, m_pRuntimeParam.max_hp, amount);
    Count(EAttrType::MaxHp, gained, true);
    if (bEvent) Report(EAttrType::MaxHp, gained, amount, true, externVarial);
    return gained;
}

void ActorParameter::ChangeHP(int change) {
    // Negated in 64 bits because INT32_MIN has no positive counterpart in 32; it becomes
    // INT32_MAX.
    if (change < 0) DoHpDrop(ClampToInt(-int64_t{change}));
    else AppendHP(change);
}

// ---- SP

// Counts and reports a change of SP or posture, unless it is 0 or went the other way.
int ActorParameter::Record(
    EAttrType type, int value, int requested, bool bPlus, bool bEvent, const UserData& externVarial) {
    if (value <= 0) return value;
    Count(type, value, bPlus);
    if (bEvent) Report(type, value, requested, bPlus, externVarial);
    return value;
}

// A cost that is too high is not refused: 30 SP against a cost of 50 leaves 0 and returns 30.
int ActorParameter::DoSpCost(int amount, bool bEvent, const UserData& externVarial) {
    if (amount == 0) return 0;
    return Record(EAttrType::MaxSp, DrainPool(m_pRuntimeParam.sp, amount), amount, false, bEvent, externVarial);
}

int ActorParameter::AppendSP(int amount, bool bEvent, const UserData& externVarial) {
    if (amount == 0) return 0;
    int boosted = ClampToInt(GetBuffAttr(EBuffAttrType::SpExtern, amount).ToLong());
    int gained = FillPool(m_pRuntimeParam.sp, m_pRuntimeParam.max_sp, boosted);
    // The requested amount is the one before buffs, so the gain may exceed it: 20 boosted to 30 is
    // reported as 30 for a request of 20.
    return Record(EAttrType::MaxSp, gained, amount, true, bEvent, externVarial);
}

void ActorParameter::ChangeSP(int change) {
    if (change < 0) DoSpCost(ClampToInt(-int64_t{change}));
    else AppendSP(change);
}

// ---- Shields

void ActorParameter::EndShieldBuff() {
    if (m_pActor) m_pActor->StopBuffers(EBuffType::Shield, 1, true, 0, 0);
}

// Silent, so a caller that reports the loss must read the old total first.
void ActorParameter::ClearShields() {
    m_pRuntimeParam.shield = m_pRuntimeParam.shield_extern = 0;
    m_pRuntimeParam.shield_duration = 0;
}

// Returns only what the shields absorbed: shields of 50 against 80 return 50, though another 30
// went to HP.
int ActorParameter::DoShieldDrop(int amount, uint32_t partID, const UserData& externVarial, bool bCheckKilled) {
    constexpr uint32_t AbsorbedPopText = 10001002;
    if (amount == 0) return 0;

    ActorRuntimeParameter& pools = m_pRuntimeParam;
    int before = pools.GetSheild();
    if (before <= 0) {
        ClearShields();
        DoHpDrop(amount, partID, true, externVarial, bCheckKilled, true);
        return 0;
    }

    if (before < amount) {
        ClearShields();
    } else {
        // A negative `rest` is what `shield` could not cover, and `shield_extern` pays it: 30 and
        // 20 against 40 give -10, leaving 0 and 10.
        int64_t rest = int64_t{pools.shield} - amount;
        pools.shield = ClampToInt(std::max<int64_t>(rest, 0));
        pools.shield_extern = ClampToInt(std::max<int64_t>(pools.shield_extern + std::min<int64_t>(rest, 0), 0));
    }
    int consumed = WrapSub(before, pools.GetSheild());
    if (before < amount) DoHpDrop(amount - before, partID, true, externVarial, bCheckKilled, true);

    // Carries the total from before the hit, not the share absorbed.
    Report(ShieldAttr, before, amount, false);
    if (consumed > 0 && pools.shield <= 0) EndShieldBuff();
    if (AFrameworkModule* game = consumed != 0 ? Game() : nullptr)
        log::Guard(game->Type().name, [&] { game->OnActorPopText(m_pActor, AbsorbedPopText, externVarial); });
    return consumed;
}

int ActorParameter::AddToShield(int32_t& shield, int amount) {
    int before = m_pRuntimeParam.GetSheild();
    int gained = FillPool(shield, INT32_MAX, amount);
    Report(ShieldAttr, before, amount, true);
    return gained;
}

int ActorParameter::AppendShield(int amount) { return AddToShield(m_pRuntimeParam.shield, amount); }
int ActorParameter::AppendShieldExtern(int amount) { return AddToShield(m_pRuntimeParam.shield_extern, amount); }

void ActorParameter::AppendShieldDuration(FFloat duration, bool bAmount) {
    ActorRuntimeParameter& pools = m_pRuntimeParam;
    int before = pools.GetSheild();
    pools.shield_duration = bAmount ? pools.shield_duration + duration : duration;
    // Only the timed shield goes; `shield_extern` stays.
    if (pools.shield_duration <= 0) pools.shield = 0;
    Report(ShieldAttr, before, 0, true);
}

FFloat ActorParameter::GetShieldedTime() const {
    return m_pRuntimeParam.shield > 0 ? FMath::Max(m_pRuntimeParam.shield_duration, 0) : 0;
}

void ActorParameter::TickShield(FFloat frameTime) {
    ActorRuntimeParameter& pools = m_pRuntimeParam;
    // Without a running duration nothing expires, so the code below the checks runs only in the
    // frame where the time reaches 0.
    if (pools.shield_duration <= 0) return;
    pools.shield_duration -= frameTime;
    if (pools.shield_duration > 0) return;

    int before = pools.GetSheild();
    pools.shield_duration = 0;
    // The buff is ended here only if points were left when the time ran out.
    if (std::exchange(pools.shield, 0) > 0) EndShieldBuff();
    Report(ShieldAttr, before, 0, false);
}

// ---- Posture

bool ActorParameter::IsExhaustioning() const {
    const ActorRuntimeParameter& pools = m_pRuntimeParam;
    // Already true while the actor idles, since BreakPosture sets both timers at once. The check
    // of posture_recDuration also keeps TickPosture from dividing by 0.
    return pools.posture_recTime > 0 && pools.max_posture > 0 && pools.posture_recDuration > 0;
}

int ActorParameter::DropPosture(int amount, bool bEvent, const UserData& externVarial) {
    ActorRuntimeParameter& pools = m_pRuntimeParam;
    bool isProtected = IsShielded() || (m_pActor && m_pActor->IsInvincible()) || IsExhaustioning() ||
        pools.frenzy_trigger >= ActorRuntimeParameter::Frenzied;
    if (isProtected || amount == 0) return 0;

    int dropped = DrainPool(pools.posture, amount);
    if (dropped <= 0) return dropped;

    Count(EAttrType::Posture, dropped, false);
    // Breaks before reporting, so listeners find the recovery timers already set.
    if (pools.posture <= 0) BreakPosture();
    if (bEvent) Report(EAttrType::Posture, dropped, amount, false, externVarial);
    return dropped;
}

int ActorParameter::AppendPosture(int amount, bool bEvent, const UserData& externVarial) {
    int gained = FillPool(m_pRuntimeParam.posture, m_pRuntimeParam.max_posture, amount);
    return Record(EAttrType::Posture, gained, amount, true, bEvent, externVarial);
}

void ActorParameter::BreakPosture() {
    ActorRuntimeParameter& pools = m_pRuntimeParam;
    pools.posture_idleTime = pools.posture_idleDuration;
    pools.posture_recTime = pools.posture_recDuration;

    // With a count of 2, the first break leaves 1 and begins the exhaustion buffs; the second
    // leaves 0 and marks the frenzy as pending until recovery ends. From -1 the count only moves
    // away from 0, and neither happens.
    pools.frenzy_count = WrapSub(pools.frenzy_count, 1);
    if (pools.frenzy_count == 0) pools.frenzy_trigger = ActorRuntimeParameter::FrenzyPending;
    if (pools.frenzy_count > 0) BeginBuffs(pools.exhaustionBuffs);
}

void ActorParameter::TickPosture(FFloat frameTime) {
    ActorRuntimeParameter& pools = m_pRuntimeParam;
    if (pools.posture_idleTime > 0) pools.posture_idleTime -= frameTime;
    if (pools.posture_idleTime > 0 || !IsExhaustioning()) return;

    int old = pools.posture;
    pools.posture_recTime -= frameTime;
    // Derived from the time left, not added up per frame: a maximum of 200 with 1 of 4 seconds
    // left gives 150. Posture gained otherwise during recovery is overwritten, and Record ignores
    // a resulting negative gain.
    pools.posture =
        (pools.max_posture * (1 - FMath::Clamp01(pools.posture_recTime / pools.posture_recDuration))).ToInt();
    if (pools.posture_recTime <= 0 && pools.frenzy_trigger == ActorRuntimeParameter::FrenzyPending)
        pools.frenzy_trigger = ActorRuntimeParameter::Frenzied;

    int gained = WrapSub(pools.posture, old);
    Record(EAttrType::Posture, gained, gained, true, true, {});

    // Reached once per recovery, because the next call finds posture_recTime used up and returns
    // early.
    if (pools.posture_recTime <= 0 && pools.frenzy_trigger == ActorRuntimeParameter::Frenzied)
        BeginBuffs(pools.freezy_buffs);
}

// By index: a buff that begins may reset the sheet, and with it the list.
void ActorParameter::BeginBuffs(const std::vector<uint32_t>& ids) {
    for (size_t i = 0; m_pActor && i < ids.size(); ++i) m_pActor->BeginBuffer(ids[i], 1, m_pActor, nullptr);
}

// ---- Timers

void ActorParameter::TickRecAttr(FFloat frameTime, bool bImmdeate) {
    TickShield(frameTime);
    // The timer is asked first, so it starts or restarts even when bImmdeate forces the
    // regeneration.
    if (IsRegenerationDue(m_pRuntimeParam.hp_last_recTime) || bImmdeate) ChangeHP(GetAttr(EAttrType::HpRec).ToInt());
    if (m_pActor && m_pActor->IsKilled()) return; // by a negative regeneration
    if (IsRegenerationDue(m_pRuntimeParam.sp_last_recTime) || bImmdeate) ChangeSP(GetAttr(EAttrType::SpRec).ToInt());
    TickPosture(frameTime);
}

// Starts the timer at the first call, and restarts it whenever a second has passed.
bool ActorParameter::IsRegenerationDue(int64_t& lastTime) {
    constexpr int64_t IntervalMilliseconds = 1000;
    const AFrameworkModule* game = Game();
    if (!game) return false;

    int64_t now = game->GetRunTime();
    bool isDue = lastTime != 0 && now - lastTime >= IntervalMilliseconds;
    // Restarts from now and drops the excess: a last time of 5000 and a now of 7300 yield one
    // regeneration, not two, and the next is due at 8300.
    if (isDue || lastTime == 0) lastTime = now;
    return isDue;
}

}
