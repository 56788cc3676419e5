#pragma once

#include "brindle/Brindle.h"

#include <span>
#include <string_view>

namespace brindle {

// The callbacks of the program that uses the library. All are null until it passes them in.
extern sInvBridgeInterface host;

// Returns a range of a buffer from the host, or an empty span if the arguments are invalid.
template<class T> std::span<T> Part(T* buffer, int64_t size, int64_t offset = 0) {
    if (!buffer || size <= 0 || offset < 0) return {};
    return {buffer + offset, static_cast<size_t>(size)};
}

enum LogLevel { Info = 1, Warning = 2, Error = 4 };

// Writes to the host's log, or to stderr if the host has not supplied one.
void Log(LogLevel level, std::string_view text);

// The latest status and input that the host has reported.
struct HostState {
    uint32_t status = 0;
    int32_t touchId = 0;
    float touchX = 0, touchY = 0, wheel = 0;
};
extern HostState hostState;

// Calls one of the host's callbacks and logs its result. The command is the callback's name in the table, followed by
// its arguments, separated by spaces. A vector is three numbers, a rotation four, and a record its fields; a record's
// last string extends to the end of the line. The command "state" logs the host's state. Examples:
//     createObject art/hero.json Hero            setPosition 1 0 2.5 0
void RunCommand(const char* command);

}
