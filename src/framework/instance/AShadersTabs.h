#pragma once

#include "core/Engine.h"
#include "engine/render/Shader.h"

#include <map>

namespace morvane {

// Which shaders stand in for which when an instance is to look frozen, see-through and so on. The table loaded last
// counts.
class AShadersTabs : public DataAsset {
    TYPE(AShadersTabs, DataAsset)
public:
    struct Item {
        std::string name;   // of the look
        Ref<Shader> shader; // may be none: the keywords do it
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
    static const Item* FindShader(const std::string& strShader, std::string_view tab); // none if there is no such look

    void OnEnable() override;

private:
    static inline Ref<AShadersTabs> ms_Instance;
    std::map<std::string, std::map<std::string, const Item*, std::less<>>> m_vTabs;
};

}
