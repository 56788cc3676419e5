#pragma once

#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"
#include "world/terrain/ATerrainLayers.h"

namespace morvane {

// Base class of a battle framework's terrain module, through which game logic queries the ground. The derived module
// creates the layers in OnAwake, and the framework stores it as its terrain manager:
//
//     m_pTerrainManager = RegisterModule<TerrainManager>();
//     if (ATerrainManager::IsTerrainBelow(framework, foot)) Land();
//
// The ground is that of the grid maps, the colliders on GlobalDef::PhysicLayer() or SetTerrainLowerLimit: without any,
// each blow pushes its target down. Without the module, the static functions change nothing and return neutral results.
class ATerrainManager : public AModule, public IUpdate, public IStartUp, public IDrawGizmos, public IJobUpdate {
    TYPE(ATerrainManager, AModule)
public:
    void Awake() override { OnAwake(); }
    void OnDestroy() override {}
    void Update(float fFrame) final;
    void StartUp() final { OnStartUp(); }
    void DrawGizmos() override {}
    int GetJob() override { return 0; }
    bool JobUpdate(float fFrame, const UserData& userData) final; // searches paths; may run on a job thread
    virtual void Clear();

    ATerrainLayers* GetTerrains() const { return m_Terrains.get(); }
    static ATerrainManager* GetInstance(AFrameworkBase* framework);
    static ATerrainLayers* GetTerrainLayers(AFrameworkBase* framework);
    static void DirtyClear(AFrameworkBase* framework); // call between two battles on the same terrain

    // ---- The ground below a position; see ATerrainLayers

    static EPhyTerrain GetHeight(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
        FVector3& terrain, FVector3& normal, float maxDistance, const AInstanceAble* pIngore = nullptr);
    static EPhyTerrain GetHeight(AFrameworkBase* framework, const FVector3& curPos, const Vector3& curUp,
        FVector3& terrain, FVector3& normal, int& mask, float maxDistance, const AInstanceAble* pIngore = nullptr);
    // The ground under a place to which a step of this length leads, which may be inside a slope. Bridges and roofs
    // above it do not count.
    static EPhyTerrain FindGround(AFrameworkBase* framework, const FVector3& place, FFloat step, FVector3& terrain,
        FVector3& normal, const AInstanceAble* pIngore = nullptr);
    // Returns the points of a walk from one place to another. It follows the ground, and keeps its height where a wall
    // or an edge interrupts that. The way is straight if it does not begin on the ground, or leads up or down to a
    // place that such a walk does not reach, as a leap does.
    static std::vector<FVector3> FindWay(
        AFrameworkBase* framework, const FVector3& from, const FVector3& to, const AInstanceAble* pIngore = nullptr);
    static bool SampleTerrainHeight(AFrameworkBase* framework, const Vector3& curPos, const Vector3& curUp,
        FFloat& terrainHeight, float distance, const AInstanceAble* pIngore = nullptr) {
        return ATerrainLayers::SampleTerrainHeight(framework, curPos, curUp, terrainHeight, distance, pIngore);
    }
    static bool IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp, float distance,
        const AInstanceAble* pIngore = nullptr) {
        return ATerrainLayers::IsPhysicHit(framework, curPos, curUp, distance, pIngore);
    }
    static bool IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp, FVector3& hitPos,
        FVector3& hitUp, float distance, const AInstanceAble* pIngore = nullptr) {
        return ATerrainLayers::IsPhysicHit(framework, curPos, curUp, hitPos, hitUp, distance, pIngore);
    }
    [[nodiscard]] static bool Raycast(
        AFrameworkBase* framework, const FVector3& curPos, const FVector3& vDir, FFloat distance, RaycastHit& hit);

    static void AdjustTerrainLower(AFrameworkBase* framework, FVector3& curPos);
    static void EnableTerrainLowerLimit(AFrameworkBase* framework, bool bEnable);
    static void SetTerrainLowerLimit(AFrameworkBase* framework, FFloat fLowerHeightLimit);

    // ---- The terrain plane. Shots end at it, so a level that lies below y = 0 has to lower it.

    static FVector3 GetTerrainPosition(AFrameworkBase* framework);
    static FVector3 GetTerrainUp(AFrameworkBase* framework);
    static void SetTerrainPosition(AFrameworkBase* framework, const FVector3& terrain, const FVector3& terraionUp);

    static bool IsTerrainBelow(
        AFrameworkBase* framework, const FVector3& position); // whether the position is below the plane
    static bool IsTerrainBelow(const FVector3& terrainPos, const FVector3& terrainUp, const FVector3& position);
    // `adjustPos` receives the position, lifted onto the plane if it is below it.
    static bool IsTerrainBelowProj(AFrameworkBase* framework, const FVector3& position, FVector3& adjustPos);

    // Projects a position onto the plane. The overloads that take a plane leave positions above it unchanged.
    static FVector3 ProjTerrain(AFrameworkBase* framework, const FVector3& curPos);
    static Vector3 ProjTerrain(const Vector3& terrainPos, const Vector3& terrainUp, const Vector3& curPos);
    static FVector3 ProjTerrain(const FVector3& terrainPos, const FVector3& terrainUp, const FVector3& curPos);

    // The signed height above the plane.
    static bool ProjTerrainHeight(AFrameworkBase* framework, const FVector3& position, FFloat& fHeight);
    static float ProjTerrainHeight(const Vector3& terrainPos, const Vector3& terrainUp, const Vector3& curPos);
    static FFloat ProjTerrainHeight(const FVector3& terrainPos, const FVector3& terrainUp, const FVector3& curPos);

protected:
    virtual void OnAwake() {}
    virtual void OnStartUp() {}
    virtual void OnClear() {}
    virtual void OnDitryClear() {}
    virtual void InnerUpdate(float /*fFrame*/) {}
    virtual void OnJobUpdate() {} // may run on a job thread

    std::unique_ptr<ATerrainLayers> m_Terrains;
};

}
