/*
 * Renders models into textures that UI images show. CreateRenderHud takes an idle camera from the
 * pool or builds one, gives it a temporary texture and records its user. Destroy leads, at once or
 * through Update after a delay, to Recycle, which releases the texture and then pools or destroys
 * the camera. The lists hold references that go null when a scene takes its objects along, so dead
 * entries are erased or skipped.
 */
#include "render/scene/RenderHudManager.h"

#include "engine/device/Device.h"
#include "engine/render/pipeline/PipelineCamera.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/GlobalDef.h"
#include "render/lighting/CustomLightSlot.h"

#include <algorithm>
#include <utility>

namespace morvane {

REGISTER(HudCamera)

// ---- The camera

void HudCamera::Awake() { m_pLightSlot = &Owner().Add<CustomLightSlot>(); }

// Disabling took the texture away. Without one the camera stays off, or it would clear the screen.
void HudCamera::OnEnable() {
    if (m_pLightSlot) m_pLightSlot->SetEnabled(true);
    if (m_pCamera) m_pCamera->SetEnabled(static_cast<bool>(m_pCamera->targetTexture));
}

void HudCamera::OnDisable() {
    if (m_pLightSlot) m_pLightSlot->SetEnabled(false);
    Clear();
}

Camera* HudCamera::GetCamera() {
    // Made on first use. Until this has been called, the setters that need a camera do nothing.
    if (!m_pCamera) m_pCamera = &Owner().GetOrAdd<Camera>();
    return m_pCamera.Get();
}

void HudCamera::SetTargetTexture(RenderTexture* rt) {
    if (!m_pCamera) return;

    // Setting the same texture again must not release it, since the camera goes on drawing into
    // it.
    if (m_pCamera->targetTexture.Get() != rt) TemporaryTextures::Release(m_pCamera->targetTexture.Get());
    m_pCamera->targetTexture = rt;
    m_pCamera->SetEnabled(rt && IsEnabled());
}

void HudCamera::Clear() {
    SetTargetTexture(nullptr);
    // The next user of a pooled camera expects perspective, which SetFov alone would not bring
    // back.
    if (m_pCamera) m_pCamera->orthographic = false;
}

void HudCamera::SetLightCullingMask(uint32_t mask) {
    if (m_pLightSlot) m_pLightSlot->nCullingMask = mask;
}

void HudCamera::SetPosition(const Vector3& pos) { GetTransform().SetPosition(pos); }
void HudCamera::SetEulerAngle(const Vector3& eulerAngle) { GetTransform().SetEulerAngles(eulerAngle); }
void HudCamera::SetRotation(const Quaternion& rotate) { GetTransform().SetRotation(rotate); }

void HudCamera::SetFov(float fov) {
    if (m_pCamera) m_pCamera->fieldOfView = fov;
}

void HudCamera::SetProjectionOrthographic(float size) {
    if (!m_pCamera) return;

    m_pCamera->orthographic = true;
    m_pCamera->orthographicSize = size;
}

// ---- Views

HudCamera& RenderHudManager::TakeCamera() {
    std::erase(m_PoolRenders, nullptr);
    if (!m_PoolRenders.empty()) {
        HudCamera& hud = *m_PoolRenders.back();
        m_PoolRenders.pop_back();
        // The camera itself stays off here, because Recycle took its texture; SetTargetTexture
        // switches it on.
        hud.SetEnabled(true);
        return hud;
    }

    SceneObject& object = Scenes::Active().Add("HudCamera_" + std::to_string(m_RenderHuds.size()));
    if (const Transform* root = ARootsHandler::CameraSystemRoot()) object.SetParent(&root->Owner());
    return object.Add<HudCamera>();
}

static void ConfigureHudCamera(Camera& camera, uint32_t mask) {
    camera.useOcclusionCulling = camera.makesDepthTexture = false;
    camera.cullingMask = mask;
    camera.clear = CameraClear::Color;
    // A transparent background leaves only the model visible in the UI image.
    camera.backgroundColor = Color::Clear;

    auto& settings = camera.Owner().GetOrAdd<PipelineCamera>();
    settings.renderShadows = true;
    settings.dithering = settings.antialiasing = settings.renderPostProcessing = false;
    settings.requiresColorTexture = settings.requiresDepthTexture = false;
}

HudCamera* RenderHudManager::CreateRenderHud(
    IUserData* bindUser, UIRawImage* rawImage, const Vector3& vPos, int width, int height, float fov) {
    std::erase_if(
        m_RenderHuds, [](const HudRender& render) { return !render.camera; }); // they were destroyed with their scene
    HudCamera& hud = TakeCamera();

    constexpr int LargestSide = 1024;
    const bool hasHalfFloats = IsSupportRenderTextureFormat(TextureFormat::RGBAHalf);
    // Each side is capped on its own: 2048 by 512 becomes 1024 by 512.
    RenderTexture& texture = TemporaryTextures::Get(hud.Name(), std::min(width, LargestSide),
        std::min(height, LargestSide), hasHalfFloats ? TextureFormat::RGBAHalf : TextureFormat::RGBA32);

    // A missing layer has a negative index, and shifting by that is undefined, so the mask is 0
    // and nothing is drawn. Layer 5 would give 32.
    const uint32_t mask = RenderLayer() < 0 ? 0 : 1u << RenderLayer();
    // GetCamera must come before SetFov and SetTargetTexture, which skip a view that has no camera
    // yet.
    ConfigureHudCamera(*hud.GetCamera(), mask);
    hud.SetLightCullingMask(mask);
    hud.SetPosition(vPos);
    hud.SetRotation({}); // the last user may have turned it
    hud.SetFov(fov);
    // Last of the camera's settings, because it switches the camera on.
    hud.SetTargetTexture(&texture);

    if (rawImage) rawImage->SetTexture(&texture);
    m_RenderHuds.push_back({&hud, bindUser});
    return &hud;
}

bool RenderHudManager::IsPooled(HudCamera& hud) const {
    return std::ranges::find(m_PoolRenders, &hud, &Ref<HudCamera>::Get) != m_PoolRenders.end();
}

void RenderHudManager::Recycle(HudCamera& hud) {
    // Leaving both lists matters for reuse: a timer left behind would later destroy the view of
    // the camera's next user.
    std::erase_if(m_RenderHuds, [&](const HudRender& render) { return render.camera.Get() == &hud; });
    std::erase_if(m_vDelayDestroyHuds, [&](const DelayDestroyHud& timed) { return timed.cameraHud.Get() == &hud; });
    // Done before the pool is checked, so the texture is released whether the camera is kept or
    // destroyed.
    hud.Clear();

    // Dead entries go first, or they would count towards MAX_POOL_CNT and push out a usable
    // camera.
    std::erase(m_PoolRenders, nullptr);
    if (m_PoolRenders.size() >= MAX_POOL_CNT) return DestroyNow(&hud.Owner());

    hud.SetEnabled(false);
    m_PoolRenders.push_back(&hud);
}

void RenderHudManager::Destroy(HudCamera* renderHud, float fDelay) {
    // A second Destroy of a pooled camera must stop here; pooling it twice would hand one camera
    // to two users.
    if (!renderHud || IsPooled(*renderHud)) return;
    if (!(fDelay > 0)) return Recycle(*renderHud);

    const double due = theClock.time + fDelay;
    // A new delay replaces the old one, even with an earlier time. A delay of 5 asked for at time
    // 10 is due at 15; another of 1 at time 12 moves that to 13.
    const auto timed = std::ranges::find(m_vDelayDestroyHuds, Ref<HudCamera>(renderHud), &DelayDestroyHud::cameraHud);
    if (timed != m_vDelayDestroyHuds.end()) timed->fTime = due;
    else m_vDelayDestroyHuds.push_back({due, renderHud});
}

void RenderHudManager::Update(float) {
    for (size_t i = 0; i < m_vDelayDestroyHuds.size();) {
        // A copy, because the entry is erased before its camera is destroyed.
        const DelayDestroyHud timed = m_vDelayDestroyHuds[i];
        if (timed.fTime > theClock.time) {
            ++i;
            continue;
        }

        // The index stays put after erasing, since the next entry has moved into this place.
        // Destroy gets no delay here and so recycles at once; it ignores a camera that is already
        // gone.
        m_vDelayDestroyHuds.erase(m_vDelayDestroyHuds.begin() + static_cast<ptrdiff_t>(i));
        Destroy(timed.cameraHud.Get());
    }
}

void RenderHudManager::OnClearCallback(IUserData* userData) {
    // Walks a copy, because Destroy reaches Recycle, which erases from m_RenderHuds.
    for (const HudRender& render : std::vector(m_RenderHuds))
        if (render.binderData.Get() == userData) Destroy(render.camera.Get());
}

void RenderHudManager::Shutdown() {
    // Views waiting for their delay are still in m_RenderHuds, so dropping the timers loses no
    // camera.
    m_vDelayDestroyHuds.clear();
    // The list is emptied before its cameras are destroyed, so nothing called on the way sees
    // half-destroyed entries.
    for (const HudRender& render : std::exchange(m_RenderHuds, {}))
        if (render.camera) DestroyNow(&render.camera->Owner());
    for (const Ref<HudCamera>& idle : std::exchange(m_PoolRenders, {}))
        if (idle) DestroyNow(&idle->Owner());
}

bool RenderHudManager::IsSupportRenderTextureFormat(TextureFormat textureFormat) const {
    return theDevice.CanRenderTo(textureFormat);
}

// ---- Layers

int RenderHudManager::RenderLayer() { return Layers::Index(GlobalDef::ms_ui3DLayerName); }
int RenderHudManager::RenderBGLayer() { return Layers::Index(GlobalDef::ms_ui3DBgLayerName); }
int RenderHudManager::RenderBGAfterLayer() { return Layers::Index(GlobalDef::ms_ui3DBgAfterLayerName); }

void RenderHudManager::SetLayer(Transform* transform, int layer) {
    // A layer that does not exist has a negative index; the model then keeps the layers it has.
    if (transform && layer >= 0) transform->Owner().SetLayerRecursively(layer);
}

// Passes a null model on as a null transform, which SetLayer ignores, so the callers below need no
// check.
static Transform* TransformOfModel(const SceneObject* model) { return model ? &model->GetTransform() : nullptr; }

void RenderHudManager::SetModelUI3DLayer(SceneObject* model) { SetLayer(TransformOfModel(model), RenderLayer()); }
void RenderHudManager::SetModelUIBG3DLayer(SceneObject* model) { SetLayer(TransformOfModel(model), RenderBGLayer()); }
void RenderHudManager::SetModelUIBGAfter3DLayer(SceneObject* model) {
    SetLayer(TransformOfModel(model), RenderBGAfterLayer());
}
void RenderHudManager::SetModelForeLayer(SceneObject* model) {
    SetLayer(TransformOfModel(model), GlobalDef::ForeLayer());
}

}
