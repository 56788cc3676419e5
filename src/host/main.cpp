// The program: runs the game in a data folder until it ends.
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/render/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/screens/UIPreTip.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

using namespace morvane;

// Everything goes to a file, and what went wrong to the console too.
static void KeepLog(const std::string& path) {
    auto file = std::make_shared<std::ofstream>(path);
    log::SetSink([file](LogLevel level, std::string_view message) {
        *file << message << std::endl;
        if (level != LogLevel::Info) std::fprintf(stderr, "%.*s\n", static_cast<int>(message.size()), message.data());
    });
}

// Tells the console how start-up gets on.
class Report : public Tracked {
public:
    Report() { FrameworkStartUp::OnStartupSectionChange.Add(this, &Report::OnSection); }

    void Step() {
        const int now = static_cast<int>(startUp.GetStartUpLoading().GetProgress() * 4) * 25;
        if (now != percent && startUp.GetSection() == EStartUpSection::Version) Say(std::to_string(now) + " %");
        percent = now;
    }

private:
    void OnSection(EStartUpSection section) {
        constexpr const char* Names[] = {"", "the logo", "updates", "the scripts load", "the game"};
        if (section == startUp.GetSection()) Say(Names[static_cast<int>(section)]); // else it is over already
    }
    static void Say(const std::string& text) { std::printf("%4.1f s  %s\n", theClock.unscaledTime, text.c_str()); }

    FrameworkStartUp& startUp = FrameworkStartUp::getInstance();
    int percent = 0;
};

static void SaveScreen(const std::string& folder) {
    Image picture(theScreen.width, theScreen.height, {0, 0, 0, 255});
    FramePainter().Paint(picture);
    CanvasPainter().Paint(picture);
    char name[32];
    std::snprintf(name, sizeof name, "/%05.1f.png", theClock.unscaledTime);
    WriteFile(folder + name, picture.ToPng());
}

// What start-up asks its player. Later on, the scripts may have ways to answer.
static bool IsAsking() {
    return FrameworkStartUp::getInstance().GetSection() <= EStartUpSection::Version &&
        (UIPreTip::IsShow() || StartUpUpdateUI::IsAsking());
}

int main(int count, char** arguments) {
    if (count != 3 && count != 4) {
        std::puts("Usage: morvane DATA PLAYER [PICTURES]\n"
                  "DATA holds the game, PLAYER what it keeps for its player, the log included.\n"
                  "PICTURES gets one of the screen every half second, for those who want to see.");
        return 2;
    }
    theFolders = Folders::Of(std::filesystem::absolute(arguments[1]), std::filesystem::absolute(arguments[2]));
    std::filesystem::create_directories(theFolders.persistent);
    KeepLog(theFolders.persistent + "/log.txt");
    Scenes::Define("host", theResources.Text("host").value_or(""));
    if (!Scenes::Load("host")) return 1;

    constexpr double Frame = 1 / 30.0;
    Report report;
    auto& startUp = FrameworkStartUp::getInstance();
    std::string problem;
    while (!Engine::HasQuit() && problem.empty()) {
        Engine::Step(Frame);
        HttpTask::KeepPace(Frame);
        report.Step();
        if (startUp.HasFailed()) problem = "The game ends, as its scripts could not start.";
        if (IsAsking()) problem = "The game ends, as nobody is here to answer.";
        if (count == 4 && (theClock.frameCount % 15 == 0 || !problem.empty())) SaveScreen(arguments[3]);
    }
    if (!problem.empty()) log::Error(problem);
    Engine::ShutDown();
    return problem.empty() ? 0 : 1;
}
