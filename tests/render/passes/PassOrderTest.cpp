/*
 * Checks which passes run, for which cameras and in what order. The random test builds real
 * features and ModelPass entries side by side from the same draws; ModelTurn turns the entries
 * into the expected text, and LoggedTurns reads text of the same form from the frame log, which
 * must be on before the frame. The later tests use renderers and features that record their calls,
 * or look at the painted pixels.
 */
#include "Allocations.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "PassGame.h"
#include "render/passes/CustomPassFeature.h"
#include "render/passes/ScreenFadeLogic.h"
#include "render/passes/VignettePassFeature.h"

#include <random>

using namespace morvane;
using namespace morvane::stage;

namespace {
// What the model knows of a pass.
struct ModelPass {
    std::string name;
    // The type is a bit position in the worker's pass flags. The event must be a multiple of 50
    // from 0 to 600, or ModelTurn never reaches it.
    int type, event;
    uint32_t layers;
    bool isEnabled;
    int skippedCameras; // bits of CameraType
};

// Adds one feature to the pipeline, and to the model what it should do. The name is unique because
// the model grows with each call; a custom feature adds two entries, so the next name skips a
// number.
void AddRandomFeature(PassGame& game, std::mt19937& random, std::vector<ModelPass>& model) {
    const std::string name = "feature " + std::to_string(model.size());
    const uint32_t layers = random() % 8;
    const bool isActive = random() % 6, isEnabled = random() % 6;
    const int event = std::array{100, 250, 300, 450, 550}[random() % 5];

    auto configure = [&](RenderFeature& feature, CustomSettings& settings) {
        feature.isActive = isActive;
        settings.bEnabled = isEnabled;
        settings.layerMask = layers;
        settings.passName = name;
    };
    auto addBlit = [&](auto& feature, int type, int skipped) {
        configure(feature, feature.settings);
        feature.settings.renderEvent = RenderPassEvent{event};
        const bool hasMaterial = random() % 5;
        if (hasMaterial) feature.settings.blit = &Flat(Color::White);
        model.push_back({name, type, event, layers, isActive && isEnabled && hasMaterial, skipped});
    };
    auto addObjects = [&](RenderObjects& feature, int type) {
        feature.SetName(name);
        feature.isActive = isActive;
        feature.layerMask = layers;
        feature.renderEvent = RenderPassEvent{event};
        feature.overrideMaterial = &Flat(Color::Black);
        model.push_back({name, type, event, layers, isActive, 0});
    };

    switch (random() % 8) {
    case 0: {
        // Role 0, 1 or 2 picks the tag and two neighbouring types. Role 1 gives CustomForceOpaques
        // as type 2 at event 250 and CustomForceTransparents as type 3 at event 450.
        const int role = static_cast<int>(random() % 3);
        auto& feature = game.Add<CustomPassFeature>();
        configure(feature, feature.customSetting);
        feature.customSetting.cameraType = ECameraType(role);
        const std::string tag = std::array{"CustomBackground", "CustomForce", "CustomEffect"}[role];
        model.push_back({tag + "Opaques", 2 * role, 250, layers, isActive && isEnabled, 0});
        model.push_back({tag + "Transparents", 2 * role + 1, 450, layers, isActive && isEnabled, 0});
        break;
    }
    case 1: {
        auto& feature = game.Add<DepthPassFeature>();
        configure(feature, feature.settings);
        model.push_back({"DepthPrepass", 12, 150, layers, isActive && isEnabled, 2 | 4});
        break;
    }
    case 2: {
        auto& feature = game.AddGrab();
        configure(feature, feature.settings);
        feature.settings.renderEvent = RenderPassEvent{event};
        model.push_back({name, 6, event, layers, isActive && isEnabled, 2 | 4});
        break;
    }
    case 3: return addBlit(game.Add<ScreenPassFeature>(), 7, 2);
    case 4: return addBlit(game.Add<VignettePassFeature>(), 8, 0);
    case 5: return addObjects(game.Add<OutlineDrawOpaque>(), 9);
    case 6: return addObjects(game.Add<OutlineDrawTransparent>(), 10);
    default: return addObjects(game.Add<PlaneShadowDraw>(), 11);
    }
}

// Walks the events in rising order; passes that share an event keep the order in which they were
// added. The wall follows the passes of event 250 and the glass those of 450, so a pass at 300
// comes between them. Type 7, for example, needs bit 7 of the flags, which is 0x80.
std::string ModelTurn(const std::vector<ModelPass>& model, const Camera& camera, uint32_t flags) {
    std::string text = "camera " + camera.Name() + "\n";
    for (int event = 0; event <= 600; event += 50) {
        for (const ModelPass& pass : model)
            if (pass.event == event && pass.isEnabled && (flags >> pass.type & 1) &&
                (pass.layers & camera.cullingMask) && !(pass.skippedCameras & static_cast<int>(camera.cameraType)))
                text += pass.name + "\n";
        if (event == 250) text += "wall\n";
        if (event == 450) text += "glass\n";
    }
    return text;
}

// Leaves out meshes on layers other than 8, since the wall and the glass are the only meshes that
// the model knows of.
std::string LoggedTurns() {
    std::string text;
    for (const RenderCommand& command : theFrameLog.Commands()) {
        if (command.kind == RenderCommand::BeginCamera) text += "camera " + command.camera->Name() + "\n";
        if (command.kind == RenderCommand::BeginPass) text += command.property.Name() + "\n";
        if (command.kind == RenderCommand::DrawMesh && command.layer == 8) text += command.material->Name() + "\n";
    }
    return text;
}

struct Marks : Tracked, IPostPassRender {
    EPostPassType type = EPostPassType::Screen;
    std::string heard;
    std::function<void(CommandBuffer&)> draw;

