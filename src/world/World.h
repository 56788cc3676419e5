#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/base/Pool.h"
#include "framework/module/AModule.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/FrameworkListeners.h"
#include "world/AWorldNode.h"
#include "world/WorldKDTree.h"
#include "world/WorldPhysic.h"
#include "world/WorldTriggers.h"

namespace morvane {

// Owns, updates and finds all nodes of a battle.
//
//     AWorldNode* boss = world.CreateNode(EActorType::Monster, &row);      // made by the framework, or reused
//     for (AWorldNode* node : world.ComputeNeighbors(boss, 5)) ...
//
// Destroyed nodes are freed by the next update. Queries that take no output list return one shared list, which the next
// such query overwrites.
class World : public AModule, public IUpdate {
    TYPE(World, AModule)
public:
    using Nodes = std::vector<AWorldNode*>;
    using IdSet = OrderedSet<int>;

    ~World() override;
    void Awake() override {}
    void OnDestroy() override;
    void Update(float delta) override;

    // Frees all nodes; safe to call during an update or a callback. Callbacks and static obstacles are kept.
    void Clear();
    void ClearWorld(); // stops the projectiles and resets the terrain's per-battle state, then Clear

    // ---- Nodes

    // Returns null if `pData` is null, if the framework cannot create this node type, if a hook of the new node throws,
    // or if the node is not a T. A `nodeID` that is 0 or taken is replaced by the next free one. The other arguments
    // are passed on to the callbacks.
    template<class T = AWorldNode>
    T* CreateNode(EActorType nodeType, const IContextData* pData, int nodeID = 0, const UserData& userVariable = {},
        bool immediately = false) {
        return As<T>(InnerCreateNode(nodeType, nodeID, pData, true, immediately, userVariable));
    }
    template<class T = AWorldNode>
    T* SyncCreateNode(EActorType nodeType, const IContextData* pData, int nodeID = 0, const UserData& userVariable = {},
        bool immediately = false) {
        return As<T>(InnerCreateNode(nodeType, nodeID, pData, false, immediately, userVariable));
    }

    AWorldNode* InnerCreateNode(EActorType nodeType, int nodeID, const IContextData* pData, bool bAsync,
        bool immediately, const UserData& userVariable);

    AWorldNode* GetRootNode() const { return m_pRoot; } // the head of the node list
    AWorldNode* InnerFindNode(int guid) const;
    template<class T> T* FindNode(int guid) const { return As<T>(InnerFindNode(guid)); }
    // The following searches also find killed and destroyed nodes until they are freed.
    template<class T> T* FindNodeByConfig(EActorType type, uint32_t config) const {
        if (config == 0) return nullptr;
        return First<T>([&](T& node) { return node.GetActorType() == type && node.GetConfigID() == config; });
    }
    template<class T> T* FindNodeBySvrID(int64_t roleGuid) const {
        return roleGuid == 0 ? nullptr : First<T>([&](T& node) { return node.GetSvrGuid() == roleGuid; });
    }
    template<class T>
    T* FindNearlyNodeByConfig(const Vector3& lookPos, EActorType type, uint32_t config,
        const OrderedSet<IUserData*>* vIngores = nullptr) const {
        if (config == 0) return nullptr;
        return Nearest<T>(
            [&](T& node) {
                return node.GetActorType() == type && node.GetConfigID() == config &&
                    !(vIngores && vIngores->Has(&node));
            },
            [&](T& node) { return (node.GetPosition() - lookPos).sqrMagnitude().ToFloat(); });
    }
    template<class T> T* RayHitActors(const Ray& ray) const {
        return Nearest<T>([&](T& node) { return node.RayHit(ray); },
            [&](T& node) { return SquaredLength(static_cast<Vector3>(node.GetPosition()) - ray.origin); });
    }

    // ---- Lists of nodes

    // Collects the collectable nodes that are alive and active, in creation order. `typeFilter` is a bit set of
    // the wanted node types.
    void CollectNodes(Nodes& vNodes, uint32_t typeFilter, const IdSet* vIngores = nullptr) const {
        CollectNodes<AWorldNode>(vNodes, typeFilter, vIngores);
    }
    template<class T> void CollectNodes(Nodes& vNodes, uint32_t typeFilter, const IdSet* vIngores = nullptr) const {
        for (AWorldNode* node = m_pRoot; node; node = node->GetNext())
            if (node->Is<T>() && CanCollect(*node, typeFilter, vIngores)) vNodes.push_back(node);
    }
    template<class T> const Nodes& CollectNodes(uint32_t typeFilter, const IdSet* vIngores = nullptr) {
        CollectNodes<T>(CatchNodeList(), typeFilter, vIngores);
        return m_vNodeList;
    }
    int StatNodeCountByConfigID(int configID, uint32_t typeFilter) const; // skips killed and destroyed nodes

