#pragma once

#include "engine/math/Matrix.h"
#include "engine/navigation/NavMesh.h"

namespace engine {

// The navigation mesh of all scenes, merged from pieces that are added and removed with the terrain. Main thread only,
// but the mesh itself may be passed to other threads.
class Navigation {
public:
    // Returns an id for Remove.
    static int Add(const NavMeshData& data, const Vector3& position = {}, const Quaternion& rotation = {});
    static void Remove(int piece);

    static std::shared_ptr<const NavMesh> Mesh(); // null if there are no pieces
};

}
