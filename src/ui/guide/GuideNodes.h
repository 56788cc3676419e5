#pragma once

#include "core/UserData.h"
#include "ui/guide/GuidePorts.h"

// The nodes of a guide group. Their `type`, ports and events mean what the game's IGuideSystemCallback makes of them.
// The pointers are links within the group, set by its Init.

namespace morvane::Guide {

class ExcudeNode;

inline constexpr uint16_t NoTag = 65535;

class BaseNode {
public:
    using Ports = std::span<ArgvPort* const>;
    using EventList = std::span<const UserData>;

    int Guid = 0;
    GuideGroup* guideGroup = nullptr;

    virtual ~BaseNode() = default;
    virtual void Init(GuideGroup& pGroup) { guideGroup = &pGroup; }

    int guideGroupGUID() const; // 0 without a group.
    uint16_t GetTag() const;    // NoTag without a group.

    virtual Ports GetArgvPorts() const { return {}; }
    virtual EventList GetBeginEvents() const { return {}; }
    virtual EventList GetEndEvents() const { return {}; }

    FIELDS(Guid)
};

// A branch, which is taken if its comparisons pass.
class GuideOperate : public BaseNode {
public:
    using Base = BaseNode;

    std::vector<VarPort> Vars;
    uint8_t Relation = 0; // Bit i joins comparison i to the next by "or". One such bit makes any one of all enough.
    int NextNode = 0;
    BaseNode* pNext = nullptr;

    void Init(GuideGroup& pGroup) override;
    bool Operate(const TrackedNodes& vTrackNode) const; // False if nothing is tracked.

    FIELDS(Vars, Relation, NextNode)
};

// A node that can be the current one. By default it begins at once and is left in the next update.
class SeqNode : public BaseNode {
public:
    using Base = BaseNode;

    std::vector<int> Ops;    // The first operation that holds chooses the next node.
    int nextGuid = 0;        // The next node if `Ops` is empty.
    bool bFireCheck = false; // An execution node runs during the search for the start, if more is to be decided.
    SeqNode* pNext = nullptr;
    std::vector<GuideOperate*> vOps;

    void Init(GuideGroup& pGroup) override;

    virtual int GetEnumType() const = 0;
    virtual float GetDeltaTime() const { return 0; }
    virtual float GetDeltaSignTime() const { return 0; }
    virtual float GetAutoNextTime() const { return 0; }
    virtual ExcudeNode* GetAutoExcudeNode() const { return nullptr; }
    virtual bool IsAutoNext() const { return true; }
    virtual bool IsAutoSignCheck() const { return false; }
    virtual bool IsSuccessedListenerBreak() const { return false; }
    virtual bool IsOption() const { return false; }

    FIELDS(Ops, nextGuid, bFireCheck)
};

// What triggers, steps and execution nodes share: a kind and its arguments.
class TypedNode : public SeqNode {
public:
    using Base = SeqNode;

    int type = -1;
    std::vector<int> argvGuids;

    void Init(GuideGroup& pGroup) override;
    int GetEnumType() const override { return type; }
    Ports GetArgvPorts() const override { return _Ports; }

protected:
    std::vector<ArgvPort*> _Ports;

    FIELDS(type, argvGuids)
};

// Starts its group when the game fires its type.
class TriggerNode : public TypedNode {
public:
    using Base = TypedNode;

    int priority = 0; // The higher one wins.
    std::vector<std::string> Events;
    std::vector<UserData> vEvents; // Built for the scripts; the guide system does not raise them.

    void Init(GuideGroup& pGroup) override;
    void Destroy() {}

    void FillArgv(std::span<const int> argvs); // Ports beyond the values keep theirs.
    ArgvPort* GetPortArgsByGuid(int guid) const;
    int CompareTo(int useType, const TriggerNode& other) const;

    FIELDS(priority, Events)
};

// What steps and execution nodes share: events for their begin and their end.
class EventfulNode : public TypedNode {
public:
    using Base = TypedNode;

    std::vector<std::string> beginEvents, endEvents;
    std::vector<UserData> vBeginEvents, vEndEvents;

    void Init(GuideGroup& pGroup) override;
    EventList GetBeginEvents() const override { return vBeginEvents; }
    EventList GetEndEvents() const override { return vEndEvents; }

    FIELDS(beginEvents, endEvents)
};

// Makes something happen, and goes on.
class ExcudeNode : public EventfulNode {
public:
    using Base = EventfulNode;

    FIELDS()
};

// Waits for the player.
class StepNode : public EventfulNode {
public:
    using Base = EventfulNode;

    float fDeltaTime = 0;     // Seconds before the step begins.
    float fDeltaSignTime = 0; // Seconds from then on in which inputs are not examined.
    bool bOption = false;     // A click that does not complete the step ends the group.
    bool bAutoNext = false;   // Goes on by itself after fAutoTime, and runs the auto execution node first.
    float fAutoTime = 0;
    int autoExcudeNodeGuid = 0;
    bool bAutoSignCheck = false;          // Asks in every frame whether it is complete.
    bool bSuccessedListenerBreak = false; // Asks in every frame whether it may stay.
    int nSuccessedBreakSkipTo = -1;       // If it may not, the guide goes on behind this node.
    ExcudeNode* pAutoExcudeNode = nullptr;
    BaseNode* pSuccessedListenerBreakNode = nullptr;

    void Init(GuideGroup& pGroup) override;

    float GetDeltaTime() const override { return fDeltaTime; }
    float GetDeltaSignTime() const override { return fDeltaSignTime; }
    float GetAutoNextTime() const override { return bAutoNext ? fAutoTime : 0; }
    ExcudeNode* GetAutoExcudeNode() const override { return pAutoExcudeNode; }
    bool IsAutoNext() const override { return bAutoNext; }
    bool IsAutoSignCheck() const override { return bAutoSignCheck; }
    bool IsSuccessedListenerBreak() const override { return bSuccessedListenerBreak; }
    bool IsOption() const override { return bOption; }

    FIELDS(fDeltaTime, fDeltaSignTime, bOption, bAutoNext, bAutoSignCheck, bSuccessedListenerBreak,
        nSuccessedBreakSkipTo, fAutoTime, autoExcudeNodeGuid)
};

}
