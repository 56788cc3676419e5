#pragma once

#include "engine/base/Drivers.h"

namespace engine {

// XML serialization through field lists. A record is an element, with plain fields as attributes and other fields as
// child elements. Missing fields keep their value, unknown names are skipped, and numbers round-trip exactly.
//
//     <sword id="3" name="Fang">                                    a record
//         <prices><item value="5"/><item value="8"/></prices>       a list, array, optional or shared value
//         <parts><item id="4"/></parts>                             a list of records
//         <skills><item key="jump" value="1"/></skills>             a map
//         <homes><item key="a"><value x="1"/></item></homes>        a map of records
//     </sword>
//
// References are not written. Reading passes their string to `link`, or skips them without it. XML cannot hold a zero
// byte, so a string is written only up to the first one.

// Returns an empty string, or an error with its position ("line 3, column 7: items[2].name: ..."). After an error the
// target may be partly read.
[[nodiscard]] std::string ReadXml(
    std::string_view text, const ValueType& type, void* target, const LinkReference& link = {});
void WriteXml(const ValueType& type, const void* value, std::string_view name, std::string& text);

// Like ReadXml, but leaves the target unchanged on failure.
template<class T> [[nodiscard]] std::string FromXml(std::string_view text, T& target) {
    return ReadWhole(target, [&](T* copy) { return ReadXml(text, valueType<T>, copy); });
}

// `name` names the root element. Reading accepts any root name.
template<class T> std::string ToXml(const T& value, std::string_view name) {
    std::string text;
    WriteXml(valueType<T>, &value, name, text);
    return text;
}

}
