/*
 * Checks the tween code against expected values worked out apart from it: easing curves against
 * closed forms, and timing and listener calls against a clock kept by the test. Further tests
 * cover restoring backups, restarts and removals from within callbacks, exceptions, reused objects
 * and the components built on tweens. Most tests make a tween with Linear, add it to the shared
 * manager or to a component, and pass milliseconds to update. Tests of TweenerAlpha and
 * TweenAnimation step the stage or the engine instead.
 */
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/render/Sprite.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "ui/tween/TweenAnimation.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/TweenerAlpha.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/UICommonScaler.h"
#include "ui/tween/VeskTweenerManager.h"

#include <doctest/doctest.h>
#include <numbers>
#include <random>

using namespace morvane;
using enum EEaseType;
using enum EQuationType;

static VeskTweenerManager& Tweens() { return VeskTweenerManager::getInstance(); }

// Takes seconds, while the manager's update takes milliseconds: a tween with time 1 is half way
// after update(500). The target may be null when a component plays the tween or the caller sets
// pBy.
static VeskTweenerParam Linear(
    ETweenPropertyType property, EngineObject* target, float time, VeskTweenerProperty from, VeskTweenerProperty to) {
    VeskTweenerParam tween(target, time, from, to, VESK_LINEAR, VESK_EASE_IN, 0);
    tween.property = property;
    return tween;
}

// Four parabolas with the same factor, 2.75 squared, which meet at height 1. At u = 1 / 2.75 the
// first gives 1 and the second gives 0.25 + 0.75 = 1, so the curve has no jump where the arc
// changes.
static double BounceOut(double u) {
    auto arc = [u](double peak, double floor) { return 7.5625 * std::pow(u - peak / 2.75, 2) + floor; };
    return u < 1 / 2.75  ? arc(0, 0)
        : u < 2 / 2.75   ? arc(1.5, 0.75)
        : u < 2.5 / 2.75 ? arc(2.25, 0.9375)
                         : arc(2.625, 0.984375);
}

// The in, out and in-out forms, each written out, for 0 < u < 1.
static std::array<double, 3> ClosedForms(EEaseType family, double u) {
    using std::pow, std::sin, std::cos, std::sqrt, std::numbers::pi;
    // s runs from 0 to 2, so each half of an in-out form has a full run of its own, and s < 1
    // chooses the half.
    const double s = 2 * u, s1 = 1.70158, s2 = 2.5949094;
    // For n = 2 and u = 0.25 this gives 0.0625 for in, 1 - 0.5625 = 0.4375 for out, and 0.5 * 0.5
    // / 2 = 0.125 for in-out.
    auto power = [&](int n) {
        return std::array{pow(u, n), 1 - pow(1 - u, n), s < 1 ? pow(s, n) / 2 : 1 - pow(2 - s, n) / 2};
    };
    // The shift by a quarter period makes this -1 at x = 0. The out form therefore starts at -1 +
    // 1 = 0, and the in form ends at 1.
    auto wave = [](double x, double period) { return sin((x - period / 4) * 2 * pi / period); };

    switch (family) {
    case VESK_SINE: return {1 - cos(u * pi / 2), sin(u * pi / 2), (1 - cos(pi * u)) / 2};
    case VESK_QUAD: return power(2);
    case VESK_CUBIC: return power(3);
    case VESK_QUART: return power(4);
    case VESK_QUINT: return power(5);
    // These forms miss their ends slightly: the in form gives about 0.00098 at u = 0. The test
    // below therefore takes 0 and 1 for the ends.
    case VESK_EXPO:
        return {pow(2, 10 * (u - 1)), 1 - pow(2, -10 * u),
            s < 1 ? pow(2, 10 * (s - 1)) / 2 : 1 - pow(2, -10 * (s - 1)) / 2};
    case VESK_CIRC:
        return {1 - sqrt(1 - u * u), sqrt(1 - pow(u - 1, 2)),
            s < 1 ? (1 - sqrt(1 - s * s)) / 2 : (sqrt(1 - pow(s - 2, 2)) + 1) / 2};
    case VESK_ELASTIC:
        return {-pow(2, 10 * (u - 1)) * wave(u - 1, 0.3), pow(2, -10 * u) * wave(u, 0.3) + 1,
            s < 1 ? -pow(2, 10 * (s - 1)) * wave(s - 1, 0.45) / 2 : pow(2, -10 * (s - 1)) * wave(s - 1, 0.45) / 2 + 1};
    case VESK_BACK:
        return {u * u * ((s1 + 1) * u - s1), pow(u - 1, 2) * ((s1 + 1) * (u - 1) + s1) + 1,
            s < 1 ? s * s * ((s2 + 1) * s - s2) / 2 : (pow(s - 2, 2) * ((s2 + 1) * (s - 2) + s2) + 2) / 2};
    case VESK_BOUNCE:
        return {1 - BounceOut(1 - u), BounceOut(u), s < 1 ? (1 - BounceOut(1 - s)) / 2 : (BounceOut(s - 1) + 1) / 2};
    // With n = 1 the three forms are all u, as a linear curve needs.
    default: return power(1);
    }
}

