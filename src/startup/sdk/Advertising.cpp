/*
 * Passes start-up's advertising work on to a list of plug-ins: Update ticks them, IsCheckingAds
 * asks whether one is busy, and CheckVideo offers them a request in list order. The static
 * functions look the agent up through This and answer false without one.
 */
#include "startup/sdk/Advertising.h"

namespace morvane {

std::string GoogleAdCfg::getRewardedID() const {
    return rewardedAndroidID.empty() ? "ca-app-pub-3940256099942544/5224354917" : rewardedAndroidID;
}

void Advertising::AdParam::Clear() {
    pubID.clear();
    // The -1 values make IsValid fail, unlike the defaults of 0.
    advID = funcType = -1;
    externID = subID = 0;
}

std::unique_ptr<Advertising> Advertising::StartUp(const AdvConfig& config, ISDKCallback* callback) {
    return Start<Advertising>(config, callback);
}

bool Advertising::Init(const ISDKConfig&) {
    OnStartUp();
    return true;
}

// The plug-ins are walked by index here and below: one may add another.
void Advertising::Update(float fTime) {
    for (size_t i = 0; i < m_vAdSdks.size(); ++i)
        if (m_vAdSdks[i]) m_vAdSdks[i]->Update(fTime);
}

bool Advertising::IsCheckingAds() {
    Advertising* agent = This();
    for (size_t i = 0; agent && i < agent->m_vAdSdks.size(); ++i)
        if (agent->m_vAdSdks[i] && agent->m_vAdSdks[i]->IsChecking()) return true;
    return false;
}

bool Advertising::CheckVideo(AdParam param) {
    Advertising* agent = This();
    if (!agent) return false;

    // `param` is a copy, so the caller's action stays as it was.
    param.action = EAction::BeginVideo;
    for (size_t i = 0; i < agent->m_vAdSdks.size(); ++i)
        if (agent->m_vAdSdks[i] && agent->m_vAdSdks[i]->AdCheck(param)) return true;

    // No plug-in took the request. The end is reported so that a caller waiting for the video can
    // go on.
    param.action = EAction::EndVideo;
    if (ISDKCallback* callback = agent->GetCallback()) callback->OnSDKAction(agent, param);
    return false;
}

}
