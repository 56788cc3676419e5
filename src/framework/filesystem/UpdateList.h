#pragma once

#include "engine/base/OrderedMap.h"
#include "framework/filesystem/Package.h"

namespace morvane {

inline constexpr std::string_view ScriptFolder = "HotScripts/"; // of the updated script modules

// An update list ("updates.json") of either form, validated and reduced to the files that it asks for.
struct UpdateList {
    // `remotePath` is relative to the server's update folder, `abName` to the local one. `md5` is in lower case, and
    // `size` is 0 if the list does not state it.
    struct File : Package::UpdateItem {
        bool isRaw = false; // Listed under `rawDatas`.

        // The game may delete a raw file once it has used it. Script modules are listed as raw files, but must stay.
        bool IsDisposable() const { return isRaw && !abName.starts_with(ScriptFolder); }
    };

    std::string version;
    bool hasDatas = false;               // A list without `datas` says nothing; an empty `datas` withdraws all files.
    OrderedMap<std::string, File> files; // By `abName`. Of several entries with one name, the newest wins.
    AbMapping mapping;

    // Parses the packed form, or the form with update sets, of which those older than `oldestSet` are skipped. Returns
    // an error message, or an empty string. One bad entry rejects the whole list.
    [[nodiscard]] std::string Parse(std::string_view text, bool isPacked, std::string_view oldestSet = {});

private:
    [[nodiscard]] std::string ParsePackages(std::string_view text);
    [[nodiscard]] std::string ParseSets(std::string_view text, std::string_view oldestSet);
    [[nodiscard]] std::string Add(File file);
};

}
