/*
 * Checks the text widgets: line breaking around punctuation, clickable links and their underlines,
 * colour gradients, shortened numbers, countdowns and speech bubbles. Most tests use a font with
 * fixed character sizes, so that wrapping, boxes and vertices can be worked out by hand. They set
 * a text or a width, step the stage where a mesh or a timer is involved, and compare the resulting
 * text, layout or mesh.
 */
#include "engine/ui/Stage.h"
#include "ui/widgets/text/BubbleText.h"
#include "ui/widgets/text/NumberTexts.h"
#include "ui/widgets/text/TextEffects.h"
#include "ui/widgets/text/TextPro.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <random>
#include <set>

using namespace morvane;
using doctest::Approx;

namespace {
// A text in which a wide character is 10 units square.
template<class T> T& AddMetricText(Stage& stage, float width, float height = 200) {
    T& text = stage.Add<T>({-width / 2, -height / 2, width, height});
    TextSettings settings = text.Settings();
    settings.font = &Font::Metric();
    settings.fontSize = 10;
    text.SetSettings(settings);
    return text;
}

std::string Repeated(std::string_view piece, size_t bytes) {
    std::string text;
    while (text.size() < bytes) text += piece;
    return text;
}

// Returns whether a line begins with a mark although the line above, which was wrapped, could spare a character.
bool HasAvoidableMark(const TextGenerator& layout) {
    const auto isMark = [](const TextGenerator::Character& c) {
        return c.code == U'，' || c.code == U'。' || c.code == U'」';
    };
    const auto& characters = layout.Characters();
    for (size_t i = 1; i < layout.Lines().size(); ++i) {
        const auto above = characters.begin() + layout.Lines()[i - 1].firstCharacter;
        const auto first = characters.begin() + layout.Lines()[i].firstCharacter;
        if (first == characters.end() || !isMark(*first) || first[-1].code == '\n') continue;
        // Moving a character down must leave at least one above. If the line above is 一。。,
        // everything after its first character is a mark, so nothing can be spared.
        if (!std::all_of(above + 1, first, isMark)) return true;
    }
    return false;
}
}

TEST_CASE("line breaking: the character before a mark moves down, with its marks and tags") {
    Stage stage;
    auto& text = AddMetricText<TextPro>(stage, 30);
    // Three characters fit in a line. In the second case 」 would lead, so 二 moves down together
    // with its mark 。 as well. Tags take no width, and the break goes inside the colour tag. The
    // last three cases stay as given: a mark at the start of the text, one after the owner's line
    // feed, and a line from which nothing can be taken.
    const std::pair<std::string, std::string> cases[] = {
        {"一二三，四", "一二\n三，四"},
        {"一二。」四", "一\n二。」四"},
        {"一<color=#FF0000>二三</color>，", "一<color=#FF0000>二\n三</color>，"},
        {"，一二三", "，一二三"},
        {"一二\n，三", "一二\n，三"},
        {"一。。。。。。", "一。。。。。。"},
    };
    for (const auto& [plain, broken] : cases) {
        text.SetText(plain);
        CHECK(text.GetText() == broken);
    }
}

TEST_CASE("line breaking: at any sequence of widths, no mark leads a line and the text is the owner's") {
    Stage stage;
    auto& text = AddMetricText<TextPro>(stage, 50);
    auto& fresh = AddMetricText<TextPro>(stage, 50);
    // The fixed seed gives the same texts in each run, so a failure can be reproduced.
    std::mt19937 random(3);
    const char* pieces[] = {
        "一", "二", "三", "四", "ab", " ", "，", "。", "」", "<b>五</b>", "<color=#00FF00>六</color>"};

    for (int round = 0; round < 100; ++round) {
        std::string plain;
        for (int i = 0; i < 40; ++i) plain += pieces[random() % std::size(pieces)];
        text.SetText(plain);

        for (int change = 0; change < 4; ++change) {
            const Vector2 size{static_cast<float>(random() % 120), 200};
            INFO(plain, " at ", size.x);
            text.GetRect().SetSizeDelta(size);
            REQUIRE_FALSE(HasAvoidableMark(text.Layout()));

            std::string restored = text.GetText();
            std::erase(restored, '\n');
            REQUIRE(restored == plain);

            // The fresh text is emptied before it is resized, so it breaks the whole text anew at
            // this width; equality shows that earlier widths do not affect the result.
            fresh.SetText("");
            fresh.GetRect().SetSizeDelta(size);
            fresh.SetText(plain);
            REQUIRE(text.GetText() == fresh.GetText());
        }
    }
}

