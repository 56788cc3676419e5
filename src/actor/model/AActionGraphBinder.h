#pragma once

#include "actionstate/IBodyPart.h"
#include "actor/model/PlayableState.h"
#include "engine/animation/AvatarMask.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/instance/Slot.h"

namespace engine {
class PlayableGraph;
}

namespace morvane {

class ACameraSlots;
class GraphicAnimationPlayer;

// The component at the root of an actor's model. It names the model's slots and animations, and owns the playable graph
// that plays them. Without `usePlayableGraph`, the controller of the model's Animator plays them instead.
class AActionGraphBinder : public AInstanceAble, public IBodyPartBinder {
    TYPE(AActionGraphBinder, AInstanceAble)
public:
    bool usePlayableGraph = false;
    std::vector<Slot> Slots;
    std::vector<PlayableState> playables;
    std::vector<Ref<AvatarMask>> layerAvatarMasks; // by layer
    FIELDS(usePlayableGraph, Slots, playables, layerAvatarMasks)

    AActionGraphBinder();
    ~AActionGraphBinder() override;

    virtual ACameraSlots* GetCameraSlot() const = 0;

    // Both are created on first use. Null without `usePlayableGraph` or without playables.
    PlayableGraph* GetPlayableGraph();
    GraphicAnimationPlayer* GetAnimationPlayable();
    void CheckPlayable();
    void DestroyPlayables();

    // Cross-fades to one of the playables; for a model that no actor drives.
    void Play(std::string_view name, float blend);

    void OnPoolReady() override;
    void OnPoolStart() override;
    void OnRecyle() override;
    void OnDestroy() override;

protected:
    std::unique_ptr<PlayableGraph> m_pGraph;
    GraphicAnimationPlayer* m_AnimationPlayable = nullptr; // a node of the graph

private:
    void StopPlayables();
};

// Finds the animation player of a model by its scene object.
namespace GraphPlayableUtil {
void CollectPlayable(const SceneObject* object, GraphicAnimationPlayer* player);
void UnCollectPlayable(const SceneObject* object);
bool IsGraphPlayable(const SceneObject* object);
bool IsPlaying(const SceneObject* object, int hash);
}

}
