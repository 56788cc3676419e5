#pragma once

#include "engine/scene/EngineObject.h"

namespace engine {

// Destroys an object at the end of this frame, or after `seconds` of scaled time. It works normally until then, and
// repeated calls are harmless. A scene object's components and children are destroyed with it.
void DestroyLater(EngineObject* object, double seconds = 0);

// Destroys an object immediately: on return its hooks have run and every Ref to it is null. The memory is freed at the
// end of the frame.
void DestroyNow(EngineObject* object);

// For objects that are not EngineObjects: makes every Ref null now, but frees the memory only at the end of the frame,
// because one of the object's methods may still be on the stack.
void FreeLater(Object* object);

// The last step of a frame: destroys the objects that are due and frees all destroyed objects.
void DestroyDue();

}
