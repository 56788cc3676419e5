#include "framework/instance/LibRender.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "framework/instance/MaterailBlockUtil.h"

#include <algorithm>

namespace morvane {

// ---- A slot

// Numbers and colours are those of before again.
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
    isNoted = false;
    for (Mat& entry : m_runtimes) entry.Destroy();
    m_runtimes.clear();
}

bool LibRender::CheckRuntime() {
    if (!m_renderer || isNoted) return false;
    isNoted = true;
    m_shares.clear(), m_runtimes.clear();
    for (const Ref<Material>& material : m_renderer->SharedMaterials()) {
        m_shares.push_back(m_renderer->OriginalOf(material.Get()));
        m_runtimes.emplace_back().material = material;
    }
    return true;
}

void LibRender::Applay() {
    if (!m_renderer || m_runtimes.empty()) return;
    shown.clear();
    for (const Mat& entry : m_runtimes) shown.push_back(entry.material);
    m_renderer->SetSharedMaterials(shown);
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

// ---- On the way to another material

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
            else if (entry.keepTime > 0) entry.fadeMode = Fade::Back; // at once, in the next frame
        }
        isBusy |= entry.fadeMode == Fade::Back || t < 1 || entry.keepTime > 0;
    }
    return isBusy;
}

// ---- As before

void LibRender::Restore(bool bDestroy) {
    if (m_renderer && m_renderer->HasPropertyBlock()) {
        MaterailBlockUtil::ClearBlock(m_renderer.Get());
        m_renderer->SetPropertyBlock(MaterailBlockUtil::GetEmptyBlockProp());
    }
    CheckRuntime(); // others may have changed its materials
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
    isNoted = false;
}

}
