/*
 * Indexes the clips by group id and name when the asset is enabled, so that GetClipAsset needs two
 * map lookups. The index points into the groups' vectors, so changing those requires OnEnable to
 * run again.
 */
#include "config/settings/TextureCliperAssets.h"

namespace morvane {

REGISTER(TextureCliperAssets)

void TextureCliperAssets::ClipGroup::Release() {
    if (--m_nUseRef > 0) return;

    if (m_pAssetRef) m_pAssetRef->Release(60);
    m_pAssetRef = nullptr;
}

void TextureCliperAssets::OnEnable() {
    CurrentAsset::OnEnable();

    m_vClips.clear();
    for (ClipGroup& group : groups) {
        if (group.name.empty() || group.path.empty()) continue;
        auto& clips = m_vClips[group.clipId];
        // Groups with the same id share one map, so for a repeated clip name the last one wins.
        for (Clip& clip : group.clips) {
            clip.group = &group;
            clips[clip.asset] = &clip;
        }
    }
}

const TextureCliperAssets::Clip* TextureCliperAssets::GetClipAsset(uint32_t clipId, std::string_view subClip) {
    if (!Instance() || subClip.empty()) return nullptr;

    auto clips = Instance()->m_vClips.find(clipId);
    if (clips == Instance()->m_vClips.end()) return nullptr;

    auto clip = clips->second.find(subClip);
    return clip == clips->second.end() ? nullptr : clip->second;
}

}
