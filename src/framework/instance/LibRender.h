#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

namespace morvane {

// Manages temporary material changes of one renderer. The first change replaces its materials with private copies,
// which can then be modified or covered by the look of other materials. Restore brings back the original materials but
// keeps the copies, since pooled instances are reused many times.
//
// While a look covers a slot, numbers, colours and vectors are read and written beneath it, so that the slot returns to
// the right values whatever has run in between.
class LibRender {
public:
    ~LibRender() { Clear(); }

    void Backup(Renderer* render); // binds to a renderer and drops all copies
    void Clear() { Backup(nullptr); }
    // Captures the renderer's materials, unless it still has those of the last call.
    bool CheckRuntime();

    // Returns the material in a slot, or null. With `bAutoInstance`, first replaces all materials with copies.
    Material* GetRuntime(int index, bool bAutoInstance);
    int GetCount() const { return static_cast<int>(m_runtimes.size()); }
    // Calls `write(material, slot)` for the copy in slot `index`, or for all copies if it is negative.
    template<class Write> void EachRuntime(int index, const Write& write) {
        for (int slot = index < 0 ? 0 : index; slot < (index < 0 ? GetCount() : index + 1); ++slot)
            if (Material* material = GetRuntime(slot, true)) write(*material, slot);
    }
    // Sets a value in slot `index`, or in all slots if it is negative.
    template<class T> void SetValue(int index, engine::ShaderId id, const T& value) {
        constexpr bool isBlended = IsOneOf<T, float, Color, Vector4>;
        EachRuntime(index, [&](Material& shown, int slot) {
            Material* beneath = Beneath(slot);
            if (beneath) beneath->Set(id, value);
            if (!beneath || !isBlended || !Covers(slot, id)) shown.Set(id, value);
        });
    }
    Material* Beneath(int index) const; // a copy of what a look covers; null if the slot shows itself

    // Blends to the look of `material` over `fTime` seconds. A positive `fKeepTime` takes it off again that many
    // seconds after the start; otherwise it stays until FadeoutLerp. With `bAutoDestroy`, `material` is destroyed
    // afterwards.
    void LerpToMaterial(Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy);
    static bool IsAutoDestroyed(Material* material); // a slot of any renderer will destroy it
    void FadeoutLerp();                              // blends back, over the same duration
    bool UpdateLerpMaterial();                       // call once a frame; returns false when idle

    void Restore(bool bDestroy); // `bDestroy` also destroys the copies

private:
    enum class Fade { None, To, Back };
    struct Mat {                    // one material slot
        Ref<Material> material;     // the material in use
        bool instanceNew = false;   // `material` is a private copy
        Ref<Material> beneath;      // a copy of what the look covers; reused
        Ref<Material> fromMaterial; // a copy of what showed when the blend began; reused
        Ref<Material> toMaterial;   // owned only if autoDestroyToMaterial
        bool autoDestroyToMaterial = false;
        float lerpDuration = 0;
        double keepTime = 0, lerpStartTime = 0; // game time; keepTime 0: hold until faded out
        Fade fadeMode = Fade::None;

        void Start(Fade mode); // begins a blend from what shows now
        void SetTarget(Material* look, bool bAutoDestroy);
        void DropTarget();
        void Uncover();
        void DelToMaterial(); // takes the look off at once
        void DelCopy();
        void Destroy();
    };

    template<class T, class... Kinds> static constexpr bool IsOneOf = (std::is_same_v<T, Kinds> || ...);

    bool Covers(int index, engine::ShaderId id) const; // the running look has a value of its own
    void Capture();
    bool IsReplaced() const;
    void MakeCopies();
    void DropOwnMaterials();
    void Applay();

    Ref<Renderer> m_renderer;
    bool m_bCaptured = false; // CheckRuntime has captured the materials
    std::vector<Mat> m_runtimes;
    Renderer::Materials m_shares;  // the original materials
    Renderer::Materials m_applied; // what the renderer had after the last change from here
};

}
