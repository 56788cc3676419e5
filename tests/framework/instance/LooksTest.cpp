/*
 * Checks how an instance changes the look of its renderers and gives the authored look back. Tints
 * and shader variants go into the instance's own material copies, while a look set by
 * LerpToMaterial or SetMaterial lies over them, blends as the engine steps and later uncovers what
 * is beneath. The last test covers MaterailBlockUtil, which writes to property blocks, materials
 * or shader globals directly. The crates from Stage share their authored materials, {0.5, 0.25, 0}
 * in slot 0 and mid grey in slot 1, so a second crate shows whether a change leaks.
 */
#include "Allocations.h"
#include "framework/instance/AShadersTabs.h"
#include "framework/instance/MaterailBlockUtil.h"
#include "Stage.h"

namespace morvane {

// The caller is responsible for the material: it either destroys it or passes it to an instance
// with the flag that has it destroyed when the look ends.
static Material& Tint(const Color& color) {
    Material& material = Material::Make("tint");
    material.Set("_Color", color);
    return material;
}

TEST_CASE("materials: the first change copies all of them once and keeps empty slots") {
    Stage stage;
    AInstanceAble &crate = *stage.Spawn(), &other = *stage.Spawn();
    Renderer& renderer = Stage::RendererOf(crate);
    const Renderer::Materials shared = renderer.SharedMaterials();
    // The empty slot in the middle shifts shared[1] to slot 2. Dropping the gap while copying
    // would move the tint to the wrong material.
    renderer.SetSharedMaterials({shared[0], nullptr, shared[1]});
    crate.SetColor("_Color", Color::Red, false, true, 2);
    const Renderer::Materials own = renderer.SharedMaterials();
    REQUIRE(own.size() == 3);
    CHECK(!own[1]);
    // Slot 0 is copied too although just slot 2 is tinted, and the copy keeps the authored colour.
    CHECK(own[0] != shared[0]);
    CHECK(own[0]->Get<Color>("_Color") == shared[0]->Get<Color>("_Color"));
    CHECK(own[2]->Get<Color>("_Color") == Color::Red);
    crate.SetColor("_Color", Color::Blue);
    // The second change writes into the existing copies, so the material list stays the same.
    // Without an index it reaches every filled slot.
    CHECK(renderer.SharedMaterials() == own);
    CHECK(own[0]->Get<Color>("_Color") == Color::Blue);
    CHECK(Stage::ColorOf(other) == Color{0.5f, 0.25f, 0, 1});

    CHECK(crate.GetColor("_Color") == Color::Blue);
    // A lookup that finds nothing falls back to white for colours and 0 for floats.
    CHECK(crate.GetColor("_Color", 1) == Color::White); // there is one mesh
    CHECK(crate.GetColor("") == Color::White);
    CHECK(crate.GetFloat("_Wet") == 0);
    // The copies belong to the instance and must be destroyed with it, or each tinted crate would
    // leave materials behind.
    const Ref<Material> copy = own[0];
    DestroyNow(&crate.Owner());
    CHECK(!copy);
}

TEST_CASE("materials: are captured at the first change even on a reused instance") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    crate.Destroy();
    REQUIRE(stage.Spawn() == &crate);

    Renderer& renderer = Stage::RendererOf(crate);
    const Renderer::Materials shared = renderer.SharedMaterials();
    // The list now has three entries instead of two. A capture made when the crate was first
    // spawned would miss the third slot, which has to turn red here.
    renderer.SetSharedMaterials({shared[1], shared[0], shared[0]});
    crate.SetColor("_Color", Color::Red);
    REQUIRE(renderer.SharedMaterials().size() == 3);
    CHECK(Stage::ColorOf(crate, 2) == Color::Red);
}

