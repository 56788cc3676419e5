#pragma once

#include "engine/render/Material.h"
#include "render/skinning/SkeletonData.h"

namespace morvane {

class Asset;

// The material that all CPU-skinned figures with one main texture share.
struct MaterialRef {
    Ref<Material> material;
    Ref<Texture> texture;
    int refIndex = 0;
};

// A baked asset in use, with the mesh, material and texture that are made from it on demand. All figures of a kind
// share one, through the cache of CGpuSkinAgent. The last release destroys what it has made.
class SkinFrameData {
public:
    SkinFrameData() = default;
    SkinFrameData(const SkinFrameData&) = delete;
    virtual ~SkinFrameData() = default;

    std::string assetFile; // its key in the cache

    int refIndex() const { return m_refIndex; }
    void grab() { ++m_refIndex; }
    void release();               // the caller must hold its shared_ptr across the call
    void HoldAsset(Asset& asset); // keeps the file loaded until clear

    virtual ESkinType GetSkinType() const { return ESkinType::None; } // None once its asset is gone
    virtual std::span<const SkeletonSlot> getSlots() const { return {}; }
    virtual Mesh* getShareMesh() { return m_shareMesh.Get(); }
    virtual Material* getShareMat() { return m_shareMat.Get(); }
    virtual int getAnimCnt() const { return 0; }
    virtual std::span<const Vector2> getSkins() const { return {}; }
    // Its own material if it has one, else the one that is shared for this texture.
    virtual Material* getShareMat(Texture* texture);
    virtual void clear();
    virtual void clearMesh() {}
    virtual void update() {}

protected:
    Ref<Mesh> m_shareMesh;
    Ref<Material> m_shareMat;

private:
    std::shared_ptr<MaterialRef> m_MatRef;
    Ref<Asset> m_pAsset;
    int m_refIndex = 0;
};

class SkinFrameBoneData : public SkinFrameData {
public:
    Ref<ASkeletonGpuData> boneAnimations;

    Texture* getAniTex(); // the bone matrices

    using SkinFrameData::getShareMat;
    ESkinType GetSkinType() const override { return boneAnimations ? ESkinType::GpuArray : ESkinType::None; }
    std::span<const SkeletonSlot> getSlots() const override;
    Mesh* getShareMesh() override;
    Material* getShareMat() override; // a copy of the built-in resource "gpu"; null without that
    int getAnimCnt() const override;
    std::span<const Vector2> getSkins() const override;
    void clear() override;

private:
    Ref<Texture> m_pTex;
};

class SkinFrameMeshData : public SkinFrameData {
public:
    Ref<ASkeletonCpuData> animations;

    using SkinFrameData::getShareMat;
    ESkinType GetSkinType() const override { return animations ? ESkinType::CpuData : ESkinType::None; }
    std::span<const SkeletonSlot> getSlots() const override;
    Material* getShareMat() override;
    int getAnimCnt() const override;
    void clear() override;
    void clearMesh() override;
};

}
