/*
 * Keeps the description of all foliage and winds, has it culled for the camera and passes the
 * result to the renderer. Static calls change m_Scene under m_BrushLock and set m_bDirtyBrush;
 * InnerUpdate adds camera, settings and winds. OnJobUpdate then culls a copy without holding that
 * lock, publishes to m_vRuntimeBrushs and sets m_bDirtyCmd, upon which the next InnerUpdate
 * records the stacks. m_PassLock protects the culler; where both locks are needed, it is taken
 * first.
 */
#include "render/terrain/TerrainManager.h"

#include "actor/ConfigUtil.h"
#include "config/quality/GameQuality.h"
#include "core/CommonUtility.h"
#include "engine/base/Assign.h"
#include "render/camera/CameraKit.h"
#include "render/terrain/TerrainBrush.h"
#include "render/terrain/TerrainFoliageDatas.h"
#include "render/terrain/TerrainLayers.h"
#include "render/terrain/TerrainRenderFoliages.h"

namespace morvane {

REGISTER(TerrainManager)

// ---- Lifetime

// Registers the scene's enabled brushes and lasting winds. They may be older than the module, or have outlived a clear.
// Placements that scripts have added and gusts do not return.
static void RegisterScene() {
    TerrainBrush::RegisterAgain();
    ForceWind::RegisterAgain();
}

void TerrainManager::OnAwake() {
    // This must precede RegisterScene, because Edit drops every change while there is no instance.
    ms_Instance = this;
    m_Terrains.reset(Create<TerrainLayers>());

    {
        // The lock ends with this block: RegisterScene adds winds through Edit, which takes the
        // same lock.
        const std::lock_guard guard(m_BrushLock);
        ReadSettings();
    }
    RegisterScene();
}

void TerrainManager::OnStartUp() {
    m_bInstancingMat = TerrainFoliageDatas::IsInstancing();

    const std::lock_guard guard(m_BrushLock);
    m_Scene.frustum = {};
}

void TerrainManager::OnDitryClear() {
    ATerrainManager::OnDitryClear();
    OnClear();
}

void TerrainManager::OnClear() {
    Forget();
    RegisterScene();
}

void TerrainManager::Forget() {
    const std::lock_guard guard(m_BrushLock);
    m_Scene.placements.clear();
    m_Scene.winds.clear();
    m_Scene.rootPos = m_Scene.cameraPosition = m_LastCaemraEulerAngle = {};
    m_Scene.cameraDirection = Vector3::Forward;
    m_vRemoveBrushing.clear();
    m_vRuntimeBrushs = {};
    m_bDirtyBrush = false;
    // Makes a pass that is now running worthless: if it began with generation 4 and this gives 5,
    // OnJobUpdate discards what it found.
    ++m_nGeneration;
    // The emptied stacks are recorded at once, as OnDestroy cannot count on another InnerUpdate.
    RecordStacks();
}

// The foliage renderer may outlive the module, so it is left drawing nothing.
void TerrainManager::OnDestroy() {
    // If another module has become the instance, its foliage in the renderer must stay.
    if (ms_Instance.Get() == this) {
        ms_Instance = nullptr;
        Forget();
    }
    ATerrainManager::OnDestroy();
}

// ---- Placements

template<class Change> void TerrainManager::Edit(Change change) {
    // Changes made without a module are lost; RegisterScene makes up for brushes and lasting
    // winds. The callback runs under the lock, so it must not call Edit again.
    TerrainManager* self = ms_Instance.Get();
    if (!self) return;

    const std::lock_guard guard(self->m_BrushLock);
    change(*self);
}

static BrushDummy* FindPlacement(FoliageScene& scene, int instanceID) {
    const auto found = std::ranges::find(scene.placements, instanceID, &BrushDummy::instanceID);
    return found == scene.placements.end() ? nullptr : &*found;
}

void TerrainManager::OnAddBrush(TerrainBrush* brush) {
    if (!brush) return;

    const Transform& transform = brush->GetTransform();
    // The values are matched by position and must follow the order of the fields in BrushDummy.
    OnAddBrushDummy({brush->InstanceId(), transform.Position(), transform.EulerAngles(), brush->VisiableCheckDepth,
        brush->portalStart, brush->portalSizeH, brush->portalSizeV, brush->portalChunk, {}, brush->Portals,
        brush->VisiableOnlyDepth});
}

void TerrainManager::OnAddBrushDummy(BrushDummy dummy) {
    Edit([&](TerrainManager& self) {
        // Adding cancels a pending removal. A brush that is disabled and enabled again between two
        // passes therefore keeps its placement, and the next line prevents a second one.
        self.m_vRemoveBrushing.erase(dummy.instanceID);
        if (FindPlacement(self.m_Scene, dummy.instanceID)) return;

        dummy.bounds = {};
        self.m_Scene.placements.push_back(std::move(dummy));
        self.m_bDirtyBrush = true;
    });
}

void TerrainManager::OnRemoveBrush(TerrainBrush* brush) {
    if (brush) OnRemoveBrushDummy(brush->InstanceId());
}

void TerrainManager::OnRemoveBrushDummy(int instanceID) {
    // The placement stays until BeginPass erases it. Only the first request for an id asks for a
    // pass.
    Edit([&](TerrainManager& self) { self.m_bDirtyBrush |= self.m_vRemoveBrushing.insert(instanceID).second; });
}

void TerrainManager::UpdateBrushDummy(TerrainBrush* brush) {
    if (!brush) return;
    UpdateBrushDummy(brush->InstanceId(), brush->GetTransform().Position(), brush->GetTransform().EulerAngles());
}

void TerrainManager::UpdateBrushDummy(int instanceId, const Vector3& position, const Vector3& eulerAngle) {
    Edit([&](TerrainManager& self) {
        BrushDummy* placement = FindPlacement(self.m_Scene, instanceId);
        // A brush may report its pose before it is registered, for instance during its delay.
        if (!placement) return;

        placement->startPos = position;
        placement->eulerAngle = eulerAngle;
        self.m_bDirtyBrush = true;
    });
}

void TerrainManager::SetTerrainBrushRootPos(const Vector3& pos) {
    Edit([&](TerrainManager& self) {
        self.m_Scene.rootPos = pos;
        self.m_bDirtyBrush = true;
    });
}

void TerrainManager::OffsetScene(const Vector3& offset) {
    Edit([&](TerrainManager& self) {
        for (BrushDummy& placement : self.m_Scene.placements) placement.startPos += offset;
        self.m_bDirtyCmd = self.m_bDirtyBrush = true;
    });
}

void TerrainManager::DirtyBrush() {
    Edit([](TerrainManager& self) { self.m_bDirtyBrush = true; });
}

void TerrainManager::UpdateDirtyBrush() {
    bool isDirty = false;
    Edit([&](TerrainManager& self) { isDirty = self.m_bDirtyBrush; });
    // Without a module the flag stays false, so ms_Instance is set below. The update runs outside
    // Edit because it needs the lock itself.
    if (!isDirty) return;

    // The update delivers paths, whose callbacks may destroy the module.
    ms_Instance->Update(0);
    if (ms_Instance) ms_Instance->JobUpdate(0, {});
}

void TerrainManager::CullNow() {
    if (!ms_Instance) return;
    // Takes over the present camera for the pass. A frame time of 0 keeps the winds from fading
    // faster through these extra updates.
    ms_Instance->InnerUpdate(0);
    ms_Instance->OnJobUpdate();
    ms_Instance->InnerUpdate(0); // records what the pass has found
}

// A camera that shakes, or follows a running team, stays within these limits between two passes of the job.
void TerrainManager::CullAfterTurn() {
    constexpr float LargestMove = 3, LeastCosine = 0.999f; // about 2.5 degrees
    const Vector3 position = CameraKit::MainCameraPosition(), direction = CameraKit::MainCameraDirection();

    bool showsOthers = false;
    Edit([&](TerrainManager& self) {
        // This is the view of the last pass; m_Scene may already hold a newer one. BeginPass
        // writes it under the same lock.
        const FoliageScene& last = self.m_Culler.scene;
        // A jump of 3.5 units or a turn of 3 degrees (cosine 0.9986) culls at once, while 2 units
        // or 2 degrees (0.9994) wait for the job.
        showsOthers = self.m_bQualityAllows &&
            (Distance(position, last.cameraPosition) > LargestMove ||
                Dot(direction, last.cameraDirection) < LeastCosine);
    });
    // CullNow takes both locks, so it has to stay outside Edit.
    if (showsOthers) CullNow();
}

// ---- Winds

void TerrainManager::AddForceWind(Transform* instance, float fForce, float distance, float fDamping, bool bClear) {
    constexpr float Tolerance = 0.5f;
    const float squared = distance * distance;
    // The negated comparison also refuses NaN, and the last test refuses a distance so small that
    // its square underflows to 0.
    if (!instance || !(distance > 0) || squared == 0) return;

    Edit([&](TerrainManager& self) {
        auto& winds = self.m_Scene.winds;
        if (bClear) winds.clear();

        const auto wind =
            std::ranges::find(winds, instance, [](const FroceWind& known) { return known.transform.Get(); });
        if (wind == winds.end()) {
            winds.push_back({instance, squared, instance->Position(), fForce, fDamping});
        } else {
            // The tolerance applies to the squared radius: going from 4 to 4.05 changes 16 to 16.4
            // and is ignored. A gust that has faded from 10 to 4 differs by 6 and gets its full
            // force back.
            if (std::abs(wind->distance - squared) <= Tolerance && std::abs(wind->force - fForce) <= Tolerance) return;
            wind->distance = squared;
            wind->force = fForce;
        }
        self.m_bDirtyBrush = true;
    });
}

void TerrainManager::RemoveForceWind(Transform* instance) {
    Edit([&](TerrainManager& self) {
        auto isIts = [&](const FroceWind& wind) { return wind.transform.Get() == instance; };
        self.m_bDirtyBrush |= std::erase_if(self.m_Scene.winds, isIts) > 0;
    });
}

// Also the frame in which the last wind ends needs a pass, or the plants would stay bent.
void TerrainManager::DecayWinds(float fFrame) {
    constexpr float Calm = 0.001f;
    m_bDirtyBrush |= !m_Scene.winds.empty();

    for (FroceWind& wind : m_Scene.winds) {
        if (!wind.transform) continue;
        wind.position = wind.transform->Position();
        // With a damping of 1 and a frame of 0.02 s, a force of 10 drops to 9.8. The clamp makes a
        // very long frame end at 0 instead of reversing the wind.
        if (!(wind.damping <= 0)) wind.force = Lerp(wind.force, 0.0f, Clamp01(wind.damping * fFrame));
    }
    // Fading only approaches 0, so a threshold has to end it: at that rate a force of 10 is gone
    // after about 456 frames. Winds that do not fade stay until they are removed or their object
    // is gone.
    std::erase_if(m_Scene.winds,
        [](const FroceWind& wind) { return !wind.transform || (!(wind.damping <= 0) && !(wind.force > Calm)); });
}

Quaternion TerrainManager::CalcForceWind(const Vector3& eulerAngle, const Vector3& pos, float& fFactor) const {
    const std::lock_guard guard(m_BrushLock);
    return m_Scene.CalcForceWind(eulerAngle, pos, fFactor);
}

// ---- The frame

// The job must not read assets, so it gets their values from here.
void TerrainManager::ReadSettings() {
    m_bQualityAllows = GameQuality::bInstanceBrush();
    m_Scene.extraDistance = GameQuality::TerrainBrushCheckVisible();
    // Each Refresh makes a new catalog, so comparing the pointers is enough to notice one.
    if (m_Scene.catalog == TerrainFoliageDatas::Catalog()) return;

    m_Scene.catalog = TerrainFoliageDatas::Catalog();
    m_bInstancingMat = TerrainFoliageDatas::IsInstancing();
    m_bDirtyBrush |= !m_Scene.placements.empty();
}

void TerrainManager::FollowCamera(const FoliageScene& view, const Vector3& eulerAngle) {
    constexpr float FactorAhead = 1.2f, FactorLookingBack = 2.5f;
    // The matrix and planes are renewed every frame, even if the movement is too small to ask for
    // a pass, so a pass started for another reason still uses the latest view.
    m_Scene.cullingMatrix = view.cullingMatrix;
    CommonUtility::CalculateFrustumPlanes(view.cullingMatrix, m_Scene.frustum);
    m_Scene.testsInstances = view.testsInstances;
    // A camera looking towards negative z gets 2.5; any other, even one looking exactly along x,
    // gets 1.2.
    m_Scene.cullingFactor = view.cameraDirection.z < 0 ? FactorLookingBack : FactorAhead;

    if (!MovesFoliage(view.cameraPosition, m_Scene.cameraPosition) && !MovesFoliage(eulerAngle, m_LastCaemraEulerAngle))
        return;
    // The position is stored only when a pass is requested, so a slow drift adds up until it
    // exceeds the threshold.
    m_Scene.cameraPosition = view.cameraPosition;
    m_Scene.cameraDirection = view.cameraDirection;
    m_LastCaemraEulerAngle = eulerAngle;
    m_bDirtyBrush = true;
}

void TerrainManager::InnerUpdate(float fFrame) {
    // Querying the camera calls the game's scripts, so it is done before the lock is taken.
    const Camera* camera = CameraKit::MainCamera();
    FoliageScene view;
    Matrix4x4 projection;
    Vector3 eulerAngle;
    if (camera) {
        projection = camera->Projection();
        view.cullingMatrix = camera->CullingMatrix();
        view.world = CurvedWorld::Current();
        view.testsInstances = CameraKit::MainCameraIsActived();
        view.cameraPosition = CameraKit::MainCameraPosition();
        view.cameraDirection = CameraKit::MainCameraDirection();
        eulerAngle = CameraKit::MainCameraEulerAngle();
    }

    const std::lock_guard guard(m_BrushLock);
    ReadSettings();
    // Without a camera the settings are still read, but winds do not fade and no stacks are
    // recorded.
    if (!camera) return;

    FollowCamera(view, eulerAngle);
    m_bDirtyBrush |= Assign(m_LastProjection, projection); // a zoom shows other plants from the same place
    m_bDirtyBrush |= Assign(m_Scene.world, view.world);
    DecayWinds(fFrame);
    // While the quality setting forbids foliage, the flag stays set and the recording is made up
    // for later.
    if (m_bDirtyCmd && m_bQualityAllows) RecordStacks();
}

void TerrainManager::RecordStacks() {
    auto* renderer = URPPostWorker::CastPostPass<TerrainRenderFoliages>(EPostPassType::ForceCustomOpaque);
    // The flag is left alone here, so InnerUpdate tries again until there is a renderer.
    if (!renderer) return;

    renderer->ClearFoliages();
    for (size_t type = 0; type < m_vRuntimeBrushs.size(); ++type) {
        Material* material = TerrainFoliageDatas::GetMaterial(static_cast<EBrushType>(type));
        renderer->UpdateFoliages(m_vRuntimeBrushs[type], IsSupportInstancing(), material);
    }
    m_bDirtyCmd = false;
}

bool TerrainManager::IsSupportInstancing() const { return ConfigUtil::IsSupportInstancing() && m_bInstancingMat; }

// ---- The culling job

// Gives the culler its copy of the scene. Returns false if there is nothing to do.
bool TerrainManager::BeginPass() {
    const std::lock_guard guard(m_BrushLock);
    if (!m_bDirtyBrush || !m_bQualityAllows) return false;
    // Cleared under the same lock as the copy below: a change made during the culling sets it
    // again and gets its own pass.
    m_bDirtyBrush = false;

    std::erase_if(
        m_Scene.placements, [&](const BrushDummy& one) { return m_vRemoveBrushing.contains(one.instanceID); });
    m_vRemoveBrushing.clear();

    // What the culler has kept from a cleared scene or another catalog must not enter this pass.
    if (m_nPassGeneration != m_nGeneration || m_Culler.scene.catalog != m_Scene.catalog) m_Culler.Clear();
    m_nPassGeneration = m_nGeneration;
    m_Culler.scene = m_Scene;
    return true;
}

void TerrainManager::OnJobUpdate() {
    // CullNow and the job may meet here. The later one waits, and returns without work if no
    // change has come in since.
    const std::lock_guard pass(m_PassLock);
    if (!BeginPass()) return;

    m_Culler.Cull();

    const std::lock_guard guard(m_BrushLock);
    // The scene was cleared during the culling, so publishing would bring its plants back.
    if (m_nPassGeneration != m_nGeneration) return;
    m_Culler.Publish(m_vRuntimeBrushs);
    m_bDirtyCmd = true;
}

const std::vector<BrushCmdStack>* TerrainManager::GetBrushCmdStack(EBrushType brushType) const {
    return brushType < EBrushType::Count ? &m_vRuntimeBrushs[static_cast<size_t>(brushType)] : nullptr;
}

const BrushCmdStack& TerrainManager::GetStack(const std::shared_ptr<const Brush>& brush, int& index) {
    // Waits for a running pass, which works on the same culler. A brush without a stack gets the
    // shared DEF, so the caller receives a valid reference either way.
    const std::lock_guard pass(m_PassLock);
    const BrushCmdStack* stack = m_Culler.GetStack(brush, index);
    return stack ? *stack : BrushCmdStack::DEF;
}

}
