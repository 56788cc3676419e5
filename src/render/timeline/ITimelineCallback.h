#pragma once

namespace morvane {

class TimelineController;

// Lets the game's framework hear of every cut scene whose director stops.
struct ITimelineCallback {
    virtual void OnTimelineStop(TimelineController* pController) = 0;
};

}
