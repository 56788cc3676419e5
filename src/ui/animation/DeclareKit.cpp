/*
 * Packs typed fields into one flat list of floats, with a bit mask that tells which fields are
 * present. Bit n stands for the type with the value n, and the present fields follow each other in
 * that order without gaps. Getters and setters find a field through Locate, so a list must always
 * be used with the mask it was built for; ReDeclare converts it to another mask.
 */
#include "ui/animation/DeclareKit.h"

#include <algorithm>

namespace morvane {

const DeclareKeyFrame DeclareKeyFrame::DEFAULT;

namespace DeclareKit {

constexpr int TypeCount = static_cast<int>(eDeclareType::Count);

int GetTypeSize(eDeclareType type) {
    // Indexed by the value of eDeclareType, so the order here must follow the enumeration.
    constexpr int Sizes[TypeCount] = {1, 3, 3, 3, 3, 3, 3, 1};
    const auto index = static_cast<unsigned>(type);
    return index < TypeCount ? Sizes[index] : 0;
}

// The size is tested first, so a type out of range never reaches the shift.
bool HasDeclare(eDeclareType type, int mask) { return GetTypeSize(type) > 0 && mask & 1 << static_cast<int>(type); }

int CalcTotalSize(int mask) {
    int size = 0;
    for (int type = 0; type < TypeCount; ++type)
        if (mask & 1 << type) size += GetTypeSize(eDeclareType{type});
    return size;
}

int CalcBoundIndex(eDeclareType type, int mask) {
    // Adds up the present fields below this one. For type 3 and mask 0b1011, the lower bits are
    // 0b011 and the index is 1 + 3 = 4.
    return HasDeclare(type, mask) ? CalcTotalSize(mask & ((1 << static_cast<int>(type)) - 1)) : -1;
}

// Returns the field's first float, or null unless the list holds `count` floats from there.
template<class List> static auto* Locate(eDeclareType type, int mask, List& list, int count) {
    const int index = CalcBoundIndex(type, mask);
    return index >= 0 && index + count <= std::ssize(list) ? &list[index] : nullptr;
}

bool GetFloat(eDeclareType type, int mask, const Floats& list, float& value) {
    const float* field = Locate(type, mask, list, 1);
    value = field ? *field : 0;
    return field;
}

bool GetVector3(eDeclareType type, int mask, const Floats& list, Vector3& value) {
    const float* field = Locate(type, mask, list, 3);
    value = field ? Vector3{field[0], field[1], field[2]} : Vector3();
    return field;
}

void SetFloat(eDeclareType type, int mask, Floats& list, float value) {
    if (float* field = Locate(type, mask, list, 1)) *field = value;
}

void SetVector3(eDeclareType type, int mask, Floats& list, const Vector3& value) {
    if (float* field = Locate(type, mask, list, 3)) std::ranges::copy(std::array{value.x, value.y, value.z}, field);
}

void InitDeclare(int mask, Floats& resultPropertys, float defaultValue) {
    // A mask without fields leaves the list as it was instead of emptying it.
    if (const int size = CalcTotalSize(mask)) resultPropertys.assign(size, defaultValue);
}

void ReDeclare(int oldFalg, int newFlag, const Floats& propertys, Floats& resultPropertys) {
    Floats result(CalcTotalSize(newFlag)); // the two lists may be the same
    if (result.empty()) return;

    for (int index = 0; index < TypeCount; ++index) {
        const eDeclareType type{index};
        const int size = GetTypeSize(type);
        const float* source = Locate(type, oldFalg, propertys, size);
        float* target = Locate(type, newFlag, result, size);
        // A field that is only in the new mask keeps the 0 it was created with, and one that is
        // only in the old mask is dropped.
        if (source && target) std::copy_n(source, size, target);
    }
    resultPropertys = std::move(result);
}

}

}
