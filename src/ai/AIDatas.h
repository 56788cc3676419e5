#pragma once

#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "engine/scene/EngineObject.h"

namespace morvane {

using AIDataList = std::optional<std::vector<std::shared_ptr<AIData>>>;

// The asset that lists a game's AI graphs, one JSON text each. Of graphs with the same GUID, the first counts.
class AAIDatas : public DataAsset {
    TYPE(AAIDatas, DataAsset)
public:
    std::string saveToPath = "Assets/DatasRef/Config/AIs/"; // for editors
    AIVariableList globalVariables;
    std::optional<std::vector<Ref<TextAsset>>> datas;

    // Reads the texts. A damaged one is logged and ends the read; the graphs before it stay.
    void Init();
    // Takes graphs that were read elsewhere.
    void Init(const AIDataList& ais);
    const std::shared_ptr<AIDataTable>& allDatas() const { return m_vDatas; }

    void OnEnable() final;

    FIELDS(saveToPath, globalVariables, datas)

protected:
    AAIDatas() = default;
    virtual void OnInnerEnable() {}

private:
    std::shared_ptr<AIDataTable> m_vDatas = std::make_shared<AIDataTable>();
};

// The list that was enabled last:   aiSystem.Init(AIDatas::AllDatas(), AIDatas::GlobalVariables());
class AIDatas : public AAIDatas {
    TYPE(AIDatas, AAIDatas)
public:
    // Null without an asset.
    static std::shared_ptr<AIDataTable> AllDatas();
    static const AIVariableList* GlobalVariables();

protected:
    void OnInnerEnable() override;

private:
    static Ref<AIDatas> ms_Instacne;
};

// All graphs and global variables in one JSON text, as a server delivers them.
struct AIServerDatas {
    AIVariableList globalVariables;
    AIDataList datas;

    void Fill(AIDatas* data) const;

    FIELDS(globalVariables, datas)
};

}
