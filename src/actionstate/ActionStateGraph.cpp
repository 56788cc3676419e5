/*
 * Looks up an actor's states by name, id or type, and decides which may interrupt or follow
 * another. Many lookups start at m_pCurrentsStance and go through WalkStances, which visits a
 * stance and then its parents by name, so they find nothing until a stance is current. AddState
 * enters a state both in its stance and in the maps of the whole graph, which serve the lookups
 * outside the stances. The maps hold plain pointers, while m_vOwnedStances owns the stances;
 * Recyle therefore clears the maps first.
 */
#include "actionstate/ActionStateGraph.h"

#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actionstate/IBodyPart.h"
#include "framework/module/AFramework.h"

namespace morvane {

REGISTER(ActionStateGraph)

ActionStateGraph::ActionStateGraph() = default;
ActionStateGraph::~ActionStateGraph() = default;

// ---- Finding states

// Visits a stance and its parents until `visit` returns true. A chain cannot be longer than the number of stances.
template<class Visit>
void ActionStateGraph::WalkStances(const ActionStateStance* pStance, bool bInherit, Visit visit) const {
    // Allows one visit more than there are named stances, as the first stance may have been
    // deleted and so be missing from m_mStance. Two stances that name each other as parents end
    // the walk after 3 visits.
    for (size_t depth = 0; pStance && depth <= m_mStance.Count(); ++depth) {
        if (visit(*pStance) || !bInherit) return;
        pStance = FindStance(pStance->_strInheritStance);
    }
}

template<class Find>
ActionState* ActionStateGraph::FindInStances(const ActionStateStance* pStance, bool bInherit, Find find) const {
    ActionState* found = nullptr;
    WalkStances(pStance, bInherit, [&](const ActionStateStance& stance) {
        found = find(stance);
        return found != nullptr;
    });
    return found;
}

ActionState* ActionStateGraph::FindActionState(const std::string& strAction, bool bFindInStance, bool) const {
    if (strAction.empty()) return nullptr;
    if (!bFindInStance) return m_mActionState.FindOrNull(strAction);
    return FindInStances(m_pCurrentsStance, true,
        [&](const ActionStateStance& stance) { return stance._mActionState.FindOrNull(strAction); });
}

ActionState* ActionStateGraph::FindActionState(uint32_t dwID, bool bFindInStance, bool bInherit) const {
    if (!bFindInStance) return m_mActionStateID.FindOrNull(dwID);
    return FindInStances(m_pCurrentsStance, bInherit,
        [&](const ActionStateStance& stance) { return stance._mActionStateId.FindOrNull(dwID); });
}

ActionState* ActionStateGraph::InnerGetSingleActionState(
    const ActionStateStance* pStance, EActionStateType eType, bool bInherit) const {
    if (eType == EActionStateType::None) return nullptr;

    return FindInStances(pStance, bInherit, [&](const ActionStateStance& stance) {
        // The list goes before the single state, and both go before a parent stance.
        const ActionStateStance::States* list = stance.FindList(eType);
        return list && !list->empty() ? list->front() : stance._vSingleTypeAction[static_cast<size_t>(eType)];
    });
}

ActionState* ActionStateGraph::InnerGetActionState(
    const ActionStateStance* pStance, EActionStateType eType, uint32_t tag, bool bInherit) const {
    if (eType == EActionStateType::None) return nullptr;

    return FindInStances(pStance, bInherit, [&](const ActionStateStance& stance) {
        // If no state in the list has the tag, the stance's single state is taken without a look
        // at its tag. It also wins over a parent's state that does have the tag, because the walk
        // stops at the first state found.
        if (const ActionStateStance::States* list = stance.FindList(eType))
            for (ActionState* state : *list)
                if (state->GetCore()->tag == tag) return state;
        return stance._vSingleTypeAction[static_cast<size_t>(eType)];
    });
}

const ActionStateStance::States* ActionStateGraph::GetMultiTypeActionStateList(
    EActionStateType eType, const ActionStateStance* pStance) const {
    // Null means the current stance. Parents are not tried, even if one of them has such a list.
    if (!pStance) pStance = m_pCurrentsStance;
    return pStance ? pStance->FindList(eType) : nullptr;
}

ActionState* ActionStateGraph::GetTypeActionTagPriority(
    EActionStateType eType, uint32_t nTag, int nCanclePriority, bool& hasTan) const {
    hasTan = false;
    ActionState* best = nullptr;

    WalkStances(m_pCurrentsStance, true, [&](const ActionStateStance& stance) {
        const ActionStateStance::States* list = stance.FindList(eType);
        if (!list) return true;

        for (ActionState* state : *list) {
            if (state->GetCore()->tag != nTag) continue;
            // A dummy replaces a state already chosen from this list and ends the scan of the
            // list, without setting hasTan itself.
            if (state->IsDummy()) {
                best = state;
                break;
            }

            hasTan = true;
            // The lowest priority above the limit wins: of 1, 2 and 4 with a limit of 1, the state
            // with 2 is chosen. On a tie the earlier one stays. hasTan is set before this test, so
            // it also reports a tag whose states are all at or below the limit.
            const int priority = state->GetCore()->cancle_priority;
            if (priority > nCanclePriority && (!best || priority < best->GetCore()->cancle_priority)) best = state;
        }
        return false;
    });
    return best;
}

const ActionStateStance::StatesByID& ActionStateGraph::GetCurrentStanceActionStateIDMap() const {
    assert(m_pCurrentsStance);
    return m_pCurrentsStance->_mActionStateId;
}

const ActionStateStance::StatesByName& ActionStateGraph::GetCurrentStanceActionStateMap() const {
    assert(m_pCurrentsStance);
    return m_pCurrentsStance->_mActionState;
}

// The state must have its core by now, as the core's name and id become the keys.
void ActionStateGraph::AddState(ActionStateStance& stance, ActionState* pState) {
    stance.AddState(pState);
    m_mActionState.Add(pState->GetCore()->name, pState);
    m_mActionStateID.Add(pState->GetCore()->id, pState);
}

// BindFrames calls this for each frame of a core and passes a null result on to the bound frame.
// If an id occurs twice, the first frame counts.
const StateFrame* ActionStateGraph::GetStateFrame(uint32_t nFrameID) const {
    if (GetStateFrames())
        for (const StateFrame& frame : *GetStateFrames())
            if (frame.id == nFrameID) return &frame;
    return nullptr;
}

// ---- Decisions

bool ActionStateGraph::CanCancleTargetActionState(const ActionState* pDoState, const ActionState* pState) const {
    // With nothing running, even a null pDoState is allowed.
    if (!pState) return true;
    if (!pDoState) return false;

    const ActionStateCore& running = *pState->GetCore();
    // The hit and window conditions come first, so neither a higher priority nor a cancel map gets
    // past them.
    if (running.cancle_on_hit && pState->GetHitActorCount() == 0) return false;

    const FFloat time = pState->GetDelta();
    // The begin is inclusive and the end exclusive: a window from 2 to 5 accepts time 2 and
    // refuses time 5.
    if (running.HasCancleWindow() && (time < running.cancle_begin || time >= running.cancle_end)) return false;

    // An equal priority is not enough: 3 over 3 still needs an entry in a cancel map.
    if (running.cancle_priority < pDoState->GetCore()->cancle_priority) return true;
    return IsInCancelMaps(ActionStateManager::BuildActionKey(pDoState), *pState);
}

bool ActionStateGraph::CanCancleTargetActionState(
    EActionStateType eDoStateType, uint32_t nDoStateTag, const ActionState* pState) const {
    if (eDoStateType == EActionStateType::Count) return false;
    return !pState || IsInCancelMaps(ActionStateManager::BuildActionKey(eDoStateType, nDoStateTag), *pState);
}

bool ActionStateGraph::IsInCancelMaps(uint32_t doKey, const ActionState& running) const {
    // The state to start selects the set, and the running state must be in it. The graph's map and
    // the global one add up: either can allow the change, and neither can forbid what the other
    // allows.
    auto allows = [&](const CancelMap& map) {
        const OrderedSet<uint32_t>* kinds = map.Find(doKey);
        return kinds && kinds->Has(ActionStateManager::BuildActionKey(&running));
    };
    return allows(m_mCancle) || allows(ActionStateManager::getInstance().GlobalCancelStates());
}

// Returns null unless the entry has items for the current stance.
SucceedAction* ActionStateGraph::FindSuccessors(const ActionState* pState, ESucceedActionState eState) {
    Successors* successors = eState < ESucceedActionState::Count ? m_mSucceed.Find(pState) : nullptr;
    if (!successors) return nullptr;

    SucceedAction& entry = (*successors)[static_cast<size_t>(eState)];
    const SucceedAction::Items* items = entry.GetStance(m_pCurrentsStance, false);
    return items && !items->empty() ? &entry : nullptr;
}

ActionState* ActionStateGraph::GetSucceedActionState(const ActionState* pState, ESucceedActionState eState) {
    SucceedAction* entry = FindSuccessors(pState, eState);
    if (!entry) return nullptr;

    // Neither null nor empty, as FindSuccessors has checked this entry for the same stance.
    const SucceedAction::Items& items = *entry->GetStance(m_pCurrentsStance, false);
    ActionState* next = items[CommonUtility::GetRandomInt(0, static_cast<int>(items.size()))].pState;
    // A negative loop leaves the state's loop count alone, while 0 is set like a positive one.
    if (next && entry->loop >= 0) next->SetOverrideLoop(entry->loop);
    return next;
}

const SucceedAction::Items* ActionStateGraph::GetSucceedActionStates(
    const ActionState* pState, ESucceedActionState eState) {
    SucceedAction* entry = FindSuccessors(pState, eState);
    if (!entry) return nullptr;

    const SucceedAction::Items* items = entry->GetStance(m_pCurrentsStance, false);
    // The choice is left to the caller, so the loop count goes to each state in the list.
    for (const SucceedAction::Item& item : *items)
        if (item.pState && entry->loop >= 0) item.pState->SetOverrideLoop(entry->loop);
    return items;
}

// ---- Stances

ActionStateStance* ActionStateGraph::FindStance(const std::string& strStance) const {
    return strStance.empty() ? nullptr : m_mStance.FindOrNull(strStance);
}

bool ActionStateGraph::SwitchStance(const std::string& strStance) {
    ActionStateStance* stance = FindStance(strStance);
    if (!stance || stance == m_pCurrentsStance) return false;

    m_pCurrentsStance = stance;
    return true;
}

bool ActionStateGraph::SwitchFisrtStance() { return !m_mStance.IsEmpty() && SwitchStance(m_mStance.begin()->first); }

ActionStateStance* ActionStateGraph::NewStance(const std::string& strStance, const std::string& strInheritStance) {
    // A known stance keeps its parent, and strInheritStance is ignored.
    if (ActionStateStance* known = m_mStance.FindOrNull(strStance)) return known;

    ActionStateStance* stance = m_pFramework->shareParams().actioNewPool().MallocActionStateStance();
    stance->_strName = strStance;
    stance->_strInheritStance = strInheritStance;
    AddStance(strStance, stance);
    return stance;
}

void ActionStateGraph::AddStance(const std::string& strStance, ActionStateStance* pStance) {
    if (!pStance) return;

    // A stance may be added again under a second name, but it must keep a single owner or it would
    // be freed twice.
    auto isThis = [pStance](const auto& owned) { return owned.get() == pStance; };
    if (std::ranges::none_of(m_vOwnedStances, isThis)) m_vOwnedStances.emplace_back(pStance);
    m_mStance.Add(strStance, pStance);
}

void ActionStateGraph::DelStance(const ActionStateStance* pStance) {
    // Goes by the stance's own name, so another name given to AddStance stays in the map.
    // m_pCurrentsStance is not touched, so a deleted stance can remain current.
    if (pStance) DelStance(pStance->_strName);
}

// The names are taken by value because a caller may pass a map key or a stance's own string, which
// the steps below remove or overwrite.
void ActionStateGraph::ReNameStance(std::string strOld, std::string strNew) {
    ActionStateStance* renamed = m_mStance.FindOrNull(strOld);
    if (!renamed || m_mStance.Has(strNew)) return;

    m_mStance.Remove(strOld);
    // Children refer to their parent by name, so they must follow the change or they would stop
    // inheriting.
    for (auto& [name, stance] : m_mStance)
        if (stance->_strInheritStance == strOld) stance->_strInheritStance = strNew;

    renamed->_strName = strNew;
    m_mStance.Add(strNew, renamed);
}

FFloat ActionStateGraph::InheritedSpeed(const ActionStateStance* pStance, FFloat ActionStateStance::*speed) const {
    FFloat value;
    // A speed of 0 or less leaves the choice to the parent: 0 here and 6 in the parent give 6. If
    // no stance has a positive speed, the value of the last one visited is returned.
    WalkStances(pStance, true, [&](const ActionStateStance& stance) {
        value = stance.*speed;
        return value > 0;
    });
    return value;
}

FFloat ActionStateGraph::InnerGetRunSpeed(const ActionStateStance* pStance) const {
    return InheritedSpeed(pStance, &ActionStateStance::_fRunSpeed);
}

FFloat ActionStateGraph::InnerGetFastRunSpeed(const ActionStateStance* pStance) const {
    return InheritedSpeed(pStance, &ActionStateStance::_fFastRunSpeed);
}

FFloat ActionStateGraph::InnerGetJumpHorizenSpeed(const ActionStateStance* pStance) const {
    return InheritedSpeed(pStance, &ActionStateStance::_fJumpHorizenSpeed);
}

FFloat ActionStateGraph::InnerGetJumpVerticalSpeed(const ActionStateStance* pStance) const {
    return InheritedSpeed(pStance, &ActionStateStance::_fJumpVerticalSpeed);
}

void ActionStateGraph::SetStanceValue(FFloat ActionStateStance::*member, FFloat value) {
    // Writes to the current stance itself, even where the getter took its value from a parent,
    // which keeps its own. Without a current stance the value is dropped.
    if (m_pCurrentsStance) m_pCurrentsStance->*member = value;
}

// ---- Slots and body parts

void ActionStateGraph::SetSlots(const std::vector<Slot>& vSlots) {
    m_mSlots.Clear();
    for (const Slot& slot : vSlots)
        if (slot.IsValid()) m_mSlots.Add(slot.name, slot);
}

void ActionStateGraph::AddSlot(const std::string& slot, Transform* pSlot) {
    if (!slot.empty() && pSlot) m_mSlots.Add(slot, {slot, pSlot, {}, nullptr});
}

const Slot& ActionStateGraph::FindSlot(std::string_view slot) const {
    // The result refers into m_mSlots, so it must not be kept across SetSlots.
    for (auto& [name, candidate] : m_mSlots)
        if (name == slot) return candidate;
    return Slot::DEFALUE;
}

// Reads the state frames and slots as they are now, so both must be set beforehand. Replacing them
// later does not update parts that are already bound.
void ActionStateGraph::SetBodyParts(const IBodyPartBinder* binder) {
    constexpr uint32_t Unbound = 0x0FFFFFFF; // one F shorter than StateFrame::None, as it is stored in data
    m_vBodyParts.Clear();
    if (!binder || !GetStateFrames()) return;

    for (int i = 0; i < binder->GetBodyPartsCount(); ++i) {
        IBodyPart* part = binder->GetBodyParts(i);
        if (!part || part->GetName().empty()) continue;

        // A part that matches several frames is entered under each of their body ids and is left
        // with the last one as its state frame. If two parts claim the same id, the later one
        // stays in the map. A part without a match is not entered.
        for (const StateFrame& frame : *GetStateFrames()) {
            if (frame.bodyPartID == Unbound || frame.bind_slot != part->GetName()) continue;

            // A missing slot just leaves the centroid as it was; the part is bound all the same.
            if (const Slot& slot = FindSlot(frame.bind_slot); slot.IsValid()) part->SetCentroid(slot.centroid.Get());
            part->SetStateFrame(&frame);
            m_vBodyParts[frame.bodyPartID] = part;
        }
    }
}

IBodyPart* ActionStateGraph::GetBodyPartFrameByBodyID(uint32_t bodyId) const {
    const Ref<IBodyPart>* part = bodyId == StateFrame::None ? nullptr : m_vBodyParts.Find(bodyId);
    return part ? part->Get() : nullptr;
}

IBodyPart* ActionStateGraph::GetBodyPartFrameBySlot(std::string_view slot) const {
    for (auto& [id, part] : m_vBodyParts)
        if (part && part->GetName() == slot) return part.Get();
    return nullptr;
}

void ActionStateGraph::BorenBodyByID(uint32_t bodyId) {
    if (IBodyPart* part = GetBodyPartFrameByBodyID(bodyId)) part->Brocken();
}

// ---- Callbacks and life cycle

// Returns false if a visit has freed the graph.
template<class Visit> bool ActionStateGraph::ForEachState(Visit visit) {
    // A visit can free the graph. This reference then turns null, and the loop has to stop before
    // it reads another member.
    const Ref<ActionStateGraph> self = this;
    // Goes by index and reads the counts anew, so that a visit may add stances or states without
    // leaving a stale iterator here. The owned stances are used rather than m_mStance, so that
    // deleted ones are reached too.
    for (size_t i = 0; i < m_vOwnedStances.size(); ++i) {
        const ActionStateStance::StatesByName& states = m_vOwnedStances[i]->_mActionState;
        for (size_t j = 0; j < states.Count(); ++j) {
            visit(*states.begin()[j].second);
            if (!self) return false;
        }
    }
    return true;
}

void ActionStateGraph::RegisterCB(ActionStateCB* pCallback) {
    ForEachState([=](ActionState& state) { state.RegisterCB(pCallback); });
}

void ActionStateGraph::UnregisterCB(ActionStateCB* pCallback) {
    ForEachState([=](ActionState& state) { state.UnRegisterCB(pCallback); });
}

void ActionStateGraph::CollectPreload(std::vector<std::string>& vList, std::set<std::string>& vAssets) {
    ForEachState([&](ActionState& state) { state.CollectPreload(vList, vAssets); });
}

void ActionStateGraph::Reset() {
    // If the graph is gone, m_vBodyParts is gone with it and must not be read.
    if (!ForEachState([](ActionState& state) { state.Reset(); })) return;

    for (auto& [id, part] : m_vBodyParts)
        if (part) part->Reset(true);
}

void ActionStateGraph::Destroy() {
    const Ref<ActionStateGraph> self = this;
    // Cleared before the states are reset, so that a search of the current stance made during the
    // reset finds nothing.
    m_pCurrentsStance = nullptr;
    Reset();
    if (!self) return;

    m_vBodyParts.Clear();
    m_mSlots.Clear();
}

void ActionStateGraph::Recyle() {
    Destroy();
    if (!m_pFramework) { // the pool was destroyed with its framework
        delete this;
        return;
    }

    // A reused graph starts from other values than a new one: a push force of 0 instead of 1, for
    // example, and attack distances of 0 instead of -1. This also drops the pointers to the shared
    // frames and avatars before their sources are let go below.
    m_Settings = {};
    m_Settings.physicsPushForce = m_Settings.physicsRadius = 0;
    m_Settings.physicsGravity = 100;
    m_Settings.minAttackDistance = m_Settings.maxAttackDistance = 0;
    m_Settings.maxTargetDistance = m_Settings.maxTargetZoom = 0;

    // These maps point to the stances and states without owning them, so they are emptied before
    // the stances go back to the pool.
    m_mStance.Clear();
    m_mActionState.Clear();
    m_mActionStateID.Clear();
    m_mCancle.Clear();
    m_mSucceed.Clear();

    ActionNewPool& pool = m_pFramework->shareParams().actioNewPool();
    // release() hands the stance over, so the clear() below destroys nothing but empty pointers.
    for (auto& stance : m_vOwnedStances) pool.FreeActionStateStance(pool, stance.release());
    m_vOwnedStances.clear();
    // Passed to the pool while the graph still holds them, since its own share may be the last
    // one.
    for (const auto& source : m_vSources) pool.KeepForLeavingStates(source);
    m_vSources.clear();
    // Has to be the last step: from here on the graph belongs to the pool, so no member may be
    // used after it.
    pool.RecyleActionStateGraph(this);
}

}
