/*
 * Checks where layout groups and size fitters put rectangles. A test builds a small tree, lets a
 * step or a forced rebuild arrange it, and compares the places as measured from the parent's upper
 * left corner. Expected values come from a simple model of its own for random rows and columns,
 * and from worked-out numbers elsewhere. The later tests nest groups, fitters and wrapping texts,
 * where a height is not known before the width has been given.
 */
#include "Stage.h"

#include "engine/base/Json.h"
#include "engine/scene/Random.h"
#include "engine/ui/layout/ContentSizeFitter.h"
#include "engine/ui/layout/GridGroup.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LinearGroup.h"
#include "engine/ui/text/UIText.h"

#include <doctest/doctest.h>

using namespace engine;

// Returns the rectangle's position within its parent, measured from the upper left corner.
static Rect FromUpperLeft(const UIRect& rect) {
    const auto& parent = static_cast<const UIRect&>(*rect.Parent());
    const Rect& own = rect.LocalRect();
    return {rect.LocalPosition().x + own.x - parent.LocalRect().x,
        parent.LocalRect().Max().y - rect.LocalPosition().y - own.Max().y, own.width, own.height};
}

// Compares opposite corners, so an error in the size shows up as well as one in the position.
static bool IsPlace(const Rect& a, const Rect& b) {
    return Distance(a.Min(), b.Min()) < 0.01f && Distance(a.Max(), b.Max()) < 0.01f;
}

// Computes the sizes in a row by handing out room in small steps: first toward the preferred sizes, in proportion to
// what each lacks, then to the flexible members by their shares.
static std::vector<double> Pour(const std::vector<LayoutSizes>& members, double room) {
    std::vector<double> sizes;
    double lacking = 0, shares = 0;
    for (auto& member : members) {
        sizes.push_back(member.min);
        room -= member.min;
        lacking += member.preferred - member.min;
        shares += member.flexible;
    }
    constexpr int Drops = 1000;
    // When the minimums alone exceed the room, both amounts are 0 and the members keep their
    // minimum. The flexible share starts once every preferred size is met.
    const double first = std::clamp(room, 0.0, lacking), rest = std::max(room - lacking, 0.0);
    for (int drop = 0; drop < Drops; ++drop)
        for (size_t i = 0; i < members.size(); ++i) {
            // The tests for 0 avoid a division by zero when no member lacks anything or none is
            // flexible.
            if (lacking > 0) sizes[i] += first / Drops * (members[i].preferred - members[i].min) / lacking;
            if (shares > 0) sizes[i] += rest / Drops * members[i].flexible / shares;
        }
    return sizes;
}

TEST_CASE("layout: rows and columns share out their room") {
    Random dice(4);
    for (int round = 0; round < 200; ++round) {
        Stage stage;
        const bool isRow = round % 2;
        const Axis line = isRow ? Axis::Horizontal : Axis::Vertical;
        LinearGroup& group = isRow ? static_cast<LinearGroup&>(stage.Add<HorizontalGroup>({0, 0, 300, 200}))
                                   : stage.Add<VerticalGroup>({0, 0, 300, 200});
        // The order is left, bottom, right, top, so the 5 is the upper padding.
        const Vector4 padding{dice.Range(0.0f, 20.0f), dice.Range(0.0f, 20.0f), dice.Range(0.0f, 20.0f), 5};
        group.SetPadding(padding);
        group.SetSpacing(dice.Range(0.0f, 10.0f));
        const int anchor = dice.Range(0, 9);
        group.SetChildAlignment(static_cast<TextAnchor>(anchor));

        std::vector<LayoutSizes> members;
        std::vector<UIRect*> rects;
        for (int i = dice.Range(1, 6); i > 0; --i) {
            LayoutElement& element = stage.Add<LayoutElement>({0, 0, 10, 10}, &group.Owner());
            const float min = dice.Range(0.0f, 40.0f);
            const LayoutSizes sizes{min, min + dice.Range(0.0f, 60.0f), dice.Range(0, 3) ? 0 : dice.Range(0.5f, 3.0f)};
            element.SetLayoutSizes(line, sizes);
            // Across the line, 30 fits within the padding in every round and nothing is flexible,
            // so the children must come out exactly 30 thick.
            element.SetLayoutSizes(isRow ? Axis::Vertical : Axis::Horizontal, {10, 30, 0});
            // Children that are ignored or inactive are not recorded, so they must take up neither
            // room nor a gap.
            if (dice.Range(0, 6) == 0) element.SetIgnoreLayout(true);
            else if (dice.Range(0, 6) == 0) element.Owner().SetActive(false);
            else {
                members.push_back(sizes);
                rects.push_back(&element.GetRect());
            }
        }
        Stage::Step();
        // The number of gaps is one less than that of the members, which has no meaning for none.
        if (members.empty()) continue;

        const double gaps = group.Spacing() * (static_cast<double>(members.size()) - 1);
        const double room = isRow ? 300 - padding.x - padding.z : 200 - padding.y - padding.w;
        const std::vector<double> sizes = Pour(members, room - gaps);
        double used = gaps;
        for (double size : sizes) used += size;
        // The nine anchors run row by row. Anchor 5 gives 5 % 3 = 2 and so 1.0, the right end, for
        // a row, and 5 / 3 = 1 and so 0.5, the middle, for a column.
        const double alignment = (isRow ? anchor % 3 : anchor / 3) / 2.0;
        // Room is left over when no member is flexible. When the members need more than there is,
        // the line starts at the padding, whatever the alignment.
        double offset = (isRow ? padding.x : padding.w) + std::max(room - used, 0.0) * alignment;
        for (size_t i = 0; i < rects.size(); ++i) {
            const Rect place = FromUpperLeft(*rects[i]);
            CHECK((isRow ? place.x : place.y) == doctest::Approx(offset).epsilon(0.001));
            CHECK((isRow ? place.width : place.height) == doctest::Approx(sizes[i]).epsilon(0.001));
            CHECK((isRow ? place.height : place.width) == doctest::Approx(30));
            offset += sizes[i] + group.Spacing();
        }
    }
}