TEST_CASE("easings: all 33 match their closed forms") {
    for (int family = 0; family < static_cast<int>(VESK_NUM); ++family)
        for (int form = 0; form < 3; ++form)
            for (int t = 0; t <= 500; ++t) {
                CAPTURE(family);
                CAPTURE(form);
                CAPTURE(t);
                // Integer division gives exactly 0 at t = 0 and 1 at t = 500, where the closed
                // forms do not hold for each family.
                const double unit = t % 500 == 0 ? t / 500 : ClosedForms(EEaseType{family}, t / 500.0)[form];
                // The curve starts at 3 and changes by -2 over 500, so it should end at 1. A start
                // other than 0 and a negative change also check how the unit curve is scaled and
                // shifted.
                REQUIRE(std::abs(VeskTweenUtil::runEquation(EEaseType{family}, EQuationType{form}, t, 3, -2, 500) -
                            (3 - 2 * unit)) < 4e-6);
            }

    // With a duration of 0 the change argument itself comes back, 2 here and not 3 + 2. With
    // VESK_NUM as the family the time argument 7 comes back.
    CHECK(VeskTweenUtil::runEquation(VESK_BACK, VESK_EASE_IN, 1, 3, 2, 0) == 2);
    CHECK(VeskTweenUtil::runEquation(VESK_NUM, VESK_EASE_IN, 7, 3, 2, 10) == 7);
}

TEST_CASE("tweens: values and listener calls follow an independent clock while listeners add and remove others") {
    struct Probe : Tracked {
        std::mt19937 random{5};
        std::string calls;
        VeskTweenerParam other;

        // Writes one letter for each call and then adds or removes the other tween at random, so
        // the manager's set of tweens changes while it is calling listeners. The test draws its
        // numbers from the same generator, so a missing or additional call also changes the rounds
        // after it.
        void Hear(const VeskTweenerParam&, ETweenStatus status) {
            calls += "BSC"[static_cast<int>(status)];
            if (random() % 2) Tweens().removeTween(other);
            else Tweens().addTween(other, 0);
        }
    } probe;
    probe.other.time = 0.25f;
    Transform& target = Scenes::Active().Add("target").GetTransform();

    for (int round = 0; round < 300; ++round) {
        auto pick = [&](int count) { return static_cast<int>(probe.random() % count); };
        const int length = 125 * (1 + pick(4)), wait = 125 * pick(3);
        // The way is as long as the time in milliseconds, so the position should equal the elapsed
        // milliseconds of a cycle.
        auto tween = Linear(ETweenPropertyType::Position, &target, length / 1000.0f, {0}, {static_cast<float>(length)});
        tween.delay = wait / 1000.0f;
        tween.loop = pick(4) ? 1 + pick(3) : -1;
        tween.pingpong = pick(2);
        tween.delay_times = pick(4);
        tween.listerner.Add({&probe, &Probe::Hear});
        Tweens().addTween(probe.other, 0);
        Tweens().addTween(tween, 0);

        // A loop of -1 is expected to run a single cycle, even with pingpong. Otherwise pingpong
        // doubles the count, one cycle out and one back.
        const int cycles = tween.loop < 0 ? 1 : tween.loop * (1 + tween.pingpong);
        std::string expected = "B";
        // The clock starts at -wait in cycles that have a delay. With delay_times at 2 those are
        // cycles 0, 2 and 4, and 0 counts as 1, a wait before each cycle. A cycle ends with the
        // update that goes past its length, and the excess is not carried into the next.
        for (int cycle = 0; cycle < cycles; ++cycle)
            for (int clock = cycle % std::max(tween.delay_times, 1) == 0 ? -wait : 0; clock <= length;) {
                const int step = 1 + pick(90);
                clock += step;
                Tweens().update(step);
                // An update that ends within the wait brings no call, and the position is not
                // checked.
                if (clock < 0) continue;

                expected += 'S';
                const int way = std::min(clock, length);
                const bool isLast = clock > length && cycle == cycles - 1;
                // The last update of a pingpong tween gives 0. This matters for a loop of -1,
                // whose only cycle runs outwards and would otherwise end at length.
                const int value = isLast ? length * !tween.pingpong : tween.pingpong && cycle % 2 ? length - way : way;
                REQUIRE(target.Position().x == doctest::Approx(value).epsilon(1e-4));
            }

        REQUIRE(std::exchange(probe.calls, "") == expected + "C");
        REQUIRE_FALSE(Tweens().findTween(tween));
    }
}

