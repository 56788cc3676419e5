#pragma once

#include "engine/math/Shapes.h"
#include "framework/data/CurrentAsset.h"
#include "framework/filesystem/Asset.h"

#include <map>

namespace morvane {

// Names for parts of textures, in groups. Whoever shows such a part holds its group, and so the texture:
//
//     if (auto* clip = TextureCliperAssets::GetClipAsset(Icons, "coin")) clip->group->Grab(), Show(clip->source);
class TextureCliperAssets : public CurrentAsset<TextureCliperAssets> {
    TYPE(TextureCliperAssets, DataAsset)
public:
    struct ClipGroup;
    struct Clip {
        std::string asset; // its name
        Rect source;       // in the texture
        std::string texture;
        ClipGroup* group = nullptr; // of the same asset
        FIELDS(asset, source, texture)
    };
    struct ClipGroup {
        uint32_t clipId = 0;    // groups may share one
        std::string name, path; // path: of the texture
        std::vector<Clip> clips;
        Ref<Asset> m_pAssetRef; // the loaded texture, set by whoever loads it
        int m_nUseRef = 0;
        FIELDS(clipId, name, path, clips)

        void Grab() { ++m_nUseRef; }
        void Release(); // the last one lets the texture go
    };

    std::vector<ClipGroup> groups;
    FIELDS(groups)

    // None if there is none of that name.
    static const Clip* GetClipAsset(uint32_t clipId, std::string_view subClip);

    void OnEnable() override;

private:
    std::map<uint32_t, std::map<std::string, const Clip*, std::less<>>> m_vClips;
};

}
