#pragma once

#include "core/Logger.h"
#include "engine/base/Pool.h"

#include <functional>

namespace morvane {

// A pool of any size that calls its owner with each object that it hands out or takes back.
template<class T> class ObjPool {
public:
    using Action = std::function<void(T&)>;

    ObjPool(Action onGet, Action onRelease)
        : m_ActionOnGet(std::move(onGet)), m_ActionOnRelease(std::move(onRelease)) {}

    T* Get() { // the one released last, or a new one
        m_CountAll += countInactive() == 0;
        T& element = m_Stack.Take();
        if (m_ActionOnGet) m_ActionOnGet(element);
        return &element;
    }
    void Release(T* element) { // ignores an object that is in the pool already
        if (m_Stack.Has(*element))
            return Logger::Error("Internal error. Trying to destroy object that is already released to pool.");
        if (m_ActionOnRelease) m_ActionOnRelease(*element);
        m_Stack.Return(*element);
    }

    int countAll() const { return m_CountAll; }
    int countInactive() const { return static_cast<int>(m_Stack.IdleCount()); }
    int countActive() const { return countAll() - countInactive(); }

private:
    Pool<T> m_Stack;
    Action m_ActionOnGet, m_ActionOnRelease;
    int m_CountAll = 0;
};

// Scratch lists that keep their capacity, shared by the whole process. They come back empty.
template<class T> class ListPool {
public:
    static std::vector<T>* Get() { return s_ListPool.Get(); }
    static void Release(std::vector<T>* list) { s_ListPool.Release(list); }

private:
    static inline ObjPool<std::vector<T>> s_ListPool{nullptr, [](std::vector<T>& list) { list.clear(); }};
};

}
