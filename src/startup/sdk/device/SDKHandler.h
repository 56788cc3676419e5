#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

namespace morvane {

// The Linux implementation of com.velmo.sdks.SDKHandler: a sandbox channel that needs no network. It logs the player in
// as sdk/player.json says, or as a guest, and appends roles, payments and runtime data to sdk/channel.jsonl. Its
// replies reach the listener in the next frame.
class SDKHandler : public JavaObject {
public:
    using JavaObject::CallStatic;
    JavaValue CallStatic(std::string_view method, std::span<const JavaValue> arguments) override;

private:
    void Reply(const char* message, const std::string& text = {}) const;
    void Login();
    void Logout();
    void Pay(const std::string& orderText);

    std::string listener;
    bool isLoggedIn = false;
};

}
