#include "startup/screens/LogoSplash.h"

#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/update/ServerList.h"

namespace morvane {

void LogoSplash::Start() { ServerList::ReqList({this, &LogoSplash::OnServerListBack}); }

void LogoSplash::OnServerListBack(const std::string& error, const UserData&) {
    if (error != "Fail") return m_StartUp.SetSection(EStartUpSection::Version);
    log::Error("no server answers");
    Engine::Quit();
}

}
