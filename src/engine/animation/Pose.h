#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/base/Ref.h"
#include "engine/math/Quaternion.h"

#include <memory>
#include <string>

namespace engine {

class AnimationClip;
class AvatarMask;
class SceneObject;
class Transform;
struct ClipData;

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
// Position, rotation and scale are blended separately. Where the weights of one sum to less than 1, the layers below
// show through, and under all of them the rest pose: the transform that the bone had before its first clip. Bone paths
// are looked up once, and again after FindBonesAgain.
//
// Most poses of a battle are never looked at, so Write only notes what to blend, and the bones await the pose. The
// first read or change of one of them computes them all (Transform::Settle). A pose that is not needed is replaced by
// the next one, which sets at least the same channels.
class Pose {
public:
    Pose() = default;
    Pose(const Pose&) = delete; // the bones point to the pose that they await
    ~Pose() { Settle(); }

    void Begin(SceneObject& root);
    void Add(const AnimationClip& clip, double time, float weight);
    void EndLayer(const AvatarMask* mask = nullptr, float weight = 1);
    // Sets the channels that some clip has animated. If no clip was added since Begin, the bones stay as they are.
    // More layers may be added after it, and written again.
    void Write();
    void WriteRest();
    void WriteOrRest(); // like Write, but without any clip the bones return to their rest pose, once
    // Call it when bones may have been replaced or added. The next Begin looks them up.
    void FindBonesAgain() { areBonesStale = true; }
    // Sets the bones that still await this pose. Reading or changing a bone does so by itself.
    void Settle();

private:
    // The position, rotation or scale of a bone.
    template<class Value> struct Channel {
        Value rest, result;
        Value sum; // of the open layer, weighted
        float weight = 0;
        bool isAnimated = false; // by some clip
    };
    struct Bone {
        Channel<Vector3> position, scale;
        Channel<Quaternion> rotation;
        Ref<Transform> transform; // null while there is no such bone
    };
    struct Clip {
        Ref<const AnimationClip> source; // may be unloaded before the pose is computed
        std::shared_ptr<const ClipData> data;
        std::vector<size_t> boneOfTrack;
    };
    struct Sample {
        size_t clip; // in `clips`
        double time;
        float weight;

        bool endsLayer = false;
        Ref<const AvatarMask> layerMask = nullptr;
        float layerWeight = 0;
    };

    size_t FindClip(const AnimationClip& clip);
    void FindBones(const AnimationClip& clip);
    size_t FindBone(const std::string& path);
    void LookUp(size_t bone);
    void FindBones(const AvatarMask& mask);
    void Await();
    void AddSample(const Sample& sample);
    void BlendLayer(const Ref<const AvatarMask>& mask, float weight);

    SceneObject* root = nullptr;
    std::vector<Sample> next, due; // those being added, and those of the last Write
    bool isDue = false;            // the bones await this pose
    bool isPosed = false;          // the last Write was not WriteRest
    bool areBonesStale = false;
    bool hasRect = false; // a UIRect is laid out by its position, so its figure is posed at once
    std::vector<Bone> bones;
    std::vector<std::string> paths; // of the bones
    std::vector<Clip> clips;
    OrderedMap<Ref<const AvatarMask>, std::vector<uint8_t>> masks; // whether each bone is included
};

}
