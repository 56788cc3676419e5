#pragma once

#include "core/IContextData.h"
#include "core/UserData.h"
#include "core/WorldBoundBox.h"
#include "engine/base/Assign.h"
#include "engine/base/Event.h"
#include "framework/instance/AInstanceAble.h"
#include "world/EActorType.h"
#include "world/WorldTransform.h"

#include <vector>

namespace morvane {

class AFrameworkBase;
class AFrameworkModule;
class AIAgent;
class AServerSync;
class InstanceOperiaon;
class ShareFrameParams;
class StateParam;
class World;
struct SvrSyncData;
struct WorldTriggerParamter;
enum class EBuffEffectBit;
enum class ETerrainHeightType : int32_t;

enum class EWorldNodeFlag : uint16_t {
    Active = 1,   // takes part in the battle
    Destroy = 2,  // freed by the world's next update
    Visible = 4,  // shown
    Killed = 8,   // dead
    Logic = 16,   // can act and be acted upon
    AI = 32,      // controlled by its AI
    Spatial = 64, // found by spatial queries
    CollectAble = 128,
    Debug = 256,
    RVO = 512,           // avoids other nodes
    SvrSyncIn = 1024,    // moved by the server
    SvrSyncOut = 2048,   // reports its actions to the server
    PyhsicCtl = 4096,    // its instance is moved by a CharacterController
    ColliderAble = 8192, // its instance has a collider
    Default = Active | Visible | Spatial | CollectAble | Debug | RVO,
};

// The changes of a node that the world reports to its callbacks.
enum class EWorldNodeStatus { Create, Active, Visible, Hide, Killed, Revive, Destroy, Loaded };

// A change of a node's transform, recorded while BaseConfig::bProfilerDebug is on.
struct TransformDebug {
    int frameCount; // the framework's run time in milliseconds
    Vector3 position, rotate, scale;
};

struct IRenderLayerCallback {
    virtual void OnChangeRenderLayer(int layer, bool bApply) = 0;
};

// Base class of everything that takes part in a battle: actors, projectiles, scene elements. The World creates,
// updates, frees and reuses nodes, so hold one across frames only through a Ref.
//
//     Ref<AWorldNode> target = world.CreateNode(EActorType::Monster, &row);
//     target->SetPosition({3, 0, 5});
//     target->Freezed(true, 0.5f);         // half a second
//     target->SetDestroy();                // null from the world's next update on
//
// A node is displayed by a scene instance, which returns to its pool with the node or earlier. The instance arrives in
// a later frame or never; the node works without it. The node's creator requests it:
//
//     if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true)) {
//         request->OnSign = {node, &AWorldNode::OnSpawnSign};
//         request->OnCallback = {node, &AWorldNode::OnSpawnCallback};
//         node->SetInstanceOperiaon(request);
//     }
class AWorldNode : public IUserData, public IRenderLayerCallback, public IInstanceAbleCallback {
    TYPE(AWorldNode, IUserData)
public:
    // ---- Identity

    EActorType GetActorType() const { return m_NodeType; }
    virtual int GetInstanceID() const { return m_nInstanceID; } // unique in the world; 0 once freed
    virtual int64_t GetSvrGuid() const { return 0; }
    virtual uint32_t GetConfigID() const = 0;
    virtual int GetExternType() const { return -1; }
    virtual uint8_t GetClassify() const { return 255; }
    virtual uint8_t GetCollisionFilter() const { return 255; }
    virtual uint32_t GetElementFlags() const = 0;
    virtual void SetElementFlags(uint32_t flags) = 0;

    // The table row that the node was created from.
    virtual const IContextData* GetContextData() const { return m_pContextData; }
    void SetContextData(const IContextData* data);
    virtual const IContextData* GetDoDamageData() const { return nullptr; }

    uint8_t GetAttackGroup() const { return m_nAttackGroup; }
    void SetAttackGroup(uint8_t group) {
        if (Assign(m_nAttackGroup, group)) OnAttackGroupDirty();
    }
    virtual bool CanAttackGroup(uint8_t attackGroup) const { return attackGroup != m_nAttackGroup; }

    World* GetWorld() const { return m_pWorld; }
    AFrameworkModule* GetGameModule() const { return m_pGameModule.Get(); }
    ShareFrameParams* GetShareFrameParams() const;
    AWorldNode* GetNext() const { return m_pNext; } // in the order of creation
    AWorldNode* GetPrev() const { return m_pPrev; }

    // ---- Flags. Every change calls OnFlagDirty.

    // Whether any of the given bits is set.
    bool IsFlag(EWorldNodeFlag flag) const { return (m_nFlags & static_cast<uint16_t>(flag)) != 0; }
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
    void SetPhysicCtl(bool bSet);
    // Enables or disables a collider of type T on the node's current and future instances.
    template<class T> void SetColliderAble(bool bAble, bool isTrigger = false) {
        SetColliderAble(bAble, T::type, isTrigger);
    }

    virtual bool IsCanLogic() const; // active, with logic enabled, and neither killed nor destroyed

    // ---- Destruction. A destroyed node stays in the world's list until the next update frees it.

