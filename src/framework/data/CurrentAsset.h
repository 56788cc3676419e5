#pragma once

#include "core/Engine.h"
#include "engine/scene/EngineObject.h"

namespace morvane {

// Base class of a class T that has one current instance, from its MakeCurrent until it is destroyed or replaced.
template<class T, class Kind> class Current : public Kind {
public:
    static T* Instance() { return ms_Instance.Get(); }

protected:
    void MakeCurrent() { ms_Instance = static_cast<T*>(this); }

    template<class V> static V Read(V T::*field, const std::type_identity_t<V>& fallback) {
        const T* current = Instance();
        return current ? current->*field : fallback;
    }

private:
    static inline Ref<T> ms_Instance;
};

// Base class of a configuration asset with one current instance: the one enabled last, until it is destroyed.
//
//     class Tuning : public CurrentAsset<Tuning> {
//         TYPE(Tuning, DataAsset)
//     public:
//         float speed = 2;
//         static float Speed() { return Read(&Tuning::speed, 1); }      // 1 if there is no asset
//         FIELDS(speed)
//     };
template<class T> class CurrentAsset : public Current<T, DataAsset> {
public:
    void OnEnable() override { this->MakeCurrent(); }
};

}
