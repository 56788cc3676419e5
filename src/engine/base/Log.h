#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel : int { Info = 1, Warning = 2, Error = 4, Break = 8 };

// The engine's log. Any thread may write. A break pauses a player that has a screen; here it is counted and written.
namespace log {
using Sink = std::function<void(LogLevel level, std::string_view message)>;

void Write(LogLevel level, std::string_view message);
inline void Info(std::string_view message) { Write(LogLevel::Info, message); }
inline void Warning(std::string_view message) { Write(LogLevel::Warning, message); }
inline void Error(std::string_view message) { Write(LogLevel::Error, message); }

// Where messages go; an empty sink brings back the standard one, which prints warnings and errors to stderr and the
// rest to stdout. Returns the sink that was set before.
Sink SetSink(Sink sink);
int BreakCount();

// Does some work. False if an exception left it, which is then in the log.
template<class Work> bool Guard(std::string_view who, Work work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) { Error(std::string(who) + " failed: " + error.what()); }
    return false;
}

// Collects what is logged while it lives.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;

    std::string Text() const; // a line a message: "error: ..."
    bool Has(std::string_view part) const { return Text().find(part) != std::string::npos; }
    void Clear();

private:
    std::string text;
    Sink previous;
};
}

}
