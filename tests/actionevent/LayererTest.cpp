/*
 * Drives RootsLayerer through simulated time and checks which layers scene objects have during and
 * after temporary overrides. Each Layerer wakes its own instance, and Run advances the global
 * clock together with that instance in steps of 0.1 seconds. Durations mostly end between two
 * steps, such as 0.95, so rounding cannot decide a check. The last case goes through loaded
 * prefabs and a world node instead of bare objects.
 */
#include "actionevent/RootsLayerer.h"
#include "framework/instance/GlobalDef.h"
#include "framework/instance/InstanceOperiaon.h"
#include "Loader.h"
#include "world/Crowd.h"

#include <random>

using namespace morvane;

REGISTER(Walker)

namespace {
struct Layerer {
    std::unique_ptr<RootsLayerer> owner{Create<RootsLayerer>()};
    RootsLayerer& layerer = *owner;
    Layerer() { layerer.Awake(); }
    void Run(int frames) {
        for (; frames > 0; --frames) {
            // The clock must move before the update, so that the layerer sees the time of the new
            // frame.
            theClock.Advance(0.1);
            layerer.Update(0.1f);
        }
    }
};

struct Listener : Tracked, IRenderLayerCallback {
    std::string heard;
    void OnChangeRenderLayer(int layer, bool bApply) override { heard += (bApply ? "+" : "-") + std::to_string(layer); }
};

std::string LayersOf(const SceneObject& object) {
    std::string layers = std::to_string(object.layer) + " ";
    for (SceneObject* child : object.Children()) layers += LayersOf(*child);
    return layers;
}
}

TEST_CASE("layerer: objects change their layers for a while and get their own back") {
    Layerer all;
    Listener listener;
    SceneObject& hero = Scenes::Active().Add("hero");
    SceneObject &body = hero.AddChild("body"), &hand = hero.AddChild("hand");
    body.layer = GlobalDef::PhysicLayer();
    body.AddChild("bone").layer = 3;
    hand.layer = 4;
    const std::string own = LayersOf(hero), physic = std::to_string(body.layer);

    // Layer 0, a negative layer and a zero duration are all refused without any effect.
    all.layerer.Add(&hero, 0, 9);
    all.layerer.Add(&hero, -1, 9);
    all.layerer.Add(&hero, 7, 0);
    CHECK(LayersOf(hero) == own);
    all.layerer.Add(&hero, 7, 0.95f, &listener);
    // The body keeps its physic layer, and the bone below it is spared too, while the hand changes
    // with its parent.
    CHECK(LayersOf(hero) == "7 " + physic + " 3 7 ");
    SceneObject& sword = hand.AddChild("sword");
    sword.layer = 2;
    // Late children are not noticed at once: after 0.5 seconds the sword still has layer 2, after
    // 0.6 it has 7.
    all.Run(5);
    CHECK(sword.layer == 2);
    all.Run(1);
    CHECK(sword.layer == 7);
    all.layerer.Add(&hero, 7, 9); // the same layer does not extend the time
    all.Run(3);
    CHECK(hero.layer == 7);
    all.Run(1);
    CHECK(LayersOf(hero) == own + "2 ");

    all.layerer.Add(&hero, 7, 1, &listener);
    all.layerer.Add(&hero, 8, 2);
    all.Run(15);
    CHECK(hero.layer == 8);
    all.layerer.Clear(&hero);
    CHECK(LayersOf(hero) == own + "2 ");
    // The listener of the first Add also hears +8, although the second Add passed none. The end is
    // reported as "-" with the object's own layer, here 0.
    CHECK(listener.heard == "+7-0+7+8-0");

    all.layerer.Add(&hero, 7, 1, &listener);
    DestroyNow(&hero);
    all.Run(1);
    CHECK(listener.heard == "+7-0+7+8-0+7-0");
}

