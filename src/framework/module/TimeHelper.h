#pragma once

#include <cstdint>
#include <functional>

namespace morvane {

// The date: time since 1970-01-01 00:00 UTC, for stamps and servers, never for game logic.
class TimeHelper {
public:
    static int64_t ClientNow(); // milliseconds
    static int64_t ClientNowSeconds() { return ClientNow() / 1000; }
    static int64_t Now() { return ClientNow(); }

    static std::function<int64_t()> clock; // tests and replays put a clock of their own here, in milliseconds
};

}
