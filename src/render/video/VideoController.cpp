/*
 * Keeps the players of the open videos, each on its own child object under a persistent root.
 * PlayVideo returns the player whose path matches, or builds one, listens to it and opens the
 * video. OnMediaListener logs each event and removes the player when its video closes or fails, so
 * a returned pointer must not be kept beyond that. New players need the root that Init creates.
 */
#include "render/video/VideoController.h"

#include "core/Logger.h"
#include "engine/scene/Scene.h"
#include "render/video/VelmoMediaPlayer.h"

namespace morvane {

static void FreeMediaPlayer(IMediaPlayer* player) {
    // Destroyed later, not at once, because this may run inside an event of the same player, whose
    // code continues after the listener returns.
    if (auto* component = dynamic_cast<Component*>(player)) DestroyLater(&component->Owner());
}

void VideoController::Init() {
    m_pVideoRoot = &Scenes::Persistent().Add("VideoSystem");
    m_vVideos.clear();
}

void VideoController::Destroy() {
    DestroyLater(m_pVideoRoot.Get());
    m_pVideoRoot = nullptr;
}

template<class Open> IMediaPlayer* VideoController::PlayVideo(const std::string& strPath, bool bAutoPlay, Open open) {
    for (auto& video : m_vVideos) {
        if (!video || video->GetVideoPath() != strPath) continue;
        if (bAutoPlay && (!video->IsPlaying() || video->IsPaused())) video->Play();
        return video.Get();
    }

    if (!m_pVideoRoot) return nullptr;
    auto& player = m_pVideoRoot->AddChild("video").Add<VelmoMediaPlayer>();
    // Added before the video is opened, so that events raised while opening are heard too.
    player.AddListener({this, &VideoController::OnMediaListener});
    if (!open(player)) {
        // A failed opening raises no Closing, so nothing else would remove this object.
        FreeMediaPlayer(&player);
        return nullptr;
    }

    m_vVideos.push_back(&player);
    return &player;
}

IMediaPlayer* VideoController::PlayVideo(const std::string& strPath, bool bAutoPlay) {
    return PlayVideo(
        strPath, bAutoPlay, [&](IMediaPlayer& player) { return player.OpenVideoFromFile(strPath, bAutoPlay); });
}
IMediaPlayer* VideoController::PlayVideo(VideoClip* clip, bool bAutoPlay) {
    if (!clip) return nullptr;
    return PlayVideo(clip->Name(), bAutoPlay, [&](IMediaPlayer& player) { return player.OpenVideo(clip); });
}

void VideoController::StopVideo(const std::string& strPath) {
    // The loop has to end with the first match, because StopVideo erases from the list being
    // walked.
    for (auto& video : m_vVideos)
        if (video && video->GetVideoPath() == strPath) return StopVideo(video.Get());
}
void VideoController::StopVideo(IMediaPlayer* mediaPlayer) {
    FreeMediaPlayer(mediaPlayer);
    std::erase_if(m_vVideos, [&](auto& video) { return !video || video.Get() == mediaPlayer; });
}
void VideoController::ClearVideo() {
    for (auto& video : m_vVideos) FreeMediaPlayer(video.Get());
    m_vVideos.clear();
}

void VideoController::OnMediaListener(
    IMediaPlayer& player, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode) {
    // Must keep the order of EventType, whose values are the indices: Closing is 5.
    constexpr const char* Names[] = {
        "MetaDataReady", "ReadyToPlay", "Started", "FirstFrameReady", "FinishedPlaying", "Closing", "Error"};
    Logger::Info(player.GetVideoPath() + ":" + Names[static_cast<int>(type)]);
    // Relies on FinishedPlaying, Closing and Error being the last values of the enum. Started,
    // with the value 2, leaves the player alone.
    if (type >= MediaPlayerEvent::EventType::FinishedPlaying) StopVideo(&player);
}

}
