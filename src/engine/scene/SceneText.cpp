/*
 * Builds object trees and data assets from JSON. Text is parsed into plain records first, from
 * which a reader makes prefabs with their components; only then does it fill the component fields,
 * resolving references against the finished trees. The queue between the two passes holds pointers
 * into the records, so these must outlive the reading. Asset references take a route of their own,
 * which data assets share.
 */
#include "engine/scene/SceneText.h"

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/render/Shader.h"
#include "engine/scene/Layers.h"
#include "engine/ui/core/UIRect.h"

#include <filesystem>

namespace engine {

namespace {
// Tested before a reference is split at its colon, so a root object called "asset" can be referred
// to by its plain path but not with a class name.
constexpr std::string_view AssetPrefix = "asset:", ResourcePrefix = "resource:", ShaderPrefix = "shader:";

struct ObjectRecord {
    std::string name, tag, layer;
    bool active = true;
    Vector3 position, rotation, scale = Vector3::One;
    std::vector<RawJson> components;
    std::vector<ObjectRecord> children;
    FIELDS(name, tag, layer, active, position, rotation, scale, components, children)
};
struct TypedRecord {
    std::string type;
    FIELDS(type)
};

// Points the reference at the target, or else at its first matching component. `className` selects a component class.
bool PointAt(EngineObject* target, const ValueType& type, void* reference, std::string_view className = {}) {
    // Without a class name the target itself goes first, so a field that accepts a scene object
    // never falls through to its components. A given name must equal the component's own class, so
    // naming a base class matches nothing.
    if (className.empty() && type.link(reference, target)) return true;
    if (auto* object = As<SceneObject>(target))
        for (Component* component : object->Components())
            if ((className.empty() || className == component->Type().name) && type.link(reference, component))
                return true;
    return false;
}

// Creates all objects and components before it reads any fields, so that references can point forward.
class SceneReader {
public:
    std::vector<SceneObject*> roots;

    explicit SceneReader(const std::string& origin) : origin(origin) {}

    template<class Records> std::string Parse(std::string_view text, Records& records) const {
        return ReadJson(text, valueType<Records>, &records, {}, {origin});
    }

    std::string Read(const std::vector<ObjectRecord>& records) {
        for (auto& record : records) {
            roots.push_back(&SceneObject::NewPrefab(record.name));
            Make(record, *roots.back());
        }
        // An error from the first pass keeps all fields from being read, and the second pass stops
        // at its first error. Both end in the cleanup below.
        for (size_t i = 0; i < unread.size() && error.empty(); ++i) ReadFields(*unread[i].first, *unread[i].second);
        if (error.empty()) return error;

        for (SceneObject* root : roots) DestroyNow(root);
        roots.clear();
        return error;
    }

private:
    void Make(const ObjectRecord& record, SceneObject& object) {
        object.tag = record.tag;
        if (!record.layer.empty()) object.layer = Layers::Index(record.layer);
        // A negative index means an unknown name; a record without a layer leaves the object on
        // layer 0.
        if (object.layer < 0) error = record.name + ": there is no layer '" + record.layer + "'";
        object.SetActive(record.active);

        for (const RawJson& json : record.components) AddComponent(object, json);
        if (std::ranges::any_of(object.Components(), &Component::NeedsRect)) UIRect::Of(object);

        // Fetched only now, since the steps above may have given the object another transform.
        // Fields listed for a transform component are read later and overwrite this pose.
        Transform& transform = object.GetTransform();
        transform.SetLocalPosition(record.position);
        transform.SetLocalEulerAngles(record.rotation);
        transform.SetLocalScale(record.scale);

        for (const ObjectRecord& child : record.children) Make(child, object.AddChild(child.name));
    }

    void AddComponent(SceneObject& object, const RawJson& json) {
        TypedRecord typed;
        if (std::string problem = ReadJsonFields(json, FieldsOf<TypedRecord>(), &typed); !problem.empty()) {
            error = problem;
            return;
        }

        const TypeInfo* type = TypeInfo::Find(typed.type);
        auto isOwnTransform = [&](const auto& entry) { return entry.first == &object.GetTransform(); };
        // The transform an object starts with is not in `unread`, so this fails only once a
        // component listed in the file serves as the object's transform.
        if (type && type->IsA(Transform::type) && std::ranges::any_of(unread, isOwnTransform)) {
            error = object.Name() + ": an object can have only one transform or rectangle";
            return;
        }

        // Add returns null for a class that is not a concrete component, which ends in the same
        // error as an unknown name.
        Component* component = type ? object.Add(*type) : nullptr;
        if (component) unread.emplace_back(component, &json);
        else error = object.Name() + ": there is no component class '" + typed.type + "'";
    }

