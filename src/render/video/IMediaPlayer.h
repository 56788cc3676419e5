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

// A player raises each event at most once per opened video, in this order, except that `Closing` is always last.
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

// Plays one video at a time. Times are in milliseconds.
class IMediaPlayer {
public:
    // Closes any open video and opens a file under the streaming-assets or the persistent folder. Returns false for an
    // invalid path; an unreadable file raises `Error` later. `offset` and `httpHeaderJson` have no effect.
    [[nodiscard]] virtual bool OpenVideoFromFile(const std::string& path, bool bAutoPlay, bool bPersistentRoot = false,
        int64_t offset = 0, const std::string& httpHeaderJson = {}) = 0;
    [[nodiscard]] virtual bool OpenVideo(VideoClip* videoClip) = 0; // Starts playing at once.
    virtual const std::string& GetVideoPath() const = 0;

    virtual void Play() = 0;
    virtual void Pause() = 0;
    virtual void Stop() = 0;
    virtual void Seek(float timeMs) = 0;
    virtual void SetLooping(bool bLooping) = 0; // Applies to the open video only.
    virtual bool IsLooping() const = 0;
    virtual void Enable(bool bEnable) = 0;
    virtual bool IsEnable() const = 0;

    virtual bool IsPlaying() const = 0; // Also true while prepared but not yet playing.
    virtual bool IsPaused() const = 0;
    virtual bool IsPrepared() const = 0;
    virtual bool IsFinished() const = 0;
    virtual float GetDurationMs() const = 0;
    virtual float GetCurrentTimeMs() const = 0;
    virtual float GetPlaybackRate() const = 0;            // Returns frames per second.
    virtual Texture* GetTexture(int index = 0) const = 0; // Returns null while there is no frame. `index` is ignored.

    // Videos are never flipped and always play at their own rate; the setters have no effect.
    void SetFlipY(bool /*bFlipY*/) {}
    bool IsFlipY() const { return false; }
    void SetPlaybackRate(float /*rate*/) {}

    // A fade curve over the video's time: in seconds, or from 0 to 1 with `normalTime`.
    virtual void SetCurveAlpha(const AnimationCurve& alpha) = 0;
    virtual float GetAlhpa(bool normalTime) const = 0;

    virtual void AddListener(const MediaPlayerEvent::Listener& pEvent) = 0;
    virtual void RemoveListener(const Tracked* owner) = 0;
    virtual void Dispose() = 0;

protected:
    ~IMediaPlayer() = default;
};

}
