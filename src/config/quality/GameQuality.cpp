/*
 * Keeps the current quality tier and passes it on to the engine. Init reads the saved tier, and
 * SetQuality saves the new one, restarts the frame-rate check and applies the tier's config.
 * Update steps down through the same SetQuality, so a demotion is saved as well. Resolutions start
 * from the screen size taken in OnEnable, which must run before a tier changes the screen; this
 * way repeated changes do not add up.
 */
#include "config/quality/GameQuality.h"

#include "config/util/GlobalUtil.h"
#include "core/Logger.h"
#include "engine/assets/Settings.h"
#include "engine/base/FindAt.h"
#include "engine/device/Device.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/Volume.h"
#include "engine/render/Screen.h"
#include "engine/scene/Clock.h"
#include "startup/host/FpsStat.h"
#include "startup/native/JniPlugin.h"

namespace morvane {

REGISTER(GameQuality)

static constexpr float SecondsBetweenFpsChecks = 2;
static constexpr int LowChecksToDemote = 6, LeastFpsThreshold = 20;
static constexpr float ShortestCountedFrame = 0.001f;
static constexpr float ShadowDistanceWithoutTier = 18;

void GameQuality::OnEnable() {
    CurrentAsset::OnEnable();
    m_Resolution = {theScreen.width, theScreen.height};
    m_bPortrait = theScreen.IsPortrait();
}

void GameQuality::OnDestroy() {
    // If another asset is current by now, the screen belongs to that one and is left alone.
    if (Instance() != this) return;
    const Vector2Int size = DefaultResolution();
    theScreen.width = size.x;
    theScreen.height = size.y;
}

QualityConfig* GameQuality::CurrentConfig() {
    GameQuality* asset = Instance();
    if (!asset) return nullptr;

    return FindAt(asset->Configs, static_cast<int>(asset->gameQulity));
}

const QualityConfig& GameQuality::ConfigOrDefault() {
    const QualityConfig* config = CurrentConfig();
    return config ? *config : QualityConfig::DEFAULT;
}

// ---- Tiers

void GameQuality::Init() {
    if (!Instance()) return Logger::Error("游戏品质参数数据未加载...");
    Logger::Info("可用内存:" + GlobalUtil::FormBytes(JniPlugin::GetRemainMemory()));

    EGameQulity firstTier = theDevice.graphics == GraphicsInterface::OpenGLES2 ? EGameQulity::Low : EGameQulity::High;
    int level = theSettings.GetInt(QUALITY_KEY, static_cast<int>(firstTier));
    // Passing false applies the saved tier even if it equals the asset's own value, since the
    // engine has not received it yet.
    Instance()->SetQuality(static_cast<EGameQulity>(level), false);
}

void GameQuality::SetQuality(EGameQulity level) {
    if (Instance()) Instance()->SetQuality(level, true);
}

void GameQuality::SetQuality(EGameQulity level, bool isCheckEqual) {
    if (isCheckEqual && level == gameQulity) return;

    const int index = static_cast<int>(level);
    theSettings.Set(QUALITY_KEY, index);
    gameQulity = level;
    // Low checks counted under the old tier must not demote the new one.
    m_nStatFps = 0;
    m_fLowerFpsCheck = SecondsBetweenFpsChecks;

    // A level without a config is still saved and made current, but the engine keeps its earlier
    // settings.
    if (index >= 0 && index < std::ssize(Configs)) Configs[index].Used(level, DefaultResolution());
}

void GameQuality::DemotionQuality() {
    if (Qulity() > EGameQulity::Low) SetQuality(static_cast<EGameQulity>(static_cast<int>(Qulity()) - 1));
}

void GameQuality::Update(float fFrame, float lowerFps) {
    GameQuality* asset = Instance();
    if (!asset || fFrame <= ShortestCountedFrame || asset->gameQulity <= EGameQulity::Low) return;

    // With a fixed step of 0.02 s, a check comes about every 100 calls, and a demotion takes about
    // 600.
    asset->m_fLowerFpsCheck -= theClock.fixedDeltaTime;
    if (asset->m_fLowerFpsCheck > 0) return;
    asset->m_fLowerFpsCheck = SecondsBetweenFpsChecks;

    float threshold = lowerFps > 0 ? lowerFps : LowerFpsThreshold();
    // With a threshold of 20, a rate of 19.4 rounds up to 20 and is low, while 20.1 becomes 21 and
    // is not.
    bool isLow = threshold >= std::ceil(FpsStat::getInstance().fFps);
    asset->m_nStatFps = isLow ? asset->m_nStatFps + 1 : 0;
    if (asset->m_nStatFps >= LowChecksToDemote) DemotionQuality();
}

float GameQuality::LowerFpsThreshold() {
    // A tier can raise the threshold above 20 but not lower it: 15 in the config still gives 20.
    return static_cast<float>(std::max(LeastFpsThreshold, ConfigOrDefault().LowerFpsThreshold));
}

// ---- Resolution

Vector2Int GameQuality::DefaultResolution() {
    const GameQuality* asset = Instance();
    if (!asset) return ResolutionWithoutAsset;

    const Vector2Int size = asset->m_Resolution;
    // A size taken as 1920x1080 in landscape is returned as 1080x1920 while the screen is in
    // portrait.
    return theScreen.IsPortrait() == asset->m_bPortrait ? size : Vector2Int{size.y, size.x};
}

void GameQuality::DemotionResolution(float fFactor) {
    if (Instance()) SetLimitedResolution(Qulity(), DefaultResolution(), {fFactor, fFactor});
}

void GameQuality::RestoreQualityResolution() {
    // The factor -1 selects the tier's own scale.
    if (const QualityConfig* config = CurrentConfig()) config->OnResetResolution(Qulity(), DefaultResolution(), -1);
}

// ---- Single engine settings

PipelineAsset* GameQuality::GetCurrentURPAsset() { return PipelineAsset::overrideAsset.Get(); }

void GameQuality::SetTierTo(int tier) { theDevice.quality.graphicsTier = tier; }

void GameQuality::SetDefaultTier() {
    if (const QualityConfig* config = CurrentConfig()) SetTierTo(config->Tier);
}

void GameQuality::TextureQulity(ETextureQuality value) { theDevice.quality.textureLimit = static_cast<int>(value); }

float GameQuality::ShadowDistance() {
    const QualityConfig* config = CurrentConfig();
    if (!config) return ShadowDistanceWithoutTier;
    return config->urpAsset ? config->urpAsset->shadowDistance : static_cast<float>(config->ShadowDistance);
}

void GameQuality::ShadowDistance(float distance) {
    const QualityConfig* config = CurrentConfig();
    if (!config) return;

    // The getter prefers the asset's value, so without this write it would go on returning the old
    // distance.
    if (config->urpAsset) config->urpAsset->shadowDistance = distance;
    theDevice.quality.shadowDistance = distance;
}

}
