/*
 * Plays the tracks of one group on a widget, each as a task. SetGroupData creates the tasks,
 * SetController binds them to their objects and starts them, and Start rewinds the clock and
 * reports the beginning. Update turns frame time into whole milliseconds for the tasks and ends
 * the animation once all of them have ended. Callbacks come last in Start, Stop and StopRecover,
 * since they may remove the animation and so clear this object.
 */
#include "ui/animation/UIAnimatorPlayable.h"

#include "core/BaseUtil.h"
#include "engine/render/Camera.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "render/camera/CameraKit.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/UIKits.h"

namespace morvane {

void UIAnimatorPlayable::Clear() {
    m_vTasks.clear();
    m_vElements.clear();
    m_vBindTracks.clear();
    m_vCallback.clear();
    // Assigning through the base class resets all plain values at once, and releases the group
    // only after the tasks that point into it are gone.
    static_cast<UIAnimatorState&>(*this) = {};
}

void UIAnimatorPlayable::SetGroupData(UIAnimatorGroup group) {
    Clear();
    m_pGroupData = std::move(group);
    if (!m_pGroupData) return;

    // A track without a duration gets no task, which includes a bind track with a single key. The
    // tasks keep pointers to the tracks, so the group must stay alive as long as they do.
    for (const auto& track : m_pGroupData->Parameters)
        if (track.GetTrackDuration() > 0) m_vElements.emplace_back().SetParameter(&track);
    for (const auto& track : m_pGroupData->BindTracks)
        if (track.GetTrackDuration() > 0) m_vBindTracks.emplace_back().SetParameter(&track);

    // The pointers are taken only when both lists are complete, because emplace_back may move the
    // elements.
    for (auto& task : m_vElements) m_vTasks.push_back(&task);
    for (auto& task : m_vBindTracks) m_vTasks.push_back(&task);
}

void UIAnimatorPlayable::AddCallback(UIAnimatorCallback* callback) {
    if (callback && std::ranges::count(m_vCallback, callback, &Ref<UIAnimatorCallback>::Get) == 0)
        m_vCallback.push_back(callback);
}

void UIAnimatorPlayable::RemoveCallback(const UIAnimatorCallback* callback) {
    std::erase_if(m_vCallback, [&](const auto& entry) { return entry.Get() == callback; });
}

// Stops when a callback removes the animation: the remaining ones would be notified of an effect that has been
// replaced.
void UIAnimatorPlayable::Notify(void (UIAnimatorCallback::*method)(const UserData&)) {
    // The user data and the list are copied, since a callback may clear this object. The Ref is
    // then null and is tested before the member list is read; the count skips a callback that an
    // earlier one has removed.
    const Ref<UIAnimatorPlayable> self = this;
    const UserData userData = m_pUserData;
    for (const auto& callback : std::vector(m_vCallback))
        if (self && callback && std::ranges::count(m_vCallback, callback) > 0)
            CallListener(callback, [&](UIAnimatorCallback& listener) { (listener.*method)(userData); });
}

void UIAnimatorPlayable::SetController(EngineObject* pController) {
    m_pParentWidget = pController;
    RefreshControlledWidget();
}

bool UIAnimatorPlayable::IsControlled(const EngineObject* widget) const {
    return GetController() == widget || std::ranges::count(m_vTasks, widget, &UIAnimatorTask::GetController) > 0;
}

Transform* UIAnimatorPlayable::FindController(const std::string& name, int tag) const {
    constexpr int SearchDepth = 3;
    auto* parent = As<Transform>(m_pParentWidget);
    if (!parent || (tag == 0 && name.empty())) return nullptr;

    // A tag wins over the name, but only if its object lies below this animation's widget. A tag
    // of 0 means none.
    Transform* byTag = tag != 0 ? DyncmicTransformCollects::FindTransformByGUID(tag) : nullptr;
    if (byTag && BaseUtil::IsSubTransform(byTag, parent)) return byTag;

    Transform* byName = DyncmicTransformCollects::FindTransformByName(name);
    if (name.empty() || (byName && BaseUtil::IsSubTransform(byName, parent))) return byName;
    // The name lookup gave nothing below the widget, so the widget itself is searched, with a
    // limited depth.
    return BaseUtil::FindTransform(parent, name, SearchDepth);
}

void UIAnimatorPlayable::Bind(UIAnimatorTask& task) {
    const UIBaseParameter& track = *task.GetParameter();
    switch (track.eControllerType) {
    case ELogicController::UICamera:
        // Without a UI camera the task keeps the object that it had.
        if (Camera* camera = UIKits::GetUICamera()) task.SetController(camera);
        break;
    case ELogicController::GameCamera:
        if (Transform* rig = CameraKit::GetTransform()) task.SetController(rig);
        else task.SetController(CameraKit::MainCamera());
        break;
    case ELogicController::Widget:
        task.SetController(
            track.bFirstParent ? GetController() : FindController(track.strControllerName, track.controllerTag));
        break;
    }
}

// All tasks back up before any of them writes, or a second track on a property would save the first one's start value.
void UIAnimatorPlayable::RefreshControlledWidget() {
    m_bFinished = false;
    // Binding makes the eased tasks back up their property; Start, further down, is what writes
    // the first value.
    for (UIAnimatorTask* task : m_vTasks) Bind(*task);
    JoinSteps(m_vElements);
    for (UIAnimatorTask* task : m_vTasks) task->Start();
}

void UIAnimatorPlayable::Start(bool bRefresh) {
    m_fCurrentDelta = m_fSpareMilliseconds = 0;
    m_bFinished = false;
    // Without a refresh the tasks start again on the objects they are already bound to.
    if (bRefresh) RefreshControlledWidget();
    else
        for (UIAnimatorTask* task : m_vTasks)
            if (task->IsValid()) task->Start();

    Notify(&UIAnimatorCallback::OnUIAnimatorPlayableBegin);
}

void UIAnimatorPlayable::Stop(bool bCallback) {
    for (UIAnimatorTask* task : m_vTasks) task->Stop();
    if (bCallback) Notify(&UIAnimatorCallback::OnUIAnimatorPlayableEnd);
}

// Backwards, since a bind track saves its object only in its first update, after the tracks before it have written.
void UIAnimatorPlayable::StopRecover(bool bCallback) {
    for (size_t i = m_vTasks.size(); i-- > 0;) m_vTasks[i]->StopRecover();
    if (bCallback) Notify(&UIAnimatorCallback::OnUIAnimatorPlayableEnd);
}

std::vector<AnimatedProperty> UIAnimatorPlayable::KeepElements() {
    std::vector<AnimatedProperty> effects;
    for (UIAnimator& element : m_vElements) effects.push_back(element.Keep());
    return effects;
}

void UIAnimatorPlayable::RecoverBelow(const SceneObject& root) {
    // Backwards for the same reason as in StopRecover. A task without an object is skipped.
    for (size_t i = m_vTasks.size(); i-- > 0;) {
        const Transform* changed = m_vTasks[i]->GetTransform();
        if (changed && changed->Owner().IsBelow(root)) m_vTasks[i]->Recover();
    }
}

void UIAnimatorPlayable::LetGo(const AInstanceAble& instance) {
    // The elements come first, because SetController(nullptr) makes them forget their backed-up
    // property.
    for (const UIAnimator& element : m_vElements) element.LetGo(instance);
    for (UIAnimatorTask* task : m_vTasks)
        if (IsPartOf(task->GetController(), instance)) task->SetController(nullptr);
    if (IsPartOf(GetController(), instance)) m_pParentWidget = nullptr;
}

float UIAnimatorPlayable::GetSpeed() const {
    if (m_fOverrideSpeed > 0 || !m_pGroupData) return m_fOverrideSpeed;
    return m_pGroupData->fSpeed > 0 ? m_pGroupData->fSpeed : 1; // an authored speed of 0 would never end
}

bool UIAnimatorPlayable::Update(float fFrameTime) {
    constexpr float MaxSpeed = 1e6f;
    // A long frame slows the animation down instead of skipping part of it: 0.2 s counts as 0.05
    // s. The comparison also turns NaN into 0.
    const float step = fFrameTime > 0 ? std::min(fFrameTime, UIAnimatorFactory::GetMaxFrameTimeStep()) : 0;
    // The cap keeps the conversion to int below in range: 50 ms at a speed of 1e6 is 5e7
    // milliseconds. A negative speed stands still.
    const float wanted = GetSpeed() * m_fOverrideSpeedScale, speed = wanted > 0 ? std::min(wanted, MaxSpeed) : 0;
    m_fCurrentDelta += step * speed;

    // The fraction is carried over, or short frames would lose time: two steps of 16.7 ms hand out
    // 16 and then 17, and leave 0.4.
    m_fSpareMilliseconds += step * 1000 * speed;
    const int milliseconds = static_cast<int>(m_fSpareMilliseconds);
    m_fSpareMilliseconds -= static_cast<float>(milliseconds);

    const auto runtime = static_cast<int>(VeskTweenUtil::Milliseconds(m_fCurrentDelta));
    // Each task advances its own clock by the second value and ignores the first. With false, a
    // finished task is only marked as ending, so a track that recovers holds its last value until
    // the whole animation stops.
    for (UIAnimatorTask* task : m_vTasks) task->Update(runtime, milliseconds, false);
    if (!IsEnd()) return false;

    // Set before the callbacks run, so that Find skips this animation and a removal does not
    // report the end again. A callback that calls Start resets it, and the factory then keeps the
    // animation.
    m_bFinished = true;
    Stop(true);
    return true;
}

// This is true for an empty list, so an animation without tasks ends in its first update.
bool UIAnimatorPlayable::IsEnd() const { return std::ranges::all_of(m_vTasks, &UIAnimatorTask::IsEnd); }

void UIAnimatorPlayable::SetCurrentDelta(float seconds) {
    m_fCurrentDelta = seconds;
    for (UIAnimatorTask* task : m_vTasks) task->SetCurrentDelta(seconds);
}

void UIAnimatorPlayable::SetReverse(bool bReverse) {
    for (UIAnimatorTask* task : m_vTasks) task->SetReverse(bReverse);
}

}
