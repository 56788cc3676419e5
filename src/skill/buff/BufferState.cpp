/*
 * Keeps one buff's values, its open conditions and the end of its life. A buff is filled after
 * Reset, waits until CheckActived has closed its conditions, and ends through Destroy or Free.
 * Destroy only marks it finished and leaves the object in use; Free also retires it, and OnUnused
 * then returns it to its pool or deletes it.
 */
#include "skill/buff/BufferState.h"

#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"
#include "skill/buff/BuffPool.h"
#include "world/World.h"

namespace morvane {

REGISTER(IBufferBase)
REGISTER(BufferState)

// The lists keep their memory, so that a reused buff does not allocate.
void BufferState::Reset() {
    // Only the BuffValues part is assigned, so id, buffType and the pool survive. It also lets go
    // of triggerStateParam.
    static_cast<BuffValues&>(*this) = {};

    auto empty = [](auto&... lists) { (lists.clear(), ...); };
    empty(attrTypes, valueTypes, values, configAttrTypes, configValueTypes, configValues, extern_variables);
    empty(starEvent, intervalEvent, layersMaxEvent, endEvent, endEventByTrigger);
    empty(parent_slot, effectMaterial, begin_effect, begin_sound, step_effect, step_sound, end_effect, end_sound);
    empty(m_arrActiveConditions, m_arrActiveConditionParams);
}

void BufferState::Destroy() {
    end = true;
    SetActiveCondition({}, {});
    running_delta = running_duration;

    // A steal that is still on its owner needs its records to give back what it took.
    if (buffType != EBuffType::Steal || IsRetired()) extern_variables.clear();
}

void BufferState::Free() {
    end = true;
    triggerStateParam = nullptr; // or a chain of buffs that begin one another would never be freed
    Retire();
}

void BufferState::OnUnused() {
    if (m_pPool) m_pPool->m_vBuffs.Release(this);
    else delete this;
}

int BufferState::GetLayer() const {
    // The sum is made in 64 bits so that it cannot overflow. With layer 3, extern_layer 2 and
    // max_layer 4 this gives 4; with layer 1 and extern_layer -3 it gives 0.
    return static_cast<int>(std::max<int64_t>(std::min<int64_t>(int64_t{layer} + extern_layer, max_layer), 0));
}

void BufferState::CheckAttrData() {
    constexpr size_t UsualCount = 4;
    attrTypes.reserve(UsualCount);
    valueTypes.reserve(UsualCount);
    values.reserve(UsualCount);
}

AWorldNode* BufferState::FindGiver(const AWorldNode& owner) const {
    return triggerActor != 0 && owner.GetWorld() ? owner.GetWorld()->InnerFindNode(triggerActor) : nullptr;
}

Actor* BufferState::FindLivingGiver(const AWorldNode& owner) const {
    auto* giver = As<Actor>(FindGiver(owner));
    return giver && !giver->IsKilled() ? giver : nullptr;
}

Actor* BufferState::FindAttacker(const AWorldNode& owner) const {
    return triggerType == EActorType::Player || triggerType == EActorType::Monster ? FindLivingGiver(owner) : nullptr;
}

// ---- Activation

static constexpr size_t MaxOpenConditions = 8;

void BufferState::SetActiveCondition(
    const std::vector<EBuffActiveType>& conditions, const std::vector<int32_t>& params) {
    m_arrActiveConditions = conditions;
    m_arrActiveConditionParams = params;
    // One bit for each condition: three give 7, eight give 255, and none gives 0, so the buff is
    // active at once. Conditions after the eighth are stored but not waited for.
    m_nConditionFlags = static_cast<uint8_t>((1u << std::min(conditions.size(), MaxOpenConditions)) - 1);
}

bool BufferState::IsConditionMet(size_t index, const UserData& useData) const {
    const int32_t* param = index < m_arrActiveConditionParams.size() ? &m_arrActiveConditionParams[index] : nullptr;

    switch (m_arrActiveConditions[index]) {
    case EBuffActiveType::OwnerBuffGroup: {
        const auto* agent = useData.As<ActorAgent>();
        return agent && param && agent->HasBuffGroupType(static_cast<uint32_t>(*param));
    }
    case EBuffActiveType::HPRateLower: {
        const auto* percent = useData.Get<Variable1>();
        return percent && param && percent->intVal < *param;
    }
    default: return true;
    }
}

void BufferState::CheckActived(EBuffActiveType kind, const UserData& useData) {
    // Bits are only cleared here, so a condition once met stays met. If the second of three is
    // met, 7 becomes 5.
    for (size_t i = 0; !isActived() && i < std::min(m_arrActiveConditions.size(), MaxOpenConditions); ++i)
        if (m_arrActiveConditions[i] == kind && IsConditionMet(i, useData))
            m_nConditionFlags &= static_cast<uint8_t>(~(1u << i));
}

}