TEST_CASE("layout: a row keeps or stretches its children's sizes") {
    Stage stage;
    HorizontalGroup& row = stage.Add<HorizontalGroup>({0, 0, 300, 100});
    UIRect &a = stage.Add<LayoutElement>({0, 0, 40, 20}, &row.Owner()).GetRect(),
           &b = stage.Add<LayoutElement>({0, 0, 60, 30}, &row.Owner()).GetRect();
    // Without control, the children keep their own sizes and the group just places them.
    row.SetControlSize(Axis::Horizontal, false);
    row.SetControlSize(Axis::Vertical, false);
    Stage::Step();
    CHECK(IsPlace(FromUpperLeft(a), {0, 0, 40, 20}));
    CHECK(IsPlace(FromUpperLeft(b), {40, 0, 60, 30}));
    row.SetExpand(Axis::Horizontal, true); // the cells grow, but the children do not
    row.SetChildAlignment(TextAnchor::MiddleCenter);
    Stage::Step();
    // The 200 units left over are split evenly, giving cells of 140 and 160. Centred in them, a
    // starts at (140 - 40) / 2 = 50 and b at 140 + (160 - 60) / 2 = 190.
    CHECK(IsPlace(FromUpperLeft(a), {50, 40, 40, 20}));
    CHECK(IsPlace(FromUpperLeft(b), {190, 35, 60, 30}));
    row.SetControlSize(Axis::Horizontal, true);
    Stage::Step();
    // Under control, the children's own widths no longer count. Neither element asks for a width,
    // so both get half of 300. The height is still their own.
    CHECK(IsPlace(FromUpperLeft(a), {0, 40, 150, 20}));
    // The order among siblings decides the places, so b moves to the front and a to the second
    // half.
    b.Owner().SetSiblingIndex(0);
    Stage::Step();
    CHECK(IsPlace(FromUpperLeft(a), {150, 40, 150, 20}));
}

