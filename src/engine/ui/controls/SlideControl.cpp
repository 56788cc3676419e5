/*
 * Converts between a place from 0 to 1 and the handle's anchors on its track. For input, Find
 * gives the pointer's fraction of the track and PlaceOfHandleAt turns a handle centre into a
 * place, which goes to MoveTo or OnTrackPressed. ShowPlace goes the other way.
 */
#include "engine/ui/controls/SlideControl.h"

namespace engine {

REGISTER(SlideControl)

void SlideControl::SetDirection(SlideDirection newDirection) {
    direction = newDirection;
    ShowPlace();
}

void SlideControl::SetHandle(UIRect* rect) {
    handle = rect;
    ShowPlace();
}

void SlideControl::Stretch(UIRect& rect, float from, float to) const {
    // Mirrors the span and keeps its lower end first: 0.2 to 0.5 becomes 0.5 to 0.8.
    if (IsReversed()) {
        std::swap(from, to);
        from = 1 - from;
        to = 1 - to;
    }

    Vector2 min{0, 0}, max{1, 1};
    Along(min, GetAxis()) = from;
    Along(max, GetAxis()) = to;
    if (rect.AnchorMin() != min || rect.AnchorMax() != max) rect.SetAnchors(min, max);
}

void SlideControl::ShowPlace() {
    // The handle travels only along the rest of the track: length 0.2 at place 0.5 spans 0.4 to
    // 0.6.
    const float length = HandleLength(), from = Place() * (1 - length);
    if (handle) Stretch(*handle, from, from + length);
}

std::optional<float> SlideControl::Find(const PointerData& pointer) const {
    const auto* track = handle ? As<UIRect>(handle->Parent()) : nullptr;
    if (!track) return {};

    const float length = Along(track->Size(), GetAxis());
    const auto point = track->ScreenToLocal(pointer.position, pointer.pressHit.camera.Get());
    if (!point || length <= 0) return {};
    const float place = (Along(*point, GetAxis()) - Along(track->LocalRect().Min(), GetAxis())) / length;
    return IsReversed() ? 1 - place : place;
}

float SlideControl::PlaceOfHandleAt(float middle) const {
    const float length = HandleLength();
    // A handle as long as the track cannot move, and the division would be by zero.
    return length < 1 ? Clamp01((middle - length / 2) / (1 - length)) : 0;
}

void SlideControl::OnPointerDown(PointerData& pointer) {
    Base::OnPointerDown(pointer);
    const auto along = Find(pointer);
    if (!IsFor(pointer) || !along) return;

    // Stays 0 after a press on the track, so a drag then centres the handle on the pointer.
    // Pressing the handle at 0.55 with its centre at 0.5 stores 0.05, which keeps it from jumping.
    grip = 0;
    if (handle->ContainsScreenPoint(pointer.position, pointer.pressHit.camera.Get()))
        grip = *along - Lerp(HandleLength() / 2, 1 - HandleLength() / 2, Place());
    else OnTrackPressed(PlaceOfHandleAt(*along));
}

void SlideControl::OnDrag(PointerData& pointer) {
    const auto along = Find(pointer);
    if (IsFor(pointer) && along) MoveTo(PlaceOfHandleAt(*along - grip));
}

void SlideControl::OnEnable() {
    Base::OnEnable();
    ShowPlace();
}

}