    EPostPassType GetPassType() override { return type; }
    void OnSetup(RenderTexture*) override { heard += "setup "; }
    void OnRenderPassExecute(CommandBuffer& cmd, RenderContext&, const RenderingData&) override {
        heard += "execute ";
        if (draw) draw(cmd);
    }
    void OnFrameCleanup(CommandBuffer&) override { heard += "cleanup "; }
};
}

TEST_CASE("passes: random features, masks and cameras give the passes of a simple model") {
    PassGame game;
    theFrameLog.isOn = true;
    for (const char* name : {"glass", "wall"}) {
        Material& material = Keep(Material::Make(name, name[0] == 'g' ? Shader::Colored() : Shader::Standard()));
        Show(material, {0, 0, 5}).Owner().layer = 8;
    }
    std::array<Camera*, 3> cameras;
    for (size_t i = 0; i < cameras.size(); ++i) cameras[i] = &Scenes::Active().Add(std::to_string(i)).Add<Camera>();
    GrabPassFeature::ActiveRef(true, -1, 0, true, false, nullptr);

    std::mt19937 random(7);
    for (int round = 0; round < 150; ++round) {
        CAPTURE(round);
        game.pipeline = &PassGame::NewPipeline();
        std::vector<ModelPass> model;
        for (int count = static_cast<int>(random() % 9); count > 0; --count) AddRandomFeature(game, random, model);
        // The bitwise or of two draws sets a bit in about three cases of four, whichever draw
        // comes first.
        const auto flags = static_cast<uint32_t>(random() | random());
        AURPPostWorker::SetPassFlags(flags);

        std::shuffle(cameras.begin(), cameras.end(), random);
        std::string expected;
        float depth = 0;
        for (Camera* camera : cameras) {
            // Depths of 1, 2 and 3 make the shuffled order the drawing order, which is also the
            // order of the expected text.
            camera->depth = ++depth;
            // Bit 8 keeps the wall and the glass in view. The low three bits are matched against a
            // feature's layers, so a feature with layers 0 runs for no camera.
            camera->cullingMask = 1u << 8 | random() % 8;
            camera->cameraType = CameraType(1 << random() % 3);
            expected += ModelTurn(model, *camera, flags);
        }

        Run(1);
        REQUIRE(LoggedTurns() == expected);
    }
}

