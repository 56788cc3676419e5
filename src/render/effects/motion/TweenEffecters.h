#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "framework/instance/ATweenEffecter.h"

namespace morvane {

// The plain effecter: it flies along its path, and recycles itself on arrival.
class TweenEffecter : public ATweenEffecter {
    TYPE(TweenEffecter, ATweenEffecter)
};

// A floating text with an optional image, such as a damage number. Both fade by the `alpha` curve.
class BloodTweenEffecter : public TweenEffecter {
    TYPE(BloodTweenEffecter, TweenEffecter)
public:
    // Settings for the game's code that launches it; nothing here reads them.
    bool bRandomEnd = true, bRandomStart = true;
    int nRandomRange = 130, nStartXRandomRange = 20, nStartYRandomRange = 20;

    Ref<UIText> pTex;
    Ref<UIImage> pImg;
    FIELDS(bRandomEnd, bRandomStart, nRandomRange, nStartXRandomRange, nStartYRandomRange, pTex, pImg)

    // What these three change is undone when the instance is recycled.
    void SetText(const std::string& text);
    void SetColor(const Color& color);
    void SetImg(const std::string& strPath); // an empty path hides the image; only an ImageEx loads one
    using TweenEffecter::SetColor;

    using TweenEffecter::Play;
    void Play(const Vector3& startPos, bool bEditor = false, float fromTime = 0) override; // begins at a scale of zero
    void ForceUpdate(float fFrameTime) override;

private:
    void Fade();
};

// Turns from one world rotation to another instead of flying.
class RotationTweenEffecter : public TweenEffecter {
    TYPE(RotationTweenEffecter, TweenEffecter)
public:
    Vector3 StartRotation, EndRotation; // Euler angles
    FIELDS(StartRotation, EndRotation)

    void ForceUpdate(float fFrameTime) override;
    void OnPoolReady() override;
    void OnRecyle() override;
};

// A world object that flies to a point of the UI, such as a coin to the purse. The end of its path is given in UI
// coordinates. Its arrival raises the agent-tree event FinishEvent with the name "OnGoldElementFlyFinish".
class WorldUITweenEffecter : public TweenEffecter {
    TYPE(WorldUITweenEffecter, TweenEffecter)
public:
    static constexpr uint16_t FinishEvent = 5000;

    Vector2 ThreeDto2DEndPos; // for the game's code that launches it
    float RayDistance = 20;   // how far from the camera it arrives
    FIELDS(ThreeDto2DEndPos, RayDistance)

    void Play(const Vector3& startPos, bool bEditor = false, float fromTime = 0) override;
    void Play(const Vector3& startPos, const Vector3& endPos, bool bEditor = false, float fromTime = 0) override;
    void Stop(bool bDestroyCheck = false) override;
    bool IsPlaying() const override { return m_bPlaying; }
    void ForceUpdate(float fFrameTime) override;

    void DisableCurve(); // exempts it from the curved world
    void ResetScale() { SetScale(ScaleAt(0)); }
};

}
