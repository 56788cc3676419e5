#pragma once

#include <string_view>

namespace engine {

#define SYSTEM_LANGUAGES                                                                                               \
    Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Estonian,       \
        Faroese, Finnish, French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean,  \
        Latvian, Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian,       \
        Spanish, Swedish, Thai, Turkish, Ukrainian, Vietnamese, ChineseSimplified, ChineseTraditional, Unknown

// The values are stored in settings and text keys, so the order must never change.
enum class SystemLanguage : int { SYSTEM_LANGUAGES };

std::string_view NameOf(SystemLanguage language); // "English"; "Unknown" for any other value

}
