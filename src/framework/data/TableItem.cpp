/*
 * Decodes single characters, writes scalar reals, and splits a cell into the parts from which the
 * header's templates build vectors and arrays.
 */
#include "framework/data/TableItem.h"

#include "engine/base/Utf8.h"

#include <stdexcept>

namespace morvane {

char16_t TableItem::Char() const {
    std::string_view text = String();
    return text.empty() ? 0 : static_cast<char16_t>(TakeCharacter(text));
}

std::string TableItem::Char(char16_t v) {
    std::string text;
    AppendCharacter(text, v);
    return text;
}

template<class T> static std::string WriteReal(T value, int decimals) {
    // 2.5f has a fraction and becomes "2.50" with two decimals; 3.0f becomes "3".
    bool hasFraction = FormatNumber(value).find('.') != std::string::npos;
    return FormatFixed(value, hasFraction ? decimals : 0);
}
std::string TableItem::Float(float v) { return WriteReal(v, 2); }
std::string TableItem::Double(double v) { return WriteReal(v, 4); }

TableItem::List<std::string_view> TableItem::Split(char spec) const {
    List<std::string_view> parts;
    std::string_view text = String();
    if (text.empty()) return parts;

    // Empty parts are kept: "3||8" yields "3", "" and "8", and "3|" yields "3" and "".
    for (size_t end; (end = text.find(spec)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

void TableItem::Refuse(std::string_view part) {
    throw std::invalid_argument("a table holds '" + std::string(part) + "' where a number belongs");
}

}
