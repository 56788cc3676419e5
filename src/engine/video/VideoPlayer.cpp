/*
 * Runs playback as a small state machine that Update advances. The first update opens the video,
 * shows a frame and raises started; later ones move the time on until the end. Stop drops the
 * video, so that a later Play goes through the whole sequence again.
 */
#include "engine/video/VideoPlayer.h"

#include <algorithm>
#include <utility>

namespace engine {

REGISTER(VideoClip)
REGISTER(VideoPlayer)

void VideoPlayer::OnEnable() {
    if (playOnAwake && (clip || !url.empty())) Play();
}

void VideoPlayer::Play() {
    if (video && time >= video->Length()) { // Replay from the start.
        time = 0;
        frame = -1;
        hasStarted = false;
    }
    isPlaying = true;
    isPaused = false;
}

void VideoPlayer::Stop() {
    video = nullptr;
    isPlaying = isPaused = hasStarted = false;
    time = 0;
    frame = -1;
}

void VideoPlayer::SetTime(double seconds) {
    if (!video) return;
    time = std::clamp(seconds, 0.0, video->Length());
    Show(video->FrameAt(time));
}
void VideoPlayer::SetFrame(int index) {
    if (video) SetTime(index / video->FrameRate());
}

void VideoPlayer::Show(int index) {
    // Skips the conversion when the time has moved but the frame has not.
    if (index == frame) return;
    frame = index;
    if (targetTexture) video->Draw(frame, targetTexture->image);
}

bool VideoPlayer::Prepare() {
    std::string error;
    if (!url.empty()) {
        auto opened = std::make_shared<VideoFile>();
        error = opened->FromFile(url);
        video = std::move(opened);
    } else if (clip) video = clip->video;
    else error = "there is no video to play";

    if (error.empty()) prepareCompleted.Raise();
    else {
        // Stops before raising the event, so that a listener that calls Play is not undone.
        Stop();
        errorReceived.Raise(error);
    }
    return video != nullptr;
}

// Any listener may stop the player, which clears `video`.
void VideoPlayer::Update() {
    if (!IsPlaying()) return;
    if (!video && !Prepare()) return;

    if (!std::exchange(hasStarted, true)) {
        Show(video->FrameAt(time)); // a listener may have chosen where to start
        return started.Raise();
    }
    // SetTime clamps to the length, so the last frame is shown before the next update ends the
    // run.
    if (time < video->Length()) return SetTime(time + theClock.unscaledDeltaTime);

    // The state is settled before the event, so a listener's Play or Stop has the last word.
    isPlaying = isLooping;
    if (isLooping) SetTime(0);
    loopPointReached.Raise();
}

}
