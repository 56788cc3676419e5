/*
 * Plays one video at a time through an engine VideoPlayer that is created anew for each opening,
 * and turns its callbacks into events for listeners. Open closes what ran before, connects the
 * callbacks and resets the state; its callers then set the url or the clip. OnPrepared supplies
 * the render texture, OnStarted marks the start, and the end of a video that does not loop, or an
 * error, leads to CloseVideo. Listeners run in the middle of these methods and may open another
 * video, so the state is checked again after such events.
 */
#include "render/video/VelmoMediaPlayer.h"

#include "core/Logger.h"
#include "engine/assets/Folders.h"
#include "engine/base/Paths.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(VelmoMediaPlayer)

// ---- Opening and closing

VideoPlayer& VelmoMediaPlayer::Open(const std::string& path) {
    CloseVideo();
    Discard(); // also what a listener has opened meanwhile

    m_VideoPlayer = &Owner().GetOrAdd<VideoPlayer>();
    // Otherwise the engine could start the video by itself, even if the caller passed bAutoPlay as
    // false.
    m_VideoPlayer->playOnAwake = false;
    m_VideoPlayer->isLooping = m_Loop;
    m_VideoPlayer->prepareCompleted.Add(this, &VelmoMediaPlayer::OnPrepared);
    m_VideoPlayer->started.Add(this, &VelmoMediaPlayer::OnStarted);
    m_VideoPlayer->loopPointReached.Add(this, &VelmoMediaPlayer::OnLoopPointReached);
    m_VideoPlayer->errorReceived.Add(this, &VelmoMediaPlayer::OnErrorReceived);

    // Keeps the path as the caller gave it, not the joined one, because VideoController finds its
    // players by comparing this string.
    m_VideoPath = path;
    m_bReadyStarted = m_bPrepared = false;
    m_VideoOpened = true;
    m_EventsFired = 0;
    return *m_VideoPlayer;
}

bool VelmoMediaPlayer::OpenVideoFromFile(
    const std::string& path, bool bAutoPlay, bool bPersistentRoot, int64_t, const std::string&) {
    const std::string file = JoinPath(bPersistentRoot ? theFolders.persistent : theFolders.streamingAssets, path);
    // Checked before Open, so an invalid path leaves the current video running.
    if (file.empty()) return false;

    Open(path).url = file;
    if (bAutoPlay) Play();
    return true;
}

bool VelmoMediaPlayer::OpenVideo(VideoClip* videoClip) {
    if (!videoClip) return false;
    Open(videoClip->Name()).clip = videoClip;
    Play();
    return true;
}

void VelmoMediaPlayer::CloseVideo() {
    // The flag is cleared before the event, so a listener that calls CloseVideo again does not
    // raise a second Closing.
    if (std::exchange(m_VideoOpened, false)) Raise(EventType::Closing);
    if (!m_VideoOpened) Discard(); // else a listener has opened the next video
}

void VelmoMediaPlayer::Discard() {
    m_AlphaCurve = {};
    Dispose();
}

void VelmoMediaPlayer::OnPooled() {
    DropOutside(*this, m_events);
    m_VideoOpened = false;
    m_VideoPath.clear();
    Discard();
}

void VelmoMediaPlayer::Dispose() {
    // The VideoPlayer goes before the texture that it draws into. Emptying m_Texture in the same
    // step keeps a second Dispose from releasing that texture twice.
    DestroyNow(m_VideoPlayer.Get());
    TemporaryTextures::Release(std::exchange(m_Texture, nullptr).Get());
}

// ---- Playback

void VelmoMediaPlayer::Play() {
    if (m_VideoPlayer) m_VideoPlayer->Play();
}
void VelmoMediaPlayer::Pause() {
    if (m_VideoPlayer) m_VideoPlayer->Pause();
}
void VelmoMediaPlayer::Stop() {
    if (!m_VideoPlayer) return;

    m_VideoPlayer->Stop();
    // IsPlaying counts a prepared video as playing, so a stopped one would still seem to play if
    // m_bPrepared stayed set.
    m_bReadyStarted = m_bPrepared = false;
}
void VelmoMediaPlayer::Seek(float timeMs) {
    // The engine counts in seconds: 1500 ms becomes 1.5.
    if (m_VideoPlayer) m_VideoPlayer->SetTime(timeMs / 1000);
}
void VelmoMediaPlayer::SetLooping(bool bLooping) {
    if (m_VideoPlayer) m_VideoPlayer->isLooping = bLooping;
}
void VelmoMediaPlayer::Enable(bool bEnable) {
    if (!bEnable) Stop();
    if (m_VideoPlayer) m_VideoPlayer->SetEnabled(bEnable);
}
void VelmoMediaPlayer::SetVolume(float volume) {
    if (m_VideoPlayer) m_VideoPlayer->volume = volume;
}

