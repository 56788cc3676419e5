#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/EngineObject.h"

#include <algorithm>
#include <memory>

namespace engine {

template<class Value> struct ClipKey {
    float time = 0; // seconds
    Value value;
    FIELDS(time, value)
};

// The keys of one bone, in order of time. A channel without keys leaves the bone at rest.
struct ClipTrack {
    std::string path; // from the animator's object: "hips/chest/arm"
    std::vector<ClipKey<Vector3>> position, scale;
    std::vector<ClipKey<Quaternion>> rotation;
};

// What a clip plays. Never changes, and is shared with the poses that may need it after the clip has been unloaded.
struct ClipData {
    float length = 0;
    bool isLooping = false;
    std::vector<ClipTrack> tracks;

    // The time within the clip: wrapped if it loops, else clamped.
    float LocalTime(double time) const;
};

// Local bone transforms over time, interpolated linearly. Authored as JSON, with rotations in degrees:
//
//     {"length": 1, "isLooping": true,
//      "tracks": [{"path": "hips/leg", "rotation": [[0, [30, 0, 0]], [0.5, [-30, 0, 0]], [1, [30, 0, 0]]]}]}
class AnimationClip : public NamedObject {
    TYPE(AnimationClip, NamedObject)
public:
    // Returns an empty string, or the error; no clip is created then. Without a `length` the clip ends at its last key.
    // Unknown keys are logged if there is an `origin`, the name of the file.
    [[nodiscard]] static std::string Read(std::string_view text, AnimationClip*& clip, const std::string& origin = {});

    float Length() const { return data->length; }
    bool IsLooping() const { return data->isLooping; }
    const std::vector<ClipTrack>& Tracks() const { return data->tracks; }
    float LocalTime(double time) const { return data->LocalTime(time); }
    const std::shared_ptr<const ClipData>& Data() const { return data; } // never null

    // The value of a channel. Before the first key and after the last it is that key's.
    template<class Value> static Value Sample(const std::vector<ClipKey<Value>>& keys, float time, const Value& rest) {
        if (keys.empty()) return rest;

        auto next = std::ranges::upper_bound(keys, time, {}, &ClipKey<Value>::time);
        if (next == keys.begin()) return next->value;
        auto last = next - 1;
        if (next == keys.end()) return last->value;
        return Lerp(last->value, next->value, (time - last->time) / (next->time - last->time));
    }

private:
    std::shared_ptr<const ClipData> data = std::make_shared<ClipData>();
};

}
