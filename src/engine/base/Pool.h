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

enum class PoolOrder { NewestFirst, OldestFirst }; // which idle record is reused first

// Reuses records. It keeps at most `cap` idle records and frees the excess. Returning a Tracked record expires every
// Ref to it, and the address sanitizer reports any use while it is idle. Records that are in use when the pool is
// destroyed belong to their holders.
template<class T> class Pool {
public:
    explicit Pool(size_t cap = -1, PoolOrder order = PoolOrder::NewestFirst) : cap(cap), order(order) {}
    ~Pool() { Clear(); }
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;

    // A reused record keeps its old state; the caller must reset it.
    T& Take() {
        T* record = TakeIdle();
        return record ? *record : *New<T>();
    }
    T* TakeIdle() { // returns null if no record is idle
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
    // True if idle.
    bool Has(const T& record) const { return std::find(idle.begin(), idle.end(), &record) != idle.end(); }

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
