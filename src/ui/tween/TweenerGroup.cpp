/*
 * Plays one group of tweens at a time on its object, and lists each tween it has added, with its
 * id and a copy. A play removes the tweens of the group before, backs up all groups and adds the
 * new tweens, with its own listener behind the caller's. When a tween completes, that listener
 * either puts the values back and hides the object, or empties the tween's copy. Since listeners
 * can call back into the group, the loops over the list allow for changes.
 */
#include "ui/tween/TweenerGroup.h"

#include "engine/base/Scoped.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/VeskTweenerManager.h"

namespace morvane {

REGISTER(TweenerGroup)
REGISTER(UITweenerGroup)

void TweenerGroup::GroupItem::ClearTweenID() {
    for (VeskTweenerParam& property : Propertys) property.tweenerID = 0;
}

void TweenerGroup::OnEnable() {
    if (!m_bActivating) ForcePlay(nUseIndex);
}

void TweenerGroup::OnDisable() {
    if (m_bFinishesWhenDisabled)
        for (const Played& played : std::vector(m_vTweens)) VeskTweenerManager::getInstance().FinishTween(played.id);
    Stop();
}

void TweenerGroup::Play(int16_t index, bool bForce) {
    if (bForce || index != m_nCurrentIndex) ForcePlay(index);
}

bool TweenerGroup::Play(int16_t index, const TweenCallback& listener, bool bForce) {
    if (!IsValid(index)) return false;
    // The group that is playing goes on, and this call's listener is not added.
    if (!bForce && index == m_nCurrentIndex && isPlaying()) return true;

    // The hooks that activation calls may destroy this component or change its groups.
    if (!Groups[index].Propertys.empty() && !Owner().IsActiveInHierarchy()) {
        const Ref<TweenerGroup> self = this;
        // SetActive leads to OnEnable, which would start the group of `nUseIndex` if this flag
        // were not set.
        const Scoped activating(m_bActivating, true);
        Owner().SetActive(true);
        if (!self || !IsValid(index)) return false;
    }

    RemoveTweens();
    // An empty group also ends the one before and becomes the current one, though the call returns
    // false.
    m_nCurrentIndex = index;
    GroupItem& group = Groups[index];
    if (group.Propertys.empty()) return false;

    Backup();
    ReplaceTweenSound(m_pSound, group.fmodEvent);

    OnTweenerDelegate listeners(listener);
    listeners.Add({this, &TweenerGroup::OnTweenComplete});
    for (VeskTweenerParam& property : group.Propertys) {
        property.listerner = listeners;
        VeskTweenerManager::getInstance().addTween(property, 0);
        // The id is read after addTween, which assigns it.
        m_vTweens.push_back({property.tweenerID, property});
    }
    return true;
}

void TweenerGroup::RemoveTweens() {
    m_bFinishesWhenDisabled = false;
    while (!m_vTweens.empty()) {
        const int id = m_vTweens.back().id;
        // The entry is taken out before its tween is removed, so a nested call does not meet the
        // same id again.
        m_vTweens.pop_back();
        VeskTweenerManager::getInstance().removeTween(id);
    }
}

void TweenerGroup::Stop() {
    ReplaceTweenSound(m_pSound);
    // With -1 here, a later Play of the same group counts as a change and starts without force.
    m_nCurrentIndex = -1;
    RemoveTweens();
}

std::vector<AnimatedProperty> TweenerGroup::StopOnTheWay() {
    // The effects are collected first, since Stop empties the list. Pivots are left out, as in
    // PutBack. The copies share their effect, so the caller can still end it.
    std::vector<AnimatedProperty> effects;
    for (const Played& played : m_vTweens)
        if (played.tween.GetTransform() && played.tween.property != ETweenPropertyType::Pivot)
            effects.push_back(played.tween.GetEffect());
    Stop();
    return effects;
}

bool TweenerGroup::isPlaying() const {
    return IsValid(m_nCurrentIndex) &&
        VeskTweenerManager::getInstance().IsAnyRunning(Groups[m_nCurrentIndex].Propertys);
}

// All groups back up when the first one plays: a show has to know the place from before the hide.
void TweenerGroup::Backup() {
    for (GroupItem& group : Groups) BackUpSteps(group.Propertys, *this);
}

void TweenerGroup::PutBack(const SceneObject* root) {
    for (size_t i = 0; i < m_vTweens.size(); ++i) { // restoring a colour calls the graphic's listeners
        const Transform* changed = m_vTweens[i].tween.GetTransform();
        if (!changed || (root && !changed->Owner().IsBelow(*root))) continue;

        // The entry stays in the list with an empty tween, so the indices hold and a nested call
        // does not restore it twice. Without a root, all entries that still have a transform are
        // put back.
        const VeskTweenerParam tween = std::exchange(m_vTweens[i].tween, {});
        VeskTweenerManager::getInstance().removeTween(m_vTweens[i].id);
        if (tween.property != ETweenPropertyType::Pivot) tween.Recover();
    }
}

void TweenerGroup::OnPooled() {
    for (GroupItem& group : Groups)
        for (VeskTweenerParam& property : group.Propertys) property.ForgetBackUp(); // the whole instance is put back
    Stop();
}

void TweenerGroup::OnTweenComplete(const VeskTweenerParam& param, ETweenStatus status) {
    if (status != ETweenStatus::Complete || !IsValid(m_nCurrentIndex)) return;
    const auto played = std::ranges::find(m_vTweens, param.tweenerID, &Played::id);
    if (played == m_vTweens.end()) return; // an earlier listener has restarted the group

    GroupItem& group = Groups[m_nCurrentIndex];
    group.ClearTweenID();
    if (group.bAutoHide) {
        // This has to come before SetActive, which leads to OnDisable, where Stop empties the list
        // that PutBack needs.
        PutBack(&Owner());
        Owner().SetActive(false);
    } else {
        // PutBack and StopOnTheWay pass over an entry without a transform, so the completed tween
        // keeps its end value.
        played->tween = {};
    }
}

}
