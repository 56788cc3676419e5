#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/instance/AInstanceAble.h"
#include "render/camera/ValueLerps.h"

namespace engine {
class Light;
}

namespace morvane {

class InstanceOperiaon;
class ISound;

// Dresses a level: a far background and a near effect that travel with the camera, the sky, music, fog, ambient light
// and extra lights. The game derives a class that decides what a theme means, and calls Update in every frame. Call
// Clear before the first theme, which sets fog and ambient light to their starting values.
class ASceneTheme : public IUserData, public IInstanceAbleCallback {
    TYPE(ASceneTheme, IUserData)
public:
    // Implementations reset m_bCleared and set m_nCurTheme.
    virtual bool UseTheme(uint32_t theme, bool bClear, bool bLerpTo) = 0;
    virtual bool UseTheme(IUserData* pData, bool bClear, bool bLerpTo) = 0;
    int GetCurTheme() const { return m_nCurTheme; }

    virtual void Update(float fFrame);
    virtual void Clear();
    void Destroy() override { Clear(); }

    // ---- Scenery. An empty path, or the one already set, changes nothing. Only z follows the camera.

    void UpdateBG(const std::string& strBG) { Show(m_Far, strBG); }
    void UpdateNearEffect(const std::string& strEffect) { Show(m_Near, strEffect); }
    void SetFarDistance(float fDistance, const Vector3& offset, const Vector3& rotateOffset);
    void SetNearDistance(float fDistance, const Vector3& offset, const Vector3& rotateOffset);
    void UpdateSkyBox(const std::string& skyBox);
    virtual void SetSkybox(Material* material);

    // ---- Music. An empty name fades all background music out.

    void FadeInMusic(const std::string& music, float fadeLerp); // seconds
    void FadeInMusic(const std::string& music, const AnimationCurve* curve) { UpdateMusic(music, curve); }
    void UpdateMusic(const std::string& music, const AnimationCurve* fadeLerp);

    // ---- Fog and light. `fLerp` is the rate at which they change; 0 or less jumps.

    // Switching off lasts only until the next Update; use EnableFog for that.
    void UpdateFog(bool bEnable, const Color& fogColor, float fogStart, float fogEnd, float fogDensity, float fLerp);
    void EnableFog(bool bEnable); // counted: each `false` needs a `true`
    void SetEnvironmentColor(const Color& color, float fLerp);
    Light* AddLight(const std::string& lightName); // it lives until Clear; null for an empty name

    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

protected:
    // The far background or the near effect.
    struct Scenery {
        std::string path;
        Ref<AInstanceAble> instance;
        float distance = 0; // ahead of the camera
        Vector3 offset, rotate;
    };

    void RemoveScenery(Scenery& scenery); // shown or still loading
    void ApplayFog(float fFrame);
    void ApplayEnvironmentColor(float fFrame);

    bool m_bCleared = false; // refuses late spawns and sky boxes
    int m_nCurTheme = 0;
    Scenery m_Far, m_Near;
    std::string m_strSkyBoxMat;
    Ref<Asset> m_pSkyBoxAsset;
    AnimationCurve m_FadeInCurve;
    Ref<ISound> m_pSound;
    int m_nCloseFog = 0; // requests to switch the fog off
    ColorLerp m_FogColor, m_EnvironmentColor;
    FloatLerp m_FogStart, m_FogEnd, m_FogDensity;
    std::vector<Ref<Light>> m_vLights;

private:
    void Show(Scenery& scenery, const std::string& path);
    void OnSpawned(Scenery& scenery, AInstanceAble* able);
    void Drop(Scenery& scenery);
    void PlaceScenery();
    void OnSkyBox(AssetOperiaon& request);
    void ReleaseSkyBox();
    void StopMusic();
    void SwitchFog() const;
};

}
