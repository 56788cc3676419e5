/*
 * Turns the lists of the foliage asset into a catalog that other code can look things up in and
 * hold on to. OnEnable chooses the materials, then Refresh copies the lists into a new catalog and
 * swaps it in whole, so one already handed out does not change. The static lookups use the catalog
 * of the current asset, or a shared empty one.
 */
#include "render/terrain/TerrainFoliageDatas.h"

#include "config/settings/GlobalDefaultResources.h"

namespace morvane {

REGISTER(TerrainFoliageDatas)

static void UseShaderIfFound(Material* material, std::string_view name) {
    // If the material or the shader is missing, the material stays as it is.
    if (Shader* shader = material ? Shader::Find(name) : nullptr) material->shader = shader;
}

void TerrainFoliageDatas::OnEnable() {
    CurrentAsset::OnEnable();

    const auto& defaults = GlobalDefaultResources::DefaultMaterials();
    if (defaults.empty()) {
        UseShaderIfFound(foliageMatrial.Get(), "Lumo/Environment/Lumo_Foliages");
        UseShaderIfFound(treeMaterial.Get(), "Lumo/Environment/Lumo/Environment/Lumo_IslandTree");
    } else {
        foliageMatrial = defaults[0];
        if (defaults.size() > 1) treeMaterial = defaults[1];
    }
    Refresh();
}

void TerrainFoliageDatas::Refresh() {
    auto catalog = std::make_shared<FoliageCatalog>();
    // The brushes are copied, so a holder of the old catalog is not affected when the lists are
    // edited.
    for (const BrushRes& brush : brushRes) catalog->brushes[brush.guid] = std::make_shared<BrushRes>(brush);
    for (const BrushBuffer& brush : brushBuffers) catalog->brushes[brush.guid] = std::make_shared<BrushBuffer>(brush);
    catalog->meshes = shareMeshs;
    // The new pointer is also the signal by which TerrainManager::ReadSettings notices the change.
    m_pCatalog = std::move(catalog);
}

const std::shared_ptr<const FoliageCatalog>& TerrainFoliageDatas::EmptyCatalog() {
    // One instance serves all calls, so comparing pointers shows no change while there is no
    // asset.
    static const auto empty = std::make_shared<const FoliageCatalog>();
    return empty;
}

const std::shared_ptr<const FoliageCatalog>& TerrainFoliageDatas::Catalog() {
    return Instance() ? Instance()->m_pCatalog : EmptyCatalog();
}

std::shared_ptr<const Brush> TerrainFoliageDatas::GetBrush(int brush) {
    const auto found = Catalog()->brushes.find(brush);
    return found == Catalog()->brushes.end() ? nullptr : found->second;
}

const FoliageLodMesh::Lod* TerrainFoliageDatas::GetMesh(int index, float distanceSqr) {
    return Catalog()->GetMesh(index, distanceSqr);
}

Material* TerrainFoliageDatas::GetMaterial(EBrushType brushType) {
    if (brushType == EBrushType::Grass) return Read(&TerrainFoliageDatas::foliageMatrial, nullptr).Get();
    if (brushType == EBrushType::Tree) return Read(&TerrainFoliageDatas::treeMaterial, nullptr).Get();
    return nullptr;
}

bool TerrainFoliageDatas::IsInstancing() {
    // A missing material does not forbid instancing, but a missing asset does.
    auto allows = [](const Material* material) { return !material || material->enableInstancing; };
    return Instance() && allows(GetMaterial(EBrushType::Grass)) && allows(GetMaterial(EBrushType::Tree));
}

}
