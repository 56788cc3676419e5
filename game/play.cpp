// Plays the sample game as its player would: installs it, serves its update and starts it.
#include "ContentPacker.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "LogoVideo.h"
#include "UpdateServer.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;
namespace fs = std::filesystem;

static const std::string Run = ".run/game/", Content = Run + "content", Data = Run + "data", Server = Run + "server",
                         Pictures = Run + "pictures";

// Packs the content as of a version: for the program, or as an update of it.
static std::string Pack(const std::string& version, const std::string& server, const std::string& programs) {
    const std::string scripts = "/MainScripts.dll", folder = Content + "/data/StreamingAssets/HotScripts";
    fs::create_directories(folder);
    fs::copy(programs + "/scripts/" + version + scripts, folder + scripts, fs::copy_options::overwrite_existing);
    PackSettings settings;
    settings.version = version;
    settings.serverUrls = {{"this machine", server}};
    WriteFileOrThrow(Content + "/pack.json", ToJson(settings));

    ContentPacker packer;
    packer.key = ModuleKey(Run + "module.key");
    if (std::string problem = packer.Read(Content); !problem.empty()) return problem;
    return version == "1.0.0" ? packer.WriteData(Data) : packer.WriteUpdate(Data, Server + "/updates/linux/1.0.0");
}

int main() {
    const std::string programs = fs::relative(fs::read_symlink("/proc/self/exe").parent_path());
    for (auto& folder : {Content, Data, Server, Pictures}) fs::remove_all(folder);
    UpdateServer server(Server);
    WriteFileOrThrow(
        Server + "/login/server_list", R"({"canHotUp": true, "hotAddress": ")" + server.Url() + R"(updates"})");

    fs::copy("game/content", Content, fs::copy_options::recursive);
    WriteFileOrThrow(Content + "/data/StreamingAssets/Video/studio_logo.mp4", LogoVideo());
    std::string problem = Pack("1.0.0", server.Url(), programs);
    fs::copy("game/update", Content, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    if (problem.empty()) problem = Pack("1.0.1", server.Url(), programs);
    if (!problem.empty()) {
        log::Error(problem);
        return 1;
    }
    server.Expect(
        "/updates/linux/1.0.0/HotScripts/MainScripts.dll", {{.speed = 60'000}}); // so that there is time to look
    std::printf("What the player sees: %s\n", Pictures.c_str());
    std::fflush(stdout);
    const std::string command = programs + "/morvane " + Data + " " + Run + "player " + Pictures;
    return std::system(command.c_str()) == 0 ? 0 : 1;
}
