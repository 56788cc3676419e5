/*
 * Turns a content folder into the files of a game, or into an update for a game that was packed
 * earlier. Read comes first: it loads the settings, builds the bundles in memory and fills
 * `files`, `dataFiles`, `manifest` and `mapping`, which the writers then use. WriteData stores
 * them as numbered packages or as plain bundles, with a version record. WriteUpdate compares them
 * with a shipped data folder, writes what differs to a server folder and finishes with the list of
 * updates.
 */
#include "ContentPacker.h"

#include "AssetChecks.h"
#include "ContentChecks.h"
#include "core/BinaryUtil.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Json.h"
#include "engine/base/Md5.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/filesystem/UpdateFolder.h"
#include "RegionWriter.h"
#include "startup/native/GameDelegate.h"
#include "startup/update/VersionData.h"
#include "ToneWriter.h"

#include <filesystem>
#include <set>

namespace morvane {

// The marks of script modules (see ScriptModule.h).
static constexpr std::string_view BuildPrefix = "morvane build ", VersionPrefix = "morvane scripts ";

// Within the data folder.
static constexpr std::string_view StreamPath = "StreamingAssets/", ScriptsPath = "StreamingAssets/HotScripts/";

namespace {
// Errors are thrown within this file, and turned into messages by the public functions.
[[noreturn]] void Fail(const std::string& problem) { throw std::runtime_error(problem); }

// The first failure abandons the rest of the work, but files that were written before it stay on
// the disk.
template<class Work> std::string Try(Work work) {
    try {
        work();
        return {};
    } catch (const std::exception& error) { return error.what(); }
}

// The game refuses a whole manifest or update list for one invalid name.
void CheckName(const std::string& name, const std::string& file) {
    if (!UpdateFolder::IsValidName(name))
        Fail(
            file + ": the game would refuse the name \"" + name + "\"; rename the file, for instance without : and \\");
}

std::string Md5(const std::string& text) { return Md5Hex(AsBytes(text)); }

// Returns the relative paths of all files under a folder, except hidden ones.
std::set<std::string> FilesIn(const std::string& folder) {
    // A missing folder counts as an empty one, so the parts of the content are optional. The set
    // is sorted, so that files are packed in the same order wherever the folder is read.
    std::set<std::string> files;
    if (!std::filesystem::exists(folder)) return files;

    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !entry.path().filename().string().starts_with('.'))
            files.insert(entry.path().lexically_relative(folder));
    return files;
}

using Entries = std::vector<const std::pair<const std::string, std::string>*>;

// The entries point into a map, whose elements do not move when others are added. They must not be
// erased before the package is saved.
void WritePackage(const std::string& path, const Entries& entries, const PackSettings& settings) {
    void* package = GameDelegate::CreateEmptyPackage();
    GameDelegate::SetPackageAbsFilePath(package, path);
    GameDelegate::SetPackageVersion(package, static_cast<uint32_t>(FileSystemUtil::ConverVersion(settings.version)));

    for (auto* entry : entries)
        GameDelegate::CreatePackageEntry(package, AsBytes(entry->second), entry->first, settings.encipher);
    if (!GameDelegate::SavePackage(package, true)) Fail("cannot write " + path);
}

std::string PackagePath(const std::string& packages, int number) {
    return packages + "package_" + std::to_string(number) + ".pak";
}

using Digests = std::map<std::string, std::string>; // By name.

Digests EntriesOf(const std::string& path) {
    void* open = GameDelegate::FindEntryPackage(path); // The game may be running in this process.
    void* package = open ? open : GameDelegate::LoadPackage(path);
    if (!package) Fail(path + " is not a valid package");

    Digests digests;
    for (int i = 0; i < GameDelegate::GetPackageEntryCount(package); ++i) {
        void* entry = GameDelegate::GetEntryPackage(package, i);
        digests[GameDelegate::GetEntryPackageFileName(entry)] = GameDelegate::GetEntryPackageMd5(entry);
    }
    // Only a package that was loaded here is unloaded. One that was found open belongs to the
    // running game.
    if (!open) GameDelegate::UnloadPackage(path);
    return digests;
}

// Returns the entries of all of a game's packages.
Digests PackedFiles(const std::string& packages) {
    Digests digests;
    // Numbers start at 1 and end at the first gap. Merging keeps the entry that is already there,
    // so of two packages with the same name in them, the lower number counts.
    for (int number = 1; std::filesystem::exists(PackagePath(packages, number)); ++number)
        digests.merge(EntriesOf(PackagePath(packages, number)));

    if (digests.empty()) Fail("there are no packages in " + packages);
    return digests;
}

// Returns the bundle list of a game that stores its bundles as plain files.
std::vector<AssetBundleManifest::Entry> PlainBundles(const std::string& packages) {
    Bundle* base = Bundle::Open(packages + "base_pkg");
    auto* manifest = base ? As<AssetBundleManifest>(base->Load("AssetBundleManifest.asset")) : nullptr;
    if (!manifest) Fail(packages + "base_pkg is not a bundle manifest");

    // The list is copied first, so that nothing reads the manifest after its bundle is closed.
    auto bundles = manifest->bundles;
    base->Close(true);
    return bundles;
}

// The fields carry no names, so their order and widths must match what VersionData reads. A
// package count of 0 marks a game with plain bundles, which CheckShippedGame relies on.
void WriteVersion(const std::string& path, const PackSettings& settings, int packageCount) {
    BinaryUtil record;
    record.WriteInt32(0x30726576);
    record.WriteByte(0);
    record.WriteString(settings.version);
    record.WriteShort(static_cast<int16_t>(packageCount));
    record.WriteString(settings.assetbundleEncryptKey);
    record.WriteShort(settings.defaultLanguage);
    record.WriteBool(settings.sceneStreamAB);
    record.WriteBool(settings.offline);
    record.WriteBool(settings.popPrivacy);
    record.WriteString(settings.channel);
    // The count has one byte, which is why ReadPackSettings accepts at most 255 servers.
    record.WriteByte(static_cast<uint8_t>(settings.serverUrls.size()));
    for (auto& server : settings.serverUrls) {
        record.WriteString(server.url);
        record.WriteString(server.name);
    }

    std::string bytes(record.GetBuffer());
    // Encrypts the bytes in place, so it has to come before they are written.
    GameDelegate::EncryptBuffer(AsBytes(bytes), 1);
    WriteFileOrThrow(path, bytes);
}
}

