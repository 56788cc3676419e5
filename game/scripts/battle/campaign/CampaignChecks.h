#pragma once

#include "battle/campaign/Campaign.h"

namespace morvane {

// Looks for ids and names in the game's content that lead nowhere, and logs each with its file and place. The battles
// would go on without what they name. `layouts` has the bytes of each level's file.
void CheckCampaign(CombatGame& game, const CampaignPlan& plan, const std::vector<std::string>& layouts);

}
