#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "framework/instance/PooledPart.h"

// The vertical layouts of the task panels. They stack authored rows from their top edge down and take their height from
// them. A row of a pool is free while it is inactive; rows that a pool lacks are left out, with an error.

namespace morvane {

using TaskRows = std::vector<Ref<UIRect>>;
using TaskRowCallback = Callback<SceneObject*>;
using IndexedTaskRowCallback = Callback<SceneObject*, int>;

// A header and two sections, each a background with its task bars and a timer, or with an "empty" row.
class FightTaskLayout : public Component {
    TYPE(FightTaskLayout, Component)
public:
    Ref<UIRect> MainTaskTopBar, MainTaskTimeBar, FightTaskTimeBar, EmptyMainTask, EmptyFightTask;
    TaskRows MainTaskSubBar, FightTaskSubBar;
    Ref<UIImage> MainTaskBg, FightTaskBg;
    Ref<SceneObject> PoolRoot;
    float CurrentHeight = 100, Spacing = 5;
    float MainBarSpace = 30, FightTaskSpace = 30; // the top margins inside the backgrounds
    float MiddleSpace = 50, TimeOffset = 20;

    struct Callbacks {
        TaskRowCallback mainHeader;
        IndexedTaskRowCallback mainBar, fightBar;
        TaskRowCallback fightBackground, mainTimer, fightTimer;
    };
    void UpdateUI(int mainCount, int fightCount, const Callbacks& callbacks); // frees all bars, then calls InitUI
    void InitUI(int mainCount, int fightCount, Callbacks callbacks);
    static UIRect* GetAvaliable(const TaskRows& rows);

    bool NeedsRect() const override { return true; }

private:
    struct Section;
    // Returns the background's height, or nullopt if a callback has destroyed the layout.
    [[nodiscard]] std::optional<float> PlaceSection(const Section& section);

    FIELDS(MainTaskTopBar, MainTaskSubBar, MainTaskTimeBar, FightTaskSubBar, FightTaskTimeBar, FightTaskBg, MainTaskBg,
        EmptyMainTask, EmptyFightTask, PoolRoot, CurrentHeight, Spacing, MainBarSpace, FightTaskSpace, MiddleSpace,
        TimeOffset)
};

enum class TaskRewardRowType : int {
    TitleRow,
    NormalRow,
    DivLineRow,
    ExtraRewardDivLineRow,
    ExtraRewardItemRow,
    ExtraCertainLevelRewardRow
};

// Reward rows in the caller's order, beside a blue line over their whole height and a yellow one down to the last
// unlocked normal row.
class TaskRewardLayout : public Component {
    TYPE(TaskRewardLayout, Component)
public:
    Ref<UIRect> TitleRow, ExtraRewardDivLineRow, ExtraRewardItemRow, ExtraCertainLevelRewardRow;
    TaskRows NormalRow, DivLineRow;
    Ref<UIRect> MiddleYellowLine, MiddleBlueLine;
    float CurrentHeight = 100, Spacing = 10;
    float RewardSpacing = 30; // the extra gap before an extra-reward item row

    IndexedTaskRowCallback OnShowTaskRewardAction; // both are only kept for the owner
    std::vector<TaskRewardRowType> showList;

    // Frees all rows and restarts the height at 100, then calls InitUI.
    void UpdateUI(const IndexedTaskRowCallback& normalRow, int unlockedCount,
        const std::vector<TaskRewardRowType>& rows, const TaskRowCallback& extraReward = {},
        const TaskRowCallback& divider = {}, const TaskRowCallback& certainLevel = {});
    void InitUI(IndexedTaskRowCallback normalRow, int unlockedCount, std::vector<TaskRewardRowType> rows,
        TaskRowCallback extraReward, TaskRowCallback divider, TaskRowCallback certainLevel);
    static UIRect* GetAvaliable(const TaskRows& rows) { return FightTaskLayout::GetAvaliable(rows); }
    UIRect* GetItems(TaskRewardRowType kind) const;

    void OnPooled() override { DropOutside(*this, OnShowTaskRewardAction); }
    bool NeedsRect() const override { return true; }

    FIELDS(TitleRow, NormalRow, DivLineRow, ExtraRewardDivLineRow, ExtraRewardItemRow, ExtraCertainLevelRewardRow,
        MiddleYellowLine, MiddleBlueLine, CurrentHeight, Spacing, RewardSpacing, showList)
};

}
