/*
 * Connects a track, its clip assets and their running behaviours. An asset keeps parameters as
 * text and builds a new behaviour from them for each run, and the behaviour owns the parsed
 * objects. Both refer back to the track, which Reset can replace during a run.
 */
#pragma once

#include "render/timeline/PlayableParams.h"
#include "render/timeline/UserTrack.h"

namespace morvane {

// A track whose clips run parameters (see PlayableParams.h) on its bound transform, its animator and its actor.
class ActorTrackAsset : public UserTrack {
    TYPE(ActorTrackAsset, UserTrack)
public:
    void Reset(Director* director) override;
    void GatherProperties(Director& director) override;
    std::unique_ptr<ClipBehaviour> CreatePlayable(TimelineClip& clip) override;
};

class ActorPlayableBehavior : public FollowingBehaviour {
    TYPE(ActorPlayableBehavior, FollowingBehaviour)
public:
    using Params = std::vector<std::unique_ptr<BasePlayableParam>>; // null entries are skipped

    void SetParams(Params params) { m_vParams = std::move(params); }
    ActorTrackAsset* GetTrackAsset() const { return m_pTrackAsset.Get(); }
    void SetTrackAsset(ActorTrackAsset* pPointer) { m_pTrackAsset = pPointer; }

    void OnGraphStart() override;
    void ProcessFrame(EngineObject* bound) override;
    // Reaches the parameters only if the clip is at its end; an earlier pause leaves them running.
    void OnPause() override { StopParamsAtEnd(); }
    void OnGraphStop() override;
    void OnDestroy() override;

private:
    void StopParamsAtEnd();

    Ref<ActorTrackAsset> m_pTrackAsset;
    Params m_vParams;
};

class ActorPlayableAsset : public TimelineClip {
    TYPE(ActorPlayableAsset, TimelineClip)
public:
    // Parsed anew in each CreatePlayable, so a change shows in the next behaviour and not in the
    // current one.
    std::vector<std::string> vParams;
    // Replaces the clip's name when the track creates its playable, unless it is empty.
    std::string displayName;

    void Reset(ActorTrackAsset* pTrackAssets);
    ActorPlayableBehavior* GetBehaviour() const { return m_pBehaviour.Get(); } // of the current run
    std::unique_ptr<ClipBehaviour> CreatePlayable() override;

private:
    Ref<ActorTrackAsset> m_pTrackAssets;
    Ref<ActorPlayableBehavior> m_pBehaviour;

    FIELDS(vParams, displayName)
};

}
