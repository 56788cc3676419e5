// Effects: a warning fills, a sword trails, sparks freeze with their owner, lightning jumps, a shield flashes and
// breaks, and coins fly to the purse. Prints why each effect ended, and draws one picture of each scene.
//
// The effects are the sample game's (game/content/Assets/Battle/Effects); the props are in examples/effects.
#include "actor/Actor.h"
#include "AddGraph.h"
#include "battle/BattleFramework.h"
#include "Common.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "FrameSheet.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstancePools.h"
#include "render/effects/ChainLightning.h"
#include "render/effects/materials/BodyPart.h"
#include "render/effects/motion/TweenEffecters.h"
#include "render/effects/ParticleController.h"
#include "scene/GameCamera.h"
#include "SmallGame.h"
#include "ui/Screens.h"
#include "ui/UIKits.h"

#include <cstdio>

using namespace morvane;

// Builds a small battle with a camera and UI, enters three figures and passes them through a fixed
// series of scenes. All scenes share one Show, which advances the game's frames, spawns from the
// pools, notes when and why each effect is due to end, and collects the pictures. The endings are
// printed from a callback while frames run, so a scene must run long enough to see its effects
// out. The order matters: the coins start where the broken shield stood, and the last scene
// destroys a figure that the lightning needs.
static const std::string folder = ".run/effects";
static constexpr int Width = 480, Height = 300;

// Effects need a camera controller, to end behind it, and coins need a UI to fly to.
class EffectShow : public BattleFramework {
    TYPE(EffectShow, BattleFramework)
public:
    void AddCameraAndScreens(const SceneObject& cameraPrefab) {
        // Fills in members inherited from the framework, which later code reaches through
        // CameraKit and UIKits; so this must run before a scene takes a picture or looks for the
        // UI root.
        m_pCameraController = GameCamera::Spawn(cameraPrefab);
        auto* screens = RegisterModule<Screens>();
        m_UIFramework = screens;
        screens->StartUp();
    }
};
REGISTER(EffectShow)

class Show : public Tracked, public IInstanceAbleCallback {
public:
    explicit Show(SmallGame& game) : game(game) {}

    void Run(int frames) { game.Run(frames); }

    // Requests an instance from its pool, and runs the game until it has come.
    template<class T = AInstanceAble> T& Spawn(const std::string& name, const Vector3& position) {
        AInstanceAble* able = nullptr;
        FileSystemUtil::SpawnInstance("Assets/" + name + ".prefab", true)->OnCallback = {
            this, [&able](InstanceOperiaon& request) { able = request.GetAble(); }};
        while (!able) Run(1);

        able->SetPosition(position);
        return *As<T>(able);
    }

    // An effect tells its listeners when it is recycled, but not why. Each one here is given only one way to end.
    template<class T> T& Effect(const std::string& name, const Vector3& position, const std::string& reason) {
        T& effect = Spawn<T>("Battle/Effects/" + name, position);
        effect.RegisterCallback(this);
        // Keyed by address, and a pool may hand out the same instance again. Assigning replaces
        // the entry of its earlier use, so that the new use is timed from its own start.
        uses[&effect] = {reason, theClock.time};
        return effect;
    }

    void Photograph(const std::string& caption) {
        const Texture* shot = CameraKit::cameraController->CaptureScreenTexture(Width, Height, TextureFormat::RGB24);
        sheet.Add(shot->GetImage(), std::to_string(++shots) + "  " + caption);
    }

    // Three by two cells, one for each of the six photographs that the scenes take.
    FrameSheet sheet{3, 2, Width, Height};

private:
    struct Use {
        std::string reason;
        double start;
    };

    // Runs inside the game's frames, not when a scene asks for it. The duration is in the game's
    // clock, not in real time.
    void OnInstanceCallback(AInstanceAble* able, EInstanceCallbackType type) override {
        if (type != EInstanceCallbackType::Recyled) return;
        const Use& use = uses[able];
        Tell("  " + able->Name() + " ended after " + FormatFixed(theClock.time - use.start, 2) + " s: " + use.reason);
    }

    SmallGame& game;
    std::map<AInstanceAble*, Use> uses;
    int shots = 0;
};

// The slot is dereferenced unchecked, so the actor's model must be there and have a slot of this
// name.
static Vector3 ChestOf(Actor& actor) { return actor.FindBindSlot("F_chest01")->Position(); }

