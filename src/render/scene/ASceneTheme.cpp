/*
 * Applies a theme's scenery, sky, music, fog and lights to the running scene. Scenery and skies
 * load asynchronously: the wanted path is stored first, and an answer is used only if it still
 * matches that path and the theme has not been cleared. Fog and ambient colour run through lerps,
 * which Update advances before it writes their values to the engine. Clear empties everything and
 * leaves m_bCleared set, so nothing that loads is accepted until UseTheme resets it.
 */
#include "render/scene/ASceneTheme.h"

#include "config/quality/GameQuality.h"
#include "config/sound/AudioUtil.h"
#include "engine/render/Fog.h"
#include "engine/render/Light.h"
#include "engine/render/Sky.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/camera/CameraKit.h"

#include <utility>

namespace morvane {

REGISTER(ASceneTheme)

static constexpr float SkyReleaseDelay = 60;

// Gives a lerp its target, and either its rate or, for 0 or less, the target as its value.
template<class Eased, class T> static void EaseTo(Eased& eased, const T& target, float rate) {
    eased.toValue = target;
    // A jump leaves fFactor alone, so the rate of an earlier change stays stored.
    if (rate > 0) eased.fFactor = rate;
    else eased.Blance();
}

template<class Eased, class T> static void ResetTo(Eased& eased, const T& value) {
    eased.Reset();
    EaseTo(eased, value, 0);
}

void ASceneTheme::Update(float fFrame) {
    ApplayFog(fFrame);
    ApplayEnvironmentColor(fFrame);

    if (Asset* sky = m_pSkyBoxAsset.Get()) {
        // A count of 0 means that nobody holds the sky although it is still shown. Grabbing it
        // again keeps it loaded and gives the later Release a matching Grab.
        if (sky->RefCnt() <= 0) sky->Grab();
        // Setting the sky in every update also brings it back after other code has replaced it.
        SetSkybox(sky->GetOrigin<Material>());
    }
    PlaceScenery();
}

void ASceneTheme::Clear() {
    m_nCurTheme = 0;
    // Set before anything is dropped, so that a load finishing from here on is refused.
    m_bCleared = true;

    RemoveScenery(m_Far);
    RemoveScenery(m_Near);
    SetNearDistance(200, {}, {});
    SetFarDistance(10, {}, {});

    m_strSkyBoxMat.clear();
    ReleaseSkyBox();
    StopMusic();

    m_nCloseFog = 0;
    ResetTo(m_FogColor, Color::White);
    ResetTo(m_FogStart, 40.0f);
    ResetTo(m_FogEnd, 300.0f);
    ResetTo(m_FogDensity, 1.0f);
    // Zero elapsed time: this only pushes the reset values into the engine's fog, without waiting
    // for the next Update.
    ApplayFog(0);
    ResetTo(m_EnvironmentColor, Color::White);
    ApplayEnvironmentColor(0);

    for (const Ref<Light>& light : std::exchange(m_vLights, {}))
        if (light) DestroyNow(&light->Owner()); // or it would shine beside the next theme's for a frame
}

// ---- Background and near effect

void ASceneTheme::SetFarDistance(float fDistance, const Vector3& offset, const Vector3& rotateOffset) {
    m_Far.distance = fDistance;
    m_Far.offset = offset;
    m_Far.rotate = rotateOffset;
}

void ASceneTheme::SetNearDistance(float fDistance, const Vector3& offset, const Vector3& rotateOffset) {
    m_Near.distance = fDistance;
    m_Near.offset = offset;
    m_Near.rotate = rotateOffset;
}

void ASceneTheme::Show(Scenery& scenery, const std::string& path) {
    if (path.empty() || path == scenery.path) return;

    // The path is stored before the request starts, because OnSign compares against it. If A is
    // asked for and then B, the late answer for A no longer matches and is marked unused.
    scenery.path = path;
    Drop(scenery);
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(scenery.path, true);
    if (!request) return;

    request->pByParent = ARootsHandler::ThemeRoot();
    // Capturing the scenery by reference is sound because it is m_Far or m_Near, a member that
    // lives as long as this object.
    request->OnSign = {this,
        [this, &scenery](InstanceOperiaon& asked) { asked.SetUsed(!m_bCleared && asked.strFile == scenery.path); }};
    request->OnCallback = {this, [this, &scenery](InstanceOperiaon& done) { OnSpawned(scenery, done.GetAble()); }};
}

// A failed spawn leaves what is shown: it may be the failure of an earlier path.
void ASceneTheme::OnSpawned(Scenery& scenery, AInstanceAble* able) {
    if (!able) return;

    // Show has already emptied the slot, but asking for A, B and A again can bring two answers
    // that both match. The second replaces the first here instead of leaking it.
    Drop(scenery);
    scenery.instance = able;
    // Lets OnInstanceCallback empty the slot when the instance goes away by other means than Drop.
    able->RegisterCallback(this);
    // Places the new instance now, with no time elapsed, or it could be drawn once where it was
    // spawned.
    Update(0);
}

void ASceneTheme::RemoveScenery(Scenery& scenery) {
    scenery.path.clear();
    Drop(scenery);
}

void ASceneTheme::Drop(Scenery& scenery) {
    // The slot is emptied before the instance is recycled, so a callback during recycling finds
    // nothing left to clear.
    if (AInstanceAble* able = std::exchange(scenery.instance, nullptr).Get()) able->RecyleDestroy(1);
}

void ASceneTheme::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    for (Scenery* scenery : {&m_Far, &m_Near})
        if (IsGone(eType) && scenery->instance.Get() == pAble) scenery->instance = nullptr;
}

