// The program: runs the game in a data folder until it ends.
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/render/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasPainter.h"
#include "startup/host/FrameworkStartUp.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;

static void SaveScreen(const std::string& folder) {
    Image picture(theScreen.width, theScreen.height, {0, 0, 0, 255});
    FramePainter().Paint(picture);
    CanvasPainter().Paint(picture);
    char name[32];
    std::snprintf(name, sizeof name, "/%05.1f.png", theClock.unscaledTime);
    WriteFile(folder + name, picture.ToPng());
}

int main(int count, char** arguments) {
    if (count != 3 && count != 4) {
        std::puts("Usage: morvane DATA PLAYER [PICTURES]\n"
                  "DATA holds the game, PLAYER what it keeps for its player.\n"
                  "PICTURES gets one of the screen every half second, for those who want to see.");
        return 2;
    }
    theFolders = Folders::Of(std::filesystem::absolute(arguments[1]), std::filesystem::absolute(arguments[2]));
    Scenes::Define("host", theResources.Text("host").value_or(""));
    if (!Scenes::Load("host")) return 1;

    constexpr double Frame = 1 / 30.0;
    while (!Engine::HasQuit()) {
        Engine::Step(Frame);
        HttpTask::KeepPace(Frame);
        if (count == 4 && theClock.frameCount % 15 == 0) SaveScreen(arguments[3]);
    }
    const bool hasStarted = FrameworkStartUp::getInstance().GetSection() == EStartUpSection::AppStartUp;
    Engine::ShutDown();
    return hasStarted ? 0 : 1;
}
