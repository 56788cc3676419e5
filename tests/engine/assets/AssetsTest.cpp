/*
 * Checks how resources and settings use the folders held by the global theFolders: resources are
 * read from data/Resources, and settings are kept in settings.json in the persistent folder. Each
 * test points theFolders into its own TempFolder before it touches theResources or theSettings,
 * because those globals are shared. A second Settings object plays the part of the next program
 * start, as it can learn earlier values only from the file.
 */
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("resources: are found by name without extension and returned as copies") {
    TempFolder folder;
    theFolders = Folders::Of(folder / "data", folder / "player");
    // The explicit length keeps the zero byte, at which a plain C string would end.
    const std::string bytes("\x01\0\xff", 3);
    WriteFileOrThrow(folder / "data/Resources/version.bytes", bytes);
    // The text starts with a UTF-8 byte order mark, which Text must drop.
    WriteFileOrThrow(folder / "data/Resources/language.csv", "\xef\xbb\xbfid,textCN");
    WriteFileOrThrow(folder / "data/secret.txt", "not a resource");

    std::string copy = *theResources.Bytes("version");
    CHECK(copy == bytes);
    copy[0] = 7;
    CHECK(theResources.Bytes("version") == bytes);
    CHECK(theResources.Text("language") == "id,textCN");
    CHECK(!theResources.Bytes("missing"));
    // The file does exist one level above Resources, so the name itself has to be refused.
    CHECK(!theResources.Bytes("../secret"));

    theResources.replacements["version"] = "test";
    CHECK(theResources.Text("version") == "test");
}

TEST_CASE("settings: are saved at once and read at the next start") {
    TempFolder folder;
    theFolders.persistent = folder / "player";
    theSettings.Set("quality", 2);
    theSettings.Set("volume", 0.1f);
    theSettings.Set("name", "李 \"x\"");
    {
        // theSettings is still alive here, so the values must already be on disk without any
        // shutdown.
        Settings next;
        CHECK(next.GetInt("quality") == 2);
        CHECK(next.GetFloat("volume") == 0.1f);
        CHECK(next.GetText("name") == "李 \"x\"");
        CHECK(next.GetInt("name", 5) == 5); // stored with another type
        CHECK(next.GetInt("missing", -1) == -1);
        next.Set("quality", "high"); // a key holds one value
        next.Remove("volume");
    }
    Settings last;
    CHECK(last.GetInt("quality", -1) == -1);
    CHECK(last.GetText("quality") == "high");
    CHECK(!last.Has("volume"));

    theFolders.persistent = folder / "another player";
    // theSettings follows the folder: values of the previous player must not show up for the next
    // one.
    CHECK(!theSettings.Has("name"));
}

TEST_CASE("settings: a damaged file is renamed and saving works again") {
    TempFolder folder;
    theFolders.persistent = folder / "";
    theSettings.Set("quality", 2);
    std::string file;
    REQUIRE(ReadFile(folder / "settings.json", file));
    // Tries the empty file first and then ever longer beginnings; the longest one lacks the last
    // three bytes.
    for (size_t size = 0; size + 2 < file.size(); ++size) {
        WriteFileOrThrow(folder / "settings.json", file.substr(0, size));
        log::Capture log;
        Settings damaged;
        REQUIRE(!damaged.Has("quality"));
        REQUIRE(log.Has("damaged"));
        std::string aside;
        REQUIRE(ReadFile(folder / "settings.json.damaged", aside));
        REQUIRE(aside == file.substr(0, size));
        damaged.Set("quality", 1);
        REQUIRE(Settings().GetInt("quality") == 1);
    }
}
