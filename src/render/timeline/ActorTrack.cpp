/*
 * Runs a clip's parameters through the life of its behaviour. The track hands itself to each clip
 * asset, the asset parses its strings into parameters and creates the behaviour, and the behaviour
 * starts, updates, stops and destroys them. Without a track the parameters are neither started,
 * updated nor stopped, but they are still destroyed.
 */
#include "render/timeline/ActorTrack.h"

#include "engine/timeline/Director.h"

namespace morvane {

REGISTER(ActorTrackAsset)
REGISTER(ActorPlayableBehavior)
REGISTER(ActorPlayableAsset)

// ---- The track

void ActorTrackAsset::Reset(Director* director) {
    ReadBinding(director);
    for (const auto& clip : Clips())
        if (auto* asset = As<ActorPlayableAsset>(clip.get())) asset->Reset(this);
}

void ActorTrackAsset::GatherProperties(Director& director) {
    m_Director = &director;
    Reset(&director);
}

std::unique_ptr<ClipBehaviour> ActorTrackAsset::CreatePlayable(TimelineClip& clip) {
    if (auto* asset = As<ActorPlayableAsset>(&clip)) {
        // Comes before the base call, so that a behaviour created from the asset is given this
        // track.
        asset->Reset(this);
        if (!asset->displayName.empty()) clip.name = asset->displayName;
    }
    return Base::CreatePlayable(clip);
}

// ---- The clip

void ActorPlayableAsset::Reset(ActorTrackAsset* pTrackAssets) {
    m_pTrackAssets = pTrackAssets;
    if (m_pBehaviour) m_pBehaviour->SetTrackAsset(pTrackAssets);
}

std::unique_ptr<ClipBehaviour> ActorPlayableAsset::CreatePlayable() {
    ActorPlayableBehavior::Params params;
    for (const std::string& text : vParams) params.push_back(PlayableParamUtl::NewParam(text));

    m_pBehaviour = Create<ActorPlayableBehavior>();
    m_pBehaviour->SetParams(std::move(params));
    m_pBehaviour->SetTrackAsset(m_pTrackAssets.Get());
    // The returned pointer owns the behaviour, while m_pBehaviour only refers to it.
    return std::unique_ptr<ClipBehaviour>(m_pBehaviour.Get());
}

// ---- Its behaviour

void ActorPlayableBehavior::OnGraphStart() {
    Base::OnGraphStart();
    for (const auto& param : m_vParams)
        if (param && m_pTrackAsset) param->OnStart(*m_pTrackAsset);
}

void ActorPlayableBehavior::ProcessFrame(EngineObject* bound) {
    ActorTrackAsset* track = m_pTrackAsset.Get();
    if (!track) return;

    if (!track->GetBinder()) track->SetBinder(BindingAsTransform(bound));
    // False without a director, as well as while the director plays.
    const bool bEditor = track->GetDirector() && !track->GetDirector()->IsPlaying();

    const Ref<ActorPlayableBehavior> alive = this; // an actor's death may stop the director
    for (size_t i = 0; alive && i < m_vParams.size(); ++i)
        if (m_vParams[i])
            m_vParams[i]->OnExcude(*track, static_cast<float>(Time()), static_cast<float>(Duration()), bEditor);
    PlaceInstances();
}

void ActorPlayableBehavior::StopParamsAtEnd() {
    constexpr double Margin = 0.03f;
    // A pause in mid-clip stops nothing. In a clip of 2 seconds, OnStop is called from about 1.97
    // on. No flag records the call, so a pause near the end followed by a graph stop makes it
    // twice.
    if (!m_pTrackAsset || Time() < Duration() - Margin) return;

    for (const auto& param : m_vParams)
        if (param) param->OnStop(*m_pTrackAsset);
}

void ActorPlayableBehavior::OnGraphStop() {
    Base::OnGraphStop();
    StopParamsAtEnd();
}

void ActorPlayableBehavior::OnDestroy() {
    for (const auto& param : m_vParams)
        if (param) param->Destroy();
    Base::OnDestroy();
}

}
