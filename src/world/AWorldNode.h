#pragma once

#include "core/IContextData.h"
#include "core/UserData.h"
#include "core/WorldBoundBox.h"
#include "engine/base/Event.h"
#include "world/EActorType.h"
#include "world/WorldTransform.h"

#include <vector>

namespace engine {
class Transform;
}

namespace morvane {

class AFrameworkModule;
class AIAgent;
class AInstanceAble;
class InstanceOperiaon;
class ShareFrameParams;
class StateParam;
class World;
struct WorldTriggerParamter;
enum class EBuffEffectBit;
enum class ETerrainHeightType : int32_t;

enum class EWorldNodeFlag : uint16_t {
    Active = 1,   // takes part
    Destroy = 2,  // freed by the world's next update
    Visible = 4,  // shown
    Killed = 8,   // dead
    Logic = 16,   // acts, and can be acted upon
    AI = 32,      // thinks for itself
    Spatial = 64, // found by where it stands
    CollectAble = 128,
    Debug = 256,
    RVO = 512,         // keeps clear of others
    SvrSyncIn = 1024,  // moves as the server says
    SvrSyncOut = 2048, // tells the server what it does
    PyhsicCtl = 4096,  // moved by a character controller
    ColliderAble = 8192,
    Default = Active | Visible | Spatial | CollectAble | Debug | RVO,
};

// What the world tells its callbacks about a node.
enum class EWorldNodeStatus { Create, Active, Visible, Hide, Killed, Revive, Destroy, Loaded };

// A change of a node's transform, noted while BaseConfig::bProfilerDebug is on.
struct TransformDebug {
    int frameCount; // the framework's run time in milliseconds
    Vector3 position, rotate, scale;
};

struct IRenderLayerCallback {
    virtual void OnChangeRenderLayer(int layer, bool bApply) = 0;
};

// Base of everything that takes part in a battle: actors, projectiles, elements of the scene. The World makes, updates
// and frees nodes, and reuses them: whoever keeps one beyond the present frame keeps a Ref.
//
//     Ref<AWorldNode> target = world.CreateNode(EActorType::Monster, &row);
//     target->SetPosition({3, 0, 5});
//     target->Freezed(true, 0.5f);         // half a second
//     target->SetDestroy();                // null from the world's next update on
class AWorldNode : public IUserData, public IRenderLayerCallback {
    TYPE(AWorldNode, IUserData)
public:
    // ---- What it is

    EActorType GetActorType() const { return m_NodeType; }
    virtual int GetInstanceID() const { return m_nInstanceID; } // its number in the world; 0 once it is freed
    virtual int64_t GetSvrGuid() const { return 0; }
    virtual uint32_t GetConfigID() const = 0;
    virtual int GetExternType() const { return -1; }
    virtual uint8_t GetClassify() const { return 255; }
    virtual uint8_t GetCollisionFilter() const { return 255; }
    virtual uint32_t GetElementFlags() const = 0;
    virtual void SetElementFlags(uint32_t flags) = 0;

    // The row of the game's tables that it was made from.
    virtual const IContextData* GetContextData() const { return m_pContextData; }
    void SetContextData(const IContextData* data);
    virtual const IContextData* GetDoDamageData() const { return nullptr; }

    uint8_t GetAttackGroup() const { return m_nAttackGroup; }
    void SetAttackGroup(uint8_t group) { m_nAttackGroup = group; }
    virtual bool CanAttackGroup(uint8_t attackGroup) const { return attackGroup != m_nAttackGroup; }

    World* GetWorld() const { return m_pWorld; }
    AFrameworkModule* GetGameModule() const;
    ShareFrameParams* GetShareFrameParams() const;
    AWorldNode* GetNext() const { return m_pNext; } // in the order of creation
    AWorldNode* GetPrev() const { return m_pPrev; }

    // ---- Flags. A change is told to OnFlagDirty.

    bool IsFlag(EWorldNodeFlag flag) const { return (m_nFlags & static_cast<uint16_t>(flag)) != 0; } // any of several
    void SetFlag(EWorldNodeFlag flag, bool bSet);

