/*
 * Checks UI animations, and the panels that show and hide with them, by stepping time by hand and
 * comparing places, scales and alphas with worked values. Define loads animations from JSON text,
 * a case then creates playables or panels on new objects, and Advance moves the animation factory
 * and the tween manager on together. Panels refer to an animation by its id, so it has to be
 * defined before they are shown or hidden. The random cases use fixed seeds, so a failing round
 * can be repeated.
 */
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneText.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/input/InputStage.h"
#include "ui/panel/UISerialized.h"
#include "ui/tween/VeskTweenerManager.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

static UIAnimatorFactory& Animations() { return UIAnimatorFactory::getInstance(); }

// Loads the groups, then destroys their asset: they must outlive it.
static void Define(const std::string& groups) {
    DataAsset* asset = nullptr;
    // The text goes inside the array's brackets, so several groups are passed as one string with
    // commas between them.
    REQUIRE(ReadDataAsset(R"({"type": "UIAnimatorAssets", "animations": [)" + groups + "]}", asset) == "");
    Animations().Init(As<UIAnimatorAssets>(asset), true);
    DestroyNow(asset);
}

// Steps of 1/32 s are exact in float.
static void Advance(int frames) {
    for (; frames > 0; --frames) {
        Animations().Update(1 / 32.0f);
        // Tweens count whole milliseconds, so 31.25 becomes 31 and they fall slightly behind the
        // animations: 20 frames are 620 ms here and 625 ms there. Waits in the cases leave room
        // for that.
        VeskTweenerManager::getInstance().update(31);
    }
}

TEST_CASE("UI animation: loops replay, a reversed one ends where it eased to, and speed counts") {
    const struct {
        const char* fields;
        bool isReverse;
        float speedScale;
        std::vector<float> expected; // x after each frame, until the end
    } cases[] = {
        {R"("loop": 1)", false, 1, {31, 62, 93, 125}}, // the last frame passes the end
        {R"("loop": -1)", true, 1, {94, 63, 32, 0}},
        {R"("loop": 1)", false, 2, {62, 125}},
        {R"("loop": 2)", false, 2, {62, 62, 62, 125}},
        {R"("loop": 1, "pingpong": true)", false, 2, {62, 62, 63, 0}},
        {R"("loop": 1, "delay": 0.0625)", false, 2, {0, 63, 125}},
        {R"("loop": 1, "delay": 0.125)", true, 2, {0, 125, 62.5f, 0}}, // it waits at `from`
        {R"("loop": 1, "initialValue": 1, "finalValue": 0)", false, 2, {63, 0}},
        {R"("loop": 1, "finalValue": 0.5)", false, 2, {31, 62.5f}},
        {R"("loop": 1, "lerpCurve": {"keys": [{"time": 0}, {"time": 0.5, "value": 1}, {"time": 1}]})", false, 2,
            {62, 0}},
    };

    // A frame is about a quarter of the 0.124 s, so x moves by about 31, or 62 at double speed.
    // With two loops, the frame that ends the first pass leaves x at 62 instead of showing the
    // end. The curve row fits a curve that multiplies the progress: halfway 0.5 * 1 * 125 is 62.5,
    // and at the end 1 * 0 gives 0.
    for (const auto& row : cases) {
        CAPTURE(row.fields);
        Define(R"({"nID": 1, "Parameters": [{"to": [125], "time": 0.124, )" + std::string(row.fields) + "}]}");
        Transform& widget = Scenes::Active().Add("widget").GetTransform();
        const Ref<UIAnimatorPlayable> playable = Animations().CreatePlayAble(1, &widget);
        // Direction and speed are set before the start, so that they already count for the first
        // frame.
        playable->SetReverse(row.isReverse);
        playable->SetSpeedScale(row.speedScale);
        playable->Start(true);

        for (float x : row.expected) {
            // The reference becomes null when the animation ends. It must hold before each
            // expected value and be gone after the last, so the number of values also checks the
            // length to the frame.
            REQUIRE(playable);
            Advance(1);
            CHECK(std::abs(widget.Position().x - x) < 1);
        }
        CHECK_FALSE(playable);
    }
}

