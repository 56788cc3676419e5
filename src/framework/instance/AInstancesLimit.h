#pragma once

#include "core/Engine.h"
#include "engine/scene/EngineObject.h"

#include <map>
#include <set>

namespace morvane {

// How many instances of each asset may be in use, and which bundles stay open for good. The asset loaded last counts.
class AInstancesLimit : public DataAsset {
    TYPE(AInstancesLimit, DataAsset)
public:
    struct Limit {
        int instnaceID = 0; // of a template, or
        std::string file;   // an asset file
        int16_t cnt = 0;    // 0 or less: no limit
        FIELDS(instnaceID, file, cnt)
    };
    struct PermanentAB {
        std::string abName;
        FIELDS(abName)
    };

    std::vector<Limit> limits;
    std::vector<PermanentAB> permaentABs;
    FIELDS(limits, permaentABs)

    static bool IsValid() { return static_cast<bool>(ms_Instance); }
    static bool IsPermanentAB(const std::string& strAB);
    // Whether there may be one more.
    static bool CanInstnace(const std::string& strFile);
    static bool CanInstnace(int instanceID);

    void Refresh(); // takes up the lists above
    void OnEnable() override;

private:
    static inline Ref<AInstancesLimit> ms_Instance;

    std::map<std::string, int> m_vLimits;
    std::map<int, int> m_vInstanceLimits;
    std::set<std::string> m_vPermanetABs;
};

}
