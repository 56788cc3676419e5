/*
 * Registers the recording manager and the game declared in the header.
 */
#include "TextGame.h"

namespace morvane {

REGISTER(Texts)
REGISTER(TextGame)

}