// ---- Reading

bool ContentPacker::CanStart() const {
    // Without `offline`, at least one server needs an address. An empty list gives false as well.
    return settings.offline ||
        !std::ranges::all_of(settings.serverUrls, &std::string::empty, &PackSettings::Server::url);
}

// The steps depend on each other: the settings decide how assets are bundled, ReadModules adds to
// the data files that were read before it, and the mapping is complete only after ReadAssets. What
// an earlier call left behind is cleared, so the same packer can read again.
std::string ContentPacker::Read(const std::string& contentFolder) {
    return Try([&] {
        folder = contentFolder + "/";
        if (!std::filesystem::is_directory(folder)) Fail(folder + " is not a folder");

        // Without a pack.json, the default settings apply.
        settings = {};
        if (const std::string path = folder + "pack.json"; std::filesystem::exists(path))
            if (std::string error = ReadPackSettings(ReadFileOrThrow(path), settings); !error.empty())
                Fail(path + ": " + error);

        files.clear();
        manifest.clear();
        mapping = {};
        dataFiles.clear();
        ReadAssets();
        if (isStrict && manifest.empty()) Fail("there is no content in " + folder + "Assets");

        for (auto& path : FilesIn(folder + "data")) dataFiles[path] = LoadChecked("data/" + path);
        ReadModules();
        if (auto host = dataFiles.find("Resources/host.json"); isStrict && host != dataFiles.end())
            if (const std::string error = CheckStorage(host->second, IsPacked()); !error.empty())
                Fail(folder + "data/" + host->first + ": " + error);

        for (auto& path : FilesIn(folder + "raws")) ReadRaw("raws/" + path);
        // Packages carry the mapping as an entry of their own. For plain bundles, WriteData writes
        // it as a separate file.
        if (IsPacked()) files["mapping.txt"] = ToJson(mapping);
    });
}

