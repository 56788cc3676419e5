#include "ContentPacker.h"

#include "core/BinaryUtil.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "startup/native/GameDelegate.h"

#include <filesystem>
#include <set>

namespace morvane {

namespace {
// Errors are thrown within this file, and turned into messages by the public functions.
[[noreturn]] void Fail(const std::string& problem) { throw std::runtime_error(problem); }

template<class Work> std::string Try(Work work) {
    try {
        work();
        return {};
    } catch (const std::exception& error) { return error.what(); }
}

std::string Load(const std::string& path) {
    std::string contents;
    if (!engine::ReadFile(path, contents)) Fail(path + " can't be read");
    return contents;
}
void Save(const std::string& path, std::string_view contents) {
    if (!WriteFile(path, contents)) Fail(path + " can't be written");
}

std::string Md5(const std::string& text) { return GameDelegate::Md5(AsBytes(text)); }

// Returns the relative paths of all files under a folder, except hidden ones.
std::set<std::string> FilesIn(const std::string& folder) {
    std::set<std::string> files;
    if (!std::filesystem::exists(folder)) return files;

    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !entry.path().filename().string().starts_with('.'))
            files.insert(entry.path().lexically_relative(folder));
    return files;
}

using Entries = std::vector<const std::pair<const std::string, std::string>*>;

void WritePackage(const std::string& path, const Entries& entries, const PackSettings& settings) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    void* package = GameDelegate::CreateEmptyPackage();
    GameDelegate::SetPackageAbsFilePath(package, path);
    GameDelegate::SetPackageVersion(package, static_cast<uint32_t>(FileSystemUtil::ConverVersion(settings.version)));

    for (auto* entry : entries)
        GameDelegate::CreatePackageEntry(package, AsBytes(entry->second), entry->first, settings.encipher);
    if (!GameDelegate::SavePackage(package, true)) Fail(path + " can't be written");
}

std::string PackagePath(const std::string& packages, int number) {
    return packages + "package_" + std::to_string(number) + ".pak";
}

// Returns the digest of every entry in a game's packages, by name.
std::map<std::string, std::string> PackedFiles(const std::string& packages) {
    std::map<std::string, std::string> digests;
    for (int number = 1; std::filesystem::exists(PackagePath(packages, number)); ++number) {
        const std::string path = PackagePath(packages, number);
        void* open = GameDelegate::FindEntryPackage(path); // The game may be running in this process.
        void* package = open ? open : GameDelegate::LoadPackage(path);
        if (!package) Fail(path + " is not a valid package");

        for (int i = 0; i < GameDelegate::GetPackageEntryCount(package); ++i) {
            void* entry = GameDelegate::GetEntryPackage(package, i);
            digests[GameDelegate::GetEntryPackageFileName(entry)] = GameDelegate::GetEntryPackageMd5(entry);
        }
        if (!open) GameDelegate::UnloadPackage(path);
    }

    if (digests.empty()) Fail("there are no packages in " + packages);
    return digests;
}

// Returns the bundle list of a game that stores its bundles as plain files.
std::vector<AssetBundleManifest::Entry> PlainBundles(const std::string& packages) {
    Bundle* base = Bundle::Open(packages + "base_pkg");
    auto* manifest = base ? As<AssetBundleManifest>(base->Load("AssetBundleManifest.asset")) : nullptr;
    if (!manifest) Fail(packages + "base_pkg is not a bundle manifest");

    auto bundles = manifest->bundles;
    base->Close(true);
    return bundles;
}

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
    record.WriteByte(static_cast<uint8_t>(settings.serverUrls.size()));
    for (auto& server : settings.serverUrls) {
        record.WriteString(server.url);
        record.WriteString(server.name);
    }

    std::string bytes(record.GetBuffer());
    GameDelegate::EncryptBuffer(AsBytes(bytes), 1);
    Save(path, bytes);
}
}

// ---- Reading

std::string ContentPacker::Read(const std::string& contentFolder) {
    return Try([&] {
        folder = contentFolder + "/";
        if (!std::filesystem::is_directory(folder)) Fail(folder + " is not a folder");

        settings = {};
        if (std::filesystem::exists(folder + "pack.json"))
            if (std::string error = FromJson(Load(folder + "pack.json"), settings); !error.empty())
                Fail(folder + "pack.json: " + error);
        if (settings.serverUrls.empty() || settings.serverUrls.size() > 255) Fail("1 to 255 servers are needed");

        files.clear();
        manifest.clear();
        mapping = {};
        ReadAssets();
        for (auto& path : FilesIn(folder + "raws")) files["raws/" + path] = Load(folder + "raws/" + path);
        if (IsPacked()) files["mapping.txt"] = ToJson(mapping);
    });
}

std::string ContentPacker::BundleOf(const std::string& path) {
    for (auto& [bundle, members] : settings.bundles)
        for (auto& member : members)
            if (path == member || path.starts_with(member + "/")) {
                mapping.mapping.push_back({path, bundle});
                return bundle;
            }
    return FoldPath(path.substr(0, path.rfind('/'))) + ".pkg";
}

