/*
 * Grows blades at random on a rectangle and packs their quads into meshes. Bake clears the old
 * grass and runs UpdateCell, which picks the cells in range. For each, CreateCell scatters blades
 * into m_Blades, cuts them to the budget and turns them into quads in m_RenderVertex, from where
 * CheckMesh moves large batches into m_vMesh. Each quad also leaves a record in m_BakerBlades, for
 * drawing without these meshes. Cells, batches and records fit only the parameters they were grown
 * with, so the setters of layout and statistics call Clear.
 */
#include "render/terrain/grass/EditGrass.h"

#include "engine/render/FrameLog.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Random.h"
#include "render/terrain/grass/GrassBaker.h"

namespace morvane {

// `layer` must be 0 to 3, as the index is not checked.
static float OfLayer(const Vector4& values, int layer) {
    return std::array{values.x, values.y, values.z, values.w}[static_cast<size_t>(layer)];
}

EditGrass::EditGrass(GrassBaker* world) : m_pWorld(world) { UpdateBounds(); }

EditGrass::~EditGrass() {
    for (const auto* meshes : {&m_vMesh, &m_vPoolMesh})
        for (const Ref<Mesh>& mesh : *meshes) DestroyNow(mesh.Get());
}

// ---- Parameters

void EditGrass::setVariation(int value) {
    variation = value;
    Clear();
}

void EditGrass::setNumTextures(int value) {
    numTextures = std::max(value, 1);
    Clear();
}

void EditGrass::Change(float& parameter, float value, float least, float most) {
    if (value == parameter) return;

    parameter = std::clamp(value, least, most);
    Clear();
}

void EditGrass::Change(Vector4& ownMean, Vector4& ownSpread, const Vector4& mean, const Vector4& spread) {
    constexpr float Same = 1e-10f, Least = 1e-5f;
    // A squared length of 1e-10 means that changes shorter than 1e-5 in both vectors keep the
    // grass. The floor below applies to the mean only; the spread is stored as given.
    if (SquaredLength(mean - ownMean) < Same && SquaredLength(spread - ownSpread) < Same) return;

    ownMean = Max(mean, Vector4{Least, Least, Least, Least});
    ownSpread = spread;
    Clear();
}

void EditGrass::SetMaterial(Material* material) { m_pMaterial = material; }

// Keeps the grass that has grown: its meshes are drawn with the new matrix, but its heights and
// normals stay those found under the old one. New blades start from the new m_Direction.
void EditGrass::SetTransform(const Matrix4x4& t) {
    m_Transform = t;
    m_InvTransform = t.Inverse();
    m_Direction = t.MultiplyVector(Vector3::Up);
    UpdateBounds();
}

// ---- Cells

void EditGrass::Clear() {
    // Emptied meshes wait in the pool for CheckMesh. The cells must go in the same call, because
    // their `meshs` are indices into m_vMesh.
    for (const Ref<Mesh>& mesh : m_vMesh) {
        if (!mesh) continue;
        mesh->Clear();
        m_vPoolMesh.push_back(mesh);
    }

    m_RenderVertex.Clear();
    m_vMesh.clear();
    m_Cells.clear();
    m_BakerBlades.clear();
    UpdateBounds();
}

void EditGrass::Bake(const Vector3& camraPos) {
    Clear();
    UpdateCell(camraPos);
    // Quads below the batch size are still pending here. UpdateCell alone leaves them so, and
    // neither GetMeshs nor RenderCell sees them until a later batch takes them in.
    CheckMesh(true);
}

void EditGrass::UpdateCell(const Vector3& camera) {
    constexpr double FarthestSqr = 1000000; // in cells
    if (!(sizeX > 0 && sizeY > 0)) return;

    // The step is rounded down so that whole cells fill the side: a size of 10 with step 3 gives 4
    // cells of 2.5.
    auto cellsAlong = [&](float size) { return std::clamp(ToInteger<int>(std::ceil(size / step)), 1, GRASS_CELLS); };
    const int columns = cellsAlong(sizeX), rows = cellsAlong(sizeY);
    const float width = sizeX / columns, depth = sizeY / rows;

    // In double, as the camera may be anywhere and the radius infinite.
    const Vector3 local = m_InvTransform.MultiplyPoint(camera);
    const double column = std::trunc(local.x / width), row = std::trunc(local.z / depth);
    const double reach = std::ceil((maxVisibleDistance + maxFadeDistance) / std::min(width, depth)) + 1.0;
    // Stops on a negative reach as well as on NaN. A reach of -9 would otherwise pass as 9, since
    // only its square is compared below.
    if (!(reach > 0)) return;

    std::vector<std::pair<double, int>> missing; // squared distance and id
    for (int z = 0; z < rows; ++z)
        for (int x = 0; x < columns; ++x) {
            const double squared = (x - column) * (x - column) + (z - row) * (z - row);
            // An id holds for one number of columns: 7 is x 3, z 1 with 4 columns, but x 2, z 1
            // with 5. Cells of an old grid must therefore be cleared before the size or step takes
            // effect.
            const int id = z * columns + x;
            if (squared < reach * reach && squared < FarthestSqr && !m_Cells.contains(id))
                missing.emplace_back(squared, id);
        }
    std::ranges::sort(missing);

    for (const auto& [squared, id] : missing) {
        Cell& cell = m_Cells[id];
        cell.id = id;
        cell.frame = m_nFrame;
        const int x = id % columns, z = id / columns;
        CreateCell(cell, {width * x, 0, depth * z}, {width * (x + 1), 0, depth * (z + 1)});
    }
    UpdateBounds();
}

static void ShuffleBlades(std::vector<EditGrass::Blade>& blades, size_t start) {
    auto pick = [&] { return static_cast<size_t>(thePresentationRandom.Range(int(start), int(blades.size()))); };
    // Makes about one random swap for every two blades. If there are none after `start`, the loop
    // does not run, and `pick` is never asked for an empty range.
    for (size_t i = start; i < blades.size(); i += 2) {
        const size_t first = pick(), second = pick();
        std::swap(blades[first], blades[second]);
    }
}

void EditGrass::CreateCell(Cell& c, const Vector3& min, const Vector3& max) {
    auto flush = [&] {
        // Records only the batch that this cell completes. If its quads stay pending, they end up
        // in a mesh listed by a later cell, or by none after a forced flush.
        if (const int mesh = CheckMesh(false); mesh >= 0) c.meshs.push_back(mesh);
    };
    c.meshs.clear();
    flush();

    const Vector4 mask = m_pWorld ? m_pWorld->GetDensity(min, max) : Vector4{1, 1, 1, 1};
    // A density of 2 on a 10 by 10 rectangle, with a mask mean of 0.25, gives the layer 50 blades
    // in this cell.
    c.density = mask * (density * sizeX * sizeY);

    // A layer may use what the layers before it have left of their budgets.
    m_Blades.clear();
    Vector3 low = Vector3::One * std::numeric_limits<float>::max(), high = -low;
    size_t total = 0;
    for (int layer = 0; layer < 4; ++layer) {
        const size_t start = m_Blades.size();
        const float budget = OfLayer(c.density, layer);
        ScatterLayer(layer, budget, min, max, low, high);
        // Blades arrive in grid order, so cutting the end unshuffled would thin out the last
        // squares instead of the whole cell.
        ShuffleBlades(m_Blades, start);

        total += ToInteger<uint32_t>(budget);
        // With budgets of 100 and 50, and 80 blades from the first layer, the second may keep all
        // 64 of its tries, as 144 is within 150. The size never exceeds the earlier total, so the
        // cut only takes blades of the current layer.
        if (m_Blades.size() > total) m_Blades.resize(total);
    }
    ShuffleBlades(m_Blades, 0);

    // If no layer made a try, `low` is still above `high`, and the cell gets a default box.
    c.bound_box = low.x <= high.x ? engine::Bounds::FromCorners(low, high) : engine::Bounds();
    for (const Blade& blade : m_Blades) AddQuad(blade);
    c.num_vertex = 4 * static_cast<int>(m_Blades.size());
    flush();
}

// Returns a random number within `spread` of `mean`.
static float DrawForLayer(const Vector4& mean, const Vector4& spread, int layer) {
    return OfLayer(mean, layer) + thePresentationRandom.Range(-OfLayer(spread, layer), OfLayer(spread, layer));
}

// Tries one place in each square of the cell's grid, pass after pass. `low` and `high` grow to hold the results.
void EditGrass::ScatterLayer(
    int layer, float budget, const Vector3& min, const Vector3& max, Vector3& low, Vector3& high) {
    constexpr size_t MostBlades = 4096;
    constexpr int PerPass = GRASS_GRID * GRASS_GRID, MostTries = 1 << 22;
    const Vector3 square = (max - min) / GRASS_GRID;
    const size_t start = m_Blades.size();

    // Passes are always whole: a budget of 100 makes two, or 128 tries, and CreateCell cuts the
    // surplus. A budget of 0 makes none. The limit on tries ends the search where mask or ground
    // rejects nearly everything.
    for (int tries = 0; budget > static_cast<float>(tries) && tries < MostTries; tries += PerPass)
        for (int i = 0; i < PerPass; ++i) {
            const float x = min.x + square.x * (i % GRASS_GRID) + thePresentationRandom.Range(0.0f, square.x);
            const float z = min.z + square.z * (i / GRASS_GRID) + thePresentationRandom.Range(0.0f, square.z);
            const Vector3 foot =
                CreateBlade(m_Blades, {x, min.y, z}, layer, DrawForLayer(offsetMean, offsetSpread, layer));

            low = Min(low, foot);
            high = Max(high, foot);
            if (m_Blades.size() - start >= MostBlades) return;
        }
}

Vector3 EditGrass::CreateBlade(std::vector<Blade>& blades, Vector3 position, int index, float offsetFactor) const {
    constexpr Vector3 RayStart{0, 500, 0};
    Vector3 normal = m_Direction;
    float mask = 1;
    if (m_pWorld) {
        mask = m_pWorld->GetDensity(position, index);
        // Tiny is the smallest positive float, so a mask of zero grows nothing even with a
        // threshold of 0.
        if (mask < Tiny || mask < threshold) return {};
        // The ray starts 500 above the place. The call overwrites position.y with the ground
        // height and may replace the normal, and the foot below is built from both.
        if (!m_pWorld->IsInZoom(m_Transform.MultiplyPoint(position + RayStart), position.y, normal)) return {};
    }

    blades.push_back({position + normal * offsetFactor, normal, mask, index});
    return blades.back().position;
}

// ---- Meshes

void EditGrass::AddQuad(const Blade& blade) {
    const int layer = blade.index;
    auto drawPositive = [&](const Vector4& mean, const Vector4& spread) {
        // Draws again until the value is positive. The limit keeps this finite when the mean and
        // spread allow no positive value.
        constexpr int MostDraws = 100;
        for (int i = 0; i < MostDraws; ++i)
            if (const float value = DrawForLayer(mean, spread, layer); value >= Tiny) return value;
        return Tiny;
    };

    const float turn = thePresentationRandom.Range(-Pi, Pi);
    const Vector3 right = Normalize(m_Transform.MultiplyVector({std::sin(turn), 0, std::cos(turn)}));
    const Vector3 up = Normalize(blade.normal);
    const float aspect = drawPositive(aspectMean, aspectSpread), fullHeight = drawPositive(heightMean, heightSpread);
    // With the default scale of 3 to 5, a mask of 0.5 gives 1.5 to 2.5, clamped to full height,
    // while 0.1 gives 30 to 50 percent. The width follows, so short blades keep their proportions.
    const float height = fullHeight * Clamp01(blade.density * DrawForLayer(scaleMean, scaleSpread, layer));
    const float width = aspect * height;
    const int variant = thePresentationRandom.Range(0, numTextures);

    RenderVertex& out = m_RenderVertex;
    const auto base = static_cast<uint32_t>(out.vertexs.size());
    for (const Vector2 uv : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        out.vertexs.push_back(blade.position + right * (width * (0.5f - uv.x)) + up * (height * uv.y));
        out.normals.push_back({height * uv.y, static_cast<float>(layer), static_cast<float>(variant)});
        out.texcoords.push_back({uv.x, uv.y, static_cast<float>(layer), static_cast<float>(variant)});
    }
    for (uint32_t corner : {0, 1, 2, 2, 3, 0}) out.indices.push_back(base + corner);

    m_BakerBlades.push_back(
        {blade.position, up, right, {width, height, 1}, static_cast<uint8_t>(variant), static_cast<uint8_t>(layer)});
}

void EditGrass::RenderVertex::Clear() {
    vertexs.clear();
    normals.clear();
    texcoords.clear();
    indices.clear();
}

int EditGrass::CheckMesh(bool bForceOver) {
    constexpr size_t BatchVertices = 63000;
    RenderVertex& pending = m_RenderVertex;
    // Runs between cells, not within one, so a batch can hold 63000 vertices plus a whole cell of
    // up to 4 * 4096 blades, or 65536 vertices. That is beyond 16-bit indices.
    if (pending.vertexs.size() <= (bForceOver ? 0 : BatchVertices)) return -1;

    Ref<Mesh> mesh;
    // Null entries are dropped on the way to the first usable mesh.
    for (; !mesh && !m_vPoolMesh.empty(); m_vPoolMesh.pop_back()) mesh = m_vPoolMesh.back();
    if (!mesh) mesh = &Mesh::Make("grass", {}, {});

    mesh->vertices.swap(pending.vertexs);
    mesh->normals.swap(pending.normals);
    mesh->uvs[0].swap(pending.texcoords);
    mesh->subMeshes[0].indices.swap(pending.indices);
    mesh->RecalculateBounds();
    // After the swaps, the pending arrays hold whatever the mesh had, which must not leak into the
    // next batch.
    pending.Clear();

    m_vMesh.push_back(mesh);
    return static_cast<int>(m_vMesh.size()) - 1;
}

void EditGrass::UpdateBounds() {
    auto largest = [](const Vector4& v) { return std::max({v.x, v.y, v.z, v.w}); };
    const Vector4 aspect = (aspectMean + aspectSpread) * 0.5f, height = (heightMean + heightSpread) * 0.5f;

    m_BoundBounds = engine::Bounds::FromCorners(
        {-sizeX, 0, -sizeY}, {largest(Scale(aspect, height)) + sizeX, 0, largest(height) + sizeY});
    m_BoundBounds.center = m_Transform.MultiplyPoint(m_BoundBounds.center);
    for (const auto& [id, cell] : m_Cells) m_BoundBounds.extents += cell.bound_box.extents;
}

void EditGrass::GetMeshs(std::vector<Ref<Mesh>>& meshes) const {
    meshes.insert(meshes.end(), m_vMesh.begin(), m_vMesh.end());
}

void EditGrass::GetDatas(std::vector<GrassBladeData>& datas) const {
    datas.insert(datas.end(), m_BakerBlades.begin(), m_BakerBlades.end());
}

void EditGrass::Render(Camera* camera) {
    if (camera) RenderCell(camera->GetTransform().Position());
}

// The position has no influence: all finished batches are drawn, and distance counts only when
// cells are grown.
void EditGrass::RenderCell(const Vector3&) {
    if (!m_pMaterial) return;

    for (const Ref<Mesh>& mesh : m_vMesh)
        if (mesh) theFrameDraws.Draw(*mesh, 0, *m_pMaterial, {&m_Transform, 1}, 0);
}

}
