/*
 * Declares a component that implements IMediaPlayer on top of an engine VideoPlayer. Playback
 * calls are passed on to that VideoPlayer and do nothing while there is none. The flags at the end
 * record what has happened to the open video, and queries such as IsPlaying combine them with the
 * engine's own state. Being disabled only stops the video, while being pooled or destroyed also
 * gives up the VideoPlayer and its texture.
 */
#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"
#include "engine/video/VideoPlayer.h"
#include "framework/instance/PooledPart.h"
#include "render/video/IMediaPlayer.h"

namespace morvane {

// The game's media player. It closes itself when its video ends or fails. A listener may open the next one at Closing
// or Error. Hiding the player stops it.
class VelmoMediaPlayer : public Component, public IMediaPlayer {
    TYPE(VelmoMediaPlayer, Component)
public:
    // SetLooping does not change this value, so the next video starts with it again.
    bool m_Loop = false; // Applied whenever a video is opened.

    [[nodiscard]] bool OpenVideoFromFile(const std::string& path, bool bAutoPlay, bool bPersistentRoot = false,
        int64_t offset = 0, const std::string& httpHeaderJson = {}) override;
    [[nodiscard]] bool OpenVideo(VideoClip* videoClip) override;
    // Raises Closing only if a video is open, then frees its resources unless a listener has
    // opened another.
    void CloseVideo();
    const std::string& GetVideoPath() const override { return m_VideoPath; }

    void Play() override;
    void Pause() override;
    void Stop() override;
    void Seek(float timeMs) override;
    void SeekFast(float timeMs) { Seek(timeMs); }
    void Rewind() { Seek(0); }
    void SetLooping(bool bLooping) override;
    bool IsLooping() const override { return m_VideoPlayer && m_VideoPlayer->isLooping; }
    // Disabling also stops the video. Enabling does not resume it; that takes a call of Play.
    void Enable(bool bEnable) override;
    bool IsEnable() const override { return m_VideoPlayer && m_VideoPlayer->IsEnabled(); }
    // Reaches the current VideoPlayer only. Each opening creates a new one, so the volume has to
    // be set again afterwards.
    void SetVolume(float volume);
    float GetVolume() const { return m_VideoPlayer ? m_VideoPlayer->volume : 0; }

    // A prepared video that is paused also counts as playing, so callers that care must ask
    // IsPaused too.
    bool IsPlaying() const override { return m_VideoPlayer && (m_VideoPlayer->IsPlaying() || m_bPrepared); }
    bool IsPaused() const override { return m_VideoPlayer && m_VideoPlayer->IsPaused(); }
    bool IsPrepared() const override { return m_bPrepared; }
    bool IsFinished() const override;
    bool CanPlay() const { return m_VideoPlayer && !m_VideoPlayer->url.empty(); }
    bool HasVideo() const { return CanPlay(); }
    bool HasAudio() const { return false; } // The engine's video format has no audio track.
    // For a video with a url, a known duration is not enough: GetVideoWidth and GetVideoHeight
    // read the texture and return 0 without it.
    bool HasMetaData() const { return GetDurationMs() > 0 && (!HasVideo() || m_Texture); }
    float GetDurationMs() const override;
    float GetCurrentTimeMs() const override;
    int GetVideoWidth() const { return m_Texture ? m_Texture->Width() : 0; }
    int GetVideoHeight() const { return m_Texture ? m_Texture->Height() : 0; }
    int GetTextureFrameCount() const { return m_VideoPlayer ? m_VideoPlayer->Frame() : 0; }
    float GetCurrentFrameTimeMs() const { return static_cast<float>(GetTextureFrameCount()); } // An index, not a time.
    float GetPlaybackRate() const override;
    Texture* GetTexture(int index = 0) const override;
    bool RequiresVerticalFlip() const { return false; }
    bool PlayerSupportsLinearColorSpace() const { return false; }

    // Call this after opening a video, because Open clears the curve through Discard.
    void SetCurveAlpha(const AnimationCurve& alpha) override { m_AlphaCurve = alpha; }
    float GetAlhpa(bool normalTime) const override;

    void AddListener(const MediaPlayerEvent::Listener& pEvent) override { m_events.Add(pEvent); }
    void RemoveListener(const Tracked* owner) override { m_events.Remove(owner); }
    // Leaves the listeners, the path and m_VideoOpened as they are, so a later CloseVideo still
    // raises Closing.
    void Dispose() override;

    void OnDisable() override { Stop(); }
    void OnPooled() override; // closes the video without an event, as its destruction does
    void OnDestroy() override { Dispose(); }

private:
    using EventType = MediaPlayerEvent::EventType;
    using ErrorCode = MediaPlayerEvent::ErrorCode;

    // Returns the new VideoPlayer without a source; the caller must set its url or clip before
    // calling Play.
    VideoPlayer& Open(const std::string& path);
    void Discard();
    void Raise(EventType type, ErrorCode code = ErrorCode::None) { m_events.Raise(*this, type, code); }
    void FireEventIfPossible(EventType type);
    bool CanFireEvent(EventType type) const;
    void OnPrepared();
    void OnStarted();
    void OnLoopPointReached();
    void OnErrorReceived(const std::string& message);

    std::string m_VideoPath; // For a clip, its name.
    Event<IMediaPlayer&, EventType, ErrorCode> m_events;
    uint32_t m_EventsFired = 0; // One bit per event type raised for this video.
    Ref<VideoPlayer> m_VideoPlayer;
    // Borrowed from TemporaryTextures by OnPrepared and handed back by Dispose; null until the
    // video is prepared.
    Ref<RenderTexture> m_Texture;
    AnimationCurve m_AlphaCurve;
    // Stop clears the last two but not m_VideoOpened, so a stopped video is still open and can be
    // played again.
    bool m_VideoOpened = false, m_bPrepared = false, m_bReadyStarted = false;

    FIELDS(m_Loop)
};

}
