#pragma once

#include "engine/base/Fields.h"

namespace engine {

using EventGuid = std::array<uint8_t, 16>;

// Names a sound event in authored data: {"path": "event:/UI/Click"}.
struct EventReference {
    std::string path;

    bool IsNull() const { return path.empty(); }
    EventGuid Guid() const; // the MD5 of the path; all zero for a null reference

    FIELDS(path)
};

}
