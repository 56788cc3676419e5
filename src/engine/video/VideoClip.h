#pragma once

#include "engine/scene/EngineObject.h"
#include "engine/video/Film.h"

namespace engine {

// A film of the content.
class VideoClip : public NamedObject {
    TYPE(VideoClip, NamedObject)
public:
    std::shared_ptr<const Film> film;
};

}