    // Finds the nodes within `range` times the world's search scale. CalcNeighbors includes `pNode` itself;
    // ComputeNeighbors(pNode, range) does not.
    void CalcNeighbors(const AWorldNode* pNode, FFloat range, Nodes& vNodes);
    const Nodes& ComputeNeighbors(const AWorldNode* pNode, FFloat range);
    void CalcTargets(const AWorldNode* pNode, FFloat range, Nodes& vNodes); // CalcNeighbors without the projectiles
    // Finds the other nodes in a box whose corners are relative to `pNode`.
    void CalcAABB(const AWorldNode* pNode, const FVector3& min, const FVector3& max, Nodes& vNodes);
    const Nodes& CalcAABB(const AWorldNode* pNode, const FVector3& min, const FVector3& max) {
        CalcAABB(pNode, min, max, CatchNodeList());
        return m_vNodeList;
    }
    // Finds the other nodes within 2 * (the node's radius + `rangeOffset`). `b3D` is not used.
    void ComputeCollisionByRadius(const AWorldNode* pNode, Nodes& vNodes, float rangeOffset, bool b3D = false);
    const Nodes& ComputeCollisionByRadius(const AWorldNode* pNode, float rangeOffset, bool /*b3D*/ = false) {
        ComputeCollisionByRadius(pNode, CatchNodeList(), rangeOffset);
        return m_vNodeList;
    }
    // Finds the nodes whose bounds are inside the view of the `culling` matrix.
    void Culling(const FVector3& queryPosition, const FMatrix4x4& culling, Nodes& vNodes);
    const Nodes& Culling(const FVector3& queryPosition, const FMatrix4x4& culling) {
        Culling(queryPosition, culling, CatchNodeList());
        return m_vNodeList;
    }

    // Aliases of the queries above.
    void Collects(Nodes& vNodes, uint32_t typeFilter, const IdSet* vIngores = nullptr) const {
        CollectNodes(vNodes, typeFilter, vIngores);
    }
    template<class T> void Collects(Nodes& vNodes, uint32_t typeFilter, const IdSet* vIngores = nullptr) const {
        CollectNodes<T>(vNodes, typeFilter, vIngores);
    }
    int StatNodeByConfigID(int configID, uint32_t typeFilter) const {
        return StatNodeCountByConfigID(configID, typeFilter);
    }
    void ComputeNeighbors(const AWorldNode* pNode, FFloat range, Nodes& vNodes) { CalcNeighbors(pNode, range, vNodes); }
    void CalcAABBBound(const AWorldNode* pNode, const FVector3& min, const FVector3& max, Nodes& vNodes) {
        CalcAABB(pNode, min, max, vNodes);
    }
    const Nodes& CalcAABBBound(const AWorldNode* pNode, const FVector3& min, const FVector3& max) {
        return CalcAABB(pNode, min, max);
    }
    void CalcCollisionByRadius(const AWorldNode* pNode, Nodes& vNodes, float rangeOffset, bool /*b3D*/ = false) {
        ComputeCollisionByRadius(pNode, vNodes, rangeOffset);
    }
    const Nodes& CalcCollisionByRadius(const AWorldNode* pNode, float rangeOffset, bool /*b3D*/ = false) {
        return ComputeCollisionByRadius(pNode, rangeOffset);
    }
    void CullingMatrix(const FVector3& queryPosition, const FMatrix4x4& culling, Nodes& vNodes) {
        Culling(queryPosition, culling, vNodes);
    }
    const Nodes& CullingMatrix(const FVector3& queryPosition, const FMatrix4x4& culling) {
        return Culling(queryPosition, culling);
    }

    void SetWorldRadiusSearchPlottingScale(FFloat scale) { m_fWorldSearchRadiusPlottingScale = scale; }
    Nodes& CatchNodeList(); // empties the shared result list and returns it
    void ClearCatch() { m_vNodeList.clear(); }

    // ---- Space

