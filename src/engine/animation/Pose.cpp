/*
 * Blends clips in two phases. Begin, Add and EndLayer only collect samples in `next`; Write copies
 * them to `due` and marks the bones as waiting; Settle later samples the clips, blends them layer
 * by layer and sets the transforms. Bones, paths and the flags of a mask share one index, and
 * bones are only appended, so the indices kept by clips stay valid. Whatever would change the
 * known clips or the object behind a bone settles the waiting pose first.
 */
#include "engine/animation/Pose.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// ---- Noting what to blend

void Pose::Begin(SceneObject& newRoot) {
    root = &newRoot;
    next.clear();
    if (!std::exchange(areBonesStale, false)) return;
    for (size_t bone = 0; bone < bones.size(); ++bone) LookUp(bone);
}

void Pose::Add(const AnimationClip& clip, double time, float weight) {
    // Written this way round, the test also drops a weight that is NaN, which would spoil every
    // sum it enters.
    if (!(weight > 0)) return;

    next.push_back({FindClip(clip), time, weight});
}

void Pose::EndLayer(const AvatarMask* mask, float weight) {
    // If nothing was added since the last EndLayer, the last sample already closes the layer
    // below, and marking it again would overwrite that layer's mask and weight.
    if (next.empty() || next.back().endsLayer) return;

    if (mask) FindBones(*mask);
    next.back().endsLayer = true;
    next.back().layerMask = mask;
    next.back().layerWeight = weight;
}

void Pose::Write() {
    if (next.empty()) return;
    due = next;
    isPosed = true;
    Await();
}

void Pose::WriteRest() {
    due.clear();
    isPosed = false;
    Await();
}

void Pose::WriteOrRest() {
    // WriteRest clears isPosed, so a second call without clips takes the other branch, where Write
    // returns at once.
    if (next.empty() && isPosed) WriteRest();
    else Write();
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
    // FindBones may have dropped unloaded clips, but it appends the new one last.
    return clips.size() - 1;
}

void Pose::FindBones(const AnimationClip& clip) {
    Settle(); // while it knows only the channels of the earlier clips
    // Erasing shifts the indices of later clips, so it waits until no sample in `next` holds one.
    // Those in `due` were used up by the Settle above.
    if (next.empty()) std::erase_if(clips, [](const Clip& known) { return !known.source; });

    std::vector<size_t> boneOfTrack;
    for (const ClipTrack& track : clip.Tracks()) {
        Bone& bone = bones[boneOfTrack.emplace_back(FindBone(track.path))];
        // The flags only accumulate. A channel that some clip once animated is set by each later
        // pose, and so goes back to its rest value when the current clips don't move it.
        bone.position.isAnimated |= !track.position.empty();
        bone.rotation.isAnimated |= !track.rotation.empty();
        bone.scale.isAnimated |= !track.scale.empty();
    }
    clips.push_back({&clip, clip.Data(), std::move(boneOfTrack)});
}

size_t Pose::FindBone(const std::string& path) {
    auto known = std::ranges::find(paths, path);
    if (known != paths.end()) return static_cast<size_t>(known - paths.begin());

    paths.push_back(path);
    bones.emplace_back();
    LookUp(bones.size() - 1);
    return bones.size() - 1;
}

void Pose::LookUp(size_t index) {
    const std::string& path = paths[index];
    SceneObject* object = path.empty() ? root : root->Find(path);
    Transform* transform = object ? &object->GetTransform() : nullptr;
    Bone& bone = bones[index];
    // A bone that is still the same object keeps its rest pose. Reading it again here would take
    // animated values for the rest.
    if (bone.transform.Get() == transform) return;

    Settle(); // while the old bones still await it
    bone.transform = transform;
    if (!transform) return;

    bone.position.rest = transform->LocalPosition();
    bone.rotation.rest = transform->LocalRotation();
    bone.scale.rest = transform->LocalScale();
    hasRect |= transform->Type().hash != Transform::TypeHash;
}

void Pose::FindBones(const AvatarMask& mask) {
    // Asks the mask only about bones added since the last call: with 10 flags and 12 paths, about
    // paths 10 and 11.
    std::vector<uint8_t>& isIncluded = masks[&mask];
    while (isIncluded.size() < paths.size()) isIncluded.push_back(mask.Includes(paths[isIncluded.size()]));
}

