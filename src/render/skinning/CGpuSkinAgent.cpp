/*
 * Decides which form of baked data a figure gets, and lets figures share data and materials.
 * LoadSkinFrameData settles the form and the path, then calls the figure's own Load, which looks
 * for the data with FindSkinData and, once a file is read, stores it with AddSkinData. Materials
 * are found by their texture, and an entry leaves the list when ReleaseMaterial brings its count
 * to zero.
 */
#include "render/skinning/CGpuSkinAgent.h"

#include "core/Logger.h"
#include "engine/base/FindIn.h"
#include "engine/device/Device.h"
#include "render/skinning/ASkinner.h"

namespace morvane {

bool CGpuSkinAgent::LoadSkinFrameData(ASkinner& skinner, ESkinType skinType, std::function<void(bool)> OnResult) {
    // This test comes first, so that None turns into CpuData without instancing and into GpuArray
    // with it.
    if (!theDevice.hasInstancing) skinType = ESkinType::CpuData;
    if (skinType == ESkinType::None) skinType = ESkinType::GpuArray;
    if (skinType != ESkinType::CpuData && skinType != ESkinType::GpuArray) return true;

    // Without a GPU path the CPU path is used; the form played then follows from the loaded asset,
    // as Take asks the data for its type.
    const bool usesGpuFile = skinType == ESkinType::GpuArray && !skinner.gpuAssetPath.empty();
    return skinner.Load(usesGpuFile ? skinner.gpuAssetPath : skinner.cpuAssetPath, std::move(OnResult));
}

std::shared_ptr<SkinFrameData> CGpuSkinAgent::AddSkinData(const std::string& strFile, EngineObject* asset) {
    std::shared_ptr<SkinFrameData> data;
    std::string damage = "it is missing, or of another kind";
    if (auto* gpu = As<ASkeletonGpuData>(asset)) {
        auto bones = std::make_shared<SkinFrameBoneData>();
        bones->boneAnimations = gpu;
        data = bones;
        damage = gpu->FindDamage();
    } else if (auto* cpu = As<ASkeletonCpuData>(asset)) {
        auto meshes = std::make_shared<SkinFrameMeshData>();
        meshes->animations = cpu;
        data = meshes;
        damage = cpu->FindDamage();
    }
    if (!damage.empty()) {
        Logger::Error("the baked skinning data '" + strFile + "': " + damage);
        return nullptr;
    }

    // Data that is replaced must not remove its successor when it is cleared.
    std::shared_ptr<SkinFrameData>& entry = m_vData[strFile];
    if (entry) entry->assetFile.clear();
    data->assetFile = strFile;
    entry = data;
    return data;
}

std::shared_ptr<SkinFrameData> CGpuSkinAgent::FindSkinData(const std::string& strFile) const {
    // Data whose asset is gone counts as absent, so the figure reads the file again and
    // AddSkinData replaces the entry.
    const auto* entry = FindIn(m_vData, strFile);
    return entry && (*entry)->GetSkinType() != ESkinType::None ? *entry : nullptr;
}

std::shared_ptr<MaterialRef> CGpuSkinAgent::CreateMateral(Texture* mainTexture) {
    for (const auto& entry : m_MaterialFactory)
        if (entry->texture == Ref<Texture>(mainTexture)) return entry;
    return m_MaterialFactory.emplace_back(std::make_shared<MaterialRef>(MaterialRef{nullptr, mainTexture}));
}

void CGpuSkinAgent::ReleaseMaterial(MaterialRef& mat) {
    const auto entry = std::ranges::find_if(m_MaterialFactory, [&](const auto& held) { return held.get() == &mat; });
    // Erasing may free `mat` if the list held its last pointer, so it must not be used afterwards.
    if (entry != m_MaterialFactory.end() && --mat.refIndex <= 0) m_MaterialFactory.erase(entry);
}

}
