#pragma once

#include "engine/render/Camera.h"

namespace engine {

enum class CameraRenderType : uint8_t { Base, Overlay };

// The pipeline's settings for the camera on the same object; a camera without them is a base camera. A base camera
// draws first, then the overlay cameras of its stack draw over its image. An overlay in no stack draws nothing.
class PipelineCamera : public Component {
    TYPE(PipelineCamera, Component)
public:
    CameraRenderType renderType = CameraRenderType::Base;
    std::vector<Ref<Camera>> cameraStack; // in drawing order
    bool renderPostProcessing = true;     // whether the active volume's profile applies to this camera

    // Only stored; the painter does not use them.
    bool renderShadows = true, dithering = false, antialiasing = false;
    bool requiresColorTexture = false, requiresDepthTexture = false;

    FIELDS(renderType, cameraStack, renderPostProcessing, renderShadows, dithering, antialiasing, requiresColorTexture,
        requiresDepthTexture)
};

}
