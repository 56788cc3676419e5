#pragma once

#include "actionstate/StateParam.h"
#include "core/FFloat.h"
#include "engine/base/OrderedMap.h"
#include "skill/LockParam.h"
#include "skill/SearchCatch.h"

#include <span>

namespace morvane {

class Actor;

// Decides whom an actor or a projectile locks on to. A search collects candidates by the lock type, tests each one,
// and picks the targets: taunting actors first, then in the order of the condition.
//
//     LockTargets weakest;
//     const LockParam byHp{ELockHitCondition::LowerHp};
//     game.lockSearcher()->LockHitTarget(healer, weakest, ELockHitType::TeamMember, 12, {&byHp, 1}, 2);
//
// Each battle framework has one. A search must not start from a callback of another search.
class LockSearcher {
public:
    using Nodes = std::vector<AWorldNode*>;
    using IdSet = OrderedSet<int>;
    using Catches = SearchCatch::List;

    // Lane selectors: any lane; the caller's; the caller's, or any if that holds no candidate.
    static constexpr int16_t ALL_ROADE_INDEX = 255, CUR_ROADE_INDEX = 100, FIRST_CUR_EMPTY_USEALL_ROADE_INDEX = 200;
    // Sets of EActorType.
    static constexpr uint32_t CollectActorFilters = 27, CollectElementFilters = 4, CollectMonsterFilters = 2,
                              CollectSummonFilters = 8, CollectActorAndElementFilters = 31;

    // Distance 0 is the caller's own range, its graph's `max_attack_distance`. A negative count takes all, unsorted.

    // Returns `vReturnNodes`, or the framework's shared node list if that is null; null if no search is possible. A
    // search that finds nothing leaves the caller's own list as it was.
    Nodes* LockHitTarget(AWorldNode* pCallNode, Nodes* vReturnNodes, ELockHitType eLockType, FFloat lockDistance,
        const LockParam& param, int nMaxCount, bool lockHeight = false, FFloat minLockHeight = 0,
        FFloat maxLockHeight = 0, uint32_t lockFilterFlags = 0, const IdSet* vIngores = nullptr);
    // Uses the first condition that accepts a candidate. Returns false if a search was needed and found nothing.
    bool LockHitTarget(AWorldNode* pCallNode, LockTargets& vLocks, ELockHitType eLockType, FFloat fDistance,
        std::span<const LockParam> vParams, int nMaxCount, bool lockHeight = false, FFloat minLockHeight = 0,
        FFloat maxLockHeight = 0, uint32_t lockFilterFlags = 0, const IdSet* vIngores = nullptr);

    // ---- The steps of a search. `maxDist` is a squared distance.

    // Whether the type allows the node's state: it finds the living, or only the dead of the caller's group.
    static bool CanBeTarget(const AWorldNode& caller, const AWorldNode& node, ELockHitType type);

    static void CollectWorldNodes(AWorldNode* pCallNode, Nodes& vActors, uint32_t typeFilter, const IdSet* vIngores);
    static void CollectWorldActors(AWorldNode* pCallNode, Nodes& vActors, uint32_t typeFilter, const IdSet* vIngores);

    // Both append the accepted nodes of `vMap`, and return the condition that accepted them, or None.
    static ELockHitCondition Searchs(AWorldNode* pCallNode, ELockHitType eLockType, Catches& vCatchs,
        const LockParam& param, int nMaxCount, const Nodes& vMap, FFloat maxDist, bool lockHeight, FFloat minLockHeight,
        FFloat maxLockHeight, uint32_t lockFilterFlags);
    static ELockHitCondition Searchs(AWorldNode* pCallNode, ELockHitType eLockType, Catches& vCatchs,
        std::span<const LockParam> vParams, int nMaxCount, const Nodes& vMap, FFloat maxDist, bool lockHeight,
        FFloat minLockHeight, FFloat maxLockHeight, uint32_t lockFilterFlags);
    static bool Search(AWorldNode* pCallNode, SearchActor& searcher, AWorldNode* pNode, FFloat maxDist,
        ELockHitType eLockType, ELockHitCondition eCondition, Vector3Int ConditionParam, int16_t rodeLock,
        bool lockHeight, FFloat minLockHeight, FFloat maxLockHeight, uint32_t lockFilterFlags);
    static bool CanDoLockHitState(const Actor* pActor);

    // Taunters do not count toward `nMaxCount`, unless the picks are random.
    static void SortCatchActors(
        AWorldNode* pCall, ELockHitCondition useCondition, Nodes& vLocks, Catches& vCatchs, int nMaxCount);

    // Appends a record without keys for a node, or for the owner of a projectile.
    static void LockUserData(Object* pUserData, Catches& vCatchs);

private:
    struct Request;
    struct SortOrder {
        SearchActor::EKey key;
        SearchCatch::EOrder direction;
    };
    struct Limits {
        ELockHitType type;
        FFloat maxDist;
        bool lockHeight;
        FFloat minHeight, maxHeight;
        uint32_t filterFlags;
    };
    class CandidateTest;

    static SortOrder OrderOf(ELockHitCondition condition, const AWorldNode& caller);
    // With `onlySortKey`, the records get just the key by which their condition sorts.
    static ELockHitCondition Searchs(AWorldNode* pCallNode, const Limits& limits, Catches& vCatchs,
        std::span<const LockParam> vParams, const Nodes& vMap, bool onlySortKey);
    bool FindTargets(const Request& request);
    void Collect(const Request& request);

    Nodes m_vLockCollects; // the candidates, and then the picks
    SearchCatch m_SearchCatch;
};

}
