/*
 * Opens bundles and makes the objects of their assets on demand. Open reads the table, works out
 * where the bytes of each entry begin and adds the bundle to a list shared by the whole program.
 * Load finds an asset by its folded path and calls Make if its main object isn't alive; Make reads
 * and checks the bytes and passes them to the reader of their kind. Readers can lead back into
 * Load for references, so the depth, the request number and isBeingRead together keep that
 * recursion finite.
 */
#include "engine/assets/Bundle.h"

#include "engine/assets/AssetBundleManifest.h"
#include "engine/base/Assign.h"
#include "engine/base/FindIn.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/base/Scoped.h"
#include "engine/scene/Scene.h"

#include <filesystem>

namespace engine {

REGISTER(Bundle)
REGISTER(AssetBundleManifest)

// Loading an asset loads the assets that it refers to, recursively.
static constexpr int DeepestReferences = 64;
static int referenceDepth = 0;
static uint64_t currentRequest = 0; // counts top-level loads

// The list is never freed, so it can still be used while static objects are destroyed at exit.
static std::vector<Bundle*>& OpenBundles() {
    static auto& bundles = *new std::vector<Bundle*>;
    return bundles;
}

// As a size_t, -1 is the largest value, so the whole file counts as one piece.
Bundle* Bundle::Open(const std::string& file) { return Open(std::make_shared<FileStream>(file), -1, file); }

Bundle* Bundle::Open(std::shared_ptr<Stream> stream, size_t pieceSize, const std::string& origin) {
    BundleTable table;
    int64_t position = 0;
    std::string problem = ReadBundleTable(*stream, pieceSize, table, position);
    for (const Bundle* other : OpenBundles())
        if (problem.empty() && other->Name() == table.name) problem = "is open already";
    if (!problem.empty()) {
        log::Error("bundle " + origin + ": " + problem);
        return nullptr;
    }

    Bundle* bundle = Create<Bundle>();
    bundle->SetName(table.name);
    bundle->stream = std::move(stream);
    bundle->pieceSize = pieceSize;
    bundle->table = std::move(table);
    // Assets keep pointers to these entries, so the table is moved into the bundle first, and its
    // entries must not be added to or reordered afterwards.
    for (const BundleTable::Entry& entry : bundle->table.entries) {
        // The first entry with a path wins.
        bundle->assets.try_emplace(FoldPath(entry.path), Asset{&entry, position, {}});
        // Entries lie back to back: if the first starts at 100 and is 30 long, the second starts
        // at 130. An entry whose path is a duplicate still takes up its bytes, so it is counted
        // too.
        position += entry.size;
    }

    OpenBundles().push_back(bundle);
    bundle->DefineScenes();
    return bundle;
}

std::shared_ptr<AsyncOperation> Bundle::OpenAsync(
    std::shared_ptr<Stream> stream, size_t pieceSize, const std::string& origin) {
    return AsyncOperation::Start([=](AsyncOperation& operation) {
        operation.result = Open(stream, pieceSize, origin);
        if (!operation.result) operation.error = "the bundle can't be opened";
    });
}

// Scene texts are read when the bundle opens, unlike other assets. A scene goes by its file name
// without the folder, so equal names in two folders collide and the first one stays. `scenes`
// lists only what this bundle defined, and Close goes by that list.
void Bundle::DefineScenes() {
    for (auto& entry : table.entries) {
        if (entry.kind != "scene") continue;
        std::string scene = std::filesystem::path(entry.path).stem(), text;
        if (Scenes::IsDefined(scene)) log::Error("bundle '" + Name() + "': there is a scene '" + scene + "' already");
        else if (Read(*Find(entry.path), text)) {
            Scenes::Define(scene, std::move(text));
            scenes.push_back(std::move(scene));
        }
    }
}

namespace {
// Destroys the objects when its last holder lets go. Close shares one of these among the loaded
// scenes.
struct LoadedObjects {
    std::vector<Ref<EngineObject>> objects;
    ~LoadedObjects() {
        for (auto& object : objects) DestroyNow(object.Get());
    }
};
}

// With endsObjects, `loaded` has no other holder, and the objects end when this function returns.
// Otherwise they live until the last scene that was given a share drops it, or end here as well if
// there is no such scene.
void Bundle::Close(bool endsObjects) {
    auto loaded = std::make_shared<LoadedObjects>();
    for (auto& [path, asset] : assets)
        loaded->objects.insert(loaded->objects.end(), asset.objects.begin(), asset.objects.end());
    if (!endsObjects)
        for (Scene* scene : Scenes::Loaded())
            if (scene != &Scenes::Persistent()) scene->needs.push_back(loaded);

    for (auto& scene : scenes) Scenes::Define(scene, {});
    std::erase(OpenBundles(), this);
    DestroyNow(this);
}

Bundle::Asset* Bundle::Find(std::string_view path) { return FindIn(assets, FoldPath(path)); }

bool Bundle::Read(const Asset& asset, std::string& bytes) {
    if (ReadPieces(*stream, asset.position, asset.entry->size, pieceSize, bytes) &&
        HashName(bytes) == asset.entry->checksum)
        return true;

    log::Error("bundle '" + Name() + "': " + asset.entry->path + " is damaged");
    return false;
}

void Bundle::Make(Asset& asset) {
    if (referenceDepth >= DeepestReferences) {
        log::Error("bundle '" + Name() + "': " + asset.entry->path + ": references are nested too deeply");
        return;
    }

    // Try a broken asset only once per top-level load. Retrying at every reference takes exponential time.
    if (referenceDepth == 0) ++currentRequest;
    // Example: if ten materials refer to one broken texture, the first reference in a request
    // tries it and the other nine stop here. The next top-level load has a new number and tries
    // again.
    if (!Assign(asset.lastRequest, currentRequest)) return;

    AssetFile file{asset.entry->path, {}, asset.entry->settings};
    if (!Read(asset, file.bytes)) return;

    std::vector<EngineObject*> objects;
    const AssetKind* kind = AssetKind::Find(asset.entry->kind);
    // Breaks cycles: if A refers to B and B back to A, the inner Load of A finds this flag and
    // returns null instead of recursing.
    const Scoped reading(asset.isBeingRead, true);
    const Scoped deeper(referenceDepth, referenceDepth + 1);
    const std::string problem = kind ? kind->read(file, objects) : "this program knows no " + asset.entry->kind;
    if (!problem.empty()) log::Error("bundle '" + Name() + "': " + asset.entry->path + ": " + problem);
    asset.objects.assign(objects.begin(), objects.end());
}

EngineObject* Bundle::Load(std::string_view path, const TypeInfo* type) {
    Asset* asset = Find(path);
    if (!asset || asset->isBeingRead) return nullptr;
    // Only the main object decides whether the asset is made again, for instance after Unload has
    // destroyed it.
    if (asset->objects.empty() || !asset->objects[0]) Make(*asset);

    // The type selects among the objects of one file: for a PNG, asking for Sprite skips the
    // texture and returns the second object.
    for (auto& object : asset->objects)
        if (object && (!type || object->Type().IsA(*type))) return object.Get();
    return nullptr;
}

std::shared_ptr<AsyncOperation> Bundle::LoadAsync(std::string path, const TypeInfo* type) {
    // The operation holds a Ref, not `this`, because the bundle may be closed before it runs. The
    // result then stays null and the error is set.
    return AsyncOperation::Start([bundle = Ref<Bundle>(this), path, type](AsyncOperation& operation) {
        if (bundle) operation.result = bundle->Load(path, type);
        if (!operation.result) operation.error = "the asset can't be loaded";
    });
}

void Bundle::Unload(std::string_view path) {
    Asset* asset = Find(path);
    // Assets handed out by LoadReferred stay, since other assets may point to their objects.
    if (!asset || asset->isReferred) return;
    for (auto& object : asset->objects)
        if (!As<SceneObject>(object)) DestroyNow(object.Get());
}

// Searches the bundles in the order they were opened. One that lacks the asset or fails to load it
// is passed over, so a later bundle can still supply it.
std::vector<EngineObject*> Bundle::LoadReferred(std::string_view path) {
    std::vector<EngineObject*> objects;
    for (Bundle* bundle : OpenBundles()) {
        Asset* asset = bundle->Find(path);
        if (!asset || !bundle->Load(path)) continue;
        asset->isReferred = true;
        for (auto& object : asset->objects) objects.push_back(object.Get());
        break;
    }
    return objects;
}

// Searches every object made by every open bundle, so the cost grows with all that is loaded. It
// returns the path as the table spells it, not the folded key, and just the name for an object
// that no open bundle made.
std::string Bundle::PathOf(const EngineObject& object) {
    for (const Bundle* bundle : OpenBundles())
        for (const auto& [path, asset] : bundle->assets)
            for (const Ref<EngineObject>& made : asset.objects)
                if (made.Get() == &object) return asset.entry->path;
    return object.Name();
}

}