TEST_CASE("UI animation: a local position is the authored one on every screen") {
    InputStage input;
    Define(R"({"nID": 1, "Parameters": [{"to": [30, -10], "bLocal": true, "time": 0.1, "loop": 1}]})");
    for (const int width : {200, 400, 800}) {
        // The canvas is laid out for the new screen size before the widget is added. The result is
        // compared exactly, so any scaling by the screen would show.
        theScreen = {width, width * 3 / 4};
        Stage::Step();
        UIRect& widget = input.stage.Add<UIImage>({-5, -5, 10, 10}).GetRect();
        Animations().CreatePlayAble(1, &widget);
        Advance(10);
        CHECK(widget.AnchoredPosition() == Vector2{30, -10});
    }
}

TEST_CASE("UI animation: steps of an offset follow one another, whichever is listed first, wherever the widget is") {
    // The shared tail closes the brace that each step opens. The way back waits 0.3125 s, which is
    // just as long as the way out takes.
    const std::string step = R"("bLocal": true, "bOffset": true, "time": 0.3125, "loop": 1})",
                      out = R"({"to": [50], )" + step, back = R"({"from": [50], "delay": 0.3125, )" + step;
    Transform& widget = Scenes::Active().Add("widget").GetTransform();
    for (const std::string& steps : {out + ", " + back, back + ", " + out}) {
        Define(R"({"nID": 1, "Parameters": [)" + steps + R"(]}, {"nID": 2, "Parameters": [)" + out + "]}");
        // The start is read again in each round, because the round before leaves the widget 50
        // further on.
        const float start = widget.Position().x;
        Animations().CreatePlayAble(1, &widget)->Start(true);
        // A step takes 10 frames, so five frames are half of one: out to 25 and 50, then back to
        // 25 and 0.
        for (const float x : {25.0f, 50.0f, 25.0f, 0.0f}) {
            Advance(5);
            CHECK(std::abs(widget.Position().x - start - x) < 1);
        }
        Advance(5);
        CHECK(widget.Position().x == start);

        Animations().CreatePlayAble(2, &widget)->Start(true);
        Advance(15);
        CHECK(widget.Position().x == start + 50);
        // After 15 frames this one is halfway back, 25 beyond the place it started from. Removing
        // it must take off just its own offset and keep the 50 that animation 2 has left.
        UIAnimatorPlayable* removed = Animations().CreatePlayAble(1, &widget);
        removed->Start(true);
        Advance(15);
        Animations().RemovePlayAble(removed, false);
        CHECK(widget.Position().x == start + 50);
    }
}

TEST_CASE("UI animation: it lasts as long as authored at any frame rate") {
    // At 1100 frames a second a step is below 1 ms, so a clock cut to whole milliseconds would
    // stand still. At 144 it would count 6 of 6.94 ms and need about 167 frames for the second.
    for (const int rate : {30, 60, 144, 1100}) {
        CAPTURE(rate);
        Define(R"({"nID": 1, "Parameters": [{"to": [1], "time": 1, "loop": 1}]})");
        const Ref<UIAnimatorPlayable> playable =
            Animations().CreatePlayAble(1, &Scenes::Active().Add("widget").GetTransform());
        int frames = 0;
        // The limit of twice the expected frames ends the loop even if the animation never does;
        // the check below then fails.
        for (; playable && frames < 2 * rate; ++frames) Animations().Update(1.0f / static_cast<float>(rate));
        CHECK(std::abs(frames - rate) <= 1);
    }
}

TEST_CASE("UI animation: a bind track follows its keys and tangents, and removing it restores the camera") {
    Define(R"({"nID": 1, "BindTracks": [{"dataDeclare": 226, "datas": [
        {"time": 0.3125, "propertys": [10, 0, 0,  0, 0, 0,  0, 4, 0,  40]},
        {"time": 0.9375, "propertys": [20, 0, 0,  0, 4, 0,  0, 0, 0,  60]}]}]})");
    auto& camera = Scenes::Active().Add("camera").Add<Camera>();
    camera.fieldOfView = 25;
    UIAnimatorPlayable* playable = Animations().CreatePlayAble(1, &camera);

    // The first key is at 0.3125 s. Before it, the camera already stands at that key's position
    // and not at its own.
    Advance(1);
    CHECK(camera.GetTransform().Position() == Vector3{10, 0, 0});
    // Twenty frames are 0.625 s, midway between the keys. The tangents act as Bezier handles: the
    // first key's out and the second key's in tangent both lift y by 4, so y is 3/8 * 4 + 3/8 * 4
    // = 3, while x is 15 and the field of view 50.
    Advance(19);
    CHECK(Distance(camera.GetTransform().Position(), {15, 3, 0}) < 1e-3f);
    CHECK(camera.fieldOfView == doctest::Approx(50));

    Animations().RemovePlayAble(playable, false);
    CHECK(camera.GetTransform().Position() == Vector3());
    CHECK(camera.fieldOfView == 25);
}

