/*
 * Walks a value by its type description and writes into it what a running counter yields. The
 * counter is passed by reference through the recursion, so nested records and list elements go on
 * counting instead of starting again. The template at the end is the entry point and starts it at
 * zero.
 */
#pragma once

#include "engine/base/Fields.h"
#include "engine/math/AnimationCurve.h"

#include <cstring>

namespace morvane {

// Gives every field of a record a distinct value, and every list two elements. With `forContainer`, the fields that
// containers leave out keep their defaults.
inline void FillRecord(const engine::ValueType& type, void* value, bool forContainer, int& next) {
    using V = engine::ValueType;
    ++next;
    switch (type.kind) {
    // A flag cannot hold the counter, so it is flipped away from its default.
    case V::Bool: *static_cast<bool*>(value) = !*static_cast<bool*>(value); break;
    case V::Int: std::memcpy(value, &next, type.size); break;
    case V::Enum:
        // Clears all bytes before setting the first, so a wider enum keeps no remains of its
        // default.
        std::memset(value, 0, type.size);
        *static_cast<uint8_t*>(value) = static_cast<uint8_t>(next);
        break;
    case V::Real: *static_cast<float*>(value) = static_cast<float>(next) + 0.25f; break;
    case V::Text: *static_cast<std::string*>(value) = "text " + std::to_string(next); break;
    case V::Shared: {
        float time = static_cast<float>(next);
        engine::AnimationCurve curve{{time, 1, 2, 3, 4, 5, engine::WeightedMode::Both}, {time + 1, 6}};
        *static_cast<std::shared_ptr<const engine::AnimationCurve>*>(value) =
            std::make_shared<engine::AnimationCurve>(curve);
        break;
    }
    case V::Record:
        for (auto& field : type.fields().fields)
            if (!forContainer || !(field.marks & engine::IsOutsideContainers))
                FillRecord(*field.type, field.In(value), forContainer, next);
        break;
    default: {
        auto elements = type.elements(value, type.kind == V::List ? 2 : 1);
        for (size_t i = 0; i < elements.count; ++i) FillRecord(*type.element, elements[i], forContainer, next);
    }
    }
}
template<class T> void FillRecord(T& record, bool forContainer) {
    int next = 0;
    FillRecord(engine::valueType<T>, &record, forContainer, next);
}

}
