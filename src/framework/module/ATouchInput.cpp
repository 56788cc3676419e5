/*
 * Compares each sample with the stored records and reports the difference as a begin, a move or an
 * end. ReadMouse and ReadTouches both feed CheckTocuh, which takes a record from None to Down on a
 * press and clears it on release. Listeners of the event are told first, the framework second.
 */
#include "framework/module/ATouchInput.h"

#include "engine/input/Input.h"
#include "framework/module/AFrameworkBase.h"

#include <algorithm>

namespace morvane {

REGISTER(ATouchInput)

void TouchData::Clear() {
    touchID = -1;
    status = EState::None;
    position = lastPosition = {};
}

void ATouchInput::Init() {
    m_vTouchs = {};
    Clear();
}

void ATouchInput::Awake() {
    // Init resets the grab count, so it must come before OnAwake, where a subclass may already
    // take a grab.
    Init();
    OnAwake();
}

void ATouchInput::Update(float) {
    if (m_nForbidTouchCnt.IsLocked()) return;
    if (theInput.Touches().empty()) ReadMouse();
    else ReadTouches();
}

void ATouchInput::ReadMouse() {
    Vector2 position = theInput.MousePosition(), delta{theInput.Axis("Mouse X"), theInput.Axis("Mouse Y")};
    // Passes over all five records, so one still Down from a finger that is gone ends here once
    // the button of that number is not held.
    for (int button = 0; button < static_cast<int>(m_vTouchs.size()); ++button)
        CheckTocuh(m_vTouchs[button], theInput.IsMouseButtonHeld(button), button, position, delta, delta != Vector2());

    float wheel = theInput.Axis("Mouse ScrollWheel");
    if (wheel == 0) return;

    OnMouseWheel.Raise(wheel, position);
    if (m_pFramework) m_pFramework->OnTouchWheel(wheel, position);
}

// A finger keeps its record until it lifts, whatever other fingers do.
void ATouchInput::ReadTouches() {
    auto& touches = theInput.Touches();
    auto recordOf = [this](int finger) {
        return std::ranges::find_if(
            m_vTouchs, [&](auto& data) { return data.status != EState::None && data.touchID == finger; });
    };

    for (const Touch& touch : touches) {
        bool isHeld = touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled;
        bool hasMoved = touch.phase == TouchPhase::Moved;
        auto data = recordOf(touch.fingerId);
        if (data == m_vTouchs.end()) { // a new finger, or one that came down while input was grabbed
            // A finger without a record gets one only while it is held and not moving; a moving
            // one is passed over until it rests.
            if (!isHeld || hasMoved) continue;
            data = std::ranges::find(m_vTouchs, EState::None, &TouchData::status);
            // With five fingers down, a sixth is ignored until a record is free.
            if (data == m_vTouchs.end()) continue;
        }
        CheckTocuh(*data, isHeld, touch.fingerId, touch.position, touch.deltaPosition, hasMoved);
    }

    for (TouchData& data : m_vTouchs) // end the fingers that lifted while input was grabbed
        if (std::ranges::find(touches, data.touchID, &Touch::fingerId) == touches.end())
            CheckTocuh(data, false, data.touchID, {}, {}, false);
}

void ATouchInput::CheckTocuh(
    TouchData& data, bool bPress, int touchID, Vector2 mousePos, Vector2 deltaPos, bool bMoved) {
    auto notify = [&](Event<const TouchData&>& event, void (AFrameworkBase::*method)(const TouchData&)) {
        TouchData copy = data; // listeners may change the record
        event.Raise(copy);
        if (m_pFramework) ((*m_pFramework).*method)(copy);
    };

    if (bPress) {
        data.touchID = touchID;
        data.deltaPosition = deltaPos;
        // On a move from (10, 5) to (12, 5), lastPosition becomes (10, 5). On a first press it
        // gets the cleared value, not the point of the press.
        data.lastPosition = std::exchange(data.position, mousePos);
        if (data.status == EState::None) {
            data.status = EState::Down;
            notify(OnMouseDown, &AFrameworkBase::OnTouchBegin);
        } else if (bMoved) notify(OnMouseMove, &AFrameworkBase::OnTouchMove);
    } else if (data.status != EState::None) {
        // Sent before Clear, so listeners get the finger's last known position. The position
        // passed in is not used on release.
        notify(OnMouseUp, &AFrameworkBase::OnTouchEnd);
        data.Clear();
    }
}

}
