#include "scene/GameTheme.h"

#include "core/Logger.h"
#include "engine/base/Assign.h"
#include "engine/base/Json.h"

#include <utility>

namespace morvane {

REGISTER(ThemeTable)
REGISTER(GameTheme)

void ThemeTable::OnEnable() {
    CurrentAsset::OnEnable();
    for (const RawJson& json : themes) {
        std::unique_ptr<SceneThemeData> row(Create<SceneThemeData>());
        const std::string error =
            ReadJsonFields(json, SceneThemeData::type.fields(), row.get(), {}, {Name() + ".asset"});
        if (error.empty()) rows.push_back(std::move(row));
        else Logger::Error(Name() + ".asset: " + error);
    }
}

SceneThemeData* ThemeTable::Find(uint32_t id) {
    if (const ThemeTable* table = Instance())
        for (const auto& row : table->rows)
            if (std::cmp_equal(row->nID, id)) return row.get();
    return nullptr;
}

bool GameTheme::UseTheme(uint32_t theme, bool bClear, bool bLerpTo) {
    return UseTheme(ThemeTable::Find(theme), bClear, bLerpTo);
}

bool GameTheme::UseTheme(IUserData* pData, bool bClear, bool bLerpTo) {
    const auto* data = As<SceneThemeData>(pData);
    if (!data) return false;

    if (bClear || m_nCurTheme == 0) Clear(); // the first theme needs its starting values
    m_bCleared = false;
    m_nCurTheme = data->nID;

    SetFarDistance(data->BGKeepDistance, data->FarOffset, data->FarRotate);
    SetNearDistance(data->NearKeepDistance, data->NearOffset, data->NearRotate);
    UpdateBG(data->FarBGScene);
    UpdateNearEffect(data->NearEffect);
    UpdateSkyBox(data->SkyBoxMat);
    if (!data->PrefabMusic.empty())
        UpdateMusic(data->PrefabMusic, data->MusicFade.keys.empty() ? nullptr : &data->MusicFade);

    const float rate = bLerpTo ? data->fLerp : 0;
    if (Assign(hasClosedFog, !data->EnableFog)) EnableFog(data->EnableFog);
    UpdateFog(true, data->FogColor, data->FogStart, data->FogEnd, data->FogDensity, rate);
    SetEnvironmentColor(data->EnvironmentColor, rate);
    UseLights(*data);
    return true;
}

void GameTheme::UseLights(const SceneThemeData& data) {
    for (const Ref<Light>& light : std::exchange(m_vLights, {}))
        if (light) DestroyNow(&light->Owner());

    for (const SceneThemeData::DirLightData& row : data.lightDatas) {
        Light* light = AddLight(row.lightName);
        if (!light) continue;

        light->GetTransform().SetPosition(row.position);
        light->GetTransform().SetEulerAngles(row.eulerAngle);
        light->color = row.color;
        light->intensity = row.intensity;
        light->shadows = row.shadowType;
        light->cullingMask = static_cast<uint32_t>(row.layerMask);
    }
}

void GameTheme::Clear() {
    ASceneTheme::Clear();
    hasClosedFog = false;
}

}