TEST_CASE("materials: blend to a target and back") {
    // The red channel is 0.5 in the original and 1 in the target. Each sample is {seconds since the start, red}.
    const struct {
        // Seconds of blending, and seconds until the look goes by itself, with 0 for no limit. The
        // second is counted from the start, blend included: with duration 1 and keep 2 the look
        // still shows at 2 and is gone at 2.25.
        float duration, keep;
        double fadeout; // -1: never
        std::vector<std::pair<double, float>> reds;
    } cases[] = {
        {1, 0, -1, {{0, 0.5f}, {0.25, 0.625f}, {0.75, 0.875f}, {1, 1}, {9, 1}}},
        {1, 0, 2, {{1.5, 1}, {2, 1}, {2.25, 0.875f}, {3, 0.5f}, {9, 0.5f}}},
        {1, 2, -1, {{1, 1}, {1.75, 1}, {2, 1}, {2.25, 0.5f}, {9, 0.5f}}}, // reverts without blending
        {0, 0, 1, {{0, 1}, {0.75, 1}, {1, 0.5f}, {9, 0.5f}}},             // no blend time
    };
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    Material& red = Tint(Color::Red);
    for (auto& test : cases) {
        CAPTURE(&test - cases);
        double time = 0;
        crate.LerpToMaterial(&red, test.duration, 0, test.keep);
        for (auto& [at, expected] : test.reds) {
            // CAPTURE puts its argument in a lambda, and C++17 lambdas cannot capture a structured
            // binding, hence the copy.
            const double until = at;
            CAPTURE(until);
            for (; time < until; time += 0.25) {
                Engine::Step(0.25);
                // Comparing doubles with == works because the times are multiples of 0.25, which
                // binary floating point holds exactly. Other step sizes could miss the moment.
                if (time + 0.25 == test.fadeout) crate.FadeoutMaterial();
            }
            CHECK(Stage::ColorOf(crate).r == doctest::Approx(expected));
            // The look was put on slot 0, so slot 1 keeps its grey throughout.
            CHECK(Stage::ColorOf(crate, 1).r == 0.5f);
        }
        crate.ClearMaterialBlock();
        CHECK(Stage::ColorOf(crate) == Color{0.5f, 0.25f, 0, 1});
    }

    // A new target starts from the current state, and an auto-destroy target is destroyed when its blend ends.
    crate.LerpToMaterial(&red, 1);
    Engine::Step(0.5);
    Material& blue = Tint(Color::Blue);
    const Ref<Material> alive = &blue;
    // Index -1 covers all slots, and true hands the material over for destruction. SetMaterial has
    // no blend time, so blue shows without a step.
    crate.SetMaterial(&blue, -1, true);
    CHECK(Stage::ColorOf(crate) == Color::Blue);
    CHECK(Stage::ColorOf(crate, 1) == Color::Blue);
    Engine::Step(1);
    CHECK(alive);
    crate.FadeoutMaterial();
    // The authored colour returns, not the half-blended red that blue replaced. It does so at
    // once, as there was no blend time; the blue material is gone after the next step.
    CHECK(Stage::ColorOf(crate) == Color{0.5f, 0.25f, 0, 1});
    Engine::Step(1);
    CHECK(!alive);

    crate.LerpToMaterial(&red, 100);
    // The first step is left out of the count, so one-time allocations do not matter. The blend of
    // 100 seconds is still running in the second one, which must not allocate.
    Engine::Step(0.1);
    CHECK(CountAllocations([] { Engine::Step(0.1); }) == 0);
    DestroyNow(&red);
}

TEST_CASE("materials: a look gives back what lies beneath it, whatever has happened meanwhile") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    const Color authored{0.5f, 0.25f, 0, 1};
    Material &ice = Tint(Color::Blue), &moss = Tint(Color::Green);
    const struct {
        const char* what;
        // Runs while the ice look is on. "covered" is the colour shown once blending is over,
        // "after" the one that returns when the look is taken off.
        std::function<void()> meanwhile;
        Color covered, after;
    } cases[] = {
        {"nothing", [] {}, Color::Blue, authored},
        {"the same look again", [&] { crate.LerpToMaterial(&ice, 0.2f); }, Color::Blue, authored},
        {"another look", [&] { crate.LerpToMaterial(&moss, 0.2f); }, Color::Green, authored},
        {"another colour", [&] { crate.SetColor("_Color", Color::Red); }, Color::Blue, Color::Red},
    };
    for (auto& test : cases) {
        CAPTURE(test.what);
        for (double wait : {0.0, 0.1, 5.0}) { // before, in and after the blend
            CAPTURE(wait);
            crate.LerpToMaterial(&ice, 0.2f);
            Engine::Step(wait);
            test.meanwhile();
            // GetColor reads the state beneath the look, not the colour on screen, so it gives the
            // final value even in mid-blend.
            const Color beneath = crate.GetColor("_Color");
            CHECK(beneath == test.after);
            // Four steps make 0.4 seconds, twice the blend time, so the colour has settled.
            for (int i = 0; i < 4; ++i) Engine::Step(0.1);
            CHECK(Stage::ColorOf(crate) == test.covered);

            crate.FadeoutMaterial();
            for (int i = 0; i < 4; ++i) Engine::Step(0.1);
            CHECK(Stage::ColorOf(crate) == test.after);
            // This also drops the tint beneath, so the next round starts from the authored colour.
            crate.ClearMaterialBlock();
            CHECK(Stage::ColorOf(crate) == authored);
        }
    }

    // Taking a look off in the middle of its blend starts from what shows.
    crate.LerpToMaterial(&ice, 1);
    Engine::Step(0.25);
    // Blue has risen from 0 to about 0.25 here. A fadeout that began at the full look would show
    // about 0.75 a quarter of a second later, which the comparison below rules out.
    const float blue = Stage::ColorOf(crate).b;
    crate.FadeoutMaterial();
    Engine::Step(0.25);
    CHECK(Stage::ColorOf(crate).b < blue);
    crate.ClearMaterialBlock();
    DestroyNow(&ice);
    DestroyNow(&moss);
}

