#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace engine {

class JavaObject;
using JavaValue = std::variant<std::monostate, std::string, int64_t, bool, std::shared_ptr<JavaObject>>; // first: null

// An object on the Java side of the device, where the programs live that others have written for it. Here they are
// written in C++:
//
//     JavaClasses()["com.example.Radio"] = {[] { return std::make_shared<Radio>(); }};
//     auto radio = NewJavaObject("com.example.Radio");     // null if there is no such class
//     radio->Call("Tune", {"news"});
class JavaObject {
public:
    virtual ~JavaObject() = default;
    virtual JavaValue Call(std::string_view method, std::span<const JavaValue> arguments) = 0;

    JavaValue Call(std::string_view method, std::initializer_list<JavaValue> arguments = {}) {
        return Call(method, std::span(arguments.begin(), arguments.size()));
    }
};

struct JavaClass {
    std::function<std::shared_ptr<JavaObject>()> create;
    std::map<std::string, JavaValue, std::less<>> fields; // static ones
};

// All there are, by their full names. The engine's own player is among them.
std::map<std::string, JavaClass, std::less<>>& JavaClasses();

std::shared_ptr<JavaObject> NewJavaObject(std::string_view className);
// What the device shows of the program; null if it has no player.
std::shared_ptr<JavaObject> CurrentActivity();

}
