#pragma once

#include "core/UserData.h"

namespace morvane {

class FrameworkStartUp;

// The first section of start-up: shows the logo, checks the device and asks for the list of servers. Enters `Version`
// once that is there.
class LogoSplash : public Tracked {
public:
    explicit LogoSplash(FrameworkStartUp& startUp) : m_StartUp(startUp) {}

    void Start();
    void Update(float fFrameTime);
    void Exit(); // a tip that nobody has answered goes along

private:
    void CheckReqMemory();
    void ReCheckReqMemory();
    void ReqServerList();
    void OnServerListBack(const std::string& error, const UserData& userParam);

    FrameworkStartUp& m_StartUp;
    bool m_bActive = false;
    bool m_bFadeinNext = false;     // the logo lets start-up go on
    float m_fReqSeverList = 0;      // seconds until the list is asked for
    float m_CheckMemoryDelay = 0;   // seconds until free memory is measured again
    int64_t m_nReqMemoryCheck = -1; // free bytes; -1: unknown, or the player goes on all the same
};

}
