/*
 * Holds the shared device description, checks formats against its render list, and cuts language
 * names out of the enum's own list.
 */
#include "engine/device/Device.h"

#include <algorithm>

namespace engine {

Device theDevice;

bool Device::CanRenderTo(TextureFormat format) const {
    return std::find(renderFormats.begin(), renderFormats.end(), format) != renderFormats.end();
}

#define TEXT_OF(...) #__VA_ARGS__
// The extra step expands the list macro first; TEXT_OF alone would quote the macro's name.
#define TEXT_OF_ALL(...) TEXT_OF(__VA_ARGS__)

std::string_view NameOf(SystemLanguage language) {
    if (language < SystemLanguage() || language > SystemLanguage::Unknown) language = SystemLanguage::Unknown;
    std::string_view names = TEXT_OF_ALL(SYSTEM_LANGUAGES);
    for (int i = 0; i < static_cast<int>(language); ++i) names.remove_prefix(names.find(", ") + 2);
    return names.substr(0, names.find(','));
}

}
