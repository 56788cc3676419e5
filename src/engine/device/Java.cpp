/*
 * Keeps the registry of Java classes, creates objects from it by name, and finds the activity in
 * the player class's static fields.
 */
#include "engine/device/Java.h"

namespace engine {

static constexpr std::string_view Player = "engine.Player";

std::map<std::string, JavaClass, std::less<>>& JavaClasses() {
    static auto& classes = *new std::map<std::string, JavaClass, std::less<>>{
        {std::string(Player), {nullptr, {{"currentActivity", std::make_shared<JavaObject>()}}}}};
    return classes;
}

std::shared_ptr<JavaObject> NewJavaObject(std::string_view className) {
    auto found = JavaClasses().find(className);
    // The player class is registered without a create function, so asking for it gives null, as an
    // unknown name does.
    return found != JavaClasses().end() && found->second.create ? found->second.create() : nullptr;
}

std::shared_ptr<JavaObject> CurrentActivity() {
    auto found = JavaClasses().find(Player);
    if (found == JavaClasses().end()) return nullptr;
    return std::get<std::shared_ptr<JavaObject>>(found->second.fields["currentActivity"]);
}

}