void ASceneTheme::PlaceScenery() {
    if (!m_Near.instance && !m_Far.instance) return;

    // Only the z part of the view direction counts. With the camera at z 10 and a distance of 200,
    // looking along +z places the scenery at z 210, looking along -z at -190, and a tilted view
    // with forward 0.8 at 170.
    const float forward = Normalize(CameraKit::MainCameraDirection()).z, eye = CameraKit::MainCameraPosition().z;
    auto place = [&](const Scenery& scenery, const Vector3& angles) {
        if (!scenery.instance) return;
        scenery.instance->SetPosition(scenery.offset + Vector3{0, 0, eye + forward * scenery.distance});
        scenery.instance->SetEulerAngle(angles + scenery.rotate);
    };
    // The near effect keeps its own fixed rotation, while the far background turns with the camera
    // and so always faces it the same way.
    place(m_Near, {});
    place(m_Far, CameraKit::MainCameraEulerAngle());
}

// ---- Sky

void ASceneTheme::SetSkybox(Material* material) { theSky.material = material; }

void ASceneTheme::UpdateSkyBox(const std::string& skyBox) {
    if (skyBox.empty() || skyBox == m_strSkyBoxMat) return;

    // Stored before loading starts, so that OnSkyBox can tell the latest request from an overtaken
    // one.
    m_strSkyBoxMat = skyBox;
    FileSystemUtil::AsyncReadFile(m_strSkyBoxMat, {this, &ASceneTheme::OnSkyBox});
}

void ASceneTheme::OnSkyBox(AssetOperiaon& request) {
    Asset* asset = request.pAsset.Get();
    if (!asset || asset == m_pSkyBoxAsset.Get()) return;

    // A refused asset is grabbed and released too: one that was never grabbed would stay loaded.
    asset->Grab();
    if (m_bCleared || request.strFile != m_strSkyBoxMat) return asset->Release(SkyReleaseDelay);

    // The new sky already holds its grab here, so releasing the old one cannot affect it. The old
    // one stays loaded for SkyReleaseDelay, which spares a reload if the theme soon returns.
    ReleaseSkyBox();
    m_pSkyBoxAsset = asset;
    SetSkybox(asset->GetOrigin<Material>());
}

