/*
 * Folds one frame of a battle into a running 64-bit hash, first the battle's seed, status and
 * totals and then the world's nodes in list order. The caller passes the last result back in, so
 * the value depends on the whole sequence of frames.
 */
#include "battle/campaign/BattleHash.h"

#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "battle/CombatGame.h"
#include "battle/rules/stats/BattleStats.h"
#include "world/World.h"

#include <bit>

namespace morvane {

uint64_t BattleHash::Add(uint64_t hash, const CombatGame& game) {
    constexpr uint64_t Multiplier = 0x100000001b3;
    // Xor, multiply and rotate by 29 bits, one value at a time from left to right, so the result
    // also depends on the order of the values.
    auto add = [&hash](auto... values) {
        ((hash = std::rotl((hash ^ static_cast<uint64_t>(values)) * Multiplier, 29)), ...);
    };

    const BattleWorld& battle = game.Battle();
    const BattleStats& stats = *battle.GetLogic<BattleStats>();
    add(game.GetRandomSeed(), battle.GetStatus(), battle.IsStartingAndActive());
    add(stats.GetTime(), stats.GetDistance(), stats.GetGold(), stats.GetScore(), stats.GetKillMonsterCount());

    for (const AWorldNode* node = game.world()->GetRootNode(); node; node = node->GetNext()) {
        if (node->IsDestroy()) continue; // it is removed in the next frame, also in that of a pause

        const FVector3 position = node->GetPosition();
        add(node->GetInstanceID(), node->GetActorType(), position.x._val, position.y._val, position.z._val);
        add(node->IsActived(), node->IsVisible(), node->IsKilled(), node->IsDestroy(), node->IsLogicEnable(),
            node->IsEnableAI());

        const auto* actor = As<Actor>(node);
        if (!actor) continue;
        const ActorRuntimeParameter& pools = actor->GetActorParameter()->GetRuntimeParam();
        const ActionState* state = actor->GetCurrentActionState();
        // Without a current state a 0 stands in for its delta, so the number of values stays the
        // same.
        add(pools.hp, pools.sp, actor->GetCurrentActionStateType(), state ? state->GetDelta()._val : 0);
    }
    return hash;
}

}
