#pragma once

#include "core/Engine.h"
#include "engine/scene/EngineObject.h"

namespace morvane {

// Base class of a configuration asset with one current instance: the one enabled last, until it is destroyed.
//
//     class Tuning : public CurrentAsset<Tuning> {
//         TYPE(Tuning, DataAsset)
//     public:
//         float speed = 2;
//         static float Speed() { return Read(&Tuning::speed, 1); }      // 1 if there is no asset
//         FIELDS(speed)
//     };
template<class T> class CurrentAsset : public DataAsset {
public:
    static T* Instance() { return ms_Instance.Get(); }
    void OnEnable() override { ms_Instance = static_cast<T*>(this); }

protected:
    template<class V> static V Read(V T::*field, const std::type_identity_t<V>& fallback) {
        const T* current = Instance();
        return current ? current->*field : fallback;
    }

private:
    static inline Ref<T> ms_Instance;
};

}
