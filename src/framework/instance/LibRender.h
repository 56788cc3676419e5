#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

namespace morvane {

// The changed looks of one renderer. On the first change its materials are replaced by copies, which are then written,
// carried towards other materials and back; Restore makes the renderer look as before. The copies are kept for the next
// time, as instances come out of their pool again and again.
class LibRender {
public:
    ~LibRender() { Clear(); }

    void Backup(Renderer* render); // serves this renderer from now on
    void Clear() { Backup(nullptr); }
    bool CheckRuntime(); // notes the materials it has, once; false if that was done before

    // The copy in that slot; none without a material. Makes all copies if asked.
    Material* GetRuntime(int index, bool bAutoInstance);
    int GetCount() const { return static_cast<int>(m_runtimes.size()); }
    // Calls `write(material, slot)` for the copy in that slot, or for all if it is negative.
    template<class Write> void EachRuntime(int index, const Write& write) {
        for (int slot = index < 0 ? 0 : index; slot < (index < 0 ? GetCount() : index + 1); ++slot)
            if (Material* material = GetRuntime(slot, true)) write(*material, slot);
    }

    // Gets to look like `material` over so many seconds. With a `fKeepTime` it goes back that many seconds after the
    // start; otherwise it stays so until FadeoutLerp. With `bAutoDestroy` the material is destroyed after that.
    void LerpToMaterial(Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy);
    void FadeoutLerp();        // back, in the time it took
    bool UpdateLerpMaterial(); // once a frame; false if there is nothing to do until the next change

    void Restore(bool bDestroy); // with its copies, or keeping them

private:
    enum class Fade { None, To, Back };
    struct Mat {                    // a slot
        Ref<Material> material;     // what it shows
        bool instanceNew = false;   // which is a copy made here
        Ref<Material> fromMaterial; // as it was when the lerp began; kept for the next one
        Ref<Material> toMaterial;   // the caller's, unless
        bool autoDestroyToMaterial = false;
        float lerpDuration = 0;
        double keepTime = 0, lerpStartTime = 0; // in game time; 0: until it is faded out
        Fade fadeMode = Fade::None;

        void DelToMaterial(); // ends the lerp
        void DelCopy();
        void Destroy();
    };

    void MakeCopies();
    void Applay();

    Ref<Renderer> m_renderer;
    bool isNoted = false; // its materials are
    std::vector<Mat> m_runtimes;
    Renderer::Materials m_shares; // what it had
    Renderer::Materials shown;    // scratch
};

}
