/*
 * Drives the UI canvas pass, the raycasts and the software painter on a temporary Stage and
 * compares the results with traces, pixels or a plain recomputation. Stage::Step() runs a frame,
 * which works off queued layouts and meshes; raycasts and painting are called directly, at times
 * without a step in between, so they must cope with changes made since the last pass. Listening
 * appends its calls to the shared trace, and Taken() returns that trace and empties it, so a test
 * that skips a Taken() finds the old entries in the next one. The random tests use fixed seeds, so
 * a failure can be repeated.
 */
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Random.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/events/UIRaycast.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/graphics/RectMask.h"
#include "engine/ui/graphics/ShapeMask.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/text/UIText.h"
#include "Stage.h"

#include <doctest/doctest.h>
#include <map>

using namespace engine;

namespace {
// Traces the layout and mesh calls that it receives.
class Listening : public UIImage, public ILayoutGroup {
    TYPE(Listening, UIImage)
public:
    // Prefix that tells several objects apart in the shared trace; left empty, the entries read
    // "inX " and so on.
    std::string mark;
    // Hooks that let a test queue more work in the middle of a pass. They are tested before the
    // call because calling an empty std::function throws.
    std::function<void()> onLayout, onMesh;

    void Say(const char* what) { trace += mark + what + ' '; }
    void CalculateLayoutInput(Axis axis) override { Say(axis == Axis::Horizontal ? "inX" : "inY"); }
    void SetLayoutHorizontal() override { Say("setX"); }
    // This is the last of the four layout calls on an object, so onLayout runs when its own layout
    // is done but before its children are arranged vertically.
    void SetLayoutVertical() override {
        Say("setY");
        if (onLayout) onLayout();
    }
    void OnPopulateMesh(MeshBuilder& mesh) override {
        Say("mesh");
        Base::OnPopulateMesh(mesh);
        if (onMesh) onMesh();
    }
    // Counts requests rather than builds: several requests can end in one mesh, and a mere colour
    // change in none.
    void SetVerticesDirty() override {
        Base::SetVerticesDirty();
        ++dirtied;
    }
    int dirtied = 0;
};
REGISTER(Listening)

class Refusing : public Component, public IRaycastFilter {
    TYPE(Refusing, Component)
public:
    bool isFaulty = false;
    // With isFaulty set it throws instead of answering, which lets a test see how a raycast treats
    // a filter that fails.
    bool IsRaycastLocationValid(const Vector2&, const Camera*) const override {
        if (isFaulty) throw std::runtime_error("no mask");
        return false;
    }
};
REGISTER(Refusing)

Graphic* HitAt(const Vector2& screen) {
    // The first hit is the front-most graphic; no hit at all gives null.
    std::vector<UIHit> hits;
    RaycastUI(screen, hits);
    return hits.empty() ? nullptr : hits[0].graphic;
}
// Does not step the stage, so it paints with the meshes of the last canvas pass and whatever state
// has changed since. The black background stands for "nothing drawn" in the tests below.
Image Painted() {
    Image painted(theScreen.width, theScreen.height, Color::Black);
    CanvasPainter().Paint(painted);
    return painted;
}
}

