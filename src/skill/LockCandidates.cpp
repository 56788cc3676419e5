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

namespace {

struct CandidateLimits {
    ELockHitType type;
    FFloat maxDist;
    bool lockHeight;
    FFloat minHeight, maxHeight;
    uint32_t filterFlags;
};

// Tests candidates for one caller, whose position, lane and team index it reads once.
class CandidateTest {
public:
    CandidateTest(AWorldNode* caller, const CandidateLimits& limits);
    bool Accepts(AWorldNode* node, const LockParam& condition, SearchActor& record) const;

private:
    bool IsFilteredOut(const AWorldNode& node) const;
    bool IsInLane(AWorldNode& node, int16_t selector) const;
    bool MeetsCondition(const Actor& actor, const LockParam& condition) const;
    bool IsRelated(const AWorldNode& node, int configID) const;
    bool IsInView(const AWorldNode& node) const;
    SearchActor KeysOf(AWorldNode& node, const FVector3& offset) const;

    CandidateLimits m_Limits;
    AWorldNode* m_pCaller;
    const AProjectile* m_pShot = nullptr; // the caller, if it is one
    AFrameworkModule* m_pGame = nullptr;  // null if the caller cannot search
    FVector3 m_Position;
    int m_nLane = AFrameworkModule::NoRode;
    uint8_t m_nTeamIndex = 0;
    bool m_bLooksAhead = false; // it ignores the enemies behind it
};

CandidateTest::CandidateTest(AWorldNode* caller, const CandidateLimits& limits) : m_Limits(limits), m_pCaller(caller) {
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

bool CandidateTest::Accepts(AWorldNode* node, const LockParam& condition, SearchActor& record) const {
    if (!m_pGame || !node) return false;

    // The range comes first: it costs least, and excludes most nodes of a large battle.
    FVector3 offset = m_Position - node->GetPosition();
    const FFloat height = FMath::Abs(offset.y);
    if (m_Limits.lockHeight && (height < m_Limits.minHeight || height > m_Limits.maxHeight)) return false;
    offset.y = 0;
    if (offset.sqrMagnitude() >= m_Limits.maxDist) return false;

    if (!LockSearcher::CanBeTarget(*m_pCaller, *node, m_Limits.type)) return false;
    if (node->GetBounds().GetBoundSizeSqr() <= 0) return false;
    if (IsFilteredOut(*node) || (node == m_pCaller && m_Limits.type == ELockHitType::Team)) return false;
    if (m_pShot && !m_pShot->Admits(node->GetAttackGroup() == m_pShot->GetAttackGroup())) return false;

    const auto* actor = As<Actor>(node);
    if (!LockSearcher::CanDoLockHitState(actor) || !IsInLane(*node, condition.lockRode)) return false;
    if (!m_pGame->OnLockHitTargetCondition(m_pCaller, node, m_Limits.type, condition.condition, condition.param))
        return false;
    if ((actor && !MeetsCondition(*actor, condition)) || !IsRelated(*node, condition.param.x)) return false;

    record = KeysOf(*node, offset);
    return true;
}

bool CandidateTest::IsFilteredOut(const AWorldNode& node) const {
    if (m_Limits.filterFlags == 0) return false;

    auto hasBit = [&](auto bit) { return (m_Limits.filterFlags >> (static_cast<int>(bit) & 31) & 1) != 0; };
    switch (node.GetActorType()) {
    case EActorType::Summon: return hasBit(ELockFilter::Summon);
    case EActorType::Monster: return hasBit(node.GetExternType());
    case EActorType::Player: return hasBit(ELockFilter::Hero);
    default: return false;
    }
}

bool CandidateTest::IsInLane(AWorldNode& node, int16_t selector) const {
    if (selector == LockSearcher::ALL_ROADE_INDEX) return true;
    const int lane = selector == LockSearcher::CUR_ROADE_INDEX ? m_nLane : selector;

    // A wide actor stands in several lanes.
    const auto* actor = As<Actor>(&node);
    const ActionStateGraph* graph = actor ? actor->GetActionStateGraph() : nullptr;
    const FFloat halfWidth = graph ? graph->GetMaxTargetZoom() : FFloat::zero;
    if (halfWidth <= 0) return m_pGame->CalcInRode(&node, FVector3::zero) == lane;
    return m_pGame->CalcInRode(&node, {-halfWidth, 0, 0}) <= lane &&
        lane <= m_pGame->CalcInRode(&node, {halfWidth, 0, 0});
}

bool CandidateTest::MeetsCondition(const Actor& actor, const LockParam& condition) const {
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
    default: return true;
    }
}

bool CandidateTest::IsRelated(const AWorldNode& node, int configID) const {
    auto isEnemy = [&] { return AttackFrameUtil::CU_IsAttack(m_pCaller, &node); };
    auto isFriend = [&] { return AttackFrameUtil::CU_IsFriend(m_pCaller, &node); };
    auto hasConfig = [&] { return node.GetConfigID() == static_cast<uint32_t>(configID); };

    using enum ELockHitType;
    switch (m_Limits.type) {
    case AllEnemy:
    case Enemy: return isEnemy() && IsInView(node);
    case TeamMember:
    case Team: return isFriend();
    case FriendConfigIDActor: return isFriend() && hasConfig();
    case EnemyConfigIDActor: return IsInView(node) && isEnemy() && hasConfig();
    case LastAttackHitFriend: return !isEnemy();
    case LastAttackHitEnemy: return !isFriend();
    case Monster: return IsInView(node);
    default: return true;
    }
}

bool CandidateTest::IsInView(const AWorldNode& node) const {
    if (m_bLooksAhead && FVector3::Dot(m_pCaller->GetDirection(), node.GetPosition() - m_Position) < 0) return false;
    return !node.IsTerrainBelow();
}

SearchActor CandidateTest::KeysOf(AWorldNode& node, const FVector3& offset) const {
    const auto* actor = As<Actor>(&node);
    const int64_t teamIndex = actor ? actor->GetActorParameter()->GetTeamIndex() : 0;
    auto key = [&](int value) { return teamIndex << 32 | static_cast<uint32_t>(value); };

    SearchActor record{.pNode = &node};
    record.rode = key(m_pGame->CalcInRode(&node, FVector3::zero));
    record.sqrtDistance = key((offset.sqrMagnitude() * 100).ToInt());
    record.charm = teamIndex << 48 | int64_t{static_cast<uint16_t>(offset.z.ToInt())} << 32 |
        int64_t{node.HasBuffEffect(EBuffEffectBit::Charm)} << 16 | node.GetAttackGroup();
    if (!actor) return record;

    const ActorParameter& sheet = *actor->GetActorParameter();
    const ActorRuntimeParameter& pools = sheet.GetRuntimeParam();
    record.HpRate = key((pools.GetHpRate() * CommonUtility::WAN_VALUE).ToInt());
    record.Hp = key(pools.hp);
    record.Sp = key((pools.GetSpRate() * CommonUtility::WAN_VALUE).ToInt());
    record.Attack = key((sheet.GetAttr(EAttrType::Attack) * 100).ToInt());
    return record;
}

}

