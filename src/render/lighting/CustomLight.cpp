/*
 * Publishes a light's position, colour and radius as global shader values under names built from
 * its type and index. UpdateParams compares the fields in each frame with copies of what was
 * written last, so a light that has not changed writes nothing unless a forced pass is due. A list
 * of the enabled lights lets one that goes off leave shared names to another.
 */
#include "render/lighting/CustomLight.h"

#include "engine/base/Assign.h"
#include "engine/render/Shader.h"
#include "engine/scene/Transform.h"

#include <utility>

namespace morvane {

REGISTER(CustomLight)

static std::string LightTypeName(CustomLightType type) {
    return type == CustomLightType::SphereLight ? "SphereLight" : std::to_string(static_cast<int>(type));
}

void CustomLight::ResetShaderParamName() {
    m_LightType = LightType;
    m_Index = LightIndex;

    LightName = '_' + LightTypeName(LightType) + std::to_string(LightIndex);
    LightColorID = LightName + "Color";
    LightRadiusID = LightName + "Radius";
    LightPosID = LightName + "Pos";
    IsForceUpdateAllNextFrame = true; // the new names have no values yet
}

static auto& EnabledLights() {
    static auto& lights = *new std::vector<CustomLight*>;
    return lights;
}

void CustomLight::OnEnable() {
    EnabledLights().push_back(this);
    IsForceUpdateAllNextFrame = true;
}

void CustomLight::OnDisable() {
    std::erase(EnabledLights(), this);
    // The radius must be zeroed before the loop, so that a light with the same names can write its
    // own over it.
    theShaderGlobals.properties.Set(LightRadiusID, 0.0f);

    for (CustomLight* other : EnabledLights()) {
        if (other->LightRadiusID != LightRadiusID) continue;
        other->IsForceUpdateAllNextFrame = true; // it would write only what has changed
        other->UpdateParams();
    }
}

void CustomLight::UpdateParams() {
    if (LightIndex != m_Index || LightType != m_LightType) ResetShaderParamName();
    const bool isForced = std::exchange(IsForceUpdateAllNextFrame, false);

    PropertySet& globals = theShaderGlobals.properties;
    const Vector3 position = GetTransform().Position();
    // Assign stands first because the || would otherwise skip it in a forced pass and leave the
    // copy out of date.
    if (Assign(m_LightPos, position) || isForced) globals.Set(LightPosID, Xyz0(position));
    if (Assign(m_LightColor, LightColor) || isForced) globals.Set(LightColorID, LightColor);
    if (Assign(m_LightRadius, LightRadius) || isForced) globals.Set(LightRadiusID, LightRadius);
}

}
