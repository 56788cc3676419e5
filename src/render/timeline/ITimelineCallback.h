#pragma once

namespace morvane {

class TimelineController;

// Notifies the game's framework of every cut scene whose director stops.
struct ITimelineCallback {
    virtual void OnTimelineStop(TimelineController* pController) = 0;
};

}