TEST_CASE("layout: a grid places its cells by constraint, start corner and axis") {
    Stage stage;
    GridGroup& grid = stage.Add<GridGroup>({0, 0, 320, 200});
    grid.SetPadding({10, 0, 10, 5});
    grid.SetSpacing({10, 20});
    std::vector<UIRect*> cells;
    for (int i = 0; i < 7; ++i) cells.push_back(&stage.Add<LayoutElement>({0, 0, 1, 1}, &grid.Owner()).GetRect());
    for (int perLine = 1; perLine < 12; ++perLine) { // cells of 1/n of the width give n columns
        // The cells and the gaps of 10 fill the inner width of 300 exactly: three cells of 93.33
        // and two gaps. Rounding must not push the last column into the next line.
        grid.SetCellSize({(300 - 10 * static_cast<float>(perLine - 1)) / static_cast<float>(perLine), 30});
        Stage::Step();
        for (int i = 0; i < 7; ++i) {
            const Vector2 cell = grid.CellSize();
            // Rows are 30 + 20 = 50 apart and start below the upper padding of 5.
            const Rect expected{10 + static_cast<float>(i % perLine) * (cell.x + 10),
                5 + static_cast<float>(i / perLine) * 50, cell.x, 30};
            CHECK(IsPlace(FromUpperLeft(*cells[static_cast<size_t>(i)]), expected));
        }
    }

    grid.SetCellSize({40, 30});
    grid.SetPadding({});
    using Corner = GridGroup::Corner;
    const struct {
        GridConstraint constraint;
        int count;
        Corner corner;
        Axis axis;
        // The cells of the first, second and seventh child. Seven children in three columns need
        // three rows, so the last one stands alone at column 0, row 2. A start corner on the right
        // or below mirrors this within the cells in use.
        Vector2 first, second, last; // column and row
    } cases[] = {
        {GridConstraint::FixedColumnCount, 3, Corner::UpperLeft, Axis::Horizontal, {0, 0}, {1, 0}, {0, 2}},
        {GridConstraint::FixedColumnCount, 3, Corner::UpperRight, Axis::Horizontal, {2, 0}, {1, 0}, {2, 2}},
        {GridConstraint::FixedColumnCount, 3, Corner::LowerLeft, Axis::Horizontal, {0, 2}, {1, 2}, {0, 0}},
        {GridConstraint::FixedRowCount, 2, Corner::UpperLeft, Axis::Vertical, {0, 0}, {0, 1}, {3, 0}},
        {GridConstraint::FixedRowCount, 2, Corner::LowerRight, Axis::Vertical, {3, 1}, {3, 0}, {0, 1}},
        {GridConstraint::FixedRowCount, 3, Corner::UpperLeft, Axis::Horizontal, {0, 0}, {1, 0}, {0, 2}},
    };
    for (auto& c : cases) {
        grid.SetConstraint(c.constraint);
        grid.SetConstraintCount(c.count);
        grid.SetStartCorner(c.corner);
        grid.SetStartAxis(c.axis);
        Stage::Step();
        // With 40 by 30 cells and gaps of 10 and 20, both columns and rows are 50 apart. The block
        // of cells stays at the upper left, even when the filling starts at another corner.
        auto at = [](const Vector2& cell) { return Rect{cell.x * 50, cell.y * 50, 40, 30}; };
        CHECK(IsPlace(FromUpperLeft(*cells[0]), at(c.first)));
        CHECK(IsPlace(FromUpperLeft(*cells[1]), at(c.second)));
        CHECK(IsPlace(FromUpperLeft(*cells[6]), at(c.last)));
    }

    // Authored values bypass the setter.
    grid.SetConstraint(GridConstraint::FixedColumnCount);
    // The last case left the grid filling row by row from the upper left. A count of 0 must act
    // like 1, which puts the seventh child in row 6, and the largest int must give a single row
    // without overflowing.
    for (auto [json, lastRow] :
        {std::pair(R"({"constraintCount": 0})", 6), {R"({"constraintCount": 2147483647})", 0}}) {
        REQUIRE(ReadJsonFields(json, GridGroup::type.fields(), &grid) == "");
        // Writing the field directly does not go through a setter, so the rebuild is asked for
        // explicitly.
        ForceRebuildLayoutImmediate(grid.GetRect());
        CHECK(FromUpperLeft(*cells[6]).y == doctest::Approx(lastRow * 50));
    }
}

