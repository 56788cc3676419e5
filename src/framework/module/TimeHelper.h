#pragma once

#include <cstdint>
#include <functional>

namespace morvane {

// Wall-clock time since 1970-01-01 00:00 UTC. Use it for timestamps and servers, never for game logic.
class TimeHelper {
public:
    static int64_t ClientNow(); // milliseconds
    static int64_t ClientNowSeconds() { return ClientNow() / 1000; }
    static int64_t Now() { return ClientNow(); }

    static std::function<int64_t()> clock; // replaces the system clock in tests and replays; milliseconds
};

}
