/*
 * Builds a small game from one text file, once with empty settings and once with a package size of
 * zero, and checks that both ways the text loads back through the game's file system.
 */
#include "SmallGame.h"

#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("small game: reads content in packages and in plain bundles") {
    for (const char* settings : {"{}", R"({"packageSize": 0})"}) {
        CAPTURE(settings);
        TempFolder folder;
        WriteFileOrThrow(folder / "content/pack.json", settings);
        WriteFileOrThrow(folder / "content/Assets/Hello.txt", "hello");

        // The content folder has to be filled before this line, because the game is built from it.
        SmallGame game(folder / "game", folder / "content");
        const Asset* asset = game.files->LoadAsset("Assets/Hello.txt", false, true, false);
        const auto* text = asset ? asset->GetOrigin<TextAsset>() : nullptr;
        REQUIRE(text);
        CHECK(text->text == "hello");
    }
}