// A speech bubble that grows with its text, whose height depends on the width that the bubble gives it.
TEST_CASE("layout: a size fitter resizes a rectangle to its content") {
    Stage stage;
    VerticalGroup& bubble = stage.Add<VerticalGroup>({0, 0, 120, 10});
    bubble.SetPadding({10, 10, 10, 10});
    ContentSizeFitter& fitter = bubble.Owner().Add<ContentSizeFitter>();
    fitter.SetFitMode(Axis::Vertical, FitMode::PreferredSize);
    UIText& text = stage.Add<UIText>({0, 0, 1, 1}, &bubble.Owner());
    TextSettings settings;
    settings.font = &Font::Metric();
    settings.fontSize = 10;
    text.SetSettings(settings);
    text.SetText("0123456789 0123456789 0123456789"); // 100 wide: one word per line
    Stage::Step();
    CHECK(IsPlace(FromUpperLeft(text.GetRect()), {10, 10, 100, 30}));
    // Three lines of 10 and the padding of 10 above and below make 50.
    CHECK(bubble.GetRect().Size() == Vector2{120, 50});
    text.SetText("short");
    Stage::Step();
    CHECK(bubble.GetRect().Size() == Vector2{120, 30});
    fitter.SetFitMode(Axis::Horizontal, FitMode::PreferredSize);
    Stage::Step();
    // The text is 25 wide when it need not wrap, and the padding adds 20.
    CHECK(bubble.GetRect().Size() == Vector2{45, 30});

    // The element with the higher priority wins for the sizes that it sets.
    LayoutElement& element = text.Owner().Add<LayoutElement>();
    // Replaces the 25 of the text, so the width is 60 + 20. The height is not set here and still
    // comes from the text.
    element.SetPreferredSize(Axis::Horizontal, 60);
    ForceRebuildLayoutImmediate(bubble.GetRect());
    CHECK(bubble.GetRect().Size() == Vector2{80, 30});
    // Gives the element the same priority as the text, so 25 wins over 5.
    element.SetLayoutPriority(0); // on a tie, the larger size wins
    element.SetPreferredSize(Axis::Horizontal, 5);
    ForceRebuildLayoutImmediate(bubble.GetRect());
    CHECK(bubble.GetRect().Size() == Vector2{45, 30});
}

namespace {
UIText& AddFittedText(Stage& stage, SceneObject& parent, const char* words) {
    // The height of 77 is arbitrary and must be replaced by the text's own fitter, which makes it
    // 10 per line. The width stays as it is or as a parent sets it.
    UIText& text = stage.Add<UIText>({0, 0, 100, 77}, &parent);
    TextSettings settings;
    settings.font = &Font::Metric();
    settings.fontSize = 10;
    text.SetSettings(settings);
    text.SetText(words);
    text.Owner().Add<ContentSizeFitter>().SetFitMode(Axis::Vertical, FitMode::PreferredSize);
    return text;
}
}

TEST_CASE("layout: rows that fit their own height stand below each other, and so do the columns around them") {
    Stage stage;
    VerticalGroup& list = stage.Add<VerticalGroup>({0, 0, 100, 10});
    // Leaves the heights to the fitters of the rows. The list reads them to place the rows and to
    // find its own height.
    list.SetControlSize(Axis::Vertical, false);
    list.Owner().Add<ContentSizeFitter>().SetFitMode(Axis::Vertical, FitMode::PreferredSize);
    std::vector<UIText*> rows;
    for (int i = 0; i < 3; ++i) rows.push_back(&AddFittedText(stage, list.Owner(), "short"));
    Stage::Step();
    CHECK(FromUpperLeft(rows[2]->GetRect()).y == 20);
    CHECK(list.GetRect().Size().y == 30);

    rows[0]->SetText("0123456789 0123456789 0123456789 0123456789");
    Stage::Step();
    // Compares with the height that the first row really got, so the check does not depend on
    // where the text wraps. One step must settle everything: the row has to grow before the rows
    // below it and the list are arranged.
    CHECK(FromUpperLeft(rows[2]->GetRect()).y == rows[0]->GetRect().Size().y + 10);
    CHECK(list.GetRect().Size().y == rows[0]->GetRect().Size().y + 20);
}

TEST_CASE("layout: a list gives a group room for a text that fits its own height") {
    Stage stage;
    VerticalGroup& list = stage.Add<VerticalGroup>({0, 0, 100, 300});
    std::vector<UIText*> texts;
    for (const char* words : {"0123456789 0123456789 0123456789 0123456789", "short"}) {
        VerticalGroup& bubble = stage.Add<VerticalGroup>({0, 0, 100, 10}, &list.Owner());
        // The outer list sets the heights of the bubbles, but a bubble leaves that of its text to
        // the text's fitter. The list thus has to learn the wrapped height through a group that
        // does not control it.
        bubble.SetControlSize(Axis::Vertical, false);
        texts.push_back(&AddFittedText(stage, bubble.Owner(), words));
    }
    Stage::Step();
    // The upper edge of the second text must touch the lower edge of the first. Had the list given
    // the first bubble too little room, the texts would overlap.
    CHECK(texts[1]->GetRect().WorldCorners()[1].y == texts[0]->GetRect().WorldCorners()[0].y);
}
