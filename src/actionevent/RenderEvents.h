/*
 * Four plain data records for render events. Records are read and written by their field lists, so
 * the order inside FIELDS fixes the binary layout, whatever the order of declaration.
 */
#pragma once

#include "actionevent/BaseEventParameter.h"
#include "engine/math/Color.h"

namespace morvane {

// Draws objects on another render layer for a time.
struct RenderLayerEventParameter : BaseEventParameter {
    EVENT(RenderLayerEventParameter, RenderLayer)

    enum EApplayFlag : int32_t { MySelf = 1, Friend = 2, Enemy = 4, LockedTargets = 8 };

    // Converted to a signed int this default is -1, which RootsLayerer::Add turns away because it
    // takes indexes from 0 to 31 only.
    uint32_t layerFlag = 0xFFFFFFFF; // the layer's index; the default is no layer
    std::string rootName;            // empty: the targets that `applayFlag` names
    float keepTime = -1;
    // The flags are bits and can be combined: 5 is MySelf with Enemy. The default of 0 names no
    // one.
    int32_t applayFlag = 0; // EApplayFlag
    bool clear = true;
    FIELDS(layerFlag, rootName, keepTime, applayFlag, clear)
};

struct RenderCurveEventParameter : BaseEventParameter {
    EVENT(RenderCurveEventParameter, RenderCurve)

    SharedCurve Angle, Radius, PivotPointY;
    bool bAbs = true;
    SharedCurve PivotX;
    float PivotZ = 0;
    FIELDS(Angle, Radius, PivotPointY, bAbs, PivotX, PivotZ)
};

struct RenderBlendEventParameter : BaseEventParameter {
    EVENT(RenderBlendEventParameter, RenderBlend)

    SharedCurve AxisX, AxisY, PivotZ;
    bool bAbs = true;
    bool bImmediately = false;
    FIELDS(AxisX, AxisY, PivotZ, bAbs, bImmediately)
};

struct PostRenderEventParameter : BaseEventParameter {
    EVENT(PostRenderEventParameter, PostRender)

    enum class EType : int32_t { ScreenFade = 0, DOF = 1 };

    EType postType = EType::ScreenFade;
    // Starts as an empty curve instead of null, unlike the SharedCurve fields of the other records
    // here.
    SharedCurve curve = std::make_shared<AnimationCurve>();
    std::string fadeParam; // the colour in hexadecimal, without "#"
    Color m_FadeColor = Color::White;
    FIELDS(postType, curve, fadeParam, Unsaved(m_FadeColor))

    const Color& GetFadeColor() const { return m_FadeColor; }
    void FillParams() override;
};

}
