/*
 * Exercises the small data types behind action states by themselves: volumes per frame, hit
 * parameters, cancel rules, successor lists and motion properties. Each case fills its values by
 * hand, calls a lookup, reset or comparison and checks the result, also for data that is unset or
 * keys that match nothing. The cases share no state, so their order does not matter.
 */
#include "actionstate/ActionGraphData.h"
#include "actionstate/ActionStateProperty.h"
#include "actionstate/SucceedAction.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("bound frames: a volume is listed under each of its types") {
    StateFrame frame;
    frame.bodyPartPriority = 3;
    // The flag is a bit mask, so one volume can sit in several lists: 0x03 and 0x81 share bit 0
    // and are the two Target entries, while 0x100 shares no bit with them.
    for (uint32_t flag : {0x03u, 0x100u, 0x81u}) frame.total_volume.push_back({{}, {}, flag});
    ActionFrame action;
    const BoundFrame bound(action, &frame), unbound(action, nullptr);
    CHECK(bound.GetVolumeArrayByType(EVolumeType::Target)->size() == 2);
    CHECK(bound.GetVolumeArrayByType(EVolumeType::Attack)->front() == &frame.total_volume[0]);
    CHECK(bound.IsFrameByType(EVolumeType::AttackGrabingTarget));
    CHECK_FALSE(bound.IsFrameByType(EVolumeType::GrabAttack));
    // Neither value is a real type, so both must give false and null instead of indexing past the
    // lists.
    for (EVolumeType type : {EVolumeType::Count, EVolumeType(255)}) {
        CHECK_FALSE(bound.IsFrameByType(type));
        CHECK(bound.GetVolumeArrayByType(type) == nullptr);
    }
    CHECK_FALSE(unbound.IsFrameByType(EVolumeType::Target));
    CHECK(unbound.bindSlotBit() == 7);
    CHECK(unbound.penetrable());
    CHECK_FALSE(unbound.air());
    // Key 0 compares the priority, and a missing frame counts as 0 there: 3 - 0 = 3.
    CHECK(bound.CompareTo(0, unbound) == 3);
    CHECK(bound.CompareTo(1, unbound) == 0);
}

TEST_CASE("attack parameters: a reset keeps what belongs to the effect") {
    ActionFrame frame;
    frame.damage = frame.buff = frame.sound_hit_id = 5;
    frame.target_effect_hit = frame.effect_hit_slot = "x";
    frame.Reset();
    CHECK(frame.damage == 0);
    CHECK(frame.buff == 5);
    CHECK(frame.sound_hit_id == 5);
    CHECK(frame.target_effect_hit.empty());
    CHECK(frame.effect_hit_slot == "x");
    CHECK(frame.target_action_hit_air_back == EActionStateType::None);
    CHECK(frame.target_property_hit_ground == StateFrame::None);
}

TEST_CASE("action graph data: the first cancel rule counts, and Init sorts the states") {
    ActionGraphData graph;
    graph.action_state_cancle.resize(3);
    for (auto& rule : graph.action_state_cancle) rule.origin = {EActionStateType::Run, 2};
    // Rule 1 has the same origin but no list, so a size of 1 shows that the search stopped at rule
    // 0. Rule 2 matches tag 3 but has no list either, hence the null.
    graph.action_state_cancle[0].states.emplace(1);
    graph.action_state_cancle[2].origin.tag = 3;
    CHECK(graph.GetCancleActionTree(EActionStateType::Run, 2)->size() == 1); // the first one counts
    CHECK(graph.GetCancleActionTree(EActionStateType::Run, 3) == nullptr);
    CHECK(graph.GetCancleActionTree(EActionStateType::Idle, 2) == nullptr);

    auto& states = graph.stance_desc.emplace_back().stance_action_state_core;
    for (int priority : {3, 1, 2}) {
        states.emplace_back().cancle_priority = static_cast<int16_t>(priority);
        // The event belongs to its state and has to move with it when 3, 1, 2 is sorted to 1, 2,
        // 3.
        states.back().action_event_core.AddEvent(ActionEventCore::NewEvent(EEventType::PostRender));
        states.back().action_event_core.PostRenders[0]->fadeParam = "0F0";
    }
    graph.Init();
    for (int i = 0; i < 3; ++i) {
        CHECK(states[i].cancle_priority == i + 1);
        CHECK(states[i].action_event_core.PostRenders[0]->GetFadeColor() == Color::Green);
    }
}

TEST_CASE("successors: each stance has its own list") {
    // Only the addresses count; nothing may be read through these pointers.
    int objects[3]; // stand for two stances and a state, which are only pointed to
    auto* armed = reinterpret_cast<ActionStateStance*>(&objects[0]);
    auto* calm = reinterpret_cast<ActionStateStance*>(&objects[1]);
    auto* state = reinterpret_cast<ActionState*>(&objects[2]);
    SucceedAction next(-1);
    // An entry that lacks a state or a stance is dropped and creates no list.
    next.AddItem(armed, nullptr, 0);
    next.AddItem(nullptr, state, 0);
    CHECK(next.GetStance(armed, false) == nullptr);
    next.AddItem(armed, state, 50);
    next.AddItem(armed, state, 0);
    REQUIRE(next.GetStance(armed, false));
    CHECK(next.GetStance(armed, false)->size() == 2);
    CHECK(next.GetStance(armed, false)->front().random == 50);
    CHECK(next.GetStance(calm, false) == nullptr);
    // Passing true creates the missing list, which the next lookup with false then finds.
    CHECK(next.GetStance(calm, true)->empty());
    CHECK(next.GetStance(calm, false));
    CHECK(next.GetStance(nullptr, true) == nullptr);
}

TEST_CASE("motion properties: the deep axis alone or an empty path is not valid") {
    ActionStatePropertyData motion;
    motion.physic.bUseDeepSpeed = true;
    CHECK_FALSE(motion.IsValid());
    motion.physic.bUseGravity = true;
    CHECK(motion.IsValid());
    motion.bUseFrame = true;
    CHECK_FALSE(motion.IsValid());
    // The times are unsorted: the duration is the largest, 1.5, not the last, 0.2.
    for (float time : {0.5f, 1.5f, 0.2f}) motion.Frames.push_back({time, {}, {}, {}, {}});
    CHECK(motion.IsValid());
    CHECK(motion.FrameDuration() == 1.5f);
    motion.bUseFrame = false;
    CHECK(motion.FrameDuration() == 0);
    ActionStateProperty early{motion}, late{motion};
    late.propertyData.fTriggerTime = 1;
    CHECK(early.CompareTo(0, late) == -1);
    CHECK(early.CompareTo(0, early) == 0);
}
