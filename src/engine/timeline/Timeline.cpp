/*
 * Builds a timeline from JSON and copies its tracks for directors. Read parses the top level and
 * passes each track to AddTrack, which reads it with its clips and markers, checks their times and
 * works out where the track ends. The class of each part is looked up by the name in its `type`
 * key. Errors travel up as text, and the first one ends the reading.
 */
#include "engine/timeline/Timeline.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneText.h"

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER(Timeline)

namespace {

// The keys of a timeline, track, clip or marker that are not fields of its class.
struct TimelinePart {
    std::string type;
    std::vector<RawJson> tracks, clips, markers;
    FIELDS(type, tracks, clips, markers)
};

// Creates the object that `json` describes at the end of `list`. Returns an empty string, or the error.
template<class T>
std::string ReadPart(
    const RawJson& json, const std::string& origin, std::vector<std::unique_ptr<T>>& list, TimelinePart& part) {
    if (std::string error = ReadJsonFields(json, FieldsOf<TimelinePart>(), &part); !error.empty()) return error;

    const TypeInfo* type = TypeInfo::Find(part.type);
    // Without `create` no object can be made, and IsA is what makes the cast below valid: a clip
    // class listed among the tracks ends here.
    if (!type || !type->create || !type->IsA(T::type))
        return json.place.Text() + ": '" + part.type + "' is not a class of " + T::type.name;

    list.emplace_back(static_cast<T*>(type->create()));
    // The second pass over the same JSON fills the fields of the class itself. It is given the
    // keys of the first pass too, so that `type` or `clips` does not count as unknown.
    return ReadJsonFields(
        json, type->fields(), list.back().get(), LinkAsset, {origin, type->name, {&FieldsOf<TimelinePart>()}});
}

template<class T> std::unique_ptr<T> CopyPart(const T& original) {
    std::unique_ptr<T> copy(static_cast<T*>(original.Type().create()));
    CopyFields(original.Type().fields(), &original, copy.get());
    return copy;
}

bool IsTime(double seconds) { return std::isfinite(seconds) && seconds >= 0; }

}

std::string Timeline::Read(std::string_view text, Timeline*& timeline, const std::string& origin) {
    TimelinePart authored;
    if (std::string error = FromJson(text, authored, {origin}); !error.empty()) return error;

    // Owns the parts read so far, so an error frees them all and leaves `timeline` untouched.
    std::unique_ptr<Timeline> made(Create<Timeline>());
    for (const RawJson& json : authored.tracks)
        if (std::string error = made->AddTrack(json, origin); !error.empty()) return error;

    timeline = made.release();
    return {};
}

std::string Timeline::AddTrack(const RawJson& json, const std::string& origin) {
    const std::string badTime = ": times must be finite and not negative";
    TimelinePart authored;
    if (std::string error = ReadPart(json, origin, tracks, authored); !error.empty()) return error;
    TimelineTrack& track = *tracks.back();

    for (const RawJson& clipJson : authored.clips) {
        TimelinePart part;
        if (std::string error = ReadPart(clipJson, origin, track.clips, part); !error.empty()) return error;

        const TimelineClip& clip = *track.clips.back();
        // The end is tested as well, because two finite times can add up to infinity, such as
        // 1e308 and 1e308.
        if (!IsTime(clip.start) || !IsTime(clip.duration) || !IsTime(clip.End()))
            return clipJson.place.Text() + badTime;
        track.end = std::max(track.end, clip.End());
    }

    for (const RawJson& markerJson : authored.markers) {
        TimelinePart part;
        if (std::string error = ReadPart(markerJson, origin, track.markers, part); !error.empty()) return error;
        if (!IsTime(track.markers.back()->time)) return markerJson.place.Text() + badTime;
    }

    // A run walks the clips by start and stops at the first that lies ahead, so it depends on this
    // order. Clips with equal starts stay as authored.
    std::ranges::stable_sort(track.clips, {}, [](const auto& clip) { return clip->start; });
    // Markers do not count: one at 9 leaves the duration at 5 if the last clip ends at 5.
    duration = std::max(duration, track.end);
    return {};
}

Timeline::Tracks Timeline::CopyTracks() const {
    Tracks copies;
    for (const auto& original : tracks) {
        TimelineTrack& track = *copies.emplace_back(CopyPart(*original));
        // CopyPart copies only what FIELDS lists, so the end, clips and markers are carried over
        // here.
        track.end = original->end;
        for (const auto& clip : original->clips) track.clips.push_back(CopyPart(*clip));
        for (const auto& marker : original->markers) {
            TimelineMarker& copy = *track.markers.emplace_back(CopyPart(*marker));
            log::Guard(copy.Type().name, [&] { copy.OnInitialize(track); });
        }
    }
    return copies;
}

}
