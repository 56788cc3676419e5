#pragma once

#include "engine/math/Matrix.h"
#include "engine/navigation/NavMesh.h"

namespace engine {

// The navigation mesh of all scenes, joined from pieces that come and go with the ground they stand for. Main thread
// only; the mesh itself may go to others.
class Navigation {
public:
    // Answers the piece's number.
    static int Add(const NavMeshData& data, const Vector3& position = {}, const Quaternion& rotation = {});
    static void Remove(int piece);

    static std::shared_ptr<const NavMesh> Mesh(); // none without pieces
};

}
