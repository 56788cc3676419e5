/*
 * Gives tools named readers that take a bare record from the cursor of a BinaryUtil. Two templates
 * do the work: ReadRecord returns plain records by value, and ReadEvent returns event parameters
 * in an EventOf handle. The graph reader instead fills an object of the caller's. None of them
 * consumes a length or a version, so the cursor must already stand on the first byte of the
 * record.
 */
#pragma once

#include "actionevent/RecordBytes.h"
#include "actionstate/ActionGraphDataBinaryUtil.h"

// Readers of single records in the container's form, by name, for tools. The version is not tested.
namespace morvane::ActionGraphDataBinaryUtil {

// The version is neither read from the stream nor used. Where one precedes the record, the caller
// must consume it first, whereas ActionGraphDataBinaryUtil::Read does so itself. The result
// doesn't tell whether bytes were missing; ask the BinaryUtil with IsShort afterwards, as
// ReadGraphs does.
template<class Record> Record ReadRecord(BinaryUtil& binaryer, uint16_t /*version*/) {
    Record record;
    ReadBytes(binaryer, RecordForm::Container, record);
    return record;
}

// The parameter is made by Create and filled through its handle, so callers get an EventOf and not
// a plain record.
template<class Record> EventOf<Record> ReadEvent(BinaryUtil& binaryer, uint16_t /*version*/) {
    EventOf<Record> event(Create<Record>());
    ReadBytes(binaryer, RecordForm::Container, *event);
    return event;
}

// Returns a reference to the graph passed in, so the result lives only as long as that object.
// Pass a fresh graph: isInitialized is not among the FIELDS, and once Init has run on an object it
// would not sort and complete newly read states. Unlike ReadGraphs, this also accepts a graph
// without a name.
inline ActionGraphData& ReadFramework_Core_ActionGraphData(
    BinaryUtil& binaryer, uint16_t /*version*/, ActionGraphData& graph) {
    ReadBytes(binaryer, RecordForm::Container, graph);
    return graph;
}

// Each constant is a pointer to one instance of a template, so it can be called or stored in a
// table like a plain function.
inline constexpr auto ReadFramework_Core_StateFrame = ReadRecord<StateFrame>;
inline constexpr auto ReadFramework_Core_StateFrame_Volume = ReadRecord<StateFrame::Volume>;
// A stance read alone keeps its states in the stored order, because sorting them and completing
// their events is left to IActionGraphData::Init, which works on a whole graph.
inline constexpr auto ReadFramework_Core_ActionStateStanceDesc = ReadRecord<ActionStateStanceDesc>;
inline constexpr auto ReadFramework_Core_ActionStateCore = ReadRecord<ActionStateCore>;
// hashState may still be 0 here, since Init is what derives it from the animation name.
inline constexpr auto ReadFramework_Core_AnimationSeq = ReadRecord<AnimationSeq>;
inline constexpr auto ReadFramework_Core_ActionFrame = ReadRecord<ActionFrame>;
inline constexpr auto ReadFramework_Core_ActionEventCore = ReadRecord<ActionEventCore>;
inline constexpr auto ReadFramework_Core_ActionStatePropertyData = ReadRecord<ActionStatePropertyData>;
inline constexpr auto ReadFramework_Core_ActionStatePropertyData_PhysicData =
    ReadRecord<ActionStatePropertyData::PhysicData>;
inline constexpr auto ReadFramework_Core_SplineTracker_KeyFrame = ReadRecord<SplineTracker::KeyFrame>;
// The states of a rule may come back unset, so test the optional before using the list.
inline constexpr auto ReadFramework_Core_GSA_CanceldData = ReadRecord<GSA_CanceldData>;
// The position in continues is the ESucceedActionState value: entry 1 holds the successors for
// OnLanding.
inline constexpr auto ReadFramework_Core_GSA_SucceedData = ReadRecord<GSA_SucceedData>;
inline constexpr auto ReadFramework_Core_GSA_ContinueData = ReadRecord<GSA_ContinueData>;
inline constexpr auto ReadFramework_Core_GSA_ContinueData_Action = ReadRecord<GSA_ContinueData::Action>;
inline constexpr auto ReadFramework_Core_GSA_StateData = ReadRecord<GSA_StateData>;
// switch_stance and the four avatar_on and avatar_off fields are marked NotInContainer, so they
// keep their defaults in the result.
inline constexpr auto ReadFramework_Core_SlotAvatar = ReadRecord<SlotAvatar>;
inline constexpr auto ReadFramework_Logic_SpawnSplineData = ReadRecord<SpawnSplineData>;
inline constexpr auto ReadFramework_Logic_SpawnSplineData_KeyFrame = ReadRecord<SpawnSplineData::KeyFrame>;
inline constexpr auto ReadFramework_Base_CurveData = ReadRecord<CurveData>;
inline constexpr auto ReadFramework_Data_KeyValueParam = ReadRecord<KeyValueParam>;

// From here on the types are event parameters and go through ReadEvent. ActionStatePropertyData
// above is a plain record despite its similar name.
inline constexpr auto ReadFramework_Core_ActionStatePropertyEventParameter =
    ReadEvent<ActionStatePropertyEventParameter>;
inline constexpr auto ReadFramework_Core_ActionSwitchEventParameter = ReadEvent<ActionSwitchEventParameter>;
inline constexpr auto ReadFramework_Core_BuffEventParameter = ReadEvent<BuffEventParameter>;
inline constexpr auto ReadFramework_Core_CameraCloseUpEventParameter = ReadEvent<CameraCloseUpEventParameter>;
inline constexpr auto ReadFramework_Core_CameraCurveEventParameter = ReadEvent<CameraCurveEventParameter>;
inline constexpr auto ReadFramework_Core_CameraEventParameter = ReadEvent<CameraEventParameter>;
inline constexpr auto ReadFramework_Core_CameraOffsetEventParameter = ReadEvent<CameraOffsetEventParameter>;
inline constexpr auto ReadFramework_Core_CameraShakeParameter = ReadEvent<CameraShakeParameter>;
inline constexpr auto ReadFramework_Core_CameraSplineEventParameter = ReadEvent<CameraSplineEventParameter>;
inline constexpr auto ReadFramework_Core_CameraToggleEventParameter = ReadEvent<CameraToggleEventParameter>;
inline constexpr auto ReadFramework_Core_CameraZoomLockEventParameter = ReadEvent<CameraZoomLockEventParameter>;
inline constexpr auto ReadFramework_Core_ChangeTargetElementEventParameter =
    ReadEvent<ChangeTargetElementEventParameter>;
inline constexpr auto ReadFramework_Core_DamageLinkEventParameter = ReadEvent<DamageLinkEventParameter>;
inline constexpr auto ReadFramework_Core_FollowToTargetEventParameter = ReadEvent<FollowToTargetEventParameter>;
inline constexpr auto ReadFramework_Core_GrabThrowEventParameter = ReadEvent<GrabThrowEventParameter>;
inline constexpr auto ReadFramework_Core_InstanceEventParameter = ReadEvent<InstanceEventParameter>;
inline constexpr auto ReadFramework_Core_InvincibleEventParameter = ReadEvent<InvincibleEventParameter>;
inline constexpr auto ReadFramework_Core_LevelChangeEventParameter = ReadEvent<LevelChangeEventParameter>;
inline constexpr auto ReadFramework_Core_LineLinkEventParameter = ReadEvent<LineLinkEventParameter>;
inline constexpr auto ReadFramework_Core_LockEventParameter = ReadEvent<LockEventParameter>;
inline constexpr auto ReadFramework_Core_LockHitTargetEventParameter = ReadEvent<LockHitTargetEventParameter>;
inline constexpr auto ReadFramework_Core_MoveToTargetEventParameter = ReadEvent<MoveToTargetEventParameter>;
inline constexpr auto ReadFramework_Core_MoveTypeEventParameter = ReadEvent<MoveTypeEventParameter>;
inline constexpr auto ReadFramework_Core_ObjScaleEventParameter = ReadEvent<ObjScaleEventParameter>;
inline constexpr auto ReadFramework_Core_ParticleEventParameter = ReadEvent<ParticleEventParameter>;
inline constexpr auto ReadFramework_Core_PostRenderEventParameter = ReadEvent<PostRenderEventParameter>;
inline constexpr auto ReadFramework_Core_ProjectileEventParameter = ReadEvent<ProjectileEventParameter>;
inline constexpr auto ReadFramework_Core_PropertyEffectParameter = ReadEvent<PropertyEffectParameter>;
inline constexpr auto ReadFramework_Core_RenderBlendEventParameter = ReadEvent<RenderBlendEventParameter>;
inline constexpr auto ReadFramework_Core_RenderCurveEventParameter = ReadEvent<RenderCurveEventParameter>;
inline constexpr auto ReadFramework_Core_RenderLayerEventParameter = ReadEvent<RenderLayerEventParameter>;
inline constexpr auto ReadFramework_Core_RunerSpeedEventParameter = ReadEvent<RunerSpeedEventParameter>;
inline constexpr auto ReadFramework_Core_SkillCDEventParameter = ReadEvent<SkillCDEventParameter>;
inline constexpr auto ReadFramework_Core_SkillEventParameter = ReadEvent<SkillEventParameter>;
inline constexpr auto ReadFramework_Core_SoundEventParameter = ReadEvent<SoundEventParameter>;
inline constexpr auto ReadFramework_Core_SpawnSplineEventParameter = ReadEvent<SpawnSplineEventParameter>;
inline constexpr auto ReadFramework_Core_SummonEventParameter = ReadEvent<SummonEventParameter>;
inline constexpr auto ReadFramework_Core_SwapTeamEventParameter = ReadEvent<SwapTeamEventParameter>;
inline constexpr auto ReadFramework_Core_TakeSlotSkillEventParameter = ReadEvent<TakeSlotSkillEventParameter>;
inline constexpr auto ReadFramework_Core_TargetPathEventParameter = ReadEvent<TargetPathEventParameter>;
inline constexpr auto ReadFramework_Core_TimerLockHitTargetEventParameter = ReadEvent<TimerLockHitTargetEventParameter>;
inline constexpr auto ReadFramework_Core_TimeScaleEventParamenter = ReadEvent<TimeScaleEventParamenter>;
inline constexpr auto ReadFramework_Core_TrackBindEventParameter = ReadEvent<TrackBindEventParameter>;
inline constexpr auto ReadFramework_Core_TriggerEventParameter = ReadEvent<TriggerEventParameter>;
inline constexpr auto ReadFramework_Core_UIEventParameter = ReadEvent<UIEventParameter>;
inline constexpr auto ReadFramework_Core_VariableEventParameter = ReadEvent<VariableEventParameter>;

}
