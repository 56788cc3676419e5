/*
 * Binds a figure to the agent that plays its baked animations, and fetches the data which that
 * agent needs. Init makes the agent and asks CGpuSkinAgent for data, which picks a path and comes
 * back to Load. Load takes cached data at once or waits for OnLoaded, and both hand it to the
 * agent through Take. One request and one callback are held at a time, so a new load displaces the
 * earlier one.
 */
#include "render/skinning/ASkinner.h"

#include "engine/scene/Clock.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "render/skinning/CGpuSkinAgent.h"

#include <utility>

namespace morvane {

REGISTER(ASkinner)
REGISTER(CGpuSkiner)

// ---- Data

void ASkinner::Init(ESkinType type, bool bForce) {
    if (m_pAgent && !bForce) return;

    // The earlier agent is destroyed last, so that data which both use stays in the cache.
    std::unique_ptr<CGpuSkinMeshAgent> earlier;
    if (pMeshRender && pMeshFilter) {
        earlier = std::exchange(m_pAgent, std::make_unique<CGpuSkinMeshAgent>(pMeshRender.Get(), pMeshFilter.Get()));
        // The textures must be in place before the load, since cached data is applied within that
        // call.
        m_pAgent->gpuTexture = gpuTexture;
        m_pAgent->cpuTexture = cpuTexture;
    }
    if (m_pAgent) CGpuSkinAgent::Instance().LoadSkinFrameData(*this, type);
}

// The callbacks run last, as they may load again or destroy the figure.
bool ASkinner::Load(const std::string& path, std::function<void(bool)> onResult) {
    const auto replaced = std::exchange(m_OnResult, nullptr);
    const auto cached = CGpuSkinAgent::Instance().FindSkinData(path);
    m_pRequest = cached || path.empty() ? nullptr : FileSystemUtil::AsyncReadFile(path, {this, &ASkinner::OnLoaded});

    // Locals keep the outcome, as the members may be gone after a callback. While a read is
    // pending, the swap empties onResult, so it is not called here.
    const bool isWaiting = static_cast<bool>(m_pRequest), isTaken = Take(cached);
    if (isWaiting) m_OnResult.swap(onResult);

    if (onResult) onResult(isTaken);
    if (replaced) replaced(false);
    return isWaiting || isTaken;
}

void ASkinner::OnLoaded(AssetOperiaon& request) {
    if (m_pRequest.Get() != &request) return;
    m_pRequest = nullptr;

    // The load of another figure with the same data may have finished first.
    CGpuSkinAgent& cache = CGpuSkinAgent::Instance();
    auto data = cache.FindSkinData(request.strFile);
    if (!data) {
        data = cache.AddSkinData(request.strFile, request.GetOrigin());
        if (data) data->HoldAsset(*request.pAsset);
    }

    const bool isTaken = Take(data);
    // The callback is cleared before it runs, because it may start a load that stores a new one.
    if (const auto onResult = std::exchange(m_OnResult, nullptr)) onResult(isTaken);
}

bool ASkinner::Take(const std::shared_ptr<SkinFrameData>& data) {
    if (!data) return false;

    // The agent takes over one reference, so it is counted here unless the agent holds this data
    // already. Without an agent, SetFrameBones gives it back.
    if (!m_pAgent || m_pAgent->GetFrameData() != data.get()) data->grab();
    SetFrameBones(data, data->GetSkinType());
    return m_pAgent != nullptr;
}

void ASkinner::SetFrameBones(std::shared_ptr<SkinFrameData> frames, ESkinType type) {
    if (m_pAgent) m_pAgent->SetFrameBones(std::move(frames), type);
    else if (frames) frames->release();
}

void ASkinner::Destroy() {
    m_pRequest = nullptr;
    m_OnResult = nullptr;
    if (m_pAgent) m_pAgent->Destroy();
}

// ---- Playback

void ASkinner::OnPooled() {
    if (m_pAgent) m_pAgent->Restart();
}

void ASkinner::Update() { ForceUpdate(theClock.deltaTime); }

void ASkinner::ForceUpdate(float fFrameTime) {
    if (m_pAgent) m_pAgent->ForceUpdate(fFrameTime);
}

void ASkinner::SetSpeed(float speed) {
    if (m_pAgent) m_pAgent->SetSpeed(speed);
}

void ASkinner::SetPlayNormalTime(float time) {
    if (m_pAgent) m_pAgent->SetPlayNormalTime(time);
}

void ASkinner::SetFixedTime(float time) {
    if (m_pAgent) m_pAgent->SetFixedTime(time);
}

void ASkinner::SetSkin(uint8_t skinIndex) {
    if (m_pAgent) m_pAgent->SetSkin(skinIndex);
}

Vector3 ASkinner::GetSlot(std::string_view name) const {
    // An empty or unknown name gives the figure's own position.
    return GetTransform().Position() + (m_pAgent && !name.empty() ? m_pAgent->GetSlot(name) : Vector3());
}

}