TEST_CASE("materials: a look that is destroyed afterwards lasts as long as any slot shows it") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    const Ref<Material> ice = &Tint(Color::Blue), unused = &Tint(Color::Red);
    crate.LerpToMaterial(ice.Get(), 0.1f, 0, 0.5f, {}, true);
    crate.LerpToMaterial(ice.Get(), 0.1f, 1, 2, {}, true);
    // The instance takes responsibility for the material even when no slot can show it; otherwise
    // it would leak.
    crate.LerpToMaterial(unused.Get(), 0.1f, 7, 1, {}, true); // there is no such slot
    for (int i = 0; i < 10; ++i) Engine::Step(0.1);
    CHECK(!unused);
    // After 1 second slot 0 has passed its 0.5 and reverted, while slot 1 keeps the same material
    // for 2 seconds. Destroying it at the first revert would break slot 1.
    CHECK(Stage::ColorOf(crate) == Color{0.5f, 0.25f, 0, 1});
    CHECK(Stage::ColorOf(crate, 1) == Color::Blue);

    // These steps bring the total to 2.5 seconds, past the end of the last use.
    for (int i = 0; i < 15; ++i) Engine::Step(0.1);
    CHECK(!ice);
    CHECK(Stage::ColorOf(crate, 1) == Color{0.5f, 0.5f, 0.5f, 1});
}

TEST_CASE("materials: after a look, a slot reads global values again, also with another shader") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    auto* table = Create<AShadersTabs>();
    // The three fog values tell the sources apart: 0.25 is the shader's default, 0.5 the global
    // value and 1 the one set on the mist material.
    table->tabs = {{"Standard", {{"glass", &Shader::Make("Glass", {{"_Fog", 0.25f}}), {}}}}};
    table->OnEnable();
    theShaderGlobals.properties.Set("_Fog", 0.5f);

    Material &ice = Tint(Color::Blue), &mist = Tint(Color::White);
    mist.Set("_Fog", 1.0f);
    auto fogUnder = [&](Material& look) {
        crate.SetMaterial(&look);
        Engine::Step(0.1);
        return Stage::RendererOf(crate).SharedMaterial()->Get<float>("_Fog");
    };
    auto fogAfter = [&] {
        crate.FadeoutMaterial();
        Engine::Step(0.1);
        return Stage::RendererOf(crate).SharedMaterial()->Get<float>("_Fog");
    };
    // A look is put on and taken off under the first shader, so that anything it left in the slot
    // would show up after the shader is replaced.
    fogUnder(ice);
    fogAfter();
    crate.ReplaceShader("glass");
    CHECK(fogUnder(ice) == 0.5f);
    CHECK(fogAfter() == 0.5f);
    CHECK(fogUnder(mist) == 1);
    // The look's own 1 has to be removed from the slot, not overwritten with some number, for the
    // global 0.5 to be read again.
    CHECK(fogAfter() == 0.5f);

    // Globals and the shader table are static state and would affect later tests.
    theShaderGlobals.properties.Clear();
    DestroyNow(table);
    DestroyNow(&ice);
    DestroyNow(&mist);
}

