/*
 * Sends each message to the current sink, or to stdout or stderr if there is none. One lock covers
 * the sink, its calls and the text of a Capture, so messages from several threads do not mix.
 */
#include "engine/base/Log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <utility>

namespace engine::log {

// Recursive, so that a sink may itself log. Like the sink, it is never destroyed, so static
// destructors can still log.
static std::recursive_mutex& Lock() {
    static auto& lock = *new std::recursive_mutex;
    return lock;
}
static Sink& TheSink() {
    static auto& sink = *new Sink;
    return sink;
}
static std::atomic<int> breaks;

static const char* Prefix(LogLevel level) {
    switch (level) {
    case LogLevel::Warning: return "warning: ";
    case LogLevel::Error: return "error: ";
    case LogLevel::Break: return "break: ";
    default: return "";
    }
}

void Write(LogLevel level, std::string_view message) {
    if (level == LogLevel::Break) ++breaks;
    std::lock_guard guard(Lock());
    if (TheSink()) return TheSink()(level, message);
    std::FILE* file = level == LogLevel::Info ? stdout : stderr;
    std::fprintf(file, "%s%.*s\n", Prefix(level), static_cast<int>(message.size()), message.data());
}

Sink SetSink(Sink sink) {
    std::lock_guard guard(Lock());
    return std::exchange(TheSink(), std::move(sink));
}

int BreakCount() { return breaks; }

void Failure(std::string_view who, const std::exception& error) {
    Error(std::string(who) + " failed: " + error.what());
}

// The sink holds `this` and the destructor restores `previous`, so nested captures must end in
// reverse order.
Capture::Capture() {
    previous = SetSink(
        [this](LogLevel level, std::string_view message) { text.append(Prefix(level)).append(message) += '\n'; });
}
Capture::~Capture() { SetSink(std::move(previous)); }

std::string Capture::Text() const {
    std::lock_guard guard(Lock());
    return text;
}
void Capture::Clear() {
    std::lock_guard guard(Lock());
    text.clear();
}

}
