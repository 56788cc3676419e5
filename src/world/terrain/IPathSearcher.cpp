/*
 * Holds what all path requests share: handing out the found path, the single callback, and joining
 * the path to the requested ends.
 */
#include "world/terrain/IPathSearcher.h"

#include "core/BaseUtil.h"

namespace morvane {

void IPathSearcher::GetRunPath(std::vector<RunPoint>& vPaths) const {
    vPaths.insert(vPaths.begin(), m_vRunPath.begin(), m_vRunPath.end());
}

void IPathSearcher::DoCallback() {
    // The callback comes first, as the path and the user data are cleared right after it.
    m_onCallback(*this);
    Destroy();
    ClearStatus();
}

void IPathSearcher::Destroy() {
    m_onCallback = nullptr;
    m_pUserData = m_pUserData1 = nullptr;
}

void IPathSearcher::CompletePath(const Vector3& start, const Vector3& end) {
    // An empty path means that none was found, and must stay empty.
    if (m_vRunPath.empty()) return;

    auto isAt = [](const RunPoint& point, const Vector3& place) {
        return BaseUtil::Equal(static_cast<Vector3>(point.position), place);
    };
    if (!isAt(m_vRunPath.front(), start)) m_vRunPath.insert(m_vRunPath.begin(), RunPoint(start));
    if (!isAt(m_vRunPath.back(), end)) m_vRunPath.push_back(RunPoint(end));
}

}
