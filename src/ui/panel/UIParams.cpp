/*
 * Copies a widget's authored parameters into its run-time slots and reads them back by type.
 * FillParam takes over what is both flagged and given; the getters then scan the slots in order
 * and return the first match, so the order of filling decides what they find. Without a match, a
 * getter resets its output and returns false.
 */
#include "ui/panel/UIParams.h"

#include "core/Variables.h"

#include <cmath>

namespace morvane {

void UIParamArgv::SetFlag(EParamArgvFlag flag, bool bEnable) {
    // The flag is a bit position: Float is 2, so its bit is 4, and clearing it turns an nFlag of 5
    // into 1.
    const int bit = 1 << static_cast<int>(flag);
    nFlag = static_cast<uint8_t>(bEnable ? nFlag | bit : nFlag & ~bit);
}

void UIRuntimeParamArgvs::FillParam(const UIParamArgv& paramArgvs) {
    auto add = [&](EParamArgvFlag flag, bool isGiven, const UserData& value) {
        if (!isGiven || !paramArgvs.IsFlag(flag)) return;

        // Takes the first empty slot, so values that code has stored before are kept. If all three
        // are taken, the value is dropped.
        for (UserData* slot : {&param1, &param3, &param4}) {
            if (*slot) continue;
            *slot = value;
            return;
        }
    };

    Variable1 integer, fraction;
    integer.intVal = paramArgvs.intParam;
    fraction.floatVal = paramArgvs.floatParam;

    add(EParamArgvFlag::String, !paramArgvs.strParam.empty(), VariableString{paramArgvs.strParam});
    add(EParamArgvFlag::Int, paramArgvs.intParam != 0, integer);
    add(EParamArgvFlag::Obj, static_cast<bool>(paramArgvs.objParam), paramArgvs.objParam.Get());
    add(EParamArgvFlag::Float, std::abs(paramArgvs.floatParam) > 0.01f, fraction);
}

void UIRuntimeParamArgvs::Destroy() {
    for (UserData* param : {&param1, &param2, &param3, &param4}) {
        // A slot emptied here can be filled again, while an object that gets a Destroy call stays
        // in its slot.
        if (param->As<EngineObject>() || param->Get<VariableString>()) *param = {};
        else if (Object* object = param->GetObject()) object->Destroy();
    }
}

// Returns the value of the first parameter that holds a T, or null.
template<class T> static const T* FirstOf(std::initializer_list<const UserData*> params) {
    for (const UserData* param : params)
        if (const T* value = param->Get<T>()) return value;
    return nullptr;
}

bool UIRuntimeParamArgvs::GetInt(int& outValue) const {
    auto* value = FirstOf<Variable1>({&param1, &param2, &param3, &param4});
    outValue = value ? value->intVal : 0;
    // Tells whether a number is stored, not whether it is non-zero: a stored 0 gives true.
    return value;
}
bool UIRuntimeParamArgvs::GetFloat(float& outValue) const {
    auto* value = FirstOf<Variable1>({&param1, &param2, &param3});
    outValue = value ? value->floatVal : 0;
    return value;
}
bool UIRuntimeParamArgvs::GetString(std::string& outValue) const {
    auto* value = FirstOf<VariableString>({&param1, &param2, &param3});
    outValue = value ? value->strValue : "";
    // Unlike a zero in GetInt, an empty string counts as missing.
    return !outValue.empty();
}
bool UIRuntimeParamArgvs::GetObj(Object*& outValue) const {
    outValue = nullptr;
    for (const UserData* param : {&param1, &param2, &param3})
        if (!outValue) outValue = param->GetObject();
    return outValue;
}
bool UIRuntimeParamArgvs::GetUserData(UserData& outValue) const {
    outValue = {};
    for (const UserData* param : {&param1, &param2, &param3})
        if (!outValue) outValue = *param;
    return static_cast<bool>(outValue);
}

}
