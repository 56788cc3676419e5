#pragma once

#include "framework/module/ObjectPool.h"
#include "framework/module/Singleton.h"
#include "ui/animation/UIAnimatorPlayable.h"

namespace morvane {

// Knows the UI animations by id, and owns and steps those that play. The game's scripts call Init once and Update in
// every frame.
class UIAnimatorFactory : public Singleton<UIAnimatorFactory> {
public:
    // Ends all animations and adds the asset's groups, which replace those with the same id. After the first call it
    // does nothing unless forced.
    void Init(const UIAnimatorAssets* uiAnimations, bool bForce);
    void Update(float fFrameTime);

    // Starts an animation on a widget, unless one is playing there: that one is returned unchanged, whatever its id.
    // Returns null for an unknown id.
    UIAnimatorPlayable* CreatePlayAble(int nAnimationID, EngineObject* pController);
    // Starts it whatever else plays on the widget.
    UIAnimatorPlayable* AddPlayAble(int nAnimationID, EngineObject* pController, bool bReverse = false);
    void RemovePlayAble(UIAnimatorPlayable* playAble, bool bCallback); // restores what it has changed
    void ClearPlayables();                                             // ends all, with their callbacks
    bool IsTweening(const EngineObject* widget) const { return Find(widget); }

    // The animations go on without a recycled instance, as if it were destroyed.
    void LetGo(const AInstanceAble& instance);

    const std::map<int, UIAnimatorGroup>& Groups() const { return m_vGroups; }

    static constexpr float GetMaxFrameTimeStep() { return 0.05f; }
    static constexpr int GetMaxFrameTimeMillisecondStep() { return 50; }

private:
    UIAnimatorPlayable* Find(const EngineObject* widget) const;
    bool TakeOut(const UIAnimatorPlayable* playable); // returns false if it is not listed
    void Recycle(UIAnimatorPlayable& playable);

    std::map<int, UIAnimatorGroup> m_vGroups;
    std::vector<Ref<UIAnimatorPlayable>> m_vPlayables;
    std::vector<Ref<UIAnimatorPlayable>> m_vUpdating; // a copy for the update under way, as callbacks change the list
    ObjectPool<UIAnimatorPlayable> m_vPools{16, EPoolType::Discard};
    bool m_bInited = false;
};

}
