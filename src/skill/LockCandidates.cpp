/*
 * Decides whether a node may be locked on to by a given caller, and builds the record by which it
 * is sorted later. `Searchs` makes one `CandidateTest` per call and runs the nodes of `vMap`
 * through `Accepts`, condition by condition, until a condition has accepted something. `Accepts`
 * checks the range first, then `AcceptsNear` applies the tests of state, filter, lane, condition
 * and relation, and only a node that passes them all reaches `Fill`. Nothing here limits the count
 * or orders the records: they are appended in the order of `vMap`, and `SortCatchActors` works on
 * them afterwards.
 */
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/AttackFrameUtil.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/LockSearcher.h"
#include "skill/projectile/AProjectile.h"
#include "skill/SkillInformation.h"

// The test of a lock-on search's candidates.

namespace morvane {

// `Fill` compares its key with this before it uses the key as an `EKey`, so no `EKey` may have the
// value 0.
static constexpr int AllKeys = 0; // in place of a SearchActor::EKey

// Tests candidates for one caller, whose position, lane and team index it reads once.
class LockSearcher::CandidateTest {
public:
    // `limits.maxDist` must already be squared. The test keeps a bare pointer to the caller and
    // must not outlive it.
    CandidateTest(AWorldNode* caller, const Limits& limits);
    // Fills `record` with the given key, or with all.
    bool Accepts(AWorldNode* node, const LockParam& condition, int key, SearchActor& record) const {
        // `m_pGame` is set only for an actor or a projectile, so past this line the helpers use it
        // and the caller without a check. Null nodes are dropped here, which lets a collector hand
        // over references untested.
        if (!m_pGame || !node) return false;
        const FVector3 position = node->GetPosition();
        return IsInRange(position) && AcceptsNear(*node, position, condition, key, record);
    }

private:
    bool IsInRange(const FVector3& position) const; // the first test: it excludes most nodes of a large battle
    bool AcceptsNear(
        AWorldNode& node, const FVector3& position, const LockParam& condition, int key, SearchActor& record) const;
    bool IsFilteredOut(const AWorldNode& node) const;
    bool IsInLane(AWorldNode& node, int16_t selector) const;
    bool MeetsCondition(const Actor& actor, const LockParam& condition) const;
    bool IsRelated(const AWorldNode& node, const FVector3& position, int configID) const;
    bool IsInView(const AWorldNode& node, const FVector3& position) const;
    void Fill(SearchActor& record, AWorldNode& node, const FVector3& offset, int key) const;