// ---- Computing the bones

static Vector3 Scaled(const Vector3& v, float by) { return v * by; }
static Quaternion Scaled(const Quaternion& q, float by) { return {q.x * by, q.y * by, q.z * by, q.w * by}; }

static Vector3 Sum(const Vector3& a, const Vector3& b) { return a + b; }
// q and -q are the same rotation: adds the one that is nearer to `a`.
static Quaternion Sum(const Quaternion& a, const Quaternion& q) {
    const Quaternion b = Dot(a, q) < 0 ? Scaled(q, -1) : q;
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}

static Vector3 Mean(const Vector3& sum, float weight) { return sum / weight; }
// Normalizing takes the place of the division by the weight, since only the direction of the
// summed quaternion matters.
static Quaternion Mean(const Quaternion& sum, float) { return Normalize(sum); }

void Pose::Settle() {
    // The flag is cleared before any work, so a nested call returns at once.
    if (!std::exchange(isDue, false)) return;

    for (Bone& bone : bones) {
        // The lowest layer blends over the rest pose. After WriteRest there are no samples, and
        // the rest pose itself is written.
        bone.position.result = bone.position.rest;
        bone.rotation.result = bone.rotation.rest;
        bone.scale.result = bone.scale.rest;
    }
    for (const Sample& sample : due) {
        AddSample(sample);
        if (sample.endsLayer) BlendLayer(sample.layerMask, sample.layerWeight);
    }

    for (const Bone& bone : bones) {
        Transform* transform = bone.transform.Get();
        if (!transform) continue;
        transform->awaited = nullptr;
        if (bone.position.isAnimated) transform->SetLocalPosition(bone.position.result);
        if (bone.rotation.isAnimated) transform->SetLocalRotation(bone.rotation.result);
        if (bone.scale.isAnimated) transform->SetLocalScale(bone.scale.result);
    }
}

void Pose::AddSample(const Sample& sample) {
    const auto& [source, data, boneOfTrack] = clips[sample.clip];
    const float seconds = data->LocalTime(sample.time);
    auto add = [&]<class Value>(Channel<Value>& channel, const std::vector<ClipKey<Value>>& keys) {
        if (keys.empty()) return;
        const Value share = Scaled(AnimationClip::Sample(keys, seconds, channel.rest), sample.weight);
        // At weight 0 the sum still holds what an earlier layer left there, so the first share
        // replaces it instead of being added.
        channel.sum = channel.weight > 0 ? Sum(channel.sum, share) : share;
        channel.weight += sample.weight;
    };

    for (size_t i = 0; i < boneOfTrack.size(); ++i) {
        const ClipTrack& track = data->tracks[i];
        Bone& bone = bones[boneOfTrack[i]];
        add(bone.position, track.position);
        add(bone.rotation, track.rotation);
        add(bone.scale, track.scale);
    }
}

void Pose::BlendLayer(const Ref<const AvatarMask>& mask, float weight) {
    const std::vector<uint8_t>* isIncluded = masks.Find(mask); // null without a mask
    for (size_t i = 0; i < bones.size(); ++i) {
        auto blend = [&]<class Value>(Channel<Value>& channel) {
            // The weight is reset even for bones that the mask leaves out, so the next layer
            // starts from nothing. Example: a single clip of weight 0.25 with x = 8 gives the sum
            // 2 and the mean 8. The cover is 0.25 at full layer weight, so over x = 0 the result
            // is 2.
            const float total = std::exchange(channel.weight, 0.0f), cover = std::min(total, 1.0f) * weight;
            // The cover must be tested before the mask. A new clip in a later layer can add bones
            // beyond the end of this mask's flags, but those have no weight in this layer, so
            // their flags are not read.
            if (!(cover > 0) || (isIncluded && !(*isIncluded)[i])) return;

            const Value blended = Mean(channel.sum, total);
            channel.result = cover >= 1 ? blended : Lerp(channel.result, blended, cover);
        };
        blend(bones[i].position);
        blend(bones[i].rotation);
        blend(bones[i].scale);
    }
}

}
