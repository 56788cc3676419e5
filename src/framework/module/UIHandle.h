#pragma once

#include "core/UserData.h"

#include <string_view>

namespace morvane {

using IUIEventHandle = IUserData;

// The interface through which the rest of the game controls a UI panel.
class UIHandle : public IUIEventHandle {
    TYPE(UIHandle, IUIEventHandle)
public:
    virtual void Show() = 0;
    virtual bool Close() = 0;
    virtual void Hide() = 0;
    virtual bool IsVisible() = 0;
    virtual bool IsMoveOut() = 0; // moved off screen: treated as hidden although it is visible
    virtual void Clear() = 0;
    void Destroy() override = 0;
    virtual void Update(float fFrame) = 0;
    virtual void OnEventHandle(const UserData& param) = 0;
    virtual void AddUserParam(std::string_view key, const UserData& param) = 0;
    virtual UserData GetUserParam(std::string_view key) = 0;
};

}
