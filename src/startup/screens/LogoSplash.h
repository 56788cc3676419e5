#pragma once

namespace morvane {

class FrameworkStartUp;

// The first section of start-up: shows the logo, checks the device and asks for the list of servers. Enters `Version`
// once that is there.
class LogoSplash {
public:
    explicit LogoSplash(FrameworkStartUp& startUp);

    void Start();
    void Update(float fFrameTime);
    void Exit();
};

}
