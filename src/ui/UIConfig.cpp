/*
 * Indexes the panel records by type when the asset is enabled, and answers GetUI from that index.
 * The index shares its records with UIS instead of copying them.
 */
#include "ui/UIConfig.h"

#include "config/settings/GlobalDefaultResources.h"
#include "core/Logger.h"

namespace morvane {

REGISTER(UIConfig)

bool UIConfig::UI::IsContainBasckup(uint16_t ui) const { return ui != 0 && std::ranges::count(backups, ui) > 0; }

void UIConfig::OnEnable() {
    if (UIS.empty()) return;

    m_vData.clear();
    for (const auto& record : UIS) {
        // try_emplace leaves an existing entry alone, so a duplicate fails here and the error can
        // name both prefabs.
        if (!record || record->type == 0 || m_vData.try_emplace(record->type, record).second) continue;

        Logger::Error(Name() + ": the panels " + m_vData[record->type]->prefab + " and " + record->prefab +
            " both have the type " + std::to_string(record->type));
        Logger::Break("请检查UIConfig 配置文件是否有红色标记，请解决后再操作!");
    }

    if (DefaultSpr) GlobalDefaultResources::TransparencySprite(DefaultSpr.Get());
}

const UIConfig::UI* UIConfig::GetUI(uint16_t type) const {
    const auto found = m_vData.find(type);
    return found == m_vData.end() ? nullptr : found->second.get();
}

}