TEST_CASE("tweens: one that restarts itself lets the update end, and stale ids find nothing") {
    struct Restarter : Tracked {
        VeskTweenerParam tween;
        int completions = 0;
    } owner;
    owner.tween.listerner.Add({&owner, [&owner](const VeskTweenerParam&, ETweenStatus status) {
                                   if (status != ETweenStatus::Complete) return;
                                   ++owner.completions;
                                   // Adds the tween again from within its own completion. Were the
                                   // new play also run to its end in the same pass each time, the
                                   // update would not return.
                                   Tweens().addTween(owner.tween, 0);
                               }});
    Tweens().addTween(owner.tween, 0);
    Tweens().update(10);
    CHECK(owner.completions == 2);

    // The copy still refers to the earlier play, so removing it after clear must not touch the
    // tween that is added next.
    const VeskTweenerParam stale = owner.tween;
    Tweens().clear();
    Tweens().addTween(owner.tween, 0);
    Tweens().removeTween(stale);
    CHECK(Tweens().IsTweening());
    CHECK(CountAllocations([] { Tweens().update(10); }) <= 2); // the pool of records warms up
    CHECK(CountAllocations([] { Tweens().update(10); }) == 0);
}

TEST_CASE("tweens: removing one restores its backup, and a pivot moves without moving a stretched rectangle") {
    Stage stage;
    auto& image = stage.Add<UIImage>({10, 20, 100, 50});
    UIRect& rect = image.GetRect();
    rect.SetAnchors({0.1f, 0.2f}, {0.6f, 0.9f});
    auto& group = image.Owner().Add<AlphaGroup>();
    group.alpha = 0.5f;
    const auto corners = rect.WorldCorners();

    std::vector tweens{Linear(ETweenPropertyType::Pivot, &image, 1, {}, {0, 1}),
        Linear(ETweenPropertyType::Color, &image, 1, {1, 0, 0, 1}, {0, 0, 1, 1}),
        Linear(ETweenPropertyType::Alpha, nullptr, 1, {1}, {0})};
    tweens[2].pBy = &group;
    for (auto& tween : tweens) {
        tween.backupReover = true;
        Tweens().addTween(tween, 0);
    }
    // Half way, the pivot already has its end value, while the others are blended: red falls from
    // 1 to 0.5, and the group's own alpha of 0.5 is shown as 0.5 * 0.5 = 0.25.
    Tweens().update(500);
    CHECK(rect.Pivot() == Vector2{0, 1});
    CHECK(Distance(rect.WorldCorners()[0], corners[0]) < 1e-3f);
    CHECK(image.ShownColor() == Color{0.5f, 0, 0.5f, 1});
    CHECK(group.ShownAlpha() == 0.25f);

    // Removes them in the middle of their run, so the values checked below come from the backups
    // and not from an end value.
    for (auto& tween : tweens) Tweens().removeTween(tween);
    CHECK(rect.Pivot() == Vector2{0.5f, 0.5f});
    CHECK(Distance(rect.WorldCorners()[2], corners[2]) < 1e-3f);
    CHECK(image.GetColor() == Color::White);
    CHECK(group.alpha == 0.5f);
}

TEST_CASE("tweener: plays when it starts or is enabled, and disabling stops every play") {
    SceneObject& object = Scenes::Active().Add("pulse", false);
    auto& tweener = object.Add<Tweener>();
    tweener.autoPlay = true;
    tweener.Propertys = {Linear(ETweenPropertyType::Scale, nullptr, 1, {2, 2, 2}, {3, 3, 3})};
    tweener.Propertys[0].backupReover = true;

    object.SetActive(true);
    // Activating is not enough the first time: the play begins with the first step. Once the
    // tweener has started, enabling it again plays at once, as the last check shows.
    CHECK_FALSE(tweener.IsPlaying());
    Stage::Step();
    CHECK(tweener.IsPlaying());

    // Starts a second play over the automatic one, so disabling has more than one to stop.
    tweener.ForcePlayTween(0);
    object.SetActive(false);
    CHECK_FALSE(Tweens().IsTweening());
    CHECK(object.GetTransform().LocalScale() == Vector3::One);

    object.SetActive(true);
    CHECK(tweener.IsPlaying());
}

