#pragma once

#include "core/FFloat.h"
#include "core/UserData.h"
#include "engine/math/Vector.h"

namespace engine {
enum class KeyCode;
}

namespace morvane {

struct TouchData;

// An object joins the frame by implementing any of these and registering once with its framework
// (AFrameworkBase::RegisterFunction). `fFrame` is the logic step in seconds: zero while the framework is paused or
// logic-locked.

struct IUpdate {
    virtual void Update(float fFrame) = 0;
};
struct IFUpdate {
    virtual void Update(FFloat fFrame) = 0;
};
struct IFixedUpdate {
    virtual void FixedUpdate(float fFrame) = 0;
};
struct IFFixedUpdate {
    virtual void FixedUpdate(FFloat fFrame) = 0;
};
struct ILateUpdate {
    virtual void LateUpdate(float fFrame) = 0;
};
struct IFLateUpdate {
    virtual void LateUpdate(FFloat fFrame) = 0;
};

struct ITouchInput {
    virtual void OnTouchBegin(TouchData touch) = 0;
    virtual void OnTouchMove(TouchData touch) = 0;
    virtual void OnTouchWheel(float wheel, Vector2 mouse) = 0;
    virtual void OnTouchEnd(TouchData touch) = 0;
};
struct IKeyInput {
    virtual void OnKeyDown(KeyCode button) = 0;
    virtual void OnKeyUp(KeyCode button) = 0;
};

struct IPause {
    virtual void OnPause(bool bPause) = 0;
};
struct IAppStatus {
    virtual void OnApplicationPause(bool bPause) = 0;
    virtual void OnApplicationFocus(bool focus) = 0;
    virtual void OnApplicationQuit() = 0;
};

struct IStart {
    virtual void Start() = 0; // once, when the module is registered
};
struct IStartUp {
    virtual void StartUp() = 0; // when the module's framework starts up
};

// Work for a background thread. A pass must be short, since the frame waits for it. Remove a job before destroying it.
struct IJobUpdate {
    virtual int GetJob() = 0; // returns the job's slot; the jobs of one slot run in sequence
    virtual bool JobUpdate(float fFrame, const UserData& userData) = 0; // may run on another thread; false ends the job
};

// The base framework does not call these two interfaces; the game's own framework does.
struct IDrawGizmos {
    virtual void DrawGizmos() = 0;
};
struct IIMGUI {
    virtual void OnGUI() = 0;
};

}