TEST_CASE("materials: tints reach those that a component has put in place later") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    Renderer& renderer = Stage::RendererOf(crate);
    crate.SetColor("_Color", Color::Red);
    const Ref<Material> copy = renderer.SharedMaterial();

    Material& baked = Tint(Color::White);
    // Stands for another component that swaps slot 0 while slot 1 keeps the instance's copy. The
    // next tint has to notice this, copy the new material and destroy the outdated copy, leaving
    // "baked" itself white.
    renderer.SetSharedMaterials({&baked, renderer.SharedMaterials()[1]});
    crate.SetColor("_Color", Color::Blue);
    CHECK(!copy);
    CHECK(Stage::ColorOf(crate) == Color::Blue);
    CHECK(Stage::ColorOf(crate, 1) == Color::Blue);
    CHECK(baked.Get<Color>("_Color") == Color::White);

    crate.SetMaterial(&baked, 0); // another component replaces the material beneath this look, too
    renderer.SetSharedMaterials({&baked, renderer.SharedMaterials()[1]});
    CHECK(crate.GetColor("_Color") == Color::White);

    crate.Destroy();
    REQUIRE(stage.Spawn() == &crate);
    // Recycling drops the tint but not the foreign replacement: slot 0 returns to the baked white
    // and slot 1 to its authored grey.
    CHECK(Stage::ColorOf(crate) == Color::White);
    CHECK(Stage::ColorOf(crate, 1) == Color{0.5f, 0.5f, 0.5f, 1});
    DestroyNow(&baked);
}

TEST_CASE("materials: a model does not tint what only hangs on it") {
    Stage stage;
    AInstanceAble &hero = *stage.Spawn(), &spark = *stage.Spawn();
    const Color authored = Stage::ColorOf(spark);
    // The spark is now a child in the hierarchy but still an instance of its own. The hero's tint
    // must stop there, and recycling the hero must not reset the spark's red.
    spark.SetParent(hero.GetTransorm());
    hero.SetColor("_Color", Color::Blue);
    CHECK(Stage::ColorOf(spark) == authored);
    spark.SetColor("_Color", Color::Red);
    hero.Destroy();
    CHECK(Stage::ColorOf(spark) == Color::Red);
}

TEST_CASE("materials: ReplaceShader applies a variant's shader and keywords") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    Material* wood = Stage::RendererOf(crate).SharedMaterial();
    crate.ReplaceShader("frozen");
    CHECK(Stage::RendererOf(crate).SharedMaterial() == wood); // there is no table

    Shader& ice = Shader::Make("Ice");
    auto* table = Create<AShadersTabs>();
    // A variant may name a shader, keywords or both. "wet" has no shader, so the slot keeps its
    // current one and gains the keyword; "none" has neither and counts as not found, as does a tab
    // without a name.
    table->tabs = {{"Standard", {{"frozen", &ice, {"COLD", ""}}, {"wet", nullptr, {"WET"}}, {"none", nullptr, {}}}},
        {"", {{"frozen", &ice, {}}}}};
    table->OnEnable();
    CHECK(!AShadersTabs::FindShader("Standard", "none"));
    CHECK(!AShadersTabs::FindShader("", "frozen"));
    crate.ReplaceShader("wet", 1);
    crate.ReplaceShader("frozen", 0);
    // Held by reference, so after ClearMaterialBlock it shows the restored list.
    const auto& materials = Stage::RendererOf(crate).SharedMaterials();
    CHECK(materials[0]->shader.Get() == &ice);
    CHECK(materials[0]->keywords.Has("COLD"));
    CHECK(materials[1]->shader.Get() == &Shader::Standard());
    CHECK(materials[1]->keywords.Has("WET"));
    crate.ClearMaterialBlock();
    CHECK(materials[0].Get() == wood);
    CHECK(!materials[1]->keywords.Has("WET"));
    DestroyNow(table);
    CHECK(!AShadersTabs::IsValid());
}

