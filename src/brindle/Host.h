#pragma once

#include "brindle/Brindle.h"

#include <span>
#include <string_view>

namespace brindle {

// The callbacks of the program that uses the library; all null until it hands them over.
extern sInvBridgeInterface host;

// The part of a buffer that the host means; of no size if that can't be.
template<class T> std::span<T> Part(T* buffer, int64_t size, int64_t offset = 0) {
    if (!buffer || size <= 0 || offset < 0) return {};
    return {buffer + offset, static_cast<size_t>(size)};
}

enum LogLevel { Info = 1, Warning = 2, Error = 4 };

// To the host's log, or to stderr while there is none.
void Log(LogLevel level, std::string_view text);

// What the host told of itself.
struct HostState {
    uint32_t status = 0;
    int32_t touchId = 0;
    float touchX = 0, touchY = 0, wheel = 0;
};
extern HostState hostState;

// Calls one of the host's callbacks: its name in the table, then its arguments, divided by blanks. A vector is three
// numbers, a rotation four, a record its fields; the last text of a record goes on to the end. What the callback
// answers is logged. "state" logs the host's state.
//     createObject art/hero.json Hero            setPosition 1 0 2.5 0
void RunCommand(const char* command);

}
