#pragma once

#include "core/UserData.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

enum class EParamArgvFlag : int { String, Int, Float, Obj };

// The authored parameters that a widget passes to its event listeners.
struct UIParamArgv {
    Ref<Component> listBehavour;   // The list that the widget is an item of.
    Ref<SceneObject> agentTrigger; // Passed to listeners instead of the widget's object.
    uint8_t nFlag = 0;             // One bit per EParamArgvFlag: which parameters are in use.
    std::string strParam;
    int intParam = 0;
    float floatParam = 0;
    Ref<EngineObject> objParam;
    FIELDS(listBehavour, agentTrigger, nFlag, strParam, intParam, floatParam, objParam)

    bool IsFlag(EParamArgvFlag flag) const { return nFlag & 1 << static_cast<int>(flag); }
    void SetFlag(EParamArgvFlag flag, bool bEnable);
};

// A usage event that a widget carries for the scripts, which hand it to AUserActionManager::AddRecordAction.
struct UserActionData {
    std::string eventName, strProperty, strValue;
    bool bImmelaySendSvr = false; // Send to the server at once.
    FIELDS(eventName, strProperty, strValue, bImmelaySendSvr)

    bool IsValid() const { return !eventName.empty(); }
};

// A widget's parameters at run time: up to four values, which code may replace.
struct UIRuntimeParamArgvs {
    UserData param1, param2, param3, param4;

    // Copies the authored values into the free slots. param2 is never filled.
    void FillParam(const UIParamArgv& paramArgvs);

    // Each getter finds the first value of its type, or returns false. Integers and floats share one storage type, so
    // the caller must know which was stored.
    bool GetInt(int& outValue) const;
    bool GetFloat(float& outValue) const;
    bool GetString(std::string& outValue) const;
    bool GetObj(Object*& outValue) const;
    bool GetUserData(UserData& outValue) const;

    void Destroy(); // Forgets strings and engine objects, and calls Destroy on any other object.
};

}
