/*
 * Drives a GraphicAnimationPlayer without an actor and reads the outcome from one bone, whose x
 * tells which clips are mixed and whose y tells how far they have played. Puppet spawns the graph
 * model, waits for its binder and registers its states. The tests then make requests, step the
 * game by fixed frames and compare the pose, the playing states and the clips that were loaded.
 */
#include "Stage.h"

#include <random>

using namespace morvane;
using doctest::Approx;

namespace {

// A model that no actor drives, with all its states registered.
struct Puppet : Stage, Tracked {
    Ref<AActionGraphBinder> binder;

    Puppet() {
        // The callback delivers the model, so binder must not be used before the frames below have
        // run.
        FileSystemUtil::SpawnInstance(GraphModel, true)->OnCallback = {
            this, [this](InstanceOperiaon& request) { binder = As<AActionGraphBinder>(request.GetAble()); }};
        Run(10);
        REQUIRE(binder);
        for (const PlayableState& state : binder->playables) Player().AddClipTracks(state);
    }

    GraphicAnimationPlayer& Player() const { return *binder->GetAnimationPlayable(); }
    Vector3 Hand() const { return Stage::Hand(*binder); }
};

}

TEST_CASE("player: a cross-fade takes its time, and then stops the old state") {
    Puppet puppet;
    GraphicAnimationPlayer& player = puppet.Player();
    SUBCASE("in frames of any length") {}
    // Step is also the length of the frames that Run makes, so both subcases must give the same
    // numbers.
    SUBCASE("in steps that the game sets") { player.SetDeltaTime(Stage::Step); }
    player.Play("One", 1);
    puppet.Run(3);
    REQUIRE(player.CrossFade("Two", 2, 0.5f));

    for (int frame = 1; frame <= 4; ++frame) {
        CHECK(GraphPlayableUtil::IsPlaying(&puppet.binder->Owner(), Key("One")));
        puppet.Run(1);
        // The fade lasts 0.5 s, which is four frames of 0.125 s, so clip 2 gains a quarter of the
        // weight per frame: after the first, x is 0.75 * 1 + 0.25 * 2 = 1.25.
        CHECK(puppet.Hand().x == Approx(1 + frame / 4.0));
    }
    CHECK(!player.IsPlaying(Key("One")));
    // At speed 2 a frame adds 0.25 s. The first frame shows the clip at 0, so four frames give 3 *
    // 0.25 = 0.75.
    CHECK(player.GetTime(Key("Two")) == 0.75f);

    puppet.Run(20); // the clip ends and holds its last pose; it can be faded in again
    CHECK(!player.IsPlaying(Key("Two")));
    CHECK(puppet.Hand().y == 4);
    player.CrossFade("Two", 1, 0.25f);
    puppet.Run(3);
    CHECK(puppet.Hand().y == 0.25f);
}

TEST_CASE("player: a state that is replaced before it had any weight does not play on") {
    Puppet puppet;
    GraphicAnimationPlayer& player = puppet.Player();
    player.Play("Two", 1);
    puppet.Run(2);
    player.CrossFade("One", 1, 0.5f);
    player.CrossFade("Three", 1, 0.5f);
    puppet.Run(1);
    CHECK(!player.IsPlaying(Key("One")));
}

TEST_CASE("player: whatever is asked, the weights of a layer sum to 1 or 0") {
    Puppet puppet;
    GraphicAnimationPlayer& player = puppet.Player();
    const int keys[] = {Key("One"), Key("Two"), Key("Three"), Key("Upper"), Key("Mix"), Key("Missing")};
    const float times[] = {0, 0.1f, 0.5f, -1, NAN, INFINITY};
    std::mt19937 random(1);
    int emptyLayers = 0, fullLayers = 0;

    for (int round = 0; round < 2000; ++round) {
        int key = keys[random() % 6];
        float time = times[random() % 6];
        // The values 4 to 7 all reach the default, so half of the requests stop a state. That
        // leaves layers empty often enough for the counts after the loop.
        switch (random() % 8) {
        case 0: player.Play(key, 8); break;
        case 1: player.CrossFade(key, 1, time); break;
        case 2: player.Blend(key, 1, 1.5f, time); break;
        case 3: player.SetTime(key, time, false); break;
        default: player.StopFade(key, time); break;
        }
        player.graph().Evaluate(0.125f);

        for (const char* name : {"One", "Upper"}) {
            // The mixer belongs to the layer, so one state of each layer gives access to all its
            // weights.
            const Playable& mixer = *player.GetState(Key(name))->mixer();
            float sum = 0;
            for (int port = 0; port < mixer.InputCount(); ++port) sum += mixer.InputWeight(port);
            ++(sum == 0 ? emptyLayers : fullLayers);
            if (sum != 0) REQUIRE(sum == Approx(1));
        }
        REQUIRE(std::isfinite(puppet.Hand().y));
    }
    CHECK(emptyLayers > 100);
    CHECK(fullLayers > 100);
}

