#pragma once

#include "core/UserData.h"

namespace morvane {

// Is notified when a UI animation begins and ends. Both calls may create and remove animations.
struct UIAnimatorCallback {
    virtual void OnUIAnimatorPlayableBegin(const UserData& userData) = 0;
    virtual void OnUIAnimatorPlayableEnd(const UserData& userData) = 0;

protected:
    ~UIAnimatorCallback() = default;
};

}
