#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/base/Epoch.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/UIRaycast.h"
#include "ui/animation/UIAnimatorCallback.h"
#include "ui/panel/AComSerialized.h"
#include "ui/tween/TweenerGroup.h"

#include <optional>

namespace morvane {

class UIAnimatorPlayable;

enum class UIEventType : int { Show, Hide, MoveOut, MoveIn, Count };

// The effect that a panel or widget plays for one UIEventType.
struct UIEventData {
    int animationID = 0; // The index in tweenGroup if that is set; otherwise a UI animation's id, or 0.
    Ref<TweenerGroup> tweenGroup;
    Ref<Transform> ApplyRoot;     // The transform that the UI animation moves. If null, the object's own.
    Ref<AnimationClip> Animation; // For the event logic.
    std::string fmodEvent;        // A sound event's path, for the event logic.
    bool bReverse = false;
    float speedScale = 1;
    FIELDS(animationID, tweenGroup, ApplyRoot, Animation, fmodEvent, bReverse, speedScale)
};

// Plays a panel's effects. Implemented by the game's scripts.
struct IUIEventLogic {
    virtual bool ExcudeEvent(Transform& pTransform, UIEventType eventType, const UIEventData& uiEvent) = 0;

protected:
    ~IUIEventLogic() = default;
};

// The root component of every panel and widget: holds its elements by name, and shows and hides it with its effects.
// From the start of its hide effect on, neither it nor anything below it takes input, and touches pass through it.
class UISerialized : public ComSerialized, public UIAnimatorCallback, public IRaycastFilter {
    TYPE(UISerialized, ComSerialized)
public:
    std::vector<std::optional<UIEventData>> UIEventDatas; // Indexed by UIEventType; entries may be missing.
    std::vector<Ref<SceneObject>> Elements;

    SceneObject* Find(const std::string& strName); // Returns the first element of that name, or null.
    const UIEventData* GetEventData(UIEventType type) const;

    // Each undoes the previous call's effect if that has not ended; a second Hidden lets the first one go on. Hidden
    // deactivates the object when its effect ends, and first puts back what the effect has changed on it, so that it
    // comes back as it was. An effect that cannot be played leaves the object active, with a warning. Below an inactive
    // ancestor, a hide takes effect at once.
    virtual void Visible();
    virtual void Hidden();

    void ClearAnimation();                             // Removes the running UI animation, without its callbacks.
    void PlayTween(int16_t group, bool bForce = true); // Plays that group of every TweenerGroup among the widgets.

    // Only panels (UserInterface) have an event logic. Here these do nothing and return null or false.
    virtual void SetEventLogic(IUIEventLogic*) {}
    virtual IUIEventLogic* GetEventLogic() const { return nullptr; }
    virtual bool DoUIEvent(UIEventType) { return false; }
    virtual bool OnShow() { return DoUIEvent(UIEventType::Show); }
    virtual bool OnHide() { return DoUIEvent(UIEventType::Hide); }
    virtual bool OnMoveOut() { return DoUIEvent(UIEventType::MoveOut); }
    virtual bool OnMoveIn() { return DoUIEvent(UIEventType::MoveIn); }

    // What Visible and Hidden do, with any effect. An event logic can use it for a panel.
    void PlayEffect(const UIEventData* effect, bool isShown);

    void OnHiddenTweenOver(const VeskTweenerParam& param, ETweenStatus status);
    void OnUIAnimatorPlayableBegin(const UserData&) override {}
    void OnUIAnimatorPlayableEnd(const UserData& userData) override;

    static bool IsBelowHiding(const SceneObject* object); // whether it or an ancestor plays its hide effect
    bool IsRaycastLocationValid(const Vector2&, const Camera*) const override { return !IsHiding(); }

    void OnDisable() override;
    void OnDestroy() override { ClearAnimation(); }

protected:
    void OnSerialized() override;

private:
    bool IsHiding() const;
    void StopEffects();
    void StopForHide();
    void PutBackShow();
    [[nodiscard]] bool PlayGroup(const UIEventData& effect, bool isShown);
    [[nodiscard]] bool PlayAnimation(const UIEventData& effect, bool isShown);

    std::unordered_map<std::string, Ref<SceneObject>> m_vFinder;
    Ref<UIAnimatorPlayable> m_pUIAnimatoring;
    Ref<TweenerGroup> m_pTweening; // With m_nTweening, the group that the last call played.
    int16_t m_nTweening = -1;
    std::vector<AnimatedProperty> m_vShow; // what a show has left on its way when the hide interrupted it
    bool m_bHides = false;                 // the last call was a hide
    Epoch m_Calls;

    FIELDS(UIEventDatas, Elements)
};

}