TEST_CASE("player: a parameter blends the two clips whose thresholds enclose it") {
    Puppet puppet;
    puppet.Player().Play("Mix", 1);
    // The thresholds are 0, 1 and 2 for clips 1, 2 and 3. A pace of 1.5 lies halfway between the
    // last two, so x is 2.5. Only the first pair has to name its type; the others follow it.
    for (auto [pace, x] : {std::pair(0.0f, 1.0f), {0.25f, 1.25f}, {1.5f, 2.5f}, {2.0f, 3.0f}}) {
        puppet.Player().SetFloat(Key("Pace"), pace);
        puppet.Player().SetTime(Key("Mix"), 1.5f, false);
        puppet.Run(1);
        CHECK(puppet.Hand().x == Approx(x));
        CHECK(puppet.Hand().y == Approx(1.5));
    }
}

TEST_CASE("player: clips load by their rule, and only the latest request waits for them") {
    Puppet puppet;
    GraphicAnimationPlayer& player = puppet.Player();
    puppet.Run(10);
    CHECK(player.GetState(Key("Six")));
    CHECK(!player.GetState(Key("Five")));
    player.ActorActive(true);
    puppet.Run(10);
    CHECK(player.GetState(Key("Five")));
    CHECK(!player.GetState(Key("Four")));

    // Both states load on request, so both calls return false. The later request replaces the
    // earlier one: once the clips are there, "Both" plays and "Four" does not.
    CHECK(!player.Play("Four", 1));
    CHECK(!player.CrossFade("Both", 0.5f, 0.1f));
    puppet.Run(10);
    REQUIRE(player.GetState(Key("Four")));
    CHECK(!player.IsPlaying(Key("Four")));
    CHECK(player.GetState(Key("Both"))->speed() == 0.5f);

    puppet.game.Run(70, 1); // the player holds its clips beyond the time that unused assets are kept
    player.Play("Both", 1);
    puppet.Run(2);
    CHECK(puppet.Hand() == Vector3{4, 0.125f, 0});

    Ref<Asset> clip = FileSystemUtil::FindAndLoadAsset("Assets/Later4/4.anim", false, true, false);
    // Two states use this clip, yet it is counted once. The local Ref adds nothing, as the count
    // of 0 below shows.
    CHECK(clip->RefCnt() == 1);
    puppet.binder->RealDestroy();
    puppet.Run(1);
    CHECK(clip->RefCnt() == 0);
}

TEST_CASE("player: a clip that is damaged, no longer wanted or too late does no harm") {
    Puppet puppet;
    GraphicAnimationPlayer& player = puppet.Player();
    player.Play("Damaged", 1);
    puppet.Run(10);
    CHECK(puppet.log.Has("the length must be finite"));
    CHECK(!player.GetState(Key("Damaged")));

    player.Play("Four", 1);
    // Stopping a state whose clip is still loading must cancel the request to play it.
    player.StopFade(Key("Four"), 0);
    puppet.Run(10);
    CHECK(!player.IsPlaying(Key("Four")));

    player.Play("Five", 1);
    // The clip of "Five" is still loading when the playables go, and its arrival must not bring
    // the graph back.
    puppet.binder->DestroyPlayables();
    puppet.Run(10);
    CHECK(!GraphPlayableUtil::IsGraphPlayable(&puppet.binder->Owner()));
}
