#pragma once

#include "engine/base/Drivers.h"

namespace engine {

// XML by the field lists: a record is an element with its plain fields as attributes and the others as child elements.
// Fields missing in the text keep what they have, unknown names are skipped, numbers read back as the same value.
//
//     <sword id="3" name="Fang">                                    a record
//         <prices><item value="5"/><item value="8"/></prices>       a list, array, optional or shared value
//         <parts><item id="4"/></parts>                             the same of records
//         <skills><item key="jump" value="1"/></skills>             a map
//         <homes><item key="a"><value x="1"/></item></homes>        the same of records
//     </sword>
//
// References are not written. Reading hands their text to `link`, or skips them if there is none. A text ends at its
// first zero byte, which XML can't hold.

// Untyped forms. They answer an empty text, or what is wrong and where ("line 3, column 7: items[2].name: ..."); the
// target may then be half read.
std::string ReadXml(std::string_view text, const ValueType& type, void* target, const LinkReference& link = {});
void WriteXml(const ValueType& type, const void* value, std::string_view name, std::string& text);

// Leaves the target as it was if anything is wrong.
template<class T> std::string FromXml(std::string_view text, T& target) {
    return ReadWhole(target, [&](T* copy) { return ReadXml(text, valueType<T>, copy); });
}

// `name` is that of the outermost element; reading takes any.
template<class T> std::string ToXml(const T& value, std::string_view name) {
    std::string text;
    WriteXml(valueType<T>, &value, name, text);
    return text;
}

}
