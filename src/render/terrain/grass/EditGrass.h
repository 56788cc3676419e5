#pragma once

#include "engine/render/Mesh.h"
#include "render/terrain/grass/IGrass.h"

namespace morvane {

class GrassBaker;

// Grows grass on a rectangle of its local XZ plane, cell by cell around a camera, and batches the blades into a few
// large meshes. Each of the four layers follows one channel of the baker's mask, and one component of the statistics.
//
// A blade is a quad. Its normals hold (height above the foot, layer, variant), its uvs (u, v, layer, variant).
class EditGrass : public IGrass {
public:
    static constexpr int GRASS_GRID = 8;     // candidates per side of a cell, in one pass
    static constexpr int GRASS_CELLS = 1024; // the most cells per side
    static constexpr int GRASS_FRAMES = 64;

    struct Cell {
        int id = 0;      // row * columns + column
        int frame = 0;   // the number of updates before it was made
        Vector4 density; // the budget of blades, by layer
        int num_vertex = 0;
        engine::Bounds bound_box;
        std::vector<int> meshs; // the batches that were completed while it was built
    };
    struct Blade {
        Vector3 position, normal;
        float density = 0; // of the mask
        int index = 0;     // the layer
    };

    // Without a baker there is no mask, and the ground is flat.
    explicit EditGrass(GrassBaker* world);
    EditGrass(const EditGrass&) = delete;
    ~EditGrass() override;

    // ---- Parameters. Writing them directly checks nothing and clears nothing.

    int variation = 0; // this and the next three are stored but not used
    float distanceScale = 0, angle = 0;
    float minVisibleDistance = -INFINITY, minFadeDistance = 0;
    float maxVisibleDistance = INFINITY, maxFadeDistance = 0; // cells grow within their sum
    int numTextures = 4;                                      // variants per layer
    float sizeX = 1, sizeY = 1;                               // along x and z
    float step = 1;                                           // the wanted size of a cell
    float density = 1;                                        // times the whole area: each cell's budget per layer
    float threshold = 0.5f;                                   // the least mask value that grows a blade
    Vector4 scaleMean{4, 4, 4, 4}, scaleSpread{1, 1, 1, 1};
    Vector4 aspectMean{1, 1, 1, 1}, aspectSpread{0.5f, 0.5f, 0.5f, 0.5f}; // width over height
    Vector4 heightMean{1, 1, 1, 1}, heightSpread{0.5f, 0.5f, 0.5f, 0.5f};
    Vector4 offsetMean{1e-5f, 1e-5f, 1e-5f, 1e-5f}, offsetSpread; // lift above the ground

    void setMinVisibleDistance(float value) { minVisibleDistance = value; }
    void setMinFadeDistance(float value) { minFadeDistance = value; }
    void setMaxVisibleDistance(float value) { maxVisibleDistance = value; }
    void setMaxFadeDistance(float value) { maxFadeDistance = value; }

    // These clamp the value, and clear the grass; all but the first two only if the value is new.
    void setVariation(int value);
    void setNumTextures(int value);
    void setSizeX(float value) { Change(sizeX, value, 0, INFINITY); }
    void setSizeY(float value) { Change(sizeY, value, 0, INFINITY); }
    void setStep(float value) { Change(step, value, Tiny, INFINITY); }
    void setDensity(float value) { Change(density, value, 0, INFINITY); }
    void setThreshold(float value) { Change(threshold, value, 0, 1); }
    void setAngle(float value) { Change(angle, value, 0, 1); }
    void setScale(const Vector4& mean, const Vector4& spread) { Change(scaleMean, scaleSpread, mean, spread); }
    void setAspect(const Vector4& mean, const Vector4& spread) { Change(aspectMean, aspectSpread, mean, spread); }
    void setHeight(const Vector4& mean, const Vector4& spread) { Change(heightMean, heightSpread, mean, spread); }
    void setOffset(const Vector4& mean, const Vector4& spread) { Change(offsetMean, offsetSpread, mean, spread); }

    // ---- Growing

    void Bake(const Vector3& camraPos);     // replaces all grass
    void UpdateCell(const Vector3& camera); // adds the missing cells in range, nearest first
    void CreateCell(Cell& c, const Vector3& min, const Vector3& max);
    // Appends a blade if mask and ground allow one there. Returns its foot, else zero.
    Vector3 CreateBlade(std::vector<Blade>& blades, Vector3 position, int index, float offsetFactor) const;
    // Turns the pending quads into a mesh if there are enough, or with `bForceOver` any. Returns its index, else -1.
    int CheckMesh(bool bForceOver);
    void UpdateBounds();

    // ---- Results

    void GetMeshs(std::vector<Ref<Mesh>>& meshes) const;     // appends; the next bake reuses these meshes
    void GetDatas(std::vector<GrassBladeData>& datas) const; // appends
    const std::map<int, Cell>& GetCells() const { return m_Cells; }
    const engine::Bounds& GetBounds() const { return m_BoundBounds; }
    int GetNumTriangles() const { return 0; } // draws are not counted
    int GetDumDips() const { return 0; }
    static void madVector3(Vector3& ret, const Vector3& a, float factor, const Vector3& b) { ret = a * factor + b; }

    void Clear() override;
    void Update(Camera*) override { ++m_nFrame; }
    void Destroy() override { m_Cells.clear(); }
    void SetDatas(std::span<const GrassBladeData> datas) override { m_BakerBlades.assign(datas.begin(), datas.end()); }
    void SetMaterial(Material* material) override;
    void Render(Camera* camera) override;
    void RenderCell(const Vector3& camraPos);
    void SetTransform(const Matrix4x4& t) override;

private:
    static constexpr float Tiny = std::numeric_limits<float>::denorm_min();

    struct RenderVertex {
        std::vector<Vector3> vertexs, normals;
        std::vector<Vector4> texcoords;
        std::vector<uint32_t> indices;
        void Clear();
    };

    void Change(float& parameter, float value, float least, float most);
    void Change(Vector4& ownMean, Vector4& ownSpread, const Vector4& mean, const Vector4& spread);
    void ScatterLayer(int layer, float budget, const Vector3& min, const Vector3& max, Vector3& low, Vector3& high);
    void AddQuad(const Blade& blade);

    Ref<GrassBaker> m_pWorld;
    Ref<Material> m_pMaterial;
    Matrix4x4 m_Transform, m_InvTransform;
    Vector3 m_Direction = Vector3::Up;
    engine::Bounds m_BoundBounds;
    int m_nFrame = 0;

    std::map<int, Cell> m_Cells;
    std::vector<GrassBladeData> m_BakerBlades;
    std::vector<Ref<Mesh>> m_vMesh, m_vPoolMesh; // in use, and cleared for reuse
    std::vector<Blade> m_Blades;                 // of the cell that is being built
    RenderVertex m_RenderVertex;                 // quads that are in no mesh yet
};

}
