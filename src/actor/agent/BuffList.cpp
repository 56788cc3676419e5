/*
 * Keeps the buffs in m_vBuffer and takes them through each frame. Update first ages them, which
 * only marks and collects, then activates those that wait, calls the agent's update hook, ticks
 * what is due and finally removes what has ended. Hooks may change the list, so apart from the
 * update hook, the work that calls them runs over separate lists of references and skips buffs
 * that have retired meanwhile. A buff that is marked after the ageing waits for the next Update,
 * unless something removes it directly.
 */
#include "actor/agent/BuffList.h"

#include "actor/agent/ActorAgent.h"
#include "engine/base/Log.h"
#include "engine/base/Scoped.h"
#include "skill/buff/BufferState.h"

namespace morvane {

BuffList::~BuffList() {
    for (const auto& [id, buff] : m_vBuffer) buff->Free();
}

BufferState* BuffList::Find(uint32_t id) const { return m_vBuffer.FindOrNull(id); }

BufferState* BuffList::FindByGroup(uint32_t groupType) const {
    const Ref<BufferState>* found = m_vBuffGroupTypes.Find(groupType);
    return found && *found && !(*found)->IsRetired() ? found->Get() : nullptr;
}

// Calls `act` for the buffs from position `first` on that have not been removed meanwhile, and drops them from `list`.
template<class Act> static void ConsumeBuffs(std::vector<Ref<BufferState>>& list, size_t first, Act act) {
    // The size is read anew on each turn, since `act` may start a nested walk on the same vector:
    // with 3 entries selected, that walk uses the positions from 3 on and cuts the list back to 3.
    for (size_t i = first; i < list.size(); ++i) {
        const Held<BufferState> buff = list[i].Get();
        if (buff && !buff->IsRetired()) log::Guard(buff->Type().name, [&] { act(*buff); });
    }
    list.resize(std::min(first, list.size()));
}

// Selects first and acts afterwards, as acting may add and remove buffs. Returns whether any was selected.
template<class Select, class Act> bool BuffList::ForEachSelected(Select select, Act act) {
    const size_t first = m_vSelected.size();
    for (const auto& [id, buff] : m_vBuffer)
        if (select(*buff)) m_vSelected.push_back(buff);

    const bool hasSelected = m_vSelected.size() > first;
    ConsumeBuffs(m_vSelected, first, act);
    return hasSelected;
}

// ---- Adding and removing

void BuffList::Add(uint32_t id, BufferState& buff) {
    assert(!Find(id));
    buff.id = id;
    m_vBuffer.Add(id, &buff);
}

void BuffList::Remove(BufferState& buff, bool bDeleteOnly) {
    // Comparing the pointer also covers an id that another buff has taken since. A nested call
    // from the hook below ends here.
    if (Find(buff.id) != &buff) return;
    m_vBuffer.Remove(buff.id);

    buff.end = true;
    log::Guard(m_Agent.Type().name, [&] { m_Agent.OnEndBuffer(&buff, bDeleteOnly); });
    OnEnd(buff); // in case the hook's override has not called its base
    buff.Free();
}

void BuffList::RemoveMortal() {
    ForEachSelected([](BufferState& buff) { return !buff.die_keep; }, [&](BufferState& buff) { Remove(buff, false); });
}

void BuffList::Clear() {
    {
        const Scoped clearing(m_bClearing, true);
        ForEachSelected([](BufferState&) { return true; }, [&](BufferState& buff) { Remove(buff, true); });
    }
    // Entries of global buffs are not covered by the removals above, which only reach this list's
    // own.
    m_vBuffGroupTypes.Clear();
    m_fAdjustBuffLifeRate = 0;
}

void BuffList::OnBegin(BufferState& buff) {
    buff.running_delta *= 1 + m_fAdjustBuffLifeRate;
    if (buff.groupType != 0) m_vBuffGroupTypes[buff.groupType] = &buff;
}

// The buff that has replaced this one keeps the group.
void BuffList::OnEnd(const BufferState& buff) {
    if (FindByGroup(buff.groupType) == &buff) m_vBuffGroupTypes.Remove(buff.groupType);
}

// ---- The frame

void BuffList::Update(FFloat fTime) {
    for (const auto& [id, buff] : m_vBuffer) Age(*buff, fTime);
    if (std::exchange(m_bWaiting, false)) Activate(EBuffActiveType::OwnerBuffGroup, &m_Agent);

    // By index, in case a hook kills the owner.
    for (size_t i = 0; i < m_vBuffer.Count(); ++i)
        if (BufferState* buff = m_vBuffer.begin()[i].second; buff->IsInEffect())
            log::Guard(m_Agent.Type().name, [&] { m_Agent.OnBuffUpdate(buff); });

    ConsumeBuffs(m_vTickingBuffer, 0, [&](BufferState& buff) { Tick(buff); });
    ConsumeBuffs(m_vDestoryBuffs, 0, [&](BufferState& buff) { Remove(buff, false); });
}

void BuffList::Age(BufferState& buff, FFloat fTime) {
    if (buff.isActived() && buff.running_duration > 0) {
        buff.running_delta += fTime;
        if (buff.running_delta >= buff.running_duration) buff.end = true;
    }
    // An ending buff leaves before the tick check: with a duration of 3 and an interval of 1,
    // frames of 1 tick it at 1 and 2, but not at 3.
    if (buff.end) return m_vDestoryBuffs.push_back(&buff);
    if (!buff.isActived()) m_bWaiting = true;

    const FFloat interval = buff.GetStepDuration();
    if (interval <= 0 || !buff.isActived()) return;
    buff.step_delta += fTime;
    if (buff.step_delta >= interval) m_vTickingBuffer.push_back(&buff);
}

void BuffList::Tick(BufferState& buff) {
    log::Guard(m_Agent.Type().name, [&] { m_Agent.BufferTick(&buff); });
    if (buff.buffType != EBuffType::Dispel || buff.effectTypeFlag == 0 || buff.dispelLevel == 0) return;

    // Level 2 marks buffs of level 0 to 2 and leaves 3. Marking does not change the map, so the
    // walk needs no selection beforehand.
    for (const auto& [id, other] : m_vBuffer)
        if (other->dispelLevel <= buff.dispelLevel) other->end = other->triggerEvent = true;
}

// ---- Events

bool BuffList::Activate(EBuffActiveType activeType, const UserData& useData) {
    // The check runs during the selection, so the whole list is tested before the first activation
    // hook is called.
    auto becomesActive = [&](BufferState& buff) {
        if (buff.isActived() || buff.end) return false;
        buff.CheckActived(activeType, useData);
        return buff.isActived();
    };
    return ForEachSelected(becomesActive, [&](BufferState& buff) { m_Agent.OnBufferActive(&buff); });
}

// A counter that is 0 from the start never ends its buff; one of 3 does so at the third call.
void BuffList::CountDown(int32_t BufferState::*counter) {
    for (const auto& [id, buff] : m_vBuffer)
        if (buff->*counter > 0 && --(buff->*counter) == 0) buff->end = buff->triggerEvent = true;
}

void BuffList::AdjustLifeTime(FFloat fRate) {
    m_fAdjustBuffLifeRate = fRate;
    for (const auto& [id, buff] : m_vBuffer) {
        if (buff->running_duration <= 0) continue;
        // The rate is a relative change: 0.5 turns a duration of 10 into 15, and -1 brings it to
        // 0.
        buff->running_duration *= 1 + fRate;
        if (buff->running_duration <= 0) buff->end = true; // a duration of 0 would be endless
    }
}

}