TEST_CASE("UI animation: packed keys keep their fields when the declaration changes") {
    DeclareKit::Floats key{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    // Values lie in the order time, position, rotation or look-at, in tangent, out tangent,
    // whatever the order in the name. So 1 2 3 is the position, 4 5 6 are angles that the new
    // declaration lacks, 7 8 9 is the in tangent and 10 the start of an out tangent. Time and
    // look-at are filled with 0. Source and target are the same vector, which grows from 10 to 13
    // values.
    DeclareKit::ReDeclare(DeclareKit::InTag_OutTag_Pos_Euler, DeclareKit::Time_InTag_OutTag_Pos_LookAt, key, key);
    CHECK(key == DeclareKit::Floats{0, 1, 2, 3, 0, 0, 0, 7, 8, 9, 0, 0, 0}); // the cut-off OutTag is not copied
}

TEST_CASE("UI animation: an end callback may start the next animation on its widget, or clear all") {
    struct Chain : Tracked, UIAnimatorCallback {
        Transform& widget = Scenes::Active().Add("widget").GetTransform();
        int ends = 0;

        void Play(int id) { Animations().CreatePlayAble(id, &widget)->AddCallback(this); }
        void OnUIAnimatorPlayableBegin(const UserData&) override {}
        void OnUIAnimatorPlayableEnd(const UserData&) override {
            // Both calls change the factory's playables while it is still ending one of them, so
            // it must not depend on that collection staying as it was during a callback.
            if (++ends == 1) Play(2);
            else Animations().ClearPlayables();
        }
    } chain;
    Define(R"({"nID": 1, "Parameters": [{"to": [1], "time": 0.1, "loop": 1}]},
        {"nID": 2, "Parameters": [{"to": [0, 2], "time": 0.1, "loop": 1}]})");

    chain.Play(1);
    Advance(20);
    CHECK(chain.ends == 2);
    // Animation 2 ends at x 0, yet x stays at 1: its values count from where the widget stood when
    // it began.
    CHECK(chain.widget.Position() == Vector3{1, 2, 0});
    CHECK_FALSE(Animations().IsTweening(&chain.widget));
}

TEST_CASE("UI animation: a callback that throws neither silences the others nor keeps the animation") {
    struct Listener : Tracked, UIAnimatorCallback {
        bool isFaulty = false, hasEnded = false;
        void OnUIAnimatorPlayableBegin(const UserData&) override {}
        void OnUIAnimatorPlayableEnd(const UserData&) override {
            hasEnded = true;
            if (isFaulty) throw std::runtime_error("no row");
        }
    } faulty, other;
    faulty.isFaulty = true;
    const log::Capture quiet;
    Define(R"({"nID": 1, "Parameters": [{"to": [1], "time": 0.1, "loop": 1}]})");

    const Ref<UIAnimatorPlayable> playable =
        Animations().CreatePlayAble(1, &Scenes::Active().Add("widget").GetTransform());
    // The faulty listener is added first, so that its exception comes before the other one's turn.
    playable->AddCallback(&faulty);
    playable->AddCallback(&other);
    // The true asks for the end callbacks to be called on removal; the cases that pass false just
    // take the animation away.
    Animations().RemovePlayAble(playable.Get(), true);
    CHECK(other.hasEnded);
    CHECK_FALSE(playable);
}

// The comparison is exact, so a panel has to put back the values it saved rather than compute its
// way to them. The place (5, 5) is the centre of the rect {0, 0, 10, 10} that AddFadingPanel uses,
// and it stays the local one below another panel.
static bool IsAsAuthored(const UISerialized& panel) {
    const Transform& transform = panel.GetTransform();
    return panel.Owner().Get<AlphaGroup>()->alpha == 0.8f && transform.LocalScale() == Vector3::One &&
        transform.LocalPosition() == Vector3{5, 5, 0};
}

static void DefineFade() {
    Define(
        R"({"nID": 1, "Parameters": [{"type": 5, "from": [0], "to": [1], "time": 0.2, "loop": 1},
            {"type": 0, "from": [-300], "to": [0], "bLocal": true, "time": 0.3, "loop": 1}]})");
}

