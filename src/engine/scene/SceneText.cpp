#include "engine/scene/SceneText.h"

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/Layers.h"

namespace engine {

namespace {
constexpr std::string_view AssetPrefix = "asset:", ResourcePrefix = "resource:";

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

// Leads the reference to the object, or to the first of its components that fits, of that class if one is named.
bool LeadTo(EngineObject* target, const ValueType& type, void* reference, std::string_view className = {}) {
    if (className.empty() && type.link(reference, target)) return true;
    if (auto* object = As<SceneObject>(target))
        for (Component* component : object->Components())
            if ((className.empty() || className == component->Type().name) && type.link(reference, component))
                return true;
    return false;
}

// First all objects and components are made, then their fields are read, so that references find what they name.
class SceneReader {
public:
    std::vector<SceneObject*> roots;

    std::string Read(const std::vector<ObjectRecord>& records) {
        for (auto& record : records) {
            roots.push_back(&SceneObject::NewTemplate(record.name));
            Make(record, *roots.back());
        }
        for (size_t i = 0; i < unread.size() && error.empty(); ++i) {
            auto [component, json] = unread[i];
            error = ReadJsonFields(*json, component->Type().fields(), component,
                [this](const ValueType& type, void* reference, std::string_view path) {
                    return Link(type, reference, path);
                });
            if (auto* transform = As<Transform>(component)) transform->Follow();
        }
        if (error.empty()) return error;
        for (SceneObject* root : roots) DestroyNow(root);
        roots.clear();
        return error;
    }

private:
    void Make(const ObjectRecord& record, SceneObject& object) {
        object.tag = record.tag;
        if (!record.layer.empty()) object.layer = Layers::Index(record.layer);
        if (object.layer < 0) error = record.name + ": there is no layer '" + record.layer + "'";
        object.SetActive(record.active);
        for (const RawJson& json : record.components) {
            TypedRecord typed;
            ReadJson(json.text, valueType<TypedRecord>, &typed);
            const TypeInfo* type = TypeInfo::Find(typed.type);
            Component* component = type ? object.Add(*type) : nullptr;
            if (component) unread.emplace_back(component, &json);
            else error = record.name + ": there is no component class '" + typed.type + "'";
        }
        Transform& transform = object.GetTransform();
        transform.SetLocalPosition(record.position);
        transform.SetLocalEulerAngles(record.rotation);
        transform.SetLocalScale(record.scale);
        for (const ObjectRecord& child : record.children) Make(child, object.AddChild(child.name));
    }

    std::string Link(const ValueType& type, void* reference, std::string_view path) {
        if (path.starts_with(AssetPrefix) || path.starts_with(ResourcePrefix)) return LinkAsset(type, reference, path);
        const std::string whole(path);
        std::string_view className;
        if (size_t colon = path.find(':'); colon != path.npos) {
            className = path.substr(colon + 1);
            path = path.substr(0, colon);
        }
        SceneObject* target = SceneObject::Find(roots, path);
        if (!target) return "there is no object '" + whole + "'";
        return LeadTo(target, type, reference, className) ? "" : "'" + whole + "' is of another class";
    }

    std::vector<std::pair<Component*, const RawJson*>> unread;
    std::string error;
};
}

std::string LinkAsset(const ValueType& type, void* reference, std::string_view text) {
    std::vector<EngineObject*> objects;
    if (text.starts_with(AssetPrefix)) objects = Bundle::LoadReferred(text.substr(AssetPrefix.size()));
    else if (text.starts_with(ResourcePrefix)) {
        objects = theResources.Objects(std::string(text.substr(ResourcePrefix.size())));
        if (objects.empty()) return {};
    } else return "'" + std::string(text) + "' is no asset: it does not begin with asset:";
    for (EngineObject* object : objects)
        if (LeadTo(object, type, reference)) return {};
    if (!objects.empty()) return "'" + std::string(text) + "' is of another class";
    log::Error("no open bundle has what is referred to as " + std::string(text));
    return {};
}

std::string ReadSceneObjects(std::string_view text, std::vector<SceneObject*>& objects) {
    std::vector<ObjectRecord> records;
    if (std::string error = FromJson(text, records); !error.empty()) return error;
    SceneReader reader;
    std::string error = reader.Read(records);
    objects = std::move(reader.roots);
    return error;
}

std::string ReadTemplate(std::string_view text, SceneObject*& object) {
    std::vector<ObjectRecord> records(1);
    if (std::string error = FromJson(text, records[0]); !error.empty()) return error;
    SceneReader reader;
    std::string error = reader.Read(records);
    object = error.empty() ? reader.roots[0] : nullptr;
    return error;
}

std::string ReadDataAsset(std::string_view text, DataAsset*& asset) {
    TypedRecord typed;
    if (std::string error = FromJson(text, typed); !error.empty()) return error;
    const TypeInfo* type = TypeInfo::Find(typed.type);
    if (!type || !type->create || !type->IsA(DataAsset::type))
        return "there is no data asset class '" + typed.type + "'";
    std::unique_ptr<DataAsset> made(static_cast<DataAsset*>(type->create()));
    if (std::string error = ReadJsonFields(text, type->fields(), made.get(), LinkAsset); !error.empty()) return error;
    asset = made.release();
    asset->OnEnable();
    return {};
}

}