    void Destroy() override { SetDestroy(); }
    void SetDestroy();
    bool IsDestroy() const { return IsFlag(EWorldNodeFlag::Destroy) || m_nInstanceID == 0; }
    bool IsAlive() const { return !IsKilled() && !IsDestroy(); }
    void SetDelayDestroy(FFloat fTime) { m_fDestoryDelta = fTime; } // in node time, which stops while frozen
    float GetDelayDestroy() const { return m_fDestoryDelta.ToFloat(); }

    // ---- Freezing. Freezes without a duration are counted, and each needs its release. A freeze with a duration
    // replaces them all and ends by itself.

    void Freezed(bool bToggle, FFloat fDuration = 0);
    void ResetFreeze();
    void UpdateFreeze(FFloat fFrameTime); // counts a timed freeze down; the world calls it every frame
    bool IsFreezed() const { return m_nFreezeCounter > 0; }
    virtual FFloat GetTimeSpeed() const { return IsFreezed() ? 0 : 1; }

    // ---- Transform

    virtual FVector3 GetPosition() const { return m_Transform.GetPosition(); }
    virtual FVector3 GetLastPosition() const { return m_Transform.GetLastPosition(); }
    virtual FVector3 GetEulerAngle() const { return m_Transform.GetEulerAngle(); }
    const FVector3& GetDirection() const { return m_Transform.GetDirection(); }
    const FVector3& GetUp() const { return m_Transform.GetUp(); }
    const FVector3& GetRight() const { return m_Transform.GetRight(); }
    // Turns a Vector3 or FVector3 offset (x to the node's right, y up, z ahead) into world space.
    template<class V> FVector3 AlongAxes(const V& offset) const {
        return GetRight() * FFloat(offset.x) + GetUp() * FFloat(offset.y) + GetDirection() * FFloat(offset.z);
    }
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

    void UpdateTransform(); // applies changes to the instance and the bounds; the world calls it every frame

    const std::vector<TransformDebug>& GetDebug() const { return m_vTransformDebugs; }
    const WorldBoundBox& GetBounds() const { return m_BoundBox; } // moved by UpdateTransform
    virtual bool RayHit(const Ray& ray);
    virtual FFloat GetPhysicRadius() const { return m_Transform.GetScaleMag() * FFloat::half; }

    // ---- The ground below the node, set by derived classes

    virtual FVector3 GetTerrain() const { return m_vTerrain; }
    const FVector3& GetTerrainUp() const { return m_vTerrainUp; }
    void SetTerrain(const FVector3& terrain);
    void SetTerrain(const FVector3& terrain, const FVector3& up);
    virtual void SetTerrainType(ETerrainHeightType /*type*/, float /*heightY*/) {}

    bool IsTerrainBelow() const { return IsTerrainBelow(GetPosition(), 0); }
    bool IsTerrainBelow(const FVector3& curPos, float factor) const; // whether `curPos` is below the ground
    FVector3 LimitTerrain(const FVector3& position) const;           // returns the ground point if the node is below it
    FFloat DiffTerrainHeight() const;
    FVector3 ProjectileTerrain() const { return ProjectileTerrain(GetPosition()); }
    FVector3 ProjectileTerrain(const FVector3& vPosition) const;

    // ---- Movement, implemented by node types that can move

    virtual FVector3 GetSpeed() const { return {}; }
    virtual void SetSpeed(const FVector3& /*speed*/) {}
    virtual void SetSpeedXZ(const FVector3& /*vSpeed*/) {}
    virtual FFloat GetRunSpeed() const { return 15; }
    virtual FFloat GetFastRunSpeed() const { return 20; }
    virtual FFloat GetTurnTime() const { return 0.1f; }

    virtual bool IsRunAlongPath() const { return false; }
    virtual bool IsLocalRunAlongPath() const { return false; }
    virtual bool IsRunAlongPathPlaying() const { return IsRunAlongPath(); }
    // Both overloads return the duration of the run in seconds.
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

    // ---- The scene instance that displays the node

    AInstanceAble* GetObjectAble() const { return m_pObjectAble.Get(); }
    bool IsObjected() const { return static_cast<bool>(m_pObjectAble); }
    bool IsLoadComplete() const { return m_bLoadCompleted; } // the spawn request has finished, even if it failed
    void SetObjectAble(AInstanceAble* instanceAble);         // recycles the previous instance
    void SetInstanceOperiaon(InstanceOperiaon* pOp);         // cancels the previous request
    void OnSpawnSign(InstanceOperiaon& pOp) const;
    void OnSpawnCallback(const InstanceOperiaon& pOp); // pass an empty request if there is nothing to show
    // Returns an attachment point; derived classes support named slots. Null while the node has no instance.
    virtual Transform* FindBindSlot(std::string_view slot) const;

    // ---- Render layer; -1 means the instance's own layer. Registered callbacks follow every change.