TEST_CASE("tweener: an object that is reused in another place slides in there, also during an earlier play") {
    auto& tweener = Scenes::Active().Add("item").Add<Tweener>();
    tweener.Propertys = {Linear(ETweenPropertyType::Position, nullptr, 1, {100}, {})};
    tweener.Propertys[0].useBackup = tweener.Propertys[0].backupReover = true;
    Transform& item = tweener.GetTransform();

    // Plays of 2000 ms end and the one of 500 ms does not, so the last round reuses the item while
    // its earlier slide is still under way. Each round has its own y, which makes an old place
    // easy to tell from the new one.
    for (const int played : {2000, 500, 2000}) {
        const Vector3 place{0, static_cast<float>(played), 0};
        item.SetLocalPosition(place);
        tweener.ForcePlayTween(0);
        CHECK(item.Position() == place + Vector3{100, 0, 0});
        Tweens().update(played);
        CHECK((item.Position() == place) == (played > 1000));
    }
}

TEST_CASE("tweener: a graphic that moves elsewhere is let go with its own colour, and is left alone from then on") {
    Stage stage;
    SceneObject &cell = stage.Add<UIImage>({0, 0, 10, 10}).Owner(), &bag = stage.root.AddChild("bag");
    auto& tweener = cell.Add<Tweener>();
    tweener.Propertys = {Linear(ETweenPropertyType::Color, nullptr, 1, {}, {1, 0, 0, 1})};
    tweener.Propertys[0].backupReover = true;
    UIImage* icons[3];
    for (UIImage*& icon : icons) {
        icon = &cell.AddChild("icon").Add<UIImage>();
        icon->SetColor(Color::Green);
    }

    tweener.PlayTween(0);
    Tweens().update(500);
    // Moves the first icon out in the middle of the play. The next update has to give back its
    // green, while the second icon stays in the cell and goes on to red.
    icons[0]->Owner().SetParent(&bag);
    Tweens().update(100);
    CHECK(icons[0]->GetColor() == Color::Green);
    Tweens().update(500);
    CHECK(icons[1]->GetColor() == Color::Red);

    icons[1]->Owner().SetParent(&bag);
    // Both icons now belong to other code. A new play and its stop must not bring back the green
    // that was once backed up for them, but the third icon, still in the cell, has to get its own.
    for (UIImage* sold : {icons[0], icons[1]}) sold->SetColor(Color::Blue);
    tweener.ForcePlayTween(0);
    tweener.StopTween();
    CHECK(icons[0]->GetColor() == Color::Blue);
    CHECK(icons[1]->GetColor() == Color::Blue);
    CHECK(icons[2]->GetColor() == Color::Green);
}

TEST_CASE("tweener group: a play activates it, calls only its own listener, and leaves nothing running") {
    SceneObject& object = Scenes::Active().Add("panel", false);
    auto& group = object.Add<TweenerGroup>();
    group.nUseIndex = 0;
    group.Groups.resize(2);
    group.Groups[0].Propertys = {Linear(ETweenPropertyType::Scale, nullptr, 1, {5}, {6})};
    // One step lasts 9 s, yet the group is expected to complete after 200 ms, when the scale step
    // ends, and to leave nothing running.
    group.Groups[1].Propertys = {Linear(ETweenPropertyType::UserDef, nullptr, 0.1f, {}, {}),
        Linear(ETweenPropertyType::UserDef, nullptr, 9, {}, {})};
    group.Groups[1].Propertys.push_back(Linear(ETweenPropertyType::Scale, nullptr, 0.2f, {1, 1, 1}, {}));
    group.Groups[1].bAutoHide = true;

    int completions = 0;
    const TweenCallback count(&object, [&completions](const VeskTweenerParam&, ETweenStatus status) {
        completions += status == ETweenStatus::Complete;
    });
    for (int play = 1; play <= 3; ++play) {
        REQUIRE(group.Play(1, count, true));
        CHECK(group.GetCurrentIndex() == 1);
        Tweens().update(200);

        CHECK(completions == play);
        CHECK_FALSE(object.IsActiveSelf());
        CHECK_FALSE(Tweens().IsTweening());
    }
    // The scale ran from 1 to 0, so hiding the panel has to put it back for the next show.
    CHECK(object.GetTransform().LocalScale() == Vector3::One);
    CHECK_FALSE(group.Play(2, count, true));
}

namespace {
class FaultyImage : public UIImage {
    TYPE(FaultyImage, UIImage)
public:
    bool isArmed = false;
    void SetVerticesDirty() override {
        UIImage::SetVerticesDirty();
        // The flag is cleared before the throw, so one arming gives one exception, raised after
        // the base class has done its work.
        if (std::exchange(isArmed, false)) throw std::runtime_error("no row");
    }
};
REGISTER(FaultyImage)
}

