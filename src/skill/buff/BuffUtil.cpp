/*
 * Chooses where buffs come from, and turns the effects on an actor into rules and actions. Buffs
 * come from the pool of an AFramework, or are created singly when there is none, and are freed
 * through the same framework. The rules combine the actor's effects with its holding and grabbing
 * state. One ordered table links control effects to actions, for choosing such an action as well
 * as for recognising it.
 */
#include "skill/buff/BuffUtil.h"

#include "actor/Actor.h"
#include "framework/module/AFramework.h"
#include "skill/buff/BuffPool.h"

namespace morvane {

// ---- Pools

static BuffPool* BuffPoolOf(AFrameworkBase* framework) {
    auto* withWorld = As<AFramework>(framework);
    return withWorld ? &withWorld->shareParams().buffPool() : nullptr;
}

BufferState* BuffUtil::NewBufferState(AFrameworkBase* framework) {
    BuffPool* pool = BuffPoolOf(framework);
    return pool ? pool->NewBufferState() : Create<BufferState>();
}

void BuffUtil::FreeBufferState(AFrameworkBase* framework, BufferState* state) {
    // Both ways end in the state's Free. The pool's way sets the pool first, so a singly created
    // buff freed with a framework would join that pool.
    if (BuffPool* pool = BuffPoolOf(framework)) pool->FreeBufferState(state);
    else if (state) state->Free();
}

GlobalBufferState* BuffUtil::NewGlobalBufferState(AFrameworkBase* framework) {
    BuffPool* pool = BuffPoolOf(framework);
    return pool ? pool->NewGlobalBufferState(framework) : Create<GlobalBufferState>();
}

void BuffUtil::FreeGlobalBufferState(AFrameworkBase* framework, GlobalBufferState* state) {
    if (BuffPool* pool = BuffPoolOf(framework)) pool->FreeGlobalBufferState(state);
    else if (state) state->Free();
}

SpecBuffFunc::Function BuffUtil::GetSpecBuffFunc(EBuffType type) {
    if (type == EBuffType::Steal) return BuffStealFunc::Applay;
    return type == EBuffType::AttrTransfer ? BuffAttrTransferFunc::Applay : nullptr;
}

// ---- Rules

template<EBuffEffectBit... Effects> static bool HasAnyEffect(const Actor& actor) {
    return (actor.HasBuffEffect(Effects) || ...);
}

// Also the null check for its callers, which dereference the actor only after this has passed.
static bool IsUnbound(const Actor* actor) {
    return actor && !actor->IsImprisonHolding() && !actor->IsGrabbed() && !actor->IsGrabing();
}

bool BuffUtil::CanDoAttack(const Actor* actor) { return CanKeepHolding(actor) && !actor->IsImprisonHolding(); }

bool BuffUtil::CanKeepHolding(const Actor* actor) {
    using enum EBuffEffectBit;
    // The null check must stay first, since the rest reads the actor. A killed actor with Revive
    // is refused even if IsCanLogic lets it through.
    return actor && !actor->IsGrabbed() && !actor->IsGrabing() && actor->IsCanLogic() &&
        !HasAnyEffect<Dizzy, Frozen, HitFly, Repulse, Stiff, Imprison>(*actor) &&
        !(actor->IsKilled() && actor->HasBuffEffect(Revive));
}

bool BuffUtil::CanDoMove(const Actor* actor) {
    using enum EBuffEffectBit;
    return IsUnbound(actor) && !actor->IsForbidMove() &&
        !HasAnyEffect<Dizzy, Frozen, HitFly, Repulse, Enwind, Imprison, Stiff>(*actor);
}

bool BuffUtil::CanLockHit(const Actor* actor) {
    using enum EBuffEffectBit;
    return actor && !HasAnyEffect<ForbidLocked, Stiff, Revive>(*actor);
}

bool BuffUtil::CanDoRoad(const Actor* actor) {
    // Imprison bars a lane change but not a jump, while Enwind bars both through CanDoJump.
    return CanDoJump(actor) && !actor->HasBuffEffect(EBuffEffectBit::Imprison);
}

bool BuffUtil::CanDoJump(const Actor* actor) {
    return IsUnbound(actor) && !actor->HasBuffEffect(EBuffEffectBit::Enwind);
}

bool BuffUtil::IsInvincible(const Actor* actor) { return actor && actor->IsInvincible(); }

// ---- Effect actions

namespace {

struct EffectAction {
    EBuffEffectBit effect;
    EActionStateType action;
};

// The first effect that the actor has decides.
constexpr EffectAction EffectActions[] = {
    {EBuffEffectBit::Dizzy, EActionStateType::Dizzy},
    {EBuffEffectBit::Stiff, EActionStateType::Stiff},
    {EBuffEffectBit::HitFly, EActionStateType::Fly01Hurt},
    {EBuffEffectBit::Enwind, EActionStateType::Enwind},
    {EBuffEffectBit::Exhaustion, EActionStateType::Exhaustion},
    {EBuffEffectBit::Repulse, EActionStateType::BackHurt},
    {EBuffEffectBit::Imprison, EActionStateType::Imprison},
};

}

bool BuffUtil::IsBuffEffectAction(EActionStateType stateType) {
    return std::ranges::count(EffectActions, stateType, &EffectAction::action);
}

bool BuffUtil::HasEffectAction(uint32_t effects) {
    // Works on a bare mask, so HardBody is not considered. A mask with only Frozen gives false,
    // because no row lists it.
    return std::ranges::any_of(
        EffectActions, [=](const EffectAction& row) { return HasEffectBit(effects, row.effect); });
}

EActionStateType BuffUtil::GetBuffEffectAction(const Actor* actor) {
    // HardBody suppresses these actions, though the effects themselves stay. An actor with Dizzy
    // and Imprison gets Dizzy, whose row comes first.
    if (actor && !actor->HasBuffEffect(EBuffEffectBit::HardBody))
        for (const EffectAction& row : EffectActions)
            if (actor->HasBuffEffect(row.effect)) return row.action;
    return EActionStateType::None;
}

void BuffUtil::DoBuffEffectAction(Actor* actor) {
    const EActionStateType action = GetBuffEffectAction(actor);
    // A null actor has already given None, so the first test protects the calls after it.
    if (action != EActionStateType::None && actor->IsLogicEnable() && actor->CanDoBuffStateAction())
        actor->StartActionByType(action);
}

void BuffUtil::DoCancelBuffEffectAction(Actor* actor) {
    using enum EBuffEffectBit;
    if (!actor || actor->IsAttacking()) return;
    if (HasAnyEffect<Dizzy, HitFly, Stiff, Enwind, Exhaustion, Imprison>(*actor)) return;

    // An actor that can do no ground action and plays no control action keeps what it is doing and
    // is not pushed into idle.
    if (actor->CanDoGroundAction() || IsBuffEffectAction(actor->GetCurrentActionStateType()))
        actor->StartActionByType(actor->GetIdleType(), 0, 1, true);
}

}
