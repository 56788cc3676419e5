#include "engine/input/Input.h"

#include <utility>

namespace engine {

Input theInput;

void Input::SetMouseButton(int button, bool isHeld) {
    mouse.Set(button, isHeld);
    mouseOrFinger.Set(button, isHeld);
}

void Input::PressTouch(int finger, const Vector2& position) {
    if (!Find(finger)) fingers.push_back({{finger, TouchPhase::Began, position, {}}, position});
}

void Input::MoveTouch(int finger, const Vector2& position) {
    if (Finger* found = Find(finger)) found->position = position;
}

void Input::ReleaseTouch(int finger, bool isCanceled) {
    if (Finger* found = Find(finger)) {
        found->isReleased = true;
        found->isCanceled = isCanceled;
    }
}

Input::Finger* Input::Find(int finger) {
    for (Finger& one : fingers)
        if (one.touch.fingerId == finger && !one.isReleased) return &one;
    return nullptr;
}

// Every touch begins in one frame and ends in a later one, however short it was. A new touch of the same finger waits
// until the previous one has ended.
void Input::UpdateTouches() {
    std::erase_if(fingers, [](const Finger& finger) { return finger.touch.phase >= TouchPhase::Ended; });

    touches.clear();
    for (Finger& finger : fingers) {
        Touch& touch = finger.touch;
        if (finger.isSeen) {
            touch.deltaPosition = finger.position - touch.position;
            touch.position = finger.position;
            touch.phase = finger.isCanceled        ? TouchPhase::Canceled
                : finger.isReleased                ? TouchPhase::Ended
                : touch.deltaPosition == Vector2() ? TouchPhase::Stationary
                                                   : TouchPhase::Moved;
        } else {
            auto isSame = [&](const Touch& other) { return other.fingerId == touch.fingerId; };
            if (std::any_of(touches.begin(), touches.end(), isSame)) continue;
            finger.isSeen = true;
        }
        touches.push_back(touch);

        if (touches.size() == 1 && touch.phase == TouchPhase::Began) mouseFinger = touch.fingerId;
        if (touch.fingerId != mouseFinger) continue;
        const bool isHeld = touch.phase < TouchPhase::Ended;
        mouseOrFinger.nextPosition = touch.position;
        mouseOrFinger.Set(0, isHeld);
        if (!isHeld) mouseFinger = -1;
    }
}

void Input::BeginFrame() {
    UpdateTouches();

    mouse.BeginFrame();
    mouseOrFinger.BeginFrame();
    wheel = std::exchange(nextWheel, 0.0f);
    keys.BeginFrame();
    text.swap(nextText);
    nextText.clear();
}

// Key bindings for menu navigation. An entry without `less` keys is a button, not an axis.
struct NamedButton {
    std::string_view name;
    KeyCode more[2], less[2];
};
static constexpr NamedButton NamedButtons[] = {
    {"Horizontal", {KeyCode::Right, KeyCode('d')}, {KeyCode::Left, KeyCode('a')}},
    {"Vertical", {KeyCode::Up, KeyCode('w')}, {KeyCode::Down, KeyCode('s')}},
    {"Submit", {KeyCode::Return, KeyCode::Space}, {}},
    {"Cancel", {KeyCode::Escape, KeyCode::Back}, {}},
};

float Input::Axis(std::string_view name) const {
    if (name == "Mouse X") return mouseOrFinger.delta.x;
    if (name == "Mouse Y") return mouseOrFinger.delta.y;
    if (name == "Mouse ScrollWheel") return wheel;
    for (const NamedButton& button : NamedButtons)
        if (button.name == name)
            return static_cast<float>((IsKeyHeld(button.more[0]) || IsKeyHeld(button.more[1])) -
                (IsKeyHeld(button.less[0]) || IsKeyHeld(button.less[1])));
    return 0;
}

bool Input::IsButtonDown(std::string_view name) const {
    for (const NamedButton& button : NamedButtons)
        if (button.name == name)
            return IsKeyDown(button.more[0]) || IsKeyDown(button.more[1]) || IsKeyDown(button.less[0]) ||
                IsKeyDown(button.less[1]);
    return false;
}

}
