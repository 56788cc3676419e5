#pragma once

#include "engine/render/Renderer.h"
#include "render/skinning/SkinFrameData.h"

namespace morvane {

// Plays baked animations on one renderer, without blending. Animation indices begin at 1; 0 means none. Without data,
// everything does nothing or returns a neutral value.
class CGpuSkinMeshAgent {
public:
    CGpuSkinMeshAgent(MeshRenderer* renderer, MeshFilter* filter) : m_pMeshRender(renderer), m_pMeshFilter(filter) {}
    CGpuSkinMeshAgent(const CGpuSkinMeshAgent&) = delete;
    ~CGpuSkinMeshAgent() { Destroy(); }

    std::string gpuAssetPath, cpuAssetPath; // stored but not used
    Ref<Texture> gpuTexture, cpuTexture;    // the main texture of each form; set it before the data

    // Takes over one reference (see grab) to `frames`, unless it holds that data already.
    void SetFrameBones(std::shared_ptr<SkinFrameData> frames, ESkinType type);
    SkinFrameData* GetFrameData() const { return m_FrameData.get(); }
    void Destroy(); // releases the data

    bool Play(std::string_view name); // plays from the start, unless it is the current animation
    bool PlayByIndex(int index);      // keeps the play position
    void SetSpeed(float speed) { m_fSpeed = speed; }
    void SetPlayNormalTime(float time);
    void SetFixedTime(float time); // in seconds for the GPU form, in key frames for the CPU form
    float GetNormalizeTime() const;
    bool bEndAction() const;
    void ForceUpdate(float fFrameTime); // shows the current frame, then advances
    void Restart();                     // the first animation from its start, in the first skin and at normal speed

    int GetSkin() const { return m_nSkinIndex; }
    void SetSkin(uint8_t skinIndex);
    Vector3 GetSlot(std::string_view name) const; // relative to the model

    int GetAnimsCnt() const { return m_FrameData ? m_FrameData->getAnimCnt() : 0; }
    const ISkinAnimData* GetAnimData(int index) const;
    int NameToIndex(std::string_view name) const; // -1 without data
    bool HasActionAnim(std::string_view name) const { return NameToIndex(name) > 0; }

private:
    // These take a position in the list, and return null unless the data has that form.
    SkeletonBoneAnimation* GpuAnimation(int position) const;
    AnimFrameData* CpuAnimation(int position) const;
    bool IsNamed(int position, std::string_view name) const;
    std::optional<float> CurrentLength() const; // in the unit of the play position

    void SetUpGpuForm(SkinFrameBoneData& bones);
    void DropTexture();
    void ApplyTexture();
    void StepCpuForm(AnimFrameData& animation, float fFrameTime);
    void StepGpuForm(const SkeletonBoneAnimation& animation, float fFrameTime);

    Ref<MeshRenderer> m_pMeshRender;
    Ref<MeshFilter> m_pMeshFilter;
    std::shared_ptr<SkinFrameData> m_FrameData;
    Ref<ASkeletonGpuData> m_pGpuAsset; // at most one of the two is set
    Ref<ASkeletonCpuData> m_pCpuAsset;

    uint8_t m_nSkinIndex = 0;
    int m_nCurIndex = 0; // from 0
    float m_fPlayTime = 0, m_fSpeed = 1;
};

}