bool LockSearcher::CanBeTarget(const AWorldNode& caller, const AWorldNode& node, ELockHitType type) {
    if (type != ELockHitType::DeadTeamMember) return node.IsCanLogic();
    return node.IsKilled() && !node.IsDestroy() && node.GetAttackGroup() == caller.GetAttackGroup();
}

bool LockSearcher::CanDoLockHitState(const Actor* pActor) {
    if (!pActor) return true;
    if (!pActor->IsVisible()) return false;

    const EActionStateType state = pActor->GetCurrentActionStateType();
    if (state == EActionStateType::Enter || state == EActionStateType::Flee) return false;
    if (!pActor->IsOnHit()) return BuffUtil::CanLockHit(pActor);
    return !pActor->HasSpeedXZ() && pActor->GetSkill() && pActor->GetSkill()->CanLookHitFlyTarget();
}

bool LockSearcher::Search(AWorldNode* pCallNode, SearchActor& searcher, AWorldNode* pNode, FFloat maxDist,
    ELockHitType eLockType, ELockHitCondition eCondition, Vector3Int ConditionParam, int16_t rodeLock, bool lockHeight,
    FFloat minLockHeight, FFloat maxLockHeight, uint32_t lockFilterFlags) {
    const CandidateTest test(
        pCallNode, {eLockType, maxDist, lockHeight, minLockHeight, maxLockHeight, lockFilterFlags});
    return test.Accepts(pNode, {eCondition, ConditionParam, rodeLock}, searcher);
}

ELockHitCondition LockSearcher::Searchs(AWorldNode* pCallNode, ELockHitType eLockType, Catches& vCatchs,
    const LockParam& param, int nMaxCount, const Nodes& vMap, FFloat maxDist, bool lockHeight, FFloat minLockHeight,
    FFloat maxLockHeight, uint32_t lockFilterFlags) {
    return Searchs(pCallNode, eLockType, vCatchs, std::span(&param, 1), nMaxCount, vMap, maxDist, lockHeight,
        minLockHeight, maxLockHeight, lockFilterFlags);
}

ELockHitCondition LockSearcher::Searchs(AWorldNode* pCallNode, ELockHitType eLockType, Catches& vCatchs,
    std::span<const LockParam> vParams, int, const Nodes& vMap, FFloat maxDist, bool lockHeight, FFloat minLockHeight,
    FFloat maxLockHeight, uint32_t lockFilterFlags) {
    const CandidateTest test(
        pCallNode, {eLockType, maxDist, lockHeight, minLockHeight, maxLockHeight, lockFilterFlags});

    auto acceptsAny = [&](LockParam condition, int16_t lane) {
        const size_t before = vCatchs.size();
        condition.lockRode = lane;
        SearchActor record;
        for (AWorldNode* node : vMap)
            if (test.Accepts(node, condition, record)) vCatchs.push_back(record);
        return vCatchs.size() > before;
    };

    for (const LockParam& condition : vParams) {
        const bool isFound = condition.lockRode == FIRST_CUR_EMPTY_USEALL_ROADE_INDEX
            ? acceptsAny(condition, CUR_ROADE_INDEX) || acceptsAny(condition, ALL_ROADE_INDEX)
            : acceptsAny(condition, condition.lockRode);
        if (isFound) return condition.condition;
    }
    return ELockHitCondition::None;
}

}
