#include "scene/Presentation.h"

#include "render/scene/RenderHudManager.h"
#include "startup/native/GameDelegate.h"

#include <utility>

namespace morvane {

REGISTER(Presentation)
REGISTER(DebugShapes)

void Presentation::Update(float fFrame) {
    if (theme->GetCurTheme() != 0) theme->Update(fFrame);
    RenderHudManager::getInstance().Update(fFrame);
}

void Presentation::OnDestroy() {
    if (theme->GetCurTheme() != 0) theme->Destroy();
    RenderHudManager::getInstance().Shutdown();
}

void Presentation::Fade(float seconds) {
    const AnimationCurve cover{{0, ScreenFadeLogic::Cover()}, {seconds * 0.3f, 1}, {seconds * 0.7f, 1}, {seconds, 0}};
    ScreenFadeLogic::Fade(Color::Clear, &cover, 1); // a colour with alpha would begin with a flash
}

void Presentation::FadeToTheme(uint32_t id, float seconds) {
    nextTheme = id; // first, since a fade that takes over from another may cover the screen at once
    Fade(seconds);
    if (ScreenFadeLogic::IsFading()) ScreenFadeLogic::RegisterCallback(this);
    else OnScreenFadeState(EScreenFadeState::End, {});
}

// End comes without a fade, from a pipeline that has none.
void Presentation::OnScreenFadeState(EScreenFadeState state, const UserData&) {
    if (state != EScreenFadeState::Begin && nextTheme != 0) theme->UseTheme(std::exchange(nextTheme, 0), true, false);
}

void DebugShapes::OnPostRender(RenderContext&, const RenderingData& renderingData) {
    GameDelegate::PostRender(renderingData.camera);
}

}
