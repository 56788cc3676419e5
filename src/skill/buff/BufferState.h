#pragma once

#include "actionevent/BuffEvents.h"
#include "actionstate/StateParam.h"
#include "actor/BuffKinds.h"
#include "core/FFloat.h"
#include "core/IContextData.h"
#include "core/UserData.h"
#include "world/EActorType.h"

namespace morvane {

class Actor;
class BuffPool;

// Whose attributes an effect of a buff uses; Attacker is the buff's giver.
enum class EBuffGroupType : uint8_t { Attacker = 0, Targeter = 1, Friender = 2 };

// What buffs and global buffs have in common. They are the state parameter of the events that they fire, and have no
// targets.
class IBufferBase : public StateParam {
    TYPE(IBufferBase, StateParam)
public:
    uint32_t id = 0;

    void Destroy() override = 0;
    LockTargets* GetLockTargets(AWorldNode*, bool) override { return nullptr; }
    void AddLockTarget(AWorldNode*, bool) override {}
    void ClearLockTargets() override {}

protected:
    friend class BuffPool;
    Ref<BuffPool> m_pPool; // without one, a freed buff is deleted
};

// The plain values of a BufferState; Reset restores these defaults. Times are seconds.
struct BuffValues {
    // ---- Time

    bool end = false;              // finished; its agent removes it in the next frame
    bool instant = false;          // ticks as soon as it is active, even if it has an interval
    bool die_keep = false;         // outlasts its owner's death
    uint8_t m_nConditionFlags = 0; // a bit for each activation condition that is still open
    int32_t tick_count = 0;
    FFloat running_delta, running_duration;      // its age and its life time; 0: no limit
    FFloat step_delta, step_duration;            // since the last tick, and between two ticks
    FFloat tick_step_duration, tick_step_offset; // if the first is above 0, the second shortens the interval
    int32_t hitFinish = 0, attackFinish = 0;     // above 0: the hits taken or attacks made until it ends

    // ---- What it is

    uint16_t level = 1;
    int32_t layer = 0, extern_layer = 0, max_layer = 1;
    uint32_t groupType = 0;   // above 0: an actor holds one buff of the group,
    int32_t priority = 0;     // and only a higher priority replaces it
    uint32_t dispelLevel = 0; // a weaker dispel cannot end it
    int32_t limitCnt = 0;
    const IContextData* data = nullptr; // its row; without one, the framework is not notified of its begin and end

    // ---- Who gave it

    int32_t triggerActor = 0; // an instance id
    EActorType triggerType = EActorType::None;
    HeldStateParam triggerStateParam; // the skill or buff that gave it
    EBuffGroupType targetGroupType = EBuffGroupType::Attacker;

    // ---- What it does

    uint32_t effectTypeFlag = 0;                        // a set of EBuffEffectBit
    uint32_t skillTypeCDFlag = 0, skillForbidFlags = 0; // the ESkillTypes that CoolDownRate applies to, or are barred
    uint32_t buffElementFlag = 0;
    uint32_t applayOverEffectBit = 0;   // new buffs with one of these effects are refused,
    int32_t applayOverEffectFinish = 0; // so many times; then this buff ends

    const IContextData* tickDamage = nullptr;
    uint32_t tickDamageID = 0, tick_damage_element = 0;
    bool triggerEvent = true; // false silences all event lists but layersMaxEvent

    // ---- How it looks

    Vector3 offset, rotateOffset;
    uint8_t bindBit = 7; // ESlotBindBit
    float begin_scale = 1;
};

// One buff on one actor, or one part of a global buff. The game fills it from a table row in
// AFrameworkModule::OnCreateBuffer; the actor's agent ages it, ticks it and removes it.
//
// An attribute entry counts `value × GetLayer() × tick_count`: nothing while `layer` is 0, or before the first tick.
class BufferState : public IBufferBase, public BuffValues {
    TYPE(BufferState, IBufferBase)
public:
    using EventIds = std::vector<uint32_t>;

    EBuffType buffType = EBuffType::None;

    // Parallel lists of EBuffAttrType, EValueType and number. The second three are what the giver of a transfer loses.
    std::vector<uint32_t> attrTypes, valueTypes;
    std::vector<int32_t> values;
    std::vector<uint32_t> configAttrTypes, configValueTypes;
    std::vector<int32_t> configValues;
    std::vector<UserData> extern_variables; // of a steal: what it has taken so far

    EventIds starEvent, intervalEvent, layersMaxEvent, endEvent;
    EventIds endEventByTrigger; // fired on behalf of the giver

    std::string parent_slot, effectMaterial;
    std::string begin_effect, begin_sound, step_effect, step_sound, end_effect, end_sound;

    void Reset();            // all but id and buffType
    void Destroy() override; // ends it
    // Returns it to its pool, once the last state, projectile or buff that holds it has let go.
    void Free();

    int GetLayer() const;
    FFloat GetStepDuration() const { return tick_step_duration > 0 ? step_duration - tick_step_offset : step_duration; }
    uint32_t GetDamageID() const override { return tickDamageID; }
    void CheckAttrData(); // makes room in the attribute lists

    bool HasEffect(EBuffEffectBit effect) const { return effectTypeFlag & EffectMask(effect); }
    bool IsInEffect() const { return isActived() && !end; }
    bool TicksAtOnce() const { return instant || GetStepDuration() <= 0; }
    AWorldNode* FindGiver(const AWorldNode& owner) const; // in the owner's world; it may be dead
    Actor* FindLivingGiver(const AWorldNode& owner) const;
    Actor* FindAttacker(const AWorldNode& owner) const; // the living giver, if it is a player or a monster

    // ---- Activation. While a condition is open, the buff does not age, tick or count. Only eight can be open.

    void SetActiveCondition(const std::vector<EBuffActiveType>& conditions, const std::vector<int32_t>& params);
    // HPRateLower needs a Variable1 with the HP in percent, OwnerBuffGroup the ActorAgent to look at.
    void CheckActived(EBuffActiveType kind, const UserData& data);
    bool isActived() const { return m_nConditionFlags == 0; }

    std::vector<EBuffActiveType> m_arrActiveConditions;
    std::vector<int32_t> m_arrActiveConditionParams;

protected:
    void OnUnused() override;

private:
    bool IsConditionMet(size_t index, const UserData& useData) const;
};

// Accompanies a new buff to AFrameworkModule::OnCreateBuffer, and lives only during that call.
struct IBuffParam {
    virtual ~IBuffParam() = default;
    virtual StateParam* GetStateParam() const = 0;
};

struct BuffTakeStateParam : IBuffParam {
    StateParam* stateParam = nullptr;

    StateParam* GetStateParam() const override { return stateParam; }
    void Destroy() {}
};

// Also brings the fields that a buff event sets, or that a buff keeps when it moves to another actor.
struct BuffOffsetParam : BuffTakeStateParam {
    Vector3 offset, rotateOffset;
    uint8_t bindBit = 7;
    bool bTriggerEvent = true;
    bool die_keep = false;
};

}
