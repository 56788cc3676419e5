// Plays the sample game as a player would: installs it, serves its update and starts it.
// `play --generate CONTENT` only writes the generated files into a content folder, for a copy of the game.
#include "ContactSheet.h"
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
                         Player = Run + "player", Pictures = Run + "pictures";

// Writes the content that is made by code instead of being stored in the repository.
static void Generate(const std::string& content) {
    WriteFileOrThrow(content + "/data/StreamingAssets/Video/studio_logo.mp4", LogoVideo());
}

// Packs the content under a version: 1.0.0 as the shipped game, any other as an update of it.
static std::string Pack(const std::string& version, const std::string& server, const std::string& programs) {
    const std::string scripts = "/MainScripts.dll", folder = Content + "/data/StreamingAssets/HotScripts";
    fs::create_directories(folder);
    fs::copy(programs + "/scripts/" + version + scripts, folder + scripts, fs::copy_options::overwrite_existing);

    PackSettings settings;
    settings.version = version;
    settings.popPrivacy = true;
    settings.serverUrls = {{"this machine", server}};
    WriteFileOrThrow(Content + "/pack.json", ToJson(settings));

    ContentPacker packer;
    const std::string keyFile = Run + "module.key"; // Kept between runs, like the player's folder.
    ModuleKey& key = packer.key.emplace();
    if (std::string problem = fs::exists(keyFile) ? key.Load(keyFile) : key.Save(keyFile); !problem.empty())
        return problem;

    if (std::string problem = packer.Read(Content); !problem.empty()) return problem;
    return version == "1.0.0" ? packer.WriteData(Data) : packer.WriteUpdate(Data, Server + "/updates/linux/1.0.0");
}

// Returns whether the log says that the scripted player has reached the end, and has no error.
static bool IsLogGood(const std::string& file) {
    const std::string text = "\n" + ReadFileOrThrow(file);
    const bool hasError = text.find("\nerror: ") != std::string::npos;
    const bool hasEnd = text.find("the playthrough is complete") != std::string::npos;
    if (hasError) log::Error(file + " has errors");
    if (!hasEnd) log::Error("the game has quit before the end of its story");
    return hasEnd && !hasError;
}

// Returns whether the game was played to its end, without errors.
static bool Play() {
    const std::string programs = fs::relative(fs::read_symlink("/proc/self/exe").parent_path());
    for (auto& folder : {Content, Data, Server, Pictures}) fs::remove_all(folder);
    UpdateServer server(Server);
    WriteFileOrThrow(
        Server + "/login/server_list", R"({"canHotUp": true, "hotAddress": ")" + server.Url() + R"(updates"})");

    fs::copy("game/content", Content, fs::copy_options::recursive);
    Generate(Content);
    std::string problem = Pack("1.0.0", server.Url(), programs);
    fs::copy("game/update", Content, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    if (problem.empty()) problem = Pack("1.0.1", server.Url(), programs);
    if (!problem.empty()) {
        log::Error(problem);
        return false;
    }

    // Stretch one download to about two seconds, so that a screenshot shows the update screen.
    const auto slowSpeed =
        static_cast<int>(fs::file_size(Server + "/updates/linux/1.0.0/HotScripts/MainScripts.dll") / 2);
    server.Expect("/updates/linux/1.0.0/HotScripts/MainScripts.dll", {{.speed = slowSpeed}});

    const std::string command = programs + "/morvane " + Data + " " + Player + " " + Pictures;
    if (std::system(command.c_str()) != 0) return false;

    WriteContactSheet(Pictures, Run + "sheet.png");
    std::printf("\nPictures and sound: %s/, and at a glance %ssheet.png\n", Pictures.c_str(), Run.c_str());
    return IsLogGood(Player + "/log.txt");
}

int main(int count, char** arguments) {
    const bool isGenerating = count == 3 && std::string_view(arguments[1]) == "--generate";
    try {
        if (!isGenerating) return Play() ? 0 : 1;
        Generate(arguments[2]);
        return 0;
    } catch (const std::exception& error) { // such as a full disk
        log::Error(error.what());
        return 1;
    }
}
