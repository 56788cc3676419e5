#pragma once

#include "engine/scene/EngineObject.h"

namespace engine {

class Director;
class TimelineTrack;
class Transform;

// What a clip does in one run of its timeline. The hooks come in the order below; those from OnPlay to OnPause repeat
// each time the run enters the clip. Any hook may stop, restart or destroy the director.
class ClipBehaviour : public Object {
    TYPE(ClipBehaviour, Object)
public:
    double Time() const { return time; } // seconds since the clip's start, at most its duration
    double Duration() const { return duration; }
    bool IsReplaced() const { return isReplaced; } // evaluated at its end, while a later clip of its track takes over

    virtual void OnCreate() {}
    virtual void OnGraphStart() {}
    virtual void OnPlay() {}
    virtual void PrepareFrame() {}
    virtual void ProcessFrame(EngineObject* /*bound*/) {} // `bound` is the track's binding, and may be null
    virtual void Hold(EngineObject* /*bound*/) {} // in each frame in which the director is paused within the clip
    virtual void OnPause() {}
    virtual void OnGraphStop() {}
    virtual void OnDestroy() {}

private:
    friend class TimelineRun;
    double time = 0, duration = 0;
    bool isReplaced = false;
};

// An authored time range of a track. Derived classes add its data, and create its behaviour for each run.
class TimelineClip : public Object {
    TYPE(TimelineClip, Object)
public:
    std::string name;               // for display
    double start = 0, duration = 0; // seconds

    double End() const { return start + duration; }
    virtual std::unique_ptr<ClipBehaviour> CreatePlayable() = 0;

    FIELDS(name, start, duration)
};

// An authored point of a track. What it means is up to the track's class.
class TimelineMarker : public Object {
    TYPE(TimelineMarker, Object)
public:
    double time = 0;

    TimelineTrack* Parent() const { return parent.Get(); }
    virtual void OnInitialize(TimelineTrack& track); // called once a director has its own copy

private:
    Ref<TimelineTrack> parent;

    FIELDS(time)
};

// A row of clips and markers that acts on one bound object. Each director has its own copies, so a track may keep the
// state of a run.
class TimelineTrack : public Object {
    TYPE(TimelineTrack, Object)
public:
    std::string name; // directors bind objects to it by this name

    const std::vector<std::unique_ptr<TimelineClip>>& Clips() const { return clips; }       // in order of their starts
    const std::vector<std::unique_ptr<TimelineMarker>>& Markers() const { return markers; } // in the authored order
    double Start() const { return clips.empty() ? 0 : clips.front()->start; }
    double End() const { return end; } // the latest end of any clip

    virtual const TypeInfo& OutputType() const; // the class of object that it wants to be bound to
    virtual void GatherProperties(Director&) {} // called before each run creates its behaviours
    virtual std::unique_ptr<ClipBehaviour> CreatePlayable(TimelineClip& clip) { return clip.CreatePlayable(); }
    virtual void OnDestroy() {} // its director is being destroyed

private:
    friend class Director;
    friend class Timeline;
    friend class TimelineRun;

    std::vector<std::unique_ptr<TimelineClip>> clips;
    std::vector<std::unique_ptr<TimelineMarker>> markers;
    double end = 0;
    Ref<EngineObject> binding;

    FIELDS(name)
};

// Returns the bound transform, or the transform of the bound scene object. Returns null for anything else.
Transform* BindingAsTransform(EngineObject* bound);

}
