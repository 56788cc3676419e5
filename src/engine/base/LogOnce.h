#pragma once

#include <set>
#include <string>

namespace engine::log {

// Returns true the first time that it is given this message. For mistakes in content, which each use would log again:
//
//     if (log::IsNew(message)) Logger::Warning(message);
inline bool IsNew(const std::string& message) {
    static std::set<std::string> known;
    return known.insert(message).second;
}

}
