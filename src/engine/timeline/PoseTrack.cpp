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
        SceneObject* object = ObjectOf(bound);
        if (object && clip && !Override(*object)) SampleClip(*clip, *object, static_cast<float>(Time()));
    }
    // Only an animator would change the pose meanwhile.
    void Hold(EngineObject* bound) override {
        SceneObject* object = ObjectOf(bound);
        if (object && clip) Override(*object);
    }

private:
    static SceneObject* ObjectOf(EngineObject* bound) {
        const auto* component = As<Component>(bound);
        return component ? &component->Owner() : As<SceneObject>(bound);
    }
    // A clip that is replaced would show for a frame more, on the bones that the next one does not move.
    bool Override(SceneObject& object) const {
        auto* animator = object.Get<Animator>();
        if (animator && !IsReplaced()) animator->Override(*clip, Time());
        return animator;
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
