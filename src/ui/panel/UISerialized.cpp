/*
 * Shows and hides a panel or widget with an optional effect, and finds its elements by name.
 * Visible and Hidden lead to PlayEffect, which ends the effect before it and starts a tween group
 * or a UI animation. A hide with an effect deactivates the object later, in the callback for the
 * effect's end or in OnDisable; one without does so at once. While a hide replaces an unfinished
 * show, m_vShow holds what the show has changed, to be put back when the hide is over.
 */
#include "ui/panel/UISerialized.h"

#include "core/Logger.h"
#include "core/Variables.h"
#include "engine/ui/events/EventSystem.h"
#include "ui/animation/UIAnimatorFactory.h"

namespace morvane {

REGISTER(UISerialized)

void UISerialized::OnSerialized() {
    // The first of several elements with the same name wins, since try_emplace leaves an existing
    // entry alone.
    for (auto& element : Elements)
        if (element) m_vFinder.try_emplace(element->Name(), element);
}

SceneObject* UISerialized::Find(const std::string& strName) {
    Serialized();
    auto found = m_vFinder.find(strName);
    return found == m_vFinder.end() ? nullptr : found->second.Get();
}

const UIEventData* UISerialized::GetEventData(UIEventType type) const {
    const auto index = static_cast<size_t>(type);
    return index < UIEventDatas.size() && UIEventDatas[index] ? &*UIEventDatas[index] : nullptr;
}

void UISerialized::Visible() { PlayEffect(GetEventData(UIEventType::Show), true); }
void UISerialized::Hidden() { PlayEffect(GetEventData(UIEventType::Hide), false); }

bool UISerialized::IsHiding() const {
    // The group may have gone on to another index since, and that play is not this object's
    // effect.
    const bool isTweening = m_pTweening && m_pTweening->GetCurrentIndex() == m_nTweening && m_pTweening->isPlaying();
    // m_bHides stays true after the hide has ended, so a running effect is needed too.
    return m_bHides && (m_pUIAnimatoring || isTweening);
}

bool UISerialized::IsBelowHiding(const SceneObject* object) {
    for (; object; object = object->Parent())
        if (const auto* widget = object->Get<UISerialized>(); widget && widget->IsHiding()) return true;
    return false;
}

void UISerialized::PlayEffect(const UIEventData* effect, bool isShown) {
    if (!isShown && IsHiding()) return;

    // A copy, since the pointer may lead into UIEventDatas, which code run by the calls below
    // could change.
    const UIEventData played = effect ? *effect : UIEventData();
    const Ref<UISerialized> self = this;
    // Stopping effects and SetActive can run other code that destroys this component or calls
    // PlayEffect again. The checks of `self` and `call` then end this call, and the newer one
    // decides.
    const Epoch::Mark call = m_Calls.Next();
    if (!isShown && !Owner().IsActiveSelf()) return;

    // A tween group may play index 0, but a UI animation needs an id above 0.
    const bool isSeen = isShown || Owner().IsActiveInHierarchy(),
               hasEffect = isSeen && (played.tweenGroup || played.animationID > 0);
    if (isShown || !hasEffect) StopEffects();
    else StopForHide();
    if (isShown) Owner().SetActive(true);
    if (!self || !call) return;

    m_bHides = !isShown;
    if (!hasEffect) {
        if (!isShown) Owner().SetActive(false);
        return;
    }

    const bool isPlaying = played.tweenGroup ? PlayGroup(played, isShown) : PlayAnimation(played, isShown);
    if (isShown || !self) return;

    if (isPlaying) return EventSystem::DropPresses(Owner()); // a held button would go on reporting its long press

    // The object stays in sight, so nothing of the interrupted show may remain on it.
    PutBackShow();
    Logger::Warning(
        "'" + Name() + "' stays visible: its hide effect " + std::to_string(played.animationID) + " cannot be played");
}

void UISerialized::StopEffects() {
    ClearAnimation();

    TweenerGroup* group = std::exchange(m_pTweening, nullptr).Get();
    if (group && group->GetCurrentIndex() == m_nTweening) {
        group->PutBack();
        group->Stop();
    }
    // Comes last because a hide's changes lie on top of those of the show it interrupted.
    PutBackShow();
}

// The hide goes on from where the show is. What that has changed is put back at the end.
void UISerialized::StopForHide() {
    TweenerGroup* group = std::exchange(m_pTweening, nullptr).Get();
    // Must come before ClearAnimation, which drops the playable that knows the changed elements.
    if (m_pUIAnimatoring) m_vShow = m_pUIAnimatoring->KeepElements();
    else if (group && group->GetCurrentIndex() == m_nTweening) m_vShow = group->StopOnTheWay();
    ClearAnimation();
}

void UISerialized::PutBackShow() {
    // Emptied first, so that a nested call does not put back the same changes twice. Going
    // backwards undoes the latest change first.
    const auto show = std::exchange(m_vShow, {});
    for (size_t i = show.size(); i-- > 0;) show[i].Recover();
}

bool UISerialized::PlayGroup(const UIEventData& effect, bool isShown) {
    // Without this check, the cast below would turn 40000 into -25536.
    if (!std::in_range<int16_t>(effect.animationID)) return false;

    // Set before Play, so that a listener called during it already finds the group here.
    m_pTweening = effect.tweenGroup;
    m_nTweening = static_cast<int16_t>(effect.animationID);
    const TweenCallback listener = isShown ? TweenCallback() : TweenCallback(this, &UISerialized::OnHiddenTweenOver);
    if (!effect.tweenGroup->Play(m_nTweening, listener, true)) return false;

    effect.tweenGroup->FinishWhenDisabled();
    return true;
}

bool UISerialized::PlayAnimation(const UIEventData& effect, bool isShown) {
    Transform* root = effect.ApplyRoot ? effect.ApplyRoot.Get() : &GetTransform();
    UIAnimatorPlayable* playable =
        UIAnimatorFactory::getInstance().AddPlayAble(effect.animationID, root, effect.bReverse);
    if (!playable) return false;

    Variable1 direction;
    // Comes back in OnUIAnimatorPlayableEnd, where the sign tells a show from a hide.
    direction.intVal = isShown ? 1 : -1;
    m_pUIAnimatoring = playable;
    playable->SetUserData(direction);
    playable->AddCallback(this);
    playable->SetSpeedScale(effect.speedScale > 0 ? effect.speedScale : 1);
    playable->Start(true);
    return true;
}

void UISerialized::ClearAnimation() {
    UIAnimatorFactory::getInstance().RemovePlayAble(std::exchange(m_pUIAnimatoring, nullptr).Get(), false);
}

// A hide that an ancestor's deactivation cuts short still hides, or the object would come back with the ancestor.
void UISerialized::OnDisable() {
    // Read first, because ClearAnimation resets m_pUIAnimatoring.
    const bool wasHiding = m_pUIAnimatoring && m_bHides;
    ClearAnimation();
    PutBackShow();
    if (wasHiding && !Owner().IsActiveInHierarchy()) Owner().SetActive(false);
}

void UISerialized::PlayTween(int16_t group, bool bForce) {
    // Loops over a copy, since a tween's listeners may change Widgets.
    for (const Widget& entry : std::vector(Widgets))
        if (auto* tweens = As<TweenerGroup>(entry.widget)) tweens->Play(group, bForce);
}

// What the effect has changed is put back first: the hooks of the deactivation may show a part of the panel again.
void UISerialized::OnHiddenTweenOver(const VeskTweenerParam&, ETweenStatus status) {
    // A hide that is stopped early must not deactivate the object.
    if (status != ETweenStatus::Complete) return;

    if (TweenerGroup* group = std::exchange(m_pTweening, nullptr).Get()) group->PutBack(&Owner());
    PutBackShow();
    Owner().SetActive(false);
}

void UISerialized::OnUIAnimatorPlayableEnd(const UserData& userData) {
    UIAnimatorPlayable* ended = std::exchange(m_pUIAnimatoring, nullptr).Get();
    const auto* direction = userData.Get<Variable1>();
    if (!direction) return;

    const bool isShown = direction->intVal > 0;
    // Only a hide is undone; a show leaves its elements where it has brought them.
    if (ended && !isShown) ended->RecoverBelow(Owner());
    PutBackShow();
    Owner().SetActive(isShown);
}

}
