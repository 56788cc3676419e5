#include "startup/host/FrameworkMain.h"

#include "engine/scene/SceneObject.h"
#include "startup/host/FpsStat.h"
#include "startup/host/FrameworkStartUp.h"

namespace morvane {

REGISTER(FrameworkMain)

void FrameworkMain::Awake() {
    SetName("System");
    Owner().MakePersistent();
    if (webHandler) WebHandler::Init(webHandler.Get());
}

void FrameworkMain::Start() {
    hasStarted = true;
    FrameworkStartUp::getInstance().Init(this);
    FrameworkStartUp::getInstance().SetSection(EStartUpSection::Logo);
}

void FrameworkMain::Update() {
    FpsStat::getInstance().Update();
    FrameworkStartUp::getInstance().Update();
}
void FrameworkMain::LateUpdate() { FrameworkStartUp::getInstance().LateUpdate(); }
void FrameworkMain::FixedUpdate() { FrameworkStartUp::getInstance().FixedUpdate(); }
void FrameworkMain::OnApplicationPause(bool isPaused) { FrameworkStartUp::getInstance().Pause(isPaused); }

// Called at both, it ends the game at the first.
void FrameworkMain::OnApplicationQuit() {
    if (std::exchange(hasStarted, false)) FrameworkStartUp::getInstance().Shutdown();
}
void FrameworkMain::OnDestroy() { OnApplicationQuit(); }

}
