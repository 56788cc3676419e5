#pragma once

#include "core/Engine.h"
#include "engine/render/Shader.h"

#include <map>

namespace morvane {

// The table of shader variants, such as a frozen or transparent version of a shader. The most recently loaded table is
// used.
class AShadersTabs : public DataAsset {
    TYPE(AShadersTabs, DataAsset)
public:
    struct Item {
        std::string name;   // the variant's name
        Ref<Shader> shader; // null if the keywords are enough
        std::vector<std::string> keyWorlds;
        FIELDS(name, shader, keyWorlds)
    };
    struct Tabs {
        std::string shaderName; // of the shader that is replaced
        std::vector<Item> items;
        FIELDS(shaderName, items)
    };

    std::vector<Tabs> tabs;
    FIELDS(tabs)

    static bool IsValid() { return static_cast<bool>(ms_Instance); }
    static const Item* FindShader(const std::string& strShader, std::string_view tab); // null if not listed

    void OnEnable() override;

private:
    static inline Ref<AShadersTabs> ms_Instance;
    std::map<std::string, std::map<std::string, const Item*, std::less<>>> m_vTabs;
};

}