// Returns a string that a script module carries, or an empty one if it has none.
static std::string_view MarkOf(std::string_view module, std::string_view prefix) {
    // The mark runs from the prefix to the next zero byte, or to the end if there is none, and
    // includes the prefix: "morvane scripts 1.2.0" for the version 1.2.0. The result points into
    // `module`, which must outlive it.
    const size_t begin = module.find(prefix);
    return begin == module.npos ? "" : module.substr(begin, module.find('\0', begin) - begin);
}

// Returns the file that a script module of the data folder was read from.
std::string ContentPacker::SourceOf(const std::string& module) const {
    // Expects a path that starts with ScriptsPath, which is cut off here. A module that exists in
    // the scripts folder is taken to come from there, as it replaces one of the same name from the
    // data folder.
    const std::string built = scripts + "/" + module.substr(ScriptsPath.size());
    return !scripts.empty() && std::filesystem::exists(built) ? built : folder + "data/" + module;
}

void ContentPacker::ReadModules() {
    // Built modules replace those of the same name that came from the data folder. Other modules
    // from there stay, and the loop below checks them too.
    if (!scripts.empty()) {
        const std::set<std::string> modules = FilesIn(scripts);
        if (modules.empty()) Fail("there are no script modules in " + scripts + ": build them");
        for (auto& name : modules) {
            const std::string source = scripts + "/" + name;
            std::string contents = ReadFileOrThrow(source);
            if (MarkOf(contents, BuildPrefix).empty()) Fail(source + " is not a compiled script module");
            dataFiles[std::string(ScriptsPath) + name] = std::move(contents);
        }
    }

    for (auto& [path, contents] : dataFiles) {
        if (!path.starts_with(ScriptsPath)) continue;
        const std::string source = SourceOf(path);
        // The name is checked as an update would list it, without the leading StreamingAssets
        // folder.
        CheckName(path.substr(StreamPath.size()), source);

        const std::string_view mark = MarkOf(contents, VersionPrefix);
        // A module without a version mark is accepted.
        if (mark.empty() || mark.substr(VersionPrefix.size()) == settings.version) continue;
        // If no scripts folder is set, the empty string is a prefix of any source, so this is
        // false and the advice is to build again.
        const bool isLeftOver = !source.starts_with(scripts);
        Fail(source + " has the version " + std::string(mark.substr(VersionPrefix.size())) + ", but pack.json has " +
            settings.version + ": " +
            (isLeftOver ? "delete it, since the scripts are built into " + scripts : "build the scripts again"));
    }
}

// road.region.json is packed as the binary file road.region.
void ContentPacker::ReadRaw(std::string path) {
    const std::string source = folder + path;
    std::string bytes = ReadFileOrThrow(source);
    if (path.ends_with(".region.json")) {
        // Moved out first, because `bytes` receives the converted region.
        const std::string json = std::move(bytes);
        if (std::string problem = RegionWriter::Convert(json, bytes, source); !problem.empty())
            Fail(source + ": " + problem);
        // Drops just the last extension. The checks below then see the name that is packed, so
        // road.region next to road.region.json is reported as a clash.
        path = std::filesystem::path(path).replace_extension();
    }
    CheckName(path, source);
    if (!files.emplace(path, std::move(bytes)).second) Fail("two files are called " + path);
}

std::string ContentPacker::LoadChecked(const std::string& path) const {
    std::string contents = ReadFileOrThrow(folder + path);
    // Unless the packer is strict, the file is read without a look at its contents.
    if (const std::string error = isStrict ? CheckSyntax(path, contents) : ""; !error.empty())
        Fail(folder + path + ": " + error);
    if (const std::string error = isStrict ? CheckMedia(path, contents) : ""; !error.empty())
        Fail(folder + path + ": " + error);
    return contents;
}

