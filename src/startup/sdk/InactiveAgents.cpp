/*
 * Gives the help desk's code for the device's language, and logs its start.
 */
#include "startup/sdk/InactiveAgents.h"

#include "engine/base/Log.h"

namespace morvane {

void AIHelpVelmo::OnAIHelpInitializedCallback() { log::Info("AIHelp init Ok"); }

std::string AIHelpVelmo::GetSystemLanuage() const {
    constexpr const char* Codes[] = {"af", "ar", "eu", "be", "bg", "ca", "zh-CN", "cs", "da", "nl", "en", "et", "fo",
        "fi", "fr", "de", "el", "he", "hu", "is", "id", "it", "ja", "ko", "lv", "lt", "no", "pl", "pt", "ro", "ru",
        "sr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi", "zh-CN", "zh-TW"};
    // The enum's value is the index, so a new language needs its code at the same position;
    // Unknown lies past the end and yields "en".
    static_assert(std::size(Codes) == static_cast<size_t>(SystemLanguage::Unknown));

    const auto index = static_cast<size_t>(theDevice.language);
    return index < std::size(Codes) ? Codes[index] : "en";
}

}
