/*
 * Turns the bytes of content files into engine objects. The table Kinds pairs the name and the
 * extensions of each kind with a reader; AssetKind::Find picks a row by name, AssetKind::OfFile by
 * file extension. A reader fills `objects` with the main asset first and reports failure through
 * the returned text, which is empty on success. Where possible it parses before it creates an
 * object; where the fields are read into the object itself, it destroys that object on an error.
 * Some readers move the bytes out of the file, so an AssetFile serves for one read.
 */
#include "engine/assets/AssetKinds.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"
#include "engine/audio/AudioClip.h"
#include "engine/base/Json.h"
#include "engine/render/Cubemap.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneText.h"
#include "engine/timeline/Timeline.h"
#include "engine/ui/text/Font.h"
#include "engine/video/VideoClip.h"

#include <filesystem>

namespace engine {

using Objects = std::vector<EngineObject*>;

// Drops the folders and the last extension: "Assets/Heroes/Knight.png" gives "Knight".
static std::string NameOf(const AssetFile& file) { return std::filesystem::path(file.path).stem(); }

static std::string MakeText(AssetFile& file, Objects& objects) {
    auto* asset = Create<TextAsset>();
    asset->SetName(NameOf(file));
    asset->text = std::move(file.bytes);
    objects = {asset};
    return {};
}

static std::string MakePrefab(AssetFile& file, Objects& objects) {
    SceneObject* prefab = nullptr;
    std::string error = ReadPrefab(file.bytes, prefab, file.path);
    if (prefab) objects = {prefab};
    return error;
}

static std::string MakeData(AssetFile& file, Objects& objects) {
    DataAsset* asset = nullptr;
    std::string error = ReadDataAsset(file.bytes, asset, file.path);
    if (!asset) return error;
    objects = {asset};
    return {};
}

namespace {
// The one setting that must be known before any object exists, because it decides which objects
// are made. It is read on its own, ahead of the others.
struct TextureShape {
    bool cubemap = false;
    FIELDS(cubemap)
};
}

// Makes either one Cubemap or a Texture2D followed by a Sprite that shows it, so a load without a
// type gets the texture. The import settings are applied to the finished objects, and they are
// optional.
static std::string MakeTexture(AssetFile& file, Objects& objects) {
    Image image;
    if (std::string error = image.FromPng(file.bytes); !error.empty()) return error;

    TextureShape shape;
    std::string error = file.settings.empty() ? "" : FromJson(file.settings, shape);
    if (!error.empty()) return error;

    if (shape.cubemap) {
        Cubemap* cube = Cubemap::FromStrip(NameOf(file), image);
        if (!cube) return "a cube map must be six squares side by side";
        objects = {cube};
    } else {
        auto& texture = Texture2D::Make(NameOf(file), std::move(image));
        objects = {&texture, &Sprite::Make(NameOf(file), texture)};
    }

    if (!file.settings.empty()) {
        // Each object reads the fields that it has. The last one warns of the keys that none of them has.
        KeyWarnings warnings{{}, {}, {&FieldsOf<TextureShape>()}};
        for (EngineObject* object : objects) {
            if (object == objects.back()) warnings.file = file.path + ".json";
            if (error.empty()) error = ReadJsonFields(file.settings, object->Type().fields(), object, {}, warnings);
            // When the sprite is read, the fields of the texture are listed here already, so a key
            // that only the texture has is not reported as unknown.
            warnings.others.push_back(&object->Type().fields());
        }
    }
    // An error in the settings undoes the whole import. The exchange also empties the caller's
    // list, so it is not left with pointers to destroyed objects.
    if (!error.empty())
        for (EngineObject* object : std::exchange(objects, {})) DestroyNow(object);
    return error;
}

namespace {
// The JSON form of a material or a shader.
struct PropertyText {
    // Values are grouped by type, so each is parsed as the type of its map. Properties() then puts
    // them all into one set, keyed by shader id.
    std::map<std::string, float> floats;
    std::map<std::string, int> integers;
    std::map<std::string, Vector4> vectors;
    std::map<std::string, Color> colors;
    std::map<std::string, Ref<Texture>> textures;
    std::string name;                  // shaders only; defaults to the file name
    Ref<Shader> shader;                // materials only
    std::vector<Ref<Shader>> passes;   // shaders only: takes the passes and the defaults of these
    std::vector<std::string> keywords; // materials only
    bool instancing = false;           // materials only
    FIELDS(floats, integers, vectors, colors, textures, name, shader, passes, keywords, instancing)

