/*
 * Controls scene objects through text commands and checks the resulting scene, log and instance
 * pool. A command names its object by the number that createObject logged. Numbers count up from 1
 * and are not used again after a removal, a failed load or a Clear. Instances spawn while the
 * loader runs, so commands can reach an object before it has one.
 */
#include "startup/native/ObjectManager.h"

#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "framework/instance/InstancePools.h"
#include "Loader.h"

namespace morvane {

// The library's commands drive the callbacks, so the whole bridge is exercised.
TEST_CASE("native objects: are spawned, moved, animated and removed") {
    Loader loader;
    loader.Write("Assets/Hero.prefab", R"({"name": "Hero", "components": [{"type": "Animator", "controller":
        {"layers": [{"states": [{"name": "Idle"}, {"name": "Run"}]}]}}]})");
    loader.Write("Assets/Stone.prefab", R"({"name": "Stone"})");
    loader.Start(true);
    auto tell = [](const std::string& command) { GameDelegate::PorcessCmd(command); };
    // Commands carry the state's hash as a signed 32-bit number.
    const std::string run = std::to_string(static_cast<int32_t>(HashName("Run")));

    // Commands given before the instance has spawned are applied when it does.
    tell("createObject Assets/Hero.prefab The Hero");
    CHECK(loader.log.Has("createObject: 1"));
    tell("setPosition 1 1 2 3");
    tell("setDirection 1 1 0 0");
    tell("setScale 1 2 2 2");
    tell("speedAnimation 1 1.5");
    tell("playAnimation 1 0 0 " + run + " 0");
    loader.Run(9);
    auto heroes = Scenes::FindAll<Animator>();
    REQUIRE(heroes.size() == 1);
    Animator& hero = *heroes[0];
    Transform& place = hero.GetTransform();
    CHECK(place.Position() == Vector3{1, 2, 3});
    CHECK(Distance(place.Forward(), {1, 0, 0}) < 1e-5f);
    CHECK(place.LocalScale() == Vector3{2, 2, 2});
    CHECK(hero.speed == 1.5f);
    CHECK(hero.CurrentState().shortNameHash == HashName("Run"));

    // A pause shows as speed 0. A speed set meanwhile is kept and applies on resuming, so the
    // result is 3 and not the earlier 1.5.
    tell("pauseAnimation 1 1");
    tell("speedAnimation 1 3");
    CHECK(hero.speed == 0);
    tell("pauseAnimation 1 0");
    CHECK(hero.speed == 3);
    // A hidden object is parked at x = -9000, and a position set meanwhile takes effect when it is
    // shown again.
    tell("setVisible 1 0");
    tell("setPosition 1 7 8 9");
    CHECK(place.Position().x == -9000);
    tell("setVisible 1 1");
    CHECK(place.Position() == Vector3{7, 8, 9});

    // The instance goes back to its pool and is not destroyed, so hero can still be used here.
    tell("removeObject 1");
    CHECK(hero.Owner().Get<AInstanceAble>()->IsRecyled());
    loader.log.Clear();
    tell("checkGuid 1");
    CHECK(loader.log.Has("checkGuid: 0"));
    // Number 1 is gone by now, and a late command for it must be tolerated.
    tell("setPosition 1 0 0 0");

    // An object removed before it spawns, one with a missing prefab, and one without an animator.
    tell("createObject Assets/Hero.prefab");
    tell("removeObject 2");
    tell("createObject Assets/None.prefab");
    tell("createObject Assets/Stone.prefab");
    tell("playAnimation 4 0 0 " + run + " 0");
    loader.Run(9);
    CHECK(loader.log.Has("createObject: 4"));
    // Of objects 2, 3 and 4 only the stone holds an instance: 2 was removed early and 3 has no
    // prefab.
    CHECK(loader.files->GetInstancePool()->GetBalance().used == 1);
    ObjectManager::getInstance().Clear();
    CHECK(loader.files->GetInstancePool()->GetBalance().used == 0);
    // Clear does not reset the counter, so 5 follows 4.
    CHECK(ObjectManager::getInstance().CreateObject("", "") == 5);

    theInput.SetKey(static_cast<KeyCode>(32), true);
    // The step makes the new key state current before the command asks for it.
    Engine::Step(0.1);
    loader.log.Clear();
    tell("getKeyDown 32");
    CHECK(loader.log.Has("getKeyDown: 1"));
    ObjectManager::getInstance().Clear();
}

}
