#pragma once

#include "core/EActionStateType.h"
#include "skill/buff/SpecBuffFunc.h"

namespace morvane {

class AFrameworkBase;
class GlobalBufferState;

// The pools of buffs, and what the effects of its buffs let an actor do.
class BuffUtil {
public:
    BuffUtil() = delete;

    // Without a framework, these create and delete.
    static BufferState* NewBufferState(AFrameworkBase* framework);
    static void FreeBufferState(AFrameworkBase* framework, BufferState* state);
    static GlobalBufferState* NewGlobalBufferState(AFrameworkBase* framework);
    static void FreeGlobalBufferState(AFrameworkBase* framework, GlobalBufferState* state);

    static bool HasEffectBit(uint64_t effects, EBuffEffectBit bit) { return effects & EffectMask(bit); }
    static SpecBuffFunc::Function GetSpecBuffFunc(EBuffType type); // null but for steals and transfers

    // ---- Rules. All are false without an actor.

    static bool CanDoAttack(const Actor* actor);
    static bool CanDoSkill(const Actor* actor) { return CanDoAttack(actor); }
    static bool CanKeepHolding(const Actor* actor); // the same, but for the actors that it holds imprisoned
    static bool CanDoMove(const Actor* actor);
    static bool CanLockHit(const Actor* actor); // whether others may lock on to it
    static bool CanDoRoad(const Actor* actor);  // whether it may change lanes
    static bool CanDoJump(const Actor* actor);
    static bool IsInvincible(const Actor* actor);

    // ---- The action that an actor under a control effect has to play

    static bool IsBuffEffectAction(EActionStateType stateType);
    static bool HasEffectAction(uint32_t effects);                   // whether one of these effects has such an action
    static EActionStateType GetBuffEffectAction(const Actor* actor); // None if it is free
    static void DoBuffEffectAction(Actor* actor); // not while its logic is off, as on its team's run to the next wave
    static void DoCancelBuffEffectAction(Actor* actor); // back to idle, unless a control effect remains
};

}
