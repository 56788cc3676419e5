#pragma once

#include "battle/campaign/Campaign.h"

namespace morvane {

// Looks for ids and names in the game's content that lead nowhere, and for mistakes in its AI graphs. Logs each with
// its file and place: the battles would go on without what they name. Returns false for what would keep a battle from
// ending: no team, a level without waves, or an actor without a graph. `layouts` has the bytes of each level's file.
[[nodiscard]] bool CheckCampaign(CombatGame& game, const CampaignPlan& plan, const std::vector<std::string>& layouts);

}
