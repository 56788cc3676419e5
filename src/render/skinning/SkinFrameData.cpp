/*
 * Holds the mesh, material and bone texture of a baked asset, which are made at the first request
 * and kept until clear. Users count themselves with grab and release, and the release that brings
 * the count to zero runs the virtual clear. The derived clears drop what is theirs and then call
 * the base, which gives back the shared material, destroys the rest, leaves the cache and releases
 * the file.
 */
#include "render/skinning/SkinFrameData.h"

#include "engine/assets/Resources.h"
#include "engine/render/HalfTexture.h"
#include "engine/scene/Destroy.h"
#include "framework/filesystem/Asset.h"
#include "render/skinning/CGpuSkinAgent.h"

#include <utility>

namespace morvane {

void SkinFrameData::release() {
    if (--m_refIndex <= 0) clear();
}

void SkinFrameData::HoldAsset(Asset& asset) {
    asset.Grab();
    m_pAsset = &asset;
}

Material* SkinFrameData::getShareMat(Texture* texture) {
    if (m_shareMat) return m_shareMat.Get();

    // The entry is fetched and counted once for this data, however often the material is
    // requested; clear gives it back.
    if (!m_MatRef) {
        m_MatRef = CGpuSkinAgent::Instance().CreateMateral(texture);
        ++m_MatRef->refIndex;
    }
    // The first data to need the entry supplies its own material, which then sits both here and in
    // its m_shareMat.
    if (!m_MatRef->material) m_MatRef->material = getShareMat();
    return m_MatRef->material.Get();
}

void SkinFrameData::clear() {
    CGpuSkinAgent& agent = CGpuSkinAgent::Instance();

    // A material that was given to the factory is destroyed with the last data that uses it.
    if (const auto shared = std::exchange(m_MatRef, nullptr)) {
        // Forgotten here, or the DestroyNow below would destroy a material that other data may
        // still use.
        if (shared->material == m_shareMat) m_shareMat = nullptr;
        agent.ReleaseMaterial(*shared);
        if (shared->refIndex <= 0) DestroyNow(shared->material.Get());
    }
    DestroyNow(m_shareMat.Get());
    DestroyNow(m_shareMesh.Get());

    m_refIndex = 0;
    agent.RemoveSkinData(std::exchange(assetFile, {}));
    // Taken out before the release, so that a second clear cannot release the file twice.
    if (Asset* asset = std::exchange(m_pAsset, nullptr).Get()) asset->Release(0);
}

// ---- The GPU form

Texture* SkinFrameBoneData::getAniTex() {
    if (const ASkeletonGpuData* data = boneAnimations.Get(); data && !m_pTex)
        m_pTex =
            HalfTexture::Make("GPUSkinningTextureMatrix", data->_textureWidth, data->_textureHeight, data->_texDatas);
    return m_pTex.Get();
}

std::span<const SkeletonSlot> SkinFrameBoneData::getSlots() const {
    if (!boneAnimations) return {};
    return boneAnimations->_slots;
}

Mesh* SkinFrameBoneData::getShareMesh() {
    // The new mesh belongs to the caller, so it is stored where the base clear destroys it.
    if (!m_shareMesh && boneAnimations) m_shareMesh = &boneAnimations->_shareMeshData.getShareMesh();
    return m_shareMesh.Get();
}

Material* SkinFrameBoneData::getShareMat() {
    if (m_shareMat) return m_shareMat.Get();

    const auto& objects = theResources.Objects("gpu");
    const Material* original = objects.empty() ? nullptr : As<Material>(objects[0]);
    if (!original) return nullptr;

    // Instancing is switched on in a clone, which leaves the loaded resource as it was.
    m_shareMat = &original->Clone();
    m_shareMat->enableInstancing = true;
    m_shareMat->keywords.Enable("INSTANCING_ON");
    return m_shareMat.Get();
}

int SkinFrameBoneData::getAnimCnt() const {
    return boneAnimations ? static_cast<int>(boneAnimations->_animations.size()) : 0;
}

std::span<const Vector2> SkinFrameBoneData::getSkins() const {
    if (!boneAnimations) return {};
    return boneAnimations->_offsets;
}

void SkinFrameBoneData::clear() {
    DestroyNow(m_pTex.Get());
    boneAnimations = nullptr;
    SkinFrameData::clear();
}

// ---- The CPU form

std::span<const SkeletonSlot> SkinFrameMeshData::getSlots() const {
    if (!animations) return {};
    return animations->_slots;
}

Material* SkinFrameMeshData::getShareMat() {
    if (!m_shareMat) m_shareMat = &Material::Make("cpu", *Shader::Find("Hidden/Ravel/Role/CPUSkinning"));
    return m_shareMat.Get();
}

int SkinFrameMeshData::getAnimCnt() const { return animations ? static_cast<int>(animations->_animMeshs.size()) : 0; }

void SkinFrameMeshData::clear() {
    // Has to come before the reset of `animations`, through which the meshes are reached.
    clearMesh();
    animations = nullptr;
    SkinFrameData::clear();
}

void SkinFrameMeshData::clearMesh() {
    if (animations) animations->clearMesh();
}

}
