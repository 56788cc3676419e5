/*
 * Fills an action graph from its own data, an optional template and the manager's global rules.
 * Build first copies the settings and creates the stances with their states, then lets the
 * template add what is missing, and finally resolves the cancel and successor rules to states. The
 * order matters, since rules can find only states that exist, and lookups depend on the graph's
 * current stance, which the successor passes change as they walk. The graph keeps pointers into
 * the data, so it also holds shared ownership of its sources.
 */
#include "actionstate/ActionGraphBuilder.h"

#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actionstate/GlobalSucceedAction.h"
#include "framework/module/AFramework.h"

namespace morvane {

void ActionGraphBuilder::Build(const std::shared_ptr<const ActionGraphData>& data) {
    // The states and settings point into these sources, which have to live as long as the graph
    // does.
    graph.m_vSources.push_back(data);
    graph.m_vSources.push_back(manager.m_pGlobalData);

    // The settings come first: the template is found by the name stored here, and the states
    // refresh their volumes through the graph, which needs its state frames by then.
    CopySettings(*data);
    // The graph's own stances are built before those of the template, so on a clash of names its
    // own states and speeds win.
    for (const ActionStateStanceDesc& desc : data->stance_desc) BuildStance(desc, false);
    BuildGlobalInheritTemplate();
    BuildLocalCancelList(*data);
    BuildGlobalSucceedList();
    BuildLocalSucceedList(*data);

    // The successor passes leave the graph in whichever stance they walked last, so a starting
    // stance has to be chosen at the end.
    if (graph.FindStance(ActionStateManager::DEFAULT_STANCE)) graph.SwitchStance(ActionStateManager::DEFAULT_STANCE);
    else graph.SwitchFisrtStance();
}

void ActionGraphBuilder::CopySettings(const ActionGraphData& data) {
    graph.SetName(data.strName);
    graph.SetActionTempleteName(data.action_template);
    graph.SetFixRotation(data.fix_rotation);
    graph.SetHardBody(data.hard_body);
    graph.SetObjectScale(data.object_scale);
    graph.SetFootShadowScale(data.foot_shadow_scale);
    graph.SetGlobalSpeedScale(data.global_action_speed_scale);
    graph.SetAIID(data.ai_id);

    graph.SetPhysicsPushForce(data.physics_push_force);
    graph.SetPhysicsRadius(data.physics_radius);
    graph.SetPhysicsGravity(data.physics_gravity);
    graph.SetFallingSpeed(data.falling_speed);
    graph.SetCollisionType(data.collision_type);
    graph.SetBoxCollisionExtrude(data.collison_box_extrude);
    graph.SetCapsuleCollisionHeight(data.collision_capsule_height);
    graph.SetCapsuleCollisionRadius(data.collision_capsule_radius);

    graph.SetMinAttackDistance(data.min_attack_distance);
    graph.SetMaxAttackDistance(data.max_attack_distance);
    graph.SetMaxTargetDistance(data.max_target_distance);
    graph.SetMaxTargetZoom(data.max_target_zoom);

    // The graph receives pointers to the frames and slot avatars, with null standing for no slot
    // avatars.
    graph.SetStateFrames(&data.frames);
    graph.SetSlotAvatars(data.slotAvatars ? &*data.slotAvatars : nullptr);
}

// With `keepsValues`, a stance that exists already only gains the states that it lacks.
void ActionGraphBuilder::BuildStance(const ActionStateStanceDesc& desc, bool keepsValues) {
    // Asked before NewStance, after which the stance exists in either case.
    const bool isKnown = graph.m_mStance.Has(desc.stance_name);
    ActionStateStance& stance = *graph.NewStance(desc.stance_name, desc.inherit_stance);
    if (!isKnown || !keepsValues) {
        stance._strInheritStance = desc.inherit_stance;
        stance._fRunSpeed = desc.run_speed;
        stance._fFastRunSpeed = desc.fast_run_speed;
        stance._fJumpHorizenSpeed = desc.jump_horizen_speed;
        stance._fJumpVerticalSpeed = desc.jump_vertical_speed;
        stance._fTurnSpeed = desc.turn_speed;
    }

    // A state whose name the stance already has is skipped, not overwritten.
    for (const ActionStateCore& core : desc.stance_action_state_core)
        if (!stance._mActionState.Has(core.name)) BuildState(stance, core);
}

void ActionGraphBuilder::BuildState(ActionStateStance& stance, const ActionStateCore& core) {
    ActionState* state = graph.GetFramework()->shareParams().actioNewPool().MallocActionState();
    // The core has to be set before the steps below, as the state's type, tag and name come from
    // it.
    state->SetCore(&core);
    graph.AddState(stance, state);
    stance.FileByType(state);

    state->RefreshEvent(manager.GlobalStateEvents().Find(ActionStateManager::BuildActionKey(state)));
    state->RefreshVolume(&graph);
    state->RebuildActionStatePropertyMap();
}

void ActionGraphBuilder::BuildGlobalInheritTemplate() {
    const auto* found = manager.m_vTemplateStateGraphs.Find(graph.GetActionTempleteName());
    // A graph whose template name is unknown is built from its own data and the global rules
    // alone.
    if (!found) return;

    const GSA_ActionGraphTemplate& graphTemplate = **found;
    graph.m_vSources.push_back(*found);
    for (const ActionStateStanceDesc& desc : graphTemplate.stance_desc) BuildStance(desc, true);
    BuildLocalCancelList(graphTemplate);
    BuildLocalSucceedList(graphTemplate);
}

// Resolves in the current stance. There is none until a template's successor rules have walked the stances, so until
// then the sets stay empty.
void ActionGraphBuilder::BuildLocalCancelList(const IActionGraphData& desc) {
    for (auto& [id, state] : graph.GetActionStateIDMap()) {
        const auto* tree = desc.GetCancleActionTree(state->GetCore()->type, state->GetCore()->tag);
        if (!tree) continue;

        // The set is found by type and tag, so states of the same kind in several stances share
        // it, and the template's rules and the graph's own add to the same set.
        OrderedSet<uint32_t>& kinds = graph.m_mCancle[ActionStateManager::BuildActionKey(state)];
        for (const GSA_StateData& kind : *tree)
            if (ActionState* target = graph.GetActionState(kind.eType, kind.tag, true))
                kinds.Add(ActionStateManager::BuildActionKey(target));
    }
}

void ActionGraphBuilder::BuildGlobalSucceedList() {
    for (auto& [name, stance] : graph.GetActionStateStanceMap()) {
        // States are looked up in the current stance, so it is switched for each round. This
        // resolves the same rule once per stance, possibly to different states.
        graph.m_pCurrentsStance = stance;
        for (auto& [key, continues] : manager.GlobalSucceedStates())
            AddSuccessors(FindByKey(key, true), continues, true);
    }
}

void ActionGraphBuilder::BuildLocalSucceedList(const IActionGraphData& desc) {
    // Returning before the walk also leaves the current stance as it was.
    if (desc.GetSucceeActions().empty()) return;

    for (auto& [name, stance] : graph.GetActionStateStanceMap()) {
        graph.m_pCurrentsStance = stance;
        // Unlike the global rules, these are looked up without inheritance, for the parent as well
        // as for its successors.
        for (const GSA_SucceedData& rule : desc.GetSucceeActions())
            AddSuccessors(graph.GetActionState(rule.parent.eType, rule.parent.tag, false), rule.continues, false);
    }
}

void ActionGraphBuilder::AddSuccessors(
    ActionState* parent, const std::vector<GSA_ContinueData>& continues, bool inherits) {
    if (!parent || continues.empty()) return;

    ActionStateGraph::Successors& successors = graph.m_mSucceed[parent];
    // Slots are matched by index, and those beyond the shorter list are ignored. An invalid slot
    // is skipped without moving the later ones forward.
    for (size_t slot = 0; slot < std::min(continues.size(), successors.size()); ++slot) {
        if (!continues[slot].IsValid()) continue;

        for (const GSA_ContinueData::Action& item : continues[slot].items)
            successors[slot].AddItem(graph.GetCurrentStance(), FindByKey(item.action, inherits), item.random);
        // Items from several rules add up, but the loop setting is overwritten. The rule applied
        // last decides it, and Build runs the graph's own rules after the template's and the
        // global ones.
        successors[slot].loop = continues[slot].loop;
    }
}

ActionState* ActionGraphBuilder::FindByKey(uint32_t key, bool inherits) const {
    EActionStateType type;
    uint32_t tag;
    // A key holds both type and tag, which are taken apart here because the graph looks states up
    // by the pair.
    ActionStateManager::GetActionTypeAndTag(key, type, tag);
    return graph.GetActionState(type, tag, inherits);
}

}
