#pragma once

#include "core/Engine.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"

namespace morvane {

// Default textures, sprites and materials that are not part of any package. The textures are created on first use.
class GlobalDefaultResources {
public:
    GlobalDefaultResources() = delete;

    static Texture2D* GrayTexture();
    static Texture2D* TransparencyTexture();

    // The placeholder for a sprite that is missing or still loading.
    static Sprite* TransparencySprite();
    static void TransparencySprite(Sprite* sprite) { ms_pTransparencySprite = sprite; }

    static Material* UIGrayMat() { return ms_UIGrayMat.Get(); }
    static void UIGrayMat(Material* material) { ms_UIGrayMat = material; }

    static const std::vector<Ref<Material>>& DefaultMaterials() { return ms_DefaultMaterials; }
    static void DefaultMaterials(std::vector<Ref<Material>> materials) { ms_DefaultMaterials = std::move(materials); }
    static Material* GetDefaultMaterial(int index); // Returns null if the index is out of range.

private:
    static inline Ref<Sprite> ms_pTransparencySprite;
    static inline Ref<Material> ms_UIGrayMat;
    static inline std::vector<Ref<Material>> ms_DefaultMaterials;
};

}
