#pragma once

#include "core/Engine.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/Volume.h"

namespace morvane {

// Decides which post-processing profile and pipeline asset the game camera has while sub-scenes and cut scenes bring
// their own. The look taken last is in force. When its owner gives it back, the camera returns to the one before whose
// owner is still active, and without one to that of the quality tier.
class CameraLook {
public:
    static void Take(Component& owner, VolumeProfile* profile, PipelineAsset* pipeline); // null leaves that part alone
    static void GiveBack(const Component& owner); // does nothing unless the owner has taken one
    static void Refresh();                        // call it when the quality tier has changed
};

}
