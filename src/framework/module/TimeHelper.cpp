/*
 * Reads the system clock in milliseconds, unless `clock` is set, whose result is then returned
 * unchanged.
 */
#include "framework/module/TimeHelper.h"

#include <chrono>

namespace morvane {

std::function<int64_t()> TimeHelper::clock;

int64_t TimeHelper::ClientNow() {
    using namespace std::chrono;
    return clock ? clock() : duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

}
