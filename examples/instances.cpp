// Pooled instances: two thousand toys spawn, flash, return to their pools and are reused. Also draws debug shapes.
#include "Common.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "FrameSheet.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/AInstancesLimit.h"
#include "framework/instance/InstancePools.h"
#include "SmallGame.h"
#include "startup/native/GameDelegate.h"
#include "startup/native/Visualizer.h"

#include <cstdio>

using namespace morvane;

static const std::string folder = ".run/instances";

// Copies the authored meshes and materials, writes a prefab for each combination, and returns the prefabs' paths.
static std::vector<std::string> MakeContent() {
    const std::string content = MergeContent(folder, {"examples/instances"});

    std::vector<std::string> toys;
    // Four shapes in five colours give 20 prefabs, with the colour changing fastest. Index 7 is 1
    // * 5 + 2, the green pyramid. Index 0, the red cube, is the one that main limits.
    for (const std::string shape : {"Cube", "Pyramid", "Gem", "Tent"})
        for (const std::string color : {"Red", "Yellow", "Green", "Blue", "Violet"}) {
            toys.push_back("Assets/Toys/" + color + shape + ".prefab");
            // The prefab refers to its mesh and material by path, so the names in the two lists
            // must match the authored files.
            WriteFileOrThrow(content + "/" + toys.back(),
                R"({"name": ")" + color + " " + shape + R"(", "components": [
                    {"type": "MeshFilter", "sharedMesh": "asset:Assets/Shapes/)" +
                    shape + R"(.mesh"},
                    {"type": "MeshRenderer", "materials": ["asset:Assets/Colors/)" +
                    color + R"(.mat"]}]})");
        }
    return toys;
}

// A grid of places, each of which spawns one toy.
class Lawn : public Tracked {
public:
    static constexpr int Columns = 50, Rows = 40;
    // Travels with a request as its user data, so that the callback knows which place the toy is
    // for.
    struct Place {
        int number;
    };
    // One entry per place, 2000 in all. An entry stays null if its request was refused, so users
    // must test it.
    std::vector<Ref<AInstanceAble>> toys{Columns * Rows};
    int refused = 0;

    // Only starts a request; the toy itself arrives later through OnToy. The place and the
    // callback are attached after SpawnInstance has returned.
    void Ask(const std::string& file, int number) {
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true);
        if (!request) { // the prefab's instance limit is reached
            ++refused;
            return;
        }

        request->SetUserData(0, Place{number});
        request->OnCallback = {this, &Lawn::OnToy};
    }

private:
    void OnToy(InstanceOperiaon& request) {
        // The slot and the type must be the ones that Ask used.
        const int number = request.GetUserData<Place>(0).number;
        toys[static_cast<size_t>(number)] = request.pPoolAble;
        // The remainder gives the column and the quotient the row, with the columns centred on x
        // 0. Number 75 is column 25 of row 1, so its toy stands at x 0, z 1.
        request.pPoolAble->SetPosition(
            {static_cast<float>(number % Columns) - Columns / 2, 0, static_cast<float>(number / Columns)});
    }
};

// The line reads as an equation: the instances ever made must equal those in use, idle and
// destroyed together.
static void Report(const std::string& what) {
    const auto balance = InstancePools::Current()->GetBalance();
    std::printf("%-42s made %4d = %4d in use + %3d idle + %4d destroyed\n", what.c_str(), balance.made, balance.used,
        balance.idle, balance.destroyed);
}

// Each call adds another camera to the active scene, which owns it. The reference is good only
// until that scene is replaced.
static Camera& Look(const Vector3& from, const Vector3& at, float fieldOfView) {
    Camera& camera = Scenes::Active().Add("eye").Add<Camera>();
    camera.GetTransform().SetPosition(from);
    camera.GetTransform().SetRotation(Quaternion::LookRotation(at - from));
    camera.fieldOfView = fieldOfView;
    return camera;
}

