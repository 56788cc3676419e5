/*
 * Counts the elements of the heroes' power skills per attack group and lets the group's wingman
 * spend them. OnSkillActionState feeds the counters: a player's power skill adds one, and a
 * wingman's skill takes its needs away. Counting also sets a due time, and UpdateElementCounters,
 * which has to be called repeatedly, reports a group once that time has passed and may then ask
 * for the wingman's power skill.
 */
#include "actor/ConfigUtil.h"
#include "battle/combat/actors/AWingman.h"
#include "battle/combat/BattleStatus.h"
#include "core/Variables.h"
#include "skill/SkillInformation.h"

// The elements that a BattleStatus counts for each side's wingman.

namespace morvane {

void BattleStatus::OnSkillActionState(Actor* pActor, Skill* skill, ActionState*, bool bBegin) {
    if (!pActor || !skill || !bBegin) return;

    const EActorType type = pActor->GetActorType();
    if (type == EActorType::Player && skill->skillType == ESkillType::PowerSkill) CountElement(*pActor);
    if (auto* wingman = As<AWingman>(pActor); wingman && type == EActorType::Wingman) UseElements(*wingman);
}

// Each power skill postpones the report, so that a series of them is judged as a whole.
void BattleStatus::CountElement(Actor& hero) {
    const EElementType element = CommonUtility::GetFirstElementType(hero.GetElementFlags());
    if (element == EElementType::None) return;

    const uint8_t group = hero.GetAttackGroup();
    ElementCounts& counts = m_vElementTriggerCounters[group].Counters;
    // Slot 0 belongs to the first element after None, which is why None has to be turned away
    // above.
    ++counts[static_cast<size_t>(element) - 1];

    int delay = ConfigUtil::globalTeamSoulFlagDefer;
    const UserData report = ElementCounterCBParam{&hero, group, counts, static_cast<float>(delay) * 0.001f};
    m_vCallbacks.Each([&](IBattleStatusCallback& callback) {
        const UserData reply = callback.OnDirtyStatusCallback(EStatusDirtyType::ElementCounterDelay, report);
        // The last positive answer wins: with 1500 configured and answers of 0, 2000 and 3000, the
        // delay is 3000. The report keeps the configured 1.5 seconds.
        if (const int asked = reply.GetOr<Variable1>().intVal; asked > 0) delay = asked;
    });

    // The entry is looked up again after the callbacks have run, and nothing is written if it is
    // gone.
    if (ElementTriggerCounter* counter = m_vElementTriggerCounters.Find(group))
        counter->lastCounterMillSecondTime = WrapAdd(GetMilliseconds(), delay);
}

void BattleStatus::UseElements(AWingman& wingman) {
    const std::span<const uint32_t> needs = wingman.GetTriggerSkillNeedElements();
    ElementTriggerCounter* counter = m_vElementTriggerCounters.Find(wingman.GetAttackGroup());
    if (needs.empty() || !counter) return;

    ElementCounts& counts = counter->Counters;
    // Counts stop at zero, so 3 minus a need of 5 leaves 0. The subtraction is done in 64 bits
    // because the needs are unsigned.
    for (size_t i = 0; i < std::min(needs.size(), counts.size()); ++i)
        counts[i] = static_cast<int32_t>(std::max<int64_t>(int64_t{counts[i]} - needs[i], 0));
    Notify(
        EStatusDirtyType::ElementAttackCounter, ElementCounterCBParam{&wingman, wingman.GetAttackGroup(), counts, 0});
}

// A need beyond the five elements can never be met.
static bool AreNeedsMet(std::span<const uint32_t> needs, const ElementCounts& counts) {
    for (size_t i = 0; i < needs.size(); ++i)
        if (int64_t{needs[i]} > (i < counts.size() ? counts[i] : 0)) return false;
    // An empty list counts as not met, so a wingman without needs is not triggered.
    return !needs.empty();
}

void BattleStatus::UpdateElementCounters() {
    for (size_t i = 0; i < m_vElementTriggerCounters.Count(); ++i) {
        const auto [group, counter] = m_vElementTriggerCounters.begin()[i];
        // A negative time marks a group that has nothing to report.
        if (counter.lastCounterMillSecondTime < 0 || GetMilliseconds() < counter.lastCounterMillSecondTime) continue;

        // Cleared before the listeners run, so a group is reported once, and a new due time set by
        // a listener is not overwritten.
        m_vElementTriggerCounters[group].lastCounterMillSecondTime = ElementTriggerCounter::NothingDue;
        Notify(EStatusDirtyType::ElementAttackCounter, ElementCounterCBParam{nullptr, group, counter.Counters, 0});

        // The counts are not lowered here; that happens in UseElements when the wingman's skill
        // begins.
        const AWingman* wingman = m_pState ? m_pState->GetWingMan(group) : nullptr;
        if (wingman && wingman->GetSkill() && AreNeedsMet(wingman->GetTriggerSkillNeedElements(), counter.Counters))
            wingman->GetSkill()->CanPowerSkill(true, true);
    }
}

}
