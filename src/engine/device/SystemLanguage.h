#pragma once

#include <string_view>

namespace engine {

#define SYSTEM_LANGUAGES                                                                                               \
    Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Estonian,       \
        Faroese, Finnish, French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean,  \
        Latvian, Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian,       \
        Spanish, Swedish, Thai, Turkish, Ukrainian, Vietnamese, ChineseSimplified, ChineseTraditional, Unknown

// Stored in settings and text keys: the order never changes.
enum class SystemLanguage : int { SYSTEM_LANGUAGES };

std::string_view NameOf(SystemLanguage language); // "English"; "Unknown" for any other value

}
