#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/RectMask.h"
#include "ui/widgets/list/ListView.h"

namespace morvane {

// A mask that shows only a window of its rectangle. The window's corner can follow two looping curves, for wipes.
class CustomRectMask2D : public RectMask {
    TYPE(CustomRectMask2D, RectMask)
public:
    bool AutoPlay = true;
    AnimationCurve offsetXCurve, offsetYCurve; // rightward and downward
    float startX = 0, startY = 0;              // the window's distance from the left and top edges
    float widthFactor = 0, heightFactor = 0;   // its size as a fraction of the rectangle's

    void Play() { m_bPlayed = m_bPlayed || GetMaxTime() > 0; }
    void Stop(); // rewinds, but leaves the window where it is
    void SetDelta(float time) { m_fDelta = time; }
    float GetMaxTime();
    void ForceUpdate(float step); // advances and applies the window

    void Awake() override;
    void OnPooled() override; // back to the authored padding
    void OnReuse() override { Awake(); }
    void Update() override;

private:
    std::optional<float> m_fMaxTime;
    std::optional<Vector4> m_AuthoredPadding; // set by the first window
    float m_fDelta = 0;
    bool m_bPlayed = false;

    FIELDS(AutoPlay, offsetXCurve, offsetYCurve, startX, startY, widthFactor, heightFactor)
};

// Clips graphics in their shader: gives them a material whose "_CustomClipRect" follows a mask's world rectangle. The
// shader "UI/CustomClip" reads it.
class UICliper : public Component {
    TYPE(UICliper, Component)
public:
    Ref<ScrollView> scrollRect;
    Ref<ListView> listView; // used if there is no scroll view
    Ref<RectMask> mask;
    Ref<Material> clipMat;
    std::vector<Ref<Graphic>> graphics;

    void setClip();
    void Awake() override;
    void LateUpdate() override;

private:
    Vector4 m_Clip; // the mask's rectangle at the last setClip

    FIELDS(scrollRect, listView, mask, clipMat, graphics)
};

}
