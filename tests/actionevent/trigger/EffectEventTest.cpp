/*
 * Drives visual effects through fired events, and checks the values that actors, models and scene
 * objects have some frames later. A typical case spawns actors on the EventStage fixture, fires a
 * piece of JSON, runs frames up to a chosen point of the curve and compares scale, colour, layer
 * or position. Other cases call the scaler, the property effects or the line links directly. Many
 * of them interrupt an effect halfway, by a restart, a new value, a reset or a death, because the
 * value to come back to must survive that.
 */
#include "actionevent/effects/ABaseProperty.h"
#include "actionevent/effects/ObjScaleController.h"
#include "actionevent/trigger/EventStage.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/effects/ChainLightning.h"
#include "render/effects/ParticleController.h"

using namespace morvane;

namespace {

// This piece and Tint stop inside an open entry, so that a case can append more fields before it
// closes the entry and the list with "}]".
const std::string Shrink = R"("ObjScales": [{"curve": {"keys": [[0, 1], [0.5, 0.3], [1, 0.6]]})";
const std::string Tint = R"("PropertyEffects": [{"valueType": 2, "propertyName": "_Color", "valueVector": [1, 0, 0, 1],
    "lerpCurve": {"keys": [[0, 0], [0.5, 1]]})";

Color ColorOf(const Actor& actor) { return actor.GetObjectAble()->GetColor("_Color"); }

// Recycled instances are still found in the scenes, so they are dropped here. Without that, an
// effect that has ended would count as shown.
template<class T> std::vector<T*> Shown() {
    std::vector<T*> all = Scenes::FindAll<T>();
    std::erase_if(all, [](const T* instance) { return instance->IsRecyled(); });
    return all;
}

}

TEST_CASE_FIXTURE(EventStage, "effect events: a scaling ends where it began, unless it is kept") {
    Actor &restored = Spawn(), &kept = Spawn();
    const FFloat radius = restored.GetPhysicRadius();
    Fire(&restored, Shrink + "}]");
    Fire(&kept, Shrink + R"(, "bKeep": true}])");

    game.Run(15);
    CHECK(IsNear(restored.GetScale(), {0.3f, 0.3f, 0.3f}));
    // A restart at this point would still be running after the 20 frames below, and the check for
    // a scale of exactly one would fail.
    Fire(&restored, Shrink + "}]"); // ignored while the first one runs

    game.Run(20);
    CHECK(restored.GetScale() == FVector3::one);
    CHECK(restored.GetPhysicRadius() == radius);
    CHECK(IsNear(kept.GetScale(), {0.6f, 0.6f, 0.6f}));

    // The curve goes from 1 at time 0 to 2 at 0.1 seconds. A single step of 0.2 jumps over its
    // end, so the last value has to be applied even though no frame falls inside the curve.
    auto growth = std::make_shared<AnimationCurve>(AnimationCurve::Linear(0, 1, 0.1f, 2));
    battle.objScaler()->Add(&restored, growth, true);
    game.Run(1, 0.2f); // longer than the whole curve
    CHECK(restored.GetScale() == FVector3::one * 2);
}

TEST_CASE_FIXTURE(EventStage, "effect events: a scale or colour that an actor gets meanwhile is its own one") {
    Actor& hero = Spawn();
    const Color blue{0, 0, 1, 1};
    Fire(&hero, Shrink + "}], " + Tint + "}]");
    game.Run(8);
    // Set while both effects run. When they end they must leave these values alone, and not write
    // back what they remembered at their start.
    hero.SetScale(FVector3::one * 3);
    hero.GetObjectAble()->SetColor("_Color", blue, true, true, -1);
    game.Run(40);
    CHECK(hero.GetScale() == FVector3::one * 3);
    CHECK(ColorOf(hero) == blue);

    // Small steps at the end must not add up.
    const std::string pulse = R"("ObjScales": [{"curve": {"keys": [[0, 1], [0.3, 1.5], [0.6, 1]]}}])";
    // Each round lasts 40/60 of a second, a little more than the 0.6 seconds of the pulse. The
    // comparison after five rounds is exact, so even a tiny remainder for each pulse would show.
    for (int i = 0; i < 5; ++i) {
        Fire(&hero, pulse);
        game.Run(40, 1 / 60.0f);
    }
    CHECK(hero.GetScale() == FVector3::one * 3);
}

