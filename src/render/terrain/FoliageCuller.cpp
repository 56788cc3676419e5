/*
 * Gathers the visible foliage of a scene into stacks of limited size for instanced drawing. Cull
 * resets the stacks and narrows the search from placement to cell to single plant; Add then writes
 * the matrix, colour, wind and texture offset of each plant that is left. Publish swaps the filled
 * arrays with those of the shown stacks, so both sides trade buffers from pass to pass. Both work
 * on the same stacks, so they must not overlap.
 */
#include "render/terrain/FoliageCuller.h"

#include "core/BaseUtil.h"
#include "engine/base/FindIn.h"

namespace morvane {

// ---- Records

static constexpr float PortalHeight = 100;

// The box of a square of cells that begins at this column and row.
static engine::Bounds PortalBox(const BrushDummy& placement, const Vector3& rootPos, int column, int row, int cells) {
    const Vector3 base = rootPos + placement.portalStart + placement.startPos;
    const auto width = static_cast<float>(placement.portalSizeH), depth = static_cast<float>(placement.portalSizeV);
    // With cells of 10 by 10, the single cell at column 2 and row 1 spans x 20 to 30 and z 10 to
    // 20 from the base.
    return engine::Bounds::FromCorners(base + Vector3{width * column, 0, depth * row},
        base + Vector3{width * (column + cells), PortalHeight, depth * (row + cells)});
}

bool BrushDummy::InView(const Vector3& rootPos, std::span<const Plane> frustum, const CurvedWorld& world) {
    bounds = PortalBox(*this, rootPos, 0, 0, portalChunk);
    return BaseUtil::BoundInView(frustum, world.Bend(bounds));
}

bool BrushDummy::InView(
    const Vector3& rootPos, std::span<const Plane> frustum, int portalIndex, const CurvedWorld& world) {
    // Cells are numbered row by row: with 4 per side, index 6 is column 2 of row 1, and 16 is
    // refused because 16 / 4 is not below 4. portalChunk is tested before it divides.
    if (portalIndex < 0 || portalChunk <= 0 || portalIndex / portalChunk >= portalChunk) return false;

    bounds = PortalBox(*this, rootPos, portalIndex % portalChunk, portalIndex / portalChunk, 1);
    return BaseUtil::BoundInView(frustum, world.Bend(bounds));
}

const BrushCmdStack BrushCmdStack::DEF;

// The arrays get their full size at once, because Add writes by slot instead of appending.
BrushCmdStack::BrushCmdStack(std::shared_ptr<const Brush> brush)
    : brush(std::move(brush)), vMatrixs(Capacity), vExterns(Capacity), vParams(Capacity) {}

const FoliageLodMesh::Lod* BrushCmdStack::getMesh(float distance) const {
    return brush ? brush->GetShareMesh(distance < 0 ? distanceSqr : distance) : nullptr;
}

// A wind that is out of range adds no strength, but still counts for the direction.
Quaternion FoliageScene::CalcForceWind(const Vector3& eulerAngle, const Vector3& pos, float& fFactor) const {
    fFactor = 0;
    const bool isOnlyTurned = eulerAngle.x == 0 && eulerAngle.z == 0; // most plants; saves two sines and cosines
    const Quaternion upright =
        isOnlyTurned ? Quaternion::AngleAxis(eulerAngle.y, Vector3::Up) : Quaternion::Euler(eulerAngle);
    if (winds.empty()) return upright;

    Vector3 away;
    for (const FroceWind& wind : winds) {
        const Vector3 offset = pos - wind.position;
        // Height is left out, so that the push is sideways, though the strength below counts the
        // full distance.
        away += Vector3{offset.x, 0, offset.z};
        // With a squared radius of 100, a plant 5 units away gets (100 - 25) / 100 = 0.75 of the
        // force, and one beyond 10 units gets none.
        fFactor += wind.force * Clamp01((wind.distance - SquaredLength(offset)) / wind.distance);
    }

    const auto count = static_cast<float>(winds.size());
    fFactor /= count;
    // At strength 1 the plant's up axis leans by 45 degrees, as two unit vectors at right angles
    // are added.
    const Vector3 up = Normalize(Vector3::Up + Normalize(away / count) * fFactor);
    return Quaternion::LookRotation(upright * Vector3::Forward, up);
}

// ---- The pass

void FoliageCuller::Cull() {
    // Reset together with the counters below, or FindRoom would pass over stacks that are empty
    // again. The stacks keep their brushes and arrays.
    fullStacks = {};
    for (auto& list : stacks)
        for (BrushCmdStack& stack : list) {
            stack.asyncStackCount = 0;
            stack.distanceSqr = -1;
        }

    // Without y, billboards turn with the camera but do not tilt with it.
    heading = Quaternion::LookRotation({scene.cameraDirection.x, 0, scene.cameraDirection.z});
    for (BrushDummy& placement : scene.placements)
        if (placement.Portals) CullPlacement(placement);
}

void FoliageCuller::CullPlacement(BrushDummy& placement) {
    const Vector3 origin = placement.startPos + scene.rootPos, eye = scene.cameraPosition;
    const float range = placement.visibleCheck + scene.extraDistance;
    auto isInRange = [&](const Vector3& point) {
        // By depth alone, points behind the camera pass as well, since their difference is
        // negative; they are left to the view tests.
        return placement.bOnlyDepth ? point.z - eye.z < range : SquaredLength(point - eye) < range * range;
    };
    auto isInView = [this](const Vector3& point) {
        return BaseUtil::PositionInView(scene.cullingMatrix, point, scene.cullingFactor);
    };
    if (!isInRange(origin) || !placement.InView(scene.rootPos, scene.frustum, scene.world)) return;

    const Quaternion turn = Quaternion::Euler(placement.eulerAngle);
    // All plants of a placement share the distance of its origin. With bOnlyDepth it is 0, which
    // selects the first level.
    const float distanceSqr = placement.bOnlyDepth ? 0 : SquaredLength(origin - eye);
    const bool isStraight = scene.world.IsStraight(); // spares the hot loop a copy of each place
    int index = 0;
    for (const Portal& portal : *placement.Portals) {
        // The index also advances for a cell that is skipped, which keeps it in step with the
        // portals.
        if (!placement.InView(scene.rootPos, scene.frustum, index++, scene.world)) continue;

        for (const Foliage& foliage : portal.foliages) {
            const Vector3 position = turn * foliage.position + origin;
            if (!isInRange(position)) continue;
            if (scene.testsInstances && !(isStraight ? isInView(position) : isInView(scene.world.Bend(position))))
                continue;
            Add(foliage, position, foliage.eulerAngle + placement.eulerAngle, distanceSqr);
        }
    }
}

void FoliageCuller::Add(const Foliage& foliage, const Vector3& position, const Vector3& eulerAngle, float distanceSqr) {
    const FoliageCatalog& catalog = *scene.catalog;
    // Pointing at the shared_ptr spares a copy, and thus a change of its reference count, for each
    // plant.
    const std::shared_ptr<const Brush>* found =
        foliage.brush ? &foliage.brush : FindIn(catalog.brushes, foliage.useIndex);
    if (!found) return;
    const Brush& brush = **found;
    if (brush.IsResource() || brush.type >= EBrushType::Count) return;

    // A brush without a mesh opens no stack, as that would hide the instances of all other brushes in it.
    BrushCmdStack* stack = FindRoom(brush.type);
    if (!stack) {
        const FoliageLodMesh::Lod* own = brush.GetShareMesh(distanceSqr, catalog);
        if (!own || own->mesh == Ref<Mesh>()) return;
        stack = &stacks[static_cast<size_t>(brush.type)].emplace_back(*found);
    }

    // The nearest placement decides for the whole stack; -1 marks a stack that has none yet in
    // this pass.
    if (stack->distanceSqr < 0 || distanceSqr < stack->distanceSqr) stack->distanceSqr = distanceSqr;
    // The stack's brush is asked, not the plant's, because one mesh draws the whole stack. The
    // plant's own brush contributes just its texture offset.
    const FoliageLodMesh::Lod* level = stack->brush->GetShareMesh(stack->distanceSqr, catalog);
    if (!level) return;

    float wind;
    Quaternion rotation = scene.CalcForceWind(eulerAngle, position, wind);
    // The right factor acts first: the card is turned to the camera's heading, then takes the
    // plant's rotation and lean.
    if (level->billboard) rotation = rotation * heading;

    // Counted after the last early return, so that a plant without a level leaves no stale slot
    // behind.
    const auto slot = static_cast<size_t>(stack->asyncStackCount++);
    const Vector3 color = foliage.color * foliage.lightmap;
    const Vector2 tile = brush.GetUvOffset();
    stack->vMatrixs[slot] = Matrix4x4::TRS(position, rotation, foliage.scale);
    stack->vExterns[slot] = {color.x, color.y, color.z, wind};
    stack->vParams[slot] = {tile.x, tile.y, 0, 0};
}

BrushCmdStack* FoliageCuller::FindRoom(EBrushType type) {
    auto& list = stacks[static_cast<size_t>(type)];
    // A reference, so the position lasts between calls and leading full stacks are not scanned
    // again for each plant.
    size_t& full = fullStacks[static_cast<size_t>(type)];
    while (full < list.size() && list[full].asyncStackCount >= BrushCmdStack::Capacity) ++full;
    return full < list.size() ? &list[full] : nullptr;
}

BrushCmdStack* FoliageCuller::GetStack(const std::shared_ptr<const Brush>& brush, int& index) {
    index = -1;
    if (!brush || brush->type >= EBrushType::Count) return nullptr;

    auto& list = stacks[static_cast<size_t>(brush->type)];
    BrushCmdStack* stack = FindRoom(brush->type);
    // This may move the list, which invalidates stack pointers handed out earlier. The index is
    // therefore taken afterwards.
    if (!stack) stack = &list.emplace_back(brush);
    index = static_cast<int>(stack - list.data());
    return stack;
}

void FoliageCuller::Publish(BrushCmdStacks& published) {
    for (size_t type = 0; type < stacks.size(); ++type) {
        published[type].resize(stacks[type].size());
        for (size_t i = 0; i < stacks[type].size(); ++i) {
            BrushCmdStack &filled = stacks[type][i], &shown = published[type][i];
            // A new or differing stack is replaced by one with arrays of full size. The swap hands
            // these to the culler, which needs that size to write by slot.
            if (shown.brush != filled.brush) shown = BrushCmdStack(filled.brush);

            shown.vMatrixs.swap(filled.vMatrixs);
            shown.vExterns.swap(filled.vExterns);
            shown.vParams.swap(filled.vParams);
            shown.stackCount = filled.asyncStackCount;
            shown.distanceSqr = filled.distanceSqr;
        }
    }
}

void FoliageCuller::Clear() {
    stacks = {};
    // A count left from before would exceed the emptied lists, and FindRoom would report no room
    // until they had grown past it.
    fullStacks = {};
}

}
