/*
 * Tests that JoinPath returns an empty path for a name that could leave its folder, and that
 * WriteFile replaces whole files, creating missing folders, while ReadFile tells a failure apart
 * from an empty file.
 */
#include "engine/base/Paths.h"
#include "../../TempFolder.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("paths: an untrusted name cannot escape its folder") {
    struct Case {
        std::string_view folder, name, path;
    };
    using namespace std::literals;
    // Two dots are refused only as a whole part, so ..a/b.. passes; a/.. is refused although it
    // would stay inside. The sv suffix keeps the zero byte in the name.
    for (auto& [folder, name, path] : {Case{"data", "a/b.txt", "data/a/b.txt"}, {"data/", "a", "data/a"},
             {"", "a", "a"}, {"d", "..a/b..", "d/..a/b.."}, {"d", "./a", "d/./a"}, {"d", "", ""},
             {"d", "/etc/passwd", ""}, {"d", "..", ""}, {"d", "../a", ""}, {"d", "a/../../b", ""}, {"d", "a/..", ""},
             {"d", "a\\b", ""}, {"d", "c:a", ""}, {"d", "a\0b"sv, ""}})
        CHECK_MESSAGE(JoinPath(folder, name) == path, name);
}

TEST_CASE("paths: files are replaced atomically and read back") {
    TempFolder folder;
    std::string file = folder / "new/deep/file", text = "left over";
    // The length keeps the bytes after the zero.
    std::string contents("a\0b\r\n\xFF", 6);

    CHECK(!ReadFile(file, text));
    // A failed read clears the old text.
    CHECK(text.empty());
    CHECK(WriteFile(file, "something longer than what follows"));
    CHECK(WriteFile(file, contents));
    CHECK(ReadFile(file, text));
    CHECK(text == contents);
    // No temporary file is left.
    CHECK(std::distance(std::filesystem::directory_iterator(folder / "new/deep"), {}) == 1);
    CHECK(WriteFile(file, ""));
    CHECK(ReadFile(file, text));
    CHECK(text.empty());

    CHECK(!ReadFile(folder / "new", text));      // a folder
    CHECK(!WriteFile(folder / "new/deep", "x")); // a folder has that name
    CHECK(!WriteFile(file + "/below", "x"));     // below a file
    CHECK(std::filesystem::is_directory(folder / "new/deep"));
}
