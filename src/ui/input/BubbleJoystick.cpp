/*
 * Turns a finger or the mouse into joystick events and draws the bubble between the press and the
 * pointer. Update finds the pointer and calls Press, Follow and Release, which share the press
 * point, the current point and the pressed flag. Follow and Release tell the listeners and mark
 * the mesh dirty; OnPopulateMesh then rebuilds the bubble from the same two points. The points
 * stay in screen pixels, and the mesh converts their distance to canvas units.
 */
#include "ui/input/BubbleJoystick.h"

#include "engine/input/Input.h"
#include "engine/render/Sprite.h"
#include "framework/instance/PooledPart.h"
#include "ui/input/TouchInput.h"
#include "ui/UIKits.h"

#include <cmath>

namespace morvane {

REGISTER(BubbleJoystick)

static void PlaceAtScreenPoint(Transform& transform, const Vector3& screen) {
    // If the point cannot be converted, the transform stays where it is.
    if (Vector3 position; UIKits::ScreenPosToUIPos(screen, false, position)) transform.SetPosition(position);
}

void BubbleJoystick::Awake() {
    UIImage::Awake();
    raycastTarget = false;
    ShowKnob(false);
}

void BubbleJoystick::OnDisable() {
    UIImage::OnDisable();
    // A disabled joystick gets no Update in which to notice that the finger has left.
    if (m_bPress) Release();
}

// The last user is told of the release first, or would go on walking.
void BubbleJoystick::OnPooled() {
    if (m_bPress) Release();
    DropOutside(*this, m_OnJoystick);
}

// A finger that comes down outside the UI steers until it leaves, whatever the other thumb does. So does the mouse.
void BubbleJoystick::Update() {
    for (const Touch& touch : theInput.Touches()) {
        // Relies on the order of TouchPhase: Ended and whatever follows it count as the finger
        // having left.
        const bool isOver = touch.phase >= TouchPhase::Ended;
        if (!m_bPress && touch.phase == TouchPhase::Began && !TouchInput::IsUITouching({&touch, 1}))
            Press(touch.position, touch.fingerId);
        // A touch that Press has just accepted passes this test, so the listeners hear of the
        // press in the same frame.
        if (!m_bPress || touch.fingerId != m_nTouch) continue;
        // Returning skips the mouse code below, which would move the point to the mouse and end
        // the press because no button is held.
        return isOver ? Release() : Follow(touch.position);
    }

    const Mouse& mouse = theInput.RealMouse();
    if (mouse.IsDown(0)) {
        if (!m_bPress && !TouchInput::IsUITouching()) Press(mouse.position, PointerData::NoTouch);
    } else if (mouse.IsUp(0)) return Release();

    if (m_bPress) Follow(mouse.position);
    if (m_bPress && !mouse.IsHeld(0)) Release(); // pressed and released within one frame
}

void BubbleJoystick::Press(const Vector2& position, int touch) {
    m_nTouch = touch;
    m_LastPress = {position.x, position.y, 0};
    PlaceAtScreenPoint(GetTransform(), m_LastPress);
    m_bPress = true;
    ShowKnob(true);
}

void BubbleJoystick::Follow(const Vector2& position) {
    m_CurPress = {position.x, position.y, 0};
    const Vector3 drag = m_CurPress - m_LastPress;
    // Puts the point back on the circle around the press: with a maximum of 400, a drag of (600,
    // 0) becomes (400, 0).
    if (SquaredLength(drag) >= dragMaxDistance * dragMaxDistance)
        m_CurPress = m_LastPress + Normalize(drag) * dragMaxDistance;

    if (rockerHandle) PlaceAtScreenPoint(*rockerHandle, m_CurPress);
    SetVerticesDirty();
    m_OnJoystick.Raise(true, m_CurPress, m_LastPress);
}

void BubbleJoystick::Release() {
    // Cleared before the listeners run, so one that disables the joystick does not cause a second
    // release through OnDisable.
    m_bPress = false;
    ShowKnob(false);
    SetVerticesDirty();
    m_OnJoystick.Raise(false, m_CurPress, m_LastPress);
}

void BubbleJoystick::ShowKnob(bool isShown) {
    if (rockerHandle) rockerHandle->SetLocalScale(isShown ? Vector3::One : Vector3::Zero);
}

namespace {

// A cut across the bubble.
struct BubbleSection {
    float along, halfWidth; // canvas units ahead of the press point, and to each side
    float t;                // 0 at the back edge, 1 at the front
};

// The back edge stays behind the press point. The further a section is pulled forward, the narrower it gets.
BubbleSection SectionOfBubble(int k, int count, float halfWidth, float distance) {
    constexpr int FewestToStretch = 3;
    constexpr float EighthTurn = Pi / 4, NarrowestAt = 256;

    const float t = static_cast<float>(k) / static_cast<float>(count);
    // Unstretched, the sections run evenly from -halfWidth to halfWidth. At a distance of exactly
    // halfWidth the stretch below would be 1 as well, so the shape changes without a jump.
    if (distance <= halfWidth || halfWidth <= 0 || count < FewestToStretch)
        return {halfWidth * (2 * t - 1), halfWidth, t};

    // Grows from 0 at the back edge to 1 at the last section but one, and slightly above 1 at the
    // front. The minimum count keeps the divisor above 0.
    const float bend = std::tan(static_cast<float>(k) / static_cast<float>(count - 1) * EighthTurn);
    // Where bend and t are 1, the section lies at the finger. With halfWidth 50 and distance 200,
    // stretch is 1 + 1.5 = 2.5, and along is 50 * (5 - 1) = 200.
    const float stretch = 1 + (distance / (2 * halfWidth) - 0.5f) * bend * bend;
    // The share of NarrowestAt by which the stretch has moved this section forward. At 256 units
    // or more the tangent is 1 and the section has half its width; at 128 it keeps about 79
    // percent.
    const float pulled = Clamp01(2 * halfWidth * t * (stretch - 1) / NarrowestAt);
    return {halfWidth * (2 * t * stretch - 1), halfWidth * (1 - 0.5f * std::tan(pulled * EighthTurn)), t};
}

}

void BubbleJoystick::OnPopulateMesh(MeshBuilder& mesh) {
    constexpr float ShortestDrag = 0.001f;
    constexpr int MostSections = 256;

    mesh.Clear();
    const Vector3 drag = m_CurPress - m_LastPress;
    const float length = Length(drag);
    // The mesh is already cleared, so a released or unmoved joystick shows no bubble. The negated
    // test also catches a length that is not a number.
    if (!m_bPress || !(length > 0)) return;

    // `side` is `ahead` turned a quarter clockwise: (0, 1) gives (1, 0), which is to the right.
    const Vector3 ahead = length > ShortestDrag ? drag / length : drag, side{ahead.y, -ahead.x, 0};
    const float distance = length / UIKits::GetCanvasScaler(), halfWidth = PixelAdjustedRect().Size().x / 2;

    auto addVertex = [&](const BubbleSection& section, float across) { // `across` runs from -1 (left) to 1
        const Vector3 position = ahead * section.along + side * (section.halfWidth * across);
        mesh.AddVertex({position, {}, {}, ShownColor(), {(across + 1) / 2, section.t, 0, 0}, {}});
    };

    const int count = std::min(subDivision, MostSections);
    // A count of 0 or less draws nothing, but this section still divides by the count, so it is
    // raised to 1.
    BubbleSection back = SectionOfBubble(0, std::max(count, 1), halfWidth, distance);
    for (int i = 0; i < count; ++i) {
        const BubbleSection front = SectionOfBubble(i + 1, count, halfWidth, distance);
        // Two quads, left and right of the centre line, which has the texture coordinate 0.5.
        for (const float left : {-1.0f, 0.0f}) {
            const int first = mesh.VertexCount();
            addVertex(back, left);
            addVertex(back, left + 1);
            addVertex(front, left);
            addVertex(front, left + 1);
            mesh.AddTriangle(first + 2, first, first + 3);
            mesh.AddTriangle(first, first + 1, first + 3);
        }
        // The next segment begins at the very section where this one ended, which leaves no gap.
        back = front;
    }
}

}
