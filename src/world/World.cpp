/*
 * Creates, updates, finds and frees the nodes of a battle. Each listed node sits in two structures
 * that AddNode and RemoveNode keep in step: a linked list in creation order, which updating and
 * collecting walk, and a vector sorted by id for lookups. Update rebuilds the search tree, removes
 * the nodes flagged for destruction and then runs the rest, so spatial queries know the nodes as
 * of the last update. Removed nodes wait in m_vFreed until RecyleFreed pools or deletes them,
 * which keeps pointers held by running code valid.
 */
#include "world/World.h"

#include "battle/rules/level/ADropItemManager.h"
#include "core/Logger.h"
#include "core/Variables.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/terrain/ATerrainManager.h"

#include <algorithm>

namespace morvane {

REGISTER(World)

World::~World() {
    Clear();
    RecyleFreed();
}

void World::OnDestroy() {
    Clear();
    m_vCallbacks.Clear();
}

void World::Update(float) {
    int count = 0;
    m_WorldKDTree.Clear();
    for (AWorldNode* node = m_pRoot; node; node = node->GetNext()) {
        // Removal waits until this walk is over, because RemoveNode clears the node's link to its
        // successor.
        if (node->IsFlag(EWorldNodeFlag::Destroy)) m_vDestroyList.push_back(node);
        else if (node->IsSpatial()) m_WorldKDTree.Set(node, count++);
    }
    m_WorldKDTree.Rebuild();

    // Goes by index and rereads the size, so the loop also ends if a node being freed clears the
    // world, which empties this list.
    for (size_t i = 0; i < m_vDestroyList.size(); ++i) RemoveNode(*m_vDestroyList[i]);
    m_vDestroyList.clear();
    RecyleFreed();

    // Nodes created during the loop are updated too, but for a few generations only: a summon that summons its own kind
    // would never let it end. A node that clears the world has no successor, which ends the loop.
    constexpr int MaxGenerations = 16;
    const FFloat step = AFrameworkBase::GetFixedFrame(GetFramework(), true);
    AWorldNode* node = m_pRoot;
    size_t updated = 0;
    // With 3 nodes of which one creates 2, the first generation ends at 3 and the second at 5.
    // Nodes left over after the last generation wait for the next update.
    for (int generation = 0; node && generation < MaxGenerations; ++generation) {
        for (const size_t end = m_vNodes.size(); node && updated < end; ++updated) {
            log::Guard(node->Type().name, [&] { node->Update(step); });
            if (step > 0) m_WorldTriggers.TriggerCheck(node);
            node = node->GetNext();
        }
    }
    m_WorldTriggers.Update();
    m_vNodeList.clear();
}

void World::Clear() {
    m_WorldKDTree.Clear();
    m_WorldTriggers.Clear();
    // These nodes are also in the linked list; if they stayed here, an Update in progress would
    // remove them a second time.
    m_vDestroyList.clear();
    while (m_pRoot) RemoveNode(*m_pRoot);

    m_nAutoGUID = 0;
    m_fWorldSearchRadiusPlottingScale = 1;
    SetLimitRegion({-100000, -100000, -100000}, {100000, 100000, 100000});
}

void World::ClearWorld() {
    const auto* framework = As<AFramework>(GetFramework());
    if (ProjectileManager* projectiles = framework ? framework->GetProjectileManager() : nullptr)
        projectiles->StopAllProjectiles();
    if (ADropItemManager* drops = framework ? framework->dropManager() : nullptr) drops->ClearData();

    ATerrainManager::DirtyClear(GetFramework());
    Clear();
}

// ---- Nodes

// A record of this size is allocated, so the creations that carry nothing, such as those of projectiles, share theirs.
static UserData CreationData(bool bAsync, bool immediately, const UserData& userVariable) {
    Variable1 flags;
    flags.byteVal0 = bAsync;
    flags.byteVal1 = immediately;
    if (userVariable) return VariableMultiData{flags, userVariable, {}, {}};

    static UserData plain[2][2];
    // plain[1][0] serves async creations that are not immediate. It is filled on first use and
    // handed out again, so a callback must not change it.
    UserData& shared = plain[bAsync][immediately];
    if (!shared) shared = VariableMultiData{flags, {}, {}, {}};
    return shared;
}

AWorldNode* World::InnerCreateNode(EActorType nodeType, int nodeID, const IContextData* pData, bool bAsync,
    bool immediately, const UserData& userVariable) {
    AWorldNode* pNode = pData ? Malloc(nodeType) : nullptr;
    if (!pNode) return nullptr;

    // After the greatest id, the search for a free one starts again at 1.
    while (nodeID == 0 || NodeOf(nodeID)) nodeID = m_nAutoGUID = m_nAutoGUID % INT32_MAX + 1;
    // A chosen id of 500 lifts a lower counter, so the next automatic id tried is 501.
    m_nAutoGUID = std::max(m_nAutoGUID, nodeID);

    // A throw does not return at once: the node is still added, so that the one RemoveNode below
    // can undo the failure of either hook.
    bool isSetUp = log::Guard(pNode->Type().name, [&] { pNode->SetContextData(pData); });
    pNode->m_nInstanceID = nodeID;
    AddNode(*pNode);

    // The hook and the callbacks may clear the world.
    Ref<AWorldNode> created = pNode;
    isSetUp = isSetUp && log::Guard(pNode->Type().name, [pNode] { pNode->OnCreated(); });
    // An empty `created` means the node was already removed; removing it again could erase another
    // node's entry.
    if (created && !isSetUp) RemoveNode(*pNode);

    if (created) OnWorldNodeCallback(pNode, EWorldNodeStatus::Create, CreationData(bAsync, immediately, userVariable));
    return created.Get();
}

AWorldNode* World::Malloc(EActorType type) {
    static constexpr const char* names[] = {
        "Player", "Monster", "Element", "Summon", "Mecha", "Projectile", "Scene", "Wingman", "PreviewActor", "None"};

    auto kind = std::min(static_cast<uint32_t>(type), KindCount);
    AWorldNode* node = kind < KindCount ? m_Pools[kind].TakeIdle() : nullptr;
    if (!node && m_pMallocCallback) node = m_pMallocCallback->OnExcudeWorldNodeMalloc(type);
    if (!node) {
        Logger::Warning(std::string("type:") + names[kind] + "  create error, please set OnMallocEvent");
        return nullptr;
    }

    node->m_NodeType = static_cast<EActorType>(kind);
    node->m_pWorld = this;
    node->m_pGame = GetFramework();
    node->m_pGameModule = As<AFrameworkModule>(GetFramework());
    node->Construction();
    return node;
}

// Binary search for the first id not below `guid`: among 2, 5 and 9, a 6 gives the place of 9,
// where inserting keeps the order. A node's id must therefore not change while it is listed.
World::Nodes::const_iterator World::PlaceOf(int guid) const {
    return std::ranges::lower_bound(m_vNodes, guid, {}, [](AWorldNode* node) { return node->m_nInstanceID; });
}

AWorldNode* World::NodeOf(int guid) const {
    auto place = PlaceOf(guid);
    return place != m_vNodes.end() && (*place)->m_nInstanceID == guid ? *place : nullptr;
}

AWorldNode* World::InnerFindNode(int guid) const {
    AWorldNode* node = NodeOf(guid);
    return node && !node->IsDestroy() ? node : nullptr;
}

void World::AddNode(AWorldNode& node) {
    m_vNodes.insert(PlaceOf(node.m_nInstanceID), &node);
    // Appending lets an Update in progress still reach the new node.
    node.m_pPrev = m_pTail;
    (m_pTail ? m_pTail->m_pNext : m_pRoot) = &node;
    m_pTail = &node;
}

// The node must be listed. It leaves both structures before FreeDestroy, so code run from there no
// longer finds it.
void World::RemoveNode(AWorldNode& node) {
    m_vNodes.erase(PlaceOf(node.m_nInstanceID));
    (node.m_pPrev ? node.m_pPrev->m_pNext : m_pRoot) = node.m_pNext;
    (node.m_pNext ? node.m_pNext->m_pPrev : m_pTail) = node.m_pPrev;
    node.m_pNext = node.m_pPrev = nullptr;

    node.FreeDestroy();
    node.Expire();
    m_vFreed.push_back(&node);
}

// A node can be freed from inside its own code, so it is pooled or deleted only here, when no node is running.
void World::RecyleFreed() {
    for (AWorldNode* node : m_vFreed) {
        auto kind = static_cast<uint32_t>(node->m_NodeType);
        // Each type keeps up to 64 idle nodes; further ones are deleted.
        if (kind < KindCount && m_Pools[kind].IdleCount() < MaxIdle) {
            m_Pools[kind].Return(*node);
        } else {
            log::Guard(node->Type().name, [node] { node->OnReleaseGC(); });
            delete node;
        }
    }
    m_vFreed.clear();
}

// ---- Lists of nodes

static bool IsOfKind(const AWorldNode& node, uint32_t typeFilter) {
    // Type 3 matches if bit 3 is set, as in filter 8. The mask keeps the shift below 32, so a type
    // 32 would share bit 0.
    return typeFilter >> (static_cast<uint32_t>(node.GetActorType()) & 31) & 1;
}

bool World::CanCollect(const AWorldNode& node, uint32_t typeFilter, const IdSet* vIngores) {
    return node.IsCollectAble() && node.IsCanLogic() && IsOfKind(node, typeFilter) &&
        !(vIngores && vIngores->Has(node.GetInstanceID()));
}

// Ids are compared in 64 bits, so a negative `configID` cannot match a large unsigned one.
int World::StatNodeCountByConfigID(int configID, uint32_t typeFilter) const {
    int count = 0;
    for (AWorldNode* node = m_pRoot; node; node = node->GetNext())
        count +=
            node->IsAlive() && IsOfKind(*node, typeFilter) && static_cast<int64_t>(node->GetConfigID()) == configID;
    return count;
}

World::Nodes& World::CatchNodeList() {
    m_vNodeList.clear();
    return m_vNodeList;
}

void World::CalcNeighbors(const AWorldNode* pNode, FFloat range, Nodes& vNodes) {
    // Adds to `vNodes` without emptying it. Range 5 at scale 2 searches a radius of 10.
    m_WorldKDTree.QueryRadius(pNode->GetPosition(), range * m_fWorldSearchRadiusPlottingScale, vNodes);
}

const World::Nodes& World::ComputeNeighbors(const AWorldNode* pNode, FFloat range) {
    m_WorldKDTree.QueryRadius(pNode->GetPosition(), range * m_fWorldSearchRadiusPlottingScale, CatchNodeList(), pNode);
    return m_vNodeList;
}

void World::CalcTargets(const AWorldNode* pNode, FFloat range, Nodes& vNodes) {
    m_WorldKDTree.QueryRadius(pNode->GetPosition(), range * m_fWorldSearchRadiusPlottingScale, vNodes, nullptr, true);
}

void World::CalcAABB(const AWorldNode* pNode, const FVector3& min, const FVector3& max, Nodes& vNodes) {
    // `min` must not exceed `max` on any axis, or nothing is found.
    FVector3 position = pNode->GetPosition();
    m_WorldKDTree.QueryInterval(position + min, position + max, vNodes, pNode);
}

void World::ComputeCollisionByRadius(const AWorldNode* pNode, Nodes& vNodes, float rangeOffset, bool) {
    // Radius 0.5 and offset 0.25 search 1.5; the world's search scale does not apply.
    m_WorldKDTree.QueryRadius(pNode->GetPosition(), (pNode->GetPhysicRadius() + rangeOffset) * 2, vNodes, pNode);
}

void World::Culling(const FVector3& queryPosition, const FMatrix4x4& culling, Nodes& vNodes) {
    m_WorldKDTree.QueryCulling(queryPosition, culling, vNodes);
}

// ---- Space and callbacks

void World::SetLimitRegion(const FVector3& vMin, const FVector3& vMax) {
    // Sorts each axis on its own, so any two opposite corners will do.
    m_vMinRegion = FVector3::Min(vMin, vMax);
    m_vMaxRegion = FVector3::Max(vMin, vMax);
}

void World::RegisterCallback(IWorldNodeCallback* callback) {
    if (!callback) return;
    m_vCallbacks.Add(callback);
    if (!m_pMallocCallback) m_pMallocCallback = dynamic_cast<IWorldMallolCallback*>(callback);
}

}