// b is a child of a. The whole horizontal axis is finished before the vertical one starts, so
// heights can depend on widths that are already final.
TEST_CASE("canvas pass: measures bottom-up, then arranges and builds meshes top-down") {
    Stage stage;
    Listening& a = stage.Add<Listening>({0, 0, 10, 10});
    a.mark = "a.";
    Listening& b = stage.Add<Listening>({0, 0, 10, 10}, &a.Owner());
    b.mark = "b.";
    Stage::Step();
    CHECK(Taken() == "b.inX a.inX a.setX b.setX b.inY a.inY a.setY b.setY a.mesh b.mesh ");
    // Nothing is queued any more, so a second frame must make no calls.
    Stage::Step();
    CHECK(Taken() == "");

    // b is marked first, but its parent a is a layout group too, so both requests end in one
    // layout that starts at a. Sizes stay the same, hence no mesh calls.
    b.SetLayoutDirty(); // only the outermost group is laid out, once
    a.SetLayoutDirty();
    Stage::Step();
    CHECK(Taken() == "b.inX a.inX a.setX b.setX b.inY a.inY a.setY b.setY ");

    // A layout queued during layout runs in the next frame. One queued while building a mesh is ignored, and a mesh
    // that keeps dirtying itself is built three times.
    a.onLayout = [&] {
        // The counter limits the repetition. It starts at 2 below, so the first run queues one
        // more layout, and the run in the next frame sees at least 3 and stops.
        if (a.dirtied++ < 3) a.SetLayoutDirty();
        b.SetColor({1, 0, 0, 1});
    };
    // Requests a layout, its own mesh and the mesh of its parent from inside a build. The expected
    // trace shows b built three times and then a once, still in the same frame.
    b.onMesh = [&] {
        a.SetLayoutDirty();
        b.SetVerticesDirty();
        a.SetVerticesDirty();
    };
    a.dirtied = 2;
    b.SetVerticesDirty();
    a.SetLayoutDirty();
    Stage::Step();
    CHECK(Taken() == "b.inX a.inX a.setX b.setX b.inY a.inY a.setY b.setY b.mesh b.mesh b.mesh a.mesh ");
    Stage::Step();
    // This is the layout queued by onLayout. b gets the red that it already has, so no mesh
    // follows.
    CHECK(Taken() == "b.inX a.inX a.setX b.setX b.inY a.inY a.setY b.setY ");
    Stage::Step();
    CHECK(Taken() == "");
}

TEST_CASE("canvas pass: a change of children lays out only an object that has a layout controller") {
    Stage stage;
    SceneObject& group = stage.Add<Listening>({0, 0, 10, 10}).Owner();
    SceneObject& first = stage.Add<UIImage>({0, 0, 10, 10}, &group).Owner();
    SceneObject& second = stage.Add<UIImage>({0, 0, 10, 10}, &group).Owner();
    SceneObject& cell = stage.Add<UIImage>({0, 0, 10, 10}, &first).Owner();
    Stage::Step();
    Taken();

    // The cell moves between two plain images. The group is merely their parent, and its own
    // children stay the same, so it is not laid out.
    cell.SetParent(&second, false);
    Stage::Step();
    CHECK(Taken() == "");

    // Now the order of the group's own children changes, which can move them, so its layout must
    // run.
    second.SetSiblingIndex(0);
    Stage::Step();
    CHECK(Taken() == "inX setX inY setY ");
}

TEST_CASE("graphics: a colour change only recolours the vertices of a plain image") {
    Stage stage;
    Listening& image = stage.Add<Listening>({0, 0, 10, 10});
    Stage::Step();
    Taken();
    const int dirtied = image.dirtied;
    // An alpha of 0.5 becomes 127.5 of 255 and is rounded up to the 128 expected below.
    image.SetColor({0, 1, 0, 0.5f});
    CHECK(image.dirtied == dirtied + 1); // overrides still see the change
    // The recolouring happens in this step, within the existing vertices: a rebuilt mesh would
    // show up in the trace.
    CHECK(CountAllocations(Stage::Step) == 0);
    CHECK(Taken() == "");
    for (const UIVertex& vertex : image.Mesh().Vertices()) CHECK(vertex.color == Color32(0, 255, 0, 128));

    image.SetColor(Color::Red);
    image.GetRect().SetSizeDelta({20, 20}); // a new size needs a new mesh
    Stage::Step();
    CHECK(Taken().find("mesh") != std::string::npos);
    // The side of 20 is centred on the pivot, so this corner moves from (5, 5) to (10, 10).
    CHECK(image.Mesh().Vertex(2).position == Vector3{10, 10, 0});
}

