/*
 * Stacks the rows of the task panels downwards and sizes the panel to fit. Each layout keeps the
 * depth it has reached in CurrentHeight, places rows, has callbacks fill them and moves on by
 * heights and gaps. Pooled rows are taken by activating them, so UpdateUI has to free them before
 * InitUI hands them out again. A callback may destroy the layout or a row, so a Ref to the layout
 * is checked before its members are used again.
 */
#include "ui/widgets/layout/TaskLayouts.h"

#include "core/Logger.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(FightTaskLayout)
REGISTER(TaskRewardLayout)

static float HeightOf(const Ref<UIRect>& row) { return row ? row->Size().y : 0; }
static void SetHeight(UIRect& rect, float height) { rect.SetSizeWithCurrentAnchors(Axis::Vertical, height); }

// Puts the row under the parent, `depth` below its anchor. Its place across stays.
static void PutRow(const Ref<UIRect>& row, const Component& parent, float depth) {
    // Only the placement changes: an inactive row stays inactive until someone activates it.
    if (!row) return;

    if (row->Owner().Parent() != &parent.Owner()) row->Owner().SetParent(&parent.Owner());
    row->SetLocalScale({1, 1, 0});
    row->SetAnchoredPosition({row->AnchoredPosition().x, -depth});
}

static void FillRow(const TaskRowCallback& callback, const Ref<UIRect>& row) {
    if (row) callback(&row->Owner());
}

static void FreeRows(const TaskRows& rows) {
    for (const Ref<UIRect>& row : rows)
        if (row) row->Owner().SetActive(false);
}

// Finds the first free row but does not claim it. The caller has to activate the row before asking
// again, or it gets the same one.
UIRect* FightTaskLayout::GetAvaliable(const TaskRows& rows) {
    const auto free =
        std::ranges::find_if(rows, [](const Ref<UIRect>& row) { return row && !row->Owner().IsActiveSelf(); });
    return free == rows.end() ? nullptr : free->Get();
}

// ---- FightTaskLayout

struct FightTaskLayout::Section {
    Ref<UIRect> background, timer, empty;
    const TaskRows& bars;
    int count;
    float margin;
    TaskRowCallback onBackground, onTimer;
    IndexedTaskRowCallback onBar;

    float BarHeight() const { return bars.empty() ? 0 : HeightOf(bars.front()); }
};

std::optional<float> FightTaskLayout::PlaceSection(const Section& section) {
    const Ref<FightTaskLayout> self = this;
    const auto isGone = [&] { return !self || !section.background; };

    const auto available =
        std::ranges::count_if(section.bars, [](const Ref<UIRect>& row) { return row && !row->Owner().IsActiveSelf(); });
    if (section.count > available) Logger::Error("the layout '" + Name() + "' has too few task bars");
    // A negative count becomes 0, and one above the free bars is cut to them: 5 wanted with 3 free
    // gives 3.
    const auto count = static_cast<int>(std::clamp<int64_t>(section.count, 0, available));

    const float bar = section.BarHeight(), timer = HeightOf(section.timer);
    const float rows = count > 0 ? (bar + Spacing) * static_cast<float>(count) : HeightOf(section.empty) + Spacing;
    // With 3 bars of 40, a timer of 20, Spacing 5 and a margin of 30, the rows take 135 and the
    // background 135 + 30 + 20 + 20 = 205.
    const float height = rows + section.margin + bar / 2 + timer;
    // The background is placed by its middle, so only half its height is added here; InitUI adds
    // the other half for the main section.
    CurrentHeight += height / 2;
    PutRow(section.background, *this, CurrentHeight);
    SetHeight(*section.background, height);
    FillRow(section.onBackground, section.background);
    if (isGone()) return std::nullopt;

    // In the same example the bars lie at 80, 125 and 170, and with a TimeOffset of 20 the timer
    // lies at 195.
    float depth = bar / 2 + 2 * section.margin;
    for (int i = 0; i < count; ++i) {
        const Ref<UIRect> row = GetAvaliable(section.bars);
        if (!row) break;

        row->Owner().SetActive(true);
        PutRow(row, *section.background, depth);
        if (i == count - 1) {
            PutRow(section.timer, *section.background, depth + timer + Spacing + bar / 2 - TimeOffset);
            FillRow(section.onTimer, section.timer);
            if (isGone()) return std::nullopt;
        }
        // Measured before onBar, so a height that this callback sets does not move the bars below.
        depth += HeightOf(row) + Spacing;
        if (row) section.onBar(&row->Owner(), i);
        if (isGone()) return std::nullopt;
    }
    if (count > 0) return height;

    PutRow(section.empty, *section.background, depth);
    PutRow(section.timer, *section.background, depth + HeightOf(section.empty) + Spacing - timer);
    FillRow(section.onTimer, section.timer);
    return isGone() ? std::nullopt : std::optional(height);
}

void FightTaskLayout::UpdateUI(int mainCount, int fightCount, const Callbacks& callbacks) {
    FreeRows(MainTaskSubBar);
    FreeRows(FightTaskSubBar);
    InitUI(mainCount, fightCount, callbacks);
}