    PropertySet Properties() const {
        PropertySet properties;
        auto set = [&](auto& values) {
            for (auto& [name, value] : values) properties.Set(ShaderId(name), value);
        };
        set(floats);
        set(integers);
        set(vectors);
        set(colors);
        set(textures);
        return properties;
    }
};
}

// The text is parsed completely before the material is made, so a parse error leaves nothing to
// destroy. LinkAsset is passed to the parser for the references to the shader and the textures. A
// material without a shader gets the standard one.
static std::string MakeMaterial(AssetFile& file, Objects& objects) {
    PropertyText text;
    std::string error = ReadJson(file.bytes, valueType<PropertyText>, &text, LinkAsset, {file.path});
    if (!error.empty()) return error;

    auto& material = Material::Make(NameOf(file), text.shader ? *text.shader : Shader::Standard());
    material.properties = text.Properties();
    for (const std::string& keyword : text.keywords) material.keywords.Enable(keyword);
    material.enableInstancing = text.instancing;
    objects = {&material};
    return {};
}

static std::string MakeFont(AssetFile& file, Objects& objects) {
    Font* font = Font::FromBytes(NameOf(file), std::move(file.bytes));
    if (!font) return "no font";
    objects = {font};
    return {};
}

static std::string MakeShader(AssetFile& file, Objects& objects) {
    PropertyText text;
    std::string error = ReadJson(file.bytes, valueType<PropertyText>, &text, LinkAsset, {file.path});
    if (!error.empty()) return error;
    Shader& shader = Shader::Make(text.name.empty() ? NameOf(file) : text.name);
    // Only a file that lists passes replaces those that the new shader starts with.
    if (!text.passes.empty()) shader.passes.clear();
    for (const Ref<Shader>& source : text.passes) {
        if (!source) continue;
        shader.passes.insert(shader.passes.end(), source->passes.begin(), source->passes.end());
        // Sources are applied in the order of the list, and the values of the file itself come
        // after all of them, so the file can override a default that it took over.
        shader.properties.Set(source->properties);
    }
    shader.properties.Set(text.Properties());
    objects = {&shader};
    return {};
}

static std::string MakeMesh(AssetFile& file, Objects& objects) {
    auto& mesh = Mesh::Make(NameOf(file), {}, {});
    std::string error = ReadJsonFields(file.bytes, Mesh::type.fields(), &mesh, {}, {file.path});
    // The mesh was made empty and got its geometry from the fields just read, so its bounds can be
    // computed only now.
    mesh.RecalculateBounds();
    if (error.empty()) objects = {&mesh};
    else DestroyNow(&mesh);
    return error;
}

static std::string MakeAudio(AssetFile& file, Objects& objects) {
    Waveform wave;
    if (std::string error = wave.FromBytes(file.bytes); !error.empty()) return error;
    objects = {&AudioClip::Make(NameOf(file), std::move(wave))};
    return {};
}

static std::string MakeVideo(AssetFile& file, Objects& objects) {
    auto video = std::make_shared<VideoFile>();
    // The bytes are moved into the video, which the clip then shares. The clip is created after
    // this check, so a file that can't be read leaves no object.
    if (std::string error = video->FromBytes(std::move(file.bytes)); !error.empty()) return error;

    auto* clip = Create<VideoClip>();
    clip->SetName(NameOf(file));
    clip->video = std::move(video);
    objects = {clip};
    return {};
}

// For types with a static Read that creates the object itself. On an error nothing is destroyed
// here, so Read must not leave an object behind when it returns one.
template<class T> static std::string MakeWithRead(AssetFile& file, Objects& objects) {
    T* asset = nullptr;
    if (std::string error = T::Read(file.bytes, asset, file.path); !error.empty()) return error;
    asset->SetName(NameOf(file));
    objects = {asset};
    return {};
}

static std::string MakeAvatarMask(AssetFile& file, Objects& objects) {
    auto* mask = Create<AvatarMask>();
    mask->SetName(NameOf(file));
    std::string error = ReadJsonFields(file.bytes, AvatarMask::type.fields(), mask, {}, {file.path});
    if (error.empty()) objects = {mask};
    else DestroyNow(mask);
    return error;
}

// OfFile returns the first row whose endings match and falls back to row 0, so "bytes" must stay
// at the top. Each extension needs its trailing space, including the last one of a row.
static constexpr AssetKind Kinds[] = {
    {"bytes", ".bytes ", MakeText},
    {"text", ".txt .csv .json .xml ", MakeText},
    {"scene", ".scene ", MakeText}, // loaded by name; see Scenes
    {"prefab", ".prefab ", MakePrefab},
    {"data", ".asset ", MakeData},
    {"texture", ".png ", MakeTexture},
    {"material", ".mat ", MakeMaterial},
    {"shader", ".shader ", MakeShader},
    {"mesh", ".mesh ", MakeMesh},
    {"animation", ".anim ", MakeWithRead<AnimationClip>},
    {"timeline", ".timeline ", MakeWithRead<Timeline>},
    {"mask", ".mask ", MakeAvatarMask},
    {"video", ".mp4 .y4m ", MakeVideo},
    {"audio", ".wav .ogg ", MakeAudio},
    {"font", ".ttf .otf ", MakeFont},
};

const AssetKind* AssetKind::Find(std::string_view name) {
    for (const AssetKind& kind : Kinds)
        if (kind.name == name) return &kind;
    return nullptr;
}

const AssetKind& AssetKind::OfFile(std::string_view path) {
    // The added space makes the search match whole extensions: ".m " is not found in ".mat ",
    // though ".m" would be. A path without an extension gives just " ", which occurs in every row
    // and is therefore excluded below.
    std::string ending = std::filesystem::path(path).extension().string() + ' ';
    for (const AssetKind& kind : Kinds)
        if (kind.endings.find(ending) != kind.endings.npos && ending != " ") return kind;
    return Kinds[0];
}

}
