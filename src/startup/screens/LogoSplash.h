#pragma once

#include "core/UserData.h"

namespace morvane {

class FrameworkStartUp;

// The first start-up section: shows the logo, checks the device and requests the server list. Enters `Version` when the
// list arrives.
class LogoSplash : public Tracked {
public:
    explicit LogoSplash(FrameworkStartUp& startUp) : m_StartUp(startUp) {}

    void Start();
    void Update(float fFrameTime);
    void Exit();       // Also hides a tip that is still shown.
    void Shutdown() {} // The section holds nothing that needs releasing.

    void CheckReqMemory();
    void ReCheckReqMemory();
    void ReqServerList();
    void OnServerListBack(const std::string& error, const UserData& userParam);

private:
    FrameworkStartUp& m_StartUp;
    bool m_bActive = false;
    bool m_bFadeinNext = false;     // True once the logo lets start-up continue.
    float m_fReqSeverList = 0;      // Seconds until the server list is requested.
    float m_CheckMemoryDelay = 0;   // Seconds until free memory is measured again.
    int64_t m_nReqMemoryCheck = -1; // Free bytes; -1 if unknown, or if the player chose to continue.
};

}
