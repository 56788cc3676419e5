/*
 * Wraps a parsed video in a named object, so that players can share its frames.
 */
#pragma once

#include "engine/scene/EngineObject.h"
#include "engine/video/VideoFile.h"

namespace engine {

// A video asset.
class VideoClip : public NamedObject {
    TYPE(VideoClip, NamedObject)
public:
    std::shared_ptr<const VideoFile> video;
};

}
