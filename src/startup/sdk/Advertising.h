#pragma once

#include "startup/sdk/ISDKAgent.h"

namespace morvane {

class IPlatformAdSDK;

struct FacebookAdCfg : ISDKConfig {
    std::string andoridID, iosID;
    const std::string& getID() const { return andoridID; }
    FIELDS(Named("androidID", andoridID), iosID)
};

struct VelmoAdCfg : ISDKConfig {
    std::string andoridID, iosID, videoPlacement;
    bool testMode = false;
    const std::string& getID() const { return andoridID; }
    FIELDS(Named("androidID", andoridID), iosID, videoPlacement, testMode)
};

struct GoogleAdCfg : ISDKConfig {
    std::string andoridID, iosID, rewardedAndroidID, rewardedIosID;
    const std::string& getAppID() const { return andoridID; }
    std::string getRewardedID() const; // the network's public sample id if none is set
    FIELDS(Named("androidID", andoridID), iosID, rewardedAndroidID, rewardedIosID)
};

struct AdvConfig : ISDKConfig {
    GoogleAdCfg googleAd;
    VelmoAdCfg velmoAd;
    FacebookAdCfg facebookAd;
};

// The advertising agent. Hands requests for a video to the plug-ins that the scripts have added.
class Advertising : public ISDKAgent {
public:
    enum class EAction : int { None, Loading, Failed, BeginVideo, EndVideo };
    enum class EAdType : int { None, Interstitial, Rewarded, Banner };

    struct AdParam : ISDKParam {
        EAction action = EAction::None;
        std::string pubID;
        int advID = 0, funcType = 0, externID = 0, subID = 0;

        void Clear();
        bool IsValid() const { return advID >= 0 && funcType >= 0; }
    };

    std::vector<Ref<IPlatformAdSDK>> m_vAdSdks; // owned by the scripts

    static std::unique_ptr<Advertising> StartUp(const AdvConfig& config, ISDKCallback* callback);
    bool Init(const ISDKConfig& config) override;
    void Update(float fTime) override;

    // Null once another agent, such as the channel's, has been constructed after it.
    static Advertising* This() { return dynamic_cast<Advertising*>(ms_Agent); }
    static bool IsCheckingAds();
    // Returns true if a plug-in takes the request over. Otherwise the video is reported as ended at once.
    static bool CheckVideo(AdParam param);
};

// The plug-in of an advertising network. An implementer is an Object, or else Tracked.
class IPlatformAdSDK {
public:
    virtual void Init(Advertising* agent, const AdvConfig& config) = 0;
    virtual void Update(float fTime) = 0;
    virtual bool AdCheck(Advertising::AdParam param) = 0; // true takes the request over
    virtual bool IsChecking() = 0;

protected:
    ~IPlatformAdSDK() = default;
};

}
