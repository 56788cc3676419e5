#pragma once

#include "engine/audio/SoundEmitter.h"
#include "engine/render/Sprite.h"
#include "engine/ui/graphics/Graphic.h"
#include "ui/input/EUIEventType.h"
#include "ui/panel/UIParams.h"

namespace morvane {

class UIPenetrate;
class UnLockListener;
namespace Guide {
class GuideGuid;
}

// An agent-tree event that a widget raises by name for one kind of UI event.
struct ATEventParam {
    EUIEventType type = EUIEventType::None;
    std::string eventName;
    FIELDS(type, eventName)
};

struct BtnUnLockData {
    Ref<UnLockListener> listener;
    bool isCheckLockState = false;
    FIELDS(listener, isCheckLockState)
};

struct ADParamArgv {
    int ADType = 0, ExternID = 0, SubID = 0;
    FIELDS(ADType, ExternID, SubID)
};

// Receives all UI events of a widget, and gives it its press feedback and click sound:
//
//     EventTriggerListener::Get(image)->onClick.Add(this, &Shop::OnBuy);
//
// An event goes to the game's framework, which may swallow it, and then to `onXEvent`, agent trees, `onX` and the
// pass-through area. A listener also takes the drags, so one inside a scroll view has to relay them.
// To register a derived class, include UIPenetrate.h and UnLockListener.h.
class EventTriggerListener : public UIEventReceiver {
    TYPE(EventTriggerListener, UIEventReceiver)
public:
    enum class ButtonAnimation : int { None, Scale, ScaleHightlight, ScaleAndPicture };

    // Callbacks receive the trigger object (see GetTriggerObject) and a copy of the widget's parameters.
    using VoidDelegate = Event<SceneObject*, const UIRuntimeParamArgvs&>;
    using VoidEventDelegate = Event<SceneObject*, EventData&, const UIRuntimeParamArgvs&>;

    VoidDelegate onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect, onDrag, onDrop, onDeselect, onScroll,
        onMove, onInitializePotentialDrag, onBeginDrag, onEndDrag, onSubmit, onCancel;
    VoidEventDelegate onClickEvent, onDownEvent, onEnterEvent, onExitEvent, onUpEvent, onSelectEvent,
        onUpdateSelectEvent, onDragEvent, onDropEvent, onDeselectEvent, onScrollEvent, onMoveEvent,
        onInitializePotentialDragEvent, onBeginDragEvent, onEndDragEvent, onSubmitEvent, onCancelEvent;

    ATEventParam atEventParam;
    UIParamArgv paramArgvs;    // The authored parameters.
    UIRuntimeParamArgvs param; // The current parameters, which code may change.

    ButtonAnimation animationType = ButtonAnimation::Scale;
    float scaleDelta = 0.9f, scaleDeltaTime = 0.05f; // The scale factor while pressed, and the seconds to reach it.
    Ref<Transform> scalerTarget;                     // If null, the widget itself is scaled.
    Ref<Graphic> hightGraphic;                       // Takes highlightColor or hightlightSprite while pressed.
    Color highlightColor{0.63f, 0.63f, 0.63f, 1};
    Ref<Sprite> hightlightSprite;
    Ref<SoundEmitter> pAudioEvent; // Replaces the common click sound.

    // Carried for the game's scripts.
    bool isPlayCommonClickSound = true, IsCommonItem = false;
    int PlayClickSoundId = 0;
    UserActionData userActionData;
    BtnUnLockData btnUnLockData;
    ADParamArgv adParam;

    // Returns the object's listener, adding one if it has none. Returns null for a null object.
    static EventTriggerListener* Get(SceneObject* go);
    static EventTriggerListener* Get(const Component* go) { return go ? Get(&go->Owner()) : nullptr; }
    static bool CanFire(const Vector2& Delta); // Returns whether a drag this short still counts as a click.

    const UserData& param1() const { return param.param1; }
    const UserData& param2() const { return param.param2; }
    const UserData& param3() const { return param.param3; }
    const UserData& param4() const { return param.param4; }
    void param1(const UserData& value) { param.param1 = value; }
    void param2(const UserData& value) { param.param2 = value; }
    void param3(const UserData& value) { param.param3 = value; }
    void param4(const UserData& value) { param.param4 = value; }
    void CheckParam() { param.FillParam(paramArgvs); } // Copies the authored parameters into the free slots.

