#pragma once

#include "engine/animation/Playable.h"

#include <memory>
#include <string>

namespace engine {

class Animator;

enum class GraphUpdateMode { GameTime, Manual }; // who evaluates a playing graph: its animator each frame, or its owner

// A tree of playables that poses an animator's bones, for animation that code composes instead of a controller.
//
//     PlayableGraph graph("hero");
//     auto& mixer = graph.Add<Playable>();
//     mixer.SetInputCount(1);
//     mixer.Connect(0, &graph.Add<ClipPlayable>(run));
//     mixer.SetInputWeight(0, 1);
//     graph.SetOutput(animator, mixer);
//     graph.Play();
class PlayableGraph : public Tracked {
public:
    explicit PlayableGraph(std::string name) : name(std::move(name)) {}
    ~PlayableGraph();
    PlayableGraph(const PlayableGraph&) = delete;

    const std::string name;
    GraphUpdateMode updateMode = GraphUpdateMode::GameTime;

    // Creates a node, which the graph owns. Its OnPlayableCreate runs inside the call.
    template<class T, class... Args> T& Add(Args&&... args) {
        return static_cast<T&>(Adopt(std::make_unique<T>(std::forward<Args>(args)...)));
    }
    // Destroys a node and the nodes below it.
    void DestroySubgraph(Playable& node);

    // While the graph plays, it replaces the animator's controller.
    void SetOutput(Animator& animator, Playable& source);

    void Play() { isPlaying = true; }
    void Stop(); // the bones keep their last pose
    bool IsPlaying() const { return isPlaying; }
    void Evaluate(float seconds);

private:
    Playable& Adopt(std::unique_ptr<Playable> node);

    std::vector<std::unique_ptr<Playable>> nodes;
    Ref<Animator> output;
    Ref<Playable> root;
    bool isPlaying = false;
};

}
