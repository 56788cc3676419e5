#pragma once

namespace morvane {

// A function of a script module that the system can call by name.
struct ScriptMethod {
    const char *type, *method;
    bool (*call)();
};

// Once in each script module, what it offers:
//
//     SCRIPT_METHODS({"Morvane.AppMain", "Main", &AppMain::Main})
#define SCRIPT_METHODS(...)                                                                                            \
    extern "C" {                                                                                                       \
    extern const morvane::ScriptMethod scriptMethods[];                                                                \
    const morvane::ScriptMethod scriptMethods[] = {__VA_ARGS__, {nullptr, nullptr, nullptr}};                          \
    }

// A line of text that every module carries. It names the headers and the compiler that the module was built with: code
// that was built with others must not run here.
[[gnu::visibility("hidden")]] extern const char BuildMark[];

}
