// Services over two starts of the game. A player consents, logs in and pays; the device slows down and the quality tier
// falls. The second start asks nothing, keeps the tier, and sends the usage record that the first could not.
#include "Common.h"
#include "config/quality/GameQuality.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "framework/module/TimeHelper.h"
#include "services/AccountService.h"
#include "services/RecordSender.h"
#include "services/ServiceGame.h"
#include "SmallGame.h"
#include "startup/native/PluginVelmo.h"
#include "startup/update/VersionData.h"
#include "startup/update/WebHandler.h"
#include "UpdateServer.h"

#include <cstdio>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

using namespace morvane;

static const std::string folder = ".run/services";

// One start of the game, with a loopback server for its usage records.
class Session : public Tracked {
public:
    Session() {
        Scenes::Persistent().Add("web").Add<WebHandler>();
        services.Records()->url = server.Url() + "records";
        services.Account()->OnResult.Add(
            this, [](const SDKCallbackParam& result) { std::printf("  channel: %s\n", result.ToString().c_str()); });
        PrintQuality();
    }

    void Run(int frames, double framesPerSecond = 30) {
        for (; frames > 0; --frames) Engine::Step(1 / framesPerSecond);
    }

    void AnswerDialogs() {
        if (PluginVelmo::dialogs.empty()) std::puts("  no dialog: the consent is stored");
        for (const PluginVelmo::AlertDialog& dialog : std::exchange(PluginVelmo::dialogs, {})) {
            std::printf("  dialog: %s  the player taps \"%s\"\n", dialog.content.c_str(), dialog.confirmButton.c_str());
            dialog.Answer(true);
        }
        Run(3); // The channel starts and logs in; each response takes a frame.
    }

    void SendRecords(const UpdateServer::Fault& response) {
        server.Expect("/records", {response});
        services.Records()->SendToServer();
        while (HttpTask::UnderWay() > 0) Run(1, 1000);
        Run(40);
        std::printf("  server: %s  records left on the device: %zu\n", server.TakeLog().c_str(),
            services.Records()->WaitingCount());
    }

    static void PrintQuality() {
        constexpr const char* Tiers[] = {"Low", "Middle", "High"};
        const int tier = static_cast<int>(GameQuality::Qulity());
        std::printf("  quality: %s, %d x %d\n", Tiers[tier], theScreen.width, theScreen.height);
    }

    UpdateServer server{folder + "/server"};
    SmallGame game{folder, "game/content", ServiceGame::type};
    ServiceGame& services = game.Framework<ServiceGame>();
};

static void FirstStart() {
    std::puts("First start");
    Session session;
    session.AnswerDialogs();

    std::puts("The player buys gems for 4.99");
    if (!session.services.Account()->Buy("gems", 499)) std::puts("  the payment cannot be started");
    session.Run(1);

    // Six checks in a row at 20 frames per second or less lower the tier.
    std::puts("The device slows down to 15 frames per second");
    session.services.Records()->url.clear(); // Nothing is sent by the timer meanwhile.
    const double start = theClock.time;
    while (GameQuality::Qulity() == EGameQulity::High) session.Run(1, 15);
    std::printf("  %.0f seconds later\n", theClock.time - start);
    Session::PrintQuality();

    std::puts("The server of the usage records is failing");
    session.services.Records()->url = session.server.Url() + "records";
    session.SendRecords({.text = "Fail: try later"});
}

static void SecondStart() {
    std::puts("\nSecond start");
    Session session;
    session.AnswerDialogs();

    std::puts("The server works again");
    session.SendRecords({.text = "ok"});
}

// Each start is a process of its own, so that only the player's folder carries anything over.
static bool InNewProcess(void (*start)()) {
    std::fflush(stdout);
    if (fork() == 0) {
        start();
        std::exit(0);
    }

    int status = 1;
    wait(&status);
    return status == 0;
}

int main() {
    std::filesystem::remove_all(folder);
    LogOnlyProblems();

    // A phone with a build that asks for consent, and a fixed date for the records.
    theScreen = {2400, 1080};
    VersionData::Config version;
    version.popPrivacy = true;
    VersionData::SetConfig(version);
    TimeHelper::clock = [] { return int64_t{1'700'000'000'000}; };

    if (!InNewProcess(FirstStart) || !InNewProcess(SecondStart)) return 1;

    std::string analytics;
    if (!ReadFile(folder + "/player/sdk/analytics.jsonl", analytics)) return 1;
    std::printf("\nWhat analytics received, in %s/player/sdk:\n%s", folder.c_str(), analytics.c_str());
}