    void ReadFields(Component& component, const RawJson& json) {
        auto link = [this](const ValueType& type, void* reference, std::string_view path) {
            return Link(type, reference, path);
        };
        // The fields of TypedRecord are passed along so that the key `type` is not reported as
        // unknown.
        error = ReadJsonFields(json, component.Type().fields(), &component, link,
            {origin, component.Type().name, {&FieldsOf<TypedRecord>()}});
        // The fields were written past the setters, so state derived from them, such as the cached
        // matrix, must be renewed.
        if (auto* transform = As<Transform>(&component)) transform->Follow();
    }

    std::string Link(const ValueType& type, void* reference, std::string_view path) {
        for (std::string_view prefix : {AssetPrefix, ResourcePrefix, ShaderPrefix})
            if (path.starts_with(prefix)) return LinkAsset(type, reference, path);

        const std::string whole(path);
        std::string_view className;
        // "door/handle:Button" becomes the path "door/handle" and the class "Button". The first
        // colon counts, so an object with a colon in its name cannot be reached.
        if (size_t colon = path.find(':'); colon != path.npos) {
            className = path.substr(colon + 1);
            path = path.substr(0, colon);
        }

        SceneObject* target = SceneObject::Find(roots, path);
        if (!target) return "there is no object '" + whole + "'";
        return PointAt(target, type, reference, className) ? "" : "'" + whole + "' is of another class";
    }

    const std::string& origin;
    std::vector<std::pair<Component*, const RawJson*>> unread;
    std::string error;
};
}

std::string LinkAsset(const ValueType& type, void* reference, std::string_view text) {
    std::vector<EngineObject*> objects;
    if (text.starts_with(AssetPrefix)) objects = Bundle::LoadReferred(text.substr(AssetPrefix.size()));
    else if (text.starts_with(ResourcePrefix)) {
        objects = theResources.Objects(std::string(text.substr(ResourcePrefix.size())));
        // No error: the reference keeps its value and reading goes on, whereas an unknown shader
        // below fails the whole file.
        if (objects.empty()) return {};
    } else if (text.starts_with(ShaderPrefix)) {
        objects = {CodedShader::Find(text.substr(ShaderPrefix.size()))};
        if (!objects[0]) return "'" + std::string(text) + "' names no coded shader";
    } else return "'" + std::string(text) + "' is not an asset reference: it does not begin with asset:";

    for (EngineObject* object : objects)
        if (PointAt(object, type, reference)) return {};
    // Objects that do not fit the field are an error, but finding none is only logged. Just the
    // asset branch gets that far with an empty list.
    if (!objects.empty()) return "'" + std::string(text) + "' is of another class";
    log::Error("no open bundle contains " + std::string(text));
    return {};
}

std::string ReadSceneObjects(std::string_view text, std::vector<SceneObject*>& objects, const std::string& origin) {
    SceneReader reader(origin);
    std::vector<ObjectRecord> records;
    if (std::string error = reader.Parse(text, records); !error.empty()) return error;

    std::string error = reader.Read(records);
    // Empty after a failed Read, but untouched if parsing already failed.
    objects = std::move(reader.roots);
    return error;
}

std::string ReadPrefab(std::string_view text, SceneObject*& object, const std::string& origin) {
    SceneReader reader(origin);
    std::vector<ObjectRecord> records(1);
    if (std::string error = reader.Parse(text, records[0]); !error.empty()) return error;

    std::string error = reader.Read(records);
    object = error.empty() ? reader.roots[0] : nullptr;
    return error;
}

std::string ReadDataAsset(std::string_view text, DataAsset*& asset, const std::string& origin) {
    TypedRecord typed;
    if (std::string error = FromJson(text, typed); !error.empty()) return error;

    const TypeInfo* type = TypeInfo::Find(typed.type);
    // Checked before the call and the cast below, which rely on a creator and on a DataAsset.
    if (!type || !type->create || !type->IsA(DataAsset::type))
        return "there is no data asset class '" + typed.type + "'";

    std::unique_ptr<DataAsset> made(static_cast<DataAsset*>(type->create()));
    // An origin of "data/tiers.json" gives the name "tiers".
    made->SetName(std::filesystem::path(origin).stem());
    const KeyWarnings warnings{origin, {}, {&FieldsOf<TypedRecord>()}};
    // LinkAsset is the only resolver here, so a path to a scene object is an error. Returning
    // early deletes the asset before its OnEnable could run.
    if (std::string error = ReadJsonFields(text, type->fields(), made.get(), LinkAsset, warnings); !error.empty())
        return error;

    asset = made.release();
    asset->OnEnable();
    return {};
}

}
