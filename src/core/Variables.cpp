/*
 * Reads typed values out of user data whose record type the caller does not know. The To functions
 * differ in the type they read and the records they accept; ReadFirst does the lookup for all but
 * ToString.
 */
#include "core/Variables.h"

namespace morvane::VariableUtil {

// Reads the first bytes of the record as a T, if the record is one of `Records`.
template<class T, class... Records> static T ReadFirst(const UserData& data, T missing = T()) {
    // The fold tries the records from left to right and keeps the first match.
    const void* record = nullptr;
    ((record = record ? record : data.Get<Records>()), ...);
    // Copies raw bytes over the default, without converting them. A listed record must therefore
    // be at least as large as T, which is why the 12 bytes of a Vector3 are read from Variable3
    // alone.
    if (record) std::memcpy(&missing, record, sizeof(T));
    return missing;
}

bool ToBool(const UserData& data) { return ReadFirst<uint8_t, VariableByte, Variable1>(data) != 0; }
int16_t ToShort(const UserData& data) { return ReadFirst<int16_t, Variable1, Variable2>(data); }
int32_t ToInt(const UserData& data) { return ReadFirst<int32_t, Variable1, Variable2, Variable3>(data); }
uint32_t ToUInt(const UserData& data) { return ReadFirst<uint32_t, Variable1, Variable2, Variable3>(data, UINT32_MAX); }
float ToFloat(const UserData& data) { return ReadFirst<float, Variable1, Variable2, Variable3>(data); }
float ToLong(const UserData& data) { return static_cast<float>(ReadFirst<int64_t, Variable2, Variable3>(data)); }
Vector2 ToVec2(const UserData& data) { return ReadFirst<Vector2, Variable2, Variable3>(data); }
Vector2 ToVec2Int(const UserData& data) {
    // Read as integers first and converted afterwards: the bits of the integer 1, taken as a
    // float, would give about 1.4e-45.
    auto whole = ReadFirst<Vector2Int, Variable2, Variable3>(data);
    return {static_cast<float>(whole.x), static_cast<float>(whole.y)};
}
Vector3 ToVec3(const UserData& data) { return ReadFirst<Vector3, Variable3>(data); }
Vector3Int ToVec3Int(const UserData& data) { return ReadFirst<Vector3Int, Variable3>(data); }
std::string ToString(const UserData& data) { return data.GetOr<VariableString>().strValue; }

}
