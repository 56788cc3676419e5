#pragma once

#include <cstdint>

namespace engine {

// Tells a function whether a callback has meanwhile ended or restarted what it was working on:
//
//     const Epoch::Mark battle = m_Battle.Now();
//     callback.OnHit(hit);
//     if (!battle) return;
//
// The owner calls Next at each such change. The epoch must outlive its marks: where a callback may destroy the owner,
// hold a Ref to it.
class Epoch {
public:
    class Mark {
    public:
        explicit operator bool() const { return number == epoch->number; } // true if nothing has changed since

    private:
        friend class Epoch;
        explicit Mark(const Epoch& epoch) : epoch(&epoch), number(epoch.number) {}

        const Epoch* epoch;
        uint32_t number;
    };

    Epoch() = default;
    Epoch(const Epoch&) = delete; // assigning an epoch could make old marks valid again

    Mark Now() const { return Mark(*this); }
    Mark Next() {
        ++number;
        return Now();
    }

private:
    uint32_t number = 0;
};

}
