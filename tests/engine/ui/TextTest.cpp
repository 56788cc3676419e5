/*
 * Checks text from line breaking to pixels. Most layout tests use the metric font, in which a
 * Latin character is half the font size wide, a Chinese one the full size, and a line as high as
 * the font size, so expected positions can be worked out by hand. They call TextGenerator
 * directly, while the tests of colours, events and texture growth put a UIText on a Stage and step
 * it. The last tests load real fonts and compare painted images.
 */
#include "Stage.h"

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/base/Utf8.h"
#include "engine/render/Texture.h"
#include "engine/scene/Random.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/text/UIText.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
// Requests a glyph of size 500 while a mesh is being modified, which makes the font's texture grow
// in the middle of a rebuild.
class HugeGlyph : public MeshModifier {
    TYPE(HugeGlyph, MeshModifier)
public:
    void ModifyMesh(MeshBuilder&) override { Font::Metric().Request("_", 500); }
};
REGISTER(HugeGlyph)

TextSettings Exact(int size = 10) {
    // At the default size of 10, a Latin character is 5 units wide and a Chinese one 10.
    TextSettings settings;
    settings.font = &Font::Metric();
    settings.fontSize = size;
    // Without overflow, lines below the rectangle would not be shown.
    settings.verticalOverflow = VerticalWrapMode::Overflow;
    return settings;
}

// Returns the raw text with '|' at each line break.
std::string Lines(std::string_view text, float width, const TextSettings& settings) {
    TextGenerator generator;
    generator.Populate(text, {0, 0, width, 1000}, settings);
    std::string result(text);
    for (size_t i = generator.Lines().size(); i-- > 1;)
        result.insert(static_cast<size_t>(generator.Lines()[i].start), "|");
    return result;
}
}

// A blank at the end of a line may hang over the edge: "one two " has 8 characters but fits a
// width of 7, while a width of 6 breaks after "one ". Valid tags take no width but stay in the raw
// text. A final line feed opens an empty last line.
TEST_CASE("text: lines break at blanks and around wide characters") {
    const struct {
        const char* text;
        float width; // in characters of half the size
        const char* lines;
    } cases[] = {
        {"one two three", 7, "one two |three"}, {"one two three", 8, "one two |three"},
        {"one two three", 6, "one |two |three"}, {"abcdefgh", 3, "abc|def|gh"}, {"a bcdefgh", 3, "a |bcd|efg|h"},
        {"a\nb\n", 50, "a\n|b\n|"}, {"", 5, ""}, {"汉字在任意处换行", 6, "汉字在|任意处|换行"},
        {"ab汉字cd ef", 4, "ab汉|字cd |ef"},
        {"<b>一</b>二<color=red>三</color>四", 4, "<b>一</b>二<color=red>|三</color>四"},
        {"一二</color>三", 4, "一二|</co|lor>|三"},               // an unmatched closing tag is literal text
        {" ab<size=20>c</size>", 3.9f, " |ab<size=20>|c</size>"}, // "abc" is moved, and is still too long
        {"a<b", 50, "a<b"}, {"wide", 0, "wide"},                  // width 0 disables wrapping
    };
    // Half the font size of 10 is 5 units, so a width of 7 is 35 units.
    for (auto& c : cases) CHECK(Lines(c.text, c.width * 5, Exact()) == c.lines);
}

// The reference is a greedy word wrap.
TEST_CASE("text: random strings break like a greedy word wrap") {
    // The fixed seed makes a failing round repeatable.
    Random dice(11);
    for (int round = 0; round < 300; ++round) {
        std::string text, expected;
        // No width is below 5 and no word is longer than 5, so a word never has to be split.
        const size_t width = static_cast<size_t>(dice.Range(5, 20));
        size_t used = 0;
        for (int words = dice.Range(1, 12); words > 0; --words) {
            const std::string word(static_cast<size_t>(dice.Range(1, 5)), 'x');
            // The word's own blank is left out of the comparison. With a width of 8 and "one "
            // placed, a word of 4 still fits, as 4 + 4 = 8; one of 5 does not. The first word of a
            // line never causes a break.
            if (used && used + word.size() > width) {
                expected += '|';
                used = 0;
            }
            text += word + ' ';
            expected += word + ' ';
            // Counts the blank too, so this can exceed the width by one, and then the next word
            // breaks.
            used += word.size() + 1;
        }
        CHECK(Lines(text, static_cast<float>(width) * 5, Exact()) == expected);
    }
}

