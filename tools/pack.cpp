// The `pack` program: packs a game's content and its updates. See docs/own-game.md.
#include "ContentPacker.h"

#include <algorithm>
#include <cstdio>

static constexpr const char* Usage =
    "Usage: pack --new-key KEY\n"
    "         Creates the key that signs updated scripts. Keep it secret, and keep it for the life of the game.\n"
    "       pack CONTENT SCRIPTS DATA KEY\n"
    "         Packs the folder CONTENT, and the script modules in SCRIPTS, into DATA, the game that you ship.\n"
    "       pack --update CONTENT SCRIPTS DATA SERVER KEY\n"
    "         Writes into SERVER the update that brings the shipped game DATA to the present CONTENT and SCRIPTS.";

// Writes an update if there is a server folder, and otherwise the game. Returns an error message or an empty string.
static std::string Pack(
    const char* content, const char* scripts, const char* data, const char* server, const char* keyFile) {
    morvane::ContentPacker packer;
    packer.scripts = scripts;
    if (std::string problem = packer.key.emplace().Load(keyFile); !problem.empty()) return problem;
    if (std::string problem = packer.Read(content); !problem.empty()) return problem;
    if (!packer.CanStart())
        std::fputs("warning: the game will not start: pack.json needs \"serverUrls\" or \"offline\": true\n", stderr);
    return server ? packer.WriteUpdate(data, server) : packer.WriteData(data);
}

int main(int count, char** arguments) {
    const std::string option = count > 1 && arguments[1][0] == '-' ? arguments[1] : "";
    std::string problem;
    if (std::any_of(arguments + 1, arguments + count, [](const char* argument) { return !*argument; }))
        problem = "an argument is empty"; // An empty folder name would mean the root of the file system.
    else if (option == "--new-key" && count == 3) problem = ModuleKey().Save(arguments[2]);
    else if (option == "--update" && count == 7)
        problem = Pack(arguments[2], arguments[3], arguments[4], arguments[5], arguments[6]);
    else if (option.empty() && count == 5)
        problem = Pack(arguments[1], arguments[2], arguments[3], nullptr, arguments[4]);
    else {
        std::puts(Usage);
        return option == "--help" ? 0 : 2;
    }

    if (!problem.empty()) std::fprintf(stderr, "error: %s\n", problem.c_str());
    return problem.empty() ? 0 : 1;
}
