#pragma once

#include "engine/scene/EngineObject.h"

namespace engine {

// Ends an object at the end of this frame, or scaled seconds later; until then it works as before. Doing so twice is
// harmless. A scene object takes its components and children along.
void DestroyLater(EngineObject* object, double seconds = 0);

// Ends an object inside the call: its hooks have run and all references read null when it returns.
void DestroyNow(EngineObject* object);

// For any other object: references to it read null at once, and its memory goes with the end of the frame, as it may be
// at work further up in this very call.
void FreeLater(Object* object);

// The last step of a frame: ends what is due and frees what has ended.
void DestroyDue();

}
