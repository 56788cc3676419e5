#include "engine/timeline/PoseTrack.h"

#include "engine/animation/Animator.h"
#include "engine/animation/SampleClip.h"
#include "engine/scene/SceneObject.h"

namespace engine {

REGISTER(PoseTrack)
REGISTER(PoseClip)

namespace {
class PoseBehaviour : public ClipBehaviour {
    TYPE(PoseBehaviour, ClipBehaviour)
public:
    Ref<AnimationClip> clip;

    void ProcessFrame(EngineObject* bound) override {
        const auto* component = As<Component>(bound);
        SceneObject* object = component ? &component->Owner() : As<SceneObject>(bound);
        if (!object || !clip) return;

        if (auto* animator = object->Get<Animator>()) animator->Override(*clip, Time());
        else SampleClip(*clip, *object, static_cast<float>(Time()));
    }
};
REGISTER(PoseBehaviour)
}

const TypeInfo& PoseTrack::OutputType() const { return Animator::type; }

std::unique_ptr<ClipBehaviour> PoseClip::CreatePlayable() {
    std::unique_ptr<PoseBehaviour> behaviour(Create<PoseBehaviour>());
    behaviour->clip = clip;
    return behaviour;
}

}
