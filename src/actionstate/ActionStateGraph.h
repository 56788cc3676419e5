#pragma once

#include "actionstate/ActionGraphData.h"
#include "actionstate/ActionStateStance.h"
#include "actionstate/SucceedAction.h"
#include "framework/instance/Slot.h"

namespace morvane {

struct ActionStateCB;
struct IBodyPart;
struct IBodyPartBinder;

// One actor's own states, grouped into stances, with the rules of which state may interrupt or follow which, and the
// slots and body parts of its model. ActionStateManager builds it; the actor owns it and gives it back with
// ActionNewPool::FreeActionStateGraph.
//
//     ActionState* next = graph->GetActionState(EActionStateType::AttackGround, 2, true);
//     if (next && graph->CanCancleTargetActionState(next, running)) ...
//
// A lookup that inherits tries the parent stance when it finds nothing, and so on. An unknown parent or a cycle ends
// the search.
class ActionStateGraph : public Object {
    TYPE(ActionStateGraph, Object)
public:
    using CancelMap = OrderedMap<uint32_t, OrderedSet<uint32_t>>; // by state kind key: the kinds that it may cancel
    using Successors = std::array<SucceedAction, static_cast<size_t>(ESucceedActionState::Count)>;
    using SucceedMap = OrderedMap<const ActionState*, Successors>;
    using BodyParts = OrderedMap<uint32_t, Ref<IBodyPart>>;

    ActionStateGraph();
    ~ActionStateGraph() override;

    // ---- Finding states

    ActionState* FindActionState(
        const std::string& strAction, bool bFindInStance, bool bInherit) const; // always inherits
    ActionState* FindActionState(uint32_t dwID, bool bFindInStance, bool bInherit) const;
    ActionState* GetSingleActionState(EActionStateType eType, bool bInherit) const {
        return InnerGetSingleActionState(m_pCurrentsStance, eType, bInherit);
    }
    // The tag only matters for list types.
    ActionState* GetActionState(EActionStateType eType, uint32_t tag, bool bInherit) const {
        return InnerGetActionState(m_pCurrentsStance, eType, tag, bInherit);
    }
    ActionState* GetActionStateByStance(const std::string& stance, EActionStateType eType, uint32_t tag) const {
        return InnerGetActionState(FindStance(stance), eType, tag, false);
    }
    ActionState* InnerGetSingleActionState(
        const ActionStateStance* pStance, EActionStateType eType, bool bInherit) const;
    ActionState* InnerGetActionState(
        const ActionStateStance* pStance, EActionStateType eType, uint32_t tag, bool bInherit) const;
    const ActionStateStance::States* GetMultiTypeActionStateList(
        EActionStateType eType, const ActionStateStance* pStance = nullptr) const;
    // The next step of a combo: the state with that tag whose priority is the lowest above `nCanclePriority`, or a
    // dummy. `hasTan` tells whether any state but a dummy has the tag.
    ActionState* GetTypeActionTagPriority(
        EActionStateType eType, uint32_t nTag, int nCanclePriority, bool& hasTan) const;

    const ActionStateStance::StatesByID& GetActionStateIDMap() const { return m_mActionStateID; }
    const ActionStateStance::StatesByName& GetActionStateMap() const { return m_mActionState; }
    const ActionStateStance::StatesByID& GetCurrentStanceActionStateIDMap() const;
    const ActionStateStance::StatesByName& GetCurrentStanceActionStateMap() const;

    // ---- Decisions

    // Whether `pDoState` may interrupt the running state `pState`.
    bool CanCancleTargetActionState(const ActionState* pDoState, const ActionState* pState) const;
    // The same by the cancel maps alone, without priorities and windows.
    bool CanCancleTargetActionState(
        EActionStateType eDoStateType, uint32_t nDoStateTag, const ActionState* pState) const;

    // Both set the override loop count of the states they return. One successor is drawn from the engine's random
    // source.
    ActionState* GetSucceedActionState(const ActionState* pState, ESucceedActionState eState);
    const SucceedAction::Items* GetSucceedActionStates(const ActionState* pState, ESucceedActionState eState);

    CancelMap& GetActionStateCancleMap() { return m_mCancle; }
    SucceedMap& GetSucceedActionStateMap() { return m_mSucceed; }

    // ---- Stances

    ActionStateStance* GetCurrentStance() const { return m_pCurrentsStance; }
    ActionStateStance* FindStance(const std::string& strStance) const;
    const OrderedMap<std::string, ActionStateStance*>& GetActionStateStanceMap() const { return m_mStance; }
    bool SwitchStance(const std::string& strStance); // returns whether the stance changed
    bool SwitchFisrtStance();

    // Returns the existing one if the name is taken.
    ActionStateStance* NewStance(const std::string& strStance, const std::string& strInheritStance);
    // Takes ownership, also if the name is taken.
    void AddStance(const std::string& strStance, ActionStateStance* pStance);
    // A deleted stance lives until the graph is recycled.
    void DelStance(const std::string& strStance) { m_mStance.Remove(strStance); }
    void DelStance(const ActionStateStance* pStance);
    void ReNameStance(std::string strOld, std::string strNew);