    int GetRenderLayer() const { return m_nRenderlayer; }
    virtual void SetRenderLayer(int layer);
    // Overrides the layer for a while (`bApply`), or gives the node its own one back.
    void OnChangeRenderLayer(int layer, bool bApply) override;
    void RegisterChangeLayerCallback(IRenderLayerCallback* callback) { m_vRenderLayerChangeCallback.Add(callback); }
    void UnRegisterChangeLayerCallback(IRenderLayerCallback* callback) {
        m_vRenderLayerChangeCallback.Remove(callback);
    }
    void ResetLayerChangeCallback(); // resets the layer of the callbacks and unregisters them

    // ---- Battle features that only some node types have

    // The sync belongs to the game. The node detaches it (Destroy) when it is replaced, and when the node is freed.
    AServerSync* GetServerSync() const;
    void SetServerSync(AServerSync* serverSync);
    void OutSyncData(const SvrSyncData& syncData); // dropped without a sync

    virtual AIAgent* GetAI() const { return nullptr; }
    virtual StateParam* GetStateParam() const { return nullptr; }
    virtual bool HasBuffEffect(EBuffEffectBit /*buffEffect*/) const { return false; }
    virtual bool OnWorldTrigger(AWorldNode* /*pTrigger*/, const WorldTriggerParamter& /*parameter*/) { return true; }
    virtual void OnLogicCall(IUserData* /*takeData*/) {}

protected:
    // ---- Hooks for derived classes, in lifetime order

    virtual void Construction();         // resets a new or reused node to its defaults
    virtual void OnContextDataDirty() {} // first called before the node joins the world
    virtual void InnerCreated() {}
    virtual void InnerUpdate(FFloat /*fFrame*/) {} // the step is 0 while the node is frozen
    virtual void OnInnerSpawnObject() {}           // the instance was replaced or removed
    // The instance is leaving: drop every reference into it.
    virtual void OnInnerLoseObject(AInstanceAble& /*able*/) {}
    virtual void OnFreezed(bool freeze);
    virtual void OnDirtyPosition() {} // called at most once a frame, after a change
    virtual void OnDirtyEulerAngle() {}
    virtual void OnDirtyScale() {}
    virtual void OnFlagDirty(EWorldNodeFlag flag, bool IsUsed); // notifies the world's callbacks
    virtual void OnAttackGroupDirty() {}
    virtual void OnLeaveWorld() {} // it is about to be freed, and still has its id and its transform
    virtual void OnDestroy() = 0;  // called when the node is freed
    virtual void OnReleaseGC() {}  // called before the node is deleted because its pool is full

    void OnCreated();                   // called by the world; call it again to start over with another row
    void ClearFlags() { m_nFlags = 0; } // without OnFlagDirty
    AInstanceAble* DetachObjectAble();  // hands the instance to the caller instead of recycling it

private:
    // Queries read these of every node, so they are stored next to its type, in one cache line.
    AWorldNode* m_pNext = nullptr;
    uint16_t m_nFlags = static_cast<uint16_t>(EWorldNodeFlag::Default);
    uint8_t m_nAttackGroup = 0;
    EActorType m_NodeType = EActorType::Count;
    int m_nInstanceID = 0;

protected:
    WorldTransform m_Transform;
    WorldBoundBox m_BoundBox; // sized by derived classes
    Ref<AInstanceAble> m_pObjectAble;

private:
    friend class World;
    friend class WorldTriggers;

    void Update(FFloat fFrame);

    void RecordTransform();
    void MarkDirty();
    FVector3 TakeSweepStart();
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
    void SetColliderAble(bool bAble, const TypeInfo& type, bool isTrigger);
    static void ToggleController(AInstanceAble& able, bool isOn);
    void ToggleCollider(AInstanceAble& able, bool isOn) const;
    void Equip(AInstanceAble& able, bool isShown) const;
    AInstanceAble* DropObjectAble();
    void GiveBack();
    void FreeDestroy();
    void Report(EWorldNodeStatus status);

    int m_nRenderlayer = -1;
    int m_nOwnRenderlayer = -1; // the one beneath an override
    int m_nFreezeCounter = 0;
    FFloat m_fFreezeDuration; // remaining time of a timed freeze
    FFloat m_fDestoryDelta;   // time until the node destroys itself; 0: never
    FVector3 m_vTerrain, m_vTerrainUp = FVector3::up;
    bool m_bDirtyTerrainY = false; // the instance has not received the ground height yet
    bool m_bLoadCompleted = false;
    bool m_bTriggerCollider = false;
    const TypeInfo* m_pColliderType = nullptr; // used while the ColliderAble flag is set
    bool m_bCanSweep = false;
    FVector3 m_vSweepStart; // the position at the last trigger check
    Ref<AServerSync> m_pServerSync;
    Ref<InstanceOperiaon> m_pInstanceOperiaon;
    const IContextData* m_pContextData = nullptr;
    World* m_pWorld = nullptr; // null once the node is freed
    // Both are kept after the node is freed, as its own code may still be running.
    Ref<AFrameworkBase> m_pGame;
    Ref<AFrameworkModule> m_pGameModule; // the same, if it is one
    AWorldNode* m_pPrev = nullptr;
    Listeners<IRenderLayerCallback> m_vRenderLayerChangeCallback;
    std::vector<TransformDebug> m_vTransformDebugs;
};

}
