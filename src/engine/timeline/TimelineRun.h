#pragma once

#include "engine/timeline/Timeline.h"

namespace engine {

// The behaviours of one run of a director, and the rules by which their hooks are called. An evaluation visits only the
// clips that are active or begin, however long the timeline is. A hook may end the run, so free it with FreeLater.
class TimelineRun : public Object {
    TYPE(TimelineRun, Object)
public:
    void Begin(Director& director, const Timeline::Tracks& tracks);
    void End();

    // Moves to `time`. Going forward, a clip that is left or jumped over is evaluated once at its end. With
    // `holdsEnd`, the clips that end exactly at `time` stay active. A call from a hook is ignored.
    void Evaluate(double time, bool holdsEnd);
    void Hold(); // lets the active clips keep what others would change, such as the pose of a figure
    void Wrap(); // after the end has been evaluated: all clips lie ahead again

private:
    struct Entry {
        std::unique_ptr<ClipBehaviour> behaviour;
        double start = 0, end = 0;
        bool isStarted = false, isActive = false;
    };
    struct Row {
        TimelineTrack* track = nullptr;
        std::vector<Entry> entries; // in order of their starts
        std::vector<Entry*> due;    // those that the next evaluation visits, in the same order
        size_t next = 0;            // the first entry that the run has not reached
    };

    void Rewind(Row& row, double time);
    void Advance(Row& row, double time, bool holdsEnd);
    void Play(Entry& entry, const TimelineTrack& track, double time, bool holdsEnd);
    static void Pause(Entry& entry);
    template<class Visit> void ForEachEntry(Visit visit);

    std::vector<Row> rows;
    double lastTime = 0;
    bool isBusy = false, isEnded = false;
};

}
