/*
 * Turns the listed JSON texts into a table of guide groups keyed by Guid, and serves that table
 * through static lookups. Enabling an asset makes it the current one and reads its texts; linking
 * the nodes and building their events waits for Init.
 */
#include "ui/guide/GuideDatas.h"

#include "core/Logger.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Json.h"

namespace morvane::Guide {

REGISTER(GuideDatas)

Ref<GuideDatas> GuideDatas::ms_Instacne;

void GuideDatas::OnEnable() {
    ms_Instacne = this;
    Mapping();
}

void GuideDatas::Mapping() {
    if (!datas) return;

    // Emptied in place, so a table already handed out by AllDatas shows the new groups too.
    // Without a list, the return above leaves the old table untouched.
    m_vDatas->Clear();
    for (const Ref<TextAsset>& file : *datas) {
        if (!file) continue;

        auto group = std::make_shared<GuideGroup>();
        const std::string path = Bundle::PathOf(*file);
        const std::string error = ReadJson(file->text, valueType<GuideGroup>, group.get(), {}, {path});
        if (!error.empty()) return Logger::Error(path + ": " + error);
        m_vDatas->Add(group->Guid, group);
    }
}

void GuideDatas::Init(bool bForceInit) {
    if (m_vDatas->IsEmpty()) Mapping();

    const GuideTable groups = *m_vDatas; // building an event may change the table
    for (const auto& [guid, group] : groups) group->Init(bForceInit);
}

void GuideDatas::InitData(bool bForce) {
    if (ms_Instacne) ms_Instacne->Init(bForce);
}

std::shared_ptr<GuideTable> GuideDatas::AllDatas() { return ms_Instacne ? ms_Instacne->allDatas() : nullptr; }

std::shared_ptr<GuideGroup> GuideDatas::GetGuideGroup(int id) {
    const auto* group = ms_Instacne ? ms_Instacne->m_vDatas->Find(id) : nullptr;
    return group ? *group : nullptr;
}

}