// Returns the bundle in which the game looks for a file that the mapping does not name.
static std::string FolderBundleOf(const std::string& path) {
    // Files of one folder share a bundle: Assets/Town/A.mat and Assets/Town/B.mat both give the
    // folded form of Assets/Town, followed by .pkg.
    return FoldPath(path.substr(0, path.rfind('/'))) + ".pkg";
}

std::string ContentPacker::BundleOf(const std::string& path) {
    // A member may be a file or a folder, and the first match wins. The added slash keeps the
    // member Assets/Town from matching Assets/Townhall/A.mat.
    for (auto& [bundle, members] : settings.bundles)
        for (auto& member : members)
            if (path == member || path.starts_with(member + "/")) {
                // The game could not derive a named bundle from the path, so the file gets an
                // entry in the mapping. Calling this twice for a file would add two.
                mapping.mapping.push_back({path, bundle});
                return bundle;
            }
    return FolderBundleOf(path);
}

// Town.tune is packed as the clip Town.wav.
static void RenderTune(std::string& path, std::string& bytes) {
    // Both arguments are replaced: the path gets the new extension, and the bytes become the
    // sound.
    Waveform wave;
    if (std::string problem = ToneWriter::Render(bytes, wave, path); !problem.empty()) Fail(path + ": " + problem);
    path = std::filesystem::path(path).replace_extension(".wav");
    bytes = wave.ToWav();
}

// Works in two passes. The first gives each file its bundle; the second looks up references, which
// may lead to a bundle that comes later in the order.
void ContentPacker::ReadAssets() {
    std::map<std::string, std::string> bundleOf; // Keyed by folded path.
    std::map<std::string, std::vector<AssetFile>> bundles;
    const std::set<std::string> paths = FilesIn(folder + "Assets");
    for (auto& name : paths) {
        // Town.png.json holds the settings of Town.png if that file exists. A Town.json without
        // such a partner is an asset itself.
        if (name.ends_with(".json") && paths.contains(name.substr(0, name.size() - 5))) continue; // Import settings.

        std::string path = "Assets/" + name, bytes = LoadChecked(path);
        std::string settingsOfFile = paths.contains(name + ".json") ? LoadChecked(path + ".json") : "";
        // Rendering comes after the search for settings, which go by the name Town.tune.json, and
        // before the path is recorded. Other assets must therefore refer to Town.wav, and a real
        // Town.wav beside the tune is a clash.
        if (path.ends_with(".tune")) RenderTune(path, bytes);

        // A new key starts with an empty name, so a name that is already set means that the folded
        // path is taken.
        std::string& bundle = bundleOf[FoldPath(path)];
        if (!bundle.empty()) Fail("two files are called " + path + ", ignoring case");
        bundle = BundleOf(path);
        CheckName(bundle, folder + path);
        bundles[bundle].push_back({path, std::move(bytes), settingsOfFile});
    }

    constexpr std::string_view Reference = "\"asset:";
    std::map<std::string, std::set<std::string>> references;
    for (auto& [bundle, assets] : bundles) {
        std::set<std::string> needed;
        for (auto& asset : assets)
            for (size_t at = 0; (at = asset.bytes.find(Reference, at)) != std::string::npos;) {
                at += Reference.size();
                // The target ends at the next quote: "asset:Assets/A.mat" gives Assets/A.mat.
                const std::string target = asset.bytes.substr(at, asset.bytes.find('"', at) - at);
                auto found = bundleOf.find(FoldPath(target));
                if (found == bundleOf.end()) Fail(asset.path + " refers to " + target + ", which does not exist");
                // A bundle does not list itself as a dependency, and the set drops repeated ones.
                // References within a bundle are still recorded below, since they can form a
                // circle too.
                if (found->second != bundle) needed.insert(found->second);
                references[FoldPath(asset.path)].insert(found->first);
            }

        files[bundle] = WriteBundle(bundle, assets);
        // The digest is that of the finished bundle, so it can be taken only after the bundle is
        // written.
        manifest.push_back({bundle, Md5(files[bundle]), {needed.begin(), needed.end()}});
    }

    if (const std::string circle = isStrict ? FindCircle(references) : ""; !circle.empty())
        Fail("assets refer to each other in a circle, which cannot be loaded: " + circle);

    const std::string list = R"({"type": "AssetBundleManifest", "bundles": )" + ToJson(manifest) + "}";
    // The manifest is wrapped last, since it holds the digests of the other bundles. It does not
    // list base_pkg itself.
    files["base_pkg"] = WriteBundle("base_pkg", {{"AssetBundleManifest.asset", list, ""}});
}

