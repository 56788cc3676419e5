#pragma once

#include "engine/render/Material.h"
#include "framework/data/CurrentAsset.h"
#include "render/terrain/Foliage.h"

namespace morvane {

// The asset with the brushes, meshes and materials of all foliage. While there is none, lookups find nothing.
class TerrainFoliageDatas : public CurrentAsset<TerrainFoliageDatas> {
    TYPE(TerrainFoliageDatas, DataAsset)
public:
    std::vector<FoliageLodMesh> shareMeshs;
    Ref<Material> foliageMatrial, treeMaterial; // replaced by the default materials 0 and 1, where those exist
    std::vector<BrushRes> brushRes;
    std::vector<BrushBuffer> brushBuffers;

    void OnEnable() override;
    // Call it after changing the lists. Of several brushes with one guid the last counts; brushBuffers come last.
    void Refresh();

    const FoliageCatalog::Brushes& GetBrushs() const { return m_pCatalog->brushes; }
    Material* FindMaterial(EBrushType brushType) const { return GetMaterial(brushType); }

    static const std::shared_ptr<const FoliageCatalog>& Catalog(); // never null
    static const FoliageCatalog::Brushes* Brushs() { return Instance() ? &Instance()->GetBrushs() : nullptr; }
    static std::shared_ptr<const Brush> GetBrush(int brush);
    static const FoliageLodMesh::Lod* GetMesh(int index, float distanceSqr);
    static Material* FoliageMatrial() { return GetMaterial(EBrushType::Grass); }
    static Material* GetMaterial(EBrushType brushType);
    static bool IsInstancing(); // false if a material forbids it

private:
    static const std::shared_ptr<const FoliageCatalog>& EmptyCatalog();

    std::shared_ptr<const FoliageCatalog> m_pCatalog = EmptyCatalog();

    FIELDS(shareMeshs, foliageMatrial, treeMaterial, brushRes, brushBuffers)
};

}
