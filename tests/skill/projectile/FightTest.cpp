/*
 * Fights the same battle twice and checks that both runs go through identical frames, although the
 * second is drawn. Melee plays the fight, HashFrame condenses the battle after each frame, and
 * FightForAMinute collects the hashes for the comparison. Referee counts hits and drawn sparks,
 * which proves that enough happened for the comparison to mean something.
 */
#include "battle/combat/BattleDamager.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Scene.h"
#include "Melee.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

struct Referee : Tracked, IBattleDamagerCallback {
    std::map<uint32_t, int> hits; // by damage row
    int sparksSeen = 0;

    virtual ~Referee() = default;
    void OnBattleFrameDamage(const BattleDamage& hit) override { ++hits[hit.damage_id]; }
};

uint64_t HashFrame(BattleFramework& battle) {
    uint64_t hash = battle.GetRandomSeed();
    // Multiplying after each value makes the order count, so two nodes that trade places change
    // the hash as well.
    auto add = [&](int64_t value) { hash = (hash ^ static_cast<uint64_t>(value)) * 0x100000001B3; };

    for (const AWorldNode* node = battle.world()->GetRootNode(); node; node = node->GetNext()) {
        add(node->GetInstanceID());
        for (int axis = 0; axis < 3; ++axis) add(node->GetPosition()[axis]._val);

        const auto* actor = As<Actor>(node);
        if (!actor) continue;
        add(actor->GetActorParameter()->GetRuntimeParam().hp);
        add(actor->GetCurrentActionState()->GetCore()->id);
        add(actor->GetCurrentActionState()->GetDelta()._val);
    }
    return hash;
}

std::vector<uint64_t> FightForAMinute(Melee& melee, Referee& referee) {
    melee.Begin(2, 5, 42);
    melee.battle.Battle().GetLogic<BattleDamager>()->RegisterCallback(&referee);

    std::vector<uint64_t> hashes;
    // 1800 frames, at 30 to the second.
    for (int frame = 0; frame < 60 * 30; ++frame) {
        melee.Act();
        melee.game.Run(1);
        hashes.push_back(HashFrame(melee.battle));
        for (const RenderCommand& draw : theFrameLog.Commands())
            referee.sparksSeen += draw.mesh && draw.mesh->Name().starts_with("Spark");
    }
    return hashes;
}

}

TEST_CASE("projectile fight: a minute gives the same frames, first and unseen or second and drawn") {
    const TempFolder folder;
    Melee melee(folder / "game");
    Referee referee;

    const std::vector<uint64_t> first = FightForAMinute(melee, referee);
    for (const auto& [id, row] : melee.battle.tables.damages) CHECK(referee.hits[id] > 0);

    Transform& camera = Scenes::Active().Add("camera").Add<Camera>().GetTransform();
    camera.SetPosition({0, 2, -20});
    theFrameLog.isOn = true;
    const std::vector<uint64_t> second = FightForAMinute(melee, referee);

    CHECK(referee.sparksSeen > 0);
    // The difference is the index of the first frame that deviates, so a failure prints where the
    // runs part; comparing the vectors would only tell that they do.
    CHECK(std::ranges::mismatch(first, second).in1 - first.begin() == std::ssize(first));
}
