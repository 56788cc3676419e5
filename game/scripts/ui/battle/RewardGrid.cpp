/*
 * Fills the GridBox with a RewardCell for each reward that has a count, and lets the cell write
 * its own icon and label, such as "Trophy x3".
 */
#include "ui/battle/RewardGrid.h"

#include "engine/base/Fields.h"
#include "engine/ui/text/UIText.h"
#include "ui/panel/UISerialized.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/layout/TabBox.h"

namespace morvane {

REGISTER(RewardGrid)

namespace {

// A cell's instance comes from a pool, so Start sets all that differs between rewards.
struct RewardCell : TabBox::Item {
    RewardGrid::Reward reward;

    void Start() override {
        auto& cell = *pAble->Owner().Get<UISerialized>();
        cell.GetWidget<ImageEx>("icon")->SetAssetByPath(reward.icon);
        cell.GetWidget<UIText>("label")->SetText(reward.name + " x" + std::to_string(reward.count));
    }
};

}

void RewardGrid::Show(const std::vector<Reward>& rewards) {
    auto& box = *Owner().Get<GridBox>();
    box.Clear(false);
    // The reward is assigned after AddTab returns, so the cell relies on its Start running later
    // than that.
    for (const Reward& reward : rewards)
        if (reward.count > 0) box.AddTab<RewardCell>()->reward = reward;
}

}
