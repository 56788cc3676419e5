/*
 * Checks the geometry, hit testing and timing of image widgets and idle animations against values
 * worked out by hand. The tests place widgets on a Stage, set their public fields, and advance
 * time in one of two ways: ForceUpdate drives a single widget by a chosen number of seconds, while
 * Stage::Step and Engine::Step run whole frames. Results are then read from the mesh, colour,
 * texture or transform. Most expected numbers depend on the steps before them, so the order of
 * calls within a case matters.
 */
#include "engine/base/Log.h"
#include "engine/ui/Stage.h"
#include "Keep.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/image/CurveFrameImage.h"
#include "ui/widgets/image/EmptyImage.h"
#include "ui/widgets/image/ImageLine.h"
#include "ui/widgets/image/InvSlicedImage.h"
#include "ui/widgets/image/SequenceImages.h"
#include "ui/widgets/motion/LoopAnimations.h"

#include <cmath>
#include <doctest/doctest.h>
#include <random>

using namespace morvane;
using doctest::Approx;

// Makes a new texture on each call, so sprites of different sizes can be told apart by texture
// width, as the frame sequence test does.
static Sprite& SquareSprite(int size, float border = 0) {
    Texture2D& texture = Keep(Texture2D::Make("square", Image(size, size)));
    return Keep(Sprite::Make("square", texture, {border, border, border, border}));
}

TEST_CASE("inverted slices: the centre keeps its size wherever it stands, at any pixels per unit") {
    struct Case {
        float center, pixelsPerUnit, left, right;
    };
    Stage stage;
    auto& image = stage.Add<InvSlicedImage>({-50, -15, 100, 30});
    image.SetImageType(ImageType::Sliced);

    // The sprite is 30 pixels wide with borders of 10, so its centre is 10 pixels: 10 units at 100
    // pixels per unit and 5 at 200. In a rect from -50 to 50, a centre of 0.5 gives -5 to 5, 0
    // gives -50 to -40, and 1 gives 45 to 50.
    for (const Case& test : {Case{0.5f, 100, -5, 5}, {0, 100, -50, -40}, {1, 200, 45, 50}}) {
        Sprite& sprite = SquareSprite(30, 10);
        sprite.pixelsPerUnit = test.pixelsPerUnit;
        image.horizontalCenter = test.center;
        image.SetSprite(&sprite);
        Stage::Step();

        // Nine slices of four vertices. Slice 4 is the centre, and slice 8 ends at the corner of
        // the rect, so the outer slices fill whatever the centre leaves.
        REQUIRE(image.Mesh().VertexCount() == 36);
        CHECK(image.Mesh().Vertex(4 * 4).position.x == Approx(test.left));
        CHECK(image.Mesh().Vertex(4 * 4 + 2).position.x == Approx(test.right));
        CHECK(image.Mesh().Vertex(4 * 4).uv0.x == Approx(1 / 3.0));
        CHECK(image.Mesh().Vertex(8 * 4 + 2).position == Vector3{50, 15, 0});
    }

    // Without borders there is nothing to slice, and one quad remains.
    image.SetSprite(&SquareSprite(30));
    Stage::Step();
    CHECK(image.Mesh().VertexCount() == 4);
}

TEST_CASE("line image: draws each pair of distinct points, with the sprite repeated") {
    Stage stage;
    auto& line = stage.Add<ImageLine>({0, 0, 100, 100});
    line.SetSprite(&SquareSprite(20));
    line.width(10);
    // Only the first pair is drawn. The second pair is one point twice, the fifth point has no
    // partner, and the z of 9 is dropped.
    line.SetPositions({{0, 0, 9}, {60, 80, 0}, {7, 7, 0}, {7, 7, 0}, {1, 1, 0}});
    log::Capture log;
    line.SetPosition(5, {});
    CHECK(log.Has("no point 5"));
    Stage::Step();

    REQUIRE(line.Mesh().VertexCount() == 4);
    // The line runs 100 units along (0.6, 0.8). Half its width of 10, taken at right angles, is
    // (4, -3), so the corners are (0, 0) + (4, -3) and (60, 80) - (4, -3).
    CHECK(Length(line.Mesh().Vertex(0).position - Vector3{4, -3, 0}) < 0.001f);
    CHECK(Length(line.Mesh().Vertex(2).position - Vector3{56, 83, 0}) < 0.001f);
    // A length of 100 over a sprite of 20 repeats it 5 times.
    CHECK(line.Mesh().Vertex(2).uv0.x == Approx(5));
}

