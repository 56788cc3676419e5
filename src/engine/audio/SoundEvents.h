#pragma once

#include "engine/audio/EventInstance.h"
#include "engine/audio/EventReference.h"
#include "engine/base/Event.h"

namespace engine {

class SceneObject;

// Plays the events of the loaded sound banks, and owns their instances and the buses.
//
//     SoundEvents::PlayOneShot("event:/UI/Click", Vector3::Zero);
class SoundEvents {
public:
    SoundEvents() = delete;

    // Returns null if no loaded bank has the event. The caller starts the instance, and must release it.
    static EventInstance* CreateInstance(std::string_view path);

    // Play an event that releases itself. Nothing happens for an unknown one.
    static void PlayOneShot(std::string_view path, const Vector3& position = Vector3::Zero);
    static void PlayOneShotAttached(std::string_view path, const SceneObject* object, const Tracked* use = nullptr);

    // Made on first use, so that its volume can be set before any bank is loaded. The reference stays valid.
    static SoundBus& Bus(const std::string& path);

    // Raised when an emitter starts an event in a mix channel, with the channel's name.
    static Event<const std::string&, EventInstance*, const EventReference&>& Triggered();

    static inline Ref<const Transform> listener; // the origin if null

    static size_t InstanceCount();
    static void EndAll(); // stops and frees every instance at once

private:
    friend class Mixer;

    static void UpdateGains(float seconds);
    static void CollectStopped();
    static void Free(size_t index);
};

}
