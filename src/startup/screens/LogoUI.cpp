/*
 * Plays the studio video on a raw image and closes the logo screen when it ends. Play hands the
 * player to SetVideoPlayer, which subscribes OnVideoEvent; from then on that event, a finished
 * player seen in Update, or Stop leads to End. After End the static functions find no instance, so
 * start-up is free to go on.
 */
#include "startup/screens/LogoUI.h"

#include "engine/scene/SceneObject.h"
#include "render/video/VideoController.h"

namespace morvane {

REGISTER(LogoUI)

bool LogoUI::Play() {
    const Ref<LogoUI> logo = ms_LogoUI;
    if (!logo) return false;

    logo->SetVideoPlayer(VideoController::getInstance().PlayVideo("Video/studio_logo.mp4"));
    if (logo->m_VideoPlayer) logo->m_VideoPlayer->SetCurveAlpha(logo->alphaCurve);
    else logo->End();
    return static_cast<bool>(logo->m_VideoPlayer);
}

bool LogoUI::CanFadeInNext() {
    // A missing logo, a missing video or a finished one must not hold start-up back.
    if (!ms_LogoUI || !ms_LogoUI->m_VideoPlayer || ms_LogoUI->m_VideoPlayer->IsFinished()) return true;
    const float seconds = ms_LogoUI->fadeInNext;
    // The setting is in seconds, the player's clock in milliseconds: 2.5 waits for 2500.
    return seconds > 0 && ms_LogoUI->m_VideoPlayer->GetCurrentTimeMs() >= seconds * 1000;
}

void LogoUI::Stop() {
    if (!ms_LogoUI) return;
    VideoController::getInstance().StopVideo(ms_LogoUI->m_VideoPlayer.Get());
    ms_LogoUI->End();
}

void LogoUI::SetVideoPlayer(IMediaPlayer* player) {
    // Setting the same player again must not add a second listener. Null passes, to clear the
    // player.
    if (player && m_VideoPlayer == player) return;

    if (m_VideoPlayer) VideoController::getInstance().StopVideo(m_VideoPlayer.Get());
    m_VideoPlayer = player;
    if (player) player->AddListener({this, &LogoUI::OnVideoEvent});
}

void LogoUI::OnVideoEvent(IMediaPlayer& player, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode) {
    // Events from a replaced player are ignored. Event types from FinishedPlaying upward end the
    // logo.
    if (m_VideoPlayer.Get() == &player && type >= MediaPlayerEvent::EventType::FinishedPlaying) End();
}

void LogoUI::End() {
    m_VideoPlayer = nullptr;
    ms_LogoUI = nullptr;
    Owner().SetActive(false);
    DestroyLater(&Owner());
}

void LogoUI::Update() {
    if (!m_VideoPlayer || !videoImage) return;
    if (m_VideoPlayer->IsFinished()) return End();

    Texture* frame = m_VideoPlayer->GetTexture();
    videoImage->SetTexture(frame);
    Color color = frame ? Color::White : Color::Black;
    color.a = m_VideoPlayer->GetAlhpa(false);
    videoImage->SetColor(color);
}

}
