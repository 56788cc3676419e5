#pragma once

#include "core/Engine.h"
#include "engine/base/Type.h"

namespace morvane {

// Base of a process-wide singleton: `class ModuleManager : public Singleton<ModuleManager>`. The instance is created on
// first use (thread-safe) and never destroyed, so the order of static destruction cannot affect it.
template<class T> class Singleton {
public:
    static T& getInstance() {
        static T& instance = *Make();
        return instance;
    }

private:
    static T* Make() {
        if constexpr (std::derived_from<T, Object>) return Create<T>();
        else return new T();
    }
};

}
