/*
 * Keeps one global buff: which of its conditions are met, how many layers it has and which
 * BufferStates it runs. Changes to the conditions pass through OnActive, which acts only when the
 * active flag flips and then lets Begin or End tell the GlobalBuff module. Update ages the states
 * by time and EndByCount checks them against the group's attacks and hits; both take them out
 * through RemoveBuff. Stolen attributes go back before a state is freed, while its records and the
 * framework are still there.
 */
#include "skill/buff/GlobalBufferState.h"

#include "actor/Actor.h"
#include "engine/base/Assign.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffPool.h"
#include "skill/buff/GlobalBuff.h"
#include "skill/buff/SpecBuffFunc.h"

// An announcement runs game code, which may remove this buff or any of its states.

namespace morvane {

REGISTER(GlobalBufferState)

// ---- Life

void GlobalBufferState::Destroy() {
    // Must come first: it needs both the list and the framework, which are cleared below.
    GiveBack();
    for (const Ref<BufferState>& buff : m_vBuffs)
        if (buff) buff->Free();
    m_vBuffs.clear();

    m_isActived = m_bBegun = false;
    m_nCurrentMatchActive = m_MatchActived = quality = 0;
    m_MatchTypes.clear();
    m_MatchDatas.clear();
    m_nMultiLayer = 1;
    m_nAttackCount = m_nHitedCnt = nCooldown = 0;
    m_nLastUseTime = 0;
    attackGroup = NoGroup;
    configData = nullptr;
    framework = nullptr;
}

void GlobalBufferState::Free() {
    Destroy();
    Retire();
}

void GlobalBufferState::OnUnused() {
    Destroy();
    if (m_pPool) m_pPool->m_vGlobalBuffs.Release(this);
    else delete this;
}

GlobalBuff* GlobalBufferState::GetModule() const {
    // Null unless the framework is an AFrameworkModule, so the callers test the result before they
    // announce anything.
    const auto* game = As<AFrameworkModule>(framework);
    return game ? game->globalBuff() : nullptr;
}

// ---- Conditions

void GlobalBufferState::SetMatch(const std::vector<Match>& types, const std::vector<int32_t>& datas) {
    m_MatchTypes = types;
    m_MatchDatas = datas;
    // Bit 0 stands for None and is set in both masks, so a buff without conditions is active at
    // once. With ActorHit (3) and BattleSafe (11) the required mask is 1 + 8 + 2048 = 2057; the
    // current one starts at 2049 and reaches 2057 when ActorHit is met.
    m_MatchActived = MaskOf(Match::None);
    for (Match type : types) m_MatchActived |= MaskOf(type);

    m_nCurrentMatchActive |= MaskOf(Match::None);
    if (HasMatched(Match::BattleSafe)) m_nCurrentMatchActive |= MaskOf(Match::BattleSafe);
    // Set directly and not through OnActive, so nothing is announced until Begin is called. The
    // comparison is exact: a met bit that is not listed also keeps the buff inactive.
    m_isActived = m_nCurrentMatchActive == m_MatchActived;
}

int GlobalBufferState::IndexofMatched(Match type) const {
    const auto found = std::ranges::find(m_MatchTypes, type);
    // A type listed twice yields its first index, and None yields -1 even if it is listed.
    return type == Match::None || found == m_MatchTypes.end() ? -1 : static_cast<int>(found - m_MatchTypes.begin());
}

bool GlobalBufferState::IsMatched(Match type) const {
    return type == Match::None || (m_nCurrentMatchActive & MaskOf(type));
}

void GlobalBufferState::ActiveMatch(Match type, bool bCall) {
    // The bit of None must stay set, or the masks could never be equal again.
    if (type == Match::None) return;
    m_nCurrentMatchActive |= MaskOf(type);
    OnActive(m_nCurrentMatchActive == m_MatchActived, bCall);
}

void GlobalBufferState::UnActiveMatch(Match type, bool bCall) {
    if (type == Match::None) return;
    m_nCurrentMatchActive &= ~MaskOf(type);
    OnActive(m_nCurrentMatchActive == m_MatchActived, bCall);
}

void GlobalBufferState::OnActive(bool bActive, bool bCall) {
    // Meeting a condition that is already met stops here, so it neither restarts the cooldown nor
    // announces a second begin.
    if (!Assign(m_isActived, bActive)) return;
    // Done even without bCall, as a steal must not outlast the active state.
    if (!bActive) GiveBack();
    if (!bCall) return;
    if (bActive) Begin(false);
    else End();
}

void GlobalBufferState::Begin(bool) {
    if (!m_isActived || !framework) return;
    // The time and the flag are set before the announcement, because a listener may ask CanMatch,
    // or remove this buff; nothing is touched afterwards.
    m_nLastUseTime = framework->GetRunUnScaleTime();
    m_bBegun = true;
    if (GlobalBuff* module = GetModule()) module->OnGlobalBuffBegin(this, nullptr);
}

void GlobalBufferState::End() {
    if (GlobalBuff* module = m_isActived ? nullptr : GetModule()) module->OnGlobalBuffEnd(this, nullptr);
}

bool GlobalBufferState::IsExpired() const {
    // With a cooldown of 5000 and a begin at 12000, it is expired from 17000 on. A cooldown of 0
    // never expires.
    return nCooldown >= 1 && framework && framework->GetRunUnScaleTime() - m_nLastUseTime >= nCooldown;
}

bool GlobalBufferState::CanMatch(const Actor* actor) const {
    if (!m_isActived || m_nMultiLayer < 1 || !framework || IsExpired()) return false;
    if (!actor || !HasValidMatch()) return true;

    const ActorParameter& sheet = *actor->GetActorParameter();
    // One fitting entry is enough: TeamCamp 2 and AssignCarrer 7 accept an actor of camp 2 or of
    // career 7. HasValidMatch has ensured that both lists are equally long.
    for (size_t i = 0; i < m_MatchTypes.size(); ++i) {
        if (m_MatchTypes[i] == Match::TeamCamp && m_MatchDatas[i] == sheet.GetCamp()) return true;
        if (m_MatchTypes[i] == Match::AssignCarrer && m_MatchDatas[i] == sheet.GetCareerID()) return true;
    }
    return false;
}

// ---- The multi layer

int GlobalBufferState::GetMultiActiveLayer() {
    SetMultiLayer(m_nMultiLayer); // the limit may have been lowered
    return m_nMultiLayer;
}

void GlobalBufferState::SetMultiLayer(int layer) {
    // Compared in 64 bits because maxLayer is unsigned: with a limit of 5, a layer of 8 becomes 5
    // and -1 stays -1 instead of turning into a huge number.
    m_nMultiLayer = maxLayer == 0 ? layer : static_cast<int>(std::min<int64_t>(layer, maxLayer));
}

// ---- Buff states

void GlobalBufferState::AddBuff(BufferState* buff) {
    if (!buff) return;
    // BuffAttrTransferFunc multiplies by this count, so it starts at 1 and not at 0.
    buff->tick_count = 1;
    m_vBuffs.push_back(buff);
}

BufferState* GlobalBufferState::FindBuff(uint32_t buffId) const {
    for (const Ref<BufferState>& buff : m_vBuffs)
        if (buff && buff->id == buffId) return buff.Get();
    return nullptr;
}

// Visits a copy of the list, since a visit may add or remove states. An entry that an earlier
// visit has removed is skipped, and the Held keeps the current one alive through its own removal.
template<class Visit> void GlobalBufferState::ForEachBuff(Visit visit) {
    ForEachCopy(m_vBuffs, [&](const Ref<BufferState>& entry) {
        const Held<BufferState> buff = entry.Get();
        if (std::ranges::count(m_vBuffs, entry) && buff) visit(*buff);
    });
}

void GlobalBufferState::TickBuff(BufferState* buffState) {
    if (!buffState) return;
    ++buffState->tick_count;
    // The overshoot is dropped: a step of 0.5 reached at 0.6 starts again from 0.
    buffState->step_delta = 0;
    if (GlobalBuff* module = GetModule()) module->OnGlobalBuffTick(this, buffState);
}

void GlobalBufferState::EndBuff(BufferState* buffState) {
    if (!buffState) return;
    buffState->end = true;
    buffState->step_delta = 0;
    // Announced only while the whole buff is active, the opposite of End.
    if (GlobalBuff* module = m_isActived ? GetModule() : nullptr) module->OnGlobalBuffEnd(this, buffState);
}

void GlobalBufferState::GiveBack() {
    ForEachBuff([&](BufferState& buff) { GiveBack(buff); });
}

void GlobalBufferState::GiveBack(BufferState& buff) {
    const auto* game = As<AFrameworkModule>(framework);
    BuffStealFunc::GiveBack(game ? game->world() : nullptr, buff);
}

// It leaves the list first, so that a listener cannot end it a second time.
void GlobalBufferState::RemoveBuff(BufferState& buff) {
    std::erase(m_vBuffs, Ref<BufferState>(&buff));
    // Before the announcement and Free, as the buff's own records say what to return.
    GiveBack(buff);
    EndBuff(&buff);
    buff.Free();
}

void GlobalBufferState::EndByCount(int32_t BufferState::*limit, int count) {
    // RemoveBuff announces the end, and a listener may drop the last other reference to this
    // object.
    const Held<GlobalBufferState> self = this;
    ForEachBuff([&](BufferState& buff) {
        // A limit below 1 means none. The count belongs to the whole buff, so a state with a limit
        // of 3 that joins after two hits ends with the next one.
        if (buff.*limit >= 1 && count >= buff.*limit) RemoveBuff(buff);
    });
}

void GlobalBufferState::Update(float frameTime) {
    if (!m_isActived || IsOver()) return;

    const Held<GlobalBufferState> self = this;
    ForEachBuff([&](BufferState& buff) {
        buff.running_delta += frameTime;
        // Tested before the tick, so a step that falls due together with the end is not run. With
        // a duration of 1, a step of 0.5 and frames of 0.25, only the tick at 0.5 happens.
        if (buff.end || buff.running_delta >= buff.running_duration) return RemoveBuff(buff);
        if (buff.GetStepDuration() <= 0) return;

        buff.step_delta += frameTime;
        if (buff.step_delta >= buff.GetStepDuration()) TickBuff(&buff);
    });

    // A null state tells the module that the buff as a whole has ended, once this pass has emptied
    // the list.
    if (GlobalBuff* module = IsOver() ? GetModule() : nullptr) module->OnGlobalBuffEnd(this, nullptr);
}

}