TEST_CASE("line breaking: a clone and the preferred width know the owner's text") {
    Stage stage;
    auto& text = AddMetricText<TextPro>(stage, 30);
    text.SetText("一二三，四\n五");
    // Five characters of 10 units: the width of the owner's first line, not of the lines broken at
    // 30.
    CHECK(text.PreferredWidth() == Approx(50));

    auto& clone = *text.Owner().Clone(&stage.root).Get<TextPro>();
    clone.GetRect().SetSizeDelta({100, 100});
    CHECK(clone.GetText() == "一二三，四\n五");
}

TEST_CASE("links: each character of a link hits its link, and no other does") {
    Stage stage;
    ::Player player;
    auto& text = AddMetricText<LinkText>(stage, 100);
    text.onHrefClick().Add(&text, [](const std::string& name) { trace += name; });

    // The characters of the link "x" are x, 丁 and _, those of "y" are y. The last two tags are no links.
    text.SetText(
        "一 <a href=x>x丁xx<b>xx</b>丁丁_x</a>o<a href=y>yyy\nyy</a><a href=z></a> oo <a href=>o</a><a href=o>o");
    for (const auto& [width, alignment] : {std::pair{300.0f, TextAnchor::UpperLeft}, {45.0f, TextAnchor::MiddleCenter},
             {60.0f, TextAnchor::LowerRight}}) {
        TextSettings settings = text.Settings();
        settings.alignment = alignment;
        text.SetSettings(settings);
        text.GetRect().SetSizeDelta({width, 200});
        Stage::Step();
        REQUIRE(text.GetLinkInfo().size() == 3);

        const TextGenerator layout = text.Layout();
        for (const TextGenerator::Character& c : layout.Characters()) {
            if (c.code == '\n') continue;
            const TextGenerator::Line& line = layout.Lines()[c.line];
            player.Click({line.left + c.x + c.width / 2, line.top - line.height / 2});
            CHECK(Taken() == (c.code == 'y' ? "y" : c.code == 'x' || c.code == U'丁' || c.code == '_' ? "x" : ""));
        }
    }
}

TEST_CASE("links: a wrapped link has a box and an underline on each line") {
    Stage stage;
    auto& text = AddMetricText<LinkText>(stage, 40, 40);
    auto& underline = text.Owner().Add<UnderLine>();
    underline.SetLinkText(&text);
    text.SetText("一二<a href=a>三四五</a>六");
    text.SetLinkColor(Color::Green);
    text.SetLinkColor(" ");
    Stage::Step();

    const LinkText::HyperlinkInfo& link = text.GetLinkInfo().at(0);
    // Four characters fit in a line, so the link splits into 三四 and 五. The first box starts two
    // characters from the left edge, at -20 + 20 = 0.
    CHECK(link.boxes == std::vector<Rect>{{0, 10, 20, 10}, {-20, 0, 10, 10}});
    // These indexes count four vertices for each character: 2 * 4 = 8 is the first of 三, and 4 * 4
    // + 3 = 19 is the last of 五.
    CHECK(link.startIndex == 8);
    CHECK(link.endIndex == 19);

    // The mesh has six vertices for each quad, and the two underlines come after the six
    // characters, so quad 7 is the underline of the second line.
    REQUIRE(text.Mesh().VertexCount() == (6 + 2) * 6);
    CHECK(text.Mesh().Vertex(2 * 6).color == Color32(Color::Green));
    CHECK(text.Mesh().Vertex(7 * 6).position == Vector3{-20, -1, 0});
    CHECK(text.Mesh().Vertex(7 * 6 + 2).position == Vector3{-10, -2, 0});
}

TEST_CASE("links and line breaking: hostile strings of 100 KB are safe") {
    constexpr size_t Size = 100'000;
    Stage stage;
    auto& links = AddMetricText<LinkText>(stage, 100);
    links.Owner().Add<UnderLine>().SetLinkText(&links);

    // Tags that do not close give no link. In the third case, a search to the end from each of the
    // 10,000 opening tags would take very long. The fifth repeats a piece of 20 bytes, hence Size
    // / 20 links. The last mixes an enormous font size with bytes that are not valid UTF-8.
    const std::pair<std::string, size_t> cases[] = {
        {"<a href=x>" + Repeated("y", Size) + "</a>", 1},
        {"<a href=" + Repeated("y", Size), 0},
        {Repeated("<a href=x>", Size), 0},
        {Repeated("<", Size) + ">", 0},
        {Repeated("<a href=x>yyyyyy</a>", Size), Size / 20},
        {"<a href=x><size=2000000000>y\xFF</a>" + Repeated("<b>\xE4", Size), 1},
    };
    for (const auto& [text, count] : cases) {
        links.SetText(text);
        Stage::Step();
        CHECK(links.GetLinkInfo().size() == count);
    }

    auto& lines = AddMetricText<TextPro>(stage, 30);
    const std::string plain = Repeated("<color=#FF0000>一二三</color>，", Size);
    lines.SetText(plain);
    std::string restored = lines.GetText();
    std::erase(restored, '\n');
    CHECK(restored == plain);
}

