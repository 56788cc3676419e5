#pragma once

#include "engine/base/Event.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"
#include "engine/video/VideoClip.h"

namespace engine {

// Plays a film into a texture, in real time whatever the time scale. Everything it is asked for begins with its next
// update: first the film is prepared, then it starts.
class VideoPlayer : public Component {
    TYPE(VideoPlayer, Component)
public:
    std::string url;     // the film's file;
    Ref<VideoClip> clip; // without one, this film
    bool playOnAwake = true, isLooping = false;
    float volume = 1; // of films with sound
    Ref<RenderTexture> targetTexture;

    Event<> prepareCompleted, started;
    Event<> loopPointReached; // an update after the last moment; a looping film is at its beginning again
    Event<const std::string&> errorReceived;

    void Play();
    void Pause() { isPaused = isPlaying; }
    void Stop(); // the next play prepares it anew
    bool IsPlaying() const { return isPlaying && !isPaused; }
    bool IsPaused() const { return isPaused; }

    // What is known once it is prepared; 0 before.
    int Width() const { return film ? film->Width() : 0; }
    int Height() const { return film ? film->Height() : 0; }
    double FrameRate() const { return film ? film->FrameRate() : 0; }
    double Length() const { return film ? film->Length() : 0; }

    double Time() const { return time; } // seconds
    void SetTime(double seconds);
    int Frame() const { return frame; } // -1: there is no picture yet
    void SetFrame(int index);

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void Update() override;

private:
    bool Prepare(); // false: it can't, or a listener has stopped it
    void Show(int index);

    std::shared_ptr<const Film> film; // once it is prepared
    bool isPlaying = false, isPaused = false;
    double time = 0;
    int frame = -1;

    FIELDS(url, clip, playOnAwake, isLooping, volume, targetTexture)
};

}