void FightTaskLayout::InitUI(int mainCount, int fightCount, Callbacks callbacks) {
    if (!MainTaskTopBar || !MainTaskBg || !FightTaskBg)
        return Logger::Error("the layout '" + Name() + "' needs its header and backgrounds");

    const float halfHeader = HeightOf(MainTaskTopBar) / 2;
    PutRow(MainTaskTopBar, *this, halfHeader);
    // For a header of 80 and Spacing 5 this gives 125, so the first background starts 45 below the
    // header's lower edge.
    CurrentHeight = halfHeader + HeightOf(MainTaskTopBar) + Spacing;

    const Ref<FightTaskLayout> self = this;
    FillRow(callbacks.mainHeader, MainTaskTopBar);
    if (!self || !MainTaskBg) return;

    const auto mainHeight = PlaceSection({&MainTaskBg->GetRect(), MainTaskTimeBar, EmptyMainTask, MainTaskSubBar,
        mainCount, MainBarSpace, {}, callbacks.mainTimer, callbacks.mainBar});
    if (!mainHeight || !FightTaskBg) return;
    CurrentHeight += *mainHeight / 2 + MiddleSpace;

    const Section fight{&FightTaskBg->GetRect(), FightTaskTimeBar, EmptyFightTask, FightTaskSubBar, fightCount,
        FightTaskSpace, callbacks.fightBackground, callbacks.fightTimer, callbacks.fightBar};
    // CurrentHeight is still the middle of the fight background here. Half a bar and
    // FightTaskSpace stay free below its lower edge.
    if (const auto height = PlaceSection(fight))
        SetHeight(UIRect::Of(Owner()), *height / 2 + CurrentHeight + fight.BarHeight() / 2 + FightTaskSpace);
}

// ---- TaskRewardLayout

constexpr TaskRewardRowType SingleRows[] = {TaskRewardRowType::TitleRow, TaskRewardRowType::ExtraRewardDivLineRow,
    TaskRewardRowType::ExtraRewardItemRow, TaskRewardRowType::ExtraCertainLevelRewardRow};

// A single row is returned even while it is active, a pooled one only if it is free.
UIRect* TaskRewardLayout::GetItems(TaskRewardRowType kind) const {
    switch (kind) {
    case TaskRewardRowType::TitleRow: return TitleRow.Get();
    case TaskRewardRowType::NormalRow: return GetAvaliable(NormalRow);
    case TaskRewardRowType::DivLineRow: return GetAvaliable(DivLineRow);
    case TaskRewardRowType::ExtraRewardDivLineRow: return ExtraRewardDivLineRow.Get();
    case TaskRewardRowType::ExtraRewardItemRow: return ExtraRewardItemRow.Get();
    case TaskRewardRowType::ExtraCertainLevelRewardRow: return ExtraCertainLevelRewardRow.Get();
    }
    return nullptr;
}

void TaskRewardLayout::UpdateUI(const IndexedTaskRowCallback& normalRow, int unlockedCount,
    const std::vector<TaskRewardRowType>& rows, const TaskRowCallback& extraReward, const TaskRowCallback& divider,
    const TaskRowCallback& certainLevel) {
    FreeRows(NormalRow);
    FreeRows(DivLineRow);
    for (const TaskRewardRowType kind : SingleRows)
        if (UIRect* row = GetItems(kind); row && std::ranges::find(rows, kind) == rows.end())
            row->Owner().SetActive(false);
    CurrentHeight = 100;
    InitUI(normalRow, unlockedCount, rows, extraReward, divider, certainLevel);
}

void TaskRewardLayout::InitUI(IndexedTaskRowCallback normalRow, int unlockedCount, std::vector<TaskRewardRowType> rows,
    TaskRowCallback extraReward, TaskRowCallback divider, TaskRowCallback certainLevel) {
    const Ref<TaskRewardLayout> self = this;
    int normalCount = 0;
    float yellow = 0;
    // The list is this method's own copy, so a callback may change the caller's list during the
    // loop.
    for (TaskRewardRowType kind : rows) {
        const Ref<UIRect> row = GetItems(kind);
        if (!row) {
            Logger::Error("the layout '" + Name() + "' lacks a row of kind " + std::to_string(static_cast<int>(kind)));
            continue;
        }

        // These three callbacks come before the row is measured, so they may change its height.
        if (kind == TaskRewardRowType::ExtraRewardItemRow) CurrentHeight += RewardSpacing;
        row->Owner().SetActive(true);
        PutRow(row, *this, CurrentHeight);
        row->SetAnchoredPosition({0, -CurrentHeight});
        if (kind == TaskRewardRowType::ExtraRewardItemRow) FillRow(extraReward, row);
        if (kind == TaskRewardRowType::ExtraCertainLevelRewardRow) FillRow(certainLevel, row);
        if (kind == TaskRewardRowType::DivLineRow) FillRow(divider, row);
        if (!self) return;

        // The normalRow callback runs after this, so a height that it sets no longer counts.
        CurrentHeight += HeightOf(row) + Spacing;
        if (kind == TaskRewardRowType::NormalRow && row) normalRow(&row->Owner(), normalCount++);
        if (!self) return;
        // Set at the first row that reaches the unlocked count. With a title and two normal rows
        // of height 50, a start of 100, Spacing 10 and an unlockedCount of 1, it becomes 220. An
        // unlockedCount of 0 ends it after the first placed row, and too few normal rows leave it
        // at 0.
        if (yellow == 0 && normalCount >= unlockedCount) yellow = CurrentHeight;
    }

    // The lines draw behind the rows.
    for (int place = 0;
         const auto& [line, length] : {std::pair{MiddleBlueLine, CurrentHeight}, {MiddleYellowLine, yellow}}) {
        if (!line) continue;

        PutRow(line, *this, length / 2);
        SetHeight(*line, length);
        // Blue goes first and yellow second, so yellow is drawn over it.
        line->Owner().SetSiblingIndex(place++);
    }
    // Includes the starting height and the Spacing after the last row.
    SetHeight(UIRect::Of(Owner()), CurrentHeight);
}

}
