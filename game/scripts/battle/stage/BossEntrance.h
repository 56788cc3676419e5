#pragma once

#include "core/Engine.h"
#include "engine/scene/Routine.h"

namespace morvane {

class Actor;
class BattleWorld;

Actor* FindEngagedBoss(const BattleWorld& battle); // null unless the team is fighting a wave that has a boss

// Plays the boss's cut scene, from the end of this frame on. The battle stands still meanwhile, and only the boss's
// model takes part, so the battle goes the same way with and without it.
Routine PlayBossEntrance(Ref<Actor> boss);

}
