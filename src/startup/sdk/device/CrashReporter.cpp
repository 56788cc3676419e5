#include "startup/sdk/device/CrashReporter.h"

#include "engine/base/Json.h"
#include "startup/sdk/device/SDKFiles.h"

#include <climits>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>
#include <utility>

namespace morvane {

namespace {

constexpr const char* CrashFile = "crashes.txt";
constexpr int FatalSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
constexpr int DeepestBacktrace = 64;

// A signal handler must not allocate, so all that a report needs is formatted beforehand.
struct {
    char path[PATH_MAX], app[128], scene[32], user[256];
    struct sigaction previousActions[NSIG];
    std::terminate_handler previousTerminate;
    bool isEnabled;
} crashState;

template<size_t Size> void KeepText(char (&target)[Size], const std::string& text) {
    std::snprintf(target, Size, "%s", text.c_str());
}

template<size_t Count> void WriteParts(int file, const char* const (&parts)[Count]) {
    for (const char* part : parts)
        if (write(file, part, std::strlen(part)) < 0) return;
}

void OnFatalSignal(int signal, siginfo_t* info, void*) {
    if (int file = open(crashState.path, O_WRONLY | O_CREAT | O_APPEND, 0644); file >= 0) {
        const char* name = sigabbrev_np(signal);
        WriteParts(file, {"crash: SIG", name, crashState.app, crashState.scene, crashState.user, "\n"});

        void* frames[DeepestBacktrace];
        backtrace_symbols_fd(frames, backtrace(frames, DeepestBacktrace), file);
        close(file);
        WriteParts(STDERR_FILENO, {"crash: SIG", name, ", with a backtrace in ", crashState.path, "\n"});
    }

    // A fault repeats by itself on return; a signal that was sent must be sent again.
    sigaction(signal, &crashState.previousActions[signal], nullptr);
    if (info->si_code <= 0) raise(signal);
}

// Only names the exception. The abort that follows writes the report.
void OnUncaughtException() {
    try {
        if (std::exception_ptr current = std::current_exception()) std::rethrow_exception(current);
    } catch (const std::exception& error) {
        CrashReporter::PrintLog(LogLevel::Error, std::string("uncaught exception: ") + error.what());
    } catch (...) { CrashReporter::PrintLog(LogLevel::Error, "uncaught exception"); }

    if (crashState.previousTerminate) crashState.previousTerminate();
    std::abort();
}

}

void CrashReporter::InitWithAppId(const std::string& appId) {
    KeepText(crashState.path, SDKFilePath(CrashFile));
    KeepText(crashState.app, " app=" + ToJson(appId));
}

void CrashReporter::EnableExceptionHandler() {
    if (std::exchange(crashState.isEnabled, true)) return;

    void* frame;
    backtrace(&frame, 1); // the first call loads a library, which a signal handler must not do

    // An endless recursion leaves the handler no room on the stack, so the main thread, which calls this, gets a spare
    // one. Under a sanitizer it has one already.
    static char spareStack[64 * 1024];
    const stack_t spare{spareStack, 0, sizeof spareStack};
    stack_t present;
    sigaltstack(nullptr, &present);
    if (present.ss_flags & SS_DISABLE) sigaltstack(&spare, nullptr);

    struct sigaction action {};
    action.sa_sigaction = OnFatalSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (int signal : FatalSignals) sigaction(signal, &action, &crashState.previousActions[signal]);
    crashState.previousTerminate = std::set_terminate(OnUncaughtException);
}

void CrashReporter::PrintLog(LogLevel level, const std::string& message) {
    const char* prefix = level == LogLevel::Info ? "info: " : level == LogLevel::Warning ? "warning: " : "error: ";
    AppendSDKLine(CrashFile, prefix + message);
}

void CrashReporter::SetCurrentScene(int sceneId) { KeepText(crashState.scene, " scene=" + std::to_string(sceneId)); }
void CrashReporter::SetUserId(const std::string& userId) { KeepText(crashState.user, " user=" + ToJson(userId)); }

}
