#pragma once

#include "engine/scene/EngineObject.h"
#include "ui/guide/GuideGroup.h"

namespace morvane::Guide {

// The asset that lists a game's guides, one JSON text each. The static functions use the one that was enabled last.
class GuideDatas : public DataAsset {
    TYPE(GuideDatas, DataAsset)
public:
    std::string saveToPath = "Assets/DatasRef/Config/Guides/"; // For editors.
    std::optional<std::vector<Ref<TextAsset>>> datas;

    // Reads the texts. Of groups with the same Guid, the first counts. A damaged text is logged and ends the read.
    void Mapping();
    void Init(bool bForceInit); // Initializes every group, reading the texts first if there is none.
    const std::shared_ptr<GuideTable>& allDatas() const { return m_vDatas; }

    // These return null, or do nothing, without an asset.
    static void InitData(bool bForce);
    static std::shared_ptr<GuideTable> AllDatas();
    static std::shared_ptr<GuideGroup> GetGuideGroup(int id);
    static std::shared_ptr<GuideGroup> GetGuide(int id) { return GetGuideGroup(id); }

    void OnEnable() override;

private:
    static Ref<GuideDatas> ms_Instacne;
    std::shared_ptr<GuideTable> m_vDatas = std::make_shared<GuideTable>();

    FIELDS(saveToPath, datas)
};

}
