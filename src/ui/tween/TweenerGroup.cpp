#include "ui/tween/TweenerGroup.h"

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
        for (const int id : std::vector(m_vTweens)) VeskTweenerManager::getInstance().FinishTween(id);
    Stop();
}

void TweenerGroup::Play(int16_t index, bool bForce) {
    if (bForce || index != m_nCurrentIndex) ForcePlay(index);
}

bool TweenerGroup::Play(int16_t index, const TweenCallback& listener, bool bForce) {
    if (!IsValid(index)) return false;
    if (!bForce && index == m_nCurrentIndex && isPlaying()) return true;

    // The hooks that activation calls may destroy this component or change its groups.
    if (!Groups[index].Propertys.empty() && !Owner().IsActiveInHierarchy()) {
        const Ref<TweenerGroup> self = this;
        m_bActivating = true;
        Owner().SetActive(true);
        if (!self) return false;
        m_bActivating = false;
        if (!IsValid(index)) return false;
    }

    RemoveTweens();
    m_nCurrentIndex = index;
    GroupItem& group = Groups[index];
    if (group.Propertys.empty()) return false;

    Backup();
    ReplaceTweenSound(m_pSound, group.fmodEvent);

    OnTweenerDelegate listeners(listener);
    listeners.Add({this, &TweenerGroup::OnTweenComplete});
    for (VeskTweenerParam& property : group.Propertys) {
        property.pController = this;
        property.listerner = listeners;
        m_vTweens.push_back(VeskTweenerManager::getInstance().addTween(property, 0));
    }
    return true;
}

void TweenerGroup::RemoveTweens() {
    m_bFinishesWhenDisabled = false;
    while (!m_vTweens.empty()) {
        const int id = m_vTweens.back();
        m_vTweens.pop_back();
        VeskTweenerManager::getInstance().removeTween(id);
    }
}

void TweenerGroup::Stop() {
    ReplaceTweenSound(m_pSound);
    m_nCurrentIndex = -1;
    RemoveTweens();
}

bool TweenerGroup::isPlaying() const {
    return IsValid(m_nCurrentIndex) &&
        VeskTweenerManager::getInstance().IsAnyRunning(Groups[m_nCurrentIndex].Propertys);
}

// A fade is a factor on the backed-up alpha. A group that backed up after another had faded out would multiply zero.
void TweenerGroup::Backup() {
    for (GroupItem& group : Groups)
        for (VeskTweenerParam& property : group.Propertys) {
            if (property.property == ETweenPropertyType::Alpha) property.pController = this;
            if (property.pController) property.BackUp();
        }
}

void TweenerGroup::RecoverAlpha(int16_t index, bool onlyHidden) {
    if (!IsValid(index)) return;

    for (const VeskTweenerParam& property : Groups[index].Propertys) {
        const Transform* faded = property.property == ETweenPropertyType::Alpha ? property.GetTransform() : nullptr;
        if (faded && !(onlyHidden && faded->Owner().IsActiveInHierarchy())) property.Recover();
    }
}

void TweenerGroup::OnTweenComplete(const VeskTweenerParam& param, ETweenStatus status) {
    if (status != ETweenStatus::Complete || !IsValid(m_nCurrentIndex)) return;
    if (std::ranges::find(m_vTweens, param.tweenerID) == m_vTweens.end()) return; // an earlier listener played anew

    GroupItem& group = Groups[m_nCurrentIndex];
    group.ClearTweenID();
    if (group.bAutoHide) Owner().SetActive(false);
}

}
