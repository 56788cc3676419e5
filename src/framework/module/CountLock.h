#pragma once

namespace morvane {

// A counted lock: it stays locked until every Lock(true) has been matched by a Lock(false). Extra unlocks are ignored.
struct CountLock {
    int count = 0;

    void Lock(bool bLock) { count = bLock ? count + 1 : count > 0 ? count - 1 : 0; }
    bool IsLocked() const { return count > 0; }
};

}
