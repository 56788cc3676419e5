/*
 * Registers APreviewActor as a type; apart from IsFrontRow, it behaves as Actor.
 */
#include "actor/APreviewActor.h"

namespace morvane {

REGISTER(APreviewActor)

}