    FFloat GetRunSpeed() const { return InnerGetRunSpeed(m_pCurrentsStance); }
    FFloat GetFastRunSpeed() const { return InnerGetFastRunSpeed(m_pCurrentsStance); }
    FFloat GetJumpHorizenSpeed() const { return InnerGetJumpHorizenSpeed(m_pCurrentsStance); }
    FFloat GetJumpVerticalSpeed() const { return InnerGetJumpVerticalSpeed(m_pCurrentsStance); }
    FFloat GetTurnTime() const { return m_pCurrentsStance ? m_pCurrentsStance->_fTurnSpeed : FFloat::zero; }
    FFloat InnerGetRunSpeed(const ActionStateStance* pStance) const;
    FFloat InnerGetFastRunSpeed(const ActionStateStance* pStance) const;
    FFloat InnerGetJumpHorizenSpeed(const ActionStateStance* pStance) const;
    FFloat InnerGetJumpVerticalSpeed(const ActionStateStance* pStance) const;

    void SetRunSpeed(FFloat value) { SetStanceValue(&ActionStateStance::_fRunSpeed, value); }
    void SetFastRunSpeed(FFloat value) { SetStanceValue(&ActionStateStance::_fFastRunSpeed, value); }
    void SetJumpHorizenSpeed(FFloat value) { SetStanceValue(&ActionStateStance::_fJumpHorizenSpeed, value); }
    void SetJumpVerticalSpeed(FFloat value) { SetStanceValue(&ActionStateStance::_fJumpVerticalSpeed, value); }
    void SetTurnTime(FFloat value) { SetStanceValue(&ActionStateStance::_fTurnSpeed, value); }

    // ---- Settings of the kind

    const std::string& GetName() const { return m_Settings.name; }
    void SetName(const std::string& value) { m_Settings.name = value; }
    const std::string& GetActionTempleteName() const { return m_Settings.templateName; }
    void SetActionTempleteName(const std::string& value) { m_Settings.templateName = value; }
    bool IsUnBlowUp() const { return m_Settings.unBlowUp; }
    void SetUnBlowUp(bool value) { m_Settings.unBlowUp = value; }
    bool IsHardBody() const { return m_Settings.hardBody; }
    void SetHardBody(bool value) { m_Settings.hardBody = value; }
    bool IsFixRotation() const { return m_Settings.fixRotation; }
    void SetFixRotation(bool value) { m_Settings.fixRotation = value; }
    FFloat GetObjectScale() const { return m_Settings.objectScale; }
    void SetObjectScale(FFloat value) { m_Settings.objectScale = value; }
    FFloat GetPhysicsPushForce() const { return m_Settings.physicsPushForce; }
    void SetPhysicsPushForce(FFloat value) { m_Settings.physicsPushForce = value; }
    FFloat GetPhysicsRadius() const { return m_Settings.physicsRadius; }
    void SetPhysicsRadius(FFloat value) { m_Settings.physicsRadius = value; }
    FFloat GetPhysicsGravity() const { return m_Settings.physicsGravity; }
    void SetPhysicsGravity(FFloat value) { m_Settings.physicsGravity = value; }
    FFloat GetFallingSpeed() const { return m_Settings.fallingSpeed; }
    void SetFallingSpeed(FFloat value) { m_Settings.fallingSpeed = value; }
    FFloat GetGlobalSpeedScale() const { return m_Settings.globalSpeedScale; }
    void SetGlobalSpeedScale(FFloat value) { m_Settings.globalSpeedScale = value; }
    FFloat GetMaxJumpHeight() const { return m_Settings.maxJumpHeight; }
    void SetMaxJumpHeight(FFloat value) { m_Settings.maxJumpHeight = value; }
    FFloat GetCapsuleCollisionRadius() const { return m_Settings.capsuleCollisionRadius; }
    void SetCapsuleCollisionRadius(FFloat value) { m_Settings.capsuleCollisionRadius = value; }
    FFloat GetCapsuleCollisionHeight() const { return m_Settings.capsuleCollisionHeight; }
    void SetCapsuleCollisionHeight(FFloat value) { m_Settings.capsuleCollisionHeight = value; }
    FFloat GetMinAttackDistance() const { return m_Settings.minAttackDistance; }
    void SetMinAttackDistance(FFloat value) { m_Settings.minAttackDistance = value; }
    FFloat GetMaxAttackDistance() const { return m_Settings.maxAttackDistance; }
    void SetMaxAttackDistance(FFloat value) { m_Settings.maxAttackDistance = value; }
    FFloat GetMaxTargetDistance() const { return m_Settings.maxTargetDistance; }
    void SetMaxTargetDistance(FFloat value) { m_Settings.maxTargetDistance = value; }
    FFloat GetMaxTargetZoom() const { return m_Settings.maxTargetZoom; }
    void SetMaxTargetZoom(FFloat value) { m_Settings.maxTargetZoom = value; }
    EActorCollisionType GetCollisionType() const { return m_Settings.collisionType; }
    void SetCollisionType(EActorCollisionType value) { m_Settings.collisionType = value; }
    const FVector3& GetBoxCollisionExtrude() const { return m_Settings.boxCollisionExtrude; }
    void SetBoxCollisionExtrude(const FVector3& value) { m_Settings.boxCollisionExtrude = value; }
    int GetAIID() const { return m_Settings.aiID; }
    void SetAIID(int value) { m_Settings.aiID = value; }
    float GetFootShadowScale() const { return m_Settings.footShadowScale; }
    void SetFootShadowScale(FFloat value) { m_Settings.footShadowScale = value.ToFloat(); }

