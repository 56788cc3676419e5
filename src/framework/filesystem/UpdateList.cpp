/*
 * Turns the JSON text of an update list into one map of files keyed by local name, whichever of
 * its two forms it has. Parse clears the object and hands the text to ParsePackages or ParseSets,
 * which pass their entries through Add to be validated and stored. The text is read twice, into
 * the records and into a shape that shows which arrays are present. The first problem ends the
 * parse and is returned, with the entries stored so far still in the map.
 */
#include "framework/filesystem/UpdateList.h"

#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/filesystem/UpdateFolder.h"

namespace morvane {

namespace {
// Shows which `datas` arrays a list really has. The list's own records cannot tell a missing array from an empty one.
struct UpdateListShape {
    struct Entry {
        std::optional<std::vector<RawJson>> datas;
        FIELDS(datas)
    };
    std::optional<std::vector<Entry>> datas;
    FIELDS(datas)
};
}

std::string UpdateList::Parse(std::string_view text, bool isPacked, std::string_view oldestSet) {
    *this = {};
    if (std::string error = isPacked ? ParsePackages(text) : ParseSets(text, oldestSet); !error.empty()) return error;

    // Looks up each parent folder of a name: for 'a/b/c' first 'a', then 'a/b'.
    for (auto& [name, file] : files)
        for (size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash + 1))
            if (files.Has(name.substr(0, slash))) return "'" + name.substr(0, slash) + "' is both a file and a folder";
    return {};
}

std::string UpdateList::ParsePackages(std::string_view text) {
    Package::PakUpdateFiles list;
    UpdateListShape shape;
    if (std::string error = FromJson(text, list); !error.empty()) return error;
    if (std::string error = FromJson(text, shape); !error.empty()) return error;
    version = list.version;
    hasDatas = shape.datas.has_value();

    for (auto& data : list.datas)
        if (std::string error = Add({{data.remotePath, data.remotePath, data.md5, data.size, {}}}); !error.empty())
            return error;
    return {};
}

std::string UpdateList::ParseSets(std::string_view text, std::string_view oldestSet) {
    Package::UpdateFiles list;
    UpdateListShape shape;
    if (std::string error = FromJson(text, list); !error.empty()) return error;
    if (std::string error = FromJson(text, shape); !error.empty()) return error;
    version = list.version;
    hasDatas = shape.datas.has_value();
    mapping = list.mapping;

    // A set without a `datas` array is skipped together with its raw files. If no set has such an array and a version,
    // the list is malformed; it does not withdraw the installed update.
    bool isSound = list.datas.empty();
    // Both records come from one text, so index i means the same set in each. This holds only
    // before Sort reorders list.datas.
    for (size_t i = 0; i < list.datas.size(); ++i) {
        if (!shape.datas->at(i).datas) list.datas[i].rawDatas.clear();
        else if (FileSystemUtil::ConverVersion(list.datas[i].version) > 0) isSound = true;
    }
    hasDatas = hasDatas && isSound;

    list.Sort();
    for (auto& set : list.datas) {
        if (FileSystemUtil::CompareVersion(set.version, oldestSet) < 0) continue;

        // Add overwrites an entry of the same name, so a file that a set lists in both arrays ends
        // up as raw.
        for (bool isRaw : {false, true})
            for (auto& item : isRaw ? set.rawDatas : set.datas) {
                item.remotePath = JoinPath(set.rootDir, item.abName);
                if (std::string error = Add({item, isRaw}); !error.empty()) return error;
            }
    }
    return {};
}

std::string UpdateList::Add(File file) {
    constexpr size_t Md5Size = 32;
    // At 2^40 bytes each, it takes 2^23 files, about 8.4 million, to overflow an int64_t.
    constexpr int64_t MaxSize = 1ll << 40; // Keeps sums of sizes from overflowing.
    const std::string entry = "the entry '" + file.abName + "'";

    if (!UpdateFolder::IsValidName(file.abName) || JoinPath("", file.remotePath).empty())
        return entry + " has an invalid path";
    // The test accepts lower-case hex only, so the digest is folded first.
    file.md5 = FoldPath(file.md5);
    if (file.md5.size() != Md5Size || file.md5.find_first_not_of("0123456789abcdef") != file.md5.npos)
        return entry + " has an invalid digest";
    if (file.size < 0 || file.size > MaxSize) return entry + " has an invalid size";

    files[file.abName] = file;
    return {};
}

}