    bool IsActived() const { return IsFlag(EWorldNodeFlag::Active); }
    bool IsVisible() const { return IsFlag(EWorldNodeFlag::Visible); }
    bool IsKilled() const { return IsFlag(EWorldNodeFlag::Killed); }
    bool IsLogicEnable() const { return IsFlag(EWorldNodeFlag::Logic); }
    bool IsEnableAI() const { return IsFlag(EWorldNodeFlag::AI); }
    bool IsSpatial() const { return IsFlag(EWorldNodeFlag::Spatial); }
    bool IsCollectAble() const { return IsFlag(EWorldNodeFlag::CollectAble); }
    bool IsDebug() const { return IsFlag(EWorldNodeFlag::Debug); }
    bool IsEnableRVO() const { return IsFlag(EWorldNodeFlag::RVO); }
    bool IsSvrSyncIn() const { return IsFlag(EWorldNodeFlag::SvrSyncIn); }
    bool IsSvrSyncOut() const { return IsFlag(EWorldNodeFlag::SvrSyncOut); }
    bool IsPhysicCtl() const { return IsFlag(EWorldNodeFlag::PyhsicCtl); }
    bool IsColliderAble() const { return IsFlag(EWorldNodeFlag::ColliderAble); }

    void SetActived(bool bSet) { SetFlag(EWorldNodeFlag::Active, bSet); }
    void SetVisible(bool bSet) { SetFlag(EWorldNodeFlag::Visible, bSet); }
    void SetKilled(bool bSet) { SetFlag(EWorldNodeFlag::Killed, bSet); }
    void EnableLogic(bool bSet) { SetFlag(EWorldNodeFlag::Logic, bSet); }
    void EnableAI(bool bSet) { SetFlag(EWorldNodeFlag::AI, bSet); }
    void SetSpatial(bool bSet) { SetFlag(EWorldNodeFlag::Spatial, bSet); }
    void SetCollectAble(bool bSet) { SetFlag(EWorldNodeFlag::CollectAble, bSet); }
    void SetDebug(bool bSet) { SetFlag(EWorldNodeFlag::Debug, bSet); }
    void EnableRVO(bool bSet) { SetFlag(EWorldNodeFlag::RVO, bSet); }
    void EnableSvrSyncIn(bool bSet) { SetFlag(EWorldNodeFlag::SvrSyncIn, bSet); }
    void EnableSvrSyncOut(bool bSet) { SetFlag(EWorldNodeFlag::SvrSyncOut, bSet); }

    virtual bool IsCanLogic() const; // takes part, acts, and is neither dead nor about to go

    // ---- Its end: it stays in the world's list until the next update frees it

    void Destroy() override { SetDestroy(); }
    void SetDestroy();
    bool IsDestroy() const { return IsFlag(EWorldNodeFlag::Destroy) || m_nInstanceID == 0; }
    void SetDelayDestroy(FFloat fTime) { m_fDestoryDelta = fTime; } // of its own time, which stands still when frozen
    float GetDelayDestroy() const { return m_fDestoryDelta.ToFloat(); }

    // ---- Freezing. Each call without a duration needs its release; one with a duration replaces them all and ends by
    // itself.

    void Freezed(bool bToggle, FFloat fDuration = 0);
    void ResetFreeze();
    bool IsFreezed() const { return m_nFreezeCounter > 0; }
    virtual FFloat GetTimeSpeed() const { return IsFreezed() ? 0 : 1; }

    // ---- Where it stands

    virtual FVector3 GetPosition() const { return m_Transform.GetPosition(); }
    virtual FVector3 GetLastPosition() const { return m_Transform.GetLastPosition(); }
    virtual FVector3 GetEulerAngle() const { return m_Transform.GetEulerAngle(); }
    const FVector3& GetDirection() const { return m_Transform.GetDirection(); }
    const FVector3& GetUp() const { return m_Transform.GetUp(); }
    const FVector3& GetRight() const { return m_Transform.GetRight(); }
    const FVector3& GetScale() const { return m_Transform.GetScale(); }
    const FMatrix4x4& GetMatrix() { return m_Transform.GetMatrix(); }