    // The bounds of the battle area. Terrain queries clamp positions to them, and smaller ones take the nodes along.
    void SetLimitRegion(const FVector3& vMin, const FVector3& vMax);
    const FVector3& GetMinLimitRegion() const { return m_vMinRegion; }
    const FVector3& GetMaxLimitRegion() const { return m_vMaxRegion; }
    void SetLimitZoom(const FVector3& vMin, const FVector3& vMax) { SetLimitRegion(vMin, vMax); }
    bool GetLimitZoom(FVector3& vMin, FVector3& vMax) const {
        vMin = m_vMinRegion;
        vMax = m_vMaxRegion;
        return true;
    }

    WorldPhysic& GetPhysic() { return m_WorldPhysic; }
    int64_t AddStaticObstacle(const FVector3& vPos, const std::vector<Vector3>& vPoints) {
        return m_WorldPhysic.AddStaticObstacle(vPos, vPoints);
    }
    void RemoveStaticObstacle(int64_t key) { m_WorldPhysic.RemoveStaticObstacle(key); }
    FVector3 ComputerNewVelocity(const AWorldNode* pNode, const FVector3& prefNormalVelocity, FFloat maxSpeed,
        FFloat timeHorizon, FFloat timeHorizonObs) {
        return m_WorldPhysic.ComputerNewVelocity(*pNode, prefNormalVelocity, maxSpeed, timeHorizon, timeHorizonObs);
    }

    // ---- Triggers

    WorldTriggers& GetWorldTriggers() { return m_WorldTriggers; }
    int AddTrigger(AWorldNode* pOwner, const WorldTriggerParamter& parameter) {
        return m_WorldTriggers.AddTrigger(pOwner, parameter);
    }
    void RemoveTrigger(int id) { m_WorldTriggers.RemoveTrigger(id); }
    void RemoveTrigger(AWorldNode* pOwner) { m_WorldTriggers.RemoveTrigger(pOwner); }

    // ---- Callbacks. The first registered IWorldMallolCallback becomes the node factory.

    void RegisterCallback(IWorldNodeCallback* callback);
    void UnRegisterCallback(IWorldNodeCallback* callback) { m_vCallbacks.Remove(callback); }
    void OnWorldNodeCallback(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable = {}) {
        m_vCallbacks.Call(&IWorldNodeCallback::OnWorldNodeStatus, pNode, status, userVariable);
    }

private:
    static constexpr uint32_t KindCount = static_cast<uint32_t>(EActorType::Count);
    static constexpr size_t MaxIdle = 64; // pooled nodes per type

    AWorldNode* Malloc(EActorType type);
    void AddNode(AWorldNode& node);
    void RemoveNode(AWorldNode& node);
    void RecyleFreed();
    Nodes::const_iterator PlaceOf(int guid) const;
    AWorldNode* NodeOf(int guid) const; // also finds destroyed nodes
    static bool CanCollect(const AWorldNode& node, uint32_t typeFilter, const IdSet* vIngores);

    template<class T, class Test> T* First(Test test) const {
        for (AWorldNode* node = m_pRoot; node; node = node->GetNext())
            if (T* found = As<T>(node); found && test(*found)) return found;
        return nullptr;
    }
    // Of several equally near nodes, returns the last.
    template<class T, class Test, class Distance> T* Nearest(Test test, Distance distance) const {
        T* nearest = nullptr;
        float least = 0;
        for (AWorldNode* node = m_pRoot; node; node = node->GetNext()) {
            T* found = As<T>(node);
            if (!found || !test(*found)) continue;

            float squared = distance(*found);
            if (!nearest || squared <= least) {
                nearest = found;
                least = squared;
            }
        }
        return nearest;
    }

    AWorldNode *m_pRoot = nullptr, *m_pTail = nullptr; // in the order of creation
    Nodes m_vNodes;                                    // all nodes, sorted by id
    int m_nAutoGUID = 0;
    Nodes m_vDestroyList, m_vFreed; // m_vFreed: freed nodes that the next update returns to the pools
    Pool<AWorldNode> m_Pools[KindCount];
    Nodes m_vNodeList; // see CatchNodeList

    WorldKDTree m_WorldKDTree;
    WorldPhysic m_WorldPhysic;
    WorldTriggers m_WorldTriggers{this};
    FFloat m_fWorldSearchRadiusPlottingScale = 1;
    FVector3 m_vMinRegion{FFloat::MinValue, FFloat::MinValue, FFloat::MinValue};
    FVector3 m_vMaxRegion{FFloat::MaxValue, FFloat::MaxValue, FFloat::MaxValue};

    Listeners<IWorldNodeCallback> m_vCallbacks;
    Ref<IWorldMallolCallback> m_pMallocCallback;
};

}
