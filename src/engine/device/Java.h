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
// std::monostate stands for null.
using JavaValue = std::variant<std::monostate, std::string, int64_t, bool, std::shared_ptr<JavaObject>>;

// An object on the device's Java side, where third-party SDKs run. Here such classes are implemented in C++:
//
//     JavaClasses()["com.example.Radio"] = {[] { return std::make_shared<Radio>(); }};
//     auto radio = NewJavaObject("com.example.Radio");     // null if there is no such class
//     radio->Call("Tune", {"news"});
class JavaObject {
public:
    virtual ~JavaObject() = default;
    // A method that the class does not have returns null.
    virtual JavaValue Call(std::string_view /*method*/, std::span<const JavaValue> /*arguments*/) { return {}; }
    virtual JavaValue CallStatic(std::string_view /*method*/, std::span<const JavaValue> /*arguments*/) { return {}; }

    JavaValue Call(std::string_view method, std::initializer_list<JavaValue> arguments = {}) {
        return Call(method, std::span(arguments.begin(), arguments.size()));
    }
    JavaValue CallStatic(std::string_view method, std::initializer_list<JavaValue> arguments = {}) {
        return CallStatic(method, std::span(arguments.begin(), arguments.size()));
    }
};

struct JavaClass {
    std::function<std::shared_ptr<JavaObject>()> create;
    std::map<std::string, JavaValue, std::less<>> fields; // static fields
};

// The registry of Java classes by full name. It includes the engine's player class.
std::map<std::string, JavaClass, std::less<>>& JavaClasses();

std::shared_ptr<JavaObject> NewJavaObject(std::string_view className);
// Returns the application's activity, or null if the player class is not registered.
std::shared_ptr<JavaObject> CurrentActivity();

}