TEST_CASE("tweens: one that throws goes on, and stops no other") {
    Stage stage;
    log::Capture captured;
    auto& image = stage.Add<FaultyImage>({0, 0, 10, 10});
    auto tint = Linear(ETweenPropertyType::Color, &image, 1, {}, {1, 1, 1, 1});
    auto move = Linear(ETweenPropertyType::Position, &image, 1, {}, {10});
    Tweens().addTween(tint, 0);
    Tweens().addTween(move, 0);
    for (int frame = 0; frame < 7; ++frame) {
        // Only the third update throws. Both tweens still have to stand at 700 of 1000 ms after
        // seven updates, so the failing one loses neither its place nor its time.
        image.isArmed = frame == 2;
        Tweens().update(100);
    }
    CHECK(image.ShownColor().r == doctest::Approx(0.7));
    CHECK(image.GetTransform().LocalPosition().x == doctest::Approx(7));
    CHECK(captured.Has("no row"));
}

TEST_CASE("alpha fader: a fade that its callback starts goes on") {
    Stage stage;
    auto& image = stage.Add<UIImage>({0, 0, 10, 10});
    auto& fader = image.Owner().Add<TweenerAlpha>();
    fader.duration = 0.09f;
    fader.to = 1;

    // The second Play has an empty callback, which ends the chain. After five steps the first fade
    // is over and the second has put alpha back to 0, and five more take it to 1.
    fader.Play({&fader, [&fader] { fader.Play({}); }});
    for (int i = 0; i < 5; ++i) Stage::Step();
    CHECK(image.GetColor().a == 0);
    for (int i = 0; i < 5; ++i) Stage::Step();
    CHECK(image.GetColor().a == 1);
}

TEST_CASE("press feedback: a new press restores the previous button, and a released one is left alone") {
    Stage stage;
    auto &first = stage.Add<UIImage>({0, 0, 10, 10}), &second = stage.Add<UIImage>({20, 0, 10, 10});
    // A press scales from 1 to 0.9 and a release goes back. The update of 200 ms exceeds the 0.1
    // s, so each call returns with its effect finished.
    auto feedback = [](UIImage& button, bool isPressed) {
        UICommonScaler::AddScaler(
            &button.GetTransform(), Vector3::One, isPressed ? 1 : 0.9f, isPressed ? 0.9f : 1, 0.1f);
        UICommonScaler::AddHightLight(&button, Color::White, Color::White, isPressed ? Color::Red : Color::White, 0.1f);
        Tweens().update(200);
    };

    feedback(first, true);
    feedback(second, true);
    CHECK(first.GetTransform().LossyScale() == Vector3::One);
    CHECK(first.ShownColor() == Color::White);
    CHECK(second.ShownColor() == Color::Red);

    // A release has to make the scaler forget the button. Otherwise the next press on the first
    // one would overwrite the scale and colour that code sets here.
    feedback(second, false);
    second.GetTransform().SetLocalScale({2, 2, 2});
    second.SetColor(Color::Blue);
    feedback(first, true);
    CHECK(second.GetTransform().LossyScale() == Vector3{2, 2, 2});
    CHECK(second.ShownColor() == Color::Blue);
}

TEST_CASE("tweening kit: loops back and forth, stands still in a pause, and completes once") {
    auto& tween = Scenes::Active().Add("spark").Add<TweenAnimation>();
    tween.property = ETweenPropertyType::Position;
    tween.to = {8};
    tween.loops = 2;
    tween.pingpong = true;
    int completions = 0;
    tween.completed.Add(&tween, [&completions] { ++completions; });
    auto xAfter = [&](double seconds) {
        // Steps of 0.25 s move the object by 2 on its way to 8, values that floats hold exactly,
        // so the checks can compare with ==.
        Engine::Step(seconds);
        return tween.GetTransform().Position().x;
    };

    CHECK(xAfter(0.25) == 2);
    tween.Pause();
    CHECK(xAfter(0.25) == 2);
    tween.Play();
    // Two loops with pingpong are one way out and one way back here. The second 0 shows that the
    // object stays put after the end.
    for (float x : {4, 6, 8, 6, 4, 2, 0, 0}) CHECK(xAfter(0.25) == x);
    CHECK(completions == 1);

    tween.Restart();
    CHECK(xAfter(0.25) == 2);

    tween.Owner().NotifyReuse(); // as a pool does at each further use
    CHECK(tween.GetTransform().Position().x == 0);
    CHECK(xAfter(0.25) == 2);
}
