#include "render/effects/motion/ClipPlayers.h"

#include "engine/animation/SampleClip.h"
#include "engine/scene/Clock.h"
#include "framework/instance/AParticleController.h"
#include "ui/tween/KeepForNextUse.h"

namespace morvane {

REGISTER(AnimactionPlayer)
REGISTER(AnimationPlayer)
REGISTER(VirtualActions)

// Returns false if there is nothing to play.
static bool AdvanceClip(const AnimationClip* clip, SceneObject* target, float& time, float seconds) {
    if (!clip || !target || !(clip->Length() > 0)) return false;

    time += seconds;
    SampleClip(*clip, *target, time);
    if (time >= clip->Length() && clip->IsLooping()) time = 0;
    return true;
}

void AnimactionPlayer::OnReuse() {
    m_fPlayTime = 0;
    m_bPlaying = autoPlay;
}

void AnimactionPlayer::LateUpdate() {
    if (m_bPlaying) m_bPlaying = AdvanceClip(clip.Get(), &Owner(), m_fPlayTime, theClock.deltaTime * speed);
}

// ---- AnimationPlayer

void AnimationPlayer::SetTime(float fTime) {
    m_fTime = fTime;
    if (Clip) SampleClip(*Clip, Owner(), m_fTime);
}

void AnimationPlayer::CheckAble() { m_pAble = Owner().GetInParents<AInstanceAble>(); }

void AnimationPlayer::ClearMaterialBlock() {
    if (m_pAble) m_pAble->ClearMaterialBlock();
}

void AnimationPlayer::Rewind(bool isOver) {
    m_fTime = 0;
    m_bOver = isOver;
}

void AnimationPlayer::Update() {
    if (!Clip || m_bOver) return;

    SampleClip(*Clip, Owner(), m_fTime);
    if (bAutoPlay) m_fTime += unScaleTime ? theClock.unscaledDeltaTime : theClock.deltaTime;

    m_bOver = m_fTime >= Clip->Length();
    if (m_bOver && bClearMaterialBlockOverClip) ClearMaterialBlock();
}

// ---- VirtualActions

bool VirtualActions::Play(std::string action) {
    for (const Action& each : Actions) KeepForNextUse(each.node.Get(), EKeptProperty::Active);
    for (size_t i = 0; i < Actions.size(); ++i) // by index, since activating a node calls its hooks
        if (Actions[i].node) Actions[i].node->SetActive(Actions[i].action == action);

    const auto match = std::ranges::find(Actions, action, &Action::action);
    if (match == Actions.end()) return false;

    m_pSimpleTarget = match->node ? match->node.Get() : &Owner();
    m_SimpleClip = match->clip;
    m_fPlayTime = 0;
    if (match->clip) {
        std::unique_ptr<Pose>& pose = m_Poses[m_pSimpleTarget];
        if (!pose) pose = std::make_unique<Pose>();
        pose->Begin(*m_pSimpleTarget);
        pose->Add(*match->clip, 0, 1);
    }

    auto* effect = As<AParticleController>(match->instanceAble);
    if (effect) effect->Play();
    return effect != nullptr;
}

void VirtualActions::LateUpdate() {
    AdvanceClip(m_SimpleClip.Get(), m_pSimpleTarget.Get(), m_fPlayTime, theClock.deltaTime);
}

// Before the base parks the object, since a clip may have moved the object itself.
void VirtualActions::OnRecyle() {
    m_SimpleClip = nullptr;
    for (auto& [target, pose] : m_Poses) pose->WriteRest();
    Base::OnRecyle();
}

}
