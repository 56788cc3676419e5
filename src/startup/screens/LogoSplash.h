#pragma once

#include "core/UserData.h"

namespace morvane {

class FrameworkStartUp;

// The first section of start-up: asks for the list of servers, and enters `Version` once it is there.
class LogoSplash : public Tracked {
public:
    explicit LogoSplash(FrameworkStartUp& startUp) : m_StartUp(startUp) {}

    void Start();
    void Update(float /*fFrameTime*/) {}
    void Exit() {}

private:
    void OnServerListBack(const std::string& error, const UserData& userParam);

    FrameworkStartUp& m_StartUp;
};

}
