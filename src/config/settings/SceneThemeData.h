#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/render/Light.h"
#include "framework/data/BaseData.h"

namespace morvane {

class AFrameworkBase;

// The look and sound of a region of the world: sky, fog, lights, music, and near and far scenery.
class SceneThemeData : public BaseData {
    TYPE(SceneThemeData, BaseData)
public:
    struct DirLightData {
        std::string lightName;
        Vector3 position, eulerAngle;
        int lightmapType = 0; // Whether the light is real-time, mixed or baked.
        Color color;
        float intensity = 0, indirectMultiplier = 0;
        LightShadows shadowType = LightShadows::None;
        float shadowStrength = 0, shadowNearPlane = 0;
        int renderMode = 0; // The light's priority when there are too many lights.
        int layerMask = 0;
        FIELDS(lightName, position, eulerAngle, lightmapType, color, intensity, indirectMultiplier, shadowType,
            shadowStrength, shadowNearPlane, renderMode, layerMask)
    };

    int nID = 0;
    std::string strName, loading, PrefabMusic, BattleMusic, SkyBoxMat;
    std::string NearEffect;
    float NearKeepDistance = 2;
    Vector3 NearOffset, NearRotate;
    std::string FarBGScene;
    float BGKeepDistance = 200;
    Vector3 FarOffset, FarRotate;
    bool EnableFog = true;
    Color FogColor{0.28f, 0.75f, 1, 1};
    float FogDensity = 1, FogStart = 20, FogEnd = 200;
    Color EnvironmentColor = Color::White;
    float fLerp = 0.5f;
    std::vector<DirLightData> lightDatas;
    AnimationCurve MusicFade;
    Vector3 CurveBlendAixs, CurveBlendOffset;
    FIELDS(nID, strName, loading, PrefabMusic, BattleMusic, SkyBoxMat, NearEffect, NearKeepDistance, NearOffset,
        NearRotate, FarBGScene, BGKeepDistance, FarOffset, FarRotate, EnableFog, FogColor, FogDensity, FogStart, FogEnd,
        EnvironmentColor, fLerp, lightDatas, MusicFade, CurveBlendAixs, CurveBlendOffset)

    void Mapping(AFrameworkBase* /*moudle*/) {} // This row refers to no other table.
};

}
