#pragma once

#include "engine/animation/Animator.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/effects/TrailRenderer.h"
#include "engine/scene/Random.h"
#include "render/effects/EffectStage.h"
#include "Stories.h"

#include <cmath>
#include <sstream>

namespace morvane {

// Random stories about one pooled instance. Whatever its user does with it, the next plain use has to look like the
// first one:
//
//     UseStory story(seed);
//     story.Compare(LookOf(able));           // in each frame of a plain use
//     story.Do(able, acts);                  // one random act of the use in between
class UseStory {
public:
    template<class T> struct Act {
        std::string name;
        std::function<void(T&)> run;
    };

    explicit UseStory(uint64_t seed) : random(seed) {}

    Random random;
    std::string told; // what has happened so far, for failures

    bool Chance() { return random.Range(0, 2) == 0; }

    template<class T> void Do(T& able, const std::vector<Act<T>>& acts) {
        const Act<T>& act = acts[static_cast<size_t>(random.Range(0, static_cast<int>(acts.size())))];
        told += act.name + ", ";
        act.run(able);
    }

    // `frame` counts from 0 in each plain use. Returns false at a difference.
    bool Compare(size_t frame, const std::string& look) {
        if (first.size() <= frame) first.push_back(look);
        CAPTURE(frame);
        CAPTURE(told);
        CHECK(look == first[frame]);
        return look == first[frame];
    }

private:
    std::vector<std::string> first;
};

// Describes what can be seen of an object and all below it, including what others have hung there.
inline void AddLook(std::ostream& look, const SceneObject& part) {
    const auto add = [&](std::initializer_list<float> values) {
        for (const float value : values) look << ' ' << std::round(value * 1000) / 1000 + 0.0f;
    };

    const Transform& place = part.GetTransform();
    const Vector3 position = place.LocalPosition(), forward = place.Forward(), scale = place.LocalScale();
    look << '\n' << part.Name() << (part.IsActiveInHierarchy() ? "" : " hidden") << " layer " << part.layer;
    add({position.x, position.y, position.z, forward.x, forward.y, forward.z, scale.x, scale.y, scale.z});

    if (auto* animator = part.Get<Animator>()) look << " state " << animator->CurrentState().shortNameHash;
    if (auto* trail = part.Get<TrailRenderer>()) look << " trail " << trail->emitting << trail->Points().size();
    if (auto* system = part.Get<ParticleSystem>()) {
        look << " particles " << system->IsPlaying() << ' ' << system->ParticleCount();
        add({system->startSpeed.min, system->startLifetime.min});
    }
    if (auto* renderer = part.Get<Renderer>()) {
        look << " order " << renderer->SortingOrder();
        const Material* material = renderer->SharedMaterial();
        add({renderer->PropertyBlock().Get<float>("_Fade"), material ? material->Get<float>("_Fade") : 0,
            material ? material->Get<Color>("_Color").g : 0});
    }
    for (const SceneObject* child : part.Children()) AddLook(look, *child);
}

inline std::string LookOf(const AInstanceAble& able) {
    std::ostringstream look;
    AddLook(look, able.Owner());
    return look.str();
}

}
