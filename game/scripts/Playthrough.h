#pragma once

#include "core/Engine.h"
#include "engine/scene/Routine.h"

namespace morvane {

class SampleGame;

// Plays the sample game from the title to the end of the duel, as a player would: by looking at its screens and
// touching them. It prints what happens, asks for screenshots on the way, and then quits the game.
Routine PlayThrough(Ref<SampleGame> game);

}