    // Both are shared with the graph data, and may be null.
    const std::vector<StateFrame>* GetStateFrames() const { return m_Settings.stateFrames; }
    void SetStateFrames(const std::vector<StateFrame>* vFrames) { m_Settings.stateFrames = vFrames; }
    const std::vector<SlotAvatar>* GetSlotAvatars() const { return m_Settings.slotAvatars; }
    void SetSlotAvatars(const std::vector<SlotAvatar>* vAvatars) { m_Settings.slotAvatars = vAvatars; }
    const StateFrame* GetStateFrame(uint32_t nFrameID) const;

    // ---- Slots and body parts of the model

    void SetSlots(const std::vector<Slot>& vSlots);
    void AddSlot(const std::string& slot, Transform* pSlot);
    const Slot& FindSlot(std::string_view slot) const; // Slot::DEFALUE if there is none
    const OrderedMap<std::string, Slot>& GetSlots() const { return m_mSlots; }

    void SetBodyParts(const IBodyPartBinder* binder); // null drops them
    const BodyParts& GetBodyParts() const { return m_vBodyParts; }
    IBodyPart* GetBodyPartFrameByBodyID(uint32_t bodyId) const;
    IBodyPart* GetBodyPartFrameBySlot(std::string_view slot) const;
    void BorenBodyByID(uint32_t bodyId);

    // ---- Callbacks and life cycle

    void RegisterCB(ActionStateCB* pCallback);
    void UnregisterCB(ActionStateCB* pCallback);
    void CollectPreload(std::vector<std::string>& vList, std::set<std::string>& vAssets);

    void Reset(); // resets the states, which drops their callbacks, and the body parts
    void Destroy() override;
    void Recyle(); // returns the graph to its framework's pool

    AFramework* GetFramework() const { return m_pFramework.Get(); }

private:
    friend class ActionGraphBuilder;
    friend class ActionNewPool;
    friend class ActionStateManager;

    struct Settings {
        std::string name, templateName;
        bool unBlowUp = false, hardBody = false, fixRotation = false;
        FFloat objectScale = 1;
        float footShadowScale = 1;
        FFloat physicsPushForce = 1, physicsRadius = FFloat::half, physicsGravity = CommonUtility::GTRAVITY_VALUE;
        FFloat fallingSpeed = 1, globalSpeedScale = 1, maxJumpHeight = 50;
        EActorCollisionType collisionType = EActorCollisionType::NONE;
        FVector3 boxCollisionExtrude;
        FFloat capsuleCollisionRadius, capsuleCollisionHeight;
        FFloat minAttackDistance = -1, maxAttackDistance = -1, maxTargetDistance = -1, maxTargetZoom = -1;
        int aiID = 0;
        const std::vector<StateFrame>* stateFrames = nullptr;
        const std::vector<SlotAvatar>* slotAvatars = nullptr;
    };

    template<class Visit> void WalkStances(const ActionStateStance* pStance, bool bInherit, Visit visit) const;
    template<class Find> ActionState* FindInStances(const ActionStateStance* pStance, bool bInherit, Find find) const;
    template<class Visit> bool ForEachState(Visit visit);
    FFloat InheritedSpeed(const ActionStateStance* pStance, FFloat ActionStateStance::*speed) const;
    void SetStanceValue(FFloat ActionStateStance::*member, FFloat value);
    bool IsInCancelMaps(uint32_t doKey, const ActionState& running) const;
    SucceedAction* FindSuccessors(const ActionState* pState, ESucceedActionState eState);
    void AddState(ActionStateStance& stance, ActionState* pState);

    Settings m_Settings;
    std::vector<std::shared_ptr<const void>> m_vSources; // keeps the loaded data alive across a reload
    std::vector<std::unique_ptr<ActionStateStance>> m_vOwnedStances;
    OrderedMap<std::string, ActionStateStance*> m_mStance;
    ActionStateStance* m_pCurrentsStance = nullptr;
    ActionStateStance::StatesByID m_mActionStateID;
    ActionStateStance::StatesByName m_mActionState;
    CancelMap m_mCancle;
    SucceedMap m_mSucceed;
    OrderedMap<std::string, Slot> m_mSlots;
    BodyParts m_vBodyParts;
    Ref<AFramework> m_pFramework; // set by its pool
};

}
