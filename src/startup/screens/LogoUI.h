#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "render/video/IMediaPlayer.h"

namespace morvane {

// The logo screen: plays the studio's video and destroys itself when that ends. The static functions act on the single
// instance.
class LogoUI : public Component {
    TYPE(LogoUI, Component)
public:
    AnimationCurve alphaCurve; // The video's opacity over time, in seconds.
    Ref<UIRawImage> videoImage;
    float fadeInNext = 0; // Start-up continues behind the logo after this many seconds; 0 waits for the end.

    static bool Play();          // Returns false if there is no logo to play.
    static bool CanFadeInNext(); // Returns whether start-up may continue.
    static void Stop();

    void Awake() override { ms_LogoUI = this; }
    void Update() override;

    void SetVideoPlayer(IMediaPlayer* player);
    void OnVideoEvent(IMediaPlayer& player, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode code);

private:
    void End();

    static inline Ref<LogoUI> ms_LogoUI;
    Ref<IMediaPlayer> m_VideoPlayer;

    FIELDS(alphaCurve, videoImage, fadeInNext)
};

}
