#include "ui/tween/TweenerAlpha.h"

#include "engine/scene/Clock.h"
#include "engine/ui/graphics/Graphic.h"

namespace morvane {

REGISTER(TweenerAlpha)

// A fade that was asked for before the first frame has found them already.
void TweenerAlpha::Start() {
    if (!graphics.empty()) return;
    for (Graphic* graphic : Owner().GetAllInChildren<Graphic>()) UIGraphicUtil::AddGraphic(graphics, *graphic);
}

// A graphic that has moved elsewhere belongs to others, unless the fade was still changing it.
void TweenerAlpha::OnPooled() {
    uses.Next();
    if (!isPlay) UIGraphicUtil::LetGoOfMoved(graphics, GetTransform(), false);
    isPlay = false;
    callback = nullptr;
    UIGraphicUtil::UpdateGraphicAlpha(graphics, 1);
}

void TweenerAlpha::play(const Callback<>& CallBack, bool isReverse) {
    constexpr float FallbackDuration = 0.1f;

    if (graphics.empty()) TweenerAlpha::Start(); // a fade may be asked for before the first frame
    if (graphics.empty()) {
        CallBack();
        return;
    }

    if (!(duration > 0)) duration = FallbackDuration;
    callback = CallBack;
    reverse = isReverse;
    tm = 0;
    speed = (to - from) / duration;
    isPlay = true;
    SetAlpha(reverse ? to : from);
}

void TweenerAlpha::Update() {
    if (!isPlay) return;

    tm += theClock.unscaledDeltaTime;
    if (tm < duration) return SetAlpha(reverse ? to - tm * speed : from + tm * speed);

    const float last = reverse ? from : to;
    const Ref<TweenerAlpha> self = this;
    const Epoch::Mark use = uses.Now();
    isPlay = false;
    std::exchange(callback, nullptr)();
    if (self && use && !isPlay) SetAlpha(last);
}

void TweenerAlpha::SetAlpha(float alpha) {
    for (size_t i = 0; i < graphics.size(); ++i)
        if (auto* graphic = As<Graphic>(graphics[i].behaviour)) {
            Color color = graphic->GetColor();
            color.a = alpha;
            graphic->SetColor(color);
        }
}

}