TEST_CASE("gradient: the corners of the whole text take the four colours") {
    Stage stage;
    auto& text = AddMetricText<UIText>(stage, 100);
    auto& gradient = text.Owner().Add<ColorGradientText>();
    gradient.color1 = Color::Black;
    gradient.color2 = Color::Red;
    gradient.color3 = Color::Green;
    gradient.color4 = Color::Blue;
    text.SetText("abcd");
    Stage::Step();

    // Vertices 0, 1, 2 and 4 of a quad are its top left, top right, bottom right and bottom left.
    // The second of four equal characters spans a quarter to a half of the way from black to red,
    // hence 0.25 and 0.5.
    for (const auto& [vertex, color] : {std::pair{0, Color::Black}, {4, Color::Blue}, {6, {0.25f, 0, 0}},
             {7, {0.5f, 0, 0}}, {19, Color::Red}, {20, Color::Green}})
        CHECK(text.Mesh().Vertex(vertex).color == Color32(color));
}

TEST_CASE("number text: abbreviates by its type, once") {
    using enum HexText::ShowType;
    Stage stage;
    auto& text = AddMetricText<HexText>(stage, 100);
    // Small shortens from 10,000 and Big from 10,000,000. Digits are cut off, not rounded, so
    // 999999 becomes 999K. A text that is not just a number stays as it is.
    const std::tuple<HexText::ShowType, std::string, std::string> cases[] = {{Small, "9999", "9999"},
        {Small, "10000", "10K"}, {Small, "999999", "999K"}, {Small, "1000000", "1M"}, {Big, "9999999", "9999999"},
        {Big, "10000000", "10000K"}, {Big, "100000000", "100M"}, {None, "100000000", "100000000"},
        {Small, "20000 coins", "20000 coins"}};
    for (const auto& [type, given, shown] : cases) {
        text.numberShowType = type;
        text.SetText(given);
        const float width = text.PreferredWidth(); // for the layout, which comes first
        Stage::Step();
        // Forces another rebuild, which must not shorten the already shortened text.
        text.SetVerticesDirty();
        Stage::Step();
        CHECK(text.GetText() == shown);
        CHECK(text.PreferredWidth() == width);
    }

    text.SetCostNum(50, 120);
    CHECK(text.GetText() == "<color=#FF8C8C>50</color>/120");
}

TEST_CASE("countdown text: counts seven days of real time, and restarts from its own callback") {
    constexpr double Week = 7 * 24 * 3600;
    Stage stage;
    auto& text = AddMetricText<TimeDownText>(stage, 100);
    int ends = 0;
    theClock.timeScale = 0;
    // The callback sets a new end from inside the call that reports the old one. With false as the
    // second argument, the 3.5 seconds are shown as plain seconds.
    text.SetParam(theClock.unscaledTime + Week, true, {&text, [&](const UserData&) {
                                                           ++ends;
                                                           text.SetParam(theClock.unscaledTime + 3.5, false);
                                                       }});
    Stage::Step();
    // Hours do not roll over into days, and the fraction is cut off: a moment under 168 hours
    // shows 167:59:59.
    CHECK(text.GetText() == "167:59:59");

    theClock.unscaledTime += Week - 1.1;
    Stage::Step();
    CHECK(text.GetText() == "00:00:01");
    for (int frame = 0; frame < 60; ++frame) Stage::Step();
    CHECK(ends == 1);
    CHECK(text.GetText() == "3");
    theClock.timeScale = 1;
}

TEST_CASE("bubble: hides after its time, chatters from its queue, and is silent after Clear") {
    Stage stage;
    auto& bubble = stage.Add<BubbleText>({});
    UIText& label = stage.Add<UIText>({}, &bubble.Owner());
    bubble.label = &label;
    const auto listen = [&](int frames) {
        std::set<std::string> heard;
        while (frames-- > 0) {
            Stage::Step();
            if (bubble.IsShowing()) heard.insert(label.GetText());
        }
        return heard;
    };

    bubble.SetText("hello", 0.21f);
    listen(10);
    CHECK(bubble.IsShowing());
    // None of these five frames shows the bubble, so it must hide on the first frame after the
    // ten.
    CHECK(listen(5).empty());
    CHECK(bubble.GetTransform().LocalScale() == Vector3::Zero);

    bubble.bubbleShowTime = bubble.queueDuration = 0.05f;
    bubble.SetQueueText(std::vector<std::string>{"a", "b"});
    CHECK(listen(300) == std::set<std::string>{"a", "b"});
    bubble.Clear();
    CHECK(listen(50).empty());
}
