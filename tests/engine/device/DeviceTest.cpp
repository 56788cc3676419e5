/*
 * Pins SystemLanguage numbers to their names, because stored numbers must keep their meaning;
 * numbers outside the known range, such as 43 and -1, give "Unknown".
 */
#include "engine/device/Device.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("device: languages keep their stored numbers and names") {
    const struct {
        int number;
        const char* name;
    } cases[] = {{0, "Afrikaans"}, {6, "Chinese"}, {10, "English"}, {31, "SerboCroatian"}, {40, "ChineseSimplified"},
        {41, "ChineseTraditional"}, {42, "Unknown"}, {43, "Unknown"}, {-1, "Unknown"}};
    for (auto& one : cases) CHECK(NameOf(static_cast<SystemLanguage>(one.number)) == one.name);
}
