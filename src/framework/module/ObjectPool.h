#pragma once

#include "core/Engine.h"
#include "engine/base/Pool.h"

namespace morvane {

enum class EPoolType { Discard, GrowUp }; // what a full pool does with one more record: free it, or keep it too

// The engine's pool as the game's classes know it. Records come back as they were released: whoever takes or releases
// one resets it.
template<class T> class RecordPool {
public:
    T* Get() { return &pool.Take(); }
    // `bCheckContain` looks first whether the record is in the pool already, for callers who can't be sure.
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

// The record released first comes out first, so that all are used evenly.
template<class T> class ObjectPool : public RecordPool<T> {
public:
    ObjectPool(int capacity, EPoolType bDiscard) : RecordPool<T>(capacity, bDiscard, PoolOrder::OldestFirst) {}
};

// The record released last comes out first.
template<class T> class ObjectStackPool : public RecordPool<T> {
public:
    ObjectStackPool(int capacity, EPoolType bDiscard) : RecordPool<T>(capacity, bDiscard, PoolOrder::NewestFirst) {}
};

// Holds each record once, however often it is released.
template<class T> class ObjectSetPool : public ObjectPool<T> {
public:
    using ObjectPool<T>::ObjectPool;
    void Release(T* element) { ObjectPool<T>::Release(element, true); }
};

// A source of records whose kind of recycling a subclass may change.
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
