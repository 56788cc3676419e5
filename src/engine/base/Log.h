#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel : int { Info = 1, Warning = 2, Error = 4, Break = 8 };

// The engine's log, safe to call from any thread. Break messages are counted and written; they do not pause the game.
namespace log {
using Sink = std::function<void(LogLevel level, std::string_view message)>;

void Write(LogLevel level, std::string_view message);
inline void Info(std::string_view message) { Write(LogLevel::Info, message); }
inline void Warning(std::string_view message) { Write(LogLevel::Warning, message); }
inline void Error(std::string_view message) { Write(LogLevel::Error, message); }

// Redirects the log and returns the previous sink. An empty sink restores the default, which prints Info to stdout and
// all other levels to stderr.
Sink SetSink(Sink sink);
int BreakCount();

void Failure(std::string_view who, const std::exception& error);

// Runs `work`. If it throws, logs the exception under the name `who` and returns false. Call game code through this
// from loops over shared state. `who` is a string that exists already, such as a class's Type().name: nothing is
// composed before a failure.
template<class Who, class Work> bool Guard(const Who& who, Work&& work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) { Failure(who, error); }
    return false;
}

// Collects all log messages during its lifetime, instead of printing them.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;

    std::string Text() const; // one line per message, such as "error: ..."
    bool Has(std::string_view part) const { return Text().find(part) != std::string::npos; }
    void Clear();

private:
    std::string text;
    Sink previous;
};
}

}