static void WarnAndStrike(Show& show, Actor& knight) {
    Tell("a warning fills under the knight");
    auto& warning = show.Effect<ParticleController>("Warning", Vector3(knight.GetPosition()), "its lifetime ran out");
    warning.SetScale({1.6f, 1, 1.6f});
    warning.SetLifeTime(2);
    show.Run(23);
    show.Photograph("A warning fills");
    // At 30 frames a second, 23 + 40 = 63 frames are 2.1 s, just past the lifetime of 2, so the
    // warning ends within its own scene.
    show.Run(40);

    // The effect follows a slot by itself. Its trail lies on a child, where the sword's tip is.
    Tell("the sword trails");
    Transform* hand = knight.FindBindSlot("HandR");
    auto& trail = show.Effect<ParticleController>("Trail", hand->Position(), "the game returned it");
    // Bound before the strike starts, so that the trail follows the hand through the whole swing.
    trail.BindSlot(hand, {}, {}, ESlotBindBit::All);
    knight.StartActionByTag(EActionStateType::AttackGround, 1);
    show.Run(11);
    show.Photograph("The sword trails");
    show.Run(12);
    trail.Destroy();
}

static void FreezeSparks(Show& show, Actor& ogre) {
    Tell("sparks fly, and freeze with the ogre for a second");
    auto& sparks = show.Effect<ParticleController>("Spark", ChestOf(ogre) + Vector3{-0.7f, 0, -0.5f}, "it played out");
    sparks.SetOwner(&ogre);
    show.Run(6);
    ogre.Freezed(true);
    show.Run(30);

    // Read before the ogre thaws. The sparks ran for 6 frames, about 0.2 s; without the freeze
    // they would be 36 frames old, or 1.2 s.
    const auto& system = *sparks.GetComponent<ParticleSystem>();
    Tell("  its " + std::to_string(system.ParticleCount()) + " particles are still " + FormatFixed(system.Time(), 2) +
        " s old");
    show.Photograph("Sparks, a second into their owner's freeze");
    ogre.Freezed(false);
    show.Run(40);
}

static void JumpLightning(Show& show, std::initializer_list<Actor*> chain) {
    Tell("lightning jumps from one to the next");
    std::vector<ChainLightning*> bolts;
    // Starts at the second actor, as each bolt joins an actor to the one before: three actors give
    // two bolts, knight to ogre and ogre to grunt. The chain must not be empty.
    for (auto actor = chain.begin() + 1; actor != chain.end(); ++actor) {
        ChainLightning& bolt =
            *bolts.emplace_back(&show.Effect<ChainLightning>("Lightning", {}, "the game returned it"));
        bolt.SetStart({}, actor[-1]->FindBindSlot("Head"));
        bolt.SetEnd({}, actor[0]->FindBindSlot("Head"));
        // Running frames between bolts makes them appear one after another. They are kept until
        // the end, so that the picture shows the whole chain.
        show.Run(4);
    }
    show.Photograph("Lightning jumps");
    for (ChainLightning* bolt : bolts) bolt->Destroy();
}

// In a battle, the actor's attribute sheet makes these calls when the part is hit.
static void BreakShield(Show& show, BodyPart& shield) {
    Tell("the shield flashes, and breaks");
    // A straight line over half a second, as long as the flash itself: fade(1.6f, 0.45f) is at
    // 1.025 after 0.25 s.
    auto fade = [](float from, float to) {
        return std::make_shared<const AnimationCurve>(AnimationCurve::Linear(0, from, 0.5f, to));
    };
    shield.ApplayEffect("_Color", 0.5f, fade(1.6f, 0.45f), fade(1.4f, 0.3f), fade(0.9f, 0.15f), nullptr);
    show.Run(2);
    show.Photograph("The shield flashes; its bearer does not");
    // With the 2 frames above this makes 10, a third of a second, so the shield breaks while it is
    // still flashing.
    show.Run(8);
    shield.Brocken();
}

static void CollectCoins(Show& show, const Vector3& from) {
    Tell("coins fly to the purse");
    AInstanceAble& purse = show.Spawn("Stage/Purse", {});
    purse.Owner().SetParent(&UIKits::GetStaticUIRoot()->Owner(), false);
    purse.SetScale(Vector3::One);
    show.Run(1);

    UIText* count = purse.Owner().GetInChildren<UIText>();
    for (int i = 0; i < 6; ++i) {
        auto& coin = show.Effect<WorldUITweenEffecter>("Coin", from, "it arrived");
        coin.Play(from, purse.GetPosition());
        // The label itself is the counter: each arrival parses its text and writes back one more.
        // The prefab's text must therefore begin as a number, or std::stoi throws.
        coin.OnTweenFinishCB = {
            count, [count](const UserData&) { count->SetText(std::to_string(std::stoi(count->GetText()) + 1)); }};
        show.Run(3);
    }
    show.Photograph("The shield is gone, and coins fly to the purse");
    // The coins leave 3 frames apart. These 2 s let the last ones land before the total is read.
    show.Run(60);
    Tell("  the purse holds " + count->GetText());
}