TEST_CASE("hit area: takes the points that its outline winds around an odd number of times") {
    Stage stage;
    auto& area = stage.Add<EmptyImage>({-100, -100, 200, 200});
    auto& polygon = area.Owner().Add<PolygonCollider2D>();
    area.polygonCollider2D = &polygon;
    // A fixed seed gives the same polygons on each run with the same library.
    std::mt19937 random(2);
    std::uniform_real_distribution<float> anywhere(-99, 99);
    Stage::Step();

    std::vector<UIHit> hits;
    for (int round = 0; round < 300; ++round) {
        polygon.points.resize(3 + round % 6);
        for (Vector2& corner : polygon.points) corner = {anywhere(random), anywhere(random)};
        const Vector2 point{anywhere(random) / 2, anywhere(random) / 2};

        // The signed angles under which the point sees each edge add up to 2 pi times the winding
        // number. The centre of a five-pointed star drawn in one stroke is wound twice, which is
        // even, so it must not be hit.
        double angle = 0;
        for (size_t i = 0; i < polygon.points.size(); ++i) {
            const Vector2 a = polygon.points[i] - point, b = polygon.points[(i + 1) % polygon.points.size()] - point;
            angle += std::atan2(a.x * b.y - a.y * b.x, Dot(a, b));
        }
        // The polygon is measured from the middle of the screen, the raycast from its corner.
        RaycastUI(point + theScreen.Size() / 2, hits);
        REQUIRE(std::ssize(hits) == std::abs(std::lround(angle / (2 * Pi))) % 2);
    }
}

TEST_CASE("frame sequence: advances one frame at most, and loops or stops at either end") {
    Stage stage;
    auto& image = stage.Add<SequenceImage>({});
    image.vFrames = {&SquareSprite(1), &SquareSprite(2), &SquareSprite(3)};
    image.Fps = 10;
    const auto widths = [&](int steps, float seconds) {
        std::string seen;
        while (steps-- > 0) {
            image.ForceUpdate(seconds);
            seen += std::to_string(image.MainTexture()->Width());
        }
        return seen;
    };

    image.Rewind();
    // At 10 frames per second a step of 0.25 is worth 2.5 frames but moves one, and 3 is followed
    // by 1.
    CHECK(widths(4, 0.25f) == "2312");
    // The surplus of those steps is not saved up: the first 0.06 changes nothing, and the second
    // makes 0.12 and moves on.
    CHECK(widths(4, 0.06f) == "2331");
    image.PlayBack();
    CHECK(widths(2, 1) == "32");

    image.bLoop = false;
    // Still playing backwards from 2, it reaches 1 and stays there.
    CHECK(widths(3, 1) == "111");
    image.Rewind();
    // Rewind also turns the direction forwards again, and without looping the last frame is kept,
    // even after Resume.
    CHECK(widths(4, 1) == "2333");
    image.Resume();
    CHECK(widths(1, 1) == "3");

    // Played where it is created, before it starts.
    auto& early = stage.Add<SequenceImage>({});
    early.vFrames = image.vFrames;
    early.PlayFoward();
    for (int frame = 0; frame < 3; ++frame) Stage::Step();
    CHECK(early.MainTexture()->Width() == 2);
}

TEST_CASE("curve frames: each graphic lags by its own time, and the loop includes the lag") {
    Stage stage;
    auto& image = stage.Add<CurveFrameImage>({});
    UIImage& late = stage.Add<UIImage>({});
    image.aplha = AnimationCurve::Linear(0, 0, 1, 1);
    image.posX = AnimationCurve::Linear(0, 0, 1, 100);
    image.localOffset = {1, 2, 0};
    image.vFrames = {{0, 1, nullptr}, {0.2f, 3, &late}};
    image.Play();

    image.ForceUpdate(0.5f);
    CHECK(image.GetColor().a == Approx(0.5));
    // The second graphic lags by 0.2, so it reads the curves at 0.3: alpha 0.3, and x 30 plus the
    // offset of 1.
    CHECK(late.GetColor().a == Approx(0.3));
    CHECK(Length(late.GetTransform().LocalPosition() - Vector3{31, 2, 0}) < 0.001f);
    CHECK(late.GetTransform().LocalScale() == Vector3{3, 3, 3});

    image.ForceUpdate(0.6f);
    // The curves end at 1, but the longest lag extends the loop to 1.2, so 1.1 has not wrapped
    // yet. The next step reaches 1.3 and does, and startRandom puts the new start below zero.
    CHECK(image.GetTime() == Approx(1.1));
    image.startRandom = 0.5f;
    image.ForceUpdate(0.2f);
    CHECK(image.GetTime() < 0);
}

