/*
 * Collects navigation pieces in world space and merges them into one mesh when it is next asked
 * for. Add and Remove only mark the mesh as outdated, so a batch of changes costs a single
 * rebuild.
 */
#include "engine/navigation/Navigation.h"

#include <algorithm>
#include <utility>

namespace engine {

// Parallel to navigationPieces: entry i is the id of piece i, so both must change together.
static std::vector<int> pieceNumbers;
static std::vector<NavMeshData> navigationPieces; // in world space
static std::shared_ptr<const NavMesh> navigationMesh;
static bool isNavigationDirty = false; // navigationMesh is rebuilt on demand

int Navigation::Add(const NavMeshData& data, const Vector3& position, const Quaternion& rotation) {
    static int lastNumber = 0;
    pieceNumbers.push_back(++lastNumber);
    navigationPieces.push_back(data);
    for (Vector3& vertex : navigationPieces.back().vertices) vertex = position + rotation * vertex;
    isNavigationDirty = true;
    return lastNumber;
}

void Navigation::Remove(int piece) {
    auto found = std::ranges::find(pieceNumbers, piece);
    // Unknown ids, and ids already removed, are ignored.
    if (found == pieceNumbers.end()) return;
    navigationPieces.erase(navigationPieces.begin() + (found - pieceNumbers.begin()));
    pieceNumbers.erase(found);
    isNavigationDirty = true;
}

std::shared_ptr<const NavMesh> Navigation::Mesh() {
    // The flag is cleared even if Create fails, so null is then returned until the next change.
    // Holders of the previous mesh keep it alive.
    if (std::exchange(isNavigationDirty, false))
        navigationMesh = navigationPieces.empty() ? nullptr : NavMesh::Create(navigationPieces);
    return navigationMesh;
}

}
