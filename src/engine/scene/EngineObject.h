#pragma once

#include "engine/base/Fields.h"
#include "engine/base/Type.h"

#include <string>

namespace engine {

// Base of everything in scenes and content: scene objects, components, materials, textures, data assets. Each has a
// name and a unique, non-zero instance id.
class EngineObject : public Object {
    TYPE(EngineObject, Object)
public:
    EngineObject() : instanceId(++lastId) {}

    int InstanceId() const { return instanceId; }
    virtual const std::string& Name() const = 0;
    virtual void SetName(std::string name) = 0;

    // Called when the object is destroyed, while references to it are still valid.
    virtual void OnDestroy() {}

protected:
    bool isEnded = false; // destroyed, or about to be

private:
    friend void DestroyNow(EngineObject*);

    static int lastId;
    int instanceId;
};

// An EngineObject that stores its own name.
class NamedObject : public EngineObject {
    TYPE(NamedObject, EngineObject)
public:
    const std::string& Name() const override { return name; }
    void SetName(std::string newName) override { name = std::move(newName); }

protected:
    std::string name;
};

// Authored data that belongs to no scene, such as configuration. Loaded from JSON like {"type": "QualityTiers"}.
class DataAsset : public NamedObject {
    TYPE(DataAsset, NamedObject)
public:
    virtual void OnEnable() {} // called after the fields have been read
};

// The raw contents of a file, such as a table or a script.
class TextAsset : public NamedObject {
    TYPE(TextAsset, NamedObject)
public:
    std::string text;
    FIELDS(text)
};

}