// ---- Writing

std::string ContentPacker::WriteData(const std::string& dataFolder) {
    return Try([&] {
        const std::string packages = dataFolder + "/StreamingAssets/packages/";
        std::error_code error;
        // Packages of an earlier, larger build would otherwise remain, and PackedFiles would count
        // them as part of this game.
        std::filesystem::remove_all(packages, error);
        if (!error) std::filesystem::create_directories(packages, error);
        if (error) Fail("cannot write to " + dataFolder + ": " + error.message());
        packageCount = 0;

        if (IsPacked()) {
            Entries entries;
            int64_t size = 0;
            for (auto& file : files) {
                entries.push_back(&file);
                size += static_cast<int64_t>(file.second.size());
                // A package is closed once it reaches packageSize, or at the last file. With a
                // size of 100, files of 60, 50 and 30 bytes give one package with the first two
                // and one with the third. Files are not split, so a package can exceed the size.
                if (size < settings.packageSize && &file != &*files.rbegin()) continue;
                WritePackage(PackagePath(packages, ++packageCount), entries, settings);
                entries.clear();
                size = 0;
            }
        } else {
            for (auto& [name, contents] : files) WriteFileOrThrow(packages + name, contents);
            WriteFileOrThrow(dataFolder + "/Resources/mapping.json", ToJson(mapping));
        }

        for (auto& [path, contents] : dataFiles) WriteFileOrThrow(dataFolder + "/" + path, contents);
        if (key) WriteFileOrThrow(dataFolder + "/Resources/modulekey.bytes", key->Public());
        // Comes after the packages, because their number is part of the record.
        WriteVersion(dataFolder + "/Resources/version.bytes", settings, packageCount);
    });
}

// ---- Updates

// Fails unless the game in that data folder could use an update from this content and key.
void ContentPacker::CheckShippedGame(const std::string& dataFolder) const {
    const std::string record = dataFolder + "/Resources/version.bytes", settingsFile = folder + "pack.json";
    if (!std::filesystem::exists(record)) Fail(dataFolder + " is not a packed game: there is no " + record);

    VersionData::Config shipped;
    if (!shipped.Parse(ReadFileOrThrow(record)))
        Fail(record + " is damaged, or was packed by a build with another BRINDLE_KEY");
    // An equal version passes, so an update may keep the number of the shipped game.
    if (FileSystemUtil::CompareVersion(settings.version, shipped.version) < 0)
        Fail(settingsFile + ": the version " + settings.version + " is older than the shipped " + shipped.version);
    if (IsPacked() != (shipped.packCount > 0))
        Fail(settingsFile + ": packageSize must " + (IsPacked() ? "" : "not ") + "be 0, as in the shipped game");

    const std::string publicKey = dataFolder + "/Resources/modulekey.bytes";
    // A game that was packed without a key has no such file, so reading it throws and the update
    // is refused.
    if (key && ReadFileOrThrow(publicKey) != key->Public())
        Fail("the key is not the one that the game was packed with: it does not match " + publicKey);
}

