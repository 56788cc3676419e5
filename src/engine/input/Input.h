#pragma once

#include "engine/input/KeyCode.h"
#include "engine/math/Vector.h"

#include <bitset>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class TouchPhase : int { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position, deltaPosition; // in pixels from the lower left corner; the delta is since the last frame
};

// The state of a set of keys or buttons. One can be both pressed and released within a frame.
template<int Count> class Switches {
public:
    void Set(int i, bool isHeld) {
        if (i < 0 || i >= Count || next.held[i] == isHeld) return;
        next.held[i] = isHeld;
        (isHeld ? next.down : next.up)[i] = true;
    }
    void BeginFrame() {
        now = next;
        next.down.reset();
        next.up.reset();
    }
    bool IsHeld(int i) const { return i >= 0 && i < Count && now.held[i]; }
    bool IsDown(int i) const { return i >= 0 && i < Count && now.down[i]; }
    bool IsUp(int i) const { return i >= 0 && i < Count && now.up[i]; }

private:
    struct {
        std::bitset<Count> held, down, up;
    } now, next;
};

// A mouse in the current frame: its position in pixels from the lower left corner, its way since the last frame, and
// its buttons left, right and middle.
struct Mouse : Switches<3> {
    Vector2 position, delta, nextPosition;

    void BeginFrame() {
        Switches::BeginFrame();
        delta = nextPosition - position;
        position = nextPosition;
    }
};

// Touches, mouse and keys. A window or a test feeds in events at any time between frames. The queries return the state
// of the current frame, which does not change while the frame runs.
class Input {
public:
    void PressTouch(int finger, const Vector2& position);
    void MoveTouch(int finger, const Vector2& position);
    void ReleaseTouch(int finger, bool isCanceled = false);
    void MoveMouse(const Vector2& position) { mouse.nextPosition = mouseOrFinger.nextPosition = position; }
    void SetMouseButton(int button, bool isHeld);
    void TurnWheel(float steps) { nextWheel += steps; }
    void SetKey(KeyCode key, bool isHeld) { keys.Set(static_cast<int>(key), isHeld); }
    void TypeText(std::string_view text) { nextText += text; }

    // Applies the events received since the last call.
    void BeginFrame();

    const std::vector<Touch>& Touches() const { return touches; } // in the order they began
    const Mouse& RealMouse() const { return mouse; }

    // The mouse for code that does not read touches: the first finger moves it too, and holds button 0.
    const Vector2& MousePosition() const { return mouseOrFinger.position; }
    bool IsMouseButtonHeld(int button) const { return mouseOrFinger.IsHeld(button); }
    bool IsMouseButtonDown(int button) const { return mouseOrFinger.IsDown(button); } // pressed since the last frame
    bool IsMouseButtonUp(int button) const { return mouseOrFinger.IsUp(button); }     // released since the last frame

    bool IsKeyHeld(KeyCode key) const { return keys.IsHeld(static_cast<int>(key)); }
    bool IsKeyDown(KeyCode key) const { return keys.IsDown(static_cast<int>(key)); }
    bool IsKeyUp(KeyCode key) const { return keys.IsUp(static_cast<int>(key)); }
    const std::string& TypedText() const { return text; }

    // "Mouse X" and "Mouse Y" return pixels moved since the last frame, "Mouse ScrollWheel" wheel steps. "Horizontal"
    // and "Vertical" return -1, 0 or 1 from the arrow keys or WASD. Any other name returns 0.
    float Axis(std::string_view name) const;
    // Returns true if a key bound to "Horizontal", "Vertical", "Submit" or "Cancel" was pressed since the last frame.
    bool IsButtonDown(std::string_view name) const;

private:
    struct Finger {
        Touch touch; // the state in the current frame
        Vector2 position;
        bool isSeen = false, isReleased = false, isCanceled = false;
    };
    Finger* Find(int finger);
    void UpdateTouches();

    std::vector<Finger> fingers; // in the order they were pressed
    std::vector<Touch> touches;
    int mouseFinger = -1;
    Mouse mouse, mouseOrFinger;
    float wheel = 0, nextWheel = 0;
    Switches<static_cast<int>(KeyCode::Count)> keys;
    std::string text, nextText;
};
extern Input theInput;

}
