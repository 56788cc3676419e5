/*
 * Moves a group of transforms with one finger and lets them glide after the release.
 * SetInputTouchEnable registers for touches and records where the transforms start. OnTouchMove
 * pans at once and leaves a velocity behind, which LateUpdate reduces and pans by in later frames;
 * SetPosition feeds the same glide with a distance. Both ways go through Pan, so AllowedOffset
 * holds them to the same borders.
 */
#include "ui/input/DragFitImage.h"

#include "core/Logger.h"
#include "engine/base/Assign.h"
#include "engine/math/Damping.h"
#include "engine/scene/Clock.h"
#include "engine/ui/events/EventSystem.h"
#include "framework/instance/PooledPart.h"
#include "framework/module/ModuleManager.h"
#include "ui/guide/GuideSystem.h"
#include "ui/UIKits.h"

#include <cmath>

namespace morvane {

REGISTER(DragFitImage)

static bool IsGuideRunning() { return Guide::GuideSystem::getInstance().bDoing(); }
// Counts the transform's own scale but not that of its parents: 1000 x 500 at a scale of 2 gives
// 2000 x 1000.
static Vector2 ScaledBy(const Vector2& size, const Transform& transform) {
    return {size.x * transform.LocalScale().x, size.y * transform.LocalScale().y};
}

void DragFitImage::Awake() {
    if (!FitImg) FitImg = Owner().Get<UIImage>();
    // Recorded here so that the first LateUpdate does not take the screen for a resized one.
    m_Screen = theScreen.Size();
}

void DragFitImage::OnEnable() {
    if (FitImg) SetInputTouchEnable(true);
}

void DragFitImage::SetInputTouchEnable(bool enable) {
    m_Velocity = {};
    // Taking the list out empties it. A second disable therefore moves nothing, and a repeated
    // enable records the current positions without duplicates.
    const auto recorded = std::exchange(m_CacheTransformsStartPos, {});
    if (!enable) {
        RemoveTouchInput();
        for (const auto& [transform, position] : recorded)
            if (transform) transform->SetLocalPosition(position);
        return;
    }

    if (AFrameworkBase* framework = ModuleManager::mainFramework()) framework->AddTouchInput(InstanceId(), this);
    for (const Ref<Transform>& transform : DragTrasnforms)
        if (transform) m_CacheTransformsStartPos.emplace_back(transform, transform->LocalPosition());
}

void DragFitImage::OnPooled() {
    SetInputTouchEnable(false);
    DropOutside(*this, OnTouchEndCallback, OnInertiaEnd);
}

void DragFitImage::RemoveTouchInput() {
    if (AFrameworkBase* framework = ModuleManager::mainFramework()) framework->RemoveTouchInput(InstanceId());
    ForgetTouch(); // the end of the drag would not arrive
}

// ---- Touches

bool DragFitImage::CheckOverlap(const Vector2&) const {
    // Goes by the object that the event system has selected; the position of the touch plays no
    // part.
    const EventSystem* events = EventSystem::Current();
    if (!events) return false;
    if (DragContains.empty()) return events->Selected() == &Owner() || events->firstSelected.Get() == &Owner();

    const SceneObject* touched = events->Selected();
    // Falls back from the selected object to the first selected one, and then to the object that
    // was last pressed.
    if (!touched) touched = events->firstSelected ? events->firstSelected.Get() : m_pPressed.Get();
    return touched &&
        std::ranges::any_of(DragContains, [&](const auto& area) { return area && touched->IsBelow(area->Owner()); });
}

void DragFitImage::OnTouchBegin(TouchData touch) {
    if (IsGuideRunning() || (m_nTouchID != NoTouch && m_nTouchID != touch.touchID)) return;

    // The finger is tracked even if it begins outside the areas. Its moves then do nothing, but
    // its end still raises OnTouchEndCallback.
    m_nTouchID = touch.touchID;
    m_LastTouch = touch.position;
    m_MoveTime = theClock.unscaledTime;
    m_Dragging = CheckOverlap(touch.position);
}

void DragFitImage::OnTouchMove(TouchData touch) {
    if (touch.touchID != m_nTouchID || !m_Dragging || !FitImg || IsGuideRunning()) return;

    const Vector2 size = ScaledBy(FitImg->GetRect().Size(), FitImg->GetRect()), canvas = UIKits::GetCanvasSize();
    Vector2 delta = (touch.position - m_LastTouch) / UIKits::GetCanvasScaler();
    // An axis on which the image does not exceed the canvas stays still: 2400 x 1080 on a canvas
    // of 1920 x 1080 pans sideways only.
    for (const Axis axis : BothAxes)
        if (Along(size, axis) <= Along(canvas, axis)) Along(delta, axis) = 0;
    Pan(delta);
    // A drag ends the halving that SetPosition has switched on, so the glide after it is damped.
    bEnableDragInertiaLimit = true;
    if (theClock.unscaledDeltaTime > 0) m_Velocity = delta / theClock.unscaledDeltaTime;
    m_LastTouch = touch.position;
    m_MoveTime = theClock.unscaledTime;
}

void DragFitImage::OnTouchEnd(TouchData touch) {
    // Read before ForgetTouch, which clears the id. With no finger tracked, an end still clears
    // the pressed object; while another finger is tracked, it changes nothing.
    const bool isTracked = touch.touchID == m_nTouchID;
    if (isTracked || m_nTouchID == NoTouch) ForgetTouch();
    if (isTracked && !IsGuideRunning()) OnTouchEndCallback.Raise();
}

void DragFitImage::ForgetTouch() {
    m_nTouchID = NoTouch;
    m_Dragging = false;
    m_pPressed = nullptr;
}

// ---- Motion

void DragFitImage::SetPosition(const Vector2& anchoredPosition, const Callback<>& onInertiaEndAction) {
    if (onInertiaEndAction) OnInertiaEnd.Add(onInertiaEndAction);
    bEnableDragInertiaLimit = false;
    // LateUpdate halves this before each step, so the steps add up to nearly the whole distance:
    // 100 gives 50, 25, 12.5, 6.25, 3.125 and 1.5625, and rests at about 98.4.
    m_Velocity = FitImg ? anchoredPosition - FitImg->GetRect().AnchoredPosition() : Vector2();
}

void DragFitImage::LateUpdate() {
    if (Assign(m_Screen, theScreen.Size())) { // back inside the new borders, one axis at a time
        Pan({});
        Pan({});
    }
    if (m_Dragging) {
        // An image that is held still does not glide on afterwards, unless it is on its way to a position.
        constexpr double RestTime = 0.1;
        const bool isResting = theClock.unscaledTime - m_MoveTime > RestTime;
        if (isResting && bEnableDragInertiaLimit) m_Velocity = m_refVelocity = {};
        return;
    }
    // The velocity is kept meanwhile, so the glide goes on once the guide ends or the clock runs
    // again.
    if (IsGuideRunning() || theClock.deltaTime <= 0) return;

    if (bEnableDragInertiaLimit) {
        if (Length(m_Velocity) > m_DragInertiaMaxValue) m_Velocity = Normalize(m_Velocity) * m_DragInertiaMaxValue;
        m_Velocity = Damp(m_Velocity, Vector2(), m_refVelocity, m_DragInertiaTime, theClock.deltaTime);
    } else m_Velocity = m_Velocity / 2;

    // Each axis rests on its own once its step falls below 1. The negated test also stops a step
    // that is not a number.
    for (const Axis axis : BothAxes)
        if (!(std::abs(Along(m_Velocity, axis)) >= 1)) Along(m_Velocity, axis) = 0;

    if (m_Velocity != Vector2()) Pan(m_Velocity);
    else if (!OnInertiaEnd.IsEmpty()) std::exchange(OnInertiaEnd, {}).Raise(); // a listener may begin another glide
}

void DragFitImage::Pan(const Vector2& delta) {
    const Vector2 allowed = AllowedOffset(delta);
    UpdateDragTransformPos({allowed.x, allowed.y, 0});
}

// A step that would cross a border stops on it, and loses its movement along the other axis.
Vector2 DragFitImage::AllowedOffset(const Vector2& delta) const {
    if (!FitImg) return {};

    const UIRect& image = FitImg->GetRect();
    // The limits below are equal in both directions, which fits only an image anchored at the
    // centre.
    auto isCentred = [](const Vector2& anchor) { return SquaredLength(anchor - Vector2{0.5f, 0.5f}) < 1e-10f; };
    if (!isCentred(image.AnchorMin()) || !isCentred(image.AnchorMax())) {
        Logger::Error("图片的锚点不是在中心点,不能进行计算边界操作");
        return {};
    }

    // What the image has beyond the canvas. Half of it is the way to each side: 2400 on a canvas
    // of 1920 leaves 480, so the limit is 240. At position 200, a step of 60 is cut to 40.
    const Vector2 spare = ScaledBy(image.Size() - m_imgBorderLimitOffset, image) - UIKits::GetCanvasSize();
    const Vector2 position{image.LocalPosition().x, image.LocalPosition().y};
    for (const float sign : {1.0f, -1.0f})
        for (const Axis axis : BothAxes) {
            // At least 0, so an image smaller than the canvas is held at position 0.
            const float limit = std::max(std::nearbyint(Along(spare, axis) / 2), 0.0f);
            if (sign * Along(position + delta, axis) > limit) {
                Vector2 allowed;
                Along(allowed, axis) = sign * limit - Along(position, axis);
                // Returns at the first border crossed. A position outside on both axes needs a
                // second Pan, as after a change of the screen's size.
                return allowed;
            }
        }
    return delta;
}

// A shared offset keeps the distances between the transforms. AllowedOffset measures FitImg alone,
// so the image has to be in the list for its movement to count.
void DragFitImage::UpdateDragTransformPos(const Vector3& offset) {
    for (const Ref<Transform>& transform : DragTrasnforms)
        if (transform) transform->SetLocalPosition(transform->LocalPosition() + offset);
}

}
