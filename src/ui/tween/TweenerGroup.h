#pragma once

#include "ui/tween/VeskTweenerParam.h"

namespace morvane {

class ISound;

// Holds several sets of tweens for its object, such as "show" and "hide", and plays one at a time. Playing a group
// activates the object and stops what is left of the previous group.
class TweenerGroup : public Component {
    TYPE(TweenerGroup, Component)
public:
    struct GroupItem {
        std::string Name;
        bool bAutoHide = false; // deactivates the object, as it was before, when the first of its tweens completes
        std::vector<VeskTweenerParam> Propertys;
        std::string fmodEvent;

        void ClearTweenID();
        FIELDS(Name, bAutoHide, Propertys, fmodEvent)
    };

    int16_t nUseIndex = -1; // the group that plays whenever the component is enabled
    std::vector<GroupItem> Groups;

    int16_t GetCurrentIndex() const { return m_nCurrentIndex; } // the group played last; -1 after Stop

    void Play(int16_t index, bool bForce); // without bForce, does nothing for the current group
    void ForcePlay(int16_t index) { Play(index, {}, true); }

    // The listener is notified of every tween of this play. Without bForce, a group that is playing goes on without the
    // listener. Returns whether the group plays.
    bool Play(int16_t index, const TweenCallback& listener, bool bForce);

    // Until the next play: being disabled completes the tweens at once, instead of leaving them half-way.
    void FinishWhenDisabled() { m_bFinishesWhenDisabled = true; }

    void Stop();
    std::vector<AnimatedProperty> StopOnTheWay(); // also returns the effects that have not completed, except pivots
    bool isPlaying() const;                       // false once the first tween of the group has completed

    void Backup(); // finds the object's own values for all groups
    // Ends the tweens that have not completed and puts back what they changed, except pivots. With `root`, only on that
    // object and below it. Call this before hiding what a tween has animated.
    void PutBack(const SceneObject* root = nullptr);

    void OnTweenComplete(const VeskTweenerParam& param, ETweenStatus status);

    void OnEnable() override;
    void OnDisable() override;
    void OnPooled() override;
    void OnDestroy() override { Stop(); } // it may have been played below an inactive parent

private:
    struct Played {
        int id;
        VeskTweenerParam tween; // empty once it has completed
    };

    bool IsValid(int index) const { return index >= 0 && index < std::ssize(Groups); }
    void RemoveTweens();

    Ref<ISound> m_pSound;
    int16_t m_nCurrentIndex = -1;
    std::vector<Played> m_vTweens; // those of the last play, kept after the group counts as complete
    bool m_bActivating = false, m_bFinishesWhenDisabled = false;

    FIELDS(nUseIndex, Groups)
};

class UITweenerGroup : public TweenerGroup {
    TYPE(UITweenerGroup, TweenerGroup)
};

}
