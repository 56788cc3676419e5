#pragma once

#include "core/Engine.h"
#include "engine/base/Type.h"

namespace morvane {

// Base of what exists once in the process:   class ModuleManager : public Singleton<ModuleManager>
// It is made on first use, once even if several threads ask at the same time, and never destroyed: no order of exit can
// harm it.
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
