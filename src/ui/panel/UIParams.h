#pragma once

#include "core/UserData.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

enum class EParamArgvFlag : int { String, Int, Float, Obj };

// What an author gives a widget along for those who hear its events.
struct UIParamArgv {
    Ref<Component> listBehavour;   // the list whose item it is
    Ref<SceneObject> agentTrigger; // named in its place in events
    uint8_t nFlag = 0;             // which of these count: a bit for each EParamArgvFlag
    std::string strParam;
    int intParam = 0;
    float floatParam = 0;
    Ref<EngineObject> objParam;
    FIELDS(listBehavour, agentTrigger, nFlag, strParam, intParam, floatParam, objParam)

    bool IsFlag(EParamArgvFlag flag) const { return nFlag & 1 << static_cast<int>(flag); }
    void SetFlag(EParamArgvFlag flag, bool bEnable);
};

// The same while the game runs: up to four values, which code may replace.
struct UIRuntimeParamArgvs {
    UserData param1, param2, param3, param4;

    // Puts the authored values into free places, of which the second stays free.
    void FillParam(const UIParamArgv& paramArgvs);

    // The first value of that kind, or false. Whole numbers and floats are one kind: who asks must know which it is.
    bool GetInt(int& outValue) const;
    bool GetFloat(float& outValue) const;
    bool GetString(std::string& outValue) const;
    bool GetObj(Object*& outValue) const;
    bool GetUserData(UserData& outValue) const;
};

}
