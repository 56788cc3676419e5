/*
 * Finds an SDK's entry in the settings and copies its parameters into a configuration record. Read
 * passes the record's field table to Fill, which looks up each text or flag by the field's name.
 */
#include "startup/sdk/SDKSetting.h"

namespace morvane {

REGISTER(SDKSetting)

static constexpr std::string_view FlagAuthoredAsString = "passPrivacy";

// The pointer refers to an element of Params, so it must not be kept across a change to that
// vector.
const SDKParam* SDKSetting::GetSDK(std::string_view key) const {
    auto found = std::ranges::find(Params, key, &SDKParam::sdkName);
    return found == Params.end() ? nullptr : &*found;
}

std::string SDKParam::GetString(std::string_view label) const {
    auto found = std::ranges::find(Params, label, &Param::label);
    return found == Params.end() ? "" : found->strValue;
}

int SDKParam::GetInt(std::string_view label) const {
    auto found = std::ranges::find(Params, label, &Param::label);
    return found == Params.end() ? 0 : found->nValue;
}

void SDKParam::Fill(const FieldTable& table, void* config, Component* host) const {
    for (const Field& field : table.fields) {
        void* value = field.In(config);
        switch (field.type->kind) {
        case ValueType::Text: *static_cast<std::string*>(value) = GetString(field.name); break;
        // The flag passPrivacy is true only for the string "1"; other flags are true for any
        // integer except 0.
        case ValueType::Bool:
            *static_cast<bool*>(value) =
                field.name == FlagAuthoredAsString ? GetString(field.name) == "1" : GetInt(field.name) != 0;
            break;
        case ValueType::Reference:
            // The host itself is tried first, and its object only if the host does not fit the
            // field's type.
            if (!field.type->link(value, host)) field.type->link(value, &host->Owner());
            break;
        default: assert(!"a configuration field is a string, a flag or a reference to the host");
        }
    }
}

}
