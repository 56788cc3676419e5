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
    Vector2 lastPosition;  // at the previous sample
    Vector2 deltaPosition; // the movement since the last frame, as reported by the engine

    void Clear();
};

// Turns the engine's touches (or the mouse, when there are none) into events and into calls to the framework's touch
// listeners. The game's touch module derives from this class and calls Update once a frame.
class ATouchInput : public AModule {
    TYPE(ATouchInput, AModule)
public:
    using TouchData = morvane::TouchData;
    using EState = TouchData::EState;

    Event<const TouchData&> OnMouseDown, OnMouseUp, OnMouseMove;
    Event<float, Vector2> OnMouseWheel; // wheel movement, mouse position

    void Awake() override;
    void Init(); // forgets all touches and grabs
    using AModule::Init;
    void Clear() { m_nForbidTouchCnt = {}; }

    // No input is read while at least one grab is held.
    void GrabTouchCnt() { m_nForbidTouchCnt.Lock(true); }
    void ReleaseTouchCnt() { m_nForbidTouchCnt.Lock(false); }

    void Update(float fFrameTime);
    // Processes one sample of a finger or button.
    void CheckTocuh(TouchData& data, bool bPress, int touchID, Vector2 mousePos, Vector2 deltaPos, bool bMoved);

protected:
    virtual void OnAwake() = 0;

    std::array<TouchData, 5> m_vTouchs; // the mouse buttons use the first three
    bool m_bUITrigger = false;          // set by the game's module while the UI owns the touch
    CountLock m_nForbidTouchCnt;

private:
    void ReadMouse();
    void ReadTouches();
};

}
