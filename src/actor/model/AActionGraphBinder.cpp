/*
 * Builds a model's playable graph on demand and ties its life to the pooling of the model. The
 * getters go through CheckPlayable, which creates the graph and its player once, registers the
 * player under the scene object and keeps the number of layer states current. Recycling only stops
 * the graph, so the next use can restart it; destruction also unregisters the player.
 * GraphPlayableUtil is the shared registry through which other code finds a player by object.
 */
#include "actor/model/AActionGraphBinder.h"

#include "actor/model/GraphicAnimationPlayer.h"
#include "engine/animation/Animator.h"
#include "engine/base/FindIn.h"

namespace morvane {

REGISTER(AActionGraphBinder)

AActionGraphBinder::AActionGraphBinder() = default;
AActionGraphBinder::~AActionGraphBinder() = default;

PlayableGraph* AActionGraphBinder::GetPlayableGraph() {
    CheckPlayable();
    return m_pGraph.get();
}

GraphicAnimationPlayer* AActionGraphBinder::GetAnimationPlayable() {
    CheckPlayable();
    return m_AnimationPlayable;
}

void AActionGraphBinder::CheckPlayable() {
    // Turning usePlayableGraph off stops an existing graph but keeps it, so it can be used again.
    if (!usePlayableGraph) return StopPlayables();
    if (playables.empty()) return;

    if (!m_pGraph) {
        m_pGraph = std::make_unique<PlayableGraph>(Name());
        m_AnimationPlayable = &m_pGraph->Add<GraphicAnimationPlayer>();
        m_AnimationPlayable->SetTimeUpdateMode(m_pGraph->updateMode);
        m_pGraph->SetOutput(Owner().GetOrAdd<Animator>(), *m_AnimationPlayable);
        m_pGraph->Play();
        GraphPlayableUtil::CollectPlayable(&Owner(), m_AnimationPlayable);
    }
    // This runs on every check, not just at creation, so playables added later are counted too.
    m_AnimationPlayable->SetLayerStatesNum(static_cast<int>(playables.size()));
}

void AActionGraphBinder::StopPlayables() {
    if (!m_pGraph) return;
    m_pGraph->Stop();
    m_AnimationPlayable->StopAll();
}

void AActionGraphBinder::DestroyPlayables() {
    if (!m_pGraph) return;

    // Stopping and unregistering come first, while the player still exists. The player is a node
    // of the graph, so its pointer is cleared before the graph goes.
    StopPlayables();
    GraphPlayableUtil::UnCollectPlayable(&Owner());
    m_AnimationPlayable = nullptr;
    m_pGraph = nullptr;
}

void AActionGraphBinder::Play(std::string_view name, float blend) {
    auto state = std::ranges::find(playables, name, &PlayableState::name);
    // These conditions also ensure that the player exists below: the option is on and playables is
    // not empty, so CheckPlayable creates the graph.
    if (!usePlayableGraph || name.empty() || state == playables.end()) return;

    // The graph also plays while the clips load, or the held-back request would never be seen.
    GetAnimationPlayable()->AddClipTracks(*state);
    m_AnimationPlayable->CrossFade(state->Key(), 1, blend);
    // CheckPlayable starts the graph only when it creates it, so after StopPlayables this call
    // sets it going again.
    m_pGraph->Play();
}

// Logic reads the bones, so a reused model must not start in the pose that its last user left.
void AActionGraphBinder::OnPoolReady() {
    Base::OnPoolReady();
    if (Animator* animator = GetComponent<Animator>()) animator->Restart();
}

void AActionGraphBinder::OnPoolStart() {
    Base::OnPoolStart();
    // The first playable marked as default wins, and it starts without a blend; with none marked,
    // nothing is played.
    auto first = std::ranges::find(playables, true, &PlayableState::isDefault);
    if (first != playables.end()) Play(first->name, 0);
}

void AActionGraphBinder::OnRecyle() {
    Base::OnRecyle();
    StopPlayables();

    // The next actor must find the body parts intact, and the state frames belong to the last actor's graph.
    for (int i = 0; i < GetBodyPartsCount(); ++i) {
        IBodyPart* part = GetBodyParts(i);
        // A part without a state frame is left as it is, without a reset.
        if (!part || !part->GetStateFrame()) continue;

        part->SetStateFrame(nullptr);
        part->Reset(true);
    }
}

void AActionGraphBinder::OnDestroy() {
    Base::OnDestroy();
    DestroyPlayables();
}

namespace GraphPlayableUtil {

static auto& GraphPlayables() {
    static auto& players = *new std::unordered_map<int, Ref<GraphicAnimationPlayer>>;
    return players;
}

// A null object, an unknown id and a player that is gone all give null, so the queries below
// answer false for each.
static GraphicAnimationPlayer* PlayerOf(const SceneObject* object) {
    auto* found = object ? FindIn(GraphPlayables(), object->InstanceId()) : nullptr;
    return found ? found->Get() : nullptr;
}

// Collecting again for the same object replaces the earlier player.
void CollectPlayable(const SceneObject* object, GraphicAnimationPlayer* player) {
    if (object) GraphPlayables()[object->InstanceId()] = player;
}

void UnCollectPlayable(const SceneObject* object) {
    // The map lives until the process ends, so entries have to be erased here or they would pile
    // up.
    if (object) GraphPlayables().erase(object->InstanceId());
}

bool IsGraphPlayable(const SceneObject* object) { return PlayerOf(object); }

bool IsPlaying(const SceneObject* object, int hash) {
    const GraphicAnimationPlayer* player = PlayerOf(object);
    return player && player->IsPlaying(hash);
}

}

}
