#pragma once

#include "battle/campaign/Campaign.h"
#include "engine/scene/Routine.h"

namespace morvane {

// Plays one battle of a loaded campaign before the game's camera, with its scenery, theme, effects and music, and with
// its boss's entrance.
// `epilogue`, if any, runs once the battle is finished, while its actors and statistics are still there.
Routine ShowBattle(Ref<Campaign> campaign, Replay replay, Routine epilogue = {});

}
