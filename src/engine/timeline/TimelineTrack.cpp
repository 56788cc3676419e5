/*
 * Registers the base classes of a timeline's parts and holds their defaults: a marker remembers
 * its track, and a track asks for a scene object.
 */
#include "engine/timeline/TimelineTrack.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace engine {

REGISTER(ClipBehaviour)
REGISTER(TimelineClip)
REGISTER(TimelineMarker)
REGISTER(TimelineTrack)

void TimelineMarker::OnInitialize(TimelineTrack& track) { parent = &track; }

const TypeInfo& TimelineTrack::OutputType() const { return SceneObject::type; }

Transform* BindingAsTransform(EngineObject* bound) {
    const auto* object = As<SceneObject>(bound);
    return object ? &object->GetTransform() : As<Transform>(bound);
}

}
