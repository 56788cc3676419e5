#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// Drives several graphics by the same curves in an endless loop, each with its own lag and size, as for sparkles.
// A curve without keys leaves its property alone.
class CurveFrameImage : public UIImage {
    TYPE(CurveFrameImage, UIImage)
public:
    struct Frame {
        float delta = 0; // its lag, in seconds
        float scale = 1;
        Ref<Graphic> graphic; // null: this image
        FIELDS(delta, scale, graphic)
    };

    bool everyRandom = true; // waits before every loop, not only the first
    float startRandom = 0;   // the longest random wait, in seconds
    Vector3 localOffset;
    AnimationCurve posX, posY, rotate, aplha, scale;
    std::vector<Frame> vFrames;
    bool AutoPlay = false;

    void Play();
    void Pause() { m_bIsPlaying = false; }
    void Resume();
    void Stop() { m_bIsPlaying = false; } // the time stays
    bool IsPlaying() const { return m_bIsPlaying; }
    float GetTime() const { return m_fDelta; } // negative during a wait
    void SetPlayTime(float time);              // only while it plays
    float GetMaxTime();                        // the length of a loop; computed once
    int FrameCount() const { return static_cast<int>(vFrames.size()); }
    void ForceUpdate(float deltaTime);

    Texture* MainTexture() const override;
    void Awake() override;
    void OnReuse() override { Awake(); }
    void OnPooled() override;
    void Update() override { ForceUpdate(theClock.deltaTime); }

private:
    Graphic& GraphicOf(const Frame& frame) { return frame.graphic ? *frame.graphic : *this; }
    void Drive(Frame frame);

    float m_fDelta = 0, m_fMaxTime = -1;
    bool m_bIsPlaying = false;

    FIELDS(everyRandom, startRandom, localOffset, posX, posY, rotate, aplha, scale, vFrames, AutoPlay)
};

}
