#pragma once

#include "actionevent/BaseEventParameter.h"
#include "actionevent/trigger/EventContext.h"
#include "engine/base/Epoch.h"
#include "render/timeline/UserTrack.h"

namespace morvane {

// A marker of an event track. Its action events fire at the player's position, on behalf of the track's logic object.
class EventEmitter : public TimelineMarker {
    TYPE(EventEmitter, TimelineMarker)
public:
    static constexpr uint32_t id = HashName("EventEmitter");
    static constexpr int flags = 4; // fires once in a run, whatever emitOnce says

    std::vector<std::string> Events; // command strings

    bool emitOnce() const { return m_bEmitOnce; }
    void emitOnce(bool value) { m_bEmitOnce = value; }

    const std::vector<BaseEventParameter*>& GetEvents() const { return m_vEvents; }
    void InitEvent(); // parses the strings, once; malformed ones are dropped
    void Emitter(SceneObject* pBinder, IInstanceSpawner* spanwer);
    void OnInitialize(TimelineTrack& track) override;

private:
    std::vector<EventPtr> m_vOwned;
    std::vector<BaseEventParameter*> m_vEvents;
    bool m_bParsed = false, m_bEmitOnce = false;

    FIELDS(Events, Named("emitOnce", m_bEmitOnce))
};

// Marks an object as the target of an event track.
class EventEmitterReciver : public Component {
    TYPE(EventEmitterReciver, Component)
};

// A track that fires action events from its clips and markers. A marker fires once in a run, when the time of an active
// event clip, counted from that clip's start, reaches the marker's time; and only if the track is bound.
class EventTrackAsset : public UserTrack, public IInstanceSpawner, public IInstanceAbleCallback {
    TYPE(EventTrackAsset, UserTrack)
public:
    void Reset(Director* director) override; // also recycles what it has spawned, and lets all markers fire again
    void ProcessFrame(ClipBehaviour& playable);

    // With `bAbs` the pose is local to the scenes' root; without, it is in world space.
    void Spawn(const std::string& strFile, bool bAbs, Vector3 offset, Vector3 euler, Transform* pParent) override;

    void GatherProperties(Director& director) override { Reset(&director); }
    void DestortInstance(); // recycles what the track has spawned, and withdraws what is still loading
    std::unique_ptr<ClipBehaviour> CreatePlayable(TimelineClip& clip) override;
    void OnDestroy() override { DestortInstance(); }
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

private:
    void ListMarkers();
    void OnSpawned(InstanceOperiaon& request);

    std::vector<EventEmitter*> m_vEvents; // the markers that have not fired
    std::vector<Ref<AInstanceAble>> m_vInstances;
    Epoch m_GiveBacks; // what was requested before the last one is no longer wanted
};

// Fires its events at the bound transform each time its clip starts.
class EventPlayableBehavior : public FollowingBehaviour {
    TYPE(EventPlayableBehavior, FollowingBehaviour)
public:
    void AddEvent(EventPtr pEvent, bool bClear); // null is ignored
    EventTrackAsset* GetTrackAsset() const { return m_pTrackAsset.Get(); }
    void SetTrackAsset(EventTrackAsset* pPointer) { m_pTrackAsset = pPointer; }

    void OnPlay() override;
    void ProcessFrame(EngineObject* bound) override;

private:
    Ref<EventTrackAsset> m_pTrackAsset;
    std::vector<EventPtr> m_vEvents;
};

class EventPlayableAsset : public TimelineClip {
    TYPE(EventPlayableAsset, TimelineClip)
public:
    std::vector<std::string> vEvents; // command strings; malformed ones are dropped
    Ref<EventTrackAsset> pTrackAssets;

    std::unique_ptr<ClipBehaviour> CreatePlayable() override;

    FIELDS(vEvents)
};

}
