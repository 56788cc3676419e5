// A script module for the tests. It logs when it is opened, and one of its classes logs when it is called.
#include "engine/base/Log.h"
#include "engine/base/Type.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/update/ScriptModule.h"

static const bool isOpened = [] {
    engine::log::Info("scripts are opened");
    return true;
}();

namespace {
class ScriptNote : public engine::Object {
    TYPE(ScriptNote, Object)
public:
    void Destroy() override {
        engine::log::Info("scripts are called");
        delete this;
    }
};
REGISTER(ScriptNote)
}

static bool Main() {
    engine::TypeInfo::Find("ScriptNote")->create()->Destroy();
    auto& startUp = morvane::FrameworkStartUp::getInstance();
    if (startUp.GetFrameworkMain()) startUp.SetSection(morvane::EStartUpSection::AppStartUp);
    return !isOpened;
}

SCRIPT_METHODS({"Morvane.AppMore", "Other", nullptr}, {"Morvane.AppMain", "Main", &Main})
