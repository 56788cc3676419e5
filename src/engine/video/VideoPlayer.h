#pragma once

#include "engine/base/Event.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"
#include "engine/video/VideoClip.h"

namespace engine {

// Plays a video into a texture, in real time whatever the time scale. Play takes effect at the next update, which
// prepares the video and then starts it.
class VideoPlayer : public Component {
    TYPE(VideoPlayer, Component)
public:
    std::string url;     // The path of the video file.
    Ref<VideoClip> clip; // Played if `url` is empty.
    bool playOnAwake = true, isLooping = false;
    float volume = 1; // Stored only: the video format has no audio.
    Ref<RenderTexture> targetTexture;

    Event<> prepareCompleted, started;
    Event<> loopPointReached; // Raised one update after the end; a looping video has already rewound.
    Event<const std::string&> errorReceived;

    void Play();
    void Pause() { isPaused = isPlaying; }
    void Stop(); // The next Play prepares the video again.
    bool IsPlaying() const { return isPlaying && !isPaused; }
    bool IsPaused() const { return isPaused; }

    // These return 0 until the video is prepared.
    int Width() const { return video ? video->Width() : 0; }
    int Height() const { return video ? video->Height() : 0; }
    double FrameRate() const { return video ? video->FrameRate() : 0; }
    double Length() const { return video ? video->Length() : 0; }

    double Time() const { return time; } // In seconds.
    void SetTime(double seconds);
    int Frame() const { return frame; } // Returns -1 before the first frame.
    void SetFrame(int index);

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void Update() override;

private:
    [[nodiscard]] bool Prepare(); // Returns false on an error, or if a listener has stopped the player.
    void Show(int index);

    std::shared_ptr<const VideoFile> video; // Null until prepared.
    bool isPlaying = false, isPaused = false;
    bool hasStarted = false; // `started` has been raised for this run
    double time = 0;
    int frame = -1;

    FIELDS(url, clip, playOnAwake, isLooping, volume, targetTexture)
};

}
