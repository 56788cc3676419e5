/*
 * Fills the table of AI graphs from JSON texts or from graphs read elsewhere, and gives static
 * access to the asset enabled last. OnEnable reads the texts first and then calls OnInnerEnable,
 * where AIDatas registers itself in ms_Instacne. AllDatas and GlobalVariables go through that
 * reference.
 */
#include "ai/AIDatas.h"

#include "engine/assets/Bundle.h"
#include "engine/base/Json.h"

namespace morvane {

REGISTER(AAIDatas)
REGISTER(AIDatas)

void AAIDatas::Init() {
    // An absent list leaves the table as it is, while an empty one clears it.
    if (!datas) return;

    // The table is emptied in place, so whoever already shares it sees the new graphs.
    m_vDatas->Clear();
    for (const Ref<TextAsset>& file : *datas) {
        if (!file) continue;

        auto graph = std::make_shared<AIData>();
        const std::string path = Bundle::PathOf(*file);
        const std::string error = ReadJson(file->text, valueType<AIData>, graph.get(), {}, {path});
        if (!error.empty()) {
            Logger::Error(path + ": " + error);
            return;
        }
        m_vDatas->Add(graph->GUID, graph);
    }
}

void AAIDatas::Init(const AIDataList& ais) {
    if (!ais) return;

    m_vDatas->Clear();
    for (const auto& graph : *ais)
        if (graph) m_vDatas->Add(graph->GUID, graph);
}

void AAIDatas::OnEnable() {
    Init();
    OnInnerEnable();
}

Ref<AIDatas> AIDatas::ms_Instacne;

std::shared_ptr<AIDataTable> AIDatas::AllDatas() { return ms_Instacne ? ms_Instacne->allDatas() : nullptr; }

// The pointer leads into the asset itself and must not outlive it.
const AIVariableList* AIDatas::GlobalVariables() { return ms_Instacne ? &ms_Instacne->globalVariables : nullptr; }

void AIDatas::OnInnerEnable() { ms_Instacne = this; }

void AIServerDatas::Fill(AIDatas* data) const {
    if (!data) return;
    data->globalVariables = globalVariables;
    data->Init(datas);
}

}