TEST_CASE("canvases: graphics are ordered by hierarchy, and canvases by sorting order") {
    Stage stage;
    UIImage& a = stage.Add<UIImage>({-50, -50, 100, 100});
    UIImage& b = stage.Add<UIImage>({-50, -50, 100, 100});
    UIImage& inB = stage.Add<UIImage>({-50, -50, 100, 100}, &b.Owner());
    // Depth counts through the hierarchy with parents before their children, and a higher depth is
    // drawn later, so it is in front.
    CHECK(a.Depth() == 0);
    CHECK(b.Depth() == 1);
    CHECK(inB.Depth() == 2);
    CHECK(HitAt({200, 150}) == &inB);
    // The order becomes b, inB, a. No step is needed: depths and hits follow the change at once.
    b.Owner().SetSiblingIndex(0);
    CHECK(HitAt({200, 150}) == &a);
    a.SetEnabled(false);
    // A graphic that is not drawn has depth -1, and the others close the gap.
    CHECK(a.Depth() == -1);
    CHECK(HitAt({200, 150}) == &inB);
    a.SetEnabled(true);
    // The order is now b, a, inB, which the hits further down rely on.
    inB.Owner().SetParent(&a.Owner());
    CHECK(b.Depth() == 0);
    CHECK(a.Depth() == 1);
    CHECK(inB.Depth() == 2);

    // Until it overrides sorting, a nested canvas draws as part of the root canvas, so inB stays
    // in front of b.
    Canvas& nested = b.Owner().Add<Canvas>(); // keeps its hierarchy position
    CHECK(HitAt({200, 150}) == &inB);
    nested.SetOverrideSorting(true);
    nested.sortingOrder = 1; // in front of the root canvas
    CHECK(HitAt({200, 150}) == &b);
    nested.sortingOrder = -1;
    CHECK(HitAt({200, 150}) == &inB);
    // This hides inB as well, since it is now a child of a, and leaves b on its canvas behind.
    a.Owner().SetActive(false);
    CHECK(HitAt({200, 150}) == &b);
    stage.canvas.SetEnabled(false); // hides its subtree
    CHECK(HitAt({200, 150}) == nullptr);
}

// Computes the expected draw list of each self-sorting canvas by walking the whole hierarchy.
static void ListPlainly(SceneObject& object, Canvas* sorting, std::map<Canvas*, std::vector<Graphic*>>& lists) {
    // Ends the branch here: nothing below an inactive object is drawn.
    if (!object.IsActiveInHierarchy()) return;
    // The canvas is handled before the graphic on the same object, so that graphic belongs to the
    // new canvas. A disabled canvas ends the branch, and a nested one without its own sorting
    // passes on the canvas from above.
    if (auto* canvas = object.Get<Canvas>()) {
        if (!canvas->IsActiveAndEnabled()) return;
        if (!sorting || canvas->OverridesSorting()) sorting = canvas;
    }
    auto* graphic = object.Get<Graphic>();
    // Without any canvas above it, a graphic is drawn nowhere and is left out.
    if (graphic && graphic->IsActiveAndEnabled() && sorting) lists[sorting].push_back(graphic);
    for (SceneObject* child : object.Children()) ListPlainly(*child, sorting, lists);
}

TEST_CASE("canvases: cached draw lists follow random changes to the hierarchy") {
    Random dice(9);
    Stage stage(60, 40);
    // The references turn null when their object is destroyed, including children that go down
    // with a parent. The root is spared by the cases below, so the list is never empty.
    std::vector<Ref<SceneObject>> objects{&stage.root};
    auto any = [&]() -> SceneObject& {
        std::erase(objects, nullptr);
        return *objects[static_cast<size_t>(dice.Range(0, static_cast<int>(objects.size())))];
    };
    std::vector<UIHit> hits;
    CanvasPainter painter;
    Image painted(60, 40);
    size_t compared = 0;
    for (int step = 0; step < 3000; ++step) {
        SceneObject &object = any(), &other = any();
        const bool isOn = dice.Range(0, 3) > 0;
        // The upper bound is exclusive, so the dice gives 0 to 11. The values 7 to 11 all reach
        // the default case and add a child, which keeps the hierarchy growing despite the
        // deletions.
        switch (dice.Range(0, 12)) {
        case 0:
            if (&object != &stage.root) DestroyNow(&object);
            break;
        case 1:
            // One time in five the object loses its parent and becomes a scene root, where no
            // canvas may be above it. The other object can also be the object itself or one of its
            // descendants.
            if (&object != &stage.root) object.SetParent(dice.Range(0, 5) ? &other : nullptr);
            break;
        case 2: object.SetSiblingIndex(dice.Range(0, 5)); break;
        case 3: object.SetActive(isOn); break;
        case 4:
            // The size check leaves the object's first component alone, here and in the next case.
            if (object.Components().size() > 1) object.Components().back()->SetEnabled(isOn);
            break;
        case 5:
            if (object.Components().size() > 1) DestroyNow(object.Components().back());
            break;
        case 6: object.GetOrAdd<Canvas>().SetOverrideSorting(isOn); break;
        default: {
            SceneObject& child = object.AddChild("child");
            objects.push_back(&child);
            const TypeInfo* types[] = {&UIImage::type, &UIImage::type, &UIText::type, &RectMask::type, &ShapeMask::type,
                &AlphaGroup::type, &Transform::type};
            child.Add(*types[dice.Range(0, 7)]);
        }
        }

        // The steps between are checked without a canvas pass, so the cached lists must notice
        // changes by themselves.
        if (step % 7 == 0) Stage::Step(); // destroyed objects are freed
        RaycastUI({30, 20}, hits);
        painter.Paint(painted);

        std::map<Canvas*, std::vector<Graphic*>> lists;
        for (SceneObject* root : Scenes::Active().Roots()) ListPlainly(*root, nullptr, lists);
        for (Canvas* canvas : Canvas::Sorted()) {
            std::vector<Graphic*> drawn;
            // A mask has a second entry that closes it after its children; counting that one too
            // would list its graphic twice.
            for (auto& item : canvas->Order().items)
                if (!item.isMaskEnd) drawn.push_back(item.graphic);
            if (drawn != lists[canvas]) FAIL("after step " << step);
            compared += drawn.size();
            lists.erase(canvas);
        }
        // An entry still here belongs to a canvas that Sorted() left out. ListPlainly makes
        // entries solely to add a graphic, so any remaining one fails.
        for (auto& [canvas, graphics] : lists) CHECK(graphics.empty());
    }
    // Guards against a run that compares mostly empty lists: this asks for about seven graphics a
    // step.
    CHECK(compared > 20000);
}

