/*
 * A trigger that overrides the handlers in the table records which of them run, so the tests can
 * check how event records are dispatched. A record passes the CanTrigger gate, gets its context
 * and offset, and ends in the handler for its type, where a hook may fire further records. Begin
 * and End enclose a firing, and the later tests check that nested, throwing and endless firings
 * leave the outer one intact.
 */
#include "actionevent/ActionEventCore.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "engine/base/Log.h"
#include "world/Crowd.h"

#include <doctest/doctest.h>
#include <functional>

using namespace morvane;

REGISTER(Element)
REGISTER(Walker)

// The type code of stored data, its handler and its record class.
#define HANDLERS(X)                                                                                                    \
    X(1, OnParticle, ParticleEventParameter)                                                                           \
    X(2, OnProjectile, ProjectileEventParameter)                                                                       \
    X(3, OnSound, SoundEventParameter)                                                                                 \
    X(4, OnCameraShake, CameraShakeParameter)                                                                          \
    X(5, OnLockHitTarget, LockHitTargetEventParameter)                                                                 \
    X(6, OnBuff, BuffEventParameter)                                                                                   \
    X(7, OnSummon, SummonEventParameter)                                                                               \
    X(8, OnRenderCurve, RenderCurveEventParameter)                                                                     \
    X(10, OnRunerSpeed, RunerSpeedEventParameter)                                                                      \
    X(11, OnTakeSlotSkill, TakeSlotSkillEventParameter)                                                                \
    X(12, OnSkillCD, SkillCDEventParameter)                                                                            \
    X(13, OnInvincible, InvincibleEventParameter)                                                                      \
    X(14, OnActionSwitch, ActionSwitchEventParameter)                                                                  \
    X(15, OnTimeScale, TimeScaleEventParamenter)                                                                       \
    X(16, OnObjScale, ObjScaleEventParameter)                                                                          \
    X(17, OnUIEvent, UIEventParameter)                                                                                 \
    X(18, OnLockEvent, LockEventParameter)                                                                             \
    X(19, OnTrigger, TriggerEventParameter)                                                                            \
    X(20, OnCameraToggle, CameraToggleEventParameter)                                                                  \
    X(21, OnTargetPath, TargetPathEventParameter)                                                                      \
    X(22, OnSwapTeam, SwapTeamEventParameter)                                                                          \
    X(23, OnCameraSpline, CameraSplineEventParameter)                                                                  \
    X(24, OnCameraOffset, CameraOffsetEventParameter)                                                                  \
    X(26, OnGrabThrow, GrabThrowEventParameter)                                                                        \
    X(27, OnCameraCloseUp, CameraCloseUpEventParameter)                                                                \
    X(28, OnCameraEvent, CameraEventParameter)                                                                         \
    X(29, OnCameraZoomLockEvent, CameraZoomLockEventParameter)                                                         \
    X(40, OnSkill, SkillEventParameter)                                                                                \
    X(41, OnPropertyEffect, PropertyEffectParameter)                                                                   \
    X(50, OnTrackBind, TrackBindEventParameter)                                                                        \
    X(60, OnRenderBlend, RenderBlendEventParameter)                                                                    \
    X(70, OnPostRender, PostRenderEventParameter)                                                                      \
    X(100, OnTimerLockHitTarget, TimerLockHitTargetEventParameter)                                                     \
    X(186, OnLineLinke, LineLinkEventParameter)                                                                        \
    X(187, OnDamageLink, DamageLinkEventParameter)                                                                     \
    X(188, OnChangeTargetElement, ChangeTargetElementEventParameter)                                                   \
    X(200, OnVariable, VariableEventParameter)                                                                         \
    X(230, OnLevelChange, LevelChangeEventParameter)                                                                   \
    X(300, OnActionStateProperty, ActionStatePropertyEventParameter)                                                   \
    X(301, OnMoveToTarget, MoveToTargetEventParameter)                                                                 \
    X(302, OnMoveType, MoveTypeEventParameter)                                                                         \
    X(303, OnSpawnSpline, SpawnSplineEventParameter)                                                                   \
    X(304, OnFollowToTarget, FollowToTargetEventParameter)                                                             \
    X(305, OnLockMovePoint, LockMovePointEventParameter)                                                               \
    X(400, OnInstance, InstanceEventParameter)                                                                         \
    X(401, OnRenderLayer, RenderLayerEventParameter)

