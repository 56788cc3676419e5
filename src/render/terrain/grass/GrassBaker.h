#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "render/terrain/grass/EditGrass.h"
#include "render/terrain/grass/GrassInstance.h"

namespace morvane {

// Bakes a field of grass around a camera and draws it every frame, batched or instanced. The field reaches from its
// object along +x and +z. Keep the object unturned at the origin: ground heights are taken in world space.
//
//     baker.camera = &camera;
//     baker.Bake();
//     baker.SaveToGameMesh();      // the grass now stays without the baker
class GrassBaker : public Component {
    TYPE(GrassBaker, Component)
public:
    std::string MeshSaveToPath = "Assets/Datas/Scenes/Meshes/Grasses"; // saving needs "Assets/" in it
    Ref<Texture2D> maskImage;                // one channel for each layer, as far as its format has them
    Ref<Material> matrial, matrial_instance; // for batches, and for instances
    Ref<SceneObject> BakeZoom;               // the colliders on its layer are the ground; null: flat at height 0
    int intersection = 1;                    // stored but not used
    bool BakeZoomNormal = false;             // blades stand perpendicular to the ground

    // See EditGrass.
    float density = 1;
    float maxVisibleDistance = 200, maxFadeDistance = 200;
    float sizeX = 256, sizeZ = 256, step = 64;
    Vector4 aspectMean{1, 1, 1, 1}, aspectSpread{0.5f, 0.5f, 0.5f, 0.5f};
    Vector4 heightMean{4, 4, 4, 4}, heightSpread{1, 1, 1, 1};
    Vector4 scaleMean{4, 4, 4, 4}, scaleSpread{1, 1, 1, 1};

    std::vector<Ref<Mesh>> Meshs; // the batches that were drawn last
    bool bDrawInstance = false;
    Ref<Camera> camera;

    void Bake();   // does nothing without a camera
    void Render(); // submits the grass to theFrameDraws; LateUpdate does so in each frame that is recorded
    // Replaces the scenes' GrassObjects by one for each batch.
    void SaveToGameMesh();
    EditGrass& GetGrass() { return m_Grass; }

    // Finds the ground below a world position. Returns false if there is none.
    bool IsInZoom(const Vector3& position, float& fHeight, Vector3& normal) const;
    // The mask of one layer at a local position; 1 for a layer that it has no channel for.
    float GetDensity(const Vector3& position, int index) const;
    // The mask's mean over a local rectangle; 0 for the layers that it has no channel for.
    Vector4 GetDensity(const Vector3& min, const Vector3& max) const;

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    IGrass& ShownGrass();
    Vector2Int MaskPixelAt(const Vector3& position) const;

    EditGrass m_Grass{this};
    GrassInstance m_GrassInstance;

    FIELDS(MeshSaveToPath, maskImage, matrial, matrial_instance, BakeZoom, intersection, BakeZoomNormal, density,
        maxVisibleDistance, maxFadeDistance, sizeX, sizeZ, step, aspectMean, aspectSpread, heightMean, heightSpread,
        scaleMean, scaleSpread, bDrawInstance, camera)
};

// Saved grass: a batch that the object's mesh renderer draws. Scripts may attach an IGrass for the blades in `Data`.
class GrassObject : public Component {
    TYPE(GrassObject, Component)
public:
    bool bInstance = true; // stored but not used
    std::vector<GrassBladeData> Data;
    std::unique_ptr<IGrass> m_pGrass;

    void SetShareMesh(Mesh* mesh);
    void SetMeshCopy(const Mesh& mesh); // the copy is destroyed with this component
    void SetShareMaterial(Material* material);

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    Ref<Mesh> m_pOwnMesh;

    FIELDS(bInstance, Data)
};

}
