#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

namespace morvane {

// Manages temporary material changes of one renderer. The first change replaces its materials with private copies,
// which can then be modified or blended towards other materials. Restore brings back the original look but keeps the
// copies, since pooled instances are reused many times.
class LibRender {
public:
    ~LibRender() { Clear(); }

    void Backup(Renderer* render); // binds to a renderer and drops all copies
    void Clear() { Backup(nullptr); }
    bool CheckRuntime(); // captures the renderer's materials; false if already captured

    // Returns the material in a slot, or null. With `bAutoInstance`, first replaces all materials with copies.
    Material* GetRuntime(int index, bool bAutoInstance);
    int GetCount() const { return static_cast<int>(m_runtimes.size()); }
    // Calls `write(material, slot)` for the copy in slot `index`, or for all copies if it is negative.
    template<class Write> void EachRuntime(int index, const Write& write) {
        for (int slot = index < 0 ? 0 : index; slot < (index < 0 ? GetCount() : index + 1); ++slot)
            if (Material* material = GetRuntime(slot, true)) write(*material, slot);
    }

    // Blends to `material` over `fTime` seconds. A positive `fKeepTime` reverts it that many seconds after the start;
    // otherwise it stays until FadeoutLerp. With `bAutoDestroy`, `material` is destroyed when the blend has ended.
    void LerpToMaterial(Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy);
    void FadeoutLerp();        // blends back, over the same duration
    bool UpdateLerpMaterial(); // call once a frame; returns false when idle

    void Restore(bool bDestroy); // `bDestroy` also destroys the copies

private:
    enum class Fade { None, To, Back };
    struct Mat {                    // one material slot
        Ref<Material> material;     // the material in use
        bool instanceNew = false;   // `material` is a private copy
        Ref<Material> fromMaterial; // a snapshot from the start of the blend; reused
        Ref<Material> toMaterial;   // owned only if autoDestroyToMaterial
        bool autoDestroyToMaterial = false;
        float lerpDuration = 0;
        double keepTime = 0, lerpStartTime = 0; // game time; keepTime 0: hold until faded out
        Fade fadeMode = Fade::None;

        void DelToMaterial(); // ends the blend
        void DelCopy();
        void Destroy();
    };

    void MakeCopies();
    void DropOwnMaterials();
    void Applay();

    Ref<Renderer> m_renderer;
    bool m_bCaptured = false; // CheckRuntime has captured the materials
    std::vector<Mat> m_runtimes;
    Renderer::Materials m_shares;  // the original materials
    Renderer::Materials m_applied; // scratch list for Applay
};

}
