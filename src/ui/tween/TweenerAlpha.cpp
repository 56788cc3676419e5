/*
 * Fades a list of graphics by writing the same alpha to each of them in every frame of a play. A
 * play collects the graphics if there are none yet, has their colours kept for the pool and shows
 * the first alpha. Update then counts the time, and at the end calls the callback before it writes
 * the last alpha.
 */
#include "ui/tween/TweenerAlpha.h"

#include "engine/scene/Clock.h"
#include "ui/tween/KeepForNextUse.h"

namespace morvane {

REGISTER(TweenerAlpha)

// A fade that was asked for before the first frame has found them already.
void TweenerAlpha::Start() {
    if (!graphics.empty()) return;
    for (Graphic* graphic : Owner().GetAllInChildren<Graphic>()) graphics.push_back(graphic);
}

void TweenerAlpha::OnPooled() {
    uses.Next();
    isPlay = false;
    callback = nullptr;
    graphics.clear(); // the next user may add others
}

void TweenerAlpha::play(const Callback<>& CallBack, bool isReverse) {
    constexpr float FallbackDuration = 0.1f;

    if (graphics.empty()) TweenerAlpha::Start(); // a fade may be asked for before the first frame
    if (graphics.empty()) {
        CallBack();
        return;
    }

    for (const Ref<Graphic>& graphic : graphics) KeepForNextUse(graphic.Get(), EKeptProperty::Color);
    if (!(duration > 0)) duration = FallbackDuration;
    callback = CallBack;
    reverse = isReverse;
    tm = 0;
    // The speed has a sign. From 0.2 to 1 in 0.5 seconds it is 1.6, so after 0.25 seconds both
    // directions are at 0.6.
    speed = (to - from) / duration;
    isPlay = true;
    SetAlpha(reverse ? to : from);
}

void TweenerAlpha::Update() {
    if (!isPlay) return;

    tm += theClock.deltaTime;
    if (tm < duration) return SetAlpha(reverse ? to - tm * speed : from + tm * speed);

    const float last = reverse ? from : to;
    const Ref<TweenerAlpha> self = this;
    // The callback may destroy this component, recycle it or start another fade. In each case the
    // last alpha of the old fade must not be written, so all three are checked after the call.
    const Epoch::Mark use = uses.Now();
    isPlay = false;
    std::exchange(callback, nullptr)();
    if (self && use && !isPlay) SetAlpha(last);
}

void TweenerAlpha::SetAlpha(float alpha) {
    for (size_t i = 0; i < graphics.size(); ++i) {
        Graphic* graphic = graphics[i].Get();
        if (!graphic) continue;

        Color color = graphic->GetColor();
        color.a = alpha;
        graphic->SetColor(color);
    }
}

}
