/*
 * Plays and stops a set of tweens through the shared manager as its object is enabled, moved,
 * disabled or recycled. A play backs up the properties, replaces the sound and adds the tweens; a
 * stop removes them and restores what is marked for it. `m_bStatInview` is set by each play and
 * cleared by each stop, and OnEnable and Update read it to tell whether a play is due.
 */
#include "ui/tween/Tweener.h"

#include "config/sound/AudioUtil.h"
#include "config/sound/ISound.h"
#include "core/BaseUtil.h"
#include "engine/render/Camera.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(Tweener)
REGISTER(UITweener)

void ReplaceTweenSound(Ref<ISound>& sound, const std::string& event) {
    if (sound) sound->Stop();
    sound = event.empty() ? nullptr : AudioUtil::PlayEffect(event);
}

void Tweener::SetInView(bool isInView) {
    m_bStatInview = isInView;
    m_LockPoistion = GetTransform().Position();
}

// Counting as in view keeps the first OnEnable from playing: Start does that.
void Tweener::Awake() { SetInView(true); }

void Tweener::Start() {
    // Awake and OnReuse set the flag just to hold OnEnable back. Once cleared, it lets Update play
    // an object without `autoPlay` when it moves into view.
    m_bStatInview = false;
    if (autoPlay) PlayTween(0);
}

void Tweener::OnEnable() {
    if (Propertys.empty()) return;

    m_LockPoistion = GetTransform().Position();
    if (autoPlay && !m_bStatInview) PlayTween(0);
}

void Tweener::OnDisable() {
    if (!Propertys.empty()) StopTween();
}

void Tweener::OnPooled() {
    for (VeskTweenerParam& property : Propertys) property.ForgetBackUp(); // the whole instance is put back
    StopTween();
}

// It plays in the next update, before which the new user places the object.
void Tweener::OnReuse() {
    SetInView(true);
    m_bReused = true;
}

void Tweener::Update() {
    if (std::exchange(m_bReused, false)) Start();

    const Camera* camera = checkView ? UIKits::GetUICamera() : nullptr;
    if (!camera) return;

    const Vector3 position = GetTransform().Position();
    // The view is tested only after the object itself has moved.
    if (BaseUtil::Equal(position, m_LockPoistion)) return;
    m_LockPoistion = position;

    const bool isInView = BaseUtil::PositionInView(camera->CullingMatrix(), position, 1);
    if (isInView && !m_bStatInview) PlayTween(0);
    else if (!isInView && m_bStatInview) StopTween();
}

void Tweener::PlayTween(float fDelay) {
    if (IsPlaying()) SetInView(true);
    else ForcePlayTween(fDelay);
}

void Tweener::ForcePlayTween(float fDelay) {
    SetInView(true);
    if (Propertys.empty()) return;

    for (VeskTweenerParam& property : Propertys) property.bLocal = true; // before the backup, which depends on it
    Backup();
    ReplaceTweenSound(m_pSound, fmodEvent);

    auto& manager = VeskTweenerManager::getInstance();
    // Ids that have ended are dropped here, so that repeated forced plays do not make the list
    // grow.
    std::erase_if(m_vOlderTweens, [&](int id) { return !manager.findTween(id); });
    for (VeskTweenerParam& property : Propertys) {
        // addTween gives the property a new id, so that of a tween still running is noted first.
        // Otherwise StopTween could not find it.
        if (manager.findTween(property)) m_vOlderTweens.push_back(property.tweenerID);
        manager.addTween(property, fDelay);
    }
}

void Tweener::StopTween() {
    ReplaceTweenSound(m_pSound);
    SetInView(false);

    auto& manager = VeskTweenerManager::getInstance();
    for (int id : std::exchange(m_vOlderTweens, {})) manager.removeTween(id);
    for (VeskTweenerParam& property : Propertys) {
        // The tween is removed before Recover, or it could write its value over the restored one.
        manager.removeTween(property);
        if (property.backupReover) property.Recover();
        property.tweenerID = 0;
    }
}

bool Tweener::IsPlaying() const { return VeskTweenerManager::getInstance().IsAnyRunning(Propertys); }

void Tweener::Backup() { BackUpSteps(Propertys, *this); }

}