ContentPacker::Files ContentPacker::ChangedModules(const std::string& dataFolder) const {
    Files modules;
    for (auto& [path, contents] : dataFiles) {
        if (!path.starts_with(ScriptsPath)) continue;

        std::string shipped;
        // A module that the game does not have counts as changed. It has no shipped build mark to
        // compare, so the check of the marks is left out for it.
        const bool isShipped = engine::ReadFile(dataFolder + "/" + path, shipped);
        if (isShipped && shipped == contents) continue;

        const std::string source = SourceOf(path);
        if (!key) Fail(source + " has changed, and there is no key to sign it with");
        if (isShipped && MarkOf(shipped, BuildPrefix) != MarkOf(contents, BuildPrefix))
            Fail(source + " was compiled with other headers or another compiler than the shipped game");
        // The update carries the signed form, so the digest and size in the list are those of the
        // signed bytes.
        modules[path.substr(StreamPath.size())] = key->Signed(contents);
    }
    return modules;
}

std::string ContentPacker::WriteUpdate(const std::string& dataFolder, const std::string& serverFolder) {
    return Try([&] {
        // These two steps only read, so a refusal by either leaves the server folder as it was.
        CheckShippedGame(dataFolder);
        const Files modules = ChangedModules(dataFolder);

        // The list is written last, so that a server never lists files that it does not have yet.
        const std::string data = std::filesystem::absolute(dataFolder);
        const std::string text = IsPacked() ? ToJson(UpdatePackages(data, serverFolder, modules), true)
                                            : ToJson(UpdateBundles(data, serverFolder, modules), true);
        WriteFileOrThrow(serverFolder + "/updates.json", text);
    });
}

// Returns the packages of the last update that players keep, oldest first, and adds their entries to `known`. A package
// stays while at least half of it is in use, unless it would bring back a deleted file.
std::vector<Package::PakUpdateFiles::PakData> ContentPacker::KeptPackages(
    const std::string& server, const std::string& newPackage, const Files& current, Files& known) const {
    Package::PakUpdateFiles last;
    std::string list;
    // Without a readable list from an earlier update, nothing is kept, and the new package takes
    // in all that differs from the shipped game.
    if (!engine::ReadFile(server + "/updates.json", list) || !FromJson(list, last).empty()) return {};

    // Returns 0 if there is a deleted file. Bundles may go, since the game finds them only through base_pkg.
    const auto usedBytes = [&](const Files& entries) {
        size_t used = 0;
        for (auto& [name, digest] : entries) {
            const auto now = current.find(name);
            if (now == current.end() && name.starts_with("raws/")) return size_t{0};
            // An entry is in use if this content has it unchanged and no newer kept package
            // supplies it already.
            if (now != current.end() && now->second == digest && !known.contains(name)) used += files.at(name).size();
        }
        return used;
    };

    std::vector<Package::PakUpdateFiles::PakData> kept;
    std::ranges::reverse(last.datas); // The newest package that has a file supplies it.
    for (auto& package : last.datas) {
        const std::string path = server + "/" + package.remotePath;
        std::string bytes;
        // Script modules are listed too, but are not packages. A package with this update's own
        // name is about to be written again, so it cannot be kept.
        if (!path.ends_with(".pak") || package.remotePath == newPackage) continue;
        if (!engine::ReadFile(path, bytes) || Md5(bytes) != package.md5) continue;

        Files entries = EntriesOf(path);
        // Of a package of 1000 bytes, 500 must be in use; with 499 it is dropped. Its entries then
        // stay out of `known`, so that files which are still needed go into the new package.
        if (usedBytes(entries) * 2 < bytes.size()) continue;
        // Merging leaves existing entries alone, so the digest from the newer package stands. The
        // insertion at the front turns the reversed list back to oldest first.
        known.merge(entries);
        kept.insert(kept.begin(), package);
    }
    return kept;
}

