#pragma once

#include "core/UserData.h"
#include "engine/render/Camera.h"
#include "framework/module/Singleton.h"

namespace engine {
class UIRawImage;
}

namespace morvane {

class CustomLightSlot;

// A camera that renders the layer "UI_3D" into a temporary texture, for a panel to show. See RenderHudManager.
class HudCamera : public Component {
    TYPE(HudCamera, Component)
public:
    Camera* GetCamera();                      // adds one if the object has none
    void SetTargetTexture(RenderTexture* rt); // releases the one before as a temporary texture
    void Clear();                             // releases the texture and returns to a perspective view

    void SetLightCullingMask(uint32_t mask);
    void SetPosition(const Vector3& pos);
    void SetEulerAngle(const Vector3& eulerAngle);
    void SetRotation(const Quaternion& rotate);
    void SetFov(float fov);
    void SetProjectionOrthographic(float size); // half the height of the view

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { Clear(); }

private:
    Ref<Camera> m_pCamera;
    Ref<CustomLightSlot> m_pLightSlot;
};

// Shows 3D models in panels, through pooled cameras. The game's scripts call Update in every frame.
//
//     RenderHudManager::SetModelUI3DLayer(&model);
//     RenderHudManager::getInstance().CreateRenderHud(this, portrait, modelPosition + offset, 256, 256, 30);
//     ...
//     RenderHudManager::getInstance().OnClearCallback(this);
class RenderHudManager : public Singleton<RenderHudManager> {
public:
    static constexpr size_t MAX_POOL_CNT = 2;

    static int RenderLayer();        // "UI_3D"; -1 if there is no such layer, like the next two
    static int RenderBGLayer();      // "UIBG_3D"
    static int RenderBGAfterLayer(); // "UIBGAfter_3D"

    // The camera looks along +z, over a transparent background. Each side of its texture is at most 1024.
    HudCamera* CreateRenderHud(
        IUserData* bindUser, UIRawImage* rawImage, const Vector3& vPos, int width, int height, float fov);
    void Destroy(HudCamera* renderHud, float fDelay = 0); // a later delay replaces an earlier one
    void OnClearCallback(IUserData* userData);            // destroys all views of this owner

    void Awake() { m_RenderHuds.clear(); }
    void Update(float fTime);
    void Shutdown(); // destroys all cameras, the pooled ones too

    bool IsSupportRenderTextureFormat(TextureFormat textureFormat) const;
    bool IsSupportARGB16() const { return IsSupportRenderTextureFormat(TextureFormat::RGBA4444); }
    static bool IsHUDLowerModel() { return false; }

    // These move an object and all below it to a layer.
    static void SetModelUI3DLayer(SceneObject* model);
    static void SetModelUIBG3DLayer(SceneObject* model);
    static void SetModelUIBGAfter3DLayer(SceneObject* model);
    static void SetModelForeLayer(SceneObject* model);
    static void SetLayer(Transform* transform, int layer);

private:
    struct HudRender {
        Ref<HudCamera> camera;
        Ref<IUserData> binderData;
    };
    struct DelayDestroyHud {
        double fTime; // the game time at which it is due
        Ref<HudCamera> cameraHud;
    };

    HudCamera& TakeCamera();
    bool IsPooled(HudCamera& hud) const;
    void Recycle(HudCamera& hud);

    std::vector<HudRender> m_RenderHuds;
    std::vector<DelayDestroyHud> m_vDelayDestroyHuds;
    std::vector<Ref<HudCamera>> m_PoolRenders;
};

}
