#pragma once

#include "core/UserData.h"

namespace engine {
class Animator;
class Director;
class Transform;
}

namespace morvane {

// A timeline track that carries game data: the transform that it is bound to, and a logic object.
struct IUserTrackAsset {
    virtual void Reset(Director* director) = 0; // reads the binding again, and attaches the track's clips
    virtual void SetUserPointer(IUserData* pPointer) = 0;
    virtual IUserData* GetUserPointer() const = 0;
    virtual Director* GetDirector() const = 0;
    virtual void SetBinder(Transform* pBinder) = 0; // null is ignored
    virtual Transform* GetBinder() const = 0;
    virtual Animator* GetAnimator() const = 0; // of the binder
};

}