TEST_CASE("UI raycasts: respect the filters and alpha groups of ancestors") {
    Stage stage;
    SceneObject& panel = stage.root.AddChild("panel");
    UIImage& image = stage.Add<UIImage>({-50, -50, 100, 100}, &panel);
    AlphaGroup& outer = panel.Add<AlphaGroup>();
    outer.SetBlocksRaycasts(false);
    CHECK(!HitAt({200, 150}));
    AlphaGroup& inner = image.Owner().Add<AlphaGroup>();
    // A group adds to the groups above it by default, so the outer one still lets the ray through.
    CHECK(!HitAt({200, 150}));
    inner.SetIgnoreParentGroups(true);
    CHECK(HitAt({200, 150}) == &image);
    Refusing& filter = panel.Add<Refusing>(); // ignoring parent groups does not skip other filters
    CHECK(!HitAt({200, 150}));
    {
        log::Capture captured;
        filter.isFaulty = true;
        // A filter that throws counts as one that accepts, and the error goes to the log rather
        // than to the caller.
        CHECK(HitAt({200, 150}) == &image);
        CHECK(captured.Has("no mask"));
    }
    filter.SetEnabled(false);
    CHECK(HitAt({200, 150}) == &image);
    image.raycastTarget = false;
    CHECK(!HitAt({200, 150}));
    image.raycastTarget = true;

    outer.SetInteractable(false);
    // The inner group still ignores its parents, so the outer setting does not reach the image.
    CHECK(AlphaGroup::AllowInteraction(image.Owner()));
    inner.SetIgnoreParentGroups(false);
    CHECK(!AlphaGroup::AllowInteraction(image.Owner()));
}

