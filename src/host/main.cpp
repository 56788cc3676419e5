// The program: runs the game in a data folder until it ends.
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "startup/host/FrameworkStartUp.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;

int main(int count, char** arguments) {
    if (count != 3) {
        std::puts("Usage: morvane DATA PLAYER    DATA holds the game, PLAYER what it keeps for its player");
        return 2;
    }
    theFolders = Folders::Of(std::filesystem::absolute(arguments[1]), std::filesystem::absolute(arguments[2]));
    Scenes::Define("host", theResources.Text("host").value_or(""));
    if (!Scenes::Load("host")) return 1;

    constexpr double Frame = 1 / 30.0;
    while (!Engine::HasQuit()) {
        Engine::Step(Frame);
        HttpTask::KeepPace(Frame);
    }
    const bool hasStarted = FrameworkStartUp::getInstance().GetSection() == EStartUpSection::AppStartUp;
    Engine::ShutDown();
    return hasStarted ? 0 : 1;
}
