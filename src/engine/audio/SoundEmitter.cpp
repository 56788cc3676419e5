/*
 * Starts pooled event instances that follow the emitter's object, and keeps a reference to the
 * last one for stopping it.
 */
#include "engine/audio/SoundEmitter.h"

#include "engine/audio/SoundEvents.h"
#include "engine/scene/Transform.h"

namespace engine {

REGISTER(SoundEmitter)

void SoundEmitter::Play() {
    if (IsPlaying() && instance->Loops()) return;
    // A one-shot that still plays is not stopped here; only the reference to it is replaced.
    instance = SoundEvents::CreateInstance(event.path);
    if (!instance) return;

    // Comes before the return below, since an instance that is not started must be released too.
    instance->Release();
    if (instance->Loops() && !IsActiveAndEnabled()) return;

    if (overrideMaxDistance > 0) instance->maxDistance = overrideMaxDistance;
    instance->SetPosition(GetTransform().Position());
    instance->Attach(GetTransform());
    instance->Start();
    if (!channel.empty()) SoundEvents::Triggered().Raise(channel, instance.Get(), event);
}

void SoundEmitter::Stop() {
    if (instance) instance->Stop(allowFadeOut);
    instance = nullptr;
}

bool SoundEmitter::IsPlaying() const { return instance && instance->IsPlaying(); }

void SoundEmitter::OnDisable() {
    if (instance && instance->Loops()) Stop();
}

}