bool VelmoMediaPlayer::IsFinished() const {
    // Without the test of m_bReadyStarted, a video that has not loaded, with time and length both
    // 0, would count as finished.
    return m_VideoPlayer && m_bReadyStarted && m_VideoPlayer->Time() >= m_VideoPlayer->Length();
}
float VelmoMediaPlayer::GetDurationMs() const {
    return m_VideoPlayer ? static_cast<float>(m_VideoPlayer->Length() * 1000) : 0;
}
float VelmoMediaPlayer::GetCurrentTimeMs() const {
    return m_VideoPlayer ? static_cast<float>(m_VideoPlayer->Time() * 1000) : 0;
}
float VelmoMediaPlayer::GetPlaybackRate() const {
    if (!m_VideoPlayer) return 0;
    // Falls back to 30 while the engine reports no frame rate.
    return m_VideoPlayer->FrameRate() > 0 ? static_cast<float>(m_VideoPlayer->FrameRate()) : 30;
}
Texture* VelmoMediaPlayer::GetTexture(int) const {
    return m_VideoPlayer && m_VideoPlayer->Frame() >= 0 && IsPlaying() ? m_VideoPlayer->targetTexture.Get() : nullptr;
}

float VelmoMediaPlayer::GetAlhpa(bool normalTime) const {
    if (m_AlphaCurve.keys.empty() || !IsPlaying()) return 1;
    // At 1500 ms of a 6000 ms video, the curve is read at 1.5 here, and at 0.25 with normalTime.
    // An unknown duration gives 1, which also avoids a division by zero.
    if (!normalTime) return m_AlphaCurve.Evaluate(GetCurrentTimeMs() / 1000);
    return GetDurationMs() > 0 ? m_AlphaCurve.Evaluate(GetCurrentTimeMs() / GetDurationMs()) : 1;
}

// ---- Events

void VelmoMediaPlayer::FireEventIfPossible(EventType type) {
    // Started has the value 2, so its bit is 4. The bit is set only once the event may fire, so a
    // refused event can be tried again later, and it is set before Raise, so a listener that leads
    // back here cannot raise the event twice.
    const uint32_t bit = 1u << static_cast<int>(type);
    if (m_EventsFired & bit || !CanFireEvent(type)) return;

    m_EventsFired |= bit;
    Raise(type);
}

bool VelmoMediaPlayer::CanFireEvent(EventType type) const {
    if (!m_VideoPlayer) return false;
    switch (type) {
    case EventType::MetaDataReady: return HasMetaData();
    case EventType::ReadyToPlay: return !IsPlaying() && CanPlay();
    case EventType::Started: return IsPlaying();
    case EventType::FirstFrameReady: return m_Texture && CanPlay() && m_VideoPlayer->Frame() > 0;
    case EventType::FinishedPlaying: return !IsLooping() && CanPlay() && IsFinished();
    default: return false; // Closing and Error are raised directly.
    }
}

void VelmoMediaPlayer::OnPrepared() {
    m_bPrepared = true;
    // The size is known only once the video is prepared. The texture must exist before
    // MetaDataReady is tried, because HasMetaData asks for it if the video has a url. After Stop
    // and a new Play, the same texture is used again.
    if (!m_Texture) m_Texture = &TemporaryTextures::Get(m_VideoPath, m_VideoPlayer->Width(), m_VideoPlayer->Height());
    if (!m_VideoPlayer->targetTexture) m_VideoPlayer->targetTexture = m_Texture;

    FireEventIfPossible(EventType::MetaDataReady);
    FireEventIfPossible(EventType::ReadyToPlay);
}

void VelmoMediaPlayer::OnStarted() {
    m_bReadyStarted = true;
    FireEventIfPossible(EventType::Started);
    FireEventIfPossible(EventType::FirstFrameReady);
}

void VelmoMediaPlayer::OnLoopPointReached() {
    // A looping video goes back to frame 1 and stays open, without any event.
    if (IsLooping()) return m_VideoPlayer->SetFrame(1);

    m_bReadyStarted = m_bPrepared = false;
    FireEventIfPossible(EventType::FinishedPlaying);
    CloseVideo();
}

void VelmoMediaPlayer::OnErrorReceived(const std::string& message) {
    const Ref<VideoPlayer> failed = m_VideoPlayer;
    // Raised directly, because FireEventIfPossible refuses Error.
    Raise(EventType::Error, ErrorCode::LoadFailed);
    Logger::Error(message);
    if (m_VideoPlayer != failed) return; // a listener has opened another video

    FireEventIfPossible(EventType::FinishedPlaying);
    CloseVideo();
}

}
