#pragma once

#include "core/Engine.h"
#include "engine/base/Pool.h"

namespace morvane {

enum class EPoolType { Discard, GrowUp }; // whether a full pool frees a released record or grows

// The game-facing wrapper of the engine's Pool. Records are not reset: the caller does that when it gets or releases
// one.
template<class T> class RecordPool {
public:
    T* Get() { return &pool.Take(); }
    // With `bCheckContain`, a record that is already in the pool is ignored.
    void Release(T* element, bool bCheckContain = false) {
        if (!bCheckContain || !pool.Has(*element)) pool.Return(*element);
    }
    void Clear() { pool.Clear(); }

protected:
    RecordPool(int capacity, EPoolType bDiscard, PoolOrder order)
        : pool(bDiscard == EPoolType::Discard ? static_cast<size_t>(capacity) : -1, order) {}

private:
    Pool<T> pool;
};

// A first-in, first-out pool.
template<class T> class ObjectPool : public RecordPool<T> {
public:
    ObjectPool(int capacity, EPoolType bDiscard) : RecordPool<T>(capacity, bDiscard, PoolOrder::OldestFirst) {}
};

// A last-in, first-out pool.
template<class T> class ObjectStackPool : public RecordPool<T> {
public:
    ObjectStackPool(int capacity, EPoolType bDiscard) : RecordPool<T>(capacity, bDiscard, PoolOrder::NewestFirst) {}
};

// A pool that ignores repeated releases of the same record.
template<class T> class ObjectSetPool : public ObjectPool<T> {
public:
    using ObjectPool<T>::ObjectPool;
    void Release(T* element) { ObjectPool<T>::Release(element, true); }
};

// A pool whose allocation and recycling a subclass can override.
template<class T> class RecycleAble {
public:
    explicit RecycleAble(int capacity = 16) : m_vRecycle(capacity, EPoolType::Discard) {}
    virtual ~RecycleAble() = default;

    virtual void Clear() { m_vRecycle.Clear(); }
    virtual T* Malloc() { return m_vRecycle.Get(); }
    virtual void Free(T* obj) { m_vRecycle.Release(obj); }

protected:
    ObjectPool<T> m_vRecycle;
};

}
