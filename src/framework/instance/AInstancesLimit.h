#pragma once

#include "core/Engine.h"
#include "engine/scene/EngineObject.h"

#include <map>
#include <set>

namespace morvane {

// Limits the number of instances per asset and lists the bundles that are never closed. The most recently loaded asset
// is used.
class AInstancesLimit : public DataAsset {
    TYPE(AInstancesLimit, DataAsset)
public:
    struct Limit {
        int instnaceID = 0; // a prefab's instance id; 0: none
        std::string file;   // an asset file; may be empty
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
    // Returns whether another instance may be spawned.
    static bool CanInstnace(const std::string& strFile);
    static bool CanInstnace(int instanceID);

    void Refresh(); // rebuilds the lookup tables from the two lists
    void OnEnable() override;

private:
    static inline Ref<AInstancesLimit> ms_Instance;

    std::map<std::string, int> m_vLimits;
    std::map<int, int> m_vInstanceLimits;
    std::set<std::string> m_vPermanetABs;
};

}
