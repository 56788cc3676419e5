#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "render/video/IMediaPlayer.h"

namespace morvane {

// The screen of the studio's logo: shows a film, and goes when that ends. The static functions speak to the one there
// is.
class LogoUI : public Component {
    TYPE(LogoUI, Component)
public:
    AnimationCurve alphaCurve; // how visible the film is, by its seconds
    Ref<UIRawImage> videoImage;
    float fadeInNext = 0; // after so many seconds start-up goes on behind it; 0: after its end

    static bool Play();          // false: there is no logo
    static bool CanFadeInNext(); // start-up may go on
    static void Stop();

    void Awake() override { ms_LogoUI = this; }
    void Update() override;

private:
    void SetVideoPlayer(IMediaPlayer* player);
    void OnVideoEvent(IMediaPlayer& player, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode code);
    void End();

    static inline Ref<LogoUI> ms_LogoUI;
    Ref<IMediaPlayer> m_VideoPlayer;

    FIELDS(alphaCurve, videoImage, fadeInNext)
};

}
