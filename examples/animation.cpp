// A figure that animates: a knight runs, draws a sword, strikes with the upper body while the legs run on, and is
// frozen in the middle of the blow. Draws a strip of pictures with the hit boxes, and the sample game's other figures.
//
// The figures, clips and sword are the sample's (game/content/Assets/Battle); the action graph is animation.json.
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "AddGraph.h"
#include "battle/BattleFramework.h"
#include "Common.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "Sketch.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

constexpr int Width = 260, Height = 260, Columns = 5, Caption = 26;

// Outlines the volumes of the frames that are active now. They lie in the space of their slot, so they follow the
// bones.
static void DrawVolumes(Actor& actor, const ActionState* state, Camera& camera, Sketch& sheet, Vector2 corner) {
    std::vector<const BoundFrame*> frames;
    if (state) state->GetCurrentFrameArray(frames);

    for (const BoundFrame* frame : frames) {
        FMatrix4x4 slot = actor.GetEventBindSlot(frame->bind_slot(), frame->bindSlotBit());
        Color32 color = frame->IsFrameByType(EVolumeType::Attack) ? Sketch::Red : Sketch::Green;

        for (const StateFrame::Volume& box : frame->pFrame->total_volume) {
            auto pixelOf = [&](int bits) { // one bit for each axis picks the minimum or the maximum
                Vector3 local{(bits & 1 ? box.max : box.min).x, (bits & 2 ? box.max : box.min).y,
                    (bits & 4 ? box.max : box.min).z};
                Vector3 pixel = camera.WorldToScreen(Vector3(slot.MultiplyPoint(local)));
                return corner + Vector2{pixel.x, pixel.y};
            };
            for (int bits = 0; bits < 8; ++bits)
                for (int axis : {1, 2, 4})
                    if (!(bits & axis)) sheet.Line(pixelOf(bits), pixelOf(bits | axis), color, 1.5f);
        }
    }
}

static void Photograph(Sketch& sheet, Vector2 corner) {
    sheet.Paste(PaintFrame(), static_cast<int>(corner.x), static_cast<int>(corner.y));
}

static void Aim(Camera& camera, const Vector3& target, const Vector3& offset) {
    camera.GetTransform().SetPosition(target + offset);
    camera.GetTransform().LookAt(target);
}

static std::string Describe(const ActionState* state) {
    return state ? state->GetCore()->name + " " + FormatFixed(state->GetRunningTime().ToFloat(), 2) : "-";
}

// The strip: each Show runs some frames, then prints and draws the last of them.
struct Strip {
    SmallGame& game;
    Camera& camera;
    Actor& knight;
    Sketch& sheet;
    int count = 0;

    void Show(int frames, const std::string& caption) {
        for (; frames > 0; --frames) {
            Aim(camera, Vector3(knight.GetPosition()) + Vector3{0, 1.25f, 0.6f}, {5, 1, 2.2f});
            game.Run(1);
        }

        const ActionState *main = knight.GetCurrentActionState(), *upper = knight.GetCurrentOverrideActionState();
        Vector3 hand = knight.FindBindSlot("HandR")->Position() - Vector3(knight.GetPosition());
        std::printf("%-26s state %-11s override %-12s hand %4.2f up, %5.2f ahead\n", caption.c_str(),
            Describe(main).c_str(), Describe(upper).c_str(), hand.y, hand.z);

        Vector2 corner{static_cast<float>(count % Columns * Width),
            static_cast<float>((3 - count / Columns) * Caption + (2 - count / Columns) * Height + Caption)};
        Photograph(sheet, corner);
        DrawVolumes(knight, main, camera, sheet, corner);
        DrawVolumes(knight, upper, camera, sheet, corner);
        sheet.Text(corner + Vector2{8, -18}, std::to_string(++count) + ". " + caption);
    }
};

