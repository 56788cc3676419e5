/*
 * Runs a whole lock-on search: it settles the cases with one fixed target, collects candidates
 * from the world, has them tested, and picks the final targets. Both forms of `LockHitTarget` pack
 * their arguments into a `Request` and call `FindTargets`, which goes through `Collect`, `Searchs`
 * and `SortCatchActors` in that order. `m_vLockCollects` first holds the candidates and then the
 * picks, which the two forms copy out and clear. These lists are members reused by every search,
 * so two searches on one object cannot overlap.
 */
#include "skill/LockSearcher.h"

#include "actor/Actor.h"
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BufferState.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/projectile/AProjectile.h"
#include "world/World.h"

// Collecting candidates and picking targets. The test of one candidate is in LockCandidates.cpp.

namespace morvane {

// Both forms fill this by position, so the order of the fields matters. It holds references and a
// span to the arguments, and is valid only during the call.
struct LockSearcher::Request {
    AWorldNode& caller;
    ELockHitType type;
    FFloat distance;
    std::span<const LockParam> conditions;
    int maxCount;
    bool lockHeight;
    FFloat minHeight, maxHeight;
    uint32_t filterFlags;
    const IdSet* ignored;
    bool isListForm; // the two forms collect other candidates for four lock types
};

static ActorAgent* AgentOfNode(AWorldNode& node) {
    const auto* actor = As<Actor>(&node);
    return actor ? actor->GetActorAgent() : nullptr;
}

// Returns the square of the range, as `Limits::maxDist` needs it: a distance of 12 gives 144.
// Without a distance, an actor uses its own attack range and a projectile its `bound_range`. If
// that leaves nothing above 0, the default of 500 applies.
static FFloat SquaredLockRange(const AWorldNode& caller, FFloat distance) {
    constexpr FFloat DefaultRange = 500, LongestRange = 100000; // the square of a much longer one would overflow

    if (const auto* actor = As<Actor>(&caller); actor && distance <= 0) distance = actor->GetMaxAttackDistance();
    if (const auto* shot = As<AProjectile>(&caller); shot && shot->projectile && distance <= 0) {
        // Squares in float and caps the result before it becomes an `FFloat`. A range of 200000
        // would give 4e10 and is cut to 1e10.
        const float range = shot->projectile->bound_range;
        return std::min(range * range, (LongestRange * LongestRange).ToFloat());
    }

    distance = distance > 0 ? FMath::Min(distance, LongestRange) : DefaultRange;
    return distance * distance;
}

// ---- The two forms

LockSearcher::Nodes* LockSearcher::LockHitTarget(AWorldNode* pCallNode, Nodes* vReturnNodes, ELockHitType eLockType,
    FFloat lockDistance, const LockParam& param, int nMaxCount, bool lockHeight, FFloat minLockHeight,
    FFloat maxLockHeight, uint32_t lockFilterFlags, const IdSet* vIngores) {
    AFrameworkModule* game = pCallNode ? pCallNode->GetGameModule() : nullptr;
    if (!game || eLockType == ELockHitType::None) return nullptr;

    const bool hasResult = FindTargets({*pCallNode, eLockType, lockDistance, {&param, 1}, nMaxCount, lockHeight,
        minLockHeight, maxLockHeight, lockFilterFlags, vIngores, false});

    Nodes& result = vReturnNodes ? *vReturnNodes : game->shareParams().catchNodeList;
    // The shared list is overwritten even by an empty result, so that it never shows the targets
    // of an earlier search. The caller's own list is kept on failure, but a `FollowTo` without a
    // target counts as a success and empties it.
    if (hasResult || !vReturnNodes) result = m_vLockCollects;
    m_vLockCollects.clear();
    return &result;
}

bool LockSearcher::LockHitTarget(AWorldNode* pCallNode, LockTargets& vLocks, ELockHitType eLockType, FFloat fDistance,
    std::span<const LockParam> vParams, int nMaxCount, bool lockHeight, FFloat minLockHeight, FFloat maxLockHeight,
    uint32_t lockFilterFlags, const IdSet* vIngores) {
    if (!pCallNode || !pCallNode->GetGameModule()) return false;
    if (eLockType == ELockHitType::None) return true;

    const bool hasResult = FindTargets({*pCallNode, eLockType, fDistance, vParams, static_cast<int16_t>(nMaxCount),
        lockHeight, minLockHeight, maxLockHeight, lockFilterFlags, vIngores, true});

    // Unlike the other form, this replaces the caller's list even when nothing was found.
    vLocks.assign(m_vLockCollects.begin(), m_vLockCollects.end());
    m_vLockCollects.clear();
    return hasResult;
}

// Leaves the targets in m_vLockCollects. Returns false if it had to search and picked nothing.
bool LockSearcher::FindTargets(const Request& request) {
    AWorldNode& caller = request.caller;
    m_vLockCollects.clear();

    // A timer lock takes precedence over every lock type, `Self` included. A target fixed here or
    // below is returned untested: range, lane, conditions, count and ignored nodes play no part.
    AWorldNode* only = GlobalSkillInfomation::GetTimerLockTarget(caller.GetGameModule(), request.type, &caller);
    if (!only && request.type == ELockHitType::Self) only = &caller;
    if (!only && request.type == ELockHitType::FollowTo) {
        const ActorAgent* agent = AgentOfNode(caller);
        only = agent ? agent->GetFollowTarget() : nullptr;
        // Having nobody to follow is a valid answer with an empty list, not a failed search.
        if (!only) return true;
    }
    if (only) {
        m_vLockCollects.push_back(only);
        return true;
    }

    Collect(request);
    Catches& accepted = m_SearchCatch.GetSearchs();
    const Limits limits{request.type, SquaredLockRange(caller, request.distance), request.lockHeight, request.minHeight,
        request.maxHeight, request.filterFlags};
    const ELockHitCondition condition = Searchs(&caller, limits, accepted, request.conditions, m_vLockCollects, true);

    // Clears and refills the list of candidates. That is possible only now, when the accepted
    // records hold their own pointers to the nodes.
    SortCatchActors(&caller, condition, m_vLockCollects, accepted, request.maxCount);
    // `Searchs` only appends, so records left here would be among the picks of the next search.
    m_SearchCatch.Clear();
    return !m_vLockCollects.empty();
}

// ---- Collecting

void LockSearcher::CollectWorldNodes(
    AWorldNode* pCallNode, Nodes& vActors, uint32_t typeFilter, const IdSet* vIngores) {
    if (pCallNode && pCallNode->GetWorld()) pCallNode->GetWorld()->CollectNodes(vActors, typeFilter, vIngores);
}

void LockSearcher::CollectWorldActors(
    AWorldNode* pCallNode, Nodes& vActors, uint32_t typeFilter, const IdSet* vIngores) {
    if (pCallNode && pCallNode->GetWorld()) pCallNode->GetWorld()->CollectNodes<Actor>(vActors, typeFilter, vIngores);
}

// A dead taunter taunts no longer.
static void CollectTaunters(const Actor& taunted, const ActorAgent& agent, LockSearcher::Nodes& nodes) {
    for (const auto& [id, buff] : agent.GetBufferData()) {
        if (!buff->HasEffect(EBuffEffectBit::Jeer)) continue;
        if (AWorldNode* taunter = buff->FindGiver(taunted); taunter && taunter->IsAlive()) nodes.push_back(taunter);
    }
}

static void CollectLastHits(ActorAgent* agent, LockSearcher::Nodes& nodes) {
    // Neither the ignored nodes nor null references are filtered here. `Accepts` drops the null
    // ones.
    if (const LockTargets* hits = agent ? agent->GetLastAttackHits() : nullptr)
        for (const Ref<AWorldNode>& hit : *hits) nodes.push_back(hit.Get());
}

// Like World::CollectNodes, but with the dead and the disabled: the state is tested later, for the few in range.
template<class T>
static void CollectInAnyState(
    const AWorldNode& caller, LockSearcher::Nodes& nodes, uint32_t typeFilter, const LockSearcher::IdSet* ignored) {
    const World* world = caller.GetWorld();
    for (AWorldNode* node = world ? world->GetRootNode() : nullptr; node; node = node->GetNext()) {
        // Each bit of the filter stands for one `EActorType` value: 27 is 11011 in binary and
        // takes the types 0, 1, 3 and 4, while 4 takes only type 2.
        const bool isOfKind = typeFilter >> static_cast<uint32_t>(node->GetActorType()) & 1;
        if (isOfKind && node->IsCollectAble() && node->Is<T>() && !(ignored && ignored->Has(node->GetInstanceID())))
            nodes.push_back(node);
    }
}

void LockSearcher::Collect(const Request& request) {
    constexpr int BossExternType = 3, TrapExternType = 7;

    AWorldNode* caller = &request.caller;
    ActorAgent* agent = AgentOfNode(*caller);
    Nodes& nodes = m_vLockCollects;
    // For a taunted caller, the living taunters replace the candidates of any lock type. They must
    // still pass the tests of that type, and if none does, the search finds nothing rather than
    // falling back to other nodes.
    if (agent && caller->HasBuffEffect(EBuffEffectBit::Jeer)) CollectTaunters(*agent->GetActor(), *agent, nodes);
    if (!nodes.empty()) return;

    auto keep = [&](auto isWanted) { std::erase_if(nodes, [&](AWorldNode* node) { return !isWanted(*node); }); };
    using enum ELockHitType;
    switch (request.type) {
    case LastAttackHitFriend:
    case LastAttackHitEnemy:
        // The other form leaves the switch and considers all actors, of which `IsRelated` then
        // drops the wrong side.
        if (request.isListForm) return CollectLastHits(agent, nodes);
        break;
    case Monster:
    case Boss:
        CollectInAnyState<Actor>(*caller, nodes, CollectMonsterFilters, request.ignored);
        return keep(
            [&](AWorldNode& node) { return request.type == Monster || node.GetExternType() == BossExternType; });
    case ObstacleEleAndTrap:
        // In the list form this type goes on to collect actors. In the other it shares the element
        // collection below.
        if (request.isListForm) break;
        [[fallthrough]];
    case ObstacleEle:
    case Trap:
        CollectInAnyState<AWorldNode>(*caller, nodes, CollectElementFilters, request.ignored);
        // Only the list form narrows `Trap` to the extern type of traps. The other form keeps
        // every element.
        if (request.type != Trap || !request.isListForm) return;
        return keep([](AWorldNode& node) { return node.GetExternType() == TrapExternType; });
    case FriendSummonActor:
    case EnemySummonActor:
    case AllSummonActor:
        CollectInAnyState<AWorldNode>(*caller, nodes, CollectSummonFilters, request.ignored);
        if (request.type == AllSummonActor) return;
        return keep([&](AWorldNode& node) {
            // Friendly summons need an equal attack group (true == true), enemy summons a
            // different one (false == false).
            return (node.GetAttackGroup() == caller->GetAttackGroup()) == (request.type == FriendSummonActor);
        });
    default: break;
    }
    CollectInAnyState<Actor>(*caller, nodes, CollectActorFilters, request.ignored);
}

void LockSearcher::LockUserData(Object* pUserData, Catches& vCatchs) {
    const auto* shot = As<AProjectile>(pUserData);
    // A projectile is never appended itself: without an owner, nothing is added.
    if (auto* node = shot ? shot->owner_actor.Get() : As<AWorldNode>(pUserData)) vCatchs.push_back({.pNode = node});
}

// ---- Picking

LockSearcher::SortOrder LockSearcher::OrderOf(ELockHitCondition condition, const AWorldNode& caller) {
    using enum ELockHitCondition;
    using enum SearchCatch::EOrder;
    switch (condition) {
    case FarDistance: return {SearchActor::ByDistance, Descending};
    case NearDistance: return {SearchActor::ByDistance, Ascending};
    case LowerHpRate: return {SearchActor::ByHpRate, Ascending};
    case ToperHpRate: return {SearchActor::ByHpRate, Descending};
    case LowerSpRate: return {SearchActor::BySp, Ascending};
    case ToperSpRate: return {SearchActor::BySp, Descending};
    case LowerAttack: return {SearchActor::ByAttack, Ascending};
    case ToperAttack: return {SearchActor::ByAttack, Descending};
    case LowerHp: return {SearchActor::ByHp, Ascending};
    case ToperHp: return {SearchActor::ByHp, Descending};
    // Reached by `Random` and by conditions that only filter, so `OwnShield` yields the nearest
    // shielded actors, within the order of team indices that the keys impose.
    default:
        if (caller.HasBuffEffect(EBuffEffectBit::Charm)) return {SearchActor::ByCharm, Descending};
        return {SearchActor::ByDistance, Ascending};
    }
}

void LockSearcher::SortCatchActors(
    AWorldNode* pCall, ELockHitCondition useCondition, Nodes& vLocks, Catches& vCatchs, int nMaxCount) {
    if (!pCall) return;
    vLocks.clear();

    auto takeFirst = [&](size_t count) {
        for (size_t i = 0; i < std::min(count, vCatchs.size()); ++i) vLocks.push_back(vCatchs[i].pNode);
    };
    auto moveToResult = [&](int index) {
        vLocks.push_back(vCatchs[index].pNode);
        vCatchs.erase(vCatchs.begin() + index);
    };
    // A negative count skips both the taunters' precedence and the sort, so the targets keep the
    // order in which they were accepted.
    if (nMaxCount < 0) return takeFirst(vCatchs.size());

    for (int i = 0; i < nMaxCount && i < std::ssize(vCatchs);) {
        const auto* actor = As<Actor>(vCatchs[i].pNode);
        // Erasing moves the next record into slot i, so i advances only past a record that stays.
        if (actor && actor->HasBuffEffect(EBuffEffectBit::Jeer)) moveToResult(i);
        else ++i;
    }
    // Also ends a search for 0 targets, with an empty list.
    if (std::ssize(vLocks) >= nMaxCount) return;

    const SortOrder order = OrderOf(useCondition, *pCall);
    SearchCatch::Sort(vCatchs, order.key, order.direction);
    // The full count is taken on top of the taunters moved before. With a count of 2 and the
    // records A, taunter, B, the result has three targets, whereas the random draw below stops at
    // two in total.
    if (useCondition != ELockHitCondition::Random) return takeFirst(nMaxCount);

    AFrameworkModule* game = pCall->GetGameModule();
    while (!vCatchs.empty() && std::ssize(vLocks) < nMaxCount) {
        // The draw must lie in 0 to count - 1, as it is used as an index unchecked. Each drawn
        // record is erased, so it cannot be drawn twice, and the last one is taken without using
        // up a random number.
        const int count = static_cast<int>(vCatchs.size());
        moveToResult(count > 1 && game ? game->GetRamdom(0, count) : 0);
    }
}

}