enum class Effect { None, Tween, Animation };

// A panel with an alpha of 0.8 that fades in and out. Its tween groups also scale it, for longer.
static UISerialized& AddFadingPanel(Stage& stage, Effect show, Effect hide) {
    SceneObject& object = stage.Add<UIImage>({0, 0, 10, 10}).Owner();
    object.Add<AlphaGroup>().alpha = 0.8f;
    auto& groups = object.Add<TweenerGroup>();
    auto& panel = object.Add<UISerialized>();

    // Slot 0 is the show, from 0 to 1, and slot 1 the hide, from 1 to 0. The scale takes its ends
    // from the fade's values.
    for (int slot = 0; slot < 2; ++slot) {
        VeskTweenerParam fade, longer;
        fade.property = ETweenPropertyType::Alpha;
        fade.from = {static_cast<float>(slot)};
        fade.to = {static_cast<float>(1 - slot)};
        fade.time = 0.2f;
        longer.property = ETweenPropertyType::Scale;
        longer.from.setVector3(Vector3::One * fade.from.property1);
        longer.to.setVector3(Vector3::One * fade.to.property1);
        longer.time = 0.4f;
        groups.Groups.emplace_back().Propertys = {fade, longer};

        const Effect effect = slot == 0 ? show : hide;
        // The reference points into the vector, so it is good only until the next slot is added.
        UIEventData& data = panel.UIEventDatas.emplace_back(UIEventData()).value();
        if (effect == Effect::Tween) data.tweenGroup = &groups;
        // For a tween the id is the index of the group; for an animation it is 1 in both slots,
        // reversed for the hide. With no effect it is 0 and no group is set, so the panel switches
        // at once.
        data.animationID = effect == Effect::Tween ? slot : effect == Effect::Animation;
        data.bReverse = slot == 1;
    }
    return panel;
}

TEST_CASE("panel: after any sequence of shows and hides it rests as last asked, with its authored look") {
    Stage stage;
    DefineFade();
    std::mt19937 random(3);

    for (int round = 0; round < 360; ++round) {
        CAPTURE(round);
        // The two digits in base 3 go through all nine pairs of show and hide effects, 40 times
        // each in 360 rounds.
        UISerialized& panel = AddFadingPanel(stage, Effect{round % 3}, Effect{round / 3 % 3});
        SceneObject& object = panel.Owner();

        bool isShown = true;
        for (int calls = 1 + random() % 6; calls > 0; --calls) {
            const bool wasActive = object.IsActiveSelf();
            isShown = random() % 2;
            if (isShown) panel.Visible();
            else panel.Hidden();
            REQUIRE(object.IsActiveSelf() <= (isShown || wasActive)); // a hide never activates
            Advance(random() % 10);
        }

        // Every fifth round skips the wait, so its panel may be destroyed in the middle of an
        // effect. As 5 and 9 share no factor, each pair of effects gets such rounds.
        if (round % 5 != 0) {
            // Twenty frames outlast the longest effect, the 0.4 s scaling.
            Advance(20);
            REQUIRE(object.IsActiveSelf() == isShown);
            if (isShown) REQUIRE(IsAsAuthored(panel));
        }

        // The pointer is taken while the object still exists and afterwards serves only to ask for
        // leftovers. Null is asked for too, in case an animation has outlived its widget.
        const Transform* widget = &object.GetTransform();
        DestroyNow(&object);
        REQUIRE_FALSE(VeskTweenerManager::getInstance().IsTweening());
        REQUIRE_FALSE(Animations().IsTweening(widget));
        REQUIRE_FALSE(Animations().IsTweening(nullptr));
    }
}

