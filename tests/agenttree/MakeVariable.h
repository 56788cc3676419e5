/*
 * Lets tests write variables as short strings and compare their values as JSON, by trying each
 * kind in AT_VARIABLE_KINDS until the name or the type fits.
 */
#pragma once

#include "agenttree/VariableSerializes.h"
#include "engine/base/Json.h"

#include <doctest/doctest.h>

// Converts variables from and to strings like "Int 5", "const Vector2 [1, 2]" or "IntList null". User data has no
// string form.
namespace morvane::AT {

template<class Value>
inline constexpr bool HasText = !std::is_same_v<Value, UserData> && !std::is_same_v<Value, List<UserData>>;

// Empty text leaves the default value. For user data, if constexpr keeps ReadJson from being
// compiled at all.
template<class V> std::unique_ptr<Variable> MakeVariableOf(std::string_view json) {
    auto variable = std::make_unique<V>();
    if constexpr (HasText<typename V::Value>)
        if (!json.empty()) REQUIRE_EQ(ReadJson(json, valueType<typename V::Value>, &variable->mValue), "");
    return variable;
}

inline std::unique_ptr<Variable> MakeVariable(std::string_view text) {
    bool isConst = text.starts_with("const ");
    if (isConst) text.remove_prefix(6);
    // Without a space, find gives npos, and the minimum turns the whole text into the name and
    // leaves json empty. "Vector2 [1, 2]" is split into "Vector2" and "[1, 2]".
    size_t space = std::min(text.find(' '), text.size());
    std::string_view name = text.substr(0, space), json = text.substr(std::min(space + 1, text.size()));
    std::unique_ptr<Variable> made;
#define KIND(Name)                                                                                                     \
    if (name == #Name) made = MakeVariableOf<Variable##Name>(json);
    AT_VARIABLE_KINDS(KIND)
#undef KIND
    REQUIRE_MESSAGE(made, name);
    if (isConst) made->flags = static_cast<uint16_t>(EFlag::Const);
    return made;
}

template<class V> std::string ValueTextOf(const Variable& variable) {
    std::string text;
    if constexpr (HasText<typename V::Value>)
        if (auto* one = VariableAs<V>(&variable)) WriteJson(valueType<typename V::Value>, &one->mValue, text);
    return text;
}

inline std::string ValueText(const Variable& variable) {
    std::string text;
// The kinds that do not match the variable add an empty string, so an Int of 5 gives just "5".
#define KIND(Name) text += ValueTextOf<Variable##Name>(variable);
    AT_VARIABLE_KINDS(KIND)
#undef KIND
    return text;
}

}
