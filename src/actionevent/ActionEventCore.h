#pragma once

#include "actionevent/ActionControlEvents.h"
#include "actionevent/BuffEvents.h"
#include "actionevent/CameraEvents.h"
#include "actionevent/EffectEvents.h"
#include "actionevent/MoveEvents.h"
#include "actionevent/ProjectileEvents.h"
#include "actionevent/RenderEvents.h"
#include "actionevent/SkillEvents.h"
#include "actionevent/TriggerEvents.h"

#include <utility>

namespace morvane {

class ActionEvent;
class ActionEventPool;

// Owns an event record of one class; may be null.
template<class T> struct EventOf : EventPtr {
    using element_type = T;
    using EventPtr::EventPtr;
    T* get() const { return static_cast<T*>(EventPtr::get()); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
};

// A state's events of one class. Most lists are empty, so an empty one costs a single pointer.
template<class T> class EventList {
public:
    using value_type = EventOf<T>;

    EventList() = default;
    EventList(EventList&& other) noexcept : events(std::exchange(other.events, nullptr)) {}
    EventList& operator=(EventList&& other) noexcept {
        if (this != &other) delete std::exchange(events, std::exchange(other.events, nullptr));
        return *this;
    }
    ~EventList() { delete events; }

    size_t size() const { return events ? events->size() : 0; }
    value_type* data() const { return events ? events->data() : nullptr; }
    value_type& operator[](size_t i) const { return data()[i]; }
    value_type* begin() const { return data(); }
    value_type* end() const { return data() + size(); }

    void resize(size_t count) {
        if (count == 0) return delete std::exchange(events, nullptr);
        if (!events) events = new std::vector<value_type>;
        events->resize(count);
    }

private:
    // Not a unique_ptr: its instantiations would add a second to every source that includes this header.
    std::vector<value_type>* events = nullptr;
};

// The events of one action state: a list for each class.
struct ActionEventCore {
    // In the order in which a state gets its events.
    EventList<ChangeTargetElementEventParameter> ChangeTargetElements;
    EventList<PostRenderEventParameter> PostRenders;
    EventList<ProjectileEventParameter> Projectiles;
    EventList<PropertyEffectParameter> PropertyEffects;
    EventList<RenderBlendEventParameter> RenderBlends;
    EventList<RenderCurveEventParameter> RenderCurves;
    EventList<RenderLayerEventParameter> RenderLayers;
    EventList<RunerSpeedEventParameter> RunerSpeeds;
    EventList<SkillCDEventParameter> SkillCDs;
    EventList<SkillEventParameter> Skills;
    EventList<ParticleEventParameter> Particles;
    EventList<ActionStatePropertyEventParameter> ActionStatePropertys;
    EventList<SpawnSplineEventParameter> SpawnSplines;
    EventList<SummonEventParameter> Summons;
    EventList<SwapTeamEventParameter> SwapTeams;
    EventList<TakeSlotSkillEventParameter> TakeSlotSkills;
    EventList<TargetPathEventParameter> TargetPaths;
    EventList<TimerLockHitTargetEventParameter> TimerLockHitTargets;
    EventList<morvane::TimeScaleEventParamenter> TimeScaleEventParamenter;
    EventList<TrackBindEventParameter> TrackBinds;
    EventList<TriggerEventParameter> Triggers;
    EventList<SoundEventParameter> Sounds;
    EventList<ObjScaleEventParameter> ObjScales;
    EventList<MoveTypeEventParameter> MoveTypes;
    EventList<MoveToTargetEventParameter> MoveToTargets;
    EventList<ActionSwitchEventParameter> ActionSwitchs;
    EventList<BuffEventParameter> Buffs;
    EventList<CameraCloseUpEventParameter> CameraCloseUps;
    EventList<CameraCurveEventParameter> CameraCurves;
    EventList<CameraEventParameter> Cameras;
    EventList<CameraOffsetEventParameter> CameraOffsets;
    EventList<CameraShakeParameter> CameraShakes;
    EventList<CameraSplineEventParameter> CameraSplines;
    EventList<CameraToggleEventParameter> CameraToggles;
    EventList<UIEventParameter> UIs;
    EventList<CameraZoomLockEventParameter> CameraZoomLocks;
    EventList<FollowToTargetEventParameter> FollowToTargets;
    EventList<GrabThrowEventParameter> GrabThrows;
    EventList<InstanceEventParameter> Instances;
    EventList<InvincibleEventParameter> Invincibles;
    EventList<LevelChangeEventParameter> LevelChanges;
    EventList<LineLinkEventParameter> LineLinks;
    EventList<LockEventParameter> Locks;
    EventList<LockHitTargetEventParameter> LockHitTargets;
    EventList<LockMovePointEventParameter> LockMovePoints;
    EventList<DamageLinkEventParameter> DamageLinks;
    EventList<VariableEventParameter> Variables;

    // In the order of the binary container.
    FIELDS(ChangeTargetElements, ActionStatePropertys, Projectiles, PropertyEffects, RenderBlends, RenderCurves,
        RenderLayers, RunerSpeeds, SkillCDs, Skills, Sounds, SpawnSplines, Summons, SwapTeams, TakeSlotSkills,
        TargetPaths, TimerLockHitTargets, TimeScaleEventParamenter, TrackBinds, Triggers, UIs, PostRenders, Particles,
        ObjScales, MoveTypes, ActionSwitchs, Buffs, CameraCurves, Cameras, CameraOffsets, CameraShakes, CameraSplines,
        CameraToggles, CameraZoomLocks, DamageLinks, FollowToTargets, GrabThrows, Instances, Invincibles, LevelChanges,
        LineLinks, Locks, LockHitTargets, MoveToTargets, Variables, CameraCloseUps, NotInContainer(LockMovePoints))

    ActionEventCore();
    ~ActionEventCore();
    ActionEventCore(ActionEventCore&&) noexcept;
    ActionEventCore& operator=(ActionEventCore&&) noexcept;
    ActionEventCore(const ActionEventCore& other);
    ActionEventCore& operator=(const ActionEventCore& other); // copies the records too

    // Returns a record with its defaults, or null for a type without a class.
    static EventPtr NewEvent(EEventType type);
    static void ReleaseEvent(EventPtr param) { param.reset(); } // dropping an EventPtr does the same

    // Call once the lists are loaded: completes their records.
    void Init();
    // Appends the records, list by list. This core keeps ownership.
    void BuildEvent(std::vector<BaseEventParameter*>& vEvent) const;
    // Appends an action event for each entry, including null ones. Returns the new size of `vEvent`.
    int BuildActionEvent(ActionEventPool& actioNewPool, std::vector<ActionEvent*>& vEvent) const;

    void AddEvent(EventPtr param);
    // Takes the record out of its list and returns it; null if it is not there.
    EventPtr DelEvent(const BaseEventParameter* param);
};

}
