#include "ui/tutorial/Tutor.h"

#include "config/settings/DebugConfig.h"
#include "engine/assets/Settings.h"
#include "engine/audio/SoundEvents.h"
#include "engine/base/Scoped.h"
#include "engine/ui/core/UIRect.h"
#include "framework/module/ATouchInput.h"
#include "Loading.h"
#include "ui/guide/GuideDatas.h"
#include "ui/guide/GuideGuid.h"
#include "ui/IGuideScroll.h"
#include "ui/PanelIds.h"
#include "ui/tutorial/GuideChecks.h"
#include "ui/tutorial/GuidePanel.h"
#include "ui/UIKits.h"
#include "ui/widgets/list/ListView.h"

namespace morvane {

REGISTER(Tutor)

using Guide::EUIWidgetTriggerType;

namespace {

struct GuideSound {
    std::string path;
};

Guide::GuideSystem& Guides() { return Guide::GuideSystem::getInstance(); }
std::string DoneKey(uint16_t tag) { return "guide.done." + std::to_string(tag); }

int PortValue(const Guide::BaseNode& node, size_t port, int missing) {
    return port < node.GetArgvPorts().size() ? node.GetArgvPorts()[port]->fillValue() : missing;
}
int WidgetOf(const Guide::BaseNode& step) { return PortValue(step, 0, 0); }
int ListIndexOf(const Guide::BaseNode& step) { return PortValue(step, 1, -1); }
std::string_view WordsOf(const Guide::BaseNode& step) {
    return step.GetArgvPorts().empty() ? std::string_view() : step.GetArgvPorts()[0]->strValue;
}

// Scrolls a list until the player can see all of the item.
void Reveal(ListView& list, const UIRect& item, int index) {
    constexpr float Rounding = 1;
    const Rect view = list.Viewport().LocalRect(), box = list.Viewport().BoxAround(item, item.LocalRect());
    const Vector2 hidden = box.Size() - view.Intersection(box).Size();
    if ((list.horizontal ? hidden.x : hidden.y) > Rounding && !list.IsDragging()) list.ScrollTo(index, 0, 0);
}

// Returns the step's widget once it can be seen.
UIRect* FindWidget(const Guide::StepNode& step) {
    const Guide::GuideGuid* widget = Guide::GuideGuidUtl::FindGuide(WidgetOf(step));
    if (!widget || !widget->Owner().IsActiveInHierarchy()) return nullptr;
    if (ListIndexOf(step) < 0) return widget->Owner().Get<UIRect>();

    auto* list = widget->Owner().Get<IGuideScroll>();
    auto* item = list && list->GetIsLoadCompleted() ? As<UIRect>(list->GetItemByIndex(ListIndexOf(step))) : nullptr;
    if (auto* view = widget->Owner().Get<ListView>(); view && item) Reveal(*view, *item, ListIndexOf(step));
    return item;
}

// The two enumerations agree up to the scroll event.
EUIWidgetTriggerType TriggerTypeOf(EUIEventType event) {
    switch (event) {
    case EUIEventType::onMove: return EUIWidgetTriggerType::Move;
    case EUIEventType::onBeginDrag: return EUIWidgetTriggerType::BeginDrag;
    case EUIEventType::onEndDrag: return EUIWidgetTriggerType::EndDrag;
    case EUIEventType::onSubmit: return EUIWidgetTriggerType::Submit;
    case EUIEventType::onCancel: return EUIWidgetTriggerType::Cancel;
    default: return event <= EUIEventType::onScroll ? static_cast<EUIWidgetTriggerType>(event) : EUIWidgetTriggerType();
    }
}

}

void Tutor::LoadGuides() {
    auto* datas = LoadNow<Guide::GuideDatas>("Assets/Guides/Guides.asset");
    if (!datas) return;

    Guides().Enable(DebugConfig::bEnableGuide());
    Guides().EnableSkip(DebugConfig::bEnableGuideSkip());
    Guides().bGuideLogEnable = DebugConfig::bGuideLogEnable();
    Guide::GuideGuidUtl::bGuideGuidLog = DebugConfig::bGuideGuidLog();

    // The table outlives the asset. Init builds the events, so the callback comes first.
    Guides().Register(this);
    datas->Init(true);
    Guides().datas(datas->allDatas());

    std::vector<int> done;
    for (const auto& [guid, group] : *datas->allDatas()) {
        CheckGuide(*group);
        if (theSettings.Has(DoneKey(group->Tag))) done.push_back(group->Tag);
    }
    Guides().ResetRefresh(done);
    hasGuides = true;
    if (done.size() < datas->allDatas()->Count()) UIKits::CastGetUI<GuidePanel>(); // loads it ahead
}

void Tutor::OnDestroy() {
    Guides().UnRegister(this);
    Guides().Clear();
    Guides().datas(nullptr);
    current = {};
    interrupted.clear();
    step = nullptr;
}

// ---- Calls into the guide system

void Tutor::Fire(Trigger trigger, int argument) {
    const Scoped firing(isFiring, true);
    Guides().OnTrigger(trigger, nullptr, false, {argument});
}

void Tutor::OnPanelShown(uint16_t panel) {
    if (panel == PanelId::Guide) return;

    std::erase(panels, panel);
    panels.push_back(panel);
    Fire(PanelShown, panel);
}

bool Tutor::OnWidgetEvent(EUIEventType event, int guid, int listIndex, std::span<const UserData> argvs) {
    // A drag would scroll the item to be clicked out of its list, and the step could never be completed.
    const bool isDrag = event == EUIEventType::onBeginDrag || event == EUIEventType::onDrag;
    if (isDrag && step && step->type == Click && missingSeconds < Patience) return true;

    Guides().OnUIWidgetTrigger(guid, listIndex, TriggerTypeOf(event), argvs);
    return false;
}

void Tutor::OnTouchBegin(TouchData touch) {
    stepTouch = touch.touchID;
    Guides().OnTouchBegin(touch.touchID, touch.position, touch.deltaPosition);
}
void Tutor::OnTouchMove(TouchData touch) { Guides().OnTouchMove(touch.touchID, touch.position, touch.deltaPosition); }
void Tutor::OnTouchEnd(TouchData touch) { Guides().OnTouchEnd(touch.touchID, touch.position, touch.deltaPosition); }

// Like the rest of the UI, guides keep running while the game is paused.
void Tutor::Update(float) {
    if (!hasGuides) return;

    if (!Guides().bDoing()) Resume();
    Guides().Update(theClock.unscaledDeltaTime);
    if (Guides().bDoing()) Present();
    else UIKits::HideUI(PanelId::Guide); // only now, or the screen would light up between two guides
}

bool Tutor::IsBusy() const { return Guides().bDoing() || NextInterrupted() != interrupted.end(); }

// Between two steps the mask has no hole, and so takes every tap.
void Tutor::Present() {
    if (step != Guides().DoingSeqNode()) step = nullptr;
    if (!step) target = nullptr;
    else if (step->type != Say) UpdateTarget();

    CountMissingTime();
    if (missingSeconds >= Patience) return UIKits::HideUI(PanelId::Guide);
    if (auto* panel = UIKits::ShowUI<GuidePanel>()) panel->PointAt(target.Get(), step ? WordsOf(*step) : "");
}

// Looks for the step's widget again in each frame, since a turned screen moves a list's items. While the list is being
// refilled, the last one stays.
void Tutor::UpdateTarget() {
    UIRect* found = FindWidget(*step);
    if (found || !target || !target->Owner().IsActiveInHierarchy()) target = found;
}

// Behind the mask, nothing but the step's widget can be tapped.
void Tutor::CountMissingTime() {
    const float before = missingSeconds;
    const bool isMissing = step && !target && step->type != Say;
    missingSeconds = isMissing ? before + theClock.unscaledDeltaTime : 0;
    if (before >= Patience || missingSeconds < Patience) return;

    const int item = ListIndexOf(*step);
    Logger::Warning("guide " + std::to_string(step->guideGroupGUID()) + ", node " + std::to_string(step->Guid) +
        " waits for the widget " + std::to_string(WidgetOf(*step)) +
        (item < 0 ? "" : ", item " + std::to_string(item)) + ": it is not shown");
}

// ---- Interrupted guides

uint16_t Tutor::TopPanel() const {
    const auto top = std::find_if(panels.rbegin(), panels.rend(), UIKits::IsShowUI);
    return top == panels.rend() ? 0 : *top;
}

// A guide must not point below a panel that the urgent one has opened. If its own panel has closed, showing that panel
// starts it anyway.
std::vector<Tutor::Start>::const_iterator Tutor::NextInterrupted() const {
    return std::ranges::find_if(interrupted, [top = TopPanel()](const Start& guide) {
        return guide.panel == top || (guide.trigger->type != PanelShown && !UIKits::IsShowUI(guide.panel));
    });
}

void Tutor::Resume() {
    const auto next = NextInterrupted();
    if (next == interrupted.end()) return;

    const Start guide = *next;
    interrupted.erase(next);
    Guides().OnTrigger(guide.trigger.get(), nullptr, false, {guide.argument});
}

// ---- The guide system's callbacks

void Tutor::OnGuideStatus(int guid, bool bDoing) {
    // A guide that one of its own nodes has replaced reports its end again, when the new one is running already.
    if (Guides().bDoing() && Guides().DoingTriggerNode()->guideGroupGUID() != guid) return;

    if (bDoing) {
        Guide::TriggerNode& trigger = *Guides().DoingTriggerNode();
        current = {{trigger.guideGroup->shared_from_this(), &trigger}, PortValue(trigger, 0, 0), TopPanel()};
        std::erase_if(interrupted, [&](const Start& guide) { return guide.trigger.get() == &trigger; });
    } else if (Guides().IsValid()) {
        const uint16_t tag = Guides().DoingTriggerNode()->GetTag();
        if (completed != Guides().DoingSeqNode()) {
            if (isFiring) interrupted.insert(interrupted.begin(), current);
        } else if (tag != Guide::NoTag) {
            Guides().UpdateFlag(tag);
            theSettings.Set(DoneKey(tag), 1);
        }
    }

    step = nullptr;
    completed = nullptr;
    target = nullptr;
    statusChanged.Raise(guid, bDoing);
}

void Tutor::OnGuideNode(Guide::BaseNode& pNode) {
    if (const auto* execution = dynamic_cast<Guide::ExcudeNode*>(&pNode); execution && execution->type == ShowPanel)
        UIKits::ShowUI(PortValue(pNode, 0, 0));

    if (const auto* begun = dynamic_cast<Guide::StepNode*>(&pNode)) {
        step = begun;
        target = nullptr;
        stepTouch.reset();
        stepStarted.Raise(std::string(WordsOf(pNode)));
    }
}

bool Tutor::OnGuideSign(Guide::BaseNode& pNode, const Guide::CallbackParam& param) {
    if (&pNode != step) return false;

    const auto wanted = step->type == Drag ? EUIWidgetTriggerType::EndDrag : EUIWidgetTriggerType::Click;
    const bool isOnWidget =
        param.widgetGuid == WidgetOf(pNode) && (ListIndexOf(pNode) < 0 || param.listIndex == ListIndexOf(pNode));
    const bool isTapEnd = param.touchType == Guide::ETouchType::End && stepTouch == param.touchId;
    const bool isComplete = step->type == Say ? isTapEnd : isOnWidget && param.triggerType == wanted;

    if (isComplete) Complete(pNode);
    return isComplete;
}

void Tutor::Complete(const Guide::BaseNode& node) {
    completed = &node;
    step = nullptr;
}

bool Tutor::OnGuideSuccssedListener(Guide::BaseNode& pNode) {
    return WidgetOf(pNode) == 0 || Guide::GuideGuidUtl::FindGuide(WidgetOf(pNode));
}

UserData Tutor::OnBuildEvent(const std::string& strEvent) {
    constexpr std::string_view Sound = "sound ";
    return strEvent.starts_with(Sound) ? UserData(GuideSound{strEvent.substr(Sound.size())}) : UserData();
}

bool Tutor::OnTriggerGuideEvent(const UserData& pEvent, const UserData&) {
    const auto* sound = pEvent.Get<GuideSound>();
    if (sound) SoundEvents::PlayOneShot(sound->path);
    return sound;
}

}
