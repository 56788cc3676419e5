#include "battle/HitPasses.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Scene.h"
#include "Melee.h"

#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

struct Referee : Tracked {
    std::map<std::string, int> hits; // by the state that attacked
    int bounces = 0;

    void OnHit(const ActorAttackData& hit) {
        ++hits[hit.attack_action_state->GetCore()->name];
        bounces += hit.hitType == EHitType::Bound;
        As<Actor>(hit.target_ptr)->GetActorParameter()->DoHpDrop(static_cast<int>(hit.damage_id));
    }
};

uint64_t HashFrame(BattleFramework& battle) {
    uint64_t hash = battle.GetRandomSeed();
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

std::vector<uint64_t> FightForAMinute(Melee& melee) {
    melee.Begin(2, 5, 42);

    std::vector<uint64_t> hashes;
    for (int frame = 0; frame < 60 * 30; ++frame) {
        melee.Act();
        melee.game.Run(1);
        hashes.push_back(HashFrame(melee.battle));
    }
    return hashes;
}

}

TEST_CASE("projectile fight: a minute gives the same frames, first and unseen or second and drawn") {
    const TempFolder folder;
    Melee melee(folder / "game");
    Referee referee;
    melee.battle.RegisterModule<HitPasses>()->hit.Add(&referee, &Referee::OnHit);

    const std::vector<uint64_t> first = FightForAMinute(melee);
    for (const char* state : {"slash", "volley", "bolt", "aimed shot", "hold"}) CHECK(referee.hits[state] > 0);
    CHECK(referee.bounces > 0);

    Transform& camera = Scenes::Active().Add("camera").Add<Camera>().GetTransform();
    camera.SetPosition({0, 2, -20});
    theFrameLog.isOn = true;
    const std::vector<uint64_t> second = FightForAMinute(melee);

    CHECK(std::ranges::mismatch(first, second).in1 - first.begin() == std::ssize(first));
}