namespace {

// Notes the code that belongs to each handler that is called.
class RecordingTrigger : public AEventSystemTrigger {
    TYPE(RecordingTrigger, AEventSystemTrigger)
public:
    std::vector<int> calls;
    // Runs inside the handler, while the context of the record is still in force. That is how the
    // tests fire nested records, look at the context and throw.
    std::function<void(const BaseEventParameter&)> onHandler;
    bool isOpen = true;

    FVector3 Offset() const { return m_EventOffset; }
    bool CanTrigger(const BaseEventParameter&) override { return isOpen; }

// Makes one override per row of the table. The override keyword turns a wrong handler name or
// record class in a row into a compile error.
#define RECORD(code, Handler, Record)                                                                                  \
    void Handler(const Record& param) override { Note(code, param); }
    HANDLERS(RECORD)

private:
    void Note(int code, const BaseEventParameter& param) {
        // The code is noted before the hook runs, so outer calls stand before nested ones and a
        // handler that throws is still counted.
        calls.push_back(code);
        if (onHandler) onHandler(param);
    }
};
REGISTER(RecordingTrigger)

struct DispatchFixture : Crowd {
    std::unique_ptr<RecordingTrigger> trigger{Create<RecordingTrigger>()};
    // The text starts with the type code 1 and ends with the offset 1, 2, 3 that the tests below
    // look for.
    EventPtr particle = BaseEventParameter::NewEvent(nullptr, "1:0,-1,1,61440,2,1,file,slot,1,2,3");
    EventPtr sound = ActionEventCore::NewEvent(EEventType::Sound);
};

}

TEST_CASE_FIXTURE(DispatchFixture, "event trigger: each record reaches exactly its handler") {
    size_t classes = 0;
    // The range covers the codes in the table with the gaps between them, and runs past both ends.
    // Codes without a class give a null record, which the trigger has to accept without calling
    // anything.
    for (int code = -1; code < 500; ++code) {
        const EventPtr event = ActionEventCore::NewEvent(static_cast<EEventType>(code));
        trigger->calls.clear();
        trigger->OnTriggerEvent(event.get());

        // CameraCurve is the exception: it has a record class, but no handler is called for it.
        const bool hasHandler = event && event->GetEventType() != EEventType::CameraCurve;
        CHECK(trigger->calls == (hasHandler ? std::vector{code} : std::vector<int>()));
        classes += event != nullptr;
    }
    // As many codes made a record as ActionEventCore has fields, so a class that no code in the
    // range can create would show up here.
    CHECK(classes == FieldsOf<ActionEventCore>().fields.size());

    trigger->calls.clear();
    // A closed gate has to stop the record before its handler, even though the sound record is
    // otherwise valid.
    trigger->isOpen = false;
    trigger->OnTriggerEvent(sound.get());
    CHECK(trigger->calls.empty());
}

TEST_CASE_FIXTURE(DispatchFixture, "event trigger: the record's offset is ignored, taken or turned") {
    struct Case {
        bool isUsed, isTurned;
        FVector3 direction, expected;
    };
    // When turned, the z of the offset runs along the direction, its x to the left of it, and y is
    // kept. Facing right, (1, 2, 3) becomes 3 along x and 1 along z, so (3, 2, 1). With the offset
    // switched off, turning has no effect and zero remains.
    for (const Case& c : {Case{false, true, FVector3::right, {}}, {true, false, FVector3::right, {1, 2, 3}},
             {true, true, FVector3::forward, {-1, 2, 3}}, {true, true, FVector3::right, {3, 2, 1}}}) {
        trigger->bUsedEventOffset = c.isUsed;
        trigger->bCalcAxisOffset = c.isTurned;
        trigger->TriggerActorDir = c.direction;
        trigger->OnTriggerEvent(particle.get());
        CHECK((trigger->Offset() - c.expected).magnitude() < 0.01f);
    }
}

TEST_CASE_FIXTURE(DispatchFixture, "event trigger: a substitute is executed in place of its record") {
    // The record was read with x = 1, so a 7 in the trigger can only come from the substitute.
    particle->GetUserDefine<ParticleEventParameter>(true)->offset = {7, 0, 0};
    trigger->OnTriggerEvent(particle.get());
    CHECK(trigger->Offset().x == 7);
}