// The first line holds a character of size 20 and the second just size 10, so height, position and
// alignment differ per line.
TEST_CASE("text: lines and glyph quads are positioned and aligned") {
    TextGenerator generator;
    TextSettings settings = Exact();
    settings.alignment = TextAnchor::MiddleRight;
    settings.lineSpacing = 2;
    const std::string text = "ab <size=20>一</size>\nc";
    generator.Populate(text, {0, 0, 100, 100}, settings);
    MeshBuilder mesh;
    generator.BuildMesh(mesh, Color::White, 1);

    REQUIRE(generator.Lines().size() == 2);
    const auto &first = generator.Lines()[0], &second = generator.Lines()[1];
    // With a line spacing of 2 the heights are 20 * 2 = 40 and 10 * 2 = 20. The block of 60 is
    // centred in 100, so it starts at 50 + 30 = 80, and the second line at 80 - 40 = 40.
    CHECK(first.height == doctest::Approx(40));
    CHECK(second.height == doctest::Approx(20));
    CHECK(first.top == doctest::Approx(80));
    CHECK(second.top == doctest::Approx(40));
    // The first line is 3 * 5 + 20 = 35 wide and the second 5, so right alignment in 100 puts them
    // at 65 and 95.
    CHECK(first.left == doctest::Approx(65));
    CHECK(second.left == doctest::Approx(95));
    CHECK(generator.Width() == doctest::Approx(35));
    REQUIRE(generator.QuadCharacters().size() == 4); // neither the blank nor the line feed
    REQUIRE(mesh.VertexCount() == 16);
    // The four vertices of a quad run from the upper left to the upper right, lower right and
    // lower left. The y axis points up.
    for (size_t quad = 0; quad < 4; ++quad) {
        const auto& shown = generator.Characters()[static_cast<size_t>(generator.QuadCharacters()[quad])];
        const int at = static_cast<int>(quad) * 4;
        const Vector3 upperLeft = mesh.Vertex(at).position, lowerRight = mesh.Vertex(at + 2).position;
        CHECK(mesh.Vertex(at + 1).position == Vector3{lowerRight.x, upperLeft.y, 0});
        CHECK(mesh.Vertex(at + 3).position == Vector3{upperLeft.x, lowerRight.y, 0});
        const auto& line = generator.Lines()[static_cast<size_t>(shown.line)];
        // The glyph must lie strictly inside its character's width and its line's height.
        CHECK(upperLeft.x > line.left + shown.x);
        CHECK(lowerRight.x < line.left + shown.x + shown.width);
        CHECK(upperLeft.y < line.top);
        CHECK(lowerRight.y > line.top - line.height);
    }
    // Offsets count bytes of the raw text: "ab " has 3 and the opening tag 9, so the fourth
    // character starts at 12.
    CHECK(generator.Characters()[3].start == 12);

    // Lines without height must not lead to a division by zero that spreads NaN or infinity into
    // the vertices.
    settings.lineSpacing = 0;
    generator.Populate(text, {0, 0, 100, 100}, settings);
    generator.BuildMesh(mesh, Color::White, 1);
    CHECK(std::isfinite(mesh.Vertex(0).position.y));
    settings.lineSpacing = 2;

    settings.verticalOverflow = VerticalWrapMode::Truncate;
    // The first line's 40 units fit into 50 but both lines' 60 do not, which leaves three glyphs.
    generator.Populate(text, {0, 0, 100, 50}, settings);
    CHECK(generator.ShownLineCount() == 1);
    generator.BuildMesh(mesh, Color::White, 1);
    // Three quads and not more, so BuildMesh replaces what the mesh held before.
    CHECK(mesh.VertexCount() == 12);
}

