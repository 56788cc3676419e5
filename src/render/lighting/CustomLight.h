#pragma once

#include "core/Engine.h"
#include "engine/render/PropertySet.h"
#include "engine/scene/Component.h"

namespace morvane {

enum class CustomLightType { SphereLight };

// A light that exists only as global shader values, such as _SphereLight0Pos, _SphereLight0Color and
// _SphereLight0Radius. They are written when they change. A light that is disabled leaves the radius 0.
class CustomLight : public Component {
    TYPE(CustomLight, Component)
public:
    CustomLightType LightType = CustomLightType::SphereLight;
    Color LightColor = Color::White;
    float LightRadius = 1;
    int LightIndex = 0; // tells lights of one type apart

    std::string LightName = "_SphereLight0"; // the prefix of the three globals
    ShaderId LightColorID, LightRadiusID, LightPosID;
    bool IsForceUpdateAllNextFrame = true;

    void ResetShaderParamName();
    void UpdateParams();

    void Awake() override { ResetShaderParamName(); }
    void OnEnable() override;
    void OnDisable() override;
    void Update() override { UpdateParams(); }

    FIELDS(LightType, LightColor, LightRadius, LightIndex)

private:
    // What was published last.
    CustomLightType m_LightType = CustomLightType::SphereLight;
    int m_Index = 0;
    Vector3 m_LightPos;
    float m_LightRadius = 1;
    Color m_LightColor = Color::White;
};

}
