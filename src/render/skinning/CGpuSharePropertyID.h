#pragma once

#include "core/Engine.h"
#include "engine/render/PropertySet.h"

namespace morvane {

// The shader properties of baked skinning.
struct CGpuSharePropertyID {
    static inline const ShaderId shaderPorpID_MainTex = "_MainTex";
    static inline const ShaderId shaderPropID_GPUSkinning_TextureMatrix = "_GPUSkinning_TextureMatrix";
    // (texture width, texture height, pixels per frame, 0)
    static inline const ShaderId shaderPropID_GPUSkinning_TextureSize_NumPixelsPerFrame =
        "_GPUSkinning_TextureSize_NumPixelsPerFrame";
    // (frame, the animation's first pixel, skin, 0), for each renderer
    static inline const ShaderId shaderPorpID_GPUSkinning_FrameIndex_PixelSegmentation =
        "_GPUSkinning_FrameIndex_PixelSegmentation";
    static inline const ShaderId shaderPropID_GPUSkinning_SKINS = "_SKIN_UVS"; // the texture offset of each skin
    static inline const ShaderId shaderPropID_GPUSkinning_SKIN_PixelSegmentation =
        "_GPUSkinning_SKIN_PixelSegmentation"; // for the game's shaders
};

}