TEST_CASE("idle animations: hop, wander and pulse") {
    Stage stage;
    auto& hopper = stage.Add<JumpLoopAnimation>({10, 20, 0, 0});
    hopper.JumpSpeed = 2;
    auto& wanderer = stage.Add<RandomMoveAnimation>({100, 100, 0, 0});
    wanderer.RandomRange = 5;
    wanderer.m_MoveCurve = AnimationCurve::Linear(0, 0, 1, 1);
    auto& pulse = stage.Add<ShiningColorAnimation>({});
    // The null entry must be passed over without stopping the graphics after it.
    pulse.graphics = {nullptr, &stage.Add<UIImage>({})};
    pulse.ColorCurve = AnimationCurve::Linear(0, 0, 1, 2);

    Engine::Step(0.25);
    CHECK(hopper.GetTransform().LocalPosition() == Vector3{10, 70, 0});
    CHECK(hopper.GetTransform().LocalScale() == Vector3{1, 1.5f, 0});
    CHECK(UIRect::Of(wanderer.Owner()).AnchoredPosition() == Vector2{50, 50}); // first towards the anchored origin
    CHECK(pulse.graphics[1]->GetColor().r == Approx(0.5));

    for (int frame = 0; frame < 6; ++frame) Engine::Step(0.25);
    const Vector2 place = UIRect::Of(wanderer.Owner()).AnchoredPosition();
    // A range of 5 on each axis allows at most the diagonal, about 7.07, from the authored place.
    CHECK(Length(place - Vector2{100, 100}) < 7.1f);
    CHECK(pulse.graphics[1]->GetColor() == Color::Black);

    Engine::Step(0.25); // chooses the next place
    Engine::Step(0.1);
    const Vector2 moved = UIRect::Of(wanderer.Owner()).AnchoredPosition();
    CHECK(moved != place);
    // A step of no time must not move it.
    Engine::Step(0);
    CHECK(UIRect::Of(wanderer.Owner()).AnchoredPosition() == moved);
}

TEST_CASE("idle animations: rest where their object is authored, also behind a pop-in") {
    Stage stage;
    auto add = [&](ETweenPropertyType property, const VeskTweenerProperty& from, const VeskTweenerProperty& to) {
        SceneObject& object = stage.Add<UIImage>({}).Owner();
        // Kept inactive so that the tween is complete before activation can play it.
        object.SetActive(false);
        auto& tweens = object.Add<TweenerGroup>();
        tweens.nUseIndex = 0;
        tweens.Groups.resize(1);
        VeskTweenerParam& param = tweens.Groups[0].Propertys.emplace_back();
        param.property = property;
        param.from = from;
        param.to = to;
        param.time = 0.2f;
        param.bLocal = true;
        return &object;
    };
    for (const bool isLate : {false, true}) { // the animation is added while its object pops in
        SceneObject* hopper = add(ETweenPropertyType::Scale, {0, 0, 0}, {1, 1, 1});
        SceneObject* wanderer = add(ETweenPropertyType::Position, {-500}, {0});
        // When late, the object is activated first and its pop-in can begin before the animation
        // is added. Otherwise both start together.
        for (SceneObject* object : {hopper, wanderer}) object->SetActive(isLate);
        hopper->Add<JumpLoopAnimation>();
        wanderer->Add<RandomMoveAnimation>().m_MoveCurve = AnimationCurve::Linear(0, 0, 0.5f, 1);
        for (SceneObject* object : {hopper, wanderer}) object->SetActive(true);
        float farthest = 0;
        for (int frame = 0; frame < 100; ++frame) {
            VeskTweenerManager::getInstance().update(20);
            Stage::Step();
            farthest = std::min(farthest, UIRect::Of(*wanderer).AnchoredPosition().x);
        }
        // Had an animation taken the start of the pop-in for its resting place, the wanderer would
        // roam around -500 and pass it, and the hopper would rest at scale 0.
        CHECK(farthest >= -500);
        CHECK(hopper->GetTransform().LocalScale().x == 1);
        CHECK(std::abs(UIRect::Of(*wanderer).AnchoredPosition().x) < 1);
    }
}

TEST_CASE("frame sequence: a raw image keeps its own region until the first change, and Stop shows the first frame") {
    Stage stage;
    Texture2D& sheet = Keep(Texture2D::Make("sheet", Image(4, 2)));
    const Rect left{0, 0, 0.5f, 1}, right{0.5f, 0, 0.5f, 1};
    auto& image = stage.Add<SequenceRawImage>({});
    image.vFrames = {{&sheet, left}, {&sheet, right}};
    image.AutoPlay = true;

    Stage::Step();
    // Starting does not apply the first entry, so the image keeps what it had. The first change
    // goes straight to the second entry.
    CHECK(image.GetTexture() == nullptr);
    Stage::Step();
    CHECK(image.GetTexture() == &sheet);
    CHECK(image.UVRect() == right);

    image.Stop();
    // A whole second passes, yet the stopped sequence stays on its first frame.
    image.ForceUpdate(1);
    CHECK(image.UVRect() == left);

    image.Owner().NotifyReuse(); // as a pool does at each further use
    CHECK(image.GetTexture() == nullptr);
    Stage::Step();
    Stage::Step();
    CHECK(image.UVRect() == right);
}