static void PlayKnight(Strip strip) {
    Actor& knight = strip.knight;
    strip.Show(10, "stands");

    // A state starts its animation, and the one before fades out.
    knight.SetIdleType(EActionStateType::Run);
    knight.StartActionByType(EActionStateType::Run);
    knight.SetSpeedXZ(0, knight.GetRunSpeed());
    strip.Show(3, "fades into the run");
    strip.Show(6, "runs");

    // The sword is an avatar at the hand's slot. Enabling it starts the action that the graph names for it.
    knight.GetActorAgent()->EnableAvatar(0, true);
    strip.Show(6, "draws the sword");
    strip.Show(12, "runs with it");

    // An override state runs beside the main one. Its animation is on layer 1, which is masked to the upper body.
    knight.StartActionByTag(EActionStateType::AttackGround, 1);
    strip.Show(6, "winds up; the legs run on");
    strip.Show(4, "strikes");

    // The pose is set from the states' times, so it stands still with them. The spark of the strike's event stops too,
    // once it has caught up: effects are placed before the bones are posed, and so trail them by a frame.
    knight.Freezed(true);
    strip.Show(30, "a second later, frozen");
    knight.Freezed(false);
    strip.Show(3, "follows through");
    strip.Show(9, "runs on");
}

int main() {
    SmallGame game(".run/animation", "game/content", BattleFramework::type);
    auto& battle = game.Framework<BattleFramework>();
    game.files->SetCapability(1000, 100, 60); // loading must not depend on the machine

    // A game lists its graphs in an asset. This one is read from a file beside the example.
    AddGraphFromJson("Knight", ReadFileOrThrow("examples/animation.json"));

    Transform& sun = AddSun({40, -130, 0}, 0.6f).GetTransform();
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
    camera.fieldOfView = 32;
    camera.backgroundColor = {0.9f, 0.92f, 0.95f, 1};
    theScreen.width = Width - 4;
    theScreen.height = Height;
    theFrameLog.isOn = true;
    Sketch sheet(Columns * Width, 3 * (Height + Caption) + Caption);

    // All figures have the same bones, slots and animations, so any of them can play any graph.
    const std::string names[] = {"Knight", "Archer", "Walker", "Wolf", "Grunt", "Slinger", "Ogre"};
    ActorRow rows[std::size(names)];
    for (size_t i = 0; i < std::size(names); ++i) {
        rows[i].graph = "Knight";
        rows[i].model = "Assets/Battle/Figures/" + names[i] + ".prefab";
    }

    // An effect that waits in its pool appears in the frame after its event; one that must be loaded comes later.
    FileSystemUtil::PreSpawnInstance("Assets/Battle/Effects/Spark.prefab", true, false);

    Actor& knight = *battle.Spawn(rows[0], {});
    knight.SetDirectionImmediately(FVector3::forward);
    while (!knight.IsLoadComplete()) game.Run(1);
    PlayKnight({game, camera, knight, sheet});
    knight.SetDestroy();

    // The whole cast, in a row.
    constexpr int Gap = 2;
    for (int i = 0; i < std::ssize(names); ++i)
        battle.Spawn(rows[i], {(i - 3) * Gap, 0, 0})->SetDirectionImmediately({1, 0, -2});
    sun.SetEulerAngles({30, -20, 0});
    theScreen.width = Columns * Width;
    camera.fieldOfView = 8;
    Aim(camera, {0, 1.05f, 0}, {0, 3, -21});
    game.Run(30);
    Photograph(sheet, {0, 2 * Caption});
    for (int i = 0; i < std::ssize(names); ++i)
        sheet.Text({camera.WorldToScreen({static_cast<float>((i - 3) * Gap), 0, 0}).x - 20, Caption + 8}, names[i]);

    sheet.Legend({8, 8}, {{"target volume: can be hit", Sketch::Green}, {"attack volume: hits", Sketch::Red}});
    sheet.Save(".run/animation/strip.png");
    std::puts(".run/animation/strip.png");
}