// Draws each shape of the debug line renderer.
static void DrawShapes() {
    Visualizer& draw = GameDelegate::visualizer();
    Camera& camera = Look({0, 0, -16}, {}, 26);
    camera.backgroundColor = {0.1f, 0.12f, 0.15f};
    GameDelegate::PostRender(camera); // the size of arrows and points depends on the camera

    const Matrix4x4 view = Matrix4x4::Perspective(50, 1.4f, 0.4f, 1.3f);
    // These are in a cell's own space. The triangle takes the first three and the quad all four,
    // in order around its edge.
    const Vector3 corners[] = {{-0.7f, -0.5f, 0}, {0, 0.7f, 0}, {0.7f, -0.5f, 0}, {0, -0.8f, 0}};
    using Place = Matrix4x4;
    // Carries a corner from the cell's own space to its place in the world.
    auto at = [&](const Place& place, int corner) { return place.MultiplyPoint3x4(corners[corner]); };
    const std::function<void(const Place& p, const Color& c)> shapes[] = {
        [&](auto& p, auto& c) {
            draw.renderPoint3D(at(p, 1), 0.1f, c);
            draw.renderPoint3D(at(p, 0), 0.2f, c);
        },
        [&](auto& p, auto& c) { draw.renderLine3D(at(p, 0), at(p, 1), c); },
        [&](auto& p, auto& c) { draw.renderTriangle3D(at(p, 0), at(p, 1), at(p, 2), c); },
        [&](auto& p, auto& c) { draw.renderQuad3D(at(p, 0), at(p, 1), at(p, 2), at(p, 3), c); },
        [&](auto& p, auto& c) { draw.renderVector(at(p, 0), at(p, 1), c); },
        [&](auto& p, auto& c) {
            draw.renderDirection(at(p, 0), Normalize(Vector3{1, 1, 0}), c);
        },
        [&](auto& p, auto& c) {
            draw.renderBox({1, 1.2f, 0.8f}, p, c);
        },
        [&](auto& p, auto& c) {
            // The frustum reaches from 0.4 to 1.3 in front of its eye, so its middle is at 0.85.
            // The shift of 0.9 brings that close to the centre of the cell.
            draw.renderFrustum(view, p * Place::Translate({0, 0, 0.9f}), c);
        },
        [&](auto& p, auto& c) { draw.renderCircle(0.8f, p, c); },
        [&](auto& p, auto& c) { draw.renderSector(1, 70, p, c); },
        [&](auto& p, auto& c) { draw.renderCone(1.2f, 30, p, c); },
        [&](auto& p, auto& c) { draw.renderSphere(0.8f, p, c); },
        [&](auto& p, auto& c) {
            draw.renderEllipse({0.9f, 0.4f, 0.6f}, p, c);
        },
        [&](auto& p, auto& c) { draw.renderCylinder(0.5f, 1.2f, p, c); },
        [&](auto& p, auto& c) { draw.renderCapsule(0.4f, 0.8f, p, c); },
        [&](auto& p, auto& c) {
            draw.renderSolidBox({1, 1.2f, 0.8f}, p, c);
        },
        [&](auto& p, auto& c) { draw.renderSolidSphere(0.8f, p, c); },
        [&](auto& p, auto& c) { draw.renderSolidCapsule(0.4f, 0.8f, p, c); },
        [&](auto& p, auto& c) { draw.renderSolidCylinder(0.5f, 1.2f, p, c); },
        [&](auto& p, auto& c) {
            draw.renderBoundBox({-0.5f, -0.25f, -0.25f}, {0.5f, 0.25f, 0.25f}, p, c);
        },
        [&](auto& p, auto& c) {
            draw.renderBoundSphere({0, 0.2f, 0}, 0.6f, p, c);
        },
    };
    for (int i = 0; i < std::ssize(shapes); ++i) {
        // The 21 shapes fill three rows of seven, centred on the origin. Shape 9 is in column 2 of
        // row 1: x is (2 - 3) * 2.1 = -2.1 and y is 0.
        const Vector3 position{static_cast<float>(i % 7 - 3) * 2.1f, static_cast<float>(1 - i / 7) * 2.2f, 0};
        // Seven columns are not a multiple of three colours, so a shape differs in colour from its
        // neighbours above and below as well as beside it.
        const Color colors[] = {{1, 0.5f, 0.4f, 0.6f}, {0.5f, 1, 0.5f, 0.6f}, {0.5f, 0.7f, 1, 0.6f}};
        shapes[i](Place::TRS(position, Quaternion::Euler(25, 35, 0), Vector3::One), colors[i % 3]);
    }

    // Shapes in screen space.
    draw.renderScissor(0.01f, 0.02f, 0.98f, 0.96f, Color::Yellow);
    draw.renderPoint2D({0.03f, 0.06f, 0}, 0.01f, Color::Yellow);
    draw.renderLine2D({0.05f, 0.05f, 0}, {0.1f, 0.07f, 0}, Color::Yellow);
    draw.renderTriangle2D({0.12f, 0.04f, 0}, {0.13f, 0.08f, 0}, {0.14f, 0.04f, 0}, Color::Yellow);
    draw.renderQuad2D({0.16f, 0.04f, 0}, {0.17f, 0.08f, 0}, {0.2f, 0.08f, 0}, {0.19f, 0.04f, 0}, Color::Yellow);

    Engine::Step(0);
    GameDelegate::PostRender(camera);
}

