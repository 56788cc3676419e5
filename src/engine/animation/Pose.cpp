#include "engine/animation/Pose.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"
#include "engine/scene/SceneObject.h"

namespace engine {

void Pose::Begin(SceneObject& newRoot) {
    root = &newRoot;
    isEmpty = true;
    for (Bone& bone : bones) bone.result = bone.rest;
}

void Pose::Add(const AnimationClip& clip, double time, float weight) {
    if (!(weight > 0)) return;
    isEmpty = isLayerEmpty = false;

    const std::vector<int>& boneOfTrack = BonesOf(clip);
    float seconds = clip.LocalTime(time);
    for (size_t i = 0; i < boneOfTrack.size(); ++i) {
        if (boneOfTrack[i] == Missing) continue;
        const ClipTrack& track = clip.Tracks()[i];
        Bone& bone = bones[boneOfTrack[i]];

        bone.weight += weight;
        bone.sum.position += AnimationClip::Sample(track.position, seconds, bone.rest.position) * weight;
        bone.sum.scale += AnimationClip::Sample(track.scale, seconds, bone.rest.scale) * weight;

        // q and -q are the same rotation: take the one that is nearer to the sum.
        Quaternion q = AnimationClip::Sample(track.rotation, seconds, bone.rest.rotation);
        Quaternion& sum = bone.sum.rotation;
        float w = Dot(sum, q) < 0 ? -weight : weight;
        sum = {sum.x + q.x * w, sum.y + q.y * w, sum.z + q.z * w, sum.w + q.w * w};
    }
}

void Pose::EndLayer(const AvatarMask* mask, float weight) {
    if (std::exchange(isLayerEmpty, true)) return;

    const uint8_t* isIncluded = mask ? BonesIn(*mask).data() : nullptr;
    for (size_t i = 0; i < bones.size(); ++i) {
        Bone& bone = bones[i];
        float total = std::exchange(bone.weight, 0.0f);
        Local sum = std::exchange(bone.sum, {});
        float cover = std::min(total, 1.0f) * weight;
        if (!(cover > 0) || (isIncluded && !isIncluded[i])) continue;

        Local layer{sum.position / total, Normalize(sum.rotation), sum.scale / total};
        Local& result = bone.result;
        if (cover >= 1) result = layer;
        else
            result = {Lerp(result.position, layer.position, cover), Lerp(result.rotation, layer.rotation, cover),
                Lerp(result.scale, layer.scale, cover)};
    }
}

void Pose::WriteRest() {
    for (Bone& bone : bones) bone.result = bone.rest;
    isEmpty = false;
    Write();
}

void Pose::Write() const {
    if (isEmpty) return;

    for (const Bone& bone : bones) {
        Transform* transform = bone.transform.Get();
        if (!transform) continue;
        if (bone.hasPosition) transform->SetLocalPosition(bone.result.position);
        if (bone.hasRotation) transform->SetLocalRotation(bone.result.rotation);
        if (bone.hasScale) transform->SetLocalScale(bone.result.scale);
    }
}

const std::vector<int>& Pose::BonesOf(const AnimationClip& clip) {
    std::vector<int>& boneOfTrack = clips[&clip];
    while (boneOfTrack.size() < clip.Tracks().size()) {
        const ClipTrack& track = clip.Tracks()[boneOfTrack.size()];
        int index = boneOfTrack.emplace_back(FindBone(track.path));
        if (index == Missing) continue;

        bones[index].hasPosition |= !track.position.empty();
        bones[index].hasRotation |= !track.rotation.empty();
        bones[index].hasScale |= !track.scale.empty();
    }
    return boneOfTrack;
}

int Pose::FindBone(const std::string& path) {
    auto known = std::ranges::find(paths, path);
    if (known != paths.end()) return static_cast<int>(known - paths.begin());

    SceneObject* object = path.empty() ? root : root->Find(path);
    if (!object) return Missing;

    Transform& transform = object->GetTransform();
    Bone& bone = bones.emplace_back();
    bone.transform = &transform;
    bone.rest = {transform.LocalPosition(), transform.LocalRotation(), transform.LocalScale()};
    bone.result = bone.rest;
    paths.push_back(path);
    return static_cast<int>(bones.size() - 1);
}

const std::vector<uint8_t>& Pose::BonesIn(const AvatarMask& mask) {
    std::vector<uint8_t>& isIncluded = masks[&mask];
    while (isIncluded.size() < paths.size()) isIncluded.push_back(mask.Includes(paths[isIncluded.size()]));
    return isIncluded;
}

}
