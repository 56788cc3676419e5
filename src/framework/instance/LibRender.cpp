#include "framework/instance/LibRender.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "framework/instance/MaterailBlockUtil.h"

#include <algorithm>

namespace morvane {

// ---- Material slots

// Also restores the numbers and colours from before the blend.
void LibRender::Mat::DelToMaterial() {
    if (fadeMode != Fade::None && material && fromMaterial) material->Lerp(*fromMaterial, *fromMaterial, 0);
    if (autoDestroyToMaterial) DestroyLater(toMaterial.Get());

    toMaterial = nullptr;
    autoDestroyToMaterial = false;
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
    DelCopy();
}

// ---- Copies

void LibRender::Backup(Renderer* render) {
    m_renderer = render;
    m_bCaptured = false;
    for (Mat& entry : m_runtimes) entry.Destroy();
    m_runtimes.clear();
}

bool LibRender::CheckRuntime() {
    if (!m_renderer || m_bCaptured) return false;

    m_bCaptured = true;
    m_shares.clear();
    m_runtimes.clear();
    for (const Ref<Material>& material : m_renderer->SharedMaterials()) {
        m_shares.push_back(m_renderer->OriginalOf(material.Get()));
        m_runtimes.emplace_back().material = material;
    }
    return true;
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

// ---- Blending

void LibRender::LerpToMaterial(Material* material, float fTime, int index, float fKeepTime, bool bAutoDestroy) {
    if (!material || !m_renderer) return;

    CheckRuntime();
    EachRuntime(index, [&](Material& shown, int slot) {
        Mat& entry = m_runtimes[static_cast<size_t>(slot)];
        if (entry.toMaterial != material) entry.DelToMaterial();
        if (entry.fromMaterial) entry.fromMaterial->CopyPropertiesFrom(shown);
        else entry.fromMaterial = &shown.Clone();

        entry.toMaterial = material;
        entry.autoDestroyToMaterial = bAutoDestroy;
        entry.lerpDuration = fTime;
        entry.keepTime = fKeepTime > 0 ? theClock.time + fKeepTime : 0;
        entry.lerpStartTime = theClock.time;
        entry.fadeMode = Fade::To;
    });
}

void LibRender::FadeoutLerp() {
    for (Mat& entry : m_runtimes) {
        if (entry.fadeMode != Fade::To) continue;
        entry.lerpStartTime = theClock.time;
        entry.fadeMode = Fade::Back;
    }
}

bool LibRender::UpdateLerpMaterial() {
    bool isBusy = false;
    for (Mat& entry : m_runtimes) {
        if (entry.fadeMode == Fade::None) continue;
        if (!m_renderer || !entry.material || !entry.fromMaterial || !entry.toMaterial) {
            entry.DelToMaterial();
            continue;
        }

        const double passed = theClock.time - entry.lerpStartTime;
        const float t = entry.lerpDuration > 0 ? Clamp01(static_cast<float>(passed / entry.lerpDuration)) : 1;
        Material *from = entry.fromMaterial.Get(), *to = entry.toMaterial.Get();
        const bool isBack = entry.fadeMode == Fade::Back;
        if (isBack) std::swap(from, to);
        entry.material->Lerp(*from, *to, t);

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
        if (entry.instanceNew && entry.material && entry.material->shader == before->shader)
            entry.material->CopyPropertiesFrom(*before);
        else {
            entry.DelCopy();
            entry.material = m_shares[i];
        }
    }

    Applay();
    if (!bDestroy) return;
    m_runtimes.clear();
    m_bCaptured = false;
}

}
