#pragma once

namespace morvane {

// A function of a script module that the system can call by name.
struct ScriptMethod {
    const char *type, *method;
    bool (*call)();
};

// Lists the functions that a script module exports. Use it once per module:
//
//     SCRIPT_METHODS({"Morvane.AppMain", "Main", &AppMain::Main})
#define SCRIPT_METHODS(...)                                                                                            \
    extern "C" {                                                                                                       \
    extern const morvane::ScriptMethod scriptMethods[];                                                                \
    const morvane::ScriptMethod scriptMethods[] = {__VA_ARGS__, {nullptr, nullptr, nullptr}};                          \
    }

// Names the version of a game's scripts in their module, so that `pack` can refuse outdated ones.
#define SCRIPT_VERSION(version)                                                                                        \
    extern "C" {                                                                                                       \
    extern const char scriptVersion[];                                                                                 \
    const char scriptVersion[] = "morvane scripts " version;                                                           \
    }

// A string compiled into every module: a hash of the system's headers and of the compiler. A module with a different
// mark is binary-incompatible, and is not loaded.
[[gnu::visibility("hidden")]] extern const char BuildMark[];

}
