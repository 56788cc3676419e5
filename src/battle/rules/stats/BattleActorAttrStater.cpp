/*
 * Runs timed watches on actors' attributes and fires one of two events, depending on whether the
 * expected amount was reached. BeginStater files a pooled watcher under its actor and attribute,
 * OnAttrChange feeds it through Accumulate, and InnerUpdate ends it when its time is up. Both
 * endings go through End, which takes the watcher out of the map, runs its events and only then
 * returns it to the pool. Clear and an actor's death skip the events.
 */
#include "battle/rules/stats/BattleActorAttrStater.h"

#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "ai/AIWrapper.h"
#include "battle/combat/BattleDamager.h"
#include "engine/base/Assign.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(BattleActorAttrStater)

// ---- One watcher

void AttrStater::Reset() {
    // A pooled watcher thus keeps its old amount, which does no harm because BeginStater sets a
    // new one on each call.
    const int expected = expectValue;
    *this = {};
    expectValue = expected;
}

void AttrStater::Over() const {
    const bool isExpect = statValue >= expectValue;
    OnEvent(static_cast<int>(isExpect ? expectEventID : timeoutEventID));

    // The actor is looked up again because the event just fired may have removed it; the test
    // before the second AI call is there for the same reason.
    const AFrameworkModule* game = pActor ? pActor->GetGameModule() : nullptr;
    if (!game) return;

    AIWrapper::OnGlobalAttrStaterTrigger(
        game->aiSystem(), nullptr, pActor->GetInstanceID(), isExpect, attrType, statType, expectValue, statValue);
    if (pActor) AIWrapper::DoAttrStaterTriggerAI(pActor->GetAI(), isExpect, attrType, statType, expectValue, statValue);
}

void AttrStater::OnEvent(int id) const {
    AFrameworkModule* game = pActor ? pActor->GetGameModule() : nullptr;
    AEventSystemTrigger* trigger = game ? game->eventSystem() : nullptr;
    if (id == 0 || !trigger) return;

    // The actor and position are set between Begin and End, so that they are in place while the
    // event runs.
    trigger->Begin();
    trigger->ATuserData(pActor.Get());
    trigger->TriggerEventPos = trigger->TriggerEventRealPos = pActor->GetPosition();
    game->OnTriggerEvent(id, false);
    trigger->End();
}

// ---- The watchers

static uint64_t WatcherKey(const AWorldNode& actor, EAttrType attrType) {
    // The instance id fills the upper 32 bits and the attribute's index the lower: id 7 with index
    // 2 gives 7 * 2^32 + 2 = 30064771074.
    return static_cast<uint64_t>(actor.GetInstanceID()) << 32 | IndexOf(attrType);
}

void BattleActorAttrStater::Clear() {
    for (const auto& [key, stater] : m_vStats) Free(stater);
    m_vStats.Clear();
}

void BattleActorAttrStater::Free(AttrStater* stater) {
    if (!stater) return;
    stater->Reset();
    m_vAttrStaterPools.Return(*stater);
}

int BattleActorAttrStater::Now() const { return GetFrameWork() ? static_cast<int>(GetFrameWork()->GetRunTime()) : 0; }

void BattleActorAttrStater::BeginStater(Actor* pActor, EAttrType attrType, FFloat fDuration, int expectValue,
    uint32_t timeoutEventID, uint32_t expectEventID, AttrStater::EStatType statType) {
    if (!pActor || attrType >= EAttrType::Num || (expectValue < 1 && fDuration <= 0)) return;

    AttrStater*& stater = m_vStats[WatcherKey(*pActor, attrType)];
    if (!stater) {
        stater = Malloc();
        stater->pActor = pActor;
        stater->attrType = attrType;
        // Set only for a new watcher, so a later call measures its duration from the first start:
        // begun at 1000 and renewed at 4000 with 5 seconds, it ends at 6000.
        stater->time = Now();
    }

    if (Assign(stater->statType, statType)) stater->statValue = 0;
    stater->timeoutEventID = timeoutEventID;
    stater->expectEventID = expectEventID;
    stater->duration = (fDuration * 1000).ToInt();
    stater->expectValue = expectValue;
}

AttrStater* BattleActorAttrStater::Take(uint64_t key) {
    AttrStater* stater = m_vStats.FindOrNull(key);
    m_vStats.Remove(key);
    return stater;
}

// The watcher leaves the map first: its events may start the next one, or change the attribute again.
void BattleActorAttrStater::End(uint64_t key) {
    // The key must be in the map, as the result is used without a null test.
    AttrStater* stater = Take(key);
    stater->Over();
    Free(stater);
}

void BattleActorAttrStater::Accumulate(const Actor& actor, EAttrType attrType, FFloat value, bool bPlus) {
    const uint64_t key = WatcherKey(actor, attrType);
    AttrStater* const* found = m_vStats.Find(key);
    if (!found) return;

    AttrStater& stater = **found;
    if (stater.statType == (bPlus ? AttrStater::EStatType::Plus : AttrStater::EStatType::Sub)) {
        // Added up in 64 bits and clamped, so a huge change cannot wrap around. A change of 12.5
        // adds 1250.
        const int64_t sum = stater.statValue + (value * 100).ToLong();
        stater.statValue = static_cast<int>(std::clamp<int64_t>(sum, INT32_MIN, INT32_MAX));
    }
    // Tested even if the change went the other way, as a renewed watcher may have been given an
    // amount that its count already reaches.
    if (stater.statValue >= stater.expectValue) End(key);
}

void BattleActorAttrStater::OnAttrChange(
    Actor* pActor, EAttrType attrType, FFloat fValue, bool bPlus, const UserData& externValue) {
    if (m_vStats.IsEmpty() || !pActor || FMath::Abs(fValue) <= 0.01f) return;

    const auto* hit = externValue.Get<BattleDamage>();
    const bool isDealt = hit && hit->finalValue != 0 &&
        (hit->damageType == EDamageType::AttackDamage || hit->damageType == EDamageType::MagicDamage);
    // Attacker and damage are read before the first Accumulate, whose events may free the
    // attacker; the Ref then tests as null.
    const Ref<Actor> attacker = isDealt ? hit->pAttacker : nullptr;
    const FFloat dealt = isDealt ? FMath::Abs(FFloat(hit->finalValue)) : FFloat::zero;

    Accumulate(*pActor, attrType, fValue, bPlus);
    if (attacker) Accumulate(*attacker, EAttrType::Attack, dealt, true);
}

void BattleActorAttrStater::InnerUpdate(FFloat) {
    const int now = Now();
    // Must return right after End, which alters the map under iteration. Other expired watchers
    // wait for later frames.
    for (const auto& [key, stater] : m_vStats)
        if (stater->duration > 0 && WrapSub(now, stater->time) >= stater->duration) return End(key);
}

void BattleActorAttrStater::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (status != EWorldNodeStatus::Killed || m_vStats.IsEmpty() || !As<Actor>(pNode)) return;

    for (size_t attr = 0; attr < AttrCount; ++attr) Free(Take(WatcherKey(*pNode, static_cast<EAttrType>(attr))));
}

}
