#include "engine/animation/Pose.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// ---- Noting what to blend

void Pose::Begin(SceneObject& newRoot) {
    root = &newRoot;
    next.clear();
}

void Pose::Add(const AnimationClip& clip, double time, float weight) {
    if (!(weight > 0)) return;

    next.push_back({FindClip(clip), time, weight});
}

void Pose::EndLayer(const AvatarMask* mask, float weight) {
    if (next.empty() || next.back().endsLayer) return;

    if (mask) FindBones(*mask);
    next.back().endsLayer = true;
    next.back().layerMask = mask;
    next.back().layerWeight = weight;
}

void Pose::Write() {
    if (next.empty()) return;
    std::swap(next, due);
    Await();
}

void Pose::WriteRest() {
    due.clear();
    Await();
}

void Pose::Await() {
    if (isDue) return; // the bones await this pose already

    for (const Bone& bone : bones) {
        Transform* transform = bone.transform.Get();
        if (!transform) continue;
        transform->Settle(); // it may await the pose of another animator
        transform->awaited = this;
        transform->MarkMoved();
    }
    isDue = true;
    if (hasRect) Settle();
}

size_t Pose::FindClip(const AnimationClip& clip) {
    for (size_t i = 0; i < clips.size(); ++i)
        if (clips[i].source.Life() == clip.Life()) return i;

    FindBones(clip);
    return clips.size() - 1;
}

void Pose::FindBones(const AnimationClip& clip) {
    Settle(); // while it knows only the channels of the earlier clips
    if (next.empty()) std::erase_if(clips, [](const Clip& known) { return !known.source; });

    std::vector<int> boneOfTrack;
    for (const ClipTrack& track : clip.Tracks()) {
        int index = boneOfTrack.emplace_back(FindBone(track.path));
        if (index == Missing) continue;

        bones[index].hasPosition |= !track.position.empty();
        bones[index].hasRotation |= !track.rotation.empty();
        bones[index].hasScale |= !track.scale.empty();
    }
    clips.push_back({&clip, clip.Data(), std::move(boneOfTrack)});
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
    hasRect |= transform.Type().hash != Transform::TypeHash;
    paths.push_back(path);
    return static_cast<int>(bones.size() - 1);
}

void Pose::FindBones(const AvatarMask& mask) {
    std::vector<uint8_t>& isIncluded = masks[&mask];
    while (isIncluded.size() < paths.size()) isIncluded.push_back(mask.Includes(paths[isIncluded.size()]));
}

// ---- Computing the bones

void Pose::Settle() {
    if (!std::exchange(isDue, false)) return;

    for (Bone& bone : bones) bone.result = bone.rest;
    for (const Sample& sample : due) {
        AddSample(sample);
        if (sample.endsLayer) BlendLayer(sample.layerMask, sample.layerWeight);
    }

    for (const Bone& bone : bones) {
        Transform* transform = bone.transform.Get();
        if (!transform) continue;
        transform->awaited = nullptr;
        if (bone.hasPosition) transform->SetLocalPosition(bone.result.position);
        if (bone.hasRotation) transform->SetLocalRotation(bone.result.rotation);
        if (bone.hasScale) transform->SetLocalScale(bone.result.scale);
    }
}

void Pose::AddSample(const Sample& sample) {
    const auto& [source, data, boneOfTrack] = clips[sample.clip];
    const float seconds = data->LocalTime(sample.time), weight = sample.weight;
    for (size_t i = 0; i < boneOfTrack.size(); ++i) {
        if (boneOfTrack[i] == Missing) continue;
        const ClipTrack& track = data->tracks[i];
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

void Pose::BlendLayer(const Ref<const AvatarMask>& mask, float weight) {
    const std::vector<uint8_t>* isIncluded = masks.Find(mask); // null without a mask
    for (size_t i = 0; i < bones.size(); ++i) {
        Bone& bone = bones[i];
        float total = std::exchange(bone.weight, 0.0f);
        Local sum = std::exchange(bone.sum, {});
        float cover = std::min(total, 1.0f) * weight;
        if (!(cover > 0) || (isIncluded && !(*isIncluded)[i])) continue;

        Local blended{sum.position / total, Normalize(sum.rotation), sum.scale / total};
        Local& result = bone.result;
        if (cover >= 1) result = blended;
        else
            result = {Lerp(result.position, blended.position, cover), Lerp(result.rotation, blended.rotation, cover),
                Lerp(result.scale, blended.scale, cover)};
    }
}

}
