#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/base/Ref.h"
#include "engine/math/Quaternion.h"

#include <string>

namespace engine {

class AnimationClip;
class AvatarMask;
class SceneObject;
class Transform;

// Blends clips into the local transforms of the bones below one object, layer by layer:
//
//     pose.Begin(figure);
//     pose.Add(walk, time, 0.25f);
//     pose.Add(run, time, 0.75f);
//     pose.EndLayer();
//     pose.Add(strike, time, 1);
//     pose.EndLayer(upperBody);
//     pose.Write();
//
// Where the weights of a bone sum to less than 1, the layers below show through, and under all of them the rest pose:
// the transform that the bone had before its first clip. Bone paths are looked up once for each clip.
class Pose {
public:
    void Begin(SceneObject& root);
    void Add(const AnimationClip& clip, double time, float weight);
    void EndLayer(const AvatarMask* mask = nullptr, float weight = 1);
    // Sets the channels that some clip has animated. If no clip was added since Begin, the bones stay as they are.
    void Write() const;
    void WriteRest();

private:
    struct Local {
        Vector3 position;
        Quaternion rotation{0, 0, 0, 0};
        Vector3 scale;
    };
    struct Bone {
        Local rest, result;
        Local sum; // of the open layer, weighted
        float weight = 0;
        bool hasPosition = false, hasRotation = false, hasScale = false;
        Ref<Transform> transform;
    };
    static constexpr int Missing = -1;

    const std::vector<int>& BonesOf(const AnimationClip& clip);
    int FindBone(const std::string& path);
    const std::vector<uint8_t>& BonesIn(const AvatarMask& mask);

    SceneObject* root = nullptr;
    bool isEmpty = true, isLayerEmpty = true;
    std::vector<Bone> bones;
    std::vector<std::string> paths;                                // of the bones
    OrderedMap<Ref<const AnimationClip>, std::vector<int>> clips;  // the bone of each track
    OrderedMap<Ref<const AvatarMask>, std::vector<uint8_t>> masks; // whether each bone is included
};

}
