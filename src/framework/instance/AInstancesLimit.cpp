/*
 * Builds lookup tables from the asset's two lists and answers spawn and bundle queries from them.
 * Enabling an asset makes it the one that the static queries read. Without one, spawning is
 * unlimited and no bundle is permanent.
 */
#include "framework/instance/AInstancesLimit.h"

#include "framework/filesystem/FileSystemUtil.h"

namespace morvane {

REGISTER(AInstancesLimit)

void AInstancesLimit::OnEnable() {
    ms_Instance = this;
    Refresh();
}

void AInstancesLimit::Refresh() {
    m_vLimits.clear();
    m_vInstanceLimits.clear();
    m_vPermanetABs.clear();

    for (const Limit& limit : limits) {
        // If a file is listed twice, the later count wins.
        if (!limit.file.empty()) m_vLimits[limit.file] = limit.cnt;
        if (limit.instnaceID) m_vInstanceLimits[limit.instnaceID] = limit.cnt;
    }
    for (const PermanentAB& bundle : permaentABs) m_vPermanetABs.insert(bundle.abName);
    m_vPermanetABs.erase("");
}

bool AInstancesLimit::IsPermanentAB(const std::string& strAB) {
    return ms_Instance && ms_Instance->m_vPermanetABs.contains(strAB);
}

// Counts the instances in use and the pending requests.
template<class Key> static bool IsBelow(const std::map<Key, int>& limits, const Key& key) {
    auto limit = limits.find(key);
    // With a limit of 3, a count of 2 passes and 3 is refused.
    return limit == limits.end() || limit->second <= 0 || FileSystemUtil::StatsInstanceCount(key) < limit->second;
}

bool AInstancesLimit::CanInstnace(const std::string& strFile) {
    // Once an asset is set, an empty name is refused.
    return !ms_Instance || (!strFile.empty() && IsBelow(ms_Instance->m_vLimits, strFile));
}

bool AInstancesLimit::CanInstnace(int instanceID) {
    return !ms_Instance || (instanceID != 0 && IsBelow(ms_Instance->m_vInstanceLimits, instanceID));
}

}
