#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"
#include "render/lighting/GlobalShaderConfig.h"

namespace morvane {

// Drives the curved world of one scene: animates the global vectors with which shaders bend it. Curves set targets,
// which the published values approach by one fixed time step's worth per frame. It needs the GlobalSetting asset.
// The static functions act on the controller that was enabled last. Without one, the world is straight. Curves are
// copied, and may be null.
class GlobalShaderController : public Component {
    TYPE(GlobalShaderController, Component)
public:
    enum class ECurveType { Blend, CurvePivot };

    Ref<GlobalShaderConfig> globalShaderConfig;
    ECurveType curveType = ECurveType::Blend;

    static GlobalShaderController* Instance(); // null while none is enabled
    static void EnableCurve(bool bEnable);     // works without a controller too

    // With `bAbs` the curves give the targets; otherwise their values are added to the targets in every frame.
    static void SetCurve(const AnimationCurve* Angle, const AnimationCurve* Radius, const AnimationCurve* PivotPointY,
        const AnimationCurve* PivotPointX, const Vector3& PivotPostion, bool bAbs);
    static void SetBlend(const AnimationCurve* BlendX, const AnimationCurve* BlendY, const AnimationCurve* OffsetZ,
        bool bAbs, bool bImmediately);
    static void SetBlend(const Vector3& blendAxis, const Vector3& blendOffset);

    void SetDefaultCurve();             // straightens the world at once; running curves go on
    void SetCurvePivotPointX(float fX); // moves both pivots along z
    Vector3 GetCWBendAxis() const { return CW_BendAxis; }
    Vector3 GetCWBendOffset() const { return CW_BendOffset; }
    Vector3 GetCWPivotPointPosition() const { return CW_PivotPoint_Position; }
    static float GetCWCurve() { return CW_Curve; }

    void Awake() override;
    void OnReuse() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    FIELDS(globalShaderConfig, curveType)

private:
    using Curve = std::optional<AnimationCurve>;
    struct PivotAnimation {
        Curve angle, radius, pivotY, pivotX;
        float time = 0, duration = 0;
    };
    struct BlendAnimation {
        Curve axisX, axisY, axisZ;
        float time = 0, duration = -1; // negative: not running
    };

    void Refresh(bool bAdvance);
    void AnimatePivot();
    void AnimateBlend();
    void UpdatePivot();
    void UpdateBlend();

    void PublishSky() const;
    void Publish() const;
    void PublishStraight() const;

    static inline float CW_Curve = 1; // the switch, which controllers share

    PivotAnimation m_PivotAnimation;
    BlendAnimation m_BlendAnimation;
    bool m_bAbs = false;
    float m_fRuntimeCurveOffset = 0, m_fRuntimeCurveOffsetX = 0;

    Vector3 CW_PivotPoint_Position, CW_PivotPoint_2_Position;
    Vector3 CW_Angle, CW_MinimalRadius, CW_BendAxis, CW_BendOffset;
    Vector3 CW_TO_Angle, CW_TO_MinimalRadius, CW_TO_BendAxis, CW_TO_BendOffset;
};

}
