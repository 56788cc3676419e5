#pragma once

#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"
#include "ui/guide/GuideSystem.h"
#include "ui/input/EUIEventType.h"

namespace engine {
class UIRect;
}

namespace morvane {

// The sample game's tutor: gives the nodes of its guides their meaning, feeds the guide system, and remembers finished
// guides in the player's settings. A guide that a more urgent one interrupts begins again after it, once its panel is
// on top. If a step's widget is missing for some seconds, this is logged, and the mask steps aside until it appears.
class Tutor : public AModule, public Guide::IGuideSystemCallback, public IUpdate, public ITouchInput {
    TYPE(Tutor, AModule)
public:
    // The `type` of nodes in Assets/Guides, with their ports. The first port of a step has its words as `strValue`.
    enum Trigger : int {
        PanelShown = 1, // the panel's type
        News = 2,       // a number that the game chooses
    };
    enum Step : int {
        Say = 1,   // no ports; any tap completes it
        Click = 2, // the widget's GuideGuid; optionally its index in a list
        Drag = 3,  // the widget's GuideGuid; optionally its index in a list
    };
    enum Execution : int {
        ShowPanel = 1, // the panel's type
    };

    Event<int, bool> statusChanged;        // A group's Guid, and whether it now runs.
    Event<const std::string&> stepStarted; // The step's words.

    void LoadGuides(); // Call once the UI has started.
    void Fire(Trigger trigger, int argument);
    void OnPanelShown(uint16_t panel);
    // Returns true if the widget must ignore the event.
    bool OnWidgetEvent(EUIEventType event, int guid, int listIndex, std::span<const UserData> argvs);

    bool IsBusy() const;                            // Returns whether a guide runs or is about to begin again.
    UIRect* Target() const { return target.Get(); } // The widget that the player is shown, or null.

    void OnGuideStatus(int guid, bool bDoing) override;
    void OnGuideNode(Guide::BaseNode& pNode) override;
    bool OnGuideSign(Guide::BaseNode& pNode, const Guide::CallbackParam& param) override;
    void OnNodeAutoNext(Guide::BaseNode& pNode) override { Complete(pNode); }
    bool OnGuideSuccssedListener(Guide::BaseNode&) override;     // A step may stay while its widget exists.
    UserData OnBuildEvent(const std::string& strEvent) override; // Knows "sound PATH".
    bool OnTriggerGuideEvent(const UserData& pEvent, const UserData& pTrigger) override;

    void OnTouchBegin(TouchData touch) override;
    void OnTouchMove(TouchData touch) override;
    void OnTouchEnd(TouchData touch) override;
    void OnTouchWheel(float, Vector2) override {}

    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrame) override;

private:
    static constexpr float Patience = 5; // Seconds for which the mask stays without the step's widget.

    struct Start {                                   // What has started a guide.
        std::shared_ptr<Guide::TriggerNode> trigger; // Shares the ownership of its group.
        int argument = 0;
        uint16_t panel = 0; // The one that was on top.
    };

    uint16_t TopPanel() const; // 0 if none is shown.
    std::vector<Start>::const_iterator NextInterrupted() const;
    void Resume();
    void Complete(const Guide::BaseNode& node);
    void Present();
    void UpdateTarget();
    void CountMissingTime();

    const Guide::StepNode* step = nullptr; // The step that has begun and is not complete.
    const Guide::BaseNode* completed = nullptr;
    Ref<UIRect> target;
    std::optional<int> stepTouch; // The last touch that has begun during the step.
    float missingSeconds = 0;     // For which the step has waited for its widget.
    std::vector<uint16_t> panels; // All that have been shown, the last one at the end.
    Start current;
    std::vector<Start> interrupted; // The latest first.
    bool hasGuides = false;
    bool isFiring = false; // A guide that ends meanwhile makes way for a more urgent one.
};

}
