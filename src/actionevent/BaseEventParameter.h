#pragma once

#include "actionevent/EEventType.h"
#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"

#include <set>

namespace pugi {
class xml_node;
}

namespace morvane {

class AFramework;
class AFrameworkBase;
class BinaryUtil;
class EventPool;
struct BaseEventParameter;

// Returns an event record to its framework's pool, or deletes it if it has no framework.
struct ReleaseEvent {
    void operator()(BaseEventParameter* event) const;
};
using EventPtr = std::unique_ptr<BaseEventParameter, ReleaseEvent>;

// A curve that the copies of a record share; may be null.
using SharedCurve = std::shared_ptr<const AnimationCurve>;

enum class EEventBit : uint16_t {
    GstureBreak = 1,
    OnlyWorld = 8,
    LockTeamMember = 16,
    EventLayer0 = 4096,
    EventLayer1 = 8192,
    EventLayer2 = 16384,
    EventLayer3 = 32768,
};

// What becomes of an event's effect when its action state ends.
enum class EActionWithBit : uint8_t {
    StopData = 1,
    ClearData = 2,
    DelayStop = 4,
    StopKeep = 8,
    DieKeep = 16,
    StopTrigger = 32, // an event that has not fired yet fires then
};

// An authored event of an action state: the base of all classes, from particles to buffs. Firing never changes the
// shared record; the data of one run is in an ActionEvent.
//
// A class only lists its members in FIELDS. Its command string, XML, binary, container and JSON forms, copying and
// comparing all follow from that list.
//
//     EventPtr event = BaseEventParameter::NewEvent(nullptr, "6:0.5,-1,1,61440,2,1,4,501");
//     if (auto* buff = As<BuffEventParameter>(event.get())) ...    // adds buff 501 after half a second
struct BaseEventParameter : Object {
    TYPE(BaseEventParameter, Object)

    float triggetTime = 0; // seconds after the state's start
    int16_t totalTriggertCount = -1;
    float triggerRate = 1;
    uint16_t triggerBit = 0xF000; // EEventBit
    uint8_t actionWithBit = static_cast<uint8_t>(EActionWithBit::ClearData);
    bool canTriggerAfterKilled = true;
    FIELDS(triggetTime, totalTriggertCount, triggerRate, triggerBit, actionWithBit, canTriggerAfterKilled)

    virtual EEventType GetEventType() const = 0;

    // Parses a command string: the type code, a colon, then comma-separated values, those of this base class first.
    // Returns null if it is malformed. With a framework, the record comes from its pool.
    static EventPtr NewEvent(AFrameworkBase* framework, std::string_view strCmd);
    // Parses an XML element whose attributes are named like the fields.
    static EventPtr NewEvent(AFrameworkBase* framework, const pugi::xml_node& xml);
    // Returns a copy. Without a framework, it belongs to that of the original.
    static EventPtr Instance(const BaseEventParameter& evtParam, AFrameworkBase* framework = nullptr);

    void Create(AFramework* framework); // binds it to that framework's pool
    AFramework* GetFramework() const { return m_pFramework.Get(); }

    // Splits the values of a command string at its commas. Nothing is trimmed, and empty values are kept.
    static std::vector<std::string> CheckParameter(std::string_view values);
    [[nodiscard]] bool ReadCmd(std::string_view strCmd); // what follows the colon
    [[nodiscard]] bool Read(const pugi::xml_node& xml);
    // Reads the binary form. Missing bytes read as zero, so that older records stay readable.
    [[nodiscard]] bool Read(BinaryUtil& reader);
    uint8_t GetVersion() const { return m_nVersion; } // of the bytes it was read from

    // Returns false, and copies nothing, if `from` is of another type.
    virtual bool Copy(const BaseEventParameter* from);
    // Computes derived members after the fields are read.
    virtual void FillParams() {}
    // Adds the prefabs and other assets that the event will need. By default it asks the framework's event trigger.
    virtual void CollectPreload(
        AFramework* framework, std::vector<std::string>& vFiles, std::set<std::string>& vAssets);

    // Where the event's effect is placed: the slot and the offset from it.
    virtual uint8_t GetBindBit() const { return 7; }
    virtual Vector3 GetOffset() const { return {}; }
    virtual std::string_view GetParentSlot() const { return {}; }

    // Brackets every execution of the record.
    void BeginEvent() {}
    void EndEvent() { m_pUserDefine = nullptr; }
    // The substitute: a copy that is executed in place of this record until EndEvent, so that a listener can change it
    // without touching the shared record. `bAuto` makes a fresh one.
    BaseEventParameter* GetUserDefine(bool bAuto);
    template<class T> T* GetUserDefine(bool bAuto) { return As<T>(GetUserDefine(bAuto)); }

    bool IsEventBit(int bit) const { return triggerBit & bit; }
    bool IsEventBit(EEventBit bit) const { return IsEventBit(static_cast<int>(bit)); }
    void SetEventBit(EEventBit bit, bool bSet);
    // In a state that chooses one of several animations, an event fires only for those of the first four whose layer it
    // has.
    bool IsEventLayer(int layer) const;
    void SetEventLayer(int layer, bool bSet);

    bool stopWithAction() const { return IsWith(EActionWithBit::StopData); }
    bool clearWithAction() const { return IsWith(EActionWithBit::ClearData); }
    bool delayStopWithAction() const { return IsWith(EActionWithBit::DelayStop); }
    bool stopKeeped() const { return IsWith(EActionWithBit::StopKeep); }
    bool dieKeep() const { return IsWith(EActionWithBit::DieKeep); }
    bool stopTrigger() const { return IsWith(EActionWithBit::StopTrigger); }

    int CompareTo(int type, const BaseEventParameter& other) const; // by time

private:
    friend EventPool;
    friend ReleaseEvent;
    bool IsWith(EActionWithBit bit) const { return actionWithBit & static_cast<uint8_t>(bit); }

    Ref<AFramework> m_pFramework;
    EventPtr m_pUserDefine;
    uint8_t m_nVersion = 0;
};

namespace BuildEventUtl {
// Returns a record with its defaults, from the framework's pool if there is one; null for a type without a class.
EventPtr BuildEventByType(AFrameworkBase* framework, EEventType type);
inline EventPtr BuildEvent(AFrameworkBase* framework, std::string_view strCmd) {
    return BaseEventParameter::NewEvent(framework, strCmd);
}
}

// First line in the body of every event class.
#define EVENT(Self, Code)                                                                                              \
    TYPE(Self, BaseEventParameter)                                                                                     \
    EEventType GetEventType() const override { return EEventType::Code; }

}