    virtual void SetPosition(const FVector3& vPos) { m_Transform.SetPosition(vPos); }
    virtual void SetFinalPosition(const FVector3& vPos) { SetPosition(vPos); }
    virtual void SetEulerAngle(const FVector3& vEulerAngle) { m_Transform.SetEulerAngle(vEulerAngle); }
    virtual void SetDirection(const FVector3& vDir); // ignored if shorter than 0.1
    virtual void SetUp(const FVector3& up) { m_Transform.SetUp(up); }
    void SetScale(const FVector3& vScale) { m_Transform.SetScale(vScale); }
    virtual void SetTransfrom(const FVector3& vPosition, const FVector3& vEulerAngle, const FVector3& vScale) {
        m_Transform.SetTransform(vPosition, vEulerAngle, vScale);
    }

    const std::vector<TransformDebug>& GetDebug() const { return m_vTransformDebugs; }
    const WorldBoundBox& GetBounds() const { return m_BoundBox; } // placed by UpdateTransform
    virtual bool RayHit(const Ray& ray);
    virtual FFloat GetPhysicRadius() const { return m_Transform.GetScaleMag() * FFloat::half; }

    // ---- What shows it in the scene: follows it once a frame, and goes back to its pool with it
    //
    //     InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Heroes/Knight.prefab", true);
    //     request->OnSign = {node, &AWorldNode::OnSpawnSign};
    //     request->OnCallback = {node, &AWorldNode::OnSpawnCallback};
    //     node->SetInstanceOperiaon(request);

    void SetInstanceOperiaon(InstanceOperiaon* request); // gives up the one before
    void OnSpawnSign(InstanceOperiaon& request);         // nothing is made for the dead
    void OnSpawnCallback(InstanceOperiaon& request);
    bool IsLoadComplete() const { return m_bLoadCompleted; } // the request was served, even if nothing came
    // The one before goes back to its pool. The same again is placed anew.
    void SetObjectAble(AInstanceAble* instanceAble);
    AInstanceAble* GetObjectAble() const { return m_pObjectAble.Get(); }
    bool IsObjected() const { return static_cast<bool>(m_pObjectAble); }
    virtual Transform* FindBindSlot(std::string_view slot) const; // the root; derived kinds know places by name

    // The solid body of what shows it: a character's, or another shape.
    void SetPhysicCtl(bool bSet);
    template<class T> void SetColliderAble(bool bAble, bool isTrigger) {
        SetBody(EWorldNodeFlag::ColliderAble, T::type, bAble, isTrigger);
    }

    // ---- The ground below it, as the derived classes find it

    virtual FVector3 GetTerrain() const { return m_vTerrain; }
    const FVector3& GetTerrainUp() const { return m_vTerrainUp; }
    void SetTerrain(const FVector3& terrain);
    void SetTerrain(const FVector3& terrain, const FVector3& up);
    virtual void SetTerrainType(ETerrainHeightType /*type*/, float /*heightY*/) {}

    bool IsTerrainBelow() const { return IsTerrainBelow(GetPosition(), 0); }
    bool IsTerrainBelow(const FVector3& curPos, float factor) const; // whether `curPos` is below the ground
    FVector3 LimitTerrain(const FVector3& position) const;           // the ground itself while the node is below it
    FFloat DiffTerrainHeight() const;
    FVector3 ProjectileTerrain() const { return ProjectileTerrain(GetPosition()); }
    FVector3 ProjectileTerrain(const FVector3& vPosition) const;

    // ---- Moving, for the kinds that can

    virtual FVector3 GetSpeed() const { return {}; }
    virtual void SetSpeed(const FVector3& /*speed*/) {}
    virtual void SetSpeedXZ(const FVector3& /*vSpeed*/) {}
    virtual FFloat GetRunSpeed() const { return 15; }
    virtual FFloat GetFastRunSpeed() const { return 20; }
    virtual FFloat GetTurnTime() const { return 0.1f; }

    virtual bool IsRunAlongPath() const { return false; }
    virtual bool IsLocalRunAlongPath() const { return false; }
    virtual bool IsRunAlongPathPlaying() const { return IsRunAlongPath(); }
    // These answer how long the run takes.
    virtual FFloat RunAlongPathPoint(const std::vector<FVector3>& /*vPoints*/, FFloat /*fSpeed*/,
        bool /*bEnsureSucceed*/, bool /*bUpdateDirection*/, bool /*bLocalRun*/) {
        return 0;
    }
    virtual FFloat RunAlongPathPoint(const FVector3& /*srcPos*/, const FVector3& /*toPos*/, FFloat /*fSpeed*/,
        bool /*bEnsureSucceed*/, bool /*bUpdateDirection*/, bool /*bLocalRun*/) {
        return 0;
    }
    virtual void AppendRunAlongPathByTimeStep(const FVector3& /*point*/, FFloat /*fTime*/, int /*nInsertIndex*/) {}
    virtual void StopRunAlongPathPoint() {}
    virtual void PauseRunAlongPathPoint() {}
    virtual void ResumeRunAlongPathPoint() {}