    Limits m_Limits;
    AWorldNode* m_pCaller;
    const AProjectile* m_pShot = nullptr; // the caller, if it is one
    AFrameworkModule* m_pGame = nullptr;  // null if the caller cannot search
    FVector3 m_Position;
    // The constructor reads the lane and the team index from actors only, so for a projectile they
    // stay `NoRode` and 0.
    int m_nLane = AFrameworkModule::NoRode;
    uint8_t m_nTeamIndex = 0;
    bool m_bLooksAhead = false; // it ignores the enemies behind it
};

LockSearcher::CandidateTest::CandidateTest(AWorldNode* caller, const Limits& limits)
    : m_Limits(limits), m_pCaller(caller) {
    const auto* actor = As<Actor>(caller);
    m_pShot = As<AProjectile>(caller);
    if (!actor && !m_pShot) return;

    m_pGame = caller->GetGameModule();
    m_Position = caller->GetPosition();
    if (!actor) return;

    m_nTeamIndex = actor->GetActorParameter()->GetTeamIndex();
    m_bLooksAhead = !actor->IsLockHitRound();
    if (m_pGame) m_nLane = m_pGame->CalcInRode(caller, FVector3::zero);
}

inline bool LockSearcher::CandidateTest::IsInRange(const FVector3& position) const {
    FVector3 offset = m_Position - position;
    const FFloat height = FMath::Abs(offset.y);
    // Both ends of the height band are allowed: with 1 to 3, a node 3 above or below the caller
    // passes.
    if (m_Limits.lockHeight && (height < m_Limits.minHeight || height > m_Limits.maxHeight)) return false;
    offset.y = 0;
    // The distance is horizontal, and the limit itself is outside. For a range of 12, `maxDist` is
    // 144: a node 11 away (121) passes, one 12 away does not.
    return offset.sqrMagnitude() < m_Limits.maxDist;
}

bool LockSearcher::CandidateTest::AcceptsNear(
    AWorldNode& node, const FVector3& position, const LockParam& condition, int key, SearchActor& record) const {
    if (!CanBeTarget(*m_pCaller, node, m_Limits.type) || node.GetBounds().GetBoundSizeSqr() <= 0) return false;
    // `Team` leaves out the caller itself. `TeamMember`, which `IsRelated` treats the same way,
    // does not.
    if (IsFilteredOut(node) || (&node == m_pCaller && m_Limits.type == ELockHitType::Team)) return false;
    if (m_pShot && !m_pShot->Admits(node.GetAttackGroup() == m_pShot->GetAttackGroup())) return false;

    const auto* actor = As<Actor>(&node);
    if (!CanDoLockHitState(actor) || !IsInLane(node, condition.lockRode)) return false;
    // This hook runs while `FindTargets` is still walking `m_vLockCollects`. If it started a
    // search on the same `LockSearcher`, that list would be cleared under the loop.
    if (!m_pGame->OnLockHitTargetCondition(m_pCaller, &node, m_Limits.type, condition.condition, condition.param))
        return false;
    // `param.x` serves twice: as the number that the condition asks for, and as the config ID for
    // the two `ConfigIDActor` lock types. A node that is not an actor skips `MeetsCondition`, so
    // no condition excludes it there.
    if ((actor && !MeetsCondition(*actor, condition)) || !IsRelated(node, position, condition.param.x)) return false;

    // The record is written only after the last test, so a rejected node leaves it as it was.
    Fill(record, node, m_Position - position, key);
    return true;
}

bool LockSearcher::CandidateTest::IsFilteredOut(const AWorldNode& node) const {
    if (m_Limits.filterFlags == 0) return false;

    // A set bit excludes. For a monster the bit number is its extern type: flags of 8 exclude type
    // 3, since 8 >> 3 & 1 is 1. The mask keeps the shift below 32, where it is defined.
    auto hasBit = [&](auto bit) { return (m_Limits.filterFlags >> (static_cast<int>(bit) & 31) & 1) != 0; };
    switch (node.GetActorType()) {
    case EActorType::Summon: return hasBit(ELockFilter::Summon);
    case EActorType::Monster: return hasBit(node.GetExternType());
    case EActorType::Player: return hasBit(ELockFilter::Hero);
    default: return false;
    }
}

bool LockSearcher::CandidateTest::IsInLane(AWorldNode& node, int16_t selector) const {
    if (selector == LockSearcher::ALL_ROADE_INDEX) return true;
    // Only two selectors are known here. `Searchs` replaces `FIRST_CUR_EMPTY_USEALL_ROADE_INDEX`
    // with these two before it tests a node.
    const int lane = selector == LockSearcher::CUR_ROADE_INDEX ? m_nLane : selector;

    // A wide actor stands in several lanes.
    const auto* actor = As<Actor>(&node);
    const ActionStateGraph* graph = actor ? actor->GetActionStateGraph() : nullptr;
    const FFloat halfWidth = graph ? graph->GetMaxTargetZoom() : FFloat::zero;
    if (halfWidth <= 0) return m_pGame->CalcInRode(&node, FVector3::zero) == lane;
    // This relies on lane numbers that do not fall as x grows. An actor with its left edge in lane
    // 1 and its right edge in lane 3 is found in lanes 1, 2 and 3.
    return m_pGame->CalcInRode(&node, {-halfWidth, 0, 0}) <= lane &&
        lane <= m_pGame->CalcInRode(&node, {halfWidth, 0, 0});
}

bool LockSearcher::CandidateTest::MeetsCondition(const Actor& actor, const LockParam& condition) const {
    const ActorParameter& sheet = *actor.GetActorParameter();
    const int wanted = condition.param.x;

    using enum ELockHitCondition;
    switch (condition.condition) {
    case OwnShield: return sheet.IsShielded();
    case OwnBuff: return actor.HasBuffer(EBuffType::Buff);
    case OwnDebuff: return actor.HasBuffer(EBuffType::Debuff);
    case OwnBuffID: return actor.GetBuffer(static_cast<uint32_t>(wanted));
    case UnOwnBuffID: return !actor.GetBuffer(static_cast<uint32_t>(wanted));
    case Genere: return sheet.GetCareerID() == wanted;
    case TeamRow: return sheet.GetTeamRow() == wanted;
    case TeamSymmetryIndex: return sheet.GetTeamIndex() == m_nTeamIndex;
    case DamageType: return sheet.GetDamageType() == wanted;
    case Camp: return sheet.GetCamp() == wanted;
    // Conditions that merely order the targets, such as `LowerHp`, exclude nobody. `OrderOf` turns
    // them into a sort key.
    default: return true;
    }
}

bool LockSearcher::CandidateTest::IsRelated(const AWorldNode& node, const FVector3& position, int configID) const {
    auto isEnemy = [&] { return AttackFrameUtil::CU_IsAttack(m_pCaller, &node); };
    auto isFriend = [&] { return AttackFrameUtil::CU_IsFriend(m_pCaller, &node); };
    auto hasConfig = [&] { return node.GetConfigID() == static_cast<uint32_t>(configID); };

    using enum ELockHitType;
    switch (m_Limits.type) {
    case AllEnemy:
    case Enemy: return isEnemy() && IsInView(node, position);
    case TeamMember:
    case Team: return isFriend();
    case FriendConfigIDActor: return isFriend() && hasConfig();
    case EnemyConfigIDActor: return IsInView(node, position) && isEnemy() && hasConfig();
    // These two are negated tests: a node that is neither enemy nor friend passes both, though it
    // would fail `Enemy` and `Team`.
    case LastAttackHitFriend: return !isEnemy();
    case LastAttackHitEnemy: return !isFriend();
    case Monster: return IsInView(node, position);
    default: return true;
    }
}

bool LockSearcher::CandidateTest::IsInView(const AWorldNode& node, const FVector3& position) const {
    constexpr float Rounding = 0.01f; // a node that stands on a slope can be slightly below it
    // A node exactly to the side gives a dot product of 0 and still counts as seen. A projectile
    // looks all round, because `m_bLooksAhead` is set for actors only.
    if (m_bLooksAhead && FVector3::Dot(m_pCaller->GetDirection(), position - m_Position) < 0) return false;
    return !node.IsTerrainBelow(position, -Rounding);
}

// Packs the team index above the value, so records are ordered by team index first and by value
// within it. With ascending distance, team index 0 at 30 (key 90000) comes before team index 1 at
// 2 (key 4294967296 + 400). The factor 100 keeps two decimals that `ToInt` would lose, and the
// unsigned cast stops a negative value from overwriting the team bits.
static int64_t KeyOf(const AWorldNode& node, const FVector3& offset, int key) {
    const auto* actor = As<Actor>(&node);
    const ActorParameter* sheet = actor ? actor->GetActorParameter() : nullptr;
    const int64_t teamIndex = sheet ? sheet->GetTeamIndex() : 0;
    auto withTeam = [&](int value) { return teamIndex << 32 | static_cast<uint32_t>(value); };

    if (key == SearchActor::ByDistance) return withTeam((FVector3(offset.x, 0, offset.z).sqrMagnitude() * 100).ToInt());
    // Four fields in one number: the team index from bit 48, the z offset in bits 32 to 47, the
    // charm flag at bit 16 and the attack group below it. The 16-bit cast keeps a negative z out
    // of the team bits.
    if (key == SearchActor::ByCharm)
        return teamIndex << 48 | int64_t{static_cast<uint16_t>(offset.z.ToInt())} << 32 |
            int64_t{node.HasBuffEffect(EBuffEffectBit::Charm)} << 16 | node.GetAttackGroup();
    // A node without a sheet sorts like team index 0 with a value of 0, so it is among the first
    // in ascending order.
    if (!sheet) return 0;

    const ActorRuntimeParameter& pools = sheet->GetRuntimeParam();
    switch (key) {
    case SearchActor::ByHpRate: return withTeam((pools.GetHpRate() * CommonUtility::WAN_VALUE).ToInt());
    case SearchActor::BySp: return withTeam((pools.GetSpRate() * CommonUtility::WAN_VALUE).ToInt());
    case SearchActor::ByAttack: return withTeam((sheet->GetAttr(EAttrType::Attack) * 100).ToInt());
    default: return withTeam(pools.hp);
    }
}

void LockSearcher::CandidateTest::Fill(SearchActor& record, AWorldNode& node, const FVector3& offset, int key) const {
    record.pNode = &node;
    // With a single key, the other keys of the record are not set. Such a record can be sorted
    // only by the key it was filled for.
    if (key != AllKeys) {
        record.*SearchActor::KeyOf(key) = KeyOf(node, offset, key);
        return;
    }

    const auto* actor = As<Actor>(&node);
    const int64_t teamIndex = actor ? actor->GetActorParameter()->GetTeamIndex() : 0;
    record.rode = teamIndex << 32 | static_cast<uint32_t>(m_pGame->CalcInRode(&node, FVector3::zero));
    // The loop needs the `EKey` values from `ByDistance` to `ByCharm` to be consecutive. A new key
    // outside that range would stay unfilled.
    for (int each = SearchActor::ByDistance; each <= SearchActor::ByCharm; ++each)
        record.*SearchActor::KeyOf(each) = KeyOf(node, offset, each);
}

bool LockSearcher::CanBeTarget(const AWorldNode& caller, const AWorldNode& node, ELockHitType type) {
    // The collectors in LockSearcher.cpp also gather dead and disabled nodes, so this is where
    // they are sorted out.
    if (type != ELockHitType::DeadTeamMember) return node.IsCanLogic();
    return node.IsKilled() && !node.IsDestroy() && node.GetAttackGroup() == caller.GetAttackGroup();
}

bool LockSearcher::CanDoLockHitState(const Actor* pActor) {
    if (!pActor) return true;
    if (!pActor->IsVisible()) return false;

    const EActionStateType state = pActor->GetCurrentActionStateType();
    if (state == EActionStateType::Enter || state == EActionStateType::Flee) return false;
    if (!pActor->IsOnHit()) return BuffUtil::CanLockHit(pActor);
    // An actor that is being hit is judged by its own state and skill instead of by `BuffUtil`: it
    // must have no horizontal speed, and the skill it has must allow it.
    return !pActor->HasSpeedXZ() && pActor->GetSkill() && pActor->GetSkill()->CanLookHitFlyTarget();
}

bool LockSearcher::Search(AWorldNode* pCallNode, SearchActor& searcher, AWorldNode* pNode, FFloat maxDist,
    ELockHitType eLockType, ELockHitCondition eCondition, Vector3Int ConditionParam, int16_t rodeLock, bool lockHeight,
    FFloat minLockHeight, FFloat maxLockHeight, uint32_t lockFilterFlags) {
    const CandidateTest test(
        pCallNode, {eLockType, maxDist, lockHeight, minLockHeight, maxLockHeight, lockFilterFlags});
    return test.Accepts(pNode, {eCondition, ConditionParam, rodeLock}, AllKeys, searcher);
}

ELockHitCondition LockSearcher::Searchs(AWorldNode* pCallNode, ELockHitType eLockType, Catches& vCatchs,
    const LockParam& param, int nMaxCount, const Nodes& vMap, FFloat maxDist, bool lockHeight, FFloat minLockHeight,
    FFloat maxLockHeight, uint32_t lockFilterFlags) {
    return Searchs(pCallNode, eLockType, vCatchs, std::span(&param, 1), nMaxCount, vMap, maxDist, lockHeight,
        minLockHeight, maxLockHeight, lockFilterFlags);
}

// The count is not used. Every accepted node is appended, and the limit is applied in
// `SortCatchActors`.
ELockHitCondition LockSearcher::Searchs(AWorldNode* pCallNode, ELockHitType eLockType, Catches& vCatchs,
    std::span<const LockParam> vParams, int, const Nodes& vMap, FFloat maxDist, bool lockHeight, FFloat minLockHeight,
    FFloat maxLockHeight, uint32_t lockFilterFlags) {
    const Limits limits{eLockType, maxDist, lockHeight, minLockHeight, maxLockHeight, lockFilterFlags};
    return Searchs(pCallNode, limits, vCatchs, vParams, vMap, false);
}

ELockHitCondition LockSearcher::Searchs(AWorldNode* pCallNode, const Limits& limits, Catches& vCatchs,
    std::span<const LockParam> vParams, const Nodes& vMap, bool onlySortKey) {
    const CandidateTest test(pCallNode, limits);

    // Takes the condition by value, because it overwrites the lane. Success is measured by growth,
    // since `vCatchs` may already hold records.
    auto acceptsAny = [&](LockParam condition, int16_t lane) {
        // `SortCatchActors` asks `OrderOf` again with the condition returned from here, so the key
        // filled now is the one it sorts by.
        const int key = onlySortKey ? OrderOf(condition.condition, *pCallNode).key : AllKeys;
        const size_t before = vCatchs.size();
        condition.lockRode = lane;
        SearchActor record;
        for (AWorldNode* node : vMap)
            if (test.Accepts(node, condition, key, record)) vCatchs.push_back(record);
        return vCatchs.size() > before;
    };

    // The first condition that accepts a node ends the search. With `OwnShield` and then
    // `NearDistance`, the second is tried only if nobody suitable is shielded. The same holds for
    // the two lane passes: the second runs only after an empty first one, so no node is recorded
    // twice by them.
    for (const LockParam& condition : vParams) {
        const bool isFound = condition.lockRode == FIRST_CUR_EMPTY_USEALL_ROADE_INDEX
            ? acceptsAny(condition, CUR_ROADE_INDEX) || acceptsAny(condition, ALL_ROADE_INDEX)
            : acceptsAny(condition, condition.lockRode);
        if (isFound) return condition.condition;
    }
    // This alone does not tell the caller that nothing was found, because a condition of `None`
    // that accepts nodes is returned as `None` too.
    return ELockHitCondition::None;
}

}
