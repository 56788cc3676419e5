#pragma once

#include "engine/base/Fields.h"
#include "engine/base/Type.h"

#include <string>

namespace engine {

// What scenes and content are made of: scene objects, components, materials, textures, data assets. Each has a name and
// a number of its own that is never 0 and never given twice.
class EngineObject : public Object {
    TYPE(EngineObject, Object)
public:
    EngineObject() : instanceId(++lastId) {}

    int InstanceId() const { return instanceId; }
    virtual const std::string& Name() const = 0;
    virtual void SetName(std::string name) = 0;

    // The last call before the object is freed; references to it still work.
    virtual void OnDestroy() {}

private:
    static int lastId;
    int instanceId;
};

// The usual holder of a name.
class NamedObject : public EngineObject {
    TYPE(NamedObject, EngineObject)
public:
    const std::string& Name() const override { return name; }
    void SetName(std::string newName) override { name = std::move(newName); }

protected:
    std::string name;
};

// An authored object that belongs to no scene: configuration, tables. Read from text like {"type": "QualityTiers",
// ...}.
class DataAsset : public NamedObject {
    TYPE(DataAsset, NamedObject)
public:
    virtual void OnEnable() {} // its fields have just been read
};

// A file of the content as it stands: a table, a script.
class TextAsset : public NamedObject {
    TYPE(TextAsset, NamedObject)
public:
    std::string text;
    FIELDS(text)
};

}
