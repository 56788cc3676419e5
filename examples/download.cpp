// A download over a bad line: breaks off three times, goes on where it was, and ends with the same bytes.
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"
#include "startup/native/GameDelegate.h"
#include "startup/update/HttpAsyDownload.h"
#include "UpdateServer.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;
using Error = HttpAsyDownload::ErrorCode;

static std::string Md5(const std::string& bytes) { return GameDelegate::Md5(AsBytes(bytes)); }

int main() {
    const std::string folder = ".run/download/";
    std::filesystem::remove_all(folder);
    std::string world;
    for (int i = 0; world.size() < 1'000'000; ++i) world += "hill " + std::to_string(i) + "\n";
    WriteFileOrThrow(folder + "server/world.txt", world);

    log::SetSink([](LogLevel, std::string_view) {}); // the program tells of its troubles itself
    UpdateServer server(folder + "server");
    server.Expect("/world.txt", {{.cutAfter = 300'000}, {}, {.cutAfter = 500'000}, {}, {.cutAfter = 1'000}});
    HttpAsyDownload download(server.Url());
    Tracked listener;
    bool hasEnded = false;
    for (int attempt = 1; !download.isDone(); ++attempt) {
        hasEnded = false;
        download.Start({folder + "local", "world.txt", "world.txt", static_cast<int64_t>(world.size()), Md5(world)},
            {&listener, [&hasEnded](HttpAsyDownload& transfer) {
                 hasEnded = transfer.isDone() || transfer.errorCode() != Error::None;
             }});
        while (!hasEnded) {
            Engine::Step(0.01);
            HttpTask::KeepPace(0.01);
        }
        std::printf("Attempt %d: %lld of %lld bytes are there%s\n%s", attempt,
            static_cast<long long>(download.completeLength()), static_cast<long long>(download.length()),
            download.isDone() ? "" : ", and it breaks off", server.TakeLog().c_str());
    }
    std::string file = engine::ReadFileOrThrow(folder + "local/world.txt");
    std::puts(file == world ? "The file is the same, byte for byte." : "The file is damaged.");
    return file == world ? 0 : 1;
}