int main() {
    // The prefabs must be on disk before the game is created on the folder that holds them.
    const std::vector<std::string> kinds = MakeContent();
    SmallGame game(folder, folder + "/content");
    game.files->SetCapability(300, 150, 60); // milliseconds and spawns per frame; seconds before idle instances go
    AddSun({50, 30, 0});
    Look({0, 26, -26}, {0, 0, 15}, 31);
    theScreen.width = 1000;
    theScreen.height = 380;
    // Stays on to the end, because each PaintFrame below paints from the log.
    theFrameLog.isOn = true;
    FrameSheet sheet(1, 3, theScreen.width, theScreen.height);

    // Limit one prefab to 40 instances, then request 200 toys per frame.
    auto* limits = Create<AInstancesLimit>();
    limits->limits = {{0, kinds[0], 40}};
    // Called by hand once the list is filled, and before the first request, so that the limit
    // holds from the start.
    limits->OnEnable();
    Lawn lawn;
    for (int frame = 1; frame <= 10; ++frame) {
        for (int i = 0; i < 200; ++i) {
            // Ten frames of 200 give each number from 0 to 1999 once.
            const int number = (frame - 1) * 200 + i;
            // 7 and 20 share no factor, so any 20 numbers in a row use each prefab once. Each is
            // asked for 100 times in all, and the first one has a limit of 40.
            lawn.Ask(kinds[static_cast<size_t>(number * 7 % 20)], number);
        }
        game.Run(1);
        // True for frames 1, 4, 7 and 10.
        if (frame % 3 == 1)
            Report("frame " + std::to_string(frame) + ", " + std::to_string(frame * 200) + " asked for");
    }
    // At 150 spawns per frame, ten frames bring at most 1500 toys while up to 2000 were asked for,
    // so the rest need more frames.
    game.Run(10);
    Report("all are here but " + std::to_string(lawn.refused) + " over a limit");
    sheet.Add(PaintFrame(), "Two thousand toys");

    // Blend some toys to another material.
    Material& flash = Material::Make("flash");
    flash.Set("_Color", Color{1, 1, 0.8f});
    // Steps over places in threes. Those whose request was refused hold no toy and are skipped.
    for (size_t i = 0; i < lawn.toys.size(); i += 3)
        if (lawn.toys[i]) lawn.toys[i]->LerpToMaterial(&flash, 0.2f);
    game.Run(10);
    Report("every third one flashes");
    sheet.Add(PaintFrame(), "Every third one flashes");

    // Destroy returns an instance to its pool, which resets it for the next request.
    auto isRight = [](int number) { return number % Lawn::Columns >= Lawn::Columns / 2; };
    for (int i = 0; i < std::ssize(lawn.toys); ++i)
        if (Ref<AInstanceAble>& toy = lawn.toys[static_cast<size_t>(i)]; toy && isRight(i)) toy->Destroy();
    game.Run(1);
    Report("the right half goes back");
    // The same formula as before gives each place its former kind of toy. Places refused earlier
    // ask again too, so the count of refusals can grow.
    for (int i = 0; i < std::ssize(lawn.toys); ++i)
        if (isRight(i)) lawn.Ask(kinds[static_cast<size_t>(i * 7 % 20)], i);
    // A thousand requests at 150 per frame need at least seven frames.
    game.Run(20);
    Report("and comes again, as new");
    sheet.Add(PaintFrame(), "The right half has been through the pools, and is as new");

    // Idle instances survive a scene change.
    Scenes::Define("Attic", "[]");
    // The first 500 numbers are the ten rows nearest the camera.
    for (int i = 0; i < 500; ++i)
        if (lawn.toys[static_cast<size_t>(i)]) lawn.toys[static_cast<size_t>(i)]->Destroy();
    // Replaces the scene along with its camera and light, so no picture of the toys is taken after
    // this.
    Scenes::Load("Attic");
    game.Run(1);
    Report("some are put away, then the scene changes");
    // Asks for five of each of the 20 kinds, which the idle instances can serve.
    for (int i = 0; i < 100; ++i) lawn.Ask(kinds[static_cast<size_t>(i % 20)], i);
    game.Run(10);
    Report("a hundred come out of the pool");
    // This single frame lasts 60 seconds, the idle time set by SetCapability. The hundred short
    // frames after it let the idle instances go one after another.
    game.Run(1, 60);
    game.Run(100);
    Report("after a minute, idle ones go one by one");

    sheet.Save(folder + "/toys.png");

    // Loading the empty scene again clears away the last toys, so that the shapes are drawn alone.
    Scenes::Load("Attic");
    DestroyNow(&flash); // a material that code has made has no owner
    // The sheet was laid out for a height of 380 and is already saved, so the screen can change
    // for the second picture.
    theScreen.height = 480;
    DrawShapes();
    WriteFileOrThrow(folder + "/shapes.png", PaintFrame().ToPng());
    std::printf("%s/toys.png\n%s/shapes.png\n", folder.c_str(), folder.c_str());
}
