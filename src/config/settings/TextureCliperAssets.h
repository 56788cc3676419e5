#pragma once

#include "engine/math/Shapes.h"
#include "framework/data/CurrentAsset.h"
#include "framework/filesystem/Asset.h"

#include <map>

namespace morvane {

// Names rectangles of textures, in groups. Grab a clip's group while showing the clip, to keep its texture loaded:
//
//     if (auto* clip = TextureCliperAssets::GetClipAsset(Icons, "coin")) {
//         clip->group->Grab();
//         Show(clip->source);
//     }
class TextureCliperAssets : public CurrentAsset<TextureCliperAssets> {
    TYPE(TextureCliperAssets, DataAsset)
public:
    struct ClipGroup;
    struct Clip {
        std::string asset; // The clip's name.
        Rect source;       // The rectangle within the texture.
        std::string texture;
        ClipGroup* group = nullptr; // Set when the asset is enabled.
        FIELDS(asset, source, texture)
    };
    struct ClipGroup {
        uint32_t clipId = 0;    // Several groups may share an id.
        std::string name, path; // `path` is the texture's path.
        std::vector<Clip> clips;
        Ref<Asset> m_pAssetRef; // Set by the code that loads the texture.
        int m_nUseRef = 0;
        FIELDS(clipId, name, path, clips)

        void Grab() { ++m_nUseRef; }
        void Release(); // The last release also releases the texture.
    };

    std::vector<ClipGroup> groups;
    FIELDS(groups)

    // Returns null if there is no such clip.
    static const Clip* GetClipAsset(uint32_t clipId, std::string_view subClip);

    void OnEnable() override;

private:
    std::map<uint32_t, std::map<std::string, const Clip*, std::less<>>> m_vClips;
};

}
