#pragma once

#include "battle/combat/actors/GameActorAgent.h"
#include "battle/combat/links/LinkerNodes.h"

namespace morvane {

class IPathSearcher;

enum class EAILogicType : int32_t { None = 0, Search = 1, GoTarget = 2, Attack = 3, Hited = 4 };

// The agent of actors that move and fight by themselves. Its built-in AI goes to the targets of the skill that the
// skill book has prepared, until one is in reach; the book starts the attack. Without targets it can follow another
// node.
//
//     None -> Search or GoTarget -> Attack, for as long as a target is in reach -> None
//
// The AI is in RunerAI.cpp, the links in RunerLinks.cpp.
class RunerAgent : public GameActorAgent {
    TYPE(RunerAgent, GameActorAgent)
public:
    static constexpr size_t MaxLastAttackers = 5;

    void Reset() override;

    // ---- The built-in AI. The actor switches it with its AI, Logic and Active flags.

    void OnAIToggle(bool bEnable) override { EnableAILogic(bEnable); }
    void EnableAILogic(bool bEnable) { m_bAITypeLogic = bEnable; }
    bool IsAILogic() const { return m_bAITypeLogic; }
    void EnableAIType(EAILogicType aiType, bool bEnable); // a disabled state is passed through
    bool IsEnableAIType(EAILogicType aiType) const { return m_nAITypeFlags & BitOf(aiType); }
    void SetAIType(EAILogicType aiType) { m_nAITypeLogic = aiType; }
    EAILogicType GetAIState() const { return m_nAITypeLogic; }
    bool IsAICanDoAttacking() const override; // always, if only the actor's AI graph controls it
    void StopAttackAction() {}

    // Whether the target is between the actor's least and greatest attack distance, or on the same spot. The bodies'
    // radii do not count, as they do not in the hit test.
    bool CanDoAttackDistance(const AWorldNode* target) const;

    // ---- Targets: the AI's, and with `bLogic` those of the running state's events

    void AddLockTarget(AWorldNode* pActor, bool bClear, bool bLogic) override;
    LockTargets* GetLockTargets(bool /*isEmptyReLock*/) override { return &m_vLogicLockTargets; }
    void ClearLockTargets() override;
    bool HasTargets() const override { return !m_vLockTargets.empty() || !m_vLogicLockTargets.empty(); }
    LockTargets* GetLastAttackHits() override; // the living ones, oldest first

    // `fFollowSpeed` is the share of the way that it covers in a second. Null ends the following.
    void FollowTarget(
        AWorldNode* pNode, FFloat fFollowSpeed, const FVector3& offsetPos, const FVector3& offsetRotate) override;
    AWorldNode* GetFollowTarget() const override { return m_pFollowTarget.Get(); }

    // ---- Links. Both always exist, whatever `bAutoNew` says.

    // Its nodes also take a share of each hit on the actor. The rate is its user data, a Variable1 with a float.
    LinkerNodes* GetDamagerLinker(bool /*bAutoNew*/) { return &m_pDamageLinker; }
    bool HasLinking() const { return m_pDamageLinker.IsValid(); }
    // The actors that have an Imprison buff from this one. It can do nothing else while it holds them.
    LinkerNodes* GetImprisonLinker(bool /*bAutoNew*/) { return &m_pImprisonActors; }
    bool IsImprisonHolding() const override { return m_pImprisonActors.IsValid(); }

    // ---- What happens to the actor

    void OnKilled() override;
    void OnBeginBuffer(BufferState* buff) override;
    bool BeforeStateBegin(ActionState* pState) override;
    void AfterStateEnd(ActionState* pState, float fadeEndTime) override;
    void PrepareEvent(ActionState& state, ActionEvent& event) override;
    void OnBeginAttacked(ActionState* pState, Skill* skill) override;
    void OnHited(Actor* pAttacker, EDamageType type, int finalValue) override;

protected:
    void InnerUpdate(FFloat fTime) override;
    void UpdateAI(FFloat fTime);
    void OnUpdateAI(FFloat fTime);
    void UpdateDirection(const FVector3& dir);
    void Walk(const FVector3& speed);
    void StandStill();

    Ref<AWorldNode> m_pCurrentGoToTarget;

private:
    static uint32_t BitOf(EAILogicType aiType) { return 1u << (static_cast<uint32_t>(aiType) & 31); }

    void RecordCooldown(const ActionState& state, ActionEvent& event);

    // RunerLinks.cpp
    void ClearLinks();
    void UpdateLinks(float step);
    void UpdateHold(float step);
    void PassHitOn(Actor* pAttacker, int finalValue);

    // RunerAI.cpp
    EAILogicType StepAI();
    EAILogicType StepSearch();
    EAILogicType StepGoTarget();
    EAILogicType StepAttack();
    void DropLostTargets();
    AWorldNode* FindNearestTarget() const;
    bool HasArrived(const AWorldNode& target) const;
    void Approach(AWorldNode& target);
    void RequestPath(AWorldNode& target);
    void GoStraight();
    void OnSearchPathCallback(IPathSearcher& search);
    bool IsOnPath() const;
    bool IsPathOver();
    void LeaveOwnPath();
    void EndOwnWalk();
    void Follow(FFloat fTime);
    FVector3 FlatWayTo(const AWorldNode& target) const;

    bool m_bAITypeLogic = false, m_bCanAttacker = false;
    EAILogicType m_nAITypeLogic = EAILogicType::None;
    uint32_t m_nAITypeFlags = ~0u;
    Ref<IPathSearcher> m_pPathSearcher; // the search that it waits for
    OwnRun m_SearchedRun;               // along the path that was found
    FVector3 m_vPathEnd;                // where the target was when its path was searched
    bool m_bHeldUp = false;             // on its own path, at the last step
    std::optional<FVector3> m_OwnWalk;  // the speed that the AI has ordered last

    LockTargets m_vLockTargets, m_vLogicLockTargets, m_vLastAttackerHits;

    Ref<AWorldNode> m_pFollowTarget;
    FVector3 m_fFollowPositionOffset, m_fFollowRotateOffset;
    FFloat m_fFollowSpeed;

    LinkerNodes m_pLinker; // only drawn: to the givers of its Link buffs
    LinkerNodes m_pDamageLinker, m_pImprisonActors;
};

}