    // The index that the guide receives. It is looked up on waking, and containers that reuse items set it each time.
    int listIndex() const { return m_nListIndex; }
    void listIndex(int index) { m_nListIndex = index; }
    int IndexListItem() const; // The widget's current index in the authored listBehavour, or -1.

    void SetParentrate(UIPenetrate* parentrate);
    void SetGuideGuid(Guide::GuideGuid* guideGuid);
    SceneObject* GetTriggerObject() const; // Returns the authored agentTrigger, or else the widget's own object.

    bool OnUIWidgetTrigger(EventData& eventData, EUIEventType eventType); // Returns true if the event is swallowed.
    // Agent trees get the widget's list index if it has one, and the parameters otherwise. Returns true if a task that
    // listens to `pTrans` has started.
    bool OnATEvent(SceneObject* pTrans, EUIEventType evtType, const UIRuntimeParamArgvs& parameters);

    // The feedback returns to the scale and colour that the widget has without it, also if they have changed during the
    // press. ReplaceScale and ReplaceHightColor name others, until RefreshScale drops the scale again.
    virtual Transform& GetScaler() const;
    const std::string& GetSymboleName() const { return GetScaler().Name(); }
    void RefreshScale() { m_originalScale.reset(); }
    void ReplaceScale(const Vector3& scale) { m_originalScale = scale; }
    void ReplaceHightColor(const Color& color) { m_originalColor = color; }
    void DoPressAction() { PlayFeedback(true); }
    void DoUpAction() { PlayFeedback(false); }

    void Awake() override;
    void OnPooled() override; // drops the callbacks from outside the pooled instance, and the parameters
    void OnReuse() override { FindGuide(); }
    void OnDisable() override;
    void OnDestroy() override;

    void OnPointerEnter(PointerData& pointer) override { Handle(UIEvent::PointerEnter, pointer); }
    void OnPointerExit(PointerData& pointer) override { Handle(UIEvent::PointerExit, pointer); }
    void OnPointerDown(PointerData& pointer) override { Handle(UIEvent::PointerDown, pointer); }
    void OnPointerUp(PointerData& pointer) override { Handle(UIEvent::PointerUp, pointer); }
    void OnPointerClick(PointerData& pointer) override { Handle(UIEvent::PointerClick, pointer); }
    void OnInitializePotentialDrag(PointerData& pointer) override { Handle(UIEvent::InitializePotentialDrag, pointer); }
    void OnBeginDrag(PointerData& pointer) override { Handle(UIEvent::BeginDrag, pointer); }
    void OnDrag(PointerData& pointer) override { Handle(UIEvent::Drag, pointer); }
    void OnEndDrag(PointerData& pointer) override { Handle(UIEvent::EndDrag, pointer); }
    void OnDrop(PointerData& pointer) override { Handle(UIEvent::Drop, pointer); }
    void OnScroll(PointerData& pointer) override { Handle(UIEvent::Scroll, pointer); }
    void OnUpdateSelected(EventData& data) override { Handle(UIEvent::UpdateSelected, data); }
    void OnSelect(EventData& data) override { Handle(UIEvent::Select, data); }
    void OnDeselect(EventData& data) override { Handle(UIEvent::Deselect, data); }
    void OnMove(engine::MoveData& move) override { Handle(UIEvent::Move, move); }
    void OnSubmit(EventData& data) override { Handle(UIEvent::Submit, data); }
    void OnCancel(EventData& data) override { Handle(UIEvent::Cancel, data); }
    void OnPointerGone(const PointerData& pointer) override;

protected:
    virtual void Handle(UIEvent event, EventData& data);
    void ShowPress(UIEvent event); // Plays the feedback for a pointer that comes down or up.
    bool IsPressed() const { return m_bPressed; }

private:
    [[nodiscard]] bool AcceptClick(const PointerData& pointer);
    void FindGuide();
    void PlayFeedback(bool isPressed);
    void ShowSprite(Sprite* sprite);

    Ref<UIPenetrate> m_Parentrate;
    Ref<Guide::GuideGuid> m_GuideGuid;
    int m_nListIndex = -1;
    bool m_bPressed = false;
    std::optional<Vector3> m_originalScale;
    std::optional<Color> m_originalColor;

    FIELDS(atEventParam, paramArgvs, m_Parentrate, animationType, scaleDelta, scaleDeltaTime, scalerTarget,
        hightGraphic, highlightColor, hightlightSprite, isPlayCommonClickSound, PlayClickSoundId, pAudioEvent,
        IsCommonItem, userActionData, btnUnLockData, adParam)
};

}