    // ---- Its layer in the picture; -1: the presented object's own. Followers get the same.

    int GetRenderLayer() const { return m_nRenderlayer; }
    virtual void SetRenderLayer(int layer);
    void OnChangeRenderLayer(int layer, bool bApply) override { SetRenderLayer(bApply ? layer : -1); }
    void RegisterChangeLayerCallback(IRenderLayerCallback* callback) { m_vRenderLayerChangeCallback.Add(callback); }
    void UnRegisterChangeLayerCallback(IRenderLayerCallback* callback) {
        m_vRenderLayerChangeCallback.Remove(callback);
    }
    void ResetLayerChangeCallback(); // sends the followers away

    // ---- Parts of the battle that some kinds have

    virtual AIAgent* GetAI() const { return nullptr; }
    virtual StateParam* GetStateParam() const { return nullptr; }
    virtual bool HasBuffEffect(EBuffEffectBit /*buffEffect*/) const { return false; }
    virtual bool OnWorldTrigger(AWorldNode* /*pTrigger*/, const WorldTriggerParamter& /*parameter*/) { return true; }
    virtual void OnLogicCall(IUserData* /*takeData*/) {}

protected:
    // ---- Hooks for the derived kinds, in the order of a node's life

    virtual void Construction();         // taken out of the pool or made: back to the defaults
    virtual void OnContextDataDirty() {} // the first time before it is in the world
    virtual void InnerCreated() {}
    virtual void OnInnerSpawnObject() {}           // something shows it, or no longer
    virtual void InnerUpdate(FFloat /*fFrame*/) {} // of its own time: 0 while it is frozen
    virtual void OnFreezed(bool /*freeze*/) {}
    virtual void OnDirtyPosition() {} // once a frame, after changes
    virtual void OnDirtyEulerAngle() {}
    virtual void OnDirtyScale() {}
    virtual void OnFlagDirty(EWorldNodeFlag flag, bool IsUsed); // tells the world's callbacks
    virtual void OnDestroy() = 0;                               // freed
    virtual void OnReleaseGC() {}                               // the pool is full: about to be deleted

    WorldTransform m_Transform;
    WorldBoundBox m_BoundBox; // its size is set by the derived kinds

private:
    friend class World;

    void OnCreated();
    void Update(FFloat fFrame);
    void UpdateFreeze(FFloat fFrameTime);
    void UpdateTransform();
    void MarkDirty(); // all that what shows it has to be told
    void RecordTransform();
    void SetBody(EWorldNodeFlag flag, const TypeInfo& collider, bool bSet, bool isTrigger);
    void FreeDestroy();
    void Report(EWorldNodeStatus status);

    uint16_t m_nFlags = static_cast<uint16_t>(EWorldNodeFlag::Default);
    uint8_t m_nAttackGroup = 0;
    EActorType m_NodeType = EActorType::Count;
    int m_nInstanceID = 0;
    int m_nRenderlayer = -1;
    int m_nFreezeCounter = 0;
    FFloat m_fFreezeDuration; // what is left of a timed freeze
    FFloat m_fDestoryDelta;   // until it destroys itself; 0: it does not
    FVector3 m_vTerrain, m_vTerrainUp = FVector3::up;
    bool m_bDirtyTerrainY = false; // its shadow lies at another height
    bool m_bLoadCompleted = false;
    Ref<InstanceOperiaon> m_pInstanceOperiaon;
    Ref<AInstanceAble> m_pObjectAble;
    const IContextData* m_pContextData = nullptr;
    World* m_pWorld = nullptr; // none while it waits in the pool
    AWorldNode *m_pNext = nullptr, *m_pPrev = nullptr;
    Listeners<IRenderLayerCallback> m_vRenderLayerChangeCallback;
    std::vector<TransformDebug> m_vTransformDebugs;
};

}
