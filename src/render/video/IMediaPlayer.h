#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"

#include <string>

namespace engine {
class AnimationCurve;
class Texture;
class VideoClip;
}

namespace morvane {

class IMediaPlayer;

// What a player tells of each film it opens, at most once, and in this order. Whatever happens, the last is `Closing`.
struct MediaPlayerEvent {
    enum class EventType : int {
        MetaDataReady,
        ReadyToPlay,
        Started,
        FirstFrameReady,
        FinishedPlaying,
        Closing,
        Error,
    };
    enum class ErrorCode : int { None = 0, LoadFailed = 100, DecodeFailed = 200 };
    using Listener = Callback<IMediaPlayer&, EventType, ErrorCode>;
};

// Shows one film after the other. Times are milliseconds.
class IMediaPlayer {
public:
    // The film's file lies below the streaming assets, or below the player's own folder. A film that is open is closed
    // first. False if there can't be any film; one that can't be read is told later, as an error.
    virtual bool OpenVideoFromFile(const std::string& path, bool bAutoPlay, bool bPersistentRoot = false) = 0;
    virtual bool OpenVideo(VideoClip* videoClip) = 0; // plays at once
    virtual const std::string& GetVideoPath() const = 0;

    virtual void Play() = 0;
    virtual void Pause() = 0;
    virtual void Stop() = 0;
    virtual void Seek(float timeMs) = 0;
    virtual void SetLooping(bool bLooping) = 0; // of the film that is open
    virtual bool IsLooping() const = 0;
    virtual void Enable(bool bEnable) = 0;
    virtual bool IsEnable() const = 0;

    virtual bool IsPlaying() const = 0; // or ready to
    virtual bool IsPaused() const = 0;
    virtual bool IsPrepared() const = 0;
    virtual bool IsFinished() const = 0;
    virtual float GetDurationMs() const = 0;
    virtual float GetCurrentTimeMs() const = 0;
    virtual float GetPlaybackRate() const = 0; // pictures a second
    virtual Texture* GetTexture() const = 0;   // null while there is nothing to see

    // Films stand upright and run at their own rate. Asking for anything else changes nothing.
    void SetFlipY(bool /*bFlipY*/) {}
    bool IsFlipY() const { return false; }
    void SetPlaybackRate(float /*rate*/) {}

    // How visible the film shall be over its time: in seconds, or as a part of its length.
    virtual void SetCurveAlpha(const AnimationCurve& alpha) = 0;
    virtual float GetAlhpa(bool normalTime) const = 0;

    virtual void AddListener(const MediaPlayerEvent::Listener& pEvent) = 0;
    virtual void RemoveListener(const Tracked* owner) = 0;
    virtual void Dispose() = 0;

protected:
    ~IMediaPlayer() = default;
};

}