TEST_CASE("passes: a renderer registered before the first pass runs before the logic, and does not keep it out") {
    PassGame game;
    LookFlat(4, 1);
    Marks early, custom, invalid;
    custom.type = EPostPassType::BlackCustomOpaque;
    invalid.type = EPostPassType::Count;
    early.draw = [](CommandBuffer& cmd) { cmd.DrawMesh(Mesh::FullScreen(), {}, Flat(Color::Red)); };
    // Registering early twice must still give it one set of calls per frame, and a renderer of
    // type Count must get none.
    for (Marks* marks : {&early, &early, &custom, &invalid}) AURPPostWorker::RegisterPostRenderPass(marks);
    CHECK(!URPPostWorker::CastPostPass<ScreenFadeLogic>(EPostPassType::Screen));

    game.Add<CustomPassFeature>();
    game.AddScreen();
    ScreenFadeLogic::Fade(Color::Blue, 0.0f, 100);
    // The red of early covers the screen first, so blue here means that the logic drew after it.
    CHECK(Photograph()(2, 2) == Color32(Color::Blue));
    CHECK(early.heard == "setup execute cleanup ");
    CHECK(custom.heard == "execute cleanup ");
    CHECK(invalid.heard == "");

    // The logic and its fade move on to the next pipeline's pass.
    auto* logic = URPPostWorker::CastPostPass<ScreenFadeLogic>(EPostPassType::Screen);
    AURPPostWorker::UnRegisterPostRenderPass(&early);
    DestroyNow(game.pipeline);
    // The logic outlives the pipeline, but must let go of the pass that went with it.
    CHECK(!logic->GetPass());
    game.pipeline = &PassGame::NewPipeline();
    game.AddScreen();
    CHECK(logic->GetPass());
    CHECK(Photograph()(2, 2) == Color32(Color::Blue));
    CHECK(early.heard == "setup execute cleanup ");

    AURPPostWorker::EnablePass(EPostPassType::DepthPass, true);
    CHECK(game.pipeline->requiresDepthTexture);
}

TEST_CASE("passes: a renderer may destroy the pipeline, its camera and the worker in the middle of a turn") {
    PassGame game;
    Camera& camera = LookFlat(4, 1);
    Show(Flat(Color::Red));
    game.Add<CustomPassFeature>();
    game.AddScreen();

    Marks marks, later;
    marks.type = EPostPassType::BlackCustomOpaque;
    // Runs in the opaque custom pass, ahead of the screen pass. The other renderer has had its
    // setup by then, but must get neither execute nor cleanup once the pipeline is gone, and this
    // one gets no cleanup either. The second photograph checks that no further calls come.
    marks.draw = [&](CommandBuffer&) {
        DestroyNow(game.pipeline);
        DestroyNow(&camera.Owner());
        game.worker->Destroy();
    };
    AURPPostWorker::RegisterPostRenderPass(&marks);
    AURPPostWorker::RegisterPostRenderPass(&later);
    Photograph();
    Photograph();
    CHECK(marks.heard == "execute ");
    CHECK(later.heard == "setup ");
}

namespace {
// Throws in one of its calls, which `fault` numbers.
struct FaultyFeature : RenderFeature {
    TYPE(FaultyFeature, RenderFeature)
public:
    struct Pass : RenderPass {
        explicit Pass(FaultyFeature& feature) : feature(feature) {}
        const std::string& Name() const override { return feature.Name(); }
        void Execute(RenderContext&, const RenderingData&) override { feature.Do(2); }
        void FrameCleanup(CommandBuffer&) override { feature.Do(3); }
        void Dispose() override { feature.Do(4); }
        FaultyFeature& feature;
    };

    int fault = -1;
    // Slot 0 counts Create, 1 AddRenderPasses, 2 Execute, 3 FrameCleanup and 4 Dispose.
    std::array<int, 5> calls{};
    RenderPass* pass = nullptr;

    // Counts before it throws, so that a failing call is counted too.
    void Do(int call) {
        ++calls[call];
        if (call == fault) throw std::runtime_error("broken");
    }
    void Create() override {
        Do(0);
        pass = &MakePass<Pass>(*this);
    }
    // Enqueues first, so that the pass is already in the queue when call 1 throws.
    void AddRenderPasses(PassQueue& queue, const RenderingData&) override {
        queue.EnqueuePass(*pass);
        Do(1);
    }
};
REGISTER(FaultyFeature)
}

