/*
 * Bakes grass around a camera and shows it either as the batched meshes of m_Grass or as the blade
 * records in m_GrassInstance. Bake fills both, so bDrawInstance can switch between them without a
 * new bake. While it grows, EditGrass asks GetDensity for the mask, first averaged over a cell and
 * then at each place, and IsInZoom for the ground. SaveToGameMesh copies the batches into
 * GrassObjects in the scene, which do not depend on later bakes.
 */
#include "render/terrain/grass/GrassBaker.h"

#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "render/camera/CameraKit.h"

namespace morvane {

REGISTER(GrassBaker)
REGISTER(GrassObject)

void GrassBaker::Awake() { m_Grass.SetTransform(GetTransform().LocalToWorld()); }

void GrassBaker::OnDestroy() {
    // EditGrass::Destroy would drop only the cells; Clear also empties the batches and records.
    m_Grass.Clear();
    m_GrassInstance.Destroy();
}

void GrassBaker::Bake() {
    if (!camera) return;

    m_Grass.setMaxVisibleDistance(maxVisibleDistance);
    m_Grass.setMaxFadeDistance(maxFadeDistance);
    m_Grass.setSizeX(sizeX);
    m_Grass.setSizeY(sizeZ);
    m_Grass.setStep(step);
    m_Grass.setDensity(density);
    m_Grass.setAspect(aspectMean, aspectSpread);
    m_Grass.setHeight(heightMean, heightSpread);
    m_Grass.setScale(scaleMean, scaleSpread);
    m_Grass.SetMaterial(matrial.Get());
    // Must follow the setters: they clear the grass on a new value, and the mask lookup divides by
    // the sizes set above.
    m_Grass.Bake(camera->GetTransform().Position());

    std::vector<GrassBladeData> blades;
    m_Grass.GetDatas(blades);
    m_GrassInstance.SetTransform(GetTransform().LocalToWorld());
    m_GrassInstance.SetMaterial(matrial_instance.Get());
    m_GrassInstance.SetDatas(blades);
}

IGrass& GrassBaker::ShownGrass() {
    if (bDrawInstance) return m_GrassInstance;
    return m_Grass;
}

void GrassBaker::Render() { ShownGrass().Render(camera.Get()); }

void GrassBaker::LateUpdate() {
    if (!camera) return;

    ShownGrass().Update(camera.Get());
    Render();
    if (bDrawInstance) return;

    Meshs.clear();
    m_Grass.GetMeshs(Meshs);
    m_Grass.SetTransform(GetTransform().LocalToWorld());
}

// Destroys the saved grass. Returns the parent of the first that had one, or null.
static SceneObject* RemoveSavedGrass() {
    const std::vector<GrassObject*> found = Scenes::FindAll<GrassObject>();
    Ref<SceneObject> container;
    // Destroying one object may take others in the list with it, so each is held in a Ref and
    // tested again before use.
    for (const Ref<GrassObject>& saved : std::vector<Ref<GrassObject>>(found.begin(), found.end())) {
        if (!saved) continue;
        if (!container) container = saved->Owner().Parent();
        DestroyNow(&saved->Owner());
    }
    return container.Get();
}

void GrassBaker::SaveToGameMesh() {
    std::vector<Ref<Mesh>> batches;
    m_Grass.GetMeshs(batches);
    // Checked before the old grass is removed, so a refused save leaves it in place. The path only
    // permits the save; the result goes into the active scene.
    if (MeshSaveToPath.find("Assets/") == std::string::npos || batches.empty()) return;

    SceneObject* container = RemoveSavedGrass();
    if (!container) container = &Scenes::Active().Add("grasses");

    for (const Ref<Mesh>& batch : batches) {
        if (!batch) continue;

        SceneObject& object = Scenes::Active().Add("grass");
        GrassObject& saved = object.Add<GrassObject>();
        // The next bake empties the batch for reuse, so the saved object needs a mesh of its own.
        saved.SetMeshCopy(*batch);
        saved.SetShareMaterial(matrial.Get());
        object.SetParent(container);
    }
}

// ---- Ground and mask

bool GrassBaker::IsInZoom(const Vector3& position, float& fHeight, Vector3& normal) const {
    constexpr float RayLength = 10000;
    fHeight = 0;
    if (!BakeZoom) return true;

    RaycastHit hit;
    // Tests the whole layer, so other colliders on it count as ground too. Layer 8 gives the mask
    // 256.
    if (!Physics::Raycast({position, -Vector3::Up}, RayLength, 1u << (BakeZoom->layer & 31), hit)) return false;
    fHeight = hit.point.y;
    if (BakeZoomNormal) normal = hit.normal;
    return true;
}

static int MaskChannels(TextureFormat format) {
    if (format == TextureFormat::R8) return 1;
    if (format == TextureFormat::RG16 || format == TextureFormat::RGHalf) return 2;
    return format == TextureFormat::RGB24 ? 3 : 4;
}

// From 0 up to and including the mask's size.
Vector2Int GrassBaker::MaskPixelAt(const Vector3& position) const {
    auto along = [](float part, int pixels) { return std::clamp(ToInteger<int>(part * pixels), 0, pixels); };
    return {
        along(position.x / m_Grass.sizeX, maskImage->Width()), along(position.z / m_Grass.sizeY, maskImage->Height())};
}

float GrassBaker::GetDensity(const Vector3& position, int index) const {
    if (!maskImage || index < 0 || index >= MaskChannels(maskImage->format)) return 1;

    const Vector2Int at = MaskPixelAt(position);
    const Color pixel = maskImage->GetPixel(at.x, at.y);
    return std::array{pixel.r, pixel.g, pixel.b, pixel.a}[static_cast<size_t>(index)];
}

Vector4 GrassBaker::GetDensity(const Vector3& min, const Vector3& max) const {
    if (!maskImage) return {1, 1, 1, 1};

    // `to` is exclusive: on a side of 10 with 64 pixels, the cell from 7.5 to 10 averages pixels
    // 48 to 63.
    const Vector2Int from = MaskPixelAt(min), to = MaskPixelAt(max);
    // Also keeps the division below from dividing by zero.
    if (from.x >= to.x || from.y >= to.y) return {};

    Vector4 sum;
    for (int y = from.y; y < to.y; ++y)
        for (int x = from.x; x < to.x; ++x) {
            const Color pixel = maskImage->GetPixel(x, y);
            sum += Vector4{pixel.r, pixel.g, pixel.b, pixel.a};
        }

    const Vector4 mean = sum / static_cast<float>((to.x - from.x) * (to.y - from.y));
    const int channels = MaskChannels(maskImage->format);
    // Channels that the format lacks become 0. With an R8 mask, layers 1 to 3 thus have no budget
    // and are never tried, although the lookup by place would return 1 for them.
    return {mean.x, channels > 1 ? mean.y : 0, channels > 2 ? mean.z : 0, channels > 3 ? mean.w : 0};
}

// ---- GrassObject

void GrassObject::SetShareMesh(Mesh* mesh) { Owner().GetOrAdd<MeshFilter>().sharedMesh = mesh; }

void GrassObject::SetMeshCopy(const Mesh& mesh) {
    Mesh& copy = Mesh::Make(mesh.Name(), mesh.vertices, {});
    copy.normals = mesh.normals;
    copy.colors = mesh.colors;
    copy.uvs = mesh.uvs;
    copy.subMeshes = mesh.subMeshes;

    // The copy is complete by now, so `mesh` may even be the object's own previous copy.
    DestroyNow(m_pOwnMesh.Get());
    m_pOwnMesh = &copy;
    SetShareMesh(&copy);
}

void GrassObject::SetShareMaterial(Material* material) { Owner().GetOrAdd<MeshRenderer>().SetSharedMaterial(material); }

void GrassObject::Awake() {
    if (m_pGrass) m_pGrass->SetDatas(Data);
}

void GrassObject::Update() {
    if (m_pGrass) m_pGrass->Update(CameraKit::MainCamera());
}

// Destroys only the copy made by SetMeshCopy; a mesh given to SetShareMesh is left to its owner.
void GrassObject::OnDestroy() {
    m_pGrass.reset();
    DestroyNow(m_pOwnMesh.Get());
}

}
