/*
 * Lets the agent begin, tick, end, move and query the buffs on its actor, while m_Buffs keeps the
 * list of them. An activated buff goes through OnBufferActive, which registers it with that list
 * and may give it a first tick. The functions that end buffs only set flags on the BufferState;
 * the list's Update later removes what is marked and calls back into OnEndBuffer. Death is the
 * exception, as it removes buffs at once.
 */
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "skill/buff/BufferState.h"

// The operations of ActorAgent on its buffs.

namespace morvane {

// ---- Beginning and ticking

void ActorAgent::OnBeginBuffer(BufferState* buff) {
    if (buff) m_Buffs.OnBegin(*buff);
}

void ActorAgent::OnEndBuffer(BufferState* buff, bool) {
    if (buff) m_Buffs.OnEnd(*buff);
}

void ActorAgent::BufferTick(BufferState* buff) {
    if (!buff) return;
    ++buff->tick_count;
    // Time beyond the interval is dropped, not carried over: at an interval of 1, a step_delta of
    // 1.2 starts again from 0.
    buff->step_delta = 0;
    OnBufferTick(buff);
}

void ActorAgent::OnBufferActive(BufferState* buff) {
    // OnBeginBuffer may lead to the buff's removal, so the hold keeps it readable for the
    // IsRetired test below.
    const Held<BufferState> held = buff;
    if (!buff) return;

    OnBeginBuffer(buff);
    if (!buff->IsRetired() && buff->TicksAtOnce()) BufferTick(buff);
}

bool ActorAgent::OnActiveBuffCondition(BufferState* pBuffer, EBuffActiveType activeType, const UserData& useData) {
    if (!pBuffer || pBuffer->isActived() || pBuffer->end) return false;

    pBuffer->CheckActived(activeType, useData);
    if (!pBuffer->isActived()) return false;
    OnBufferActive(pBuffer);
    return true;
}

// ---- Ending

// Ends the buff, or takes layers off it. Returns false if the dispel is too weak.
static bool DispelBuff(BufferState& buff, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    // A dispelLevel of 0 always passes. Otherwise it must reach the buff's own: 2 fails against 3,
    // 3 succeeds.
    if (dispelLevel != 0 && dispelLevel < buff.dispelLevel) return false;

    // With 3 layers, taking 2 leaves 1 and the buff runs on, yet the call succeeds; taking 2 more
    // gives -1 and ends it. A removeLayer of 0 or less ends the buff whatever its layers.
    if (removeLayer > 0) buff.layer = WrapSub(buff.layer, removeLayer);
    if (removeLayer <= 0 || buff.layer <= 0) {
        buff.end = true;
        buff.triggerEvent = bTriggerEvent;
    }
    return true;
}

bool ActorAgent::EndBuffer(BufferState* buff, bool, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    if (!buff || !DispelBuff(*buff, bTriggerEvent, dispelLevel, removeLayer)) return false;
    if (buff->end) buff->triggerEvent = bTriggerEvent;
    return true;
}

bool ActorAgent::EndBufferByID(uint32_t buffId, int, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    return EndBuffer(GetBuffer(buffId), false, bTriggerEvent, dispelLevel, removeLayer);
}

bool ActorAgent::EndBuffersWhere(
    BuffTest test, uint32_t key, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    int handled = 0;
    for (const auto& [id, buff] : GetBufferData()) {
        if (!test(*buff, key) || !DispelBuff(*buff, bTriggerEvent, dispelLevel, removeLayer)) continue;
        // A count of 0 or less is never met, so all that match are handled. Buffs that resist the
        // dispel do not use up the count.
        if (++handled == count) break;
    }
    return handled > 0;
}

bool ActorAgent::EndBufferByType(EBuffType type, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    auto isOfType = [](const BufferState& buff, uint32_t key) { return static_cast<uint32_t>(buff.buffType) == key; };
    return EndBuffersWhere(isOfType, static_cast<uint32_t>(type), count, bTriggerEvent, dispelLevel, removeLayer);
}

bool ActorAgent::EndBufferByGroup(int buffGroup, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    auto isOfGroup = [](const BufferState& buff, uint32_t key) { return buff.groupType == key; };
    return EndBuffersWhere(isOfGroup, static_cast<uint32_t>(buffGroup), count, bTriggerEvent, dispelLevel, removeLayer);
}

bool ActorAgent::TranslateBuffer(uint32_t dwBufferId, Actor* pTarget) {
    const Held<BufferState> old = GetBuffer(dwBufferId);
    if (!old || !pTarget || !pTarget->GetActorAgent()) return false;

    BuffOffsetParam param;
    param.offset = old->offset;
    param.rotateOffset = old->rotateOffset;
    param.bindBit = old->bindBit;
    param.bTriggerEvent = old->triggerEvent;
    param.die_keep = old->die_keep;
    BufferState* moved = pTarget->GetActorAgent()->BeginBuffer(dwBufferId, old->level, m_pActor, &param);
    if (!moved) return false;

    // Copied after BeginBuffer, so that the buff goes on where it was instead of starting over: 3
    // of 10 spent stays 3 of 10.
    moved->running_duration = old->running_duration;
    moved->step_duration = old->step_duration;
    moved->running_delta = old->running_delta;
    old->end = old->triggerEvent = true;
    return true;
}

// ---- What happens to the actor

void ActorAgent::OnKilled() {
    StopRunAlongPathPoint();
    m_Buffs.RemoveMortal();
}

void ActorAgent::OnAttacked(Actor*, EDamageType damageType, int) {
    if (IsHarmful(damageType)) m_Buffs.CountDown(&BufferState::attackFinish);
}

void ActorAgent::OnHited(Actor*, EDamageType damageType, int) {
    if (IsHarmful(damageType)) m_Buffs.CountDown(&BufferState::hitFinish);
}

// ---- Queries

bool ActorAgent::HasBuff(EBuffType type) const {
    // A buff that is marked as ended still counts here until it is removed from the list.
    return std::ranges::any_of(GetBufferData(), [&](const auto& entry) { return entry.second->buffType == type; });
}

int ActorAgent::GetBuffLayerByType(EBuffType type) const {
    int layers = 0;
    for (const auto& [id, buff] : GetBufferData())
        if (buff->buffType == type) layers = WrapAdd(layers, buff->GetLayer());
    return layers;
}

}
