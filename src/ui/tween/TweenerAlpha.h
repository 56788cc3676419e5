#pragma once

#include "core/Engine.h"
#include "engine/base/Epoch.h"
#include "engine/base/Event.h"
#include "engine/ui/graphics/Graphic.h"

namespace morvane {

// Fades all graphics on and below its object between two alphas, on the engine's scaled clock.
class TweenerAlpha : public Component {
    TYPE(TweenerAlpha, Component)
public:
    float duration = 0.5f, from = 0, to = 0;

    // The callback comes at the end, or at once if there are no graphics. It may start another fade.
    void Play(const Callback<>& CallBack) { play(CallBack, false); }
    void PlayReverse(const Callback<>& CallBack) { play(CallBack, true); }
    bool IsPlaying() const { return isPlay; }

    void OnPooled() override;
    void Start() override;
    void Update() override;

private:
    void play(const Callback<>& CallBack, bool isReverse);
    void SetAlpha(float alpha);

    Epoch uses; // between two stays in the pool
    std::vector<Ref<Graphic>> graphics;
    Callback<> callback;
    float speed = 0, tm = 0;
    bool isPlay = false, reverse = false;

    FIELDS(duration, from, to)
};

}