TEST_CASE("layerer: overlapping overrides of a parent and its child end on the original layers, in any order") {
    Layerer all;
    SceneObject& hero = Scenes::Active().Add("hero");
    SceneObject& sword = hero.AddChild("sword");
    sword.layer = 4;

    for (auto [first, second] : {std::pair{&hero, &sword}, {&sword, &hero}}) {
        for (float secondDuration : {0.25f, 0.95f}) {
            CAPTURE(first->Name());
            CAPTURE(secondDuration);
            all.layerer.Add(first, 7, 0.55f);
            all.layerer.Add(second, 8, secondDuration);

            all.Run(4);
            // The first override lasts 0.55 seconds. At 0.4 a second one of 0.25 is over and the
            // sword falls back to 7; at 0.7 it is back on 4. With 0.95 the second still holds 8 at
            // both times.
            CHECK(sword.layer == (secondDuration < 0.4f ? 7 : 8));
            all.Run(3);
            CHECK(sword.layer == (secondDuration < 0.4f ? 4 : 8));
            all.Run(3);
            REQUIRE(LayersOf(hero) == "0 4 ");
        }
    }
}

TEST_CASE("layerer: random overrides and late children end on the original layers") {
    std::mt19937 random(5);
    for (int round = 0; round < 2000; ++round) {
        CAPTURE(round);
        Layerer all;
        SceneObject& hero = Scenes::Active().Add("hero");
        std::vector<SceneObject*> objects{&hero};
        std::vector<int> layers{0};
        for (int step = 0; step < 12; ++step) {
            SceneObject& object = *objects[random() % objects.size()];
            if (random() % 2) {
                // Overrides use layers 6 to 9 and children own 1 to 4, so a leftover override
                // cannot pass for an original layer.
                all.layerer.Add(&object, random() % 4 + 6, 0.1f * (random() % 25) + 0.05f);
            } else {
                objects.push_back(&object.AddChild("child"));
                layers.push_back(objects.back()->layer = random() % 4 + 1);
            }
            all.Run(random() % 8);
        }
        // Three seconds outlast the longest duration, 0.1 * 24 + 0.05 = 2.45.
        all.Run(30);
        for (size_t i = 0; i < objects.size(); ++i) REQUIRE(objects[i]->layer == layers[i]);
        DestroyNow(&hero);
    }
}

TEST_CASE("layerer: name rules apply to instances that are bound to a node later") {
    Loader loader;
    for (const char* name : {"red wolf", "red fox", "wolf", "cat"})
        loader.Write(std::string("Assets/") + name + ".prefab", std::string(R"({"name": ")") + name + R"("})");
    loader.Start(false);
    Crowd crowd;
    Walker& node = crowd.Add({});
    auto show = [&](const std::string& name) {
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/" + name + ".prefab", false);
        request->OnCallback = {&node, &AWorldNode::OnSpawnCallback};
        loader.Run(5);
        REQUIRE(node.IsObjected());
        CHECK(node.GetObjectAble()->Name() == name);
        return node.GetObjectAble()->GetLayer();
    };
    CHECK(show("red wolf") == 0); // there is no layerer
    Layerer all;
    all.layerer.AddFuzzyMatchLayer("wolf", 9, 4);
    all.layerer.AddFuzzyMatchLayer("red", 0.5f, 5);
    all.layerer.AddFuzzyMatchLayer("wolf", 0.7f, 6);
    // The later "wolf" rule beats both the earlier one and "red", which matches this name as well.
    CHECK(show("red wolf") == 6);
    CHECK(node.GetRenderLayer() == 6);
    CHECK(show("red fox") == 5);
    CHECK(show("cat") == 0); // the layer went with the fox
    CHECK(node.GetRenderLayer() == -1);
    // After 0.6 seconds "red" with its 0.5 is over, while "wolf" with 0.7 still applies.
    all.Run(6);
    CHECK(show("red fox") == 0);
    CHECK(show("wolf") == 6);
    all.layerer.Clear();
    CHECK(node.GetObjectAble()->GetLayer() == 0);
    CHECK(show("wolf") == 0);

    node.SetRenderLayer(3);
    // The node is its own callback, so it learns of layer 9 and returns to the 3 set before, not
    // to the prefab's 0.
    all.layerer.Add(node.GetObjectAble()->GetObject(), 9, 0.25f, &node);
    CHECK(node.GetRenderLayer() == 9);
    all.Run(3);
    CHECK(node.GetRenderLayer() == 3);
    CHECK(node.GetObjectAble()->GetLayer() == 3);
}