// Each graphic has a unique colour, so the painted image shows which one is on top at each pixel.
TEST_CASE("UI raycasts: match the painted image") {
    Random dice(3);
    for (int round = 0; round < 20; ++round) {
        Stage stage(160, 120);
        std::vector<UIImage*> images;
        std::vector<SceneObject*> parents{&stage.root};
        const bool isTurned = round % 2;
        // Doubling gives even positions and sizes. Their halves are whole, so unrotated edges fall
        // between pixels and no pixel centre lies on one.
        auto whole = [&](int low, int high) { return static_cast<float>(dice.Range(low, high) * 2); };
        for (int i = 0; i < 40; ++i) {
            SceneObject* parent = parents[static_cast<size_t>(dice.Range(0, static_cast<int>(parents.size())))];
            const Rect place{whole(-40, 20), whole(-30, 15), whole(5, 40), whole(5, 30)};
            if (dice.Range(0, 4) == 0) {
                RectMask& mask = stage.Add<RectMask>(place, parent);
                mask.padding = {whole(0, 3), whole(0, 3), whole(0, 3), whole(0, 3)};
                parents.push_back(&mask.Owner());
            } else if (dice.Range(0, 10) == 0) {
                SceneObject& layer = parent->AddChild("layer");
                UIRect::Of(layer).SetSizeDelta({100, 100});
                Canvas& canvas = layer.Add<Canvas>();
                // The range gives 0 or 1, so about half of the layers sort by themselves, with
                // orders from -1 to 1 and therefore many ties.
                canvas.SetOverrideSorting(dice.Range(0, 2));
                canvas.sortingOrder = dice.Range(-1, 2);
                parents.push_back(&layer);
            } else {
                UIImage& image = stage.Add<UIImage>(place, parent);
                images.push_back(&image);
                // Red holds the index plus one, which leaves 0 for the background; 40 objects fit
                // easily into the byte.
                image.SetColor(Color32(static_cast<uint8_t>(images.size()), 0, 0));
                // Turned images get no children, so masks and layers stay upright and rotated
                // edges come from the images alone.
                if (isTurned) image.GetRect().SetLocalEulerAngles({0, 0, dice.Range(0.0f, 360.0f)});
                else parents.push_back(&image.Owner());
            }
        }

        Stage::Step();
        const Image painted = Painted();
        int compared = 0;
        // The outermost pixels are skipped because the neighbour check below reads one pixel
        // further in each direction.
        for (int y = 1; y < painted.height - 1; ++y)
            for (int x = 1; x < painted.width - 1; ++x) {
                const int id = painted(x, y).r;
                bool isInside = true; // pixels next to a rotated edge are ambiguous
                // The index covers a 3 by 3 block: 0 is the offset (-1, -1), 4 the pixel itself
                // and 8 is (1, 1).
                for (int i = 0; i < 9 && isTurned; ++i) isInside &= painted(x + i / 3 - 1, y + i % 3 - 1).r == id;
                if (!isInside) continue;
                Graphic* expected = id ? images[static_cast<size_t>(id - 1)] : nullptr;
                // Adding 0.5 aims at the centre of the pixel, the point that its colour stands
                // for.
                if (HitAt({x + 0.5f, y + 0.5f}) != expected) FAIL("at " << x << ", " << y << " of round " << round);
                ++compared;
            }
        CHECK(compared > 5000);
    }
}

TEST_CASE("canvas painter: applies nested shape masks and alpha groups") {
    Stage stage(100, 100);
    UIImage& shape = stage.Add<UIImage>({-40, -40, 80, 80});
    shape.SetColor({0, 0, 1, 1});
    // The children turn with the shape, so the whole picture is measured along the two diagonals
    // below.
    shape.GetRect().SetLocalEulerAngles({0, 0, 45});
    ShapeMask& mask = shape.Owner().Add<ShapeMask>();
    UIImage& inside = stage.Add<UIImage>({-50, -20, 100, 40}, &shape.Owner());
    inside.SetColor({1, 0, 0, 1});
    UIImage& narrow = stage.Add<UIImage>({-10, -10, 20, 20}, &inside.Owner());
    // The mask clips its children to 20 by 20 without drawing its own image.
    narrow.Owner().Add<ShapeMask>().showMaskGraphic = false;
    UIImage& innermost = stage.Add<UIImage>({-50, -50, 100, 100}, &narrow.Owner());
    innermost.SetColor({0, 1, 0, 1});
    UIImage& after = stage.Add<UIImage>({-50, -50, 10, 10}); // outside all masks
    after.SetColor({1, 1, 1, 1});

    Stage::Step();
    Image painted = Painted();
    auto distance = [](int x, int y, float degrees) { // from the centre, along an axis at that angle
        // Pixel centres are half a pixel further than their index, so the middle of 100 pixels is
        // at index 49.5.
        const float a = degrees * ToRadians;
        return std::abs((x - 49.5f) * std::cos(a) + (y - 49.5f) * std::sin(a));
    };
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x) {
            const float along = distance(x, y, 45), across = distance(x, y, 135);
            // Pixels within one of an edge at 10, 20 or 40 may be drawn either way and are
            // skipped.
            if (std::abs(along - 40) < 1 || std::abs(across - 40) < 1 || std::abs(across - 20) < 1 ||
                std::abs(std::max(along, across) - 10) < 1)
                continue;
            // From the inside out: the innermost image up to 10, the band up to 20 across, the
            // shape up to 40, and beyond that the white corner or the background.
            const Color32 expected = std::max(along, across) < 10 ? Color::Green
                : std::max(along, across) > 40                    ? x < 10 && y < 10 ? Color::White : Color::Black
                : across < 20                                     ? Color::Red
                                                                  : Color::Blue;
            if (painted(x, y) != expected) FAIL("at " << x << ", " << y);
        }

    mask.showMaskGraphic = false;
    AlphaGroup &outer = stage.root.Add<AlphaGroup>(), &group = inside.Owner().Add<AlphaGroup>();
    outer.alpha = 0.5f;
    group.alpha = 0.5f;
    // The tint applies to this image and not to its children: red gets 0.5 * 0.5 * 0.8 = 0.2, the
    // green image inside it 0.5 * 0.5 = 0.25.
    inside.tint = {1, 1, 1, 0.8f};
    Stage::Step();
    painted = Painted();
    // About 32 from the centre across the band, this pixel was blue before. The mask still clips,
    // but its own image is gone.
    CHECK(painted(50, 5) == Color32(Color::Black));
    CHECK(painted(36, 36).r == doctest::Approx(255 * 0.2).epsilon(0.03));
    CHECK(painted(50, 50).g == doctest::Approx(255 * 0.25).epsilon(0.03));
    group.SetIgnoreParentGroups(true);
    // No step comes before this: the painter reads group alphas when it paints.
    CHECK(Painted()(50, 50).g == doctest::Approx(255 * 0.5).epsilon(0.03));
}