// Compares the chosen size with a trial of every size from 4 to 50. The flag marks rectangles too
// narrow for a whole word even at size 4: "1234/5678" is 18 wide there, but the rectangle 10. In
// that case size 10 wins, with two characters on each of five lines and a height of 50; size 11
// needs nine lines, which are 99 high.
TEST_CASE("text: best fit picks the largest size that fits") {
    const std::string words = "several words of a text that has to fit", cost = "1234/5678";
    const std::tuple<std::string, Vector2, bool> cases[] = {{words, {100, 40}, false}, {words, {300, 30}, false},
        {words, {60, 200}, false}, {words, {5, 5}, true}, {cost, {80, 40}, false}, {cost, {10, 80}, true}};
    for (const auto& [text, size, breaksWords] : cases) {
        CAPTURE(text);
        CAPTURE(size.x);
        TextSettings settings = Exact();
        settings.resizeTextForBestFit = true;
        settings.resizeTextMinSize = 4;
        settings.resizeTextMaxSize = 50;
        TextGenerator generator;
        generator.Populate(text, {0, 0, size.x, size.y}, settings);
        // If no size fits, as with the 5 by 5 rectangle, the minimum is expected.
        int best = 4;
        for (int tried = 4; tried <= 50; ++tried) {
            TextGenerator other;
            other.Populate(text, {0, 0, size.x, size.y}, Exact(tried));
            // A size counts as whole if each line starts the text or follows a blank, so that no
            // word is split.
            const bool isWhole = std::ranges::all_of(other.Lines(),
                [&](const auto& line) { return line.start == 0 || text[static_cast<size_t>(line.start) - 1] == ' '; });
            // Later sizes overwrite earlier ones, so the largest that fits wins even if a smaller
            // one does not fit.
            if (other.Height() <= size.y && other.Width() <= size.x && (isWhole || breaksWords)) best = tried;
        }
        CHECK(generator.FontSizeUsed() == best);
    }

    // The limits span the whole range of int, where a careless sum or difference of them would
    // overflow. At size 30 the "a" is 15 wide and 30 high, so the height decides.
    TextSettings extreme = Exact();
    extreme.resizeTextForBestFit = true;
    extreme.resizeTextMinSize = INT32_MIN;
    extreme.resizeTextMaxSize = INT32_MAX;
    TextGenerator generator;
    generator.Populate("a", {0, 0, 100, 30}, extreme);
    CHECK(generator.FontSizeUsed() == 30);
}

TEST_CASE("text: colour tags nest and keep the graphic's alpha") {
    Stage stage;
    UIText& text = stage.Add<UIText>({-50, -50, 100, 100});
    text.SetSettings(Exact());
    // The quads are a, b, c and d, then the 15 characters of the invalid tag.
    text.SetText("a<color=#FF0000>b<color=blue>c</color></color>d<color=nothing>");
    text.SetColor({1, 1, 1, 0.5f});
    Stage::Step();
    auto color = [&](int quad) { return text.Mesh().Vertex(quad * 4).color; };
    // An alpha of 0.5 is 127.5 of 255, rounded to 128. The tags' colours replace just red, green
    // and blue.
    CHECK(color(0) == Color32(255, 255, 255, 128));
    CHECK(color(3) == color(0));
    CHECK(color(1) == Color32(255, 0, 0, 128));
    CHECK(color(2) == Color32(0, 0, 255, 128));
    CHECK(text.Mesh().VertexCount() == 4 * (4 + 15)); // an invalid tag is drawn as text
}

TEST_CASE("text: reports its preferred size and raises its dirty events at once") {
    Stage stage;
    UIText& text = stage.Add<UIText>({-50, -50, 100, 100});
    text.SetSettings(Exact());
    int changes = 0;
    // Adding 1 for one event and 100 for the other tells them apart in a single sum: 101 means
    // that each was raised once.
    text.verticesDirtied.Add(&text, [&changes] { ++changes; });
    text.layoutDirtied.Add(&text, [&changes] { changes += 100; });
    text.SetText("0123456789 0123456789 01");
    CHECK(changes == 101);
    // Setting an equal text must raise nothing.
    text.SetText(text.GetText());
    CHECK(changes == 101);
    // All 24 characters on one line take 24 * 5 = 120. At the present width of 100, the first two
    // words would need 105, so the text takes two lines of 10.
    CHECK(text.PreferredWidth() == doctest::Approx(120));
    CHECK(text.PreferredHeight() == doctest::Approx(20));
    text.GetRect().SetSizeDelta({text.PreferredWidth(), 10}); // exactly the preferred width is enough
    CHECK(text.Layout().ShownLineCount() == 1);
}

