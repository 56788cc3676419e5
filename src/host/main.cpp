// The `morvane` program: runs the game in a data folder until it quits.
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/audio/Mixer.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/render/Screenshot.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/PluginVelmo.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/screens/UIPreTip.h"
#include "startup/update/VersionData.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

using namespace morvane;

// Writes the whole log to a file, and warnings and errors to the console too.
[[nodiscard]] static bool KeepLog(const std::string& path) {
    auto file = std::make_shared<std::ofstream>(path);
    if (!*file) return false;

    log::SetSink([file](LogLevel level, std::string_view message) {
        if (message.empty()) return; // a break, which has no text
        const char* label = level == LogLevel::Info ? "" : level == LogLevel::Warning ? "warning: " : "error: ";
        *file << label << message << std::endl;
        if (level != LogLevel::Info) std::fprintf(stderr, "%.*s\n", static_cast<int>(message.size()), message.data());
    });
    return true;
}

// Prints the sections of start-up, and asks for a screenshot of the logo and one of a running update.
class Report : public Tracked {
public:
    Report() { FrameworkStartUp::OnStartupSectionChange.Add(this, &Report::OnSection); }

    void Step() {
        constexpr double LogoTime = 1.4; // seconds, until a logo has appeared in full

        const EStartUpSection section = startUp.GetSection();
        const float progress = startUp.GetStartUpLoading().GetProgress();
        if (section == EStartUpSection::Logo && theClock.unscaledTime >= LogoTime && !std::exchange(hasLogo, true))
            theWantedScreenshot = "logo";

        if (section == EStartUpSection::Version && progress >= 0.5f && progress < 1 &&
            !std::exchange(hasUpdate, true)) {
            Print("an update is downloading");
            theWantedScreenshot = "update";
        }
    }

private:
    void OnSection(EStartUpSection section) {
        constexpr const char* Names[] = {
            "", "the logo", "the check for updates", "the scripts load", "the game starts"};
        // A section that has already handed over to the next one is not printed.
        if (section == startUp.GetSection()) Print(Names[static_cast<int>(section)]);
    }
    static void Print(const std::string& text) { std::printf("%5.1f s  %s\n", theClock.unscaledTime, text.c_str()); }

    FrameworkStartUp& startUp = FrameworkStartUp::getInstance();
    bool hasLogo = false, hasUpdate = false;
};

static Image PaintScreen() {
    Image image(theScreen.width, theScreen.height, {0, 0, 0, 255});
    FramePainter().Paint(image);
    CanvasPainter().Paint(image);
    return image;
}

static bool IsNumbered(const std::string& picture) {
    const size_t digits = picture.find_first_not_of("0123456789");
    return (digits == 2 || digits == 3) && picture[digits] == '-' && picture.ends_with(".png"); // not "2026-01-31.png"
}

// The numbered pictures of the run before would mix with the new ones.
static void RemoveScreens(const std::string& folder) {
    std::vector<std::filesystem::path> old;
    std::error_code error; // there may be no folder yet
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.is_regular_file() && IsNumbered(entry.path().filename())) old.push_back(entry.path());
    for (const auto& picture : old) std::filesystem::remove(picture, error);
}

// The files are numbered, so that they are listed in the order in which they were taken.
static void SaveScreen(const std::string& folder, const std::string& name) {
    static int count = 0;
    ++count;
    const std::string file = folder + (count < 10 ? "/0" : "/") + std::to_string(count) + "-" + name + ".png";
    if (!WriteFile(file, PaintScreen().ToPng())) log::Error("the screenshot " + file + " can't be written");
}

// Returns whether start-up is waiting for the player. After start-up, the scripts may answer dialogs themselves.
static bool IsAsking() {
    return FrameworkStartUp::getInstance().GetSection() <= EStartUpSection::Version &&
        (UIPreTip::IsShow() || StartUpUpdateUI::IsAsking());
}

// Returns whether a system dialog has been open for so long that the scripts are not going to answer it.
static bool IsDialogIgnored() {
    constexpr double Timeout = 5;
    static double lastTimeWithout = 0;
    if (PluginVelmo::dialogs.empty()) lastTimeWithout = theClock.unscaledTime;
    return theClock.unscaledTime - lastTimeWithout > Timeout;
}

// Sets the folders, opens the log and loads the first scene. Returns an error message, or an empty string.
static std::string Open(const std::string& data, const std::string& player) {
    if (data.empty() || player.empty()) return "a folder's name is empty";
    theFolders = Folders::Of(std::filesystem::absolute(data), std::filesystem::absolute(player));

    const auto host = theResources.Text("host");
    if (!host) return data + " is not a packed game: it has no Resources/host.json";
    if (!VersionData::Parser())
        return data + "/Resources/version.bytes is missing, or was packed by a build with another BRINDLE_KEY";

    std::error_code error;
    std::filesystem::create_directories(theFolders.persistent, error);
    if (!KeepLog(theFolders.persistent + "/log.txt"))
        return "cannot write to the player's folder " + player + ": " +
            (error ? error.message() : std::strerror(errno));

    Scenes::Define("host", *host);
    return Scenes::Load("host") ? "" : "cannot load " + data + "/Resources/host.json";
}

int main(int count, char** arguments) {
    if (count != 3 && count != 4) {
        std::puts("Usage: morvane DATA PLAYER [SCREENSHOTS]\n"
                  "  DATA         the packed game, as written by `pack`\n"
                  "  PLAYER       a writable folder for settings, downloaded updates and the log\n"
                  "  SCREENSHOTS  a folder that receives the screenshots that the game asks for, and sound.wav.\n"
                  "               Those of the run before (01-logo.png) are removed.");
        return 2;
    }

    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // so that a crash does not lose what the game has printed to a pipe
    if (const std::string error = Open(arguments[1], arguments[2]); !error.empty()) {
        std::fprintf(stderr, "error: %s\n", error.c_str());
        return 1;
    }

    if (count == 4) RemoveScreens(arguments[3]);
    constexpr double Frame = 1 / 30.0;
    theMixer.isRecording = theFrameLog.isOn = count == 4;
    Report report;
    auto& startUp = FrameworkStartUp::getInstance();
    std::string problem;
    while (!Engine::HasQuit() && problem.empty()) {
        Engine::Step(Frame);
        HttpTask::KeepPace(Frame);
        report.Step();
        if (startUp.HasFailed()) problem = "Quitting: the game's scripts could not start.";
        if (IsAsking() || IsDialogIgnored())
            problem = "Quitting: start-up is waiting for the player, and this program takes no input.";
        if (!problem.empty()) theWantedScreenshot = "problem";

        const std::string screenshot = std::exchange(theWantedScreenshot, {});
        if (count == 4 && !screenshot.empty()) SaveScreen(arguments[3], screenshot);
        else if (theFrameLog.FillsLastingTexture()) PaintScreen(); // a later screenshot may show that texture
    }

    if (count == 4 && !WriteFile(std::string(arguments[3]) + "/sound.wav", theMixer.recording.ToWav()))
        log::Error("the sound could not be saved");
    if (!problem.empty()) log::Error(problem);
    Engine::ShutDown();
    return problem.empty() ? Engine::ExitCode() : 1;
}
