/*
 * Turns a row of the buff table into a live buff. Create copies the row's plain values, while the
 * helpers reshape its lists into the parallel lists and bit sets that a BufferState holds. The
 * buff also keeps a pointer to its row, so the row must outlive it.
 */
#include "battle/tables/BuffRow.h"

#include "actor/Actor.h"
#include "battle/tables/Columns.h"
#include "skill/buff/BuffUtil.h"

namespace morvane {

static uint32_t EffectSetOf(const std::vector<EBuffEffectBit>& effects) {
    // Effects are merged into one mask, so their order and repetitions are lost; an empty list
    // gives 0.
    uint32_t set = 0;
    for (EBuffEffectBit effect : effects) set |= EffectMask(effect);
    return set;
}

static void FillAttributes(BufferState& buff, const std::vector<BuffRow::Attribute>& attributes) {
    using Attribute = BuffRow::Attribute;
    // Index i means the same entry in all these lists: entries with the values 100 and -50 give
    // values = {100, -50}, with their types at 0 and 1.
    TakeColumn(buff.attrTypes, attributes, &Attribute::type);
    TakeColumn(buff.valueTypes, attributes, &Attribute::valueType);
    TakeColumn(buff.values, attributes, &Attribute::value);
    TakeColumn(buff.configValues, attributes, &Attribute::giverValue);
    // The giver's side differs only in its amounts, so its types are copied, once the columns
    // above are filled.
    buff.configAttrTypes = buff.attrTypes;
    buff.configValueTypes = buff.valueTypes;
}

static void FillConditions(BufferState& buff, const std::vector<BuffRow::Condition>& conditions) {
    std::vector<EBuffActiveType> types;
    std::vector<int32_t> values;
    TakeColumn(types, conditions, &BuffRow::Condition::type);
    TakeColumn(values, conditions, &BuffRow::Condition::value);
    buff.SetActiveCondition(types, values);
}

BufferState* BuffRow::Create(
    AFrameworkBase& framework, uint32_t level, const AWorldNode* giver, const IBuffParam* param) const {
    BufferState& buff = *BuffUtil::NewBufferState(&framework);
    buff.id = id;
    buff.data = this;
    buff.buffType = buffType;
    buff.level = static_cast<uint16_t>(level);
    // A new buff starts with one layer, whatever the row allows at most.
    buff.layer = 1;
    buff.max_layer = maxLayer;
    buff.groupType = group;
    buff.priority = priority;
    buff.dispelLevel = dispelLevel;

    buff.running_duration = duration;
    buff.step_duration = interval;
    buff.instant = instant;
    buff.die_keep = dieKeep;
    buff.hitFinish = hitFinish;
    buff.attackFinish = attackFinish;
    FillConditions(buff, waitsFor);

    buff.tickDamageID = tickDamageID;
    buff.tickDamage = tickDamage;
    FillAttributes(buff, attributes);
    buff.effectTypeFlag = EffectSetOf(effects);
    buff.applayOverEffectBit = EffectSetOf(wards);
    buff.applayOverEffectFinish = wardCount;

    buff.starEvent = startEvents;
    buff.intervalEvent = tickEvents;
    buff.endEvent = endEvents;
    buff.begin_effect = effect;
    buff.parent_slot = slot;
    buff.effectMaterial = material;

    // Without a giver, the trigger fields keep what NewBufferState gave them.
    if (giver) {
        buff.triggerActor = giver->GetInstanceID();
        buff.triggerType = giver->GetActorType();
    }
    // Only a BuffOffsetParam changes the placement; for null or another kind of parameter the cast
    // gives null and the row's values stand.
    if (const auto* placement = dynamic_cast<const BuffOffsetParam*>(param)) {
        buff.offset = placement->offset;
        buff.rotateOffset = placement->rotateOffset;
        buff.bindBit = placement->bindBit;
        buff.triggerEvent = placement->bTriggerEvent;
        // Either side can ask for the buff to outlast death, but the parameter can't revoke what
        // the row grants.
        buff.die_keep = dieKeep || placement->die_keep;
    }
    return &buff;
}

}
