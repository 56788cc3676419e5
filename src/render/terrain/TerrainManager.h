#pragma once

#include "render/terrain/FoliageCuller.h"
#include "world/terrain/ATerrainManager.h"

#include <mutex>
#include <set>

namespace morvane {

class TerrainBrush;

// The game's terrain module: the ground (see TerrainLayers) and the scene's foliage.
//
// Brushes and winds report to it through the static functions, which do nothing while there is no module. Whenever they
// or the camera have changed, the module's job culls the foliage on a worker, at most twice a second. The next frame
// records the result into TerrainRenderFoliages.
class TerrainManager : public ATerrainManager {
    TYPE(TerrainManager, ATerrainManager)
public:
    using BrushDummy = morvane::BrushDummy;

    // ---- Placements

    static void OnEnableBrush(TerrainBrush* brush) { OnAddBrush(brush); }
    static void OnDisableBrush(TerrainBrush* brush) { OnRemoveBrush(brush); }
    static void OnAddBrush(TerrainBrush* brush);
    static void OnRemoveBrush(TerrainBrush* brush);
    // If the id is still registered, only cancels its pending removal: the placement keeps its old data.
    static void OnAddBrushDummy(BrushDummy dummy);
    static void OnRemoveBrushDummy(int instanceID); // takes effect in the next pass
    static void UpdateBrushDummy(TerrainBrush* brush);
    static void UpdateBrushDummy(int instanceId, const Vector3& position, const Vector3& eulerAngle);
    static void SetTerrainBrushRootPos(const Vector3& pos);
    static void OffsetScene(const Vector3& offset);

    static void DirtyBrush();
    static void UpdateDirtyBrush(); // if anything has changed, culls at once on the calling thread
    static void CullNow();       // for the camera that shows, after a cut: the job may take half a second to notice it
    static void CullAfterTurn(); // likewise, but only if the camera has turned or jumped since the last pass

    // ---- Winds

    // A source has one wind, whose radius and force a second call changes. `bClear` ends all winds first.
    static void AddForceWind(Transform* instance, float fForce, float distance, float fDamping, bool bClear);
    static void RemoveForceWind(Transform* instance);
    Quaternion CalcForceWind(const Vector3& eulerAngle, const Vector3& pos, float& fFactor) const;

    // ---- Stacks. A pass changes them, so do not read them while a job may be running.

    bool IsSupportInstancing() const;
    const std::vector<BrushCmdStack>* GetBrushCmdStack(EBrushType brushType) const;       // as last published
    const BrushCmdStack& GetStack(const std::shared_ptr<const Brush>& brush, int& index); // see FoliageCuller

    void OnDestroy() override;

protected:
    void OnAwake() override;
    void OnStartUp() override;
    void OnClear() override;
    void OnDitryClear() override;
    void InnerUpdate(float fFrame) override;
    void OnJobUpdate() override;

private:
    void Forget(); // drops all placements, winds and stacks

    // Calls `change` with the live module, under its brush lock.
    template<class Change> static void Edit(Change change);

    // These need the brush lock.
    void ReadSettings();
    void FollowCamera(const FoliageScene& view, const Vector3& eulerAngle);
    void DecayWinds(float fFrame);
    void RecordStacks();

    [[nodiscard]] bool BeginPass();

    static inline Ref<TerrainManager> ms_Instance;

    bool m_bInstancingMat = true;
    Vector3 m_LastCaemraEulerAngle;
    Matrix4x4 m_LastProjection;

    // Held briefly, by both threads.
    mutable std::mutex m_BrushLock;
    FoliageScene m_Scene;
    std::set<int> m_vRemoveBrushing;
    BrushCmdStacks m_vRuntimeBrushs;
    bool m_bQualityAllows = true;
    bool m_bDirtyBrush = false; // the next pass has work to do
    bool m_bDirtyCmd = false;   // published stacks wait to be recorded
    uint32_t m_nGeneration = 0; // counts clears, so that a pass in progress can see that its scene is gone

    // Held for a whole pass, and taken before the brush lock.
    std::mutex m_PassLock;
    FoliageCuller m_Culler;
    uint32_t m_nPassGeneration = 0;
};

}
