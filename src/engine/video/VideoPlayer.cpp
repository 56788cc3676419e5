#include "engine/video/VideoPlayer.h"

#include <algorithm>

namespace engine {

REGISTER(VideoClip)
REGISTER(VideoPlayer)

void VideoPlayer::OnEnable() {
    if (playOnAwake && (clip || !url.empty())) Play();
}

void VideoPlayer::Play() {
    if (film && time >= film->Length()) { // once more
        time = 0;
        frame = -1;
    }
    isPlaying = true;
    isPaused = false;
}

void VideoPlayer::Stop() {
    film = nullptr;
    isPlaying = isPaused = false;
    time = 0;
    frame = -1;
}

void VideoPlayer::SetTime(double seconds) {
    if (!film) return;
    time = std::clamp(seconds, 0.0, film->Length());
    Show(film->FrameAt(time));
}
void VideoPlayer::SetFrame(int index) {
    if (film) SetTime(index / film->FrameRate());
}

void VideoPlayer::Show(int index) {
    if (index == frame) return;
    frame = index;
    if (targetTexture) film->Draw(frame, targetTexture->image);
}

bool VideoPlayer::Prepare() {
    std::string error;
    if (!url.empty()) {
        auto opened = std::make_shared<Film>();
        error = opened->FromFile(url);
        film = std::move(opened);
    } else if (clip) film = clip->film;
    else error = "there is no film to play";
    if (error.empty()) prepareCompleted.Raise();
    else {
        Stop();
        errorReceived.Raise(error);
    }
    return film != nullptr;
}

// Whoever is told something may stop it: then there is no film any more.
void VideoPlayer::Update() {
    if (!IsPlaying()) return;
    if (!film && !Prepare()) return;
    if (frame < 0) {
        Show(0);
        return started.Raise();
    }
    if (time < film->Length()) return SetTime(time + theClock.unscaledDeltaTime);
    isPlaying = isLooping;
    if (isLooping) SetTime(0);
    loopPointReached.Raise();
}

}