static void LeaveBehind(Show& show, Actor& owner) {
    Tell("two looping effects are left to themselves");
    // The camera looks along z without turning, from about 7 cos 16° = 6.7 before its target, so z
    // = -30 is far behind it.
    auto& lost = show.Effect<ParticleController>("Bolt", {0, 1, -30}, "it lay behind the camera");
    lost.SetDisableCheck(false);
    show.Effect<ParticleController>("Bolt", ChestOf(owner), "its owner was destroyed").SetOwner(&owner);
    // The chest's position was taken above, while the owner still had its model. Nothing may use
    // this actor afterwards, which is why the scene comes last.
    owner.SetDestroy();
    show.Run(310);
}

static void AddCamera(EffectShow& battle) {
    battle.AddCameraAndScreens(*BuiltIn<SceneObject>("CameraSystem"));

    CameraKit::SetCameraClearFlag(CameraClear::Color, {0.12f, 0.14f, 0.22f});
    CameraMode& mode = *CameraKit::GetCurrentMode();
    mode.SetCurrentEulerAngle({16, 0, 0});
    mode.SetCurrentFov(38);
    mode.SetFollowDistance(7, true, false);
    mode.SetFollowLookAtPosition({0.7f, 1.1f, 0}, true);
}

int main() {
    theScreen.width = Width;
    theScreen.height = Height;
    SmallGame game(folder + "/game", MergeContent(folder, {"game/content", "examples/effects"}), EffectShow::type);
    game.files->SetCapability(1000, 100, 60); // so that loading does not depend on the machine
    auto& battle = game.Framework<EffectShow>();
    AddCamera(battle);
    AddSun({40, 20, 0}, 0.6f);
    AddGraphFromJson("Knight", ReadFileOrThrow("examples/effects/Assets/Stage/Knight.json"));

    // A std::map never moves its entries, so a row given to Spawn keeps its address while further
    // figures are added.
    std::map<std::string, ActorRow> rows;
    auto enter = [&](const std::string& figure, const FVector3& position, const FVector3& direction) -> Actor& {
        // All figures share one graph, registered above under this name; they differ only in their
        // model.
        rows[figure].graph = "Knight";
        rows[figure].model = "Assets/Battle/Figures/" + figure + ".prefab";
        Actor& actor = *battle.Spawn(rows[figure], position);
        actor.SetDirectionImmediately(direction);
        return actor;
    };
    Actor& knight = enter("Knight", {-1.4f, 0, 0}, FVector3::right);
    Actor& ogre = enter("Ogre", {1.4f, 0, 0}, {-2, 0, -1});
    Actor& grunt = enter("Grunt", {3.8f, 0, 1.5f}, {-2, 0, -1});

    Show show(game);
    show.Spawn("Stage/Floor", {});
    // Models arrive some frames after their actors are spawned, and the slots looked up below lie
    // on them.
    show.Run(15);
    // Only placed beside the hand, not bound to it, so it would not follow the ogre. As it comes
    // from Spawn and not Effect, its recycling is not reported.
    AInstanceAble& shield =
        show.Spawn("Stage/Shield", ogre.FindBindSlot("HandL")->Position() + Vector3{-0.2f, 0.2f, -0.3f});
    shield.SetEulerAngle({0, 35, 0});

    WarnAndStrike(show, knight);
    FreezeSparks(show, ogre);
    JumpLightning(show, {&knight, &ogre, &grunt});
    BreakShield(show, *shield.Owner().GetInChildren<BodyPart>());
    CollectCoins(show, shield.GetPosition());
    LeaveBehind(show, grunt);

    // Taken after the last scene, when the effects have ended, so that what is still in use is
    // figures and props.
    const InstancePools::Balance pool = InstancePools::Current()->GetBalance();
    std::printf(
        "\nThe pools made %d instances: %d are idle, %d were destroyed, and %d are in use as figures and props.\n",
        pool.made, pool.idle, pool.destroyed, pool.used);
    show.sheet.Save(folder + "/effects.png");
    std::printf("%s/effects.png\n", folder.c_str());
}
