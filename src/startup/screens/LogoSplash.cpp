/*
 * Runs the logo screen and the checks behind it. Once the logo lets the next screen fade in,
 * Update tests graphics, network and free memory in turn, then requests the server list, whose
 * reply moves start-up to the Version section. A failed test returns early, so the later steps and
 * their timers wait. Start sets the state that Update needs, and after Exit a late reply is
 * ignored.
 */
#include "startup/screens/LogoSplash.h"

#include "engine/device/Device.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/JniPlugin.h"
#include "startup/screens/LogoUI.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/screens/UIPreTip.h"
#include "startup/update/ServerList.h"
#include "startup/update/VersionData.h"

namespace morvane {

// Localized string ids
static constexpr uint32_t ProgressTip = 80010229, NoGraphics = 80010237, NoNetwork = 80010201, LowMemory = 80010236;

// In bytes: 80 * 1048576 = 83886080.
static constexpr int64_t NeededMemory = 80 << 20;

void LogoSplash::Start() {
    m_bActive = true;
    m_bFadeinNext = false;
    m_fReqSeverList = 0.5f;
    m_CheckMemoryDelay = 0.25f;
    CheckReqMemory();

    StartUpUpdateUI::Show();
    StartUpUpdateUI::ShowBG(true);
    StartUpUpdateUI::ShowProgressBar(false);
    StartUpUpdateUI::StopScrollingText();
    StartUpUpdateUI::SetProgressTip(ProgressTip, TextAnchor::MiddleCenter);
    LogoUI::Play();
}

// Each failed check shows a tip, which stays until the player answers it, even if the check passes in the meantime.
void LogoSplash::Update(float fFrameTime) {
    if (!m_bActive) return;

    if (!m_bFadeinNext) {
        m_bFadeinNext = LogoUI::CanFadeInNext();
        if (m_bFadeinNext) CheckReqMemory();
        return;
    }

    if (theDevice.graphics == GraphicsInterface::OpenGLES2) return UIPreTip::Show({}, NoGraphics);
    if (!VersionData::offline() && theDevice.network == NetworkReachability::None)
        return UIPreTip::Show({this, &LogoSplash::ReqServerList}, NoNetwork);

    if (m_CheckMemoryDelay > 0) {
        m_CheckMemoryDelay -= fFrameTime;
        if (m_CheckMemoryDelay <= 0) CheckReqMemory();
        return;
    }
    // Zero and negative values pass, which is how the -1 set by ReCheckReqMemory gets beyond this
    // test.
    if (m_nReqMemoryCheck > 0 && m_nReqMemoryCheck < NeededMemory)
        return UIPreTip::Show({this, &LogoSplash::ReCheckReqMemory}, LowMemory);

    if (m_fReqSeverList > 0) {
        m_fReqSeverList -= fFrameTime;
        // Once the timer has run out this block is skipped, so Update sends one request, and
        // further ones come from a tip.
        if (m_fReqSeverList <= 0) ReqServerList();
    }
}

void LogoSplash::Exit() {
    m_bActive = false;
    UIPreTip::Hide();
}

void LogoSplash::CheckReqMemory() { m_nReqMemoryCheck = JniPlugin::GetRemainMemory(); }

// The player is warned only once: start-up then continues even if memory is still low.
void LogoSplash::ReCheckReqMemory() {
    CheckReqMemory();
    if (m_nReqMemoryCheck < NeededMemory) m_nReqMemoryCheck = -1;
}

void LogoSplash::ReqServerList() { ServerList::ReqList({this, &LogoSplash::OnServerListBack}); }

void LogoSplash::OnServerListBack(const std::string& error, const UserData&) {
    if (!m_bActive) return;
    // Only "Fail" while online offers a retry; any other reply moves on.
    if (!VersionData::offline() && error == "Fail") UIPreTip::Show({this, &LogoSplash::ReqServerList}, NoNetwork);
    else m_StartUp.SetSection(EStartUpSection::Version);
}

}
