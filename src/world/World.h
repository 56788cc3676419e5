#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/base/Pool.h"
#include "framework/module/AModule.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/FrameworkListeners.h"
#include "world/AWorldNode.h"
#include "world/WorldKDTree.h"
#include "world/WorldPhysic.h"

namespace morvane {

// Owns, steps and finds everything that takes part in a battle.
//
//     AWorldNode* boss = world.CreateNode(EActorType::Monster, &row);      // made by the framework, or reused
//     for (AWorldNode* node : world.ComputeNeighbors(boss, 5)) ...
//
// Nodes that are destroyed are freed by the next update. Queries without a list of the caller answer one list that they
// all share: use it before the next query.
class World : public AModule, public IUpdate {
    TYPE(World, AModule)
public:
    using Nodes = std::vector<AWorldNode*>;
    using IdSet = OrderedSet<int>;

    ~World() override;
    void Awake() override {}
    void OnDestroy() override;
    void Update(float delta) override;

    // Frees all nodes, even during an update or a callback. The callbacks and the walls stay.
    void Clear();
    void ClearWorld(); // and what the terrain keeps of a battle

    // ---- Nodes

    // None without a row, if the framework has no such kind, and if it is not a T. `nodeID` is a wish; a number that is
    // taken, and 0, give the next free one. The callbacks hear all arguments.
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

    AWorldNode* GetRootNode() const { return m_pRoot; } // the first; each knows the next
    AWorldNode* InnerFindNode(int guid) const;
    template<class T> T* FindNode(int guid) const { return As<T>(InnerFindNode(guid)); }
    // Also find what is dead or destroyed, until it is freed.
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

    // Those that can be collected and are alive and active, in the order of creation. `typeFilter`: bits 1 << kind.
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
    int StatNodeCountByConfigID(int configID, uint32_t typeFilter) const; // those neither dead nor destroyed

    // Those within a range, which the world's search scale multiplies: with the node itself, and without it.
    void CalcNeighbors(const AWorldNode* pNode, FFloat range, Nodes& vNodes);
    const Nodes& ComputeNeighbors(const AWorldNode* pNode, FFloat range);
    // Others in a box around the node.
    void CalcAABB(const AWorldNode* pNode, const FVector3& min, const FVector3& max, Nodes& vNodes);
    const Nodes& CalcAABB(const AWorldNode* pNode, const FVector3& min, const FVector3& max) {
        return CalcAABB(pNode, min, max, CatchNodeList()), m_vNodeList;
    }
    // Others within twice the node's own radius and the offset.
    void ComputeCollisionByRadius(const AWorldNode* pNode, Nodes& vNodes, float rangeOffset);
    const Nodes& ComputeCollisionByRadius(const AWorldNode* pNode, float rangeOffset) {
        return ComputeCollisionByRadius(pNode, CatchNodeList(), rangeOffset), m_vNodeList;
    }
    // Those in view.
    void Culling(const FVector3& queryPosition, const FMatrix4x4& culling, Nodes& vNodes);
    const Nodes& Culling(const FVector3& queryPosition, const FMatrix4x4& culling) {
        return Culling(queryPosition, culling, CatchNodeList()), m_vNodeList;
    }

    // The same by other names.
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
    void CalcCollisionByRadius(const AWorldNode* pNode, Nodes& vNodes, float rangeOffset) {
        ComputeCollisionByRadius(pNode, vNodes, rangeOffset);
    }
    const Nodes& CalcCollisionByRadius(const AWorldNode* pNode, float rangeOffset) {
        return ComputeCollisionByRadius(pNode, rangeOffset);
    }
    void CullingMatrix(const FVector3& queryPosition, const FMatrix4x4& culling, Nodes& vNodes) {
        Culling(queryPosition, culling, vNodes);
    }
    const Nodes& CullingMatrix(const FVector3& queryPosition, const FMatrix4x4& culling) {
        return Culling(queryPosition, culling);
    }

    void SetWorldRadiusSearchPlottingScale(FFloat scale) { m_fWorldSearchRadiusPlottingScale = scale; }
    Nodes& CatchNodeList(); // the shared list, emptied

    // ---- Space

