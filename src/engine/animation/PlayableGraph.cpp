/*
 * Keeps the nodes of a playable tree and turns them into one animator's pose. Evaluate advances
 * the root, unless it is paused, then samples the tree into the animator's Pose as a single layer
 * of full weight. An animator and its graph point at each other, so SetOutput changes both sides
 * together.
 */
#include "engine/animation/PlayableGraph.h"

#include "engine/animation/Animator.h"
#include "engine/base/Event.h"

#include <algorithm>

namespace engine {

// Calls a hook that ends something. What it throws must not keep the rest from ending.
static void Notify(Playable& node, void (Playable::*hook)()) {
    CallListener(Ref<Playable>(&node), [hook](Playable& target) { (target.*hook)(); });
}

PlayableGraph::~PlayableGraph() {
    for (size_t i = 0; i < nodes.size(); ++i) Notify(*nodes[i], &Playable::OnPlayableDestroy);
}

Playable& PlayableGraph::Adopt(std::unique_ptr<Playable> node) {
    Playable& added = *nodes.emplace_back(std::move(node));
    added.graph = this;
    added.OnPlayableCreate();
    return added;
}

// The hooks run from the top down, but the nodes are freed from the bottom up. Each inner call
// empties every port that holds its node, also the one of the parent being walked here, before it
// frees the node, because ports hold plain pointers.
void PlayableGraph::DestroySubgraph(Playable& node) {
    Notify(node, &Playable::OnPlayableDestroy);
    for (int port = 0; port < node.InputCount(); ++port)
        if (Playable* source = node.Input(port)) DestroySubgraph(*source);

    for (auto& other : nodes)
        for (int port = 0; port < other->InputCount(); ++port)
            if (other->Input(port) == &node) other->Connect(port, nullptr);
    std::erase_if(nodes, [&](const auto& other) { return other.get() == &node; });
}

void PlayableGraph::SetOutput(Animator& animator, Playable& source) {
    // The old animator is released only if it still belongs to this graph, as another graph may
    // have taken it over since.
    if (output && output->graph.Get() == this) output->graph = nullptr;
    output = &animator;
    root = &source;
    animator.graph = this;
}

void PlayableGraph::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    for (size_t i = 0; i < nodes.size(); ++i) Notify(*nodes[i], &Playable::OnGraphStop);
}

void PlayableGraph::Evaluate(float seconds) {
    if (root && root->IsPlaying()) root->Advance(seconds);
    if (!root || !output) return;

    Pose& pose = output->pose;
    pose.Begin(output->Owner());
    root->Sample(pose, 1);
    pose.EndLayer();
    pose.Write();
}

}
