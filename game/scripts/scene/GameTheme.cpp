/*
 * Reads theme rows from JSON and dresses the scene from one of them: scenery, music, sky, fog and
 * lights. UseTheme makes the whole switch in one call. With a rate above zero, the sky and lights
 * begin with their old look, and Update moves them towards the new one each frame. For the sky,
 * StartSky clones the material that is showing, and SetSkybox decides whether that clone or the
 * new material is shown. For the lights, lightTargets runs parallel to m_vLights.
 */
#include "scene/GameTheme.h"

#include "config/sound/AudioUtil.h"
#include "core/Logger.h"
#include "engine/base/Assign.h"
#include "engine/base/Json.h"
#include "engine/render/Sky.h"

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
        // A row that can't be read is logged and left out, and the others still load.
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

    // What both themes name stays. What only the last one had, such as rain, ends.
    if (data->FarBGScene.empty()) RemoveScenery(m_Far);
    if (data->NearEffect.empty()) RemoveScenery(m_Near);
    UpdateBG(data->FarBGScene);
    UpdateNearEffect(data->NearEffect);

    if (!data->PrefabMusic.empty()) {
        AudioUtil::FadeOutALLBGs(1); // by itself, a track replaces only those of its own kind, clips or events
        UpdateMusic(data->PrefabMusic, data->MusicFade.keys.empty() ? nullptr : &data->MusicFade);
    }

    // A rate of 0 means at once, so a row whose fLerp is 0 changes at once even with `bLerpTo`.
    const float rate = bLerpTo ? data->fLerp : 0;
    // Must come before the new sky is set, because it clones the one still showing.
    StartSky(rate > 0);
    UpdateSkyBox(data->SkyBoxMat);
    if (Assign(hasClosedFog, !data->EnableFog)) EnableFog(data->EnableFog);
    UpdateFog(true, data->FogColor, data->FogStart, data->FogEnd, data->FogDensity, rate);
    SetEnvironmentColor(data->EnvironmentColor, rate);
    UseLights(*data, rate);
    return true;
}

// With a rate, each light starts as the one whose place it takes.
void GameTheme::UseLights(const SceneThemeData& data, float rate) {
    // The old lights leave the list but live on until the new ones have copied their look.
    const std::vector<Ref<Light>> before = std::exchange(m_vLights, {});
    lightTargets.clear();
    for (const SceneThemeData::DirLightData& row : data.lightDatas) {
        const size_t index = m_vLights.size();
        Light* light = AddLight(row.lightName);
        if (!light) continue;

        light->GetTransform().SetPosition(row.position);
        light->GetTransform().SetEulerAngles(row.eulerAngle);
        light->color = row.color;
        light->intensity = row.intensity;
        light->shadows = row.shadowType;
        light->cullingMask = static_cast<uint32_t>(row.layerMask);
        // The target is noted before the old light's values overwrite the new ones below.
        // Position, shadows and mask aren't part of it, so they change at once.
        lightTargets.push_back({light->GetTransform().Rotation(), row.color, row.intensity});
        // With two old lights and three new ones, the third has nothing to start from and appears
        // with its final values.
        if (!(rate > 0) || index >= before.size() || !before[index]) continue;

        light->GetTransform().SetRotation(before[index]->GetTransform().Rotation());
        light->color = before[index]->color;
        light->intensity = before[index]->intensity;
    }

    for (const Ref<Light>& light : before)
        if (light) DestroyNow(&light->Owner());
    lightRate = rate;
}

void GameTheme::StartSky(bool isSoft) {
    // The clone is made before reset deletes the previous one, so a change that interrupts another
    // goes on from the mixed colours.
    softSky.reset(isSoft && theSky.material ? &theSky.material->Clone() : nullptr);
    // The sky on show may be the clone that was just deleted, so it is set again.
    if (newSky) SetSkybox(newSky.Get());
}

// A sky of another shader shows at once.
void GameTheme::SetSkybox(Material* material) {
    newSky = material;
    const bool isSoft = softSky && material && softSky->shader == material->shader;
    ASceneTheme::SetSkybox(isSoft ? softSky.get() : material);
}

void GameTheme::Update(float fFrame) {
    ASceneTheme::Update(fFrame);
    if (!(lightRate > 0)) return;

    // This is a share of what is left, not of the whole way. At rate 2 and 0.1 s a frame it is
    // 0.2, which leaves 0.8, then 0.64. The clamp keeps a long frame from overshooting.
    const float share = Clamp01(lightRate * fFrame);
    if (softSky && newSky) softSky->Lerp(*softSky, *newSky, share);
    for (size_t i = 0; i < m_vLights.size() && i < lightTargets.size(); ++i) {
        Light* light = m_vLights[i].Get();
        if (!light) continue;

        Transform& place = light->GetTransform();
        place.SetRotation(Slerp(place.Rotation(), lightTargets[i].rotation, share));
        light->color = Lerp(light->color, lightTargets[i].color, share);
        light->intensity = Lerp(light->intensity, lightTargets[i].intensity, share);
    }
}

void GameTheme::Clear() {
    ASceneTheme::Clear();
    StartSky(false);
    hasClosedFog = false;
}

}