// Texture coordinates are fractions of the texture's size, so those computed before the modifier
// ran are stale once the texture has grown.
TEST_CASE("text: is rebuilt when a mesh modifier makes the font's texture grow") {
    Stage stage;
    UIText& text = stage.Add<UIText>({-50, -50, 100, 100});
    text.SetSettings(Exact());
    text.SetText("a");
    text.Owner().Add<HugeGlyph>();
    const int version = Font::Metric().TextureVersion();
    Stage::Step();

    // Had the texture not grown, the next check would prove nothing.
    REQUIRE(Font::Metric().TextureVersion() != version);
    CHECK(text.Mesh().Vertex(0).uv0.y == Font::Metric().Find('a', 10).uv.Max().y);
}

// Paints a text, floods the shared font texture through a second text, then paints again. The
// first text never changes itself, so its picture must stay the same although its glyphs may have
// moved.
TEST_CASE("text: glyphs stay correct when the font's texture grows or is cleared") {
    Stage stage(600, 200);
    UIText& first = stage.Add<UIText>({-290, 0, 580, 90});
    first.SetFontSize(60);
    first.SetText("Morvane 战场");
    Stage::Step();

    CanvasPainter painter;
    Image before(600, 200, Color::Black), after = before;
    painter.Paint(before);
    // Makes sure that the text was painted, since two black images would also be equal.
    int covered = 0;
    for (const Color32& pixel : before.pixels) covered += pixel.r > 128;
    CHECK(covered > 3000);

    UIText& second = stage.Add<UIText>({-290, -90, 580, 20});
    const int version = Font::Default().TextureVersion();
    TextSettings settings;
    settings.fontSize = 40;
    settings.verticalOverflow = VerticalWrapMode::Overflow;
    second.SetSettings(settings);
    // Three rounds of 1600 characters each, none of them repeated.
    for (char32_t from : {0x4e00, 0x5600, 0x5e00}) { // more than the texture can hold at once
        std::string many;
        for (char32_t c = from; c < from + 1600; ++c) AppendCharacter(many, c);
        second.SetText(many);
        Stage::Step();
    }

    CHECK(Font::Default().TextureVersion() > version + 4);
    // The second text is hidden, so that both images show just the first.
    second.SetEnabled(false);
    painter.Paint(after);
    int different = 0; // allows for rounding, since the texture coordinates changed
    for (size_t i = 0; i < before.pixels.size(); ++i) different += std::abs(before.pixels[i].r - after.pixels[i].r) > 3;
    CHECK(different == 0);
}

TEST_CASE("fonts: report metrics, missing characters and unreadable files") {
    Font& font = Font::Default();
    CHECK(font.Has('A'));
    CHECK(font.Has(U'战'));
    CHECK(!font.Has(0x10fffd));
    // A missing character is still given an advance of one font size, so it takes up room in a
    // line.
    CHECK(font.Advance(0x10fffd) == 1);
    CHECK(font.Advance(U'战') == doctest::Approx(1));
    CHECK(font.Advance('i') < font.Advance('m'));
    const Glyph star = font.Find('*', 20);
    CHECK(star.box.width > 0.2f);
    CHECK(star.uv.width > 0);
    // The centre of a star is solid, so its texel must be nearly opaque if the coordinates point
    // at the right glyph.
    CHECK(font.GetTexture().GetSampler()(star.uv.Center()).a > 200);

    log::Capture log;
    CHECK(!Font::FromFiles("none", {"/no/such/font.ttf"}));
    CHECK(log.Has("/no/such/font.ttf"));
}

TEST_CASE("fonts: a glyph that damage has made gigantic is not drawn") {
    std::string file = ReadFileOrThrow("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
    // The two bytes to change start six bytes after the beginning of this marker.
    const size_t magic = file.find("\x5f\x0f\x3c\xf5");
    file[magic + 6] = 0; // The units per em, which were 2048, become 64.
    file[magic + 7] = 64;

    Font* font = Font::FromBytes("damaged", file);
    REQUIRE(font);
    // With 64 units instead of 2048, glyphs grow 32 times: size 20 comes out like 640 and is still
    // drawn, but size 500 like 16000, which yields an empty box.
    CHECK(font->Find('A', 20).box.width > 0);
    CHECK(font->Find('A', 500).box.width == 0);
    DestroyNow(font);
}
