/*
 * Places an object at a link's start, then turns and stretches it to the end. SetStart must come
 * first, as SetEnd measures from the current position.
 */
#include "battle/Tether.h"

#include "engine/scene/Transform.h"

namespace morvane {

REGISTER(Tether)

void Tether::SetStart(const Vector3& position, Transform* slot) { SetPosition(slot ? slot->Position() : position); }

void Tether::SetEnd(const Vector3& position, Transform* slot) {
    const Vector3 span = (slot ? slot->Position() : position) - GetPosition();
    // A span of zero has no direction, so the last one is kept while the length becomes 0.
    if (SquaredLength(span) > 0) SetForward(span);
    SetScale({1, 1, Length(span)});
}

}