TEST_CASE_FIXTURE(
    EventStage, "effect events: a colour goes there and back, also when restarted, for the groups named") {
    Actor &hero = Spawn(), &ally = Spawn(), &enemy = Spawn({}, 1);
    const Color own = ColorOf(hero);

    // The flag is a set of bits. 5 is binary 101 and reaches the hero and the enemy but not the
    // ally, whose bit is 2.
    Fire(&hero, Tint + R"(, "applayFlag": 5}])");
    game.Run(8);
    CHECK(ColorOf(hero) != own);
    CHECK(ColorOf(ally) == own);
    CHECK(ColorOf(enemy) == ColorOf(hero));

    // This restarts the hero's tint while it is partly red. It must still return to the colour
    // from before the first event, not to the mixed one that it has now.
    Fire(&hero, Tint + "}]");
    // Without the way back the ally stays at the target colour, which is full red.
    Fire(&hero, Tint + R"(, "applayFlag": 2, "pingpong": false}])");
    game.Run(40);
    CHECK(ColorOf(hero) == own);
    CHECK(ColorOf(enemy) == own);
    CHECK(ColorOf(ally) == Color{1, 0, 0, 1});
}

TEST_CASE_FIXTURE(EventStage, "effect events: after a flash, each part of a model has its own colour again") {
    Actor& hero = Spawn();
    // The sword adds a renderer with two materials of different colours. One remembered colour for
    // the whole model would paint them alike when the flash ends.
    Renderer& sword = hero.GetObjectAble()->Owner().AddChild("sword").Add<MeshRenderer>();
    Material &steel = Material::Make("steel"), &gold = Material::Make("gold");
    steel.Set("_Color", Color{0, 0, 1, 1});
    gold.Set("_Color", Color{1, 1, 0, 1});
    sword.SetSharedMaterials({&steel, &gold});
    auto colors = [&] {
        std::vector<Color> all;
        for (const Ref<Renderer>& renderer : hero.GetObjectAble()->GetRenders())
            for (const Ref<Material>& material : renderer->SharedMaterials())
                all.push_back(material->Get<Color>("_Color"));
        return all;
    };
    const std::vector<Color> own = colors();

    Fire(&hero, Tint + "}]");
    game.Run(8);
    CHECK(colors() != own);
    Fire(&hero, Tint + "}]"); // restarts it
    game.Run(40);
    CHECK(colors() == own);
    DestroyNow(&steel);
    DestroyNow(&gold);
}

TEST_CASE_FIXTURE(EventStage, "effect events: a texture animation runs its time, and is reused without its textures") {
    AInstanceAble* model = Spawn().GetObjectAble();
    TextureProperty* swap = TextureProperty::Malloc();
    swap->SrcTexture = swap->DstTexture = &Texture2D::Gray();
    swap->SetProperty("_MainTex");
    // The animation lasts one second. Update returns true at 0.6 and false at 1.2, when the time
    // is used up.
    swap->SetLerpParam(1, {});
    CHECK(swap->Update(model, 0.6f));
    CHECK(!swap->Update(model, 0.6f));

    swap->Destroy();
    TextureProperty* reused = TextureProperty::Malloc();
    // Destroy hands the object to a pool, and the next Malloc returns the same address. Textures
    // left in it would leak into an unrelated effect.
    CHECK(reused == swap);
    CHECK(!reused->SrcTexture);
    CHECK(!reused->DstTexture);
    reused->Destroy();
}

TEST_CASE_FIXTURE(EventStage, "effect events: an actor that is reset halfway there and back gets its own colour") {
    Actor& hero = Spawn();
    const Color own = ColorOf(hero);
    Fire(&hero, Tint + "}]");
    game.Run(8);

    // Only 8 frames have run, so the tint is still on its way. The colour has to be back at once,
    // since no frame runs before the check.
    hero.ResetFlag();
    CHECK(ColorOf(hero) == own);
}

TEST_CASE_FIXTURE(EventStage, "property effects: delays, loops, and a float whose target is its start") {
    AInstanceAble* model = Spawn().GetObjectAble();
    PropertyEffecter effecter;
    effecter.SetCreateDelay(0.25f);
    // Blends from 2 to 6 in 0.5 seconds after a delay of 0.25, which comes on top of the
    // effecter's own 0.25. In steps of 0.25 that gives two zeros, then 4, 6, 4, 2 for each of the
    // two loops.
    effecter.AddFloat("_Glow", 0.5f, 2, 6, 0.25f)->SetLoop(ABaseProperty::ELoopType::Pingpong, 2);
    // Start and target are both 3. Ten steps make 2.5 seconds, which covers the delay of 0.25 and
    // the duration of 2, so the factor has reached 1 by the check.
    effecter.AddFloat("_Fade", 2, 3, 3);

    std::vector<float> values;
    while (effecter.GetProperty<FloatProperty>("_Glow", PropertyEffecter::EPropType::Float)) {
        effecter.Update(model, 0.25f);
        values.push_back(model->GetFloat("_Glow"));
    }
    CHECK(values == std::vector<float>{0, 0, 4, 6, 4, 2, 4, 6, 4, 2});
    CHECK(model->GetFloat("_Fade") == 1); // the factor itself
}

