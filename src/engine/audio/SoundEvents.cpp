/*
 * Hands out pooled event instances by path and takes them back once they are released and no
 * longer playing. Callers create, start and release an instance; the mixer then calls UpdateGains
 * before it advances the voices and CollectStopped after it. The instances, the pool, the buses
 * and the event for emitters share one state object.
 */
#include "engine/audio/SoundEvents.h"

#include "engine/audio/SoundBank.h"
#include "engine/base/Log.h"
#include "engine/base/LogOnce.h"
#include "engine/base/Pool.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace engine {

static auto& EventState() {
    struct State {
        std::vector<EventInstance*> instances;
        Pool<EventInstance> pool;
        std::map<std::string, SoundBus> buses;
        Event<const std::string&, EventInstance*, const EventReference&> triggered;
    };
    // Not deleted, so that it stays usable while static objects are destroyed at exit.
    static auto& state = *new State;
    return state;
}

EventInstance* SoundEvents::CreateInstance(std::string_view path) {
    SoundBank* bank = nullptr;
    const SoundEvent* event = SoundBank::FindEvent(path, bank);
    if (!event) {
        const std::string problem = "no loaded sound bank has the event '" + std::string(path) + "'";
        // The bank is null while none is loaded, so playing sounds before the first bank loads
        // logs nothing.
        if (bank && !path.empty() && log::IsNew(problem)) log::Warning(problem);
        return nullptr;
    }

    EventInstance& instance = EventState().pool.Take();
    instance.Reset(*bank, *event);
    EventState().instances.push_back(&instance);
    return &instance;
}

static EventInstance* StartOneShot(std::string_view path) {
    EventInstance* instance = SoundEvents::CreateInstance(path);
    if (!instance) return nullptr;

    instance->Start();
    instance->Release();
    return instance;
}

void SoundEvents::PlayOneShot(std::string_view path, const Vector3& position) {
    if (EventInstance* instance = StartOneShot(path)) instance->SetPosition(position);
}

void SoundEvents::PlayOneShotAttached(std::string_view path, const SceneObject* object, const Tracked* use) {
    EventInstance* instance = StartOneShot(path);
    // Without an object the sound still plays, since it has been started already, but it gets no
    // position.
    if (!instance || !object) return;

    instance->SetPosition(object->GetTransform().Position());
    instance->Attach(object->GetTransform(), use);
}

SoundBus& SoundEvents::Bus(const std::string& path) { return EventState().buses[path]; }

Event<const std::string&, EventInstance*, const EventReference&>& SoundEvents::Triggered() {
    return EventState().triggered;
}

size_t SoundEvents::InstanceCount() { return EventState().instances.size(); }

void SoundEvents::EndAll() {
    while (InstanceCount() > 0) Free(InstanceCount() - 1);
}

void SoundEvents::UpdateGains(float seconds) {
    for (EventInstance* instance : EventState().instances) instance->UpdateGain(seconds);
}

// By index: a notification may create instances, restart its own or end all.
void SoundEvents::CollectStopped() {
    auto& instances = EventState().instances;
    for (size_t i = 0; i < instances.size(); ++i) {
        EventInstance& instance = *instances[i];
        // Clears the flag before the callback runs, so that one stop is reported once, even if the
        // callback restarts the instance.
        if (instance.IsPlaying() || !std::exchange(instance.isStopUnreported, false)) continue;
        if (instance.onStopped)
            log::Guard("the stop notification of a sound",
                [&] { instance.onStopped(EventInstance::StoppedCallback, &instance, nullptr); });
    }

    // Freeing waits until the notifications are done, so an instance restarted by its own is kept.
    // Going backwards, Free(2) in a list of five moves only entries 3 and 4, which have been
    // visited.
    for (size_t i = instances.size(); i-- > 0;)
        if (instances[i]->isReleased && !instances[i]->IsPlaying()) Free(i);
}

void SoundEvents::Free(size_t index) {
    auto& instances = EventState().instances;
    EventInstance& instance = *instances[index];
    instances.erase(instances.begin() + index);

    // The mixer holds a plain pointer to the voice, so it must be taken off that list before the
    // instance goes back to the pool.
    instance.voice.Stop();
    instance.wave = nullptr;
    EventState().pool.Return(instance);
}

}
