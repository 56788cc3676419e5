#pragma once

#include "config/settings/SceneThemeData.h"
#include "framework/data/CurrentAsset.h"
#include "render/scene/ASceneTheme.h"

namespace morvane {

// The sample game's themes.
class ThemeTable : public CurrentAsset<ThemeTable> {
    TYPE(ThemeTable, DataAsset)
public:
    static SceneThemeData* Find(uint32_t id); // in the current table; null if there is no such row

    void OnEnable() override;

private:
    std::vector<RawJson> themes;
    std::vector<std::unique_ptr<SceneThemeData>> rows;

    FIELDS(themes)
};

// Dresses the scene as a SceneThemeData says. With `bLerpTo`, fog, light and the sky's colours change at the row's
// rate.
class GameTheme : public ASceneTheme {
    TYPE(GameTheme, ASceneTheme)
public:
    bool UseTheme(uint32_t theme, bool bClear, bool bLerpTo) override;
    bool UseTheme(IUserData* pData, bool bClear, bool bLerpTo) override;
    void Update(float fFrame) override;
    void Clear() override;
    void SetSkybox(Material* material) override;

private:
    // What one of m_vLights changes to.
    struct LightTarget {
        Quaternion rotation;
        Color color;
        float intensity = 0;
    };

    void UseLights(const SceneThemeData& data, float rate);
    void StartSky(bool isSoft);

    std::vector<LightTarget> lightTargets;
    float lightRate = 0;
    Ref<Material> newSky;
    std::unique_ptr<Material> softSky; // shows during a soft change, and takes the new sky's colours on
    bool hasClosedFog = false;
};

}
