#pragma once

#include "engine/assets/BundleFile.h"
#include "engine/scene/AsyncOperation.h"

#include <unordered_map>

namespace engine {

// Files of content that are stored, opened and closed together. Each is one asset, known by its path; neither case nor
// the direction of slashes counts.
//
//     Bundle* bundle = Bundle::Open("packages/assets/heroes.pkg");
//     auto* knight = As<SceneObject>(bundle->Load("Assets/Heroes/Knight.prefab"));
//     auto* face = As<Sprite>(bundle->Load("Assets/Heroes/Face.png", &Sprite::type)); // a picture is a texture, too
//     bundle->Close(true);
//
// An asset may refer to those of other bundles, as long as these are open when it is loaded. While a bundle is open,
// the scenes in it can be loaded by name.
class Bundle : public NamedObject {
    TYPE(Bundle, NamedObject)
public:
    // None, with the reason in the log, if it is damaged, or if a bundle of its name is open already. A stream is read
    // in pieces of at most `pieceSize` bytes; `origin` tells the log where it comes from.
    static Bundle* Open(const std::string& file);
    static Bundle* Open(std::shared_ptr<Stream> stream, size_t pieceSize, const std::string& origin);
    static std::shared_ptr<AsyncOperation> OpenAsync(
        std::shared_ptr<Stream> stream, size_t pieceSize, const std::string& origin);

    // With its objects, or without: then they last as long as one of the scenes that are loaded now.
    void Close(bool endsObjects);

    // The first object of that asset, or the first of that class. None if there is none, or if its file is damaged: the
    // log tells. The same one every time, as long as it lives.
    EngineObject* Load(std::string_view path, const TypeInfo* type = nullptr);
    std::shared_ptr<AsyncOperation> LoadAsync(std::string path, const TypeInfo* type = nullptr);
    // Frees what was loaded from that path, if no other asset refers to it. Prefabs stay: their copies may ask for
    // them.
    void Unload(std::string_view path);

    // What others refer to as "asset:PATH": the objects of that asset, from whichever open bundle has it.
    static std::vector<EngineObject*> LoadReferred(std::string_view path);

    const BundleTable& Table() const { return table; }

private:
    struct Asset {
        const BundleTable::Entry* entry = nullptr;
        int64_t position = 0; // of its bytes
        std::vector<Ref<EngineObject>> objects;
        bool isReferred = false, isBeingRead = false;
    };
    Asset* Find(std::string_view path);
    bool Read(const Asset& asset, std::string& bytes);
    void Make(Asset& asset);
    void DefineScenes();

    std::shared_ptr<Stream> stream;
    size_t pieceSize = 0;
    BundleTable table;
    std::unordered_map<std::string, Asset> assets; // by folded path
    std::vector<std::string> scenes;               // those that can be loaded thanks to this bundle
};

}
