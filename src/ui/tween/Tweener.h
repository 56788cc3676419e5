#pragma once

#include "ui/tween/VeskTweenerParam.h"

namespace morvane {

class ISound;

// Plays a fixed set of tweens on its object, with a sound. Positions and rotations are always local.
class Tweener : public Component {
    TYPE(Tweener, Component)
public:
    bool autoPlay = false;  // plays when it starts and whenever it is enabled again
    bool checkView = false; // plays when the object moves into the UI camera's view, and stops when it leaves
    std::vector<VeskTweenerParam> Propertys;
    std::string fmodEvent;

    void PlayTween(float fDelay);      // does nothing while it is playing
    void ForcePlayTween(float fDelay); // adds a second set of tweens if it is playing
    void StopTween();                  // restores the properties that have `backupReover`
    bool IsPlaying() const;
    void Backup();

    void Awake() override;
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPooled() override;
    void OnReuse() override;
    void OnDestroy() override { OnDisable(); } // it may have been played while disabled
    void Update() override;

private:
    void SetInView(bool isInView);

    Vector3 m_LockPoistion; // the world position at the last view test
    bool m_bStatInview = false;
    bool m_bReused = false; // the next update starts it
    Ref<ISound> m_pSound;
    std::vector<int> m_vOlderTweens; // ids that a forced play has replaced in Propertys

    FIELDS(autoPlay, checkView, Propertys, fmodEvent)
};

class UITweener : public Tweener {
    TYPE(UITweener, Tweener)
};

// Stops the sound, if it still plays, and then plays the event, if there is one.
void ReplaceTweenSound(Ref<ISound>& sound, const std::string& event = {});

}