TEST_CASE("passes: one that throws takes neither the other passes nor the other cameras with it") {
    for (int fault = 0; fault < 5; ++fault) {
        CAPTURE(fault);
        PassGame game;
        log::Capture log;
        auto &faulty = game.Add<FaultyFeature>(), &sound = game.Add<FaultyFeature>();
        // Setting the fault after Add is still in time for Create, which first runs with the next
        // frame.
        faulty.fault = fault;
        LookFlat(4, 1);
        LookFlat(4, 1);
        Run(10);
        // Replacing the pipeline makes the next frame dispose of the old one's passes.
        PassGame::NewPipeline();
        Run(1);
        // Two cameras over ten frames give 20 calls of each per-camera kind. A feature that fails
        // in Create has no pass, so nothing else of it is called; a fault in another call leaves
        // its counts equal to those of the sound one.
        CHECK(sound.calls == std::array{1, 20, 20, 20, 1});
        CHECK(faulty.calls == (fault ? sound.calls : std::array{1, 0, 0, 0, 0}));
        CHECK(log.Has("failed: broken"));
    }
}

TEST_CASE("passes: a camera's canvas lies between its transparent renderers, and under the fade") {
    PassGame game;
    game.AddScreen();
    Camera& camera = LookFlat(8, 4);

    // Built inactive, so that the canvas has its camera and its panel before it wakes.
    SceneObject& root = Scenes::Active().Add("canvas", false);
    auto& canvas = root.Add<Canvas>();
    canvas.mode = CanvasMode::Camera;
    canvas.camera = &camera;
    canvas.planeDistance = 10;
    root.AddChild("panel").Add<UIRawImage>().SetColor(Color::Green);
    root.SetActive(true);

    Material& spark = Keep(Material::Make("spark", Shader::Colored()));
    spark.Set("_Color", Color::Red);
    // The squares are two units wide and a pixel is one unit, so this one covers pixels 0 and 1 of
    // the top two rows. Its order of 1 puts it over the panel; the next square keeps the default
    // order and is covered.
    Show(spark, {-3, 3, 1}).SetSortingOrder(1);
    Show(spark, {3, 3, 1});
    Show(Flat(Color::Blue), {-3, -3, -1});

    Image picture = Photograph();
    CanvasPainter().Paint(picture); // must not draw the panel again
    CHECK(picture(0, 7) == Color32(Color::Red));
    CHECK(picture(7, 7) == Color32(Color::Green));
    CHECK(picture(0, 0) == Color32(Color::Blue));

    ScreenFadeLogic::Fade(Color::White, 0.0f, 100);
    CHECK(Photograph() == Image(8, 8, Color::White));
}

TEST_CASE("passes: a mesh drawn from Update shows for one frame, to the cameras that see its layer") {
    LookFlat(4, 1).cullingMask = 1 << 3;
    theFrameLog.isOn = true;
    const Matrix4x4 place;
    theFrameDraws.Draw(Mesh::FullScreen(), 0, Flat(Color::Green), {&place, 1}, 3);
    // Drawn later over the same pixels, but on layer 4, which the camera's mask of 1 << 3 leaves
    // out.
    theFrameDraws.Draw(Mesh::FullScreen(), 0, Flat(Color::Red), {&place, 1}, 4);
    CHECK(Photograph()(1, 1) == Color32(Color::Green));
    CHECK(Photograph()(1, 1) == Color32(Color::Black));
}

TEST_CASE("passes: a steady frame with all features allocates nothing") {
    PassGame game;
    LookFlat(16, 1);
    game.Add<CustomPassFeature>();
    game.Add<DepthPassFeature>();
    game.Add<PlaneShadowDraw>().layerMask = 1;
    game.Add<VignettePassFeature>().settings.blit = &PassGame::MaterialOf("Lumo/Post/Lumo_Vignette");
    game.AddGrab();
    game.AddScreen();
    GrabPassFeature::ActiveRef(true, -1, 0, true, true, nullptr);
    ScreenFadeLogic::Fade(Color::Black, 0.0f, 1);

    // The first frames may allocate while buffers grow; the five after them may not.
    Run(3);
    CHECK(CountAllocations([] { Run(5); }) == 0);
}
