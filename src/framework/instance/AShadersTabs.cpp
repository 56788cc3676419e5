/*
 * Indexes the loaded table by shader name and then by variant name, so that a lookup takes two map
 * searches instead of a scan of the lists.
 */
#include "framework/instance/AShadersTabs.h"

namespace morvane {

REGISTER(AShadersTabs)

void AShadersTabs::OnEnable() {
    ms_Instance = this;
    m_vTabs.clear();
    // The index points into `tabs`, which must not change afterwards. If two items share both
    // names, the later one wins.
    for (const Tabs& tab : tabs)
        for (const Item& item : tab.items)
            if (!tab.shaderName.empty() && !item.name.empty() && (item.shader || !item.keyWorlds.empty()))
                m_vTabs[tab.shaderName][item.name] = &item;
}

const AShadersTabs::Item* AShadersTabs::FindShader(const std::string& strShader, std::string_view tab) {
    if (!ms_Instance) return nullptr;

    auto items = ms_Instance->m_vTabs.find(strShader);
    if (items == ms_Instance->m_vTabs.end()) return nullptr;
    auto item = items->second.find(tab);
    return item == items->second.end() ? nullptr : item->second;
}

}