TEST_CASE("panel: a page rests as last asked, with its authored look, while its panel fades and hides") {
    Stage stage;
    DefineFade();
    std::mt19937 random(5);

    for (int round = 0; round < 600; ++round) {
        CAPTURE(round);
        UISerialized& panel = AddFadingPanel(stage, Effect{round % 3}, Effect{round / 3 % 3});
        // With the panel's two effects this makes four digits in base 3, or 81 combinations, and
        // 600 rounds go through all of them at least seven times.
        UISerialized& page = AddFadingPanel(stage, Effect{round / 9 % 3}, Effect{round / 27 % 3});
        page.Owner().SetParent(&panel.Owner(), false);

        bool isPageShown = true;
        for (int calls = 1 + random() % 8; calls > 0; --calls) {
            UISerialized& asked = random() % 2 ? page : panel;
            const bool isShown = random() % 2;
            if (isShown) asked.Visible();
            else asked.Hidden();
            // Only calls on the page itself count. Hiding the panel around it must not change what
            // the page was last asked to be.
            if (&asked == &page) isPageShown = isShown;
            Advance(random() % 10);
        }

        // The panel is shown at the end in any case, since the page's own state is judged once the
        // effects around it have run out.
        panel.Visible();
        Advance(20);
        REQUIRE(page.Owner().IsActiveSelf() == isPageShown);
        REQUIRE(IsAsAuthored(panel));
        if (isPageShown) REQUIRE(IsAsAuthored(page));

        // A page shown below an inactive panel must not leave a tween behind when both are
        // destroyed.
        panel.Owner().SetActive(false);
        page.Visible();
        DestroyNow(&panel.Owner());
        REQUIRE_FALSE(VeskTweenerManager::getInstance().IsTweening());
    }
}