void ContentPacker::ReadAssets() {
    std::map<std::string, std::string> bundleOf; // by folded path
    std::map<std::string, std::vector<AssetFile>> bundles;
    const std::set<std::string> paths = FilesIn(folder + "Assets");
    for (auto& name : paths) {
        if (name.ends_with(".json") && paths.contains(name.substr(0, name.size() - 5))) continue; // Import settings.

        const std::string path = "Assets/" + name;
        std::string& bundle = bundleOf[FoldPath(path)];
        if (!bundle.empty()) Fail("two files are called " + path + " if case does not count");
        bundle = BundleOf(path);
        std::string settingsOfFile = paths.contains(name + ".json") ? Load(folder + path + ".json") : "";
        bundles[bundle].push_back({path, Load(folder + path), settingsOfFile});
    }

    constexpr std::string_view Reference = "\"asset:";
    for (auto& [bundle, assets] : bundles) {
        std::set<std::string> needed;
        for (auto& asset : assets)
            for (size_t at = 0; (at = asset.bytes.find(Reference, at)) != std::string::npos;) {
                at += Reference.size();
                const std::string target = asset.bytes.substr(at, asset.bytes.find('"', at) - at);
                auto found = bundleOf.find(FoldPath(target));
                if (found == bundleOf.end()) Fail(asset.path + " refers to " + target + ", which is not there");
                if (found->second != bundle) needed.insert(found->second);
            }

        files[bundle] = WriteBundle(bundle, assets);
        manifest.push_back({bundle, Md5(files[bundle]), {needed.begin(), needed.end()}});
    }

    const std::string list = R"({"type": "AssetBundleManifest", "bundles": )" + ToJson(manifest) + "}";
    files["base_pkg"] = WriteBundle("base_pkg", {{"AssetBundleManifest.asset", list, ""}});
}

// ---- Writing

std::string ContentPacker::WriteData(const std::string& dataFolder) {
    return Try([&] {
        const std::string packages = dataFolder + "/StreamingAssets/packages/";
        std::filesystem::remove_all(packages);
        packageCount = 0;

        if (IsPacked()) {
            Entries entries;
            int64_t size = 0;
            for (auto& file : files) {
                entries.push_back(&file);
                size += static_cast<int64_t>(file.second.size());
                if (size < settings.packageSize && &file != &*files.rbegin()) continue;
                WritePackage(PackagePath(packages, ++packageCount), entries, settings);
                entries.clear();
                size = 0;
            }
        } else {
            for (auto& [name, contents] : files) Save(packages + name, contents);
            Save(dataFolder + "/Resources/mapping.json", ToJson(mapping));
        }

        for (auto& path : FilesIn(folder + "data")) Save(dataFolder + "/" + path, Load(folder + "data/" + path));
        if (key) Save(dataFolder + "/Resources/modulekey.bytes", key->Public());
        WriteVersion(dataFolder + "/Resources/version.bytes", settings, packageCount);
    });
}

std::map<std::string, std::string> ContentPacker::ChangedModules(const std::string& streamFolder) const {
    std::map<std::string, std::string> modules;
    const std::string own = folder + "data/StreamingAssets/";
    for (auto& file : FilesIn(own + "HotScripts")) {
        const std::string name = "HotScripts/" + file, contents = Load(own + name);
        std::string old;
        if (!engine::ReadFile(streamFolder + name, old) || old != contents)
            modules[name] = key ? key->Signed(contents) : contents;
    }
    return modules;
}

std::string ContentPacker::WriteUpdate(const std::string& dataFolder, const std::string& serverFolder) {
    return Try([&] {
        const std::string data = std::filesystem::absolute(dataFolder), stream = data + "/StreamingAssets/";
        const std::string text = IsPacked() ? ToJson(UpdatePackages(stream, serverFolder), true)
                                            : ToJson(UpdateBundles(stream, serverFolder), true);
        Save(serverFolder + "/updates.json", text);
    });
}

Package::PakUpdateFiles ContentPacker::UpdatePackages(const std::string& streamFolder, const std::string& server) {
    Package::PakUpdateFiles update{settings.version, 0, {}};
    update.versionCode = static_cast<int>(FileSystemUtil::ConverVersion(settings.version));
    auto add = [&](const std::string& name, const std::string& contents) {
        update.datas.push_back({name, Md5(contents), static_cast<int64_t>(contents.size())});
    };

    auto known = PackedFiles(streamFolder + "packages/");
    Entries changed;
    for (auto& file : files)
        if (known[file.first] != Md5(file.second)) changed.push_back(&file);
    if (!changed.empty()) {
        const std::string name = "update_" + settings.version + ".pak";
        WritePackage(server + "/" + name, changed, settings);
        add(name, Load(server + "/" + name));
    }

    for (auto& [name, contents] : ChangedModules(streamFolder)) {
        Save(server + "/" + name, contents);
        add(name, contents);
    }
    return update;
}

Package::UpdateFiles ContentPacker::UpdateBundles(const std::string& streamFolder, const std::string& server) {
    Package::UpdateData set;
    set.rootDir = set.version = settings.version;
    auto add = [&](std::vector<Package::UpdateItem>& items, const std::string& name, const std::string& contents,
                   const std::vector<std::string>& dependencies) {
        const std::string path = set.rootDir + "/" + name;
        items.push_back({path, name, Md5(contents), static_cast<int64_t>(contents.size()), dependencies});
        set.totalSize += items.back().size;
        Save(server + "/" + path, contents);
    };

    auto known = PlainBundles(streamFolder + "packages/");
    for (auto& bundle : manifest)
        if (std::find(known.begin(), known.end(), bundle) == known.end())
            add(set.datas, bundle.name, files[bundle.name], bundle.dependencies);

    for (auto& [name, contents] : files) {
        std::string old;
        if (name.starts_with("raws/") && !(engine::ReadFile(streamFolder + "packages/" + name, old) && old == contents))
            add(set.rawDatas, name, contents, {});
    }
    for (auto& [name, contents] : ChangedModules(streamFolder)) add(set.rawDatas, name, contents, {});
    return {settings.version, {set}, mapping};
}

}