void ASceneTheme::ReleaseSkyBox() {
    if (Asset* asset = std::exchange(m_pSkyBoxAsset, nullptr).Get()) asset->Release(SkyReleaseDelay);
}

// ---- Music

void ASceneTheme::FadeInMusic(const std::string& music, float fadeLerp) {
    // The curve is a member because UpdateMusic hands on a pointer to it, which a local would
    // leave dangling after this call. A fade of 0 or less passes no curve.
    if (fadeLerp > 0) m_FadeInCurve = {{0, 0}, {fadeLerp, 1}};
    UpdateMusic(music, fadeLerp > 0 ? &m_FadeInCurve : nullptr);
}

void ASceneTheme::UpdateMusic(const std::string& music, const AnimationCurve* fadeLerp) {
    // Fading out leaves m_pSound alone; calling StopMusic here would end the sound at once
    // instead.
    if (music.empty()) return AudioUtil::FadeOutALLBGs(1);

    StopMusic();
    m_pSound = AudioUtil::PlayBG(music, fadeLerp, /*bAllBGFadeStop*/ true, /*bLoop*/ true);
}

void ASceneTheme::StopMusic() {
    if (ISound* sound = std::exchange(m_pSound, nullptr).Get()) sound->Stop();
}

// ---- Fog and light

void ASceneTheme::UpdateFog(
    bool bEnable, const Color& fogColor, float fogStart, float fogEnd, float fogDensity, float fLerp) {
    if (!bEnable) {
        theFog.isOn = false;
        return;
    }

    EaseTo(m_FogColor, fogColor, fLerp);
    EaseTo(m_FogStart, fogStart, fLerp);
    EaseTo(m_FogEnd, fogEnd, fLerp);
    EaseTo(m_FogDensity, fogDensity, fLerp);
    // Shows a jump in this frame. It ends in SwitchFog, so passing bEnable does not override an
    // EnableFog(false) still in force or the quality setting.
    ApplayFog(0);
}

void ASceneTheme::EnableFog(bool bEnable) {
    // The count stops at 0, so a surplus `true` is not saved up. After `false`, `false`, `true` it
    // is 1 and the fog is still off; one more `true` brings it back.
    m_nCloseFog = std::max(m_nCloseFog + (bEnable ? -1 : 1), 0);
    SwitchFog();
}

void ASceneTheme::SwitchFog() const { theFog.isOn = GameQuality::enableFog() && m_nCloseFog <= 0; }

void ASceneTheme::ApplayFog(float fFrame) {
    m_FogColor.Update(fFrame);
    m_FogStart.Update(fFrame);
    m_FogEnd.Update(fFrame);
    m_FogDensity.Update(fFrame);

    theFog.color = m_FogColor.value;
    theFog.start = m_FogStart.value;
    theFog.end = m_FogEnd.value;
    theFog.density = m_FogDensity.value;
    // Decided anew in every update, so a changed quality setting takes effect without a call to
    // this class.
    SwitchFog();
}

void ASceneTheme::SetEnvironmentColor(const Color& color, float fLerp) {
    EaseTo(m_EnvironmentColor, color, fLerp);
    ApplayEnvironmentColor(0); // the next Update may come only after the frame has been drawn
}

void ASceneTheme::ApplayEnvironmentColor(float fFrame) {
    m_EnvironmentColor.Update(fFrame);
    Sky::SetAmbientColor(m_EnvironmentColor.value);
}

Light* ASceneTheme::AddLight(const std::string& lightName) {
    if (lightName.empty()) return nullptr;

    const Transform* root = ARootsHandler::ThemeRoot();
    // Without a theme root the light goes into the active scene. Either way m_vLights remembers
    // it, which is how Clear finds it.
    SceneObject& object = root ? root->Owner().AddChild(lightName) : Scenes::Active().Add(lightName);
    return m_vLights.emplace_back(&object.Add<Light>()).Get();
}

}
