#pragma once

#include "engine/base/Type.h"

#include <algorithm>
#include <vector>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(address, size) ((void)0)
#define ASAN_UNPOISON_MEMORY_REGION(address, size) ((void)0)
#endif

namespace engine {

enum class PoolOrder { NewestFirst, OldestFirst }; // which idle record is taken

// Reuses records: at most `cap` idle ones are kept, later ones are freed. A tracked record ends its life when it comes
// back, and the address sanitizer reports whoever still uses it. Records that are out when the pool ends belong to
// their holders.
template<class T> class Pool {
public:
    explicit Pool(size_t cap = -1, PoolOrder order = PoolOrder::NewestFirst) : cap(cap), order(order) {}
    ~Pool() { Clear(); }
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;

    // A record as its last user left it: whoever takes it resets what matters.
    T& Take() {
        T* record = TakeIdle();
        return record ? *record : *New<T>();
    }
    T* TakeIdle() { // null if there is none
        if (idle.empty()) return nullptr;
        auto taken = order == PoolOrder::NewestFirst ? idle.end() - 1 : idle.begin();
        T* record = *taken;
        idle.erase(taken);
        ASAN_UNPOISON_MEMORY_REGION(record, sizeof(T));
        return record;
    }

    void Return(T& record) {
        if constexpr (std::is_base_of_v<Tracked, T>) record.Expire();
        if (idle.size() >= cap) return void(delete &record);
        idle.push_back(&record);
        ASAN_POISON_MEMORY_REGION(&record, sizeof(T));
    }

    size_t IdleCount() const { return idle.size(); }
    bool Has(const T& record) const { return std::find(idle.begin(), idle.end(), &record) != idle.end(); } // idle here

    void Clear() {
        for (T* record : idle) {
            ASAN_UNPOISON_MEMORY_REGION(record, sizeof(T));
            delete record;
        }
        idle.clear();
    }

private:
    std::vector<T*> idle;
    size_t cap;
    PoolOrder order;
};

}
