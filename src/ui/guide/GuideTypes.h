#pragma once

#include "core/UserData.h"
#include "engine/math/Vector.h"

#include <vector>

namespace morvane::Guide {

class BaseNode;

// From 12 on, these differ from the EUIEventType that a widget reports.
enum class EUIWidgetTriggerType : int {
    None,
    Click,
    Down,
    Enter,
    Exit,
    Up,
    Select,
    UpdateSelect,
    Drag,
    Drop,
    Deselect,
    Scroll,
    Move,
    BeginDrag,
    EndDrag,
    Submit,
    Cancel,
};

enum class ETouchType : int { None, Begin, Move, End };

// The input that a step is asked to check: a widget's event, a touch or a custom signal.
struct CallbackParam {
    int widgetGuid = 0, listIndex = -1;
    EUIWidgetTriggerType triggerType = EUIWidgetTriggerType::None;
    ETouchType touchType = ETouchType::None;
    int touchId = -1;
    Vector2 mousePos = {}, deltaMose = {};
    int customType = 0, userData = 0;
    std::vector<UserData> Argvs = {};

    void Clear() {
        Argvs.clear();
        *this = {.Argvs = std::move(Argvs)}; // keeps the list's memory
    }
};

// Gives the nodes of a guide their meaning. The implementing class must derive from Object or Tracked.
class IGuideSystemCallback {
public:
    virtual void OnGuideStatus(int guid, bool bDoing) = 0; // A group has started or ended.
    // Performs one event of a node, and returns true if it has. `pTrigger` is always empty.
    virtual bool OnTriggerGuideEvent(const UserData& pEvent, const UserData& pTrigger) = 0;
    // A trigger has started its group, or a node begins. An execution node comes again when it is left, so what it does
    // must be repeatable.
    virtual void OnGuideNode(BaseNode& pNode) = 0;
    virtual bool OnGuideSign(BaseNode& pNode, const CallbackParam& param) = 0; // Does this input complete the node?
    virtual void OnNodeAutoNext(BaseNode& pNode) = 0;                          // The node is left without an input.
    virtual bool OnGuideSuccssedListener(BaseNode& pNode) = 0;                 // May the step go on waiting?
    virtual UserData OnBuildEvent(const std::string& strEvent) = 0; // Returns empty data for an unknown string.

protected:
    ~IGuideSystemCallback() = default;
};

}
