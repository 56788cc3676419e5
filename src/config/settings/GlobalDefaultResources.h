#pragma once

#include "core/Engine.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"

namespace morvane {

// Looks that everybody needs and no content package holds. The pictures are painted when first asked for.
class GlobalDefaultResources {
public:
    GlobalDefaultResources() = delete;

    static Texture2D* GrayTexture();
    static Texture2D* TransparencyTexture();

    // Shown where a picture is missing, or still on its way.
    static Sprite* TransparencySprite();
    static void TransparencySprite(Sprite* sprite) { ms_pTransparencySprite = sprite; }

    static Material* UIGrayMat() { return ms_UIGrayMat.Get(); }
    static void UIGrayMat(Material* material) { ms_UIGrayMat = material; }

    static const std::vector<Ref<Material>>& DefaultMaterials() { return ms_DefaultMaterials; }
    static void DefaultMaterials(std::vector<Ref<Material>> materials) { ms_DefaultMaterials = std::move(materials); }
    static Material* GetDefaultMaterial(int index); // none if there is none of that number

private:
    static inline Ref<Sprite> ms_pTransparencySprite;
    static inline Ref<Material> ms_UIGrayMat;
    static inline std::vector<Ref<Material>> ms_DefaultMaterials;
};

}