Package::PakUpdateFiles ContentPacker::UpdatePackages(
    const std::string& dataFolder, const std::string& server, const Files& modules) {
    Package::PakUpdateFiles update{settings.version, 0, {}};
    update.versionCode = static_cast<int>(FileSystemUtil::ConverVersion(settings.version));
    auto add = [&](const std::string& name, const std::string& contents) {
        update.datas.push_back({name, Md5(contents), static_cast<int64_t>(contents.size())});
    };

    Files current, known;
    for (auto& [name, contents] : files) current[name] = Md5(contents);
    const std::string package = "update_" + settings.version + ".pak";
    update.datas = KeptPackages(server, package, current, known);
    // The shipped entries come second, because merging must not replace those of the kept
    // packages, which are newer. A file that changed in an earlier update and not since is thus
    // not packed again.
    known.merge(PackedFiles(dataFolder + "/StreamingAssets/packages/"));

    Entries changed;
    // A file that no package has gets an empty digest here, which differs from any real one, so it
    // counts as changed.
    for (auto& file : files)
        if (known[file.first] != current[file.first]) changed.push_back(&file);
    if (!changed.empty()) {
        WritePackage(server + "/" + package, changed, settings);
        // The finished package is read back, because players receive its bytes and not those of
        // the single entries.
        add(package, ReadFileOrThrow(server + "/" + package));
    }

    for (auto& [name, contents] : modules) {
        WriteFileOrThrow(server + "/" + name, contents);
        add(name, contents);
    }
    return update;
}

// Returns this content's mapping for players, who merge it into the shipped one: a file that has left a named bundle
// needs an entry as well.
AbMapping ContentPacker::UpdatedMapping(const std::string& dataFolder) const {
    const std::string path = dataFolder + "/Resources/mapping.json";
    AbMapping shipped, updated = mapping;
    if (const std::string problem = FromJson(ReadFileOrThrow(path), shipped); !problem.empty())
        Fail(path + ": " + problem);

    std::set<std::string> named;
    for (auto& entry : mapping.mapping) named.insert(entry.file);
    // Merging cannot remove a shipped entry. If Assets/Town/A.mat was in a named bundle and no
    // longer is, the old entry would still send players there, so a new one names its folder's
    // bundle.
    for (auto& entry : shipped.mapping)
        if (!named.contains(entry.file)) updated.mapping.push_back({entry.file, FolderBundleOf(entry.file)});
    return updated;
}

Package::UpdateFiles ContentPacker::UpdateBundles(
    const std::string& dataFolder, const std::string& server, const Files& modules) {
    Package::UpdateData set;
    // Each version has a folder of its own on the server: Town.pkg of version 1.0.1 is stored as
    // 1.0.1/Town.pkg.
    set.rootDir = set.version = settings.version;
    auto add = [&](std::vector<Package::UpdateItem>& items, const std::string& name, const std::string& contents,
                   const std::vector<std::string>& dependencies) {
        const std::string path = set.rootDir + "/" + name;
        items.push_back({path, name, Md5(contents), static_cast<int64_t>(contents.size()), dependencies});
        // The total grows with each item, so it covers bundles, raw files and modules alike.
        set.totalSize += items.back().size;
        WriteFileOrThrow(server + "/" + path, contents);
    };

    const std::string packages = dataFolder + "/StreamingAssets/packages/";
    // The comparison is with the shipped game and not with the last update, so the set holds all
    // that has changed since the game was packed.
    auto known = PlainBundles(packages);
    for (auto& bundle : manifest)
        if (std::find(known.begin(), known.end(), bundle) == known.end())
            add(set.datas, bundle.name, files[bundle.name], bundle.dependencies);

    for (auto& [name, contents] : files) {
        std::string old;
        // Raw files are not in the manifest, so their contents are compared directly. One that the
        // shipped game does not have is added as well.
        if (name.starts_with("raws/") && !(engine::ReadFile(packages + name, old) && old == contents))
            add(set.rawDatas, name, contents, {});
    }
    for (auto& [name, contents] : modules) add(set.rawDatas, name, contents, {});
    return {settings.version, {set}, UpdatedMapping(dataFolder)};
}

}
