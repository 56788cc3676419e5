/*
 * Keeps a private copy of each material in one renderer's slots, blends temporary looks over it
 * and puts the originals back. CheckRuntime must capture the slots first; until then the slot list
 * is empty and lookups find nothing. LerpToMaterial only sets a blend up, while UpdateLerpMaterial
 * advances and ends it by the game clock. The list last given to the renderer is compared with its
 * current one, which reveals materials set by other code. A count shared by all instances decides
 * when an auto-destroyed look goes.
 */
#include "framework/instance/LibRender.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "framework/instance/MaterailBlockUtil.h"

#include <algorithm>
#include <unordered_map>

namespace morvane {

// ---- Material slots

static void CopyInto(Ref<Material>& copy, const Material& original) {
    if (!copy) {
        copy = &original.Clone();
        return;
    }
    copy->shader = original.shader;
    copy->CopyPropertiesFrom(original);
}

// Counts the slots that need each material which is destroyed after its last use.
static std::unordered_map<Ref<Material>, int>& SlotsByLook() {
    // Allocated once and never deleted, so destructors that run at program exit can still use it
    // through DropTarget.
    static auto& slots = *new std::unordered_map<Ref<Material>, int>;
    return slots;
}

bool LibRender::IsAutoDestroyed(Material* material) { return SlotsByLook().contains(material); }

void LibRender::Mat::Start(Fade mode) {
    CopyInto(fromMaterial, *material);
    lerpStartTime = theClock.time;
    fadeMode = mode;
}

// The flag makes a slot count once: giving it the same look twice adds 1, not 2. A different look
// releases the previous one first.
void LibRender::Mat::SetTarget(Material* look, bool bAutoDestroy) {
    if (toMaterial != look) DropTarget();
    toMaterial = look;
    if (bAutoDestroy && !std::exchange(autoDestroyToMaterial, true)) ++SlotsByLook()[look];
}

void LibRender::Mat::DropTarget() {
    const Ref<Material> look = std::exchange(toMaterial, nullptr);
    // Only a slot that has counted itself subtracts. With a look on three slots the count goes
    // from 3 to 2 to 1, and the slot that brings it to 0 destroys the look.
    if (!std::exchange(autoDestroyToMaterial, false) || --SlotsByLook()[look] > 0) return;

    SlotsByLook().erase(look);
    DestroyLater(look.Get());
}

// Where the slot had no value of its own, the blend leaves the shader's default, which would hide a global value.
void LibRender::Mat::Uncover() {
    material->Lerp(*beneath, *beneath, 0);

    engine::PropertySet own;
    // Drops a value only if the shader's default equals it and the covered copy has no entry for
    // it. With a default of 1, an unset property now holding 1 goes, while 0.5 stays.
    for (const auto& [id, value] : material->properties) {
        const auto* missing = beneath->shader ? beneath->shader->properties.Find(id) : nullptr;
        if (!missing || *missing != value || beneath->properties.Find(id)) own.Set(id, value);
    }
    material->properties = std::move(own);
}

void LibRender::Mat::DelToMaterial() {
    // The covered copy outlives its look for reuse, so without a running fade it may hold old
    // values that must not be written back.
    if (fadeMode != Fade::None && material && beneath) Uncover();
    DropTarget();
    lerpDuration = 0;
    keepTime = lerpStartTime = 0;
    fadeMode = Fade::None;
}

void LibRender::Mat::DelCopy() {
    if (instanceNew) DestroyNow(material.Get());
    material = nullptr;
    instanceNew = false;
}

void LibRender::Mat::Destroy() {
    DelToMaterial();
    DestroyNow(fromMaterial.Get());
    DestroyNow(beneath.Get());
    DelCopy();
}

// ---- Copies

void LibRender::Backup(Renderer* render) {
    m_renderer = render;
    m_bCaptured = false;
    for (Mat& entry : m_runtimes) entry.Destroy();
    m_runtimes.clear();
}

bool LibRender::IsReplaced() const { return m_renderer && m_applied != m_renderer->SharedMaterials(); }

bool LibRender::CheckRuntime() {
    if (!m_renderer || (m_bCaptured && !IsReplaced())) return false;
    Capture();
    return true;
}

// Other code may have replaced some of the materials since the last time. Copies that are still in use are kept.
void LibRender::Capture() {
    const std::vector<Mat> known = std::exchange(m_runtimes, {});
    const Renderer::Materials knownShares = std::exchange(m_shares, {});
    m_applied = m_renderer->SharedMaterials();
    m_bCaptured = true;

    std::vector<bool> isKept(known.size());
    for (const Ref<Material>& material : m_applied) {
        Mat& entry = m_runtimes.emplace_back();
        entry.material = material;
        m_shares.push_back(m_renderer->OriginalOf(material.Get()));

        // A copy from here, or one that other code has made of it, goes back to what this copy was made from.
        const auto copy = std::ranges::find_if(
            known, [&](const Mat& mat) { return mat.instanceNew && mat.material == m_shares.back(); });
        if (copy == known.end()) continue;

        const auto slot = static_cast<size_t>(copy - known.begin());
        // Goes back to the source of the copy, which may itself be destroyed below. If slot 0 held
        // copy C of A and the renderer now has B and C, slot 1 gets A as its original and takes
        // over the entry, with any running blend.
        m_shares.back() = knownShares[slot];
        // A copy that now appears in two slots is owned by the first alone, so it cannot be
        // destroyed twice. MakeCopies gives the other slot its own clone.
        if (copy->material == material && !isKept[slot]) {
            entry = *copy;
            isKept[slot] = true;
        }
    }
    for (size_t i = 0; i < known.size(); ++i)
        if (!isKept[i]) Mat(known[i]).Destroy();
}

void LibRender::Applay() {
    if (!m_renderer || m_runtimes.empty()) return;

    m_applied.clear();
    for (const Mat& entry : m_runtimes) m_applied.push_back(entry.material);
    m_renderer->SetSharedMaterials(m_applied);
}

void LibRender::MakeCopies() {
    if (!m_renderer) return;

    bool isChanged = false;
    const auto& materials = m_renderer->SharedMaterials();
    for (size_t i = 0; i < std::min(m_runtimes.size(), materials.size()); ++i) {
        Mat& entry = m_runtimes[i];
        if (entry.instanceNew || !materials[i]) continue;
        entry.material = &materials[i]->Clone();
        entry.instanceNew = isChanged = true;
    }
    if (isChanged) Applay();
}

Material* LibRender::GetRuntime(int index, bool bAutoInstance) {
    if (bAutoInstance) MakeCopies();
    return index >= 0 && index < GetCount() ? m_runtimes[static_cast<size_t>(index)].material.Get() : nullptr;
}

// ---- Looks

Material* LibRender::Beneath(int index) const {
    if (index < 0 || index >= GetCount() || IsReplaced()) return nullptr;
    const Mat& entry = m_runtimes[static_cast<size_t>(index)];
    return entry.fadeMode == Fade::None ? nullptr : entry.beneath.Get();
}

bool LibRender::Covers(int index, engine::ShaderId id) const {
    const Material* look = m_runtimes[static_cast<size_t>(index)].toMaterial.Get();
    return look && (look->properties.Find(id) || look->HasProperty(id));
}

void LibRender::LerpToMaterial(Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy) {
    if (!material || !m_renderer) return;

    CheckRuntime();
    EachRuntime(index, [&](Material& shown, int slot) {
        Mat& entry = m_runtimes[static_cast<size_t>(slot)];
        // Taken only while no look is on. A second look over a running one must still lead back to
        // the values under the first.
        if (entry.fadeMode == Fade::None) CopyInto(entry.beneath, shown);
        entry.SetTarget(material, bAutoDestroy);
        entry.lerpDuration = fTime;
        entry.keepTime = fKeepTime > 0 ? theClock.time + fKeepTime : 0;
        entry.Start(Fade::To);
    });
}

void LibRender::FadeoutLerp() {
    for (Mat& entry : m_runtimes)
        if (entry.fadeMode == Fade::To && entry.material) {
            // UpdateLerpMaterial waits for the keep time in both directions, so an old one would
            // delay the end of the way back.
            entry.keepTime = 0;
            entry.Start(Fade::Back);
        }
}

bool LibRender::UpdateLerpMaterial() {
    bool isBusy = false;
    for (Mat& entry : m_runtimes) {
        if (entry.fadeMode == Fade::None) continue;
        if (!m_renderer || !entry.material || !entry.fromMaterial || !entry.toMaterial || !entry.beneath) {
            entry.DelToMaterial();
            continue;
        }

        const double passed = theClock.time - entry.lerpStartTime;
        const float t = entry.lerpDuration > 0 ? Clamp01(static_cast<float>(passed / entry.lerpDuration)) : 1;
        const bool isBack = entry.fadeMode == Fade::Back;
        entry.material->Lerp(*entry.fromMaterial, isBack ? *entry.beneath : *entry.toMaterial, t);

        // Both conditions must hold. Started at 10 with a duration of 0.5 and kept for 2, the look
        // is full at 10.5 and turns back at 12. The start time is not reset, so t is still 1 in
        // the next update, which removes the look in one step. With a duration of 3 and kept for
        // 1, it turns only at 13.
        if (t >= 1 && theClock.time >= entry.keepTime) {
            if (isBack) entry.DelToMaterial();
            else if (entry.keepTime > 0) entry.fadeMode = Fade::Back; // the next update completes the way back
        }
        isBusy |= entry.fadeMode == Fade::Back || t < 1 || entry.keepTime > 0;
    }
    return isBusy;
}

// ---- Restoring

// Replaces copies that other code made through Renderer::OwnMaterials with their originals.
void LibRender::DropOwnMaterials() {
    if (!m_renderer) return;

    m_applied.clear();
    for (const Ref<Material>& material : m_renderer->SharedMaterials())
        m_applied.push_back(m_renderer->OriginalOf(material.Get()));
    if (m_applied != m_renderer->SharedMaterials()) m_renderer->SetSharedMaterials(m_applied);
}

void LibRender::Restore(bool bDestroy) {
    if (m_renderer && m_renderer->HasPropertyBlock()) {
        MaterailBlockUtil::ClearBlock(m_renderer.Get());
        m_renderer->SetPropertyBlock(MaterailBlockUtil::GetEmptyBlockProp());
    }
    if (!m_bCaptured) return DropOwnMaterials();
    CheckRuntime();

    for (size_t i = 0; i < m_runtimes.size(); ++i) {
        Mat& entry = m_runtimes[i];
        if (bDestroy) {
            entry.Destroy();
            entry.material = m_shares[i];
            continue;
        }

        entry.DelToMaterial();
        const Material* before = m_shares[i].Get();
        if (!before) continue;
        // A copy with the original's shader is refilled in place. If the shader was replaced, the
        // copy goes and the slot shows the original until MakeCopies clones it again.
        if (entry.instanceNew && entry.material && entry.material->shader == before->shader)
            entry.material->CopyPropertiesFrom(*before);
        else {
            entry.DelCopy();
            entry.material = m_shares[i];
        }
    }

    // Must run before the slots are cleared: without entries it returns early, and the renderer
    // would keep the destroyed copies.
    Applay();
    if (!bDestroy) return;
    m_runtimes.clear();
    m_bCaptured = false;
}

}
