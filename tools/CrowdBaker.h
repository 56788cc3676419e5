#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/render/Image.h"
#include "engine/scene/SceneObject.h"
#include "render/skinning/SkeletonData.h"

namespace morvane {

// Both forms of one baked figure. The caller owns the assets; ToJson turns them into content.
struct BakedCrowd {
    SkeletonGpuData* gpu;
    SkeletonCpuData* cpu;
    Image palette; // the main texture: a column for each part, a row for each skin
};

// Bakes clips at 30 frames a second, for a figure whose parts are rigid meshes on its bones. Each of the `skins`
// replaces the colour of the figure's first material.
BakedCrowd BakeCrowd(
    const SceneObject& figure, const std::vector<const AnimationClip*>& clips, const std::vector<Color>& skins);

}
