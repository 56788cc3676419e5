/*
 * Checks that tweens leave a widget's own position, scale, alpha, colour and pivot intact while
 * code, layouts and further plays change them. Tests build widgets, mostly on a Stage, describe
 * steps with Ramp, and start them through a Tweener, a TweenerGroup or the shared
 * VeskTweenerManager. Advance then lets time pass, so expected values follow from frame counts: a
 * frame is 20 ms and a Ramp takes ten of them. Many tests interrupt a play on purpose, as a half
 * finished effect is where its value is most easily mistaken for the widget's own.
 */
#include "engine/ui/controls/ScrollArea.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/layout/LinearGroup.h"
#include "engine/ui/Stage.h"
#include "ui/panel/UISerialized.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/list/ItemTemplates.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

// Updates the tweens before each stage step, so a check afterwards sees what layouts made of the
// tweened values. A count of 0 changes nothing, which lets tests interrupt a play before its first
// update.
static void Advance(int frames) {
    for (; frames > 0; --frames) {
        VeskTweenerManager::getInstance().update(20);
        Stage::Step();
    }
}

// Makes a linear step of 0.2 s: after 5 frames a ramp from -100 to 0 stands at -50. With useBackup
// the values are relative to the rest, as offsets for position and scale and as a factor for
// alpha; tests that want absolute values clear it. The target is null, so callers use a Tweener on
// the widget or set pController.
static VeskTweenerParam Ramp(ETweenPropertyType property, VeskTweenerProperty from, VeskTweenerProperty to) {
    VeskTweenerParam tween(nullptr, 0.2f, from, to, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    tween.property = property;
    tween.useBackup = true;
    return tween;
}

TEST_CASE("tweens: whenever code sets a value, effects that move, scale and fade by offsets return to it") {
    using enum ETweenPropertyType;
    Stage stage;
    std::mt19937 random(11);
    for (int round = 0; round < 200; ++round) {
        CAPTURE(round);
        auto& image = stage.Add<UIImage>({0, 0, 10, 10});
        auto& group = image.Owner().Add<AlphaGroup>();
        Tweener* ways[] = {&image.Owner().Add<Tweener>(), &image.Owner().Add<Tweener>()}; // in and out
        for (int way = 0; way < 2; ++way) {
            const auto factor = static_cast<float>(way);
            // Way 0 ends at the rest, with offsets of 0 and an alpha factor of 1. Way 1 ends away
            // from it, so reading the rest from the widget after that play would give a wrong
            // value.
            ways[way]->Propertys = {Ramp(Position, {way ? 0.0f : -100}, {way ? 100.0f : 0}),
                Ramp(Scale, {way ? 0.0f : -1}, {way ? -1.0f : 0}), Ramp(Alpha, {factor}, {1 - factor})};
        }

        // The centre of the 10 wide image is at 5. Values set later are at least 10, so x == 5
        // also tells the scale check below that nothing was set and the scale is still 1.
        float x = 5, alpha = 1;
        for (int play = 0; play < 12; ++play) {
            if (random() % 3 == 0) {
                x = std::uniform_real_distribution(10.0f, 90.0f)(random);
                alpha = x / 100;
                image.GetRect().SetAnchoredPosition({x, 0});
                image.GetTransform().SetLocalScale({x, 1, 1});
                group.alpha = alpha;
            }
            ways[play % 2]->PlayTween(0);
            // About two of three plays run to their end. The others get 0 to 11 frames, so the
            // next play or set value can land in the middle of one.
            Advance(random() % 3 ? 20 : static_cast<int>(random() % 12));
        }
        Advance(20);
        ways[0]->PlayTween(0);
        Advance(20);
        REQUIRE(image.GetRect().AnchoredPosition().x == doctest::Approx(x));
        REQUIRE(image.GetTransform().LocalScale().x == doctest::Approx(x == 5 ? 1 : x));
        REQUIRE(group.alpha == doctest::Approx(alpha));
        DestroyNow(&image.Owner());
    }
}

TEST_CASE("tweens: entries that slide in end where their layout puts them, also if it changes") {
    Stage stage;
    auto& column = stage.Add<VerticalGroup>({0, 0, 100, 200}).Owner();
    column.Get<VerticalGroup>()->SetControlSize(Axis::Vertical, false);
    std::vector<Tweener*> entries;
    for (int i = 0; i < 3; ++i) {
        auto& entry = stage.Add<UIImage>({0, 0, 20, 20}, &column).Owner().Add<Tweener>();
        entry.Propertys = {Ramp(ETweenPropertyType::Position, {-100}, {})};
        // The last entry waits 0.2 s and ends at 0.4 s, or frame 20, within the 25 frames given
        // below.
        entry.PlayTween(0.1f * static_cast<float>(i));
        entries.push_back(&entry);
    }
    auto places = [&] {
        std::vector<Vector3> all;
        for (const Tweener* entry : entries) all.push_back(entry->GetTransform().Position());
        return all;
    };
    Stage::Step(); // the first layout
    const auto begin = places();
    Advance(25);
    const auto rest = places();
    // This covers the waiting entries too: they stand at their from offset of -100 before their
    // delay is over.
    for (size_t i = 0; i < 3; ++i) CHECK(begin[i] == rest[i] - Vector3{100, 0, 0});
    CHECK(rest[0] != rest[1]);
    CHECK(rest[1] != rest[2]);

    // Resizing the column makes its layout give other places, and the slides have to end on those
    // instead of the old ones.
    UIRect::Of(column).SetSizeDelta({300, 100});
    for (Tweener* entry : entries) entry->PlayTween(0);
    Advance(20);
    const auto moved = places();
    CHECK(moved != rest);
    // A further layout must find nothing to move. An offset left in the entries' positions would
    // show up here.
    MarkLayoutForRebuild(UIRect::Of(column));
    Advance(2);
    CHECK(places() == moved);
}

// Waits 5 frames and fades for 10, so the fade is still waiting one frame after the call and over
// after 21.
static void FadeInLater(SceneObject& object) {
    auto& fade = object.Add<Tweener>();
    fade.Propertys = {Ramp(ETweenPropertyType::Alpha, {0}, {1})};
    fade.PlayTween(0.1f);
}

TEST_CASE("tweens: an entry that code dims while its fade waits is not seen before its turn") {
    Stage stage;
    auto& entry = stage.Add<UIImage>({0, 0, 20, 20}).Owner();
    auto& group = entry.Add<AlphaGroup>();
    FadeInLater(entry);
    // The group keeps 0.5 as its own alpha while the waiting fade's factor of 0 hides it. At the
    // end 0.5 * 1 is shown.
    group.alpha = 0.5f;
    Advance(1);
    CHECK(group.ShownAlpha() == 0);
    Advance(20);
    CHECK(group.ShownAlpha() == 0.5f);
}

TEST_CASE("tweens: what is activated below a waiting fade is not seen before its turn") {
    Stage stage;
    auto& panel = stage.Add<UIImage>({0, 0, 20, 20}).Owner();
    auto& page = stage.Add<UIImage>({0, 0, 20, 20}, &panel).Owner();
    const auto& group = page.Add<AlphaGroup>();
    // The page is inactive when the fade starts, so a fade that gathered only the active groups at
    // that time would miss it.
    page.SetActive(false);
    FadeInLater(panel);
    Advance(1);
    page.SetActive(true);
    Advance(1);
    CHECK(group.ShownAlpha() == 0);
    Advance(20);
    CHECK(group.ShownAlpha() == 1);
}

TEST_CASE("tweens: an entry that waits for its fade is not seen while its panel fades in") {
    Stage stage;
    auto& panel = stage.Add<UIImage>({0, 0, 20, 20}).Owner();
    auto& entry = stage.Add<UIImage>({0, 0, 10, 10}, &panel).Owner();
    const auto& group = entry.Add<AlphaGroup>();
    FadeInLater(entry); // begins first, as when a panel is opened again
    auto& fade = panel.Add<Tweener>();
    fade.Propertys = {Ramp(ETweenPropertyType::Alpha, {0}, {1})};
    fade.PlayTween(0);
    // At 80 ms the panel's fade stands at 0.4, but the entry has 20 ms left to wait and its own
    // factor of 0 has to win.
    Advance(4);
    CHECK(group.ShownAlpha() == 0);
    Advance(20);
    CHECK(group.ShownAlpha() == 1);
}

TEST_CASE("tweens: a badge that has faded out stays hidden while its panel fades") {
    Stage stage;
    SceneObject& panel = stage.Add<UIImage>({0, 0, 20, 20}).Owner();
    SceneObject& badge = stage.Add<UIImage>({0, 0, 10, 10}, &panel).Owner();
    panel.Add<AlphaGroup>();
    badge.Add<AlphaGroup>();
    auto fade = [](SceneObject& object, float from, float to) {
        auto& tweener = object.Add<Tweener>();
        tweener.Propertys = {Ramp(ETweenPropertyType::Alpha, {from}, {to})};
        tweener.PlayTween(0);
    };
    fade(badge, 1, 0);
    Advance(20);
    // The panel fades out, then in. The badge's 0 has to hold in each frame, also once the panel
    // is back at 1.
    for (const float from : {1.0f, 0.0f}) {
        fade(panel, from, 1 - from);
        for (int frame = 0; frame < 20; ++frame) {
            Advance(1);
            CHECK(AlphaGroup::AlphaOf(&badge) == 0);
        }
    }
    fade(badge, 0, 1);
    Advance(20);
    CHECK(AlphaGroup::AlphaOf(&badge) == 1);
}

TEST_CASE("tweens: a camera shakes around the place where its controller puts it in each frame") {
    Stage stage;
    auto& shake = Scenes::Active().Add("camera").Add<Tweener>();
    shake.Propertys = {Ramp(ETweenPropertyType::Position, {-1}, {})};
    shake.PlayTween(0);
    for (int frame = 0; frame < 20; ++frame) {
        const auto x = static_cast<float>(frame);
        // The position set here is the new rest. At frame 4, x is 4 and way is 0.5, so the camera
        // stands at 4 - 1 + 0.5 = 3.5, with no offset added up from earlier frames.
        shake.GetTransform().SetPosition({x, 0, 0});
        Advance(1);
        const float way = std::min(static_cast<float>(frame + 1) / 10, 1.0f);
        CHECK(shake.GetTransform().Position().x == doctest::Approx(x - 1 + way));
    }
    DestroyNow(&shake.Owner());
}

TEST_CASE("tweens: scrolled content that slides in is not pulled back meanwhile") {
    Stage stage;
    auto& view = stage.Add<ScrollView>({0, 0, 100, 100});
    UIRect& content = stage.Add<UIImage>({0, 0, 100, 100}, &view.Owner()).GetRect();
    content.SetAnchoredPosition({});
    view.SetContent(&content);
    Stage::Step();
    const float rest = content.Position().x;

    auto& slide = content.Owner().Add<Tweener>();
    slide.Propertys = {Ramp(ETweenPropertyType::Position, {-80}, {})};
    slide.PlayTween(0.1f);
    for (int frame = 0; frame < 20; ++frame) {
        Advance(1);
        // Frame n is checked after n + 1 updates, five of which go to the wait, hence n - 4: frame
        // 4 is still at rest - 80, frame 9 at rest - 40, and frame 14 at rest.
        const float way = std::clamp(static_cast<float>(frame - 4) / 10, 0.0f, 1.0f);
        CHECK(content.Position().x == doctest::Approx(rest + 80 * way - 80));
    }
}

TEST_CASE("tweens: a bar that slides in keeps its distance from the edge when its panel is resized") {
    Stage stage;
    UIRect& panel = stage.Add<UIImage>({0, 0, 400, 300}).GetRect();
    for (const bool isLocal : {true, false}) {
        UIRect& bar = stage.Add<UIImage>({-30, -20, 20, 20}, &panel.Owner()).GetRect();
        // Ties the bar to the panel's corner (1, 1). The rectangle starts at (-30, -20) and
        // measures 20 by 20, so its centre is at (-20, -10), the value checked below.
        bar.SetAnchors({1, 1}, {1, 1});
        VeskTweenerParam slide = Ramp(ETweenPropertyType::Position, {0, 100}, {});
        slide.pController = &bar;
        slide.bLocal = isLocal;
        for (const Vector2 size : {Vector2{300, 400}, {500, 200}, {400, 300}}) {
            VeskTweenerManager::getInstance().addTween(slide, 0);
            Advance(4);
            // Resizes after 4 of the slide's 10 frames, when an end place fixed in world space at
            // the start would no longer fit the corner.
            panel.SetSizeDelta(size);
            Advance(20);
            CHECK(Length(bar.AnchoredPosition() - Vector2{-20, -10}) < 1e-3f);
        }
    }
}

TEST_CASE("tweens: a step that has waited begins where a layout has put the widget meanwhile") {
    Stage stage;
    auto& image = stage.Add<UIImage>({0, 0, 10, 10});
    auto& tweener = image.Owner().Add<Tweener>();
    // The first step runs until 0.2 s, the second from 0.3 to 0.5 s. The image is moved at 0.1 s,
    // and the second step has to end at offset 0 from the new place.
    tweener.Propertys = {
        Ramp(ETweenPropertyType::Position, {-100}, {20}), Ramp(ETweenPropertyType::Position, {20}, {})};
    tweener.Propertys[1].delay = 0.3f;
    tweener.PlayTween(0);
    Advance(5);
    image.GetRect().SetAnchoredPosition({50, 0});
    Advance(30);
    CHECK(image.GetRect().AnchoredPosition() == Vector2{50, 0});
    CHECK(image.GetTransform().Position().x == doctest::Approx(stage.root.GetTransform().Position().x + 50));
}

TEST_CASE("tweens: steps without offset go on from one another, and stopping them restores the scale from before") {
    Stage stage;
    auto& tweener = stage.Add<UIImage>({0, 0, 10, 10}).Owner().Add<Tweener>();
    for (const float first : {0.0f, 1.0f}) { // a pop-in that grows too far, and a pulse
        tweener.Propertys = {Ramp(ETweenPropertyType::Scale, {first, first, 1}, {1.5f, 1.5f, 1}),
            Ramp(ETweenPropertyType::Scale, {1.5f, 1.5f, 1}, {1, 1, 1})};
        tweener.Propertys[1].delay = 0.2f;
        // Without useBackup the values are scales in themselves. With backupReover a stop brings
        // back the scale from before the play, here 1.
        for (VeskTweenerParam& step : tweener.Propertys) {
            step.useBackup = false;
            step.backupReover = true;
        }
        // Samples the middle of the first step, which is 0.75 for the pop-in and 1.25 for the
        // pulse, then the middle of the second, (1.5 + 1) / 2 = 1.25, and then the end.
        for (const auto& [frames, scale] : {std::pair(5, (first + 1.5f) / 2), {15, 1.25f}, {30, 1.0f}}) {
            CAPTURE(first);
            CAPTURE(frames);
            tweener.PlayTween(0);
            Advance(frames);
            CHECK(tweener.GetTransform().LossyScale().x == doctest::Approx(scale));
            tweener.StopTween();
            CHECK(tweener.GetTransform().LossyScale().x == 1);
        }
        for (VeskTweenerParam& step : tweener.Propertys) step.backupReover = false;
        // Stops from frame 8 to 13 fall on both sides of the change of steps at frame 10.
        for (int frames = 8; frames < 14; ++frames) { // played again in the middle
            tweener.PlayTween(0);
            Advance(frames);
            tweener.StopTween();
            tweener.PlayTween(0);
            Advance(30);
            CHECK(tweener.GetTransform().LossyScale().x == 1);
        }
    }
}

TEST_CASE("tweens: each play of two steps looks like the first, whenever the last one was stopped") {
    using enum ETweenPropertyType;
    Stage stage;
    VeskTweenerParam grow = Ramp(Scale, {1, 1, 1}, {1.2f, 1.2f, 1}), shrink = Ramp(Scale, {1.2f, 1.2f, 1}, {1, 1, 1});
    grow.useBackup = shrink.useBackup = false;
    // The first set works with offsets and ends 100 away from the rest. The second has absolute
    // scales, with a pivot step that plays beside them from the start.
    for (const auto& steps : {std::vector{Ramp(Position, {}, {-20}), Ramp(Position, {-20}, {100})},
             {grow, shrink, Ramp(Pivot, {}, {1, 1})}}) {
        auto& image = stage.Add<UIImage>({0, 0, 10, 10});
        auto& tweener = image.Owner().Add<Tweener>();
        tweener.Propertys = steps;
        tweener.Propertys[1].delay = 0.2f;
        std::vector<float> first;
        for (int stop = 25; stop > 0; --stop) {
            CAPTURE(stop);
            tweener.PlayTween(0);
            for (int frame = 0; frame < 25; ++frame) {
                // Read before the frame's Advance, so the first entry is what PlayTween shows
                // before any update. The pass with stop 25 fills the record that the later passes
                // are compared with.
                const float left = image.GetRect().WorldCorners()[0].x;
                if (stop == 25) first.push_back(left);
                CHECK(left == doctest::Approx(first[frame]));
                Advance(1);
            }
            tweener.PlayTween(0);
            Advance(stop);
            tweener.StopTween();
        }
    }
}

TEST_CASE("tweens: one that waits to take a widget back leaves the way there in sight") {
    Stage stage;
    for (const float delay : {0.0f, 0.2f}) {
        auto& image = stage.Add<UIImage>({0, 0, 10, 10});
        VeskTweenerParam grow = Ramp(ETweenPropertyType::Scale, {1, 1, 1}, {2, 2, 1}), shrink = grow;
        std::swap(shrink.from, shrink.to);
        // The wait is 0.2 s both times, first as the step's own delay, then as the argument of
        // addTween, and both have to look the same.
        shrink.delay = 0.2f - delay;
        grow.useBackup = shrink.useBackup = false;
        grow.pController = shrink.pController = &image;
        VeskTweenerManager::getInstance().addTween(grow, 0);
        VeskTweenerManager::getInstance().addTween(shrink, delay);
        // The shrink starts from scale 2, which would make the image 20 wide if it were shown
        // during the wait. The grow has to be seen instead: 10, 15 and 20 at frames 0, 5 and 10.
        for (const float width : {10, 15, 20, 15, 10}) {
            const auto corners = image.GetRect().WorldCorners();
            CHECK(corners[2].x - corners[0].x == doctest::Approx(width));
            Advance(5);
        }
    }
}

TEST_CASE("tweener group: a hide that interrupts a pop-in ends at nothing, not upside down") {
    Stage stage;
    Transform& panel = stage.Add<UIImage>({0, 0, 10, 10}).GetTransform();
    auto& groups = panel.Owner().Add<TweenerGroup>();
    groups.Groups.resize(2);
    groups.Groups[0].Propertys = {Ramp(ETweenPropertyType::Scale, {-1, -1}, {})};
    groups.Groups[1].Propertys = {Ramp(ETweenPropertyType::Scale, {}, {-1, -1})};
    for (const int frames : {5, 0, 20}) {
        groups.ForcePlay(0);
        Advance(frames);
        // The hide takes 1 off the scale at rest. Mistaking a half grown 0.5 for the rest would
        // end at -0.5, and mistaking the 0 of the first hide for it would end the second at -1.
        for (int hide = 0; hide < 2; ++hide) {
            groups.ForcePlay(1);
            Advance(20);
            CHECK(panel.LocalScale().x == doctest::Approx(0));
        }
        groups.ForcePlay(0);
        Advance(20);
        CHECK(panel.LocalScale().x == doctest::Approx(1));
    }
}

TEST_CASE("tweener group: a panel is shown from the same place, however often its hides interrupt that") {
    using enum ETweenPropertyType;
    Stage stage;
    auto& image = stage.Add<UIImage>({0, 0, 10, 10});
    image.Owner().Add<AlphaGroup>();
    auto& groups = image.Owner().Add<TweenerGroup>();
    groups.Groups.resize(2);
    groups.Groups[0].Propertys = {Ramp(Position, {-100}, {20}), Ramp(Position, {20}, {}), Ramp(Alpha, {}, {1})};
    groups.Groups[0].Propertys[1].delay = 0.2f;
    groups.Groups[1].Propertys = {Ramp(Position, {}, {100}), Ramp(Alpha, {1}, {})};
    std::vector<std::pair<float, float>> first;
    for (int frames = 25; frames > 0; --frames) {
        CAPTURE(frames);
        groups.ForcePlay(0);
        for (int frame = 0; frame < 25; ++frame) {
            const std::pair seen{image.GetTransform().Position().x, AlphaGroup::AlphaOf(&image.Owner())};
            if (frames == 25) first.push_back(seen);
            CHECK(seen.first == doctest::Approx(first[frame].first));
            CHECK(seen.second == doctest::Approx(first[frame].second));
            Advance(1);
        }
        // Cuts off a new show with two hides, each after the same number of frames, so the next
        // pass starts from a different unfinished state.
        for (const int16_t group : {0, 1, 1}) {
            groups.ForcePlay(group);
            Advance(frames);
        }
    }
}

TEST_CASE("tweens: a panel whose hide plays first is shown where it was") {
    Stage stage;
    auto& image = stage.Add<UIImage>({0, 0, 10, 10});
    auto& groups = image.Owner().Add<TweenerGroup>();
    groups.Groups.resize(2);
    groups.Groups[0].Propertys = {Ramp(ETweenPropertyType::Position, {-100}, {})};
    groups.Groups[1].Propertys = {Ramp(ETweenPropertyType::Position, {}, {100})};
    const float x = image.GetTransform().Position().x;
    // The first hide runs before any show has played. The last two follow each other and have to
    // end at x + 100, not at x + 200.
    for (const auto& [group, way] : {std::pair{1, 100}, {0, 0}, {1, 100}, {1, 100}}) {
        groups.ForcePlay(static_cast<int16_t>(group));
        Advance(20);
        CHECK(image.GetTransform().Position().x == doctest::Approx(x + static_cast<float>(way)));
    }
}

TEST_CASE("tweens: an item that is taken out of a panel while that pops in keeps its own size and place") {
    Stage stage;
    SceneObject& panel = stage.Add<UIImage>({0, 0, 100, 100}).Owner();
    UIRect& item = stage.Add<UIImage>({20, 0, 10, 10}, &panel).GetRect();
    const Vector3 place = item.Position();
    auto& popIn = panel.Add<Tweener>();
    popIn.Propertys = {Ramp(ETweenPropertyType::Scale, {-1, -1}, {}), Ramp(ETweenPropertyType::Position, {-100}, {})};
    popIn.PlayTween(0);
    Advance(5);
    // At frame 5 the panel has half its scale and is 50 off its place. The item has to leave with
    // its pose from before the pop-in, not with the shrunken one.
    item.Owner().SetParent(&stage.root);
    CHECK(Distance(item.Position(), place) < 1e-3f);
    CHECK(item.LossyScale().x == doctest::Approx(1));
}

TEST_CASE("tweens: two colour effects on one widget leave its own colour, whichever ends first") {
    Stage stage;
    for (const bool isFlashStopped : {false, true}) {
        auto& image = stage.Add<UIImage>({0, 0, 10, 10});
        image.SetColor(Color::Green);
        auto &pulse = image.Owner().Add<Tweener>(), &flash = image.Owner().Add<Tweener>();
        pulse.Propertys = {Ramp(ETweenPropertyType::Color, {1, 1, 1, 1}, {1, 0, 0, 1})};
        pulse.Propertys[0].loop = 0;
        flash.Propertys = {Ramp(ETweenPropertyType::Color, {0, 0, 1, 1}, {1, 1, 1, 1})};
        pulse.Propertys[0].backupReover = flash.Propertys[0].backupReover = true;

        pulse.PlayTween(0);
        // The image is already tinted when the flash starts, so the flash must not take that tint
        // for the image's own colour.
        Advance(3);
        flash.PlayTween(0);
        // With 20 frames the flash ends by itself. With 3 it is still running when the image is
        // disabled.
        Advance(isFlashStopped ? 3 : 20);
        image.Owner().SetActive(false);
        CHECK(image.GetColor() == Color::Green);
    }
}

TEST_CASE("items: a copy of an entry whose panel is fading in has the look that the entry has at rest") {
    Stage stage;
    SceneObject& panel = stage.Add<UIImage>({0, 0, 100, 100}).Owner();
    SceneObject& entry = stage.Add<UIImage>({0, 0, 10, 10}, &panel).Owner();
    entry.Add<AlphaGroup>().alpha = 0.5f;
    auto& fade = panel.Add<Tweener>();
    fade.Propertys = {Ramp(ETweenPropertyType::Alpha, {0}, {1}), Ramp(ETweenPropertyType::Color, {}, {1, 0, 0, 1})};
    fade.PlayTween(0);
    Advance(3);

    // The fade above the entry is 60 ms into its 200 ms here, and its blended alpha and tint must
    // not end up in the copy.
    const SceneObject& copy = CloneItem(entry, panel);
    CHECK(copy.Get<AlphaGroup>()->alpha == 0.5f);
    CHECK(copy.Get<UIImage>()->GetColor() == Color::White);
}
