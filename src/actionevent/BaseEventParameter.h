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

// Gives an event record back to its framework's pool; one that has no framework is deleted.
struct ReleaseEvent {
    void operator()(BaseEventParameter* event) const;
};
using EventPtr = std::unique_ptr<BaseEventParameter, ReleaseEvent>;

// None, or a curve that copies of a record share.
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

// Something that an action state does at a moment of its run: the base of 47 classes, from particles to buffs. The
// record is shared by all who fire it and never changes by that; what belongs to one run is an ActionEvent.
//
// A class is its members and their FIELDS. From these come all forms of its records: command texts, XML elements, bytes
// of their own, the container of action graphs, and JSON; likewise copies and comparisons.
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

    // A record from a command text: type, colon, and values between commas, those of this class first. None if it is
    // not one. With a framework, it comes from the framework's pool.
    static EventPtr NewEvent(AFrameworkBase* framework, std::string_view strCmd);
    // A record from an XML element whose attributes are named like the fields.
    static EventPtr NewEvent(AFrameworkBase* framework, const pugi::xml_node& xml);
    // A copy; it belongs to the same framework, if none is given.
    static EventPtr Instance(const BaseEventParameter& evtParam, AFrameworkBase* framework = nullptr);

    void Create(AFramework* framework); // makes it one of this framework's
    AFramework* GetFramework() const { return m_pFramework.Get(); }

    bool ReadCmd(std::string_view strCmd); // what follows the colon
    bool Read(const pugi::xml_node& xml);
    // The bytes of one record. Missing ones count as zero, so that older records stay readable.
    bool Read(BinaryUtil& reader);
    uint8_t GetVersion() const { return m_nVersion; } // of the bytes it was read from

    // False, and nothing is copied, if `from` is of another type.
    virtual bool Copy(const BaseEventParameter* from);
    // Completes what derives from the fields, once they are read.
    virtual void FillParams() {}
    // Names what the event will need: files of instances, and other assets.
    virtual void CollectPreload(
        AFramework* framework, std::vector<std::string>& vFiles, std::set<std::string>& vAssets);

    // Where the event's effect goes: the slot and the place beside it.
    virtual uint8_t GetBindBit() const { return 7; }
    virtual Vector3 GetOffset() const { return {}; }
    virtual std::string_view GetParentSlot() const { return {}; }

    // Brackets every execution of the record.
    void BeginEvent() {}
    void EndEvent() { m_pUserDefine = nullptr; }
    // A copy that is executed in place of this record until the execution ends: a listener changes it, not the record
    // that all share. `bAuto` makes a fresh one.
    BaseEventParameter* GetUserDefine(bool bAuto);
    template<class T> T* GetUserDefine(bool bAuto) { return As<T>(GetUserDefine(bAuto)); }

    bool IsEventBit(int bit) const { return triggerBit & bit; }
    bool IsEventBit(EEventBit bit) const { return IsEventBit(static_cast<int>(bit)); }
    void SetEventBit(EEventBit bit, bool bSet);
    // Four layers: of a state that plays several animations, an event belongs to some.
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

// First line in the body of every event class.
#define EVENT(Self, Code)                                                                                              \
    TYPE(Self, BaseEventParameter)                                                                                     \
    EEventType GetEventType() const override { return EEventType::Code; }

}
