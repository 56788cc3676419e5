/*
 * Turns authored JSON into clip data and maps running time to time within a clip. Read parses into
 * the authored structs, checks every channel, and only then fills a ClipData, which the new clip
 * holds as constant. Sampling relies on the key order that is checked here.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/base/Json.h"

#include <cmath>
#include <optional>

namespace engine {

REGISTER(AnimationClip)

namespace {

using AuthoredKeys = std::vector<ClipKey<Vector3>>;

struct AuthoredTrack {
    std::string path;
    AuthoredKeys position, rotation, scale;
    FIELDS(path, position, rotation, scale)
};

struct AuthoredClip {
    std::optional<float> length;
    bool isLooping = false;
    std::vector<AuthoredTrack> tracks;
    FIELDS(length, isLooping, tracks)
};

// Returns what is wrong with the keys, or null. Raises `end` to the time of the last key.
const char* CheckKeys(const AuthoredKeys& keys, float& end) {
    // Starting at 0 also rejects a negative first key. Equal times pass and make a step: Sample
    // blends towards the first of the two keys and, from that time on, uses the second.
    float previous = 0;
    for (const auto& [time, value] : keys) {
        for (float number : {time, value.x, value.y, value.z})
            if (!std::isfinite(number)) return "a key is not finite";
        if (time < previous) return "key times must start at 0 or later and never decrease";
        previous = time;
    }
    end = std::max(end, previous);
    return nullptr;
}

}

std::string AnimationClip::Read(std::string_view text, AnimationClip*& clip, const std::string& origin) {
    AuthoredClip authored;
    if (std::string error = FromJson(text, authored, {origin}); !error.empty()) return error;

    float end = 0;
    for (const AuthoredTrack& track : authored.tracks)
        for (const AuthoredKeys* keys : {&track.position, &track.rotation, &track.scale})
            if (const char* problem = CheckKeys(*keys, end)) return "track '" + track.path + "': " + problem;

    // By now `end` is the latest key time of all tracks and channels, or 0 without keys.
    float seconds = authored.length.value_or(end);
    if (!std::isfinite(seconds) || seconds < 0) return "the length must be finite and not negative";

    auto data = std::make_shared<ClipData>();
    data->length = seconds;
    data->isLooping = authored.isLooping;
    for (const AuthoredTrack& track : authored.tracks) {
        // ClipTrack declares scale before rotation, unlike AuthoredTrack, so the order of these
        // initializers matters.
        ClipTrack& added = data->tracks.emplace_back(ClipTrack{track.path, track.position, track.scale, {}});
        for (const auto& [time, degrees] : track.rotation) added.rotation.push_back({time, Quaternion::Euler(degrees)});
    }

    // Created after the last check, so an error leaves the caller's pointer untouched.
    clip = Create<AnimationClip>();
    clip->data = std::move(data);
    return {};
}

float ClipData::LocalTime(double time) const {
    if (length <= 0 || !std::isfinite(time)) return 0;
    // Rounding down also wraps negative times: with a length of 2, 5 becomes 1 and -0.5 becomes
    // 1.5. The clamp below catches rounding errors.
    if (isLooping) time -= std::floor(time / length) * length;
    return static_cast<float>(std::clamp<double>(time, 0, length));
}

}
