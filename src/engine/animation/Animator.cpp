/*
 * Runs the layered states of a controller and blends them into a bone pose. CrossFadeInFixedTime
 * only notes a request; each frame Animate leads to Evaluate, which advances the layers, applies
 * their requests and notifies behaviours, and then to WritePose. Prepare builds the layer and
 * parameter lists from the controller, and the lookups by layer index or parameter call it first,
 * so they also work before the first evaluation. A playing graph takes the place of the
 * controller, and Override that of both for one frame.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/AnimatorStateBehaviour.h"
#include "engine/animation/PlayableGraph.h"
#include "engine/base/FindAt.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

#include <cmath>
#include <utility>

namespace engine {

REGISTER(Animator)
REGISTER(AnimatorStateBehaviour)

// Restarts the animator whenever its controller has changed.
void Animator::Prepare() {
    // Compares pointers only: a change inside the same controller object does not cause a rebuild.
    if (prepared == controller) return;
    prepared = controller;
    layers.clear();
    parameters.clear();
    values.clear();
    if (!controller) return;

    for (const AnimatorLayer& authored : controller->layers) {
        Layer& layer = layers.emplace_back();
        for (const AnimatorState& state : authored.states) {
            float length = state.clip ? state.clip->Length() : state.length;
            // Keeps the controller's order, so an index into these states also finds the authored
            // state.
            layer.states.push_back({HashName(state.name), HashName(authored.name + '.' + state.name), 0, length});
        }
        if (!layer.states.empty()) layer.current.state = 0;
    }
    for (const AnimatorParameter& parameter : controller->parameters) {
        parameters.push_back(HashName(parameter.name));
        values.push_back(parameter.value);
    }
}

Animator::Layer* Animator::Find(int layer) {
    Prepare();
    return FindAt(layers, layer);
}

int Animator::Find(const Layer& layer, uint32_t state) const {
    // Takes the first match, so of two states with the same name only the earlier can be reached
    // by its short name.
    for (size_t i = 0; i < layer.states.size(); ++i)
        if (layer.states[i].shortNameHash == state || layer.states[i].fullPathHash == state) return static_cast<int>(i);
    return None;
}

float* Animator::Find(uint32_t parameter) {
    Prepare();
    auto found = std::find(parameters.begin(), parameters.end(), parameter);
    // The pointer leads into `values` and is valid only until Prepare rebuilds the list.
    return found == parameters.end() ? nullptr : &values[found - parameters.begin()];
}

bool Animator::HasState(int layer, uint32_t state) {
    const Layer* found = Find(layer);
    return found && Find(*found, state) != None;
}

void Animator::CrossFadeInFixedTime(uint32_t state, float fade, int layer, float offset) {
    // HasState also runs Prepare, so the layers exist before they are indexed below. A second
    // request before the next evaluation replaces the first.
    if (!HasState(layer, state)) return;
    layers[layer].requested = {Find(layers[layer], state), offset};
    layers[layer].requestedFade = fade;
}

AnimatorStateInfo Animator::CurrentState(int layer) {
    const Layer* found = Find(layer);
    if (!found || found->current.state == None) return {};
    // Works on a copy, so the stored record keeps no time. At 3 seconds into a state of length 2
    // the normalized time is 1.5.
    AnimatorStateInfo info = found->states[found->current.state];
    if (info.length > 0) info.normalizedTime = found->current.time / info.length;
    return info;
}

bool Animator::IsInTransition(int layer) {
    const Layer* found = Find(layer);
    return found && found->next.state != None;
}

const std::vector<uint32_t>& Animator::Parameters() {
    Prepare();
    return parameters;
}
float Animator::GetFloat(uint32_t parameter) {
    const float* value = Find(parameter);
    return value ? *value : 0;
}
void Animator::SetFloat(uint32_t parameter, float value) {
    if (float* found = Find(parameter)) *found = value;
}

void Animator::Override(const AnimationClip& clip, double time) {
    // The exchange marks this frame as skipped for Animate. Only the first call in a frame begins
    // a new pose; later ones add a layer to it.
    if (std::exchange(skippedFrame, theClock.frameCount) != theClock.frameCount) pose.Begin(Owner());
    pose.Add(clip, time, 1);
    pose.EndLayer();
    pose.Write();
}

void Animator::Animate() {
    if (skippedFrame == theClock.frameCount) return;
    if (!graph || !graph->IsPlaying()) Evaluate(theClock.deltaTime);
    else if (graph->updateMode == GraphUpdateMode::GameTime) graph->Evaluate(theClock.deltaTime);
}

void Animator::Evaluate(float seconds) {
    if (!IsActiveAndEnabled()) return;
    Prepare();

    // A state behaviour may replace the controller or deactivate the object.
    const auto played = controller;
    for (size_t i = 0; i < layers.size() && controller == played && prepared == played; ++i)
        Evaluate(static_cast<int>(i), seconds * speed);
    // WritePose indexes the prepared controller by layer, so it must not run after a behaviour has
    // replaced or forgotten it.
    if (played && prepared == played) WritePose();
}

void Animator::WritePose() {
    pose.Begin(Owner());
    for (size_t i = 0; i < layers.size(); ++i) {
        const Layer& layer = layers[i];
        const AnimatorLayer& authored = prepared->layers[i];
        auto add = [&](const Playing& playing, float weight) {
            if (playing.state == None) return;
            if (const AnimationClip* clip = authored.states[playing.state].clip.Get())
                pose.Add(*clip, playing.time, weight);
        };

        // The shares add up to 1. With 0.25 faded in and one leaving state of weight 0.4, that
        // state gets 0.4 * 0.75 = 0.3, the next 0.25 and the current one the remaining 0.45.
        const float faded = layer.Faded();
        float rest = 1 - faded;
        for (const Leaving& state : layer.leaving) {
            add(state, state.weight * (1 - faded));
            rest -= state.weight * (1 - faded);
        }
        add(layer.current, rest);
        add(layer.next, faded);
        pose.EndLayer(authored.mask.Get());
    }
    pose.WriteOrRest();
}

// Keeps the state that was fading in as part of what fades out, so that the figure goes on from where it is.
void Animator::Layer::DropNext() {
    const float share = Faded();
    if (!(share > 0)) return;

    constexpr float Least = 0.01f; // a smaller share is not visible
    // Makes room for the dropped state while all visible shares stay equal. With a share of 0.3, a
    // leaving weight of 0.5 becomes 0.35 and the dropped state gets 0.3; the current state keeps
    // 0.35, as before. Whatever is erased as too faint falls to the current state.
    for (Leaving& state : leaving) state.weight *= 1 - share;
    std::erase_if(leaving, [](const Leaving& state) { return state.weight < Least; });
    leaving.push_back({next, share});
}

// A newly requested state shows its start time, and advances from the next evaluation on.
void Animator::Evaluate(int index, float seconds) {
    Layer& layer = layers[index];
    Playing &current = layer.current, &next = layer.next;
    // A layer without states has nothing to play.
    if (current.state == None) return;
    // Keeps the controller alive, since the state names are still read from it after a behaviour
    // may have replaced it.
    const auto played = prepared;
    int entered[2] = {None, None}, left[2] = {None, None}; // notified last: a behaviour may change anything

    auto advance = [&](Playing& playing) {
        const AnimatorState& state = played->layers[index].states[playing.state];
        // An empty or unknown parameter name counts as a factor of 1.
        const float* factor = state.speedParameter.empty() ? nullptr : Find(HashName(state.speedParameter));
        playing.time += seconds * state.speed * (factor ? *factor : 1);
    };
    // The first evaluation shows the first state at its start time and reports it as entered.
    if (layer.hasBegun) advance(current);
    else entered[0] = current.state;
    for (Leaving& state : layer.leaving) advance(state);
    layer.hasBegun = true;

    if (layer.requested.state != None) {
        const int dropped = next.state;
        layer.DropNext();
        // Taking the request also clears it, so it is applied once.
        next = std::exchange(layer.requested, {});
        layer.fade = layer.requestedFade;
        layer.faded = 0;
        // While A fades to B, a request for C exits B and enters C. Requesting B again restarts
        // its time without notifying anyone, and requesting A only exits B.
        if (next.state != dropped && dropped != current.state) left[0] = dropped;
        if (next.state != dropped && next.state != current.state) entered[1] = next.state;
    } else if (next.state != None) {
        advance(next);
        // The absolute value lets a fade proceed while time runs backwards. The animator's speed
        // is already in `seconds`; the speed of a state does not affect the fade.
        layer.faded += std::abs(seconds);
    }
    // Negated so that a fade of 0 ends at once. A next state that remains after this has a
    // positive fade, by which Faded can divide.
    if (next.state != None && !(layer.faded < layer.fade)) {
        if (current.state != next.state) left[1] = current.state;
        current = std::exchange(next, {});
        layer.leaving.clear();
    }

    // Entered states are notified before left ones. From here on `layer` must not be used, because
    // a behaviour can cause the layers to be rebuilt.
    for (int state : entered)
        if (state != None)
            NotifyBehaviours(&AnimatorStateBehaviour::OnStateEnter, index, played->layers[index].states[state].name);
    for (int state : left)
        if (state != None)
            NotifyBehaviours(&AnimatorStateBehaviour::OnStateExit, index, played->layers[index].states[state].name);
}

// Matches the layer index and the short state name, not the full path. The member pointer calls
// the override of the derived behaviour.
void Animator::NotifyBehaviours(void (AnimatorStateBehaviour::*hook)(Animator&), int layer, const std::string& state) {
    const auto& components = Owner().Components();
    for (size_t i = 0; i < components.size(); ++i) // by index: a behaviour may add more
        if (auto* behaviour = As<AnimatorStateBehaviour>(components[i]))
            if (behaviour->IsActiveAndEnabled() && behaviour->layer == layer && behaviour->state == state)
                log::Guard(behaviour->Type().name, [&] { (behaviour->*hook)(*this); });
}

// The next evaluation starts anew.
void Animator::Forget() {
    // Null differs from any assigned controller, so the next Prepare rebuilds the layers, which
    // also discards pending requests.
    prepared = nullptr;
    pose.FindBonesAgain();
}

void Animator::Restart() {
    Forget();
    pose.WriteRest();
}

void Animator::OnDisable() {
    // Switching off just this component leaves the object active, and then the states keep their
    // times.
    if (!Owner().IsActiveInHierarchy()) Forget();
}

}