    // Where the battle takes place; the ground queries keep to it.
    void SetLimitRegion(const FVector3& vMin, const FVector3& vMax);
    const FVector3& GetMinLimitRegion() const { return m_vMinRegion; }
    const FVector3& GetMaxLimitRegion() const { return m_vMaxRegion; }
    void SetLimitZoom(const FVector3& vMin, const FVector3& vMax) { SetLimitRegion(vMin, vMax); }
    bool GetLimitZoom(FVector3& vMin, FVector3& vMax) const { return vMin = m_vMinRegion, vMax = m_vMaxRegion, true; }

    WorldPhysic& GetPhysic() { return m_WorldPhysic; }
    int64_t AddStaticObstacle(const FVector3& vPos, const std::vector<Vector3>& vPoints) {
        return m_WorldPhysic.AddStaticObstacle(vPos, vPoints);
    }
    void RemoveStaticObstacle(int64_t key) { m_WorldPhysic.RemoveStaticObstacle(key); }
    FVector3 ComputerNewVelocity(const AWorldNode* pNode, const FVector3& prefNormalVelocity, FFloat maxSpeed,
        FFloat timeHorizon, FFloat timeHorizonObs) {
        return m_WorldPhysic.ComputerNewVelocity(*pNode, prefNormalVelocity, maxSpeed, timeHorizon, timeHorizonObs);
    }

    // ---- Callbacks. The first that can make nodes does so from then on.

    void RegisterCallback(IWorldNodeCallback* callback);
    void UnRegisterCallback(IWorldNodeCallback* callback) { m_vCallbacks.Remove(callback); }
    void OnWorldNodeCallback(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable = {}) {
        m_vCallbacks.Call(&IWorldNodeCallback::OnWorldNodeStatus, pNode, status, userVariable);
    }

private:
    static constexpr uint32_t KindCount = static_cast<uint32_t>(EActorType::Count);
    static constexpr size_t MaxIdle = 64; // nodes of a kind in its pool

    AWorldNode* InnerCreateNode(EActorType nodeType, int nodeID, const IContextData* pData, bool bAsync,
        bool immediately, const UserData& userVariable);
    AWorldNode* Malloc(EActorType type);
    void AddNode(AWorldNode& node);
    void RemoveNode(AWorldNode& node);
    void RecyleFreed();
    Nodes::const_iterator PlaceOf(int guid) const;
    AWorldNode* NodeOf(int guid) const; // also if it is destroyed
    static bool CanCollect(const AWorldNode& node, uint32_t typeFilter, const IdSet* vIngores);

    template<class T, class Test> T* First(Test test) const {
        for (AWorldNode* node = m_pRoot; node; node = node->GetNext())
            if (T* found = As<T>(node); found && test(*found)) return found;
        return nullptr;
    }
    // The last of those that are equally near.
    template<class T, class Test, class Distance> T* Nearest(Test test, Distance distance) const {
        T* nearest = nullptr;
        float least = 0;
        for (AWorldNode* node = m_pRoot; node; node = node->GetNext()) {
            T* found = As<T>(node);
            if (!found || !test(*found)) continue;
            float squared = distance(*found);
            if (!nearest || squared <= least) nearest = found, least = squared;
        }
        return nearest;
    }

    AWorldNode *m_pRoot = nullptr, *m_pTail = nullptr; // in the order of creation
    Nodes m_vNodes;                                    // the same, by their numbers
    int m_nAutoGUID = 0;
    Nodes m_vDestroyList, m_vFreed; // freed nodes wait in the latter until the next update puts them into the pools
    Pool<AWorldNode> m_Pools[KindCount];
    Nodes m_vNodeList; // see CatchNodeList

    WorldKDTree m_WorldKDTree;
    WorldPhysic m_WorldPhysic;
    FFloat m_fWorldSearchRadiusPlottingScale = 1;
    FVector3 m_vMinRegion{FFloat::MinValue, FFloat::MinValue, FFloat::MinValue};
    FVector3 m_vMaxRegion{FFloat::MaxValue, FFloat::MaxValue, FFloat::MaxValue};

    Listeners<IWorldNodeCallback> m_vCallbacks;
    Ref<IWorldMallolCallback> m_pMallocCallback;
};

}
