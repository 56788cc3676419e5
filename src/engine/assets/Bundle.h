#pragma once

#include "engine/assets/BundleFile.h"
#include "engine/scene/AsyncOperation.h"

#include <unordered_map>

namespace engine {

// An archive of assets that are opened and closed together. Assets are looked up by path, ignoring case and the
// direction of slashes.
//
//     Bundle* bundle = Bundle::Open("packages/assets/heroes.pkg");
//     auto* knight = As<SceneObject>(bundle->Load("Assets/Heroes/Knight.prefab"));
//     auto* face = As<Sprite>(bundle->Load("Assets/Heroes/Face.png", &Sprite::type)); // the default is the texture
//     bundle->Close(true);
//
// An asset may refer to assets of other bundles, which must be open when it is loaded. While a bundle is open, its
// scenes can be loaded by name.
class Bundle : public NamedObject {
    TYPE(Bundle, NamedObject)
public:
    // Logs the reason and returns null if the bundle is damaged or one with the same name is already open. A stream is
    // read in pieces of at most `pieceSize` bytes; `origin` names it in the log.
    static Bundle* Open(const std::string& file);
    static Bundle* Open(std::shared_ptr<Stream> stream, size_t pieceSize, const std::string& origin);
    static std::shared_ptr<AsyncOperation> OpenAsync(
        std::shared_ptr<Stream> stream, size_t pieceSize, const std::string& origin);

    // Destroys the loaded objects now if `endsObjects` is true, else when the last currently loaded scene is unloaded.
    void Close(bool endsObjects);

    // Returns the asset's first object, or its first object of `type`; repeated calls return the same object. Returns
    // null if there is no such object or the asset is damaged. Damage is logged.
    EngineObject* Load(std::string_view path, const TypeInfo* type = nullptr);
    std::shared_ptr<AsyncOperation> LoadAsync(std::string path, const TypeInfo* type = nullptr);
    // Destroys the objects loaded from `path`, unless another asset refers to them. Prefabs are kept, because their
    // instances may still refer to them.
    void Unload(std::string_view path);

    // Resolves an "asset:PATH" reference: returns the asset's objects from the first open bundle that has it.
    static std::vector<EngineObject*> LoadReferred(std::string_view path);

    // Returns the path of the asset that an object comes from, for messages; without one, the object's name.
    static std::string PathOf(const EngineObject& object);

    const BundleTable& Table() const { return table; }

private:
    struct Asset {
        const BundleTable::Entry* entry = nullptr;
        int64_t position = 0; // offset of the asset's bytes in the stream
        std::vector<Ref<EngineObject>> objects;
        bool isReferred = false, isBeingRead = false;
        uint64_t lastRequest = 0; // the last top-level load that tried to create this asset
    };
    Asset* Find(std::string_view path);
    [[nodiscard]] bool Read(const Asset& asset, std::string& bytes);
    void Make(Asset& asset);
    void DefineScenes();

    std::shared_ptr<Stream> stream;
    size_t pieceSize = 0;
    BundleTable table;
    std::unordered_map<std::string, Asset> assets; // by folded path
    std::vector<std::string> scenes;               // the scene names that this bundle has defined
};

}