TEST_CASE("panel: whatever its hide has moved, scaled or faded, it comes back as it was") {
    const struct {
        const char* track; // of a UI animation for both ways, or null for a tween group that hides
        ETweenPropertyType hidden = ETweenPropertyType::UserDef;
    } cases[] = {
        {R"("type": 0, "from": [-300], "to": [0])"},
        {R"("type": 0, "from": [-300], "to": [0], "bLocal": false)"},
        {R"("type": 2, "from": [-1, -1, -1], "to": [0])"},
        {R"("type": 5, "from": [0], "to": [1])"},
        {nullptr, ETweenPropertyType::Position},
        {nullptr, ETweenPropertyType::Scale},
        {nullptr, ETweenPropertyType::Alpha},
    };
    Stage stage;
    for (const auto& row : cases) {
        CAPTURE(row.track);
        CAPTURE(row.hidden);
        SceneObject& object = stage.Add<UIImage>({0, 0, 10, 10}).Owner();
        auto& alpha = object.Add<AlphaGroup>();
        auto& group = object.Add<TweenerGroup>();
        auto& panel = object.Add<UISerialized>();
        panel.UIEventDatas = {UIEventData(), UIEventData()};

        if (row.track) {
            Define(R"({"nID": 1, "Parameters": [{"bLocal": true, "time": 0.2, "loop": 1, )" + std::string(row.track) +
                "}]}");
            // One animation serves both ways, so whatever the hide has changed lies at the track's
            // `from` when the show begins.
            panel.UIEventDatas[0]->animationID = panel.UIEventDatas[1]->animationID = 1;
            panel.UIEventDatas[1]->bReverse = true;
        } else {
            VeskTweenerParam hide(nullptr, 0.2f, {1, 1, 1}, {}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
            hide.property = row.hidden;
            // The same tween twice changes one property from two sides, so what is put back must
            // be the value from before both. There is no show effect here, so nothing else would
            // cover up a value left behind.
            group.Groups.emplace_back().Propertys = {hide, hide};
            panel.UIEventDatas[1]->tweenGroup = &group;
        }

        const Vector3 place = object.GetTransform().LocalPosition();
        // The hide takes 0.2 s, or 7 frames. Twenty let it finish, while three stop it halfway, so
        // the next round shows a panel that is still active and partly hidden. The rounds before
        // and after check that such a break leaves no trace.
        for (int framesOfHide : {20, 20, 3, 20}) {
            panel.Visible();
            Advance(20);
            CHECK(object.IsActiveSelf());
            CHECK(object.GetTransform().LocalPosition() == place);
            CHECK(object.GetTransform().LocalScale() == Vector3::One);
            CHECK(alpha.alpha == 1);

            panel.Hidden();
            Advance(framesOfHide);
            CHECK(object.IsActiveSelf() == (framesOfHide < 7));
        }
        DestroyNow(&object);
    }
}

TEST_CASE("panel: one that is closed while it opens goes on from where it is, and opens as a whole later") {
    Stage stage;
    DefineFade();
    for (const Effect effect : {Effect::Tween, Effect::Animation}) {
        UISerialized& panel = AddFadingPanel(stage, effect, effect);
        panel.Visible();
        Advance(2);
        const float alpha = AlphaGroup::AlphaOf(&panel.Owner()), x = panel.GetTransform().Position().x;
        // The full alpha is 0.8, so a value below 0.7 makes sure that the panel is still fading
        // in; otherwise the next checks would prove nothing.
        REQUIRE(alpha < 0.7f);

        panel.Hidden();
        // No frame has passed since the hide was asked for, so a jump to the start of the hide's
        // own ramp would be seen here.
        CHECK(AlphaGroup::AlphaOf(&panel.Owner()) == doctest::Approx(alpha));
        CHECK(panel.GetTransform().Position().x == doctest::Approx(x));
        Advance(20);
        // The look is already back while the panel is hidden, so the next show starts from the
        // authored values and not from the faded ones.
        CHECK(IsAsAuthored(panel));
        panel.Visible();
        Advance(20);
        CHECK(IsAsAuthored(panel));
        DestroyNow(&panel.Owner());
    }
}

TEST_CASE("panel: a further hide lets the first one go on, and a hide below a hidden panel takes effect at once") {
    Stage stage;
    DefineFade();
    for (const Effect effect : {Effect::Tween, Effect::Animation}) {
        CAPTURE(static_cast<int>(effect));
        UISerialized &panel = AddFadingPanel(stage, effect, effect), &page = AddFadingPanel(stage, effect, effect);
        page.Owner().SetParent(&panel.Owner(), false);
        // Five hides at 3 frames each make 15 frames, enough for the 0.4 s tween, which needs 13.
        // If each call began anew, the last one would have had only 3 frames and the panel would
        // still be active.
        for (int tap = 0; tap < 5; ++tap) {
            panel.Hidden();
            Advance(3);
        }
        CHECK(!panel.Owner().IsActiveSelf());

        // No Advance follows: below an inactive panel there is nothing to see of an effect, so the
        // page must be off as soon as the call returns.
        page.Hidden();
        CHECK(!page.Owner().IsActiveSelf());
        DestroyNow(&panel.Owner());
    }
}

TEST_CASE("panel: it is hidden by its own animation, whatever plays on the same object") {
    Stage stage;
    Define(R"({"nID": 1, "Parameters": [{"type": 2, "to": [0.1, 0.1, 0], "time": 0.2, "loop": 0}]},
        {"nID": 2, "Parameters": [{"type": 2, "to": [-0.5, -0.5, 0], "time": 0.1, "loop": 1}]})");
    SceneObject& root = stage.Add<UIImage>({0, 0, 10, 10}).Owner();
    Animations().CreatePlayAble(1, &root.GetTransform());
    UISerialized* pages[2];
    for (UISerialized*& page : pages) {
        page = &stage.Add<UIImage>({0, 0, 10, 10}, &root).Owner().Add<UISerialized>();
        page->UIEventDatas = {UIEventData(), UIEventData()};
        for (auto& data : page->UIEventDatas) {
            data->animationID = 2;
            // Both pages apply animation 2 to the root, where animation 1 plays already. Neither
            // the object nor the id tells them apart, so each page has to keep track of the
            // playable it started itself.
            data->ApplyRoot = &root.GetTransform();
        }
    }

    pages[0]->Hidden();
    pages[1]->Visible();
    Advance(10);
    CHECK(!pages[0]->Owner().IsActiveSelf());
    CHECK(pages[1]->Owner().IsActiveSelf());
    DestroyNow(&root);
    Animations().ClearPlayables();
}

namespace {
// Turns to the first page whenever the panel is hidden.
class FirstPageOpener : public Component {
    TYPE(FirstPageOpener, Component)
public:
    Ref<UISerialized> page;
    void OnDisable() override {
        // This runs while the panel is being switched off, so the page is shown below an inactive
        // parent. The reference is tested because the page may be gone by the time its panel is
        // destroyed.
        if (page) page->Visible();
    }
};
REGISTER(FirstPageOpener)
}

TEST_CASE("panel: a page that is first shown while its panel closes is visible later") {
    Stage stage;
    UISerialized& panel = AddFadingPanel(stage, Effect::Tween, Effect::Tween);
    UISerialized& page = AddFadingPanel(stage, Effect::Tween, Effect::Tween);
    // The page is off before it joins the panel, so the hook's call is the first time it is shown.
    page.Owner().SetActive(false);
    page.Owner().SetParent(&panel.Owner(), false);
    panel.Owner().Add<FirstPageOpener>().page = &page;

    panel.Hidden();
    Advance(20);
    panel.Visible();
    Advance(20);
    CHECK(page.Owner().Get<AlphaGroup>()->alpha == 0.8f);

    // A second round finds an authored alpha that was lost or replaced by a faded one during the
    // first show, as the page has to restore it again here.
    page.Hidden();
    Advance(20);
    page.Visible();
    Advance(20);
    CHECK(page.Owner().Get<AlphaGroup>()->alpha == 0.8f);
}

namespace {
// Shows or hides any of the panels when its own is shown or hidden.
class Meddler : public Component {
    TYPE(Meddler, Component)
public:
    // These are plain pointers, so the list has to be emptied and filled again before the next
    // calls once its panels are destroyed.
    static inline std::vector<UISerialized*> panels;
    static inline std::mt19937 random{7};
    static inline int callsLeft = 0;

    static void Meddle() {
        // A show or hide can set off a hook that calls another one, so the count is what ends the
        // chain. At zero or below the hooks do nothing, which keeps them quiet while panels are
        // set up, settled and destroyed.
        if (callsLeft-- <= 0) return;
        UISerialized& panel = *panels[random() % panels.size()];
        if (random() % 2) panel.Visible();
        else panel.Hidden();
    }
    void OnEnable() override { Meddle(); }
    void OnDisable() override { Meddle(); }
};
REGISTER(Meddler)
}

TEST_CASE("panel: nested ones whose hooks show and hide each other come back with their authored look") {
    Stage stage;
    DefineFade();
    auto& panels = Meddler::panels;
    auto& random = Meddler::random;
    for (int round = 0; round < 400; ++round) {
        CAPTURE(round);
        panels.clear();
        for (int depth = 0; depth < 4; ++depth) {
            UISerialized& panel = AddFadingPanel(stage, Effect(random() % 3), Effect(random() % 3));
            // Each panel goes below the one before it, so the four form a chain and hiding one
            // affects all below it.
            if (depth > 0) panel.Owner().SetParent(&panels.back()->Owner(), false);
            panels.push_back(&panel);
        }
        // The hooks come last, when all the panels are in the list they pick from.
        for (UISerialized* panel : panels) panel->Owner().Add<Meddler>();

        for (int calls = 1 + random() % 8; calls > 0; --calls) {
            // Ten calls are shared by the first one and the hooks it sets off. What remains can
            // still be used by hooks that run during the following frames, when a hide ends.
            Meddler::callsLeft = 10;
            Meddler::Meddle();
            Advance(random() % 10);
        }
        // The hooks are silenced before the final shows; otherwise one of them could hide a panel
        // again and the last check would not hold.
        Meddler::callsLeft = 0;
        Advance(20);

        for (UISerialized* panel : panels) panel->Visible();
        Advance(20);
        for (const UISerialized* panel : panels) REQUIRE(IsAsAuthored(*panel));
        DestroyNow(&panels[0]->Owner());
    }
}

TEST_CASE("panel: a hide with an unknown animation leaves it visible and warns") {
    Stage stage;
    log::Capture log;
    // Nothing defines animation 1 in this case, so the hide refers to an id that does not exist.
    UISerialized& panel = AddFadingPanel(stage, Effect::None, Effect::Animation);

    panel.Hidden();
    CHECK(panel.Owner().IsActiveSelf());
    CHECK(log.Has("stays visible"));
}

TEST_CASE("UI animation: a track finds its object by tag, then by registered name, then by name, below its widget") {
    SceneObject &panel = Scenes::Active().Add("panel"), &outsider = Scenes::Active().Add("outsider");
    SceneObject &tagged = panel.AddChild("tagged"), &registered = panel.AddChild("registered");
    SceneObject& icon = panel.AddChild("frame").AddChild("icon");
    // Two entries lead to the outsider, which is not below the panel. They have to be passed over:
    // tag 2 gives way to the name \"alias\", and the registered \"icon\" to the child of that
    // name, found two levels down.
    DyncmicTransformCollects::Collect(1, &tagged.GetTransform());
    DyncmicTransformCollects::Collect(2, &outsider.GetTransform());
    DyncmicTransformCollects::Collect("alias", &registered.GetTransform());
    DyncmicTransformCollects::Collect("icon", &outsider.GetTransform());

    const std::pair<std::string, SceneObject*> cases[] = {
        {R"("controllerTag": 1, "strControllerName": "alias")", &tagged},
        {R"("controllerTag": 2, "strControllerName": "alias")", &registered},
        {R"("strControllerName": "icon")", &icon},
        {R"("strControllerName": "missing")", nullptr},
        {R"("controllerTag": 2)", nullptr},
    };
    for (const auto& [fields, moved] : cases) {
        CAPTURE(fields);
        Define(R"({"nID": 1, "Parameters": [{"to": [100], "time": 1, "bFirstParent": false, )" + fields + "}]}");
        UIAnimatorPlayable* playable = Animations().CreatePlayAble(1, &panel.GetTransform());
        Advance(2);
        // Exactly the expected object may have moved. When nothing is found, the panel itself must
        // stay too, so there is no falling back to the widget.
        for (SceneObject* object : {&panel, &outsider, &tagged, &registered, &icon})
            CHECK((object->GetTransform().Position().x > 0) == (object == moved));
        // The rows share their objects, so the removal has to put the moved one back to 0, or the
        // next row would take it for moved.
        Animations().RemovePlayAble(playable, false);
    }
}

TEST_CASE("UI animation: it lasts until its last track ends, delays and first keys included") {
    Transform& widget = Scenes::Active().Add("widget").GetTransform();
    // The bind track ends at its last key, 3 s, and not after the 2 s between its keys. The other
    // track ends at its delay plus 2 s, so without a delay the first one decides, and with a delay
    // of 2 the result is 4.
    for (const auto& [delay, length] : {std::pair{"0", 3.0f}, {"2", 4.0f}}) {
        Define(R"({"nID": 1, "BindTracks": [{"dataDeclare": 0, "datas": [{"time": 1}, {"time": 3}]}],
            "Parameters": [{"time": 2, "delay": )" +
            std::string(delay) + "}]}");
        UIAnimatorPlayable* playable = Animations().CreatePlayAble(1, &widget);
        CHECK(playable->GetTrackDuration() == length);
        Animations().RemovePlayAble(playable, false);
    }
}

TEST_CASE("UI animation: removing a bind track puts its object to rest, also if a tween was moving it at the start") {
    Define(R"({"nID": 1, "BindTracks": [{"dataDeclare": 18, "datas": [
        {"time": 0, "propertys": [9, 0, 0,  2, 2, 2]}, {"time": 1, "propertys": [9, 9, 0,  3, 3, 3]}]}]})");
    Transform& widget = Scenes::Active().Add("parent").AddChild("widget").GetTransform();
    // The parent's scale makes the local place of 5 a different one in the world, so a mix-up of
    // the two when restoring would show.
    widget.Parent()->SetLocalScale({2, 2, 2});
    widget.SetLocalPosition({5, 0, 0});
    for (const auto& [type, rest] : {std::pair{ETweenPropertyType::Position, VeskTweenerProperty{5}},
             {ETweenPropertyType::Scale, VeskTweenerProperty{1, 1, 1}}}) {
        // Each tween starts at zero and is still on its way when the animation begins. What counts
        // as rest is therefore its end value, and not what the widget happens to have at that
        // moment.
        VeskTweenerParam arrival(&widget, 0.1f, {}, rest, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
        arrival.property = type;
        VeskTweenerManager::getInstance().addTween(arrival, 0);
    }

    UIAnimatorPlayable* playable = Animations().CreatePlayAble(1, &widget);
    Advance(10);
    // The track's scale runs from 2 to 3, so a value above 2 shows that it has its way over the
    // tween, which would end at 1.
    CHECK(widget.LocalScale().x > 2);
    Animations().RemovePlayAble(playable, false);
    CHECK(widget.LocalPosition() == Vector3{5, 0, 0});
    CHECK(widget.LocalScale() == Vector3::One);
}
