#pragma once

#include "render/skinning/CGpuSkinMeshAgent.h"

namespace morvane {

class AssetOperiaon;

// A figure of a crowd, animated from baked data. It requests its data when it wakes, and plays the first animation once
// that has arrived; until then, Play and SetSkin do nothing. Most calls go to its CGpuSkinMeshAgent, which exists only
// if pMeshRender and pMeshFilter are set.
//
//     if (villager.Play("Wave")) villager.SetPlayNormalTime(0.5f);
class ASkinner : public Component {
    TYPE(ASkinner, Component)
public:
    std::string gpuAssetPath, cpuAssetPath;
    Ref<Texture> gpuTexture, cpuTexture; // the main texture of each form
    Ref<MeshRenderer> pMeshRender;
    Ref<MeshFilter> pMeshFilter;

    void Init(ESkinType type, bool bForce); // `bForce` replaces an agent that exists
    void SetFrameBones(std::shared_ptr<SkinFrameData> frames, ESkinType type);
    void Destroy() override; // releases the data, and gives up a load in progress

    bool Play(std::string_view name) { return m_pAgent && m_pAgent->Play(name); }
    bool PlayByIndex(int index) { return m_pAgent && m_pAgent->PlayByIndex(index); }
    void SetSpeed(float speed);
    void SetPlayNormalTime(float time);
    void SetFixedTime(float time);
    float GetNormalizeTime() const { return m_pAgent ? m_pAgent->GetNormalizeTime() : 0; }
    bool bEndAction() const { return m_pAgent && m_pAgent->bEndAction(); }
    void ForceUpdate(float fFrameTime);

    int GetSkin() const { return m_pAgent ? m_pAgent->GetSkin() : -1; }
    void SetSkin(uint8_t skinIndex);
    Vector3 GetSlot(std::string_view name) const; // in the world, but neither turned nor scaled with the figure

    int GetAnimsCnt() const { return m_pAgent ? m_pAgent->GetAnimsCnt() : 0; }
    const ISkinAnimData* GetAnimData(int index) const { return m_pAgent ? m_pAgent->GetAnimData(index) : nullptr; }
    int NameToIndex(std::string_view name) const { return m_pAgent ? m_pAgent->NameToIndex(name) : -1; }
    bool HasActionAnim(std::string_view name) const { return NameToIndex(name) > 0; }

    void Awake() override { Init(ESkinType::None, false); }
    void OnPooled() override;
    void Update() override;
    void OnDestroy() override { Destroy(); }

private:
    friend class CGpuSkinAgent;

    [[nodiscard]] bool Load(const std::string& path, std::function<void(bool)> onResult);
    void OnLoaded(AssetOperiaon& request);
    [[nodiscard]] bool Take(const std::shared_ptr<SkinFrameData>& data);

    std::unique_ptr<CGpuSkinMeshAgent> m_pAgent;
    Ref<AssetOperiaon> m_pRequest; // the latest load; the results of earlier ones are ignored
    std::function<void(bool)> m_OnResult;

    FIELDS(gpuAssetPath, cpuAssetPath, gpuTexture, cpuTexture, pMeshRender, pMeshFilter)
};

class CGpuSkiner : public ASkinner {
    TYPE(CGpuSkiner, ASkinner)
};

}
