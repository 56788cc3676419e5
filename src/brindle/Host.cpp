#include "brindle/Host.h"

#include <algorithm>
#include <cstdio>
#include <limits>
#include <locale>
#include <sstream>
#include <string>
#include <tuple>

namespace brindle {

sInvBridgeInterface host{};
HostState hostState;

void Log(LogLevel level, std::string_view text) {
    if (!host.logFunc) {
        std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
    } else if (host.ToggleLog && host.LogLevel & level) {
        sLogsaver record{level, {}};
        text.copy(record.szStr, sizeof record.szStr - 1);
        host.logFunc(&record);
    }
}

static bool Read(std::istream& in, int32_t& value) { return static_cast<bool>(in >> value); }
static bool Read(std::istream& in, float& value) { return static_cast<bool>(in >> value); }
static bool Read(std::istream& in, uint8_t& value) {
    uint32_t number;
    if (!(in >> number) || number > std::numeric_limits<uint8_t>::max()) return false;
    value = static_cast<uint8_t>(number);
    return true;
}
static bool Read(std::istream& in, sVector& v) { return static_cast<bool>(in >> v.x >> v.y >> v.z); }
static bool Read(std::istream& in, sRotation& q) { return static_cast<bool>(in >> q.x >> q.y >> q.z >> q.w); }
static bool Read(std::istream& in, sTargetAnimation& value) {
    return static_cast<bool>(
        in >> value.guid >> value.blendDuration >> value.blendOffset >> value.animation >> value.layer);
}
template<size_t Size> static bool CopyToField(const std::string& text, char (&field)[Size]) {
    text.copy(field, Size);
    return text.size() < Size;
}
static bool Read(std::istream& in, sLogsaver& value) {
    std::string text;
    return in >> value.loglevel >> std::ws && std::getline(in, text) && CopyToField(text, value.szStr);
}
static bool Read(std::istream& in, sCreateObject& value) {
    std::string file, name;
    if (!(in >> file)) return false;
    std::getline(in >> std::ws, name); // The name is optional.
    return CopyToField(file, value.fileName) && CopyToField(name, value.name);
}

template<class T> static T Pass(const std::remove_cvref_t<std::remove_pointer_t<T>>& value) {
    if constexpr (std::is_pointer_v<T>) return &value;
    else return value;
}

// Parses the callback's arguments and calls it. Returns false if they do not match its signature.
template<class Result, class... Args>
static bool Call(Result (*callback)(Args...), const std::string& name, std::istream& in) {
    std::tuple<std::remove_const_t<std::remove_pointer_t<Args>>...> values{};
    if (!std::apply([&](auto&... value) { return (Read(in, value) && ...); }, values)) return false;
    if (in >> std::ws; !in.eof()) return false;

    if (!callback) Log(Warning, name + ": the host does not offer this");
    else if constexpr (std::is_void_v<Result>)
        std::apply([&](auto&... value) { callback(Pass<Args>(value)...); }, values);
    else {
        int32_t result = std::apply([&](auto&... value) { return callback(Pass<Args>(value)...); }, values);
        Log(Info, name + ": " + std::to_string(result));
    }
    return true;
}

static bool LogState(const std::string& name, std::istream&) {
    std::ostringstream text;
    text << name << ": status " << hostState.status << ", touch " << hostState.touchId << " at " << hostState.touchX
         << " " << hostState.touchY << ", wheel " << hostState.wheel;
    Log(Info, text.str());
    return true;
}

struct Command {
    std::string_view name;
    bool (*run)(const std::string& name, std::istream& in);
};
template<auto Callback> static constexpr Command CommandFor(std::string_view name) {
    return {name, [](const std::string& name, std::istream& in) { return Call(host.*Callback, name, in); }};
}
#define COMMAND(callback) CommandFor<&sInvBridgeInterface::callback>(#callback)
static const Command commands[] = {
    COMMAND(logFunc),
    COMMAND(changeState),
    COMMAND(createScene),
    COMMAND(removeScene),
    COMMAND(createObjectByModel),
    COMMAND(createObject),
    COMMAND(removeObject),
    COMMAND(setTransform),
    COMMAND(setPosition),
    COMMAND(setEulerAngle),
    COMMAND(setDirection),
    COMMAND(setDirectionUp),
    COMMAND(setScale),
    COMMAND(playAnimation),
    COMMAND(pauseAnimation),
    COMMAND(speedAnimation),
    COMMAND(setVisible),
    COMMAND(checkGuid),
    COMMAND(getKeyDown),
    COMMAND(getKeyUp),
    {"state", LogState},
};
#undef COMMAND

void RunCommand(const char* command) {
    std::istringstream in(command ? command : "");
    in.imbue(std::locale::classic());
    std::string name;
    in >> name;

    auto found = std::find_if(
        std::begin(commands), std::end(commands), [&](const Command& command) { return command.name == name; });
    if (found == std::end(commands)) Log(Error, "unknown command: " + name);
    else if (!found->run(name, in)) Log(Error, "wrong arguments: " + in.str());
}

}
