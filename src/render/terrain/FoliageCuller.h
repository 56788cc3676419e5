#pragma once

#include "framework/instance/FollowedTransform.h"
#include "render/shaders/CurvedWorld.h"
#include "render/terrain/Foliage.h"

#include <span>

namespace morvane {

// One placed brush: a grid of portal cells with their foliage. The cells are 100 high, and ignore the rotation.
struct BrushDummy {
    int instanceID = 0;
    Vector3 startPos, eulerAngle;         // without the root offset
    float visibleCheck = 0;               // the visible distance
    Vector3 portalStart;                  // the grid's corner, from startPos
    int portalSizeH = 0, portalSizeV = 0; // a cell's size along x and z
    int portalChunk = 0;                  // cells per side
    engine::Bounds bounds;                // the box that InView tested last
    SharedPortals Portals;
    bool bOnlyDepth = false; // distances count only along +z

    Vector3 GetStartPosition() const { return startPos; }
    Vector3 GetStartEulerAngle() const { return eulerAngle; }
    // Test the whole grid, or one cell, where a curved world shows it.
    bool InView(const Vector3& rootPos, std::span<const Plane> frustum, const CurvedWorld& world = {});
    bool InView(const Vector3& rootPos, std::span<const Plane> frustum, int portalIndex, const CurvedWorld& world = {});
};

// A push that bends foliage away from its source.
struct FroceWind {
    FollowedTransform transform; // the wind ends when this is destroyed or recycled
    float distance = 0;          // the squared radius
    Vector3 position;
    float force = 0;
    float damping = 0; // per second; 0 or less keeps the force
};

// The instances of one instanced draw. All are drawn with the mesh of the brush that opened the stack.
struct BrushCmdStack {
    static constexpr int Capacity = 1023;
    static const BrushCmdStack DEF;

    BrushCmdStack() = default;
    explicit BrushCmdStack(std::shared_ptr<const Brush> brush);

    std::shared_ptr<const Brush> brush;
    int stackCount = 0;      // in a published stack
    int asyncStackCount = 0; // in a stack that is being filled
    std::vector<Matrix4x4> vMatrixs;
    std::vector<Vector4> vExterns; // colour, and the wind's strength in w
    std::vector<Vector4> vParams;  // texture offset in x and y
    float distanceSqr = -1;        // from the camera to the nearest placement; -1: none

    bool IsValid() const { return brush != nullptr; }
    // The level for a squared distance; a negative one stands for the stack's own. Main thread only.
    const FoliageLodMesh::Lod* getMesh(float distance) const;
};
using BrushCmdStacks = std::array<std::vector<BrushCmdStack>, static_cast<size_t>(EBrushType::Count)>;

// Everything that a culling pass reads. A copy is independent of the main thread.
struct FoliageScene {
    std::vector<BrushDummy> placements;
    Vector3 rootPos; // added to every placement
    std::vector<FroceWind> winds;
    std::shared_ptr<const FoliageCatalog> catalog;
    float extraDistance = 0; // the quality tier's addition to visibleCheck

    std::array<Plane, 6> frustum;
    CurvedWorld world;
    Matrix4x4 cullingMatrix;
    bool testsInstances = true; // against cullingMatrix, up to cullingFactor in clip space
    float cullingFactor = 1.1f;
    Vector3 cameraPosition, cameraDirection = Vector3::Forward;

    // The rotation of a plant that the winds bend. `fFactor` receives their strength.
    Quaternion CalcForceWind(const Vector3& eulerAngle, const Vector3& pos, float& fFactor) const;
};

// Sorts the visible foliage of a scene into stacks, which it reuses from pass to pass. It touches no engine state, so
// any one thread may run it.
class FoliageCuller {
public:
    FoliageScene scene;

    void Cull();
    void Publish(BrushCmdStacks& published); // swaps the arrays, so nothing is copied
    void Clear();                            // forgets the stacks and the brushes that opened them

    // The first stack of the brush's type that has room, else a new one. Null, with index -1, for an invalid type.
    BrushCmdStack* GetStack(const std::shared_ptr<const Brush>& brush, int& index);

private:
    void CullPlacement(BrushDummy& placement);
    void Add(const Foliage& foliage, const Vector3& position, const Vector3& eulerAngle, float distanceSqr);
    BrushCmdStack* FindRoom(EBrushType type);

    BrushCmdStacks stacks;
    std::array<size_t, static_cast<size_t>(EBrushType::Count)> fullStacks{}; // leading full stacks, by type
    Quaternion heading;                                                      // the rotation of billboards
};

}
