/*
 * Searches a path on the navigation mesh that SetFramework has stored, moves inner corners away
 * from borders, and joins the result to the requested ends.
 */
#include "world/terrain/NavMeshPathSearcher.h"

#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavMeshQuery.h"

namespace morvane {

void NavMeshPathSearcher::SetFramework(AFrameworkBase*) { m_pMesh = Navigation::Mesh(); }

void NavMeshPathSearcher::StartSearch() {
    m_vRunPath.clear();
    if (!m_pMesh) return;

    static thread_local std::vector<Vector3> corners;
    NavMeshQuery& query = NavMeshQuery::On(m_pMesh);
    // A partial path is dropped, which leaves the result empty.
    if (query.CalculatePath(start, end, corners) != NavMeshQuery::Complete) return;

    // The first corner and the last two never move.
    for (size_t i = 1; edge_offset > 0 && i + 2 < corners.size(); ++i) {
        NavMeshHit edge;
        // With an offset of 0.5, a corner 0.3 from the border is moved to 1.0 from it.
        if (query.FindClosestEdge(corners[i], edge) && edge.distance < 2 * edge_offset)
            corners[i] = edge.position + edge.normal * (2 * edge_offset);
    }

    for (const Vector3& corner : corners) m_vRunPath.emplace_back(corner);
    CompletePath(start, end);
}

}
