#pragma once

namespace morvane {

// A lock with several holders: each locks once and unlocks once, and it holds until the last has unlocked. Unlocking
// too often does no harm.
struct CountLock {
    int count = 0;

    void Lock(bool bLock) { count = bLock ? count + 1 : count > 0 ? count - 1 : 0; }
    bool IsLocked() const { return count > 0; }
};

}