TEST_CASE("canvas painter: blends what a camera has drawn, light without alpha included") {
    Stage stage(2, 1);
    RenderTexture& portrait = RenderTexture::Make("portrait", 2, 1);
    portrait.image(0, 0) = {100, 50, 0, 0}; // light on a clear background
    portrait.image(1, 0) = {64, 0, 0, 128}; // half covered
    UIRawImage& image = stage.Add<UIRawImage>({-1, -0.5f, 2, 1});
    image.SetTexture(&portrait);
    Stage::Step();

    Image painted(2, 1, Color32(100, 100, 100));
    CanvasPainter().Paint(painted);
    // The texture's colour is added to what remains of the background. Alpha 0 keeps all of it:
    // 100 + 100 and 50 + 100.
    CHECK(painted(0, 0) == Color32(200, 150, 100));
    // Alpha 128 keeps about half of the background: 64 + 50 = 114, and 50 where the texture has no
    // light.
    CHECK(painted(1, 0) == Color32(114, 50, 50));

    image.tint.a = 0.5f;
    painted(0, 0) = {100, 100, 100};
    CanvasPainter().Paint(painted);
    // The tint scales the light as well as the alpha: 50 + 100 and 25 + 100.
    CHECK(painted(0, 0) == Color32(150, 125, 100));
    DestroyNow(&portrait);
}

TEST_CASE("canvas painter: pages that change places after the canvas pass leave no empty picture") {
    Stage stage(1, 1);
    UIImage &first = stage.Add<UIImage>({-0.5f, -0.5f, 1, 1}), &second = stage.Add<UIImage>({-0.5f, -0.5f, 1, 1});
    first.SetColor(Color::Red);
    // Both meshes are built here while both images are active.
    Stage::Step();
    second.Owner().SetActive(false);
    Stage::Step();

    first.Owner().SetActive(false);
    second.Owner().SetActive(true);
    // No step follows the swap, so the second image must appear with the mesh from its earlier
    // time on screen.
    CHECK(Painted()(0, 0) == Color32(Color::White));
}

TEST_CASE("canvas pass: a frame without changes allocates nothing") {
    Stage stage;
    for (int i = 0; i < 50; ++i) {
        stage.Add<UIImage>({static_cast<float>(i), 0, 50, 50});
        stage.Add<UIText>({static_cast<float>(i), 0, 50, 50}).SetText("text " + std::to_string(i));
    }
    Stage::Step();
    std::vector<UIHit> hits;
    // This first raycast lets the vector grow; the measured one then reuses its capacity.
    RaycastUI({240, 170}, hits);
    CHECK(hits.size() > 10);
    CHECK(CountAllocations([&] {
        Stage::Step();
        RaycastUI({240, 171}, hits);
    }) == 0);
}
