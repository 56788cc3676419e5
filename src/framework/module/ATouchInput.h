#pragma once

#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "framework/module/AModule.h"
#include "framework/module/CountLock.h"

#include <array>

namespace morvane {

// One finger or mouse button.
struct TouchData {
    enum class EState { None, Down, Up };

    int touchID = -1; // the finger's or the button's number
    EState status = EState::None;
    Vector2 position;      // in pixels
    Vector2 lastPosition;  // at the sample before
    Vector2 deltaPosition; // the engine's movement since the last frame

    void Clear();
};

// Turns the engine's touches, or the mouse when nobody touches the screen, into notifications: to its own callbacks and
// to the touch listeners of its framework. The game's touch module derives from it and calls Update once a frame.
class ATouchInput : public AModule {
    TYPE(ATouchInput, AModule)
public:
    using TouchData = morvane::TouchData;
    using EState = TouchData::EState;

    Event<const TouchData&> OnMouseDown, OnMouseUp, OnMouseMove;
    Event<float, Vector2> OnMouseWheel; // how far, and where the mouse is

    void Awake() override;
    void Clear() { m_nForbidTouchCnt = {}; }

    // While somebody has grabbed the input, nothing is read.
    void GrabTouchCnt() { m_nForbidTouchCnt.Lock(true); }
    void ReleaseTouchCnt() { m_nForbidTouchCnt.Lock(false); }

    void Update(float fFrameTime);

protected:
    virtual void OnAwake() = 0;

    // One look at a finger or button.
    void CheckTocuh(TouchData& data, bool bPress, int touchID, Vector2 mousePos, Vector2 deltaPos, bool bMoved);

    std::array<TouchData, 5> m_vTouchs; // of the mouse, the first three
    bool m_bUITrigger = false;          // the interface holds the touch: set by the game's module
    CountLock m_nForbidTouchCnt;

private:
    void ReadMouse();
    void ReadTouches();
};

}