TEST_CASE("materials: setters write to blocks or shared or own materials or globals") {
    using Util = MaterailBlockUtil;
    Stage stage;
    Renderer &renderer = Stage::RendererOf(*stage.Spawn()), &twin = Stage::RendererOf(*stage.Spawn());
    // The flags choose between a property block and a material, then between the shared material
    // and an own copy. Index -1 addresses the whole renderer and 0 or more a single slot, each
    // with a separate block.
    Util::SetRenderFloat(&renderer, "_A", 1, true, true, -1);
    Util::SetRenderFloat(&renderer, "_A", 2, true, true, 1);
    CHECK(renderer.PropertyBlock() == PropertySet{{"_A", 1.0f}});
    CHECK(renderer.PropertyBlock(0).IsEmpty());
    CHECK(renderer.PropertyBlock(1) == PropertySet{{"_A", 2.0f}});
    // Overwriting a value that the block already holds must not allocate.
    CHECK(CountAllocations([&] { Util::SetRenderFloat(&renderer, "_A", 3, true, true, 1); }) == 0);
    Util::ClearBlock(&renderer);
    CHECK(renderer.PropertyBlock(1).IsEmpty());
    // ClearBlock empties the slot's block but leaves the renderer-wide one in place.
    CHECK(!renderer.PropertyBlock().IsEmpty());

    Util::SetRenderVector(&renderer, "_B", {1, 2, 3, 4}, false, true, 1);
    // Without a block the value goes to the shared material, so the twin sees it too, in slot 1
    // alone.
    CHECK(twin.SharedMaterials()[1]->Get<Vector4>("_B") == Vector4{1, 2, 3, 4});
    CHECK(twin.SharedMaterials()[0]->Get<Vector4>("_B") == Vector4());
    Util::SetTextureScale(&renderer, "_MainTex", {2, 3, 4, 5}, true, false, -1); // ignores bBlock
    // Just x and y are taken as the scale; the offset in z and w stays 0. The write goes to an own
    // copy, so the twin keeps {1, 1, 0, 0}.
    CHECK(renderer.SharedMaterial()->Get<Vector4>("_MainTex_ST") == Vector4{2, 3, 0, 0});
    CHECK(twin.SharedMaterial()->Get<Vector4>("_MainTex_ST") == Vector4{1, 1, 0, 0});

    SceneObject& object = renderer.Owner();
    Util::SetGoVector(&object, "_C", {7, 0, 0, 0}, true, true, -1);
    CHECK(Util::GetGoVector(&object, "_C").x == 7);
    CHECK(Util::GetTransformVector(&object.GetTransform(), "_C").x == 7);
    SceneObject& bent = Scenes::Active().Add("bent");
    Util::SetRenderVector(&bent.Add<SkinnedMeshRenderer>(), "_C", {7, 0, 0, 0}, true, true, -1);
    // The getter does not report a value set on a skinned renderer and returns zeros.
    CHECK(Util::GetGoVector(&bent, "_C") == Vector4());

    PropertySet mine;
    // While a block is bound, block writes land in it. It is a local here, so it has to be unbound
    // before it goes out of scope.
    Util::BindBlock(&mine);
    Util::SetRenderInt(&renderer, "_D", 5, true, true, 0);
    Util::UnBindBlock();
    CHECK(mine.Get<int>("_D") == 5);

    Util::SetGlobalFloat("_Rain", 0.5f);
    Util::SetGlobalVectorArray("_Waves", Util::Vectors(3));
    CHECK(theShaderGlobals.properties.Get<float>("_Rain") == 0.5f);
    CHECK(theShaderGlobals.properties.Get<Util::Vectors>("_Waves").size() == 3);
    Util::SetFloat(twin.SharedMaterial(), "_Unknown", 5); // its shader has no such property
    CHECK(!twin.SharedMaterial()->properties.Find("_Unknown"));
    Util::SetColor(twin.SharedMaterial(), "_Color", Color::Green);
    CHECK(twin.SharedMaterial()->Get<Color>("_Color") == Color::Green);

    CHECK(Util::BuildPropertyID("") == 0);
    CHECK(Util::BuildPropertyID("_A") == Util::BuildPropertyID("_A"));
    // A null renderer, an empty name and a slot beyond the last one, with and without a block,
    // have to be tolerated; nothing is checked except that the calls return.
    Util::SetRenderFloat(static_cast<Renderer*>(nullptr), "_A", 1, true, true, -1);
    Util::SetRenderFloat(&renderer, "", 1, true, true, -1);
    Util::SetRenderFloat(&renderer, "_A", 1, true, true, 9);
    Util::SetRenderFloat(&renderer, "_A", 1, false, true, 9);
}

}