TEST_CASE_FIXTURE(EventStage, "property effects: an event blends a float or a vector from the value that it finds") {
    Actor& hero = Spawn();
    AInstanceAble& model = *hero.GetObjectAble();
    model.SetFloat("_Glow", 2, true, true, -1);
    model.SetVector("_Wind", {2, 2, 2, 2}, true, true, -1);

    // The curve ends at 0.5, so each value stops halfway. The float takes the first component,
    // from 2 towards 4, and gets 3; the vector goes from 2, 2, 2, 2 to 3, 1, 4, 2.
    const std::string towards =
        R"("valueVector": [4, 0, 6, 2], "pingpong": false, "lerpCurve": {"keys": [[0, 0], [0.5, 0.5]]}})";
    Fire(&hero,
        R"("PropertyEffects": [{"valueType": 0, "propertyName": "_Glow", )" + towards +
            R"(, {"valueType": 1, "propertyName": "_Wind", )" + towards + "]");
    game.Run(20);
    CHECK(model.GetFloat("_Glow") == 3);
    CHECK(model.GetVector("_Wind") == Vector4{3, 1, 4, 2});
}

TEST_CASE_FIXTURE(EventStage, "effect events: layers change for the targets named, and come back") {
    Actor &hero = Spawn(), &ally = Spawn(), &enemy = Spawn({}, 1);
    SceneObject& house = Scenes::Persistent().Add("house");
    SceneObject &door = house.AddChild("front door"), &roof = house.AddChild("roof");
    DyncmicTransformCollects::Collect("house", &house.GetTransform());
    auto layers = [&] {
        return std::vector{hero.GetObjectAble()->GetLayer(), ally.GetObjectAble()->GetLayer(),
            enemy.GetObjectAble()->GetLayer(), house.layer, door.layer, roof.layer};
    };
    const std::vector<int> own = layers();

    for (auto [fields, expected] : {std::pair{R"("applayFlag": 0)", own}, {R"("applayFlag": 5)", {9, 0, 9, 0, 0, 0}},
             {R"("applayFlag": 2)", {0, 9, 0, 0, 0, 0}}, {R"("rootName": "house")", {0, 0, 0, 9, 9, 9}},
             {R"("rootName": "house/door")", own}, {R"("rootName": "house/*door")", {0, 0, 0, 0, 9, 0}}}) {
        Fire(&hero, std::string(R"("RenderLayers": [{"layerFlag": 9, "keepTime": 0.5, )") + fields + "}]");
        CHECK(layers() == expected);
    }
    game.Run(20);
    CHECK(layers() == own);
}

TEST_CASE_FIXTURE(EventStage, "effect events: nothing reaches the next user of a node and model that died meanwhile") {
    Actor& victim = Spawn();
    const AInstanceAble* model = victim.GetObjectAble();
    const Color own = ColorOf(victim);
    Fire(&victim, Shrink + "}], " + Tint + R"(}], "RenderLayers": [{"layerFlag": 9, "keepTime": 1, "applayFlag": 1}])");
    game.Run(8);
    victim.SetDestroy();
    game.Run(2);

    Actor& next = Spawn();
    // The case proves something only if the pools really hand out the same node and model, hence
    // REQUIRE.
    REQUIRE(&next == &victim);
    REQUIRE(next.GetObjectAble() == model);
    // The 40 frames outlast what was left of the victim's curve, tint and layer time, so a late
    // write or a late restore would be caught in the frame where it happens.
    for (int frame = 0; frame < 40; ++frame) {
        REQUIRE(next.GetScale() == FVector3::one);
        REQUIRE(ColorOf(next) == own);
        REQUIRE(model->GetLayer() == 0);
        game.Run(1);
    }
}

TEST_CASE_FIXTURE(EventStage, "line links: one for each pair, following its ends until it breaks") {
    Actor &start = Spawn(), &end = Spawn({0, 0, 10});
    auto link = [&](float breakDistance, float breakTime) {
        battle.lineLink()->AddLink(&start, &end, "Assets/Tether.prefab", "", "", breakDistance, breakTime);
    };

    link(3, 1);
    link(3, 1); // while the first is pending
    game.Run(5);
    link(3, 1); // and while it is live
    // The link survives at a distance of 4 although breakDistance is 3, and the subcase below
    // breaks it at 3. It breaks when its ends come close, not when they move apart.
    end.SetFinalPosition({4, 0, 0});
    game.Run(5);
    REQUIRE(Shown<ChainLightning>().size() == 1);
    CHECK(IsNear(Shown<ChainLightning>()[0]->m_lineRender->positions.at(0), {4, 0, 0}));
    battle.Pause();
    // Longer than the break time of one second, which must not run on during a pause.
    game.Run(60);
    CHECK(Shown<ChainLightning>().size() == 1);
    battle.Resume();

    SUBCASE("by time, also while the battle is locked") {
        battle.LogicLock(true);
        game.Run(30);
    }
    SUBCASE("by distance") { end.SetFinalPosition({3, 0, 0}); }
    SUBCASE("by death") { start.SetKilled(true); }
    SUBCASE("with the world") { world.Clear(); }
    game.Run(2);
    CHECK(Shown<ChainLightning>().empty());
}

TEST_CASE_FIXTURE(EventStage, "line links: a cancelled, failed or recycled effect leaves nothing behind") {
    Actor &start = Spawn(), &end = Spawn({0, 0, 10}, 1);
    auto link = [&](const std::string& file) { Fire(&start, R"("LineLinks": [{"linkEffect": ")" + file + "\"}]"); };

    link("Assets/Tether.prefab");
    // The effect has not arrived yet, as no frame has run since the event. Its late arrival must
    // not put a line on the screen.
    end.SetKilled(true);
    game.Run(3);
    CHECK(Shown<ChainLightning>().empty());

    end.SetKilled(false);
    // The load fails. The pair must not stay marked as linked, or the next event for it would be
    // ignored as a duplicate.
    link("Assets/Missing.prefab");
    game.Run(5);
    link("Assets/Tether.prefab");
    game.Run(5);
    REQUIRE(Shown<ChainLightning>().size() == 1);

    // The effect ends by itself and goes to another owner, who keeps it when the link ends.
    Shown<ChainLightning>()[0]->Destroy();
    // This request takes over the instance that was just recycled. The old link must have let go
    // of it, or the death of its start would remove the new owner's effect.
    FileSystemUtil::SpawnInstance("Assets/Tether.prefab", true)->OnCallback = {this, [](InstanceOperiaon&) {}};
    game.Run(5);
    start.SetKilled(true);
    game.Run(2);
    CHECK(Shown<ChainLightning>().size() == 1);
}

TEST_CASE_FIXTURE(EventStage, "effect events: a particle without an actor is placed from the event's position") {
    SceneObject& pole = Scenes::Persistent().Add("pole");
    pole.GetTransform().SetPosition({50, 0, 0});
    pole.GetTransform().SetLocalScale({2, 2, 2}); // an effect that is bound to it takes its scale
    DyncmicTransformCollects::Collect("pole", &pole.GetTransform());
    AInstanceAble* owner = Spawn().GetObjectAble();

    // With bindBit 7 the offset is added to the event's position, 10 + 1, 2 and 20 + 3; with 0 the
    // offset stands alone. At the pole 50 + 1 gives 51, so the offset is not multiplied by the
    // pole's scale of 2.
    for (auto [fields, expected] : {std::pair{R"("bindBit": 7)", FVector3{11, 2, 23}}, {R"("bindBit": 0)", {1, 2, 3}},
             {R"("parent_slot": "CenterRode")", {0, 2, 23}}, {R"("parent_slot": "pole")", {51, 2, 3}}}) {
        Fire(nullptr,
            std::string(R"("Particles": [{"partile": "Assets/Spark.prefab", "offset": [1, 2, 3], "scale": 2,
            "lifeTime": 0.5, )") +
                fields + "}]",
            [&] {
                trigger.TriggerEventRealPos = {10, 0, 20};
                trigger.pInstnaceAble = owner;
            });
        game.Run(5);
        REQUIRE(Shown<ParticleController>().size() == 1);
        CHECK(IsNear(Shown<ParticleController>()[0]->GetPosition(), expected));
        CHECK(Shown<ParticleController>()[0]->GetScale().x == 2);

        game.Run(20);
        CHECK(Shown<ParticleController>().empty());
    }
}
