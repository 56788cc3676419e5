#pragma once

#include "core/UserData.h"

namespace morvane {

// Hears the begin and the end of a UI animation. Both calls may create and remove animations.
struct UIAnimatorCallback {
    virtual void OnUIAnimatorPlayableBegin(const UserData& userData) = 0;
    virtual void OnUIAnimatorPlayableEnd(const UserData& userData) = 0;

protected:
    ~UIAnimatorCallback() = default;
};

}