TEST_CASE_FIXTURE(DispatchFixture, "event trigger: a nested firing restores the outer context") {
    Walker &outer = Add({1, 0, 2}), &inner = Add({5, 0, 5});
    outer.SetAttackGroup(3);
    trigger->Begin();
    trigger->ATuserData(&outer);
    trigger->pTargetNode(&inner);
    // Clearing the flag hides the actor from the particle handler alone; the sound records fired
    // later in the same context still see it.
    trigger->OnEventCallback = {this, [](BaseEventParameter& param, uint32_t& useFlag) {
                                    if (param.Is<ParticleEventParameter>()) useFlag &= ~EventContext::UseActor;
                                }};

    trigger->onHandler = [&](const BaseEventParameter& param) {
        // Only the particle fires further records. Without this check the sounds would nest
        // without end.
        if (&param != particle.get()) return;

        // A nested Begin starts from defaults: no target, and a filter that lets every group
        // through. Nothing of the outer firing may leak in.
        trigger->Begin();
        CHECK(trigger->pTargetNode() == nullptr);
        CHECK(trigger->nAttackGroupFiler == 0xFFFFFFFF);
        trigger->ATuserData(&inner);
        trigger->OnTriggerEvent(sound.get());
        trigger->End();

        // Fired after End, so this runs in the outer context again, and the checks that follow
        // prove that neither nested record has changed it for the particle handler.
        trigger->OnTriggerEvent(sound.get());        // under the same context
        CHECK(trigger->GetTriggerNode() == nullptr); // still hidden from this handler
        CHECK(trigger->Offset() == FVector3{1, 2, 3});
    };
    trigger->OnTriggerEvent(particle.get());
    trigger->OnTriggerEvent(sound.get());

    // The particle comes first, then the sound inside the nested Begin, the one after its End, and
    // the one fired at the top level.
    CHECK(trigger->calls == std::vector{1, 3, 3, 3});
    CHECK(trigger->GetTriggerNode() == &outer);
    CHECK(trigger->TriggerEventRealPos == FVector3{1, 0, 2});
    // The actor is in group 3, so bit 3, with the value 8, is cleared and the other groups remain.
    CHECK(trigger->nAttackGroupFiler == ~8u);

    trigger->End();
    // End drops the actor but leaves the target node in place, so code that relies on an empty
    // target has to call Begin first.
    CHECK(trigger->ATuserData() == nullptr);
    CHECK(trigger->pTargetNode() == &inner); // until the next Begin
}

TEST_CASE_FIXTURE(DispatchFixture, "event trigger: a handler that throws costs one record") {
    log::Capture log;
    Walker &outer = Add({}), &inner = Add({});
    trigger->onHandler = [&](const BaseEventParameter& param) {
        if (&param != sound.get()) return trigger->OnTriggerEvent(sound.get());

        trigger->Begin();
        trigger->ATuserData(&inner);
        // A firing notes two codes, so the sounds of the first 40 firings throw and the last 10
        // run to their End. The throw skips that End on purpose: the trigger has to undo the open
        // Begin itself.
        if (trigger->calls.size() <= 80) throw std::runtime_error("no such row");
        trigger->End();
    };
    for (int firing = 0; firing < 50; ++firing) {
        trigger->Begin();
        trigger->ATuserData(&outer);
        trigger->OnTriggerEvent(particle.get());
        // Checked after the throw and inside the outer Begin: the actor is the outer one, not the
        // inner one set just before the throw, and the offset is the particle's again.
        CHECK(trigger->GetTriggerNode() == &outer);
        CHECK(trigger->Offset() == FVector3{1, 2, 3});
        trigger->End();
        CHECK(!trigger->ATuserData());
    }
    // 50 firings of two calls each. If unfinished levels added up, 40 of them would pass the
    // nesting limit of 32 and later records would be dropped.
    CHECK(trigger->calls.size() == 100);
}

TEST_CASE_FIXTURE(DispatchFixture, "event trigger: endless nesting ends in one log line, even when it branches") {
    log::Capture log;
    trigger->onHandler = [&](const BaseEventParameter&) {
        // Two branches per level would mean billions of calls if only the depth were limited,
        // since the count doubles with each of the 32 levels.
        for (int branch = 0; branch < 2; ++branch) {
            trigger->Begin();
            trigger->OnTriggerEvent(sound.get());
            trigger->End();
        }
    };
    trigger->OnTriggerEvent(sound.get());
    // One call per level down to the limit. After that the remaining branches are given up on the
    // way back, so the second one never adds a call.
    CHECK(trigger->calls.size() == 32);
    CHECK(std::ranges::count(log.Text(), '\n') == 1);

    trigger->onHandler = nullptr;
    // Once the outermost firing has returned, the trigger accepts records again, so one more call
    // is counted.
    trigger->OnTriggerEvent(sound.get());
    CHECK(trigger->calls.size() == 33);
}
