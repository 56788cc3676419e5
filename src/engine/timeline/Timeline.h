#pragma once

#include "engine/timeline/TimelineTrack.h"

namespace engine {

// Tracks with their clips and markers, shared by the directors that play them. Authored as JSON, in which each track,
// clip and marker names its class and gives that class's fields:
//
//     {"tracks": [{"type": "PoseTrack", "name": "door",
//                  "clips": [{"type": "PoseClip", "start": 1, "duration": 2, "clip": "asset:Assets/Open.anim"}]}]}
class Timeline : public NamedObject {
    TYPE(Timeline, NamedObject)
public:
    using Tracks = std::vector<std::unique_ptr<TimelineTrack>>;

    // Returns an empty string, or the error; no timeline is created then. Unknown keys are logged if there is an
    // `origin`, the name of the file.
    [[nodiscard]] static std::string Read(std::string_view text, Timeline*& timeline, const std::string& origin = {});

    double Duration() const { return duration; } // until the last clip ends
    Tracks CopyTracks() const;

private:
    [[nodiscard]] std::string AddTrack(const RawJson& json, const std::string& origin);

    Tracks tracks;
    double duration = 0;
};

}
