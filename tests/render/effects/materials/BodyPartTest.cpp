/*
 * Checks how a body part hides when it breaks, how it keeps its aim marker, and how recycling a
 * model makes its parts whole again. MakeArm supplies a part with a renderer, and the tests drive
 * it directly or through the ActionGraphBinder that lists it. Without an action to listen to,
 * breaking hides the part at once; with one, the part waits for that action's end.
 */
#include "render/effects/materials/BodyPart.h"
#include "actionstate/ActionState.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "framework/instance/InstancePools.h"
#include "render/effects/materials/ActionGraphBinder.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

BodyPart& MakeArm() {
    SceneObject& arm = Scenes::Active().Add("arm");
    arm.GetTransform().SetPosition({1, 2, 3});
    arm.Add<MeshRenderer>();
    return arm.Add<BodyPart>();
}

}

TEST_CASE("body part: a broken part hides at once, or when the action it listens to ends") {
    SmallGame game(SmallFramework::type);
    BodyPart& arm = MakeArm();
    arm.SetPropertyFloat("_Glow", 1);
    CHECK(arm.Owner().Get<Renderer>()->HasPropertyBlock());
    arm.Brocken();
    CHECK(!arm.Owner().IsActiveSelf());
    CHECK(!arm.Owner().Get<Renderer>()->HasPropertyBlock());

    StateFrame frame;
    frame.listenActionHide = 8;
    arm.SetStateFrame(&frame);
    arm.Reset(true);
    ActionState state;
    auto end = [&](uint16_t id) {
        state.EditCore().id = id;
        arm.OnActionStateEnd(&state);
        return arm.Owner().IsActiveSelf();
    };
    // The end of action 8 hides nothing as long as the part is whole. Both are needed, the break
    // and the matching id, which is why 7 has no effect below either.
    CHECK(end(8));
    arm.Brocken();
    CHECK(end(7));
    CHECK(!end(8));
}

TEST_CASE("body part: it has one aim marker at most, and none once it is broken") {
    TempFolder folder;
    SmallGame game(folder / "game", "game/content");
    BodyPart& arm = MakeArm();
    auto aimAt = [&](int frames) {
        arm.UpdateAmiPoint("Assets/Battle/Sword.prefab");
        game.Run(frames);
        // Counts the instances in use in the whole pool, so a marker that was replaced but not
        // returned would make it 2.
        return InstancePools::Current()->GetBalance().used;
    };

    CHECK(aimAt(20) == 1);
    CHECK(aimAt(5) == 1);
    CHECK(arm.GetAmiPoint()->GetPosition() == Vector3{1, 2, 3});

    arm.GetAmiPoint()->RecyleDestroy();
    CHECK(!arm.GetAmiPoint());

    // Asks for a marker without running a frame, so that the part breaks right after the request.
    // The next call asks again, and neither request may leave a marker.
    aimAt(0);
    arm.Brocken();
    CHECK(aimAt(5) == 0);
}

TEST_CASE("body part: a recycled model's parts are whole, forget their state frames, and lose their markers") {
    TempFolder folder;
    SmallGame game(folder / "game", "game/content");
    BodyPart &arm = MakeArm(), &unbound = MakeArm(), &hidden = MakeArm();
    // This part is hidden without being broken. Recycling must leave it so, as it brings back only
    // what a break has hidden.
    hidden.Owner().SetActive(false);
    auto& binder = Scenes::Active().Add("model").Add<ActionGraphBinder>();
    binder.bodyParts = {&arm, &unbound, &hidden};
    StateFrame frame;
    arm.SetStateFrame(&frame);
    arm.Brocken();

    unbound.UpdateAmiPoint("Assets/Battle/Sword.prefab");
    game.Run(20);
    REQUIRE(unbound.GetAmiPoint());

    binder.OnRecyle();
    CHECK(arm.Owner().IsActiveSelf());
    CHECK(!arm.GetStateFrame());
    CHECK(!unbound.GetAmiPoint());
    CHECK(!hidden.Owner().IsActiveSelf());

    // Breaks a part after the first recycling, to show that the second one repairs it as well.
    unbound.Brocken();
    binder.OnRecyle();
    CHECK(unbound.Owner().IsActiveSelf());
}
