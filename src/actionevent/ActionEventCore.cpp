/*
 * Lets code handle the 47 differently typed event lists of ActionEventCore alike. A table derived
 * once from the core's reflected fields links each event type to its class and its list. Creating,
 * adding and removing an event look up that table by type, while the methods that visit all events
 * walk it in member order.
 */
#include "actionevent/ActionEventCore.h"

#include "actionevent/ActionEvent.h"

namespace morvane {

REGISTER(ActionStatePropertyEventParameter)
REGISTER(ActionSwitchEventParameter)
REGISTER(BuffEventParameter)
REGISTER(CameraCloseUpEventParameter)
REGISTER(CameraCurveEventParameter)
REGISTER(CameraEventParameter)
REGISTER(CameraOffsetEventParameter)
REGISTER(CameraShakeParameter)
REGISTER(CameraSplineEventParameter)
REGISTER(CameraToggleEventParameter)
REGISTER(CameraZoomLockEventParameter)
REGISTER(ChangeTargetElementEventParameter)
REGISTER(DamageLinkEventParameter)
REGISTER(FollowToTargetEventParameter)
REGISTER(GrabThrowEventParameter)
REGISTER(InstanceEventParameter)
REGISTER(InvincibleEventParameter)
REGISTER(LevelChangeEventParameter)
REGISTER(LineLinkEventParameter)
REGISTER(LockEventParameter)
REGISTER(LockHitTargetEventParameter)
REGISTER(LockMovePointEventParameter)
REGISTER(MoveToTargetEventParameter)
REGISTER(MoveTypeEventParameter)
REGISTER(ObjScaleEventParameter)
REGISTER(ParticleEventParameter)
REGISTER(PostRenderEventParameter)
REGISTER(ProjectileEventParameter)
REGISTER(PropertyEffectParameter)
REGISTER(RenderBlendEventParameter)
REGISTER(RenderCurveEventParameter)
REGISTER(RenderLayerEventParameter)
REGISTER(RunerSpeedEventParameter)
REGISTER(SkillCDEventParameter)
REGISTER(SkillEventParameter)
REGISTER(SoundEventParameter)
REGISTER(SpawnSplineEventParameter)
REGISTER(SummonEventParameter)
REGISTER(SwapTeamEventParameter)
REGISTER(TakeSlotSkillEventParameter)
REGISTER(TargetPathEventParameter)
REGISTER(TimerLockHitTargetEventParameter)
REGISTER(TimeScaleEventParamenter)
REGISTER(TrackBindEventParameter)
REGISTER(TriggerEventParameter)
REGISTER(UIEventParameter)
REGISTER(VariableEventParameter)

namespace {

// One row of the table: how to recognise an event's type, create its record and reach its list.
struct EventClass {
    EEventType type;
    const TypeInfo* info;
    Field list; // its member of ActionEventCore
};

// Derives the event classes from the core's lists, in the order of its members.
const std::vector<EventClass>& EventClasses() {
    // Built on first use and never changed afterwards, so the pointers that FindEventClass returns
    // stay valid.
    static const std::vector<EventClass> classes = [] {
        const std::vector<Field>& lists = FieldsOf<ActionEventCore>().fields;
        // Counts the unmarked lists: 47 in all, less LockMovePoints, which is NotInContainer.
        assert(std::ranges::count(lists, 0, &Field::marks) == 46 &&
            "a new list must be NotInContainer, or stored containers could not be read");

        std::vector<EventClass> result;
        for (const Field& list : lists) {
            // The first `element` is the list's EventOf<T>, the second is T itself, whose sample
            // record tells its event type.
            auto* sample = static_cast<const BaseEventParameter*>(list.type->element->element->fields().sample);
            result.push_back({sample->GetEventType(), &sample->Type(), list});
        }

        // FIELDS follows the binary container, but a state gets its events in member order, which
        // the offsets give. ActionStatePropertys, for example, is second in FIELDS and twelfth
        // here.
        std::sort(result.begin(), result.end(),
            [](const EventClass& a, const EventClass& b) { return a.list.offset < b.list.offset; });
        return result;
    }();
    return classes;
}

const EventClass* FindEventClass(EEventType type) {
    auto& classes = EventClasses();
    auto found = std::find_if(classes.begin(), classes.end(), [type](const EventClass& c) { return c.type == type; });
    return found == classes.end() ? nullptr : &*found;
}

// The cast relies on EventOf<T> adding no data to its base EventPtr. A member added there would
// break it.
EventPtr& EventAt(const ValueType::Elements& events, size_t i) { return *reinterpret_cast<EventPtr*>(events[i]); }

// Visits null entries too. The count of a list is read once before its loop, so `visit` must not
// add or remove events of this core.
template<class Visit> void ForEachEvent(const ActionEventCore& core, Visit visit) {
    for (const EventClass& eventClass : EventClasses()) {
        auto events = eventClass.list.type->ElementsOf(eventClass.list.In(&core));
        for (size_t i = 0; i < events.count; ++i) visit(EventAt(events, i).get());
    }
}

}

// Defaulted here and not in the header, so that sources including it need not generate the code
// for all the lists.
ActionEventCore::ActionEventCore() = default;
ActionEventCore::~ActionEventCore() = default;
ActionEventCore::ActionEventCore(ActionEventCore&&) noexcept = default;
ActionEventCore& ActionEventCore::operator=(ActionEventCore&&) noexcept = default;
ActionEventCore::ActionEventCore(const ActionEventCore& other) { *this = other; }

ActionEventCore& ActionEventCore::operator=(const ActionEventCore& other) {
    // Goes through the reflected fields because EventList can only be moved. The copy constructor
    // uses this as well, starting from empty lists.
    CopyFields(FieldsOf<ActionEventCore>(), &other, this);
    return *this;
}

EventPtr ActionEventCore::NewEvent(EEventType type) {
    const EventClass* found = FindEventClass(type);
    // The caller owns the new record. It belongs to no list until AddEvent is given it.
    return EventPtr(found ? static_cast<BaseEventParameter*>(found->info->create()) : nullptr);
}

void ActionEventCore::Init() {
    ForEachEvent(*this, [](BaseEventParameter* event) {
        if (event) event->FillParams();
    });
}

void ActionEventCore::BuildEvent(std::vector<BaseEventParameter*>& vEvent) const {
    // Null entries are appended as well, so the caller must check each pointer.
    ForEachEvent(*this, [&](BaseEventParameter* event) { vEvent.push_back(event); });
}

int ActionEventCore::BuildActionEvent(ActionEventPool& actioNewPool, std::vector<ActionEvent*>& vEvent) const {
    ForEachEvent(*this, [&](BaseEventParameter* event) {
        vEvent.push_back(actioNewPool.MallocActionEvent());
        // The action event refers to the core's own record and does not copy it, so changes to the
        // record show in every run.
        vEvent.back()->Reset(event);
    });
    return static_cast<int>(vEvent.size());
}

void ActionEventCore::AddEvent(EventPtr param) {
    const EventClass* found = param ? FindEventClass(param->GetEventType()) : nullptr;
    // A null record, or one whose type has no list, is dropped: `param` still owns it and releases
    // it on return.
    if (!found) return;

    const Field& list = found->list;
    size_t count = list.type->ElementsOf(list.In(this)).count;
    // Asking for one more element grows the list and yields its new storage. With 2 events it
    // grows to 3, and the record goes to index 2. Element addresses taken earlier may be stale
    // after this.
    EventAt(list.type->elements(list.In(this), count + 1), count) = std::move(param);
}

// Looks for the record by address, so an equal copy of it is not found.
EventPtr ActionEventCore::DelEvent(const BaseEventParameter* param) {
    const EventClass* found = param ? FindEventClass(param->GetEventType()) : nullptr;
    if (!found) return nullptr;

    const Field& list = found->list;
    auto events = list.type->ElementsOf(list.In(this));
    size_t i = 0;
    while (i < events.count && EventAt(events, i).get() != param) ++i;
    if (i == events.count) return nullptr;

    EventPtr taken = std::move(EventAt(events, i));
    // Closes the gap and keeps the order of the rest. Taking index 1 out of 4 moves 2 to 1 and 3
    // to 2, which leaves the last entry empty.
    for (; i + 1 < events.count; ++i) EventAt(events, i) = std::move(EventAt(events, i + 1));
    // Cuts off that empty last entry. When the only event is taken, the size becomes 0 and
    // EventList frees its vector.
    list.type->elements(list.In(this), events.count - 1);
    return taken;
}

}
