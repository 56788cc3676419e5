// A script module for the tests. It logs when it is opened and when it is called.
#include "engine/base/Log.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/update/ScriptModule.h"

static const bool isOpened = [] {
    engine::log::Info("scripts are opened");
    return true;
}();

static bool Main() {
    engine::log::Info("scripts are called");
    auto& startUp = morvane::FrameworkStartUp::getInstance();
    if (startUp.GetFrameworkMain()) startUp.SetSection(morvane::EStartUpSection::AppStartUp);
    return !isOpened;
}

SCRIPT_METHODS({"Morvane.AppMore", "Other", nullptr}, {"Morvane.AppMain", "Main", &Main})
