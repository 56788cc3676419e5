#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"
#include "render/lighting/GlobalShaderConfig.h"

#include <array>
#include <optional>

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
    Vector3 GetCWBendAxis() const { return m_BendAxis.value; }
    Vector3 GetCWBendOffset() const { return m_BendOffset.value; }
    Vector3 GetCWPivotPointPosition() const { return m_Pivot; }
    static float GetCWCurve() { return CW_Curve; }

    void Awake() override;
    void OnReuse() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    FIELDS(globalShaderConfig, curveType)

private:
    // A published vector.
    struct Bend {
        Vector3 value, target;
        void Approach();
    };
    // Up to four curves with a common clock, which stops when the longest has ended.
    struct Animation {
        using Values = std::array<std::optional<float>, 4>; // none for a curve that is not set

        std::array<std::optional<AnimationCurve>, 4> curves;
        float time = 0, duration = -1; // negative: not running

        void Start(const std::array<const AnimationCurve*, 4>& newCurves);
        Values Advance();
    };

    void Refresh(bool bAdvance);
    float TargetFor(float value, float target) const { return m_bAbs ? value : target + value; }
    void UpdatePivot();
    void UpdateBlend();

    void PublishSky() const;
    void Publish() const;
    void PublishStraight() const;

    static inline float CW_Curve = 1; // the switch, which controllers share

    Animation m_PivotAnimation; // of the angle, the radius, and the second pivot's y and x
    Animation m_BlendAnimation; // of the axis
    bool m_bAbs = false;
    float m_fRuntimeCurveOffset = 0, m_fRuntimeCurveOffsetX = 0;

    Vector3 m_Pivot, m_SecondPivot;
    Bend m_Angle, m_MinimalRadius, m_BendAxis, m_BendOffset;
};

}
