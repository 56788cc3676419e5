#pragma once

#include "config/quality/QualityConfig.h"
#include "framework/data/CurrentAsset.h"

namespace morvane {

// The game's quality tiers, as a data asset. Applies the chosen tier, remembers the choice across starts, and lowers
// the tier when the frame rate stays low. The scripts call Init once the framework is awake, and Update every frame.
// Without a loaded asset, operations do nothing and getters return defaults.
class GameQuality : public CurrentAsset<GameQuality> {
    TYPE(GameQuality, DataAsset)
public:
    static constexpr const char* QUALITY_KEY = "LUMO_QUALITY";

    EGameQulity gameQulity = EGameQulity::None;
    std::vector<QualityConfig> Configs; // indexed by tier

    void OnEnable() override;  // takes the screen's size as the source of all resolutions
    void OnDestroy() override; // gives the screen that size back, for the next game in the process

    // ---- Tiers

    static void Init(); // applies the saved tier; on the first start High, or Low on OpenGL ES 2
    static void SetQuality(EGameQulity level);
    void SetQuality(EGameQulity level, bool isCheckEqual);
    static EGameQulity Qulity() { return Read(&GameQuality::gameQulity, EGameQulity::Middle); }
    static void Qulity(EGameQulity level) { SetQuality(level); }
    static void DemotionQuality();
    // Each call counts as one fixed step. Checks the frame rate every two seconds of those, and lowers the tier after
    // six low checks in a row. A lowerFps of 0 or less stands for the tier's threshold.
    static void Update(float fFrame, float lowerFps = 0);

    // ---- Resolution

    static Vector2Int DefaultResolution(); // the screen's first size, turned as the screen is now
    static void DemotionResolution(float fFactor);
    static void RestoreQualityResolution();
    static void OnAppResume() { RestoreQualityResolution(); }

    // ---- Single engine settings. The setters leave the tier's own values as they are.

    static PipelineAsset* GetCurrentURPAsset();
    static void SetTierTo(int tier); // the engine's graphics tier
    static void SetDefaultTier();
    static ETextureQuality TextureQulity() { return ConfigOrDefault().textureQuality; }
    static void TextureQulity(ETextureQuality value);
    static float ShadowDistance();
    static void ShadowDistance(float distance); // also written into the tier's pipeline asset

    // ---- Settings of the current tier

    static QualityConfig Config() { return ConfigOrDefault(); }
    static bool enableFog() { return CurrentConfig() && CurrentConfig()->EnableFog; }
    static int nMaxParticleCount() { return CurrentConfig() ? CurrentConfig()->nMaxParticleCount : 0; }
    static float LowerFpsThreshold();
    static int targetFrameRate() { return ConfigOrDefault().TargetFrameRate; }
    static uint32_t urpPassFlags() { return ConfigOrDefault().nURPPassFlags; }
    static bool bLimitParticle() { return ConfigOrDefault().LimitParticleMaxCount; }
    static bool bForceLOWLOD() { return ConfigOrDefault().bForceLOWLOD; }
    static bool bInstanceBrush() { return ConfigOrDefault().bInstanceBrush; }
    static int vSyncCount() { return ConfigOrDefault().SyncCount; }
    static float TerrainBrushCheckVisible() { return ConfigOrDefault().TerrainBrushCheckVisible; }
    static float ProjectorLightCheckGap() { return ConfigOrDefault().ProjectorLightCheckGap; }
    static int LODValue() { return ConfigOrDefault().LOD; }
    static int OneFrameCost() { return ConfigOrDefault().OneFrameCost; }
    static int MaxInstanceCount() { return ConfigOrDefault().MaxInstanceCount; }
    static int DestroyDelayTime() { return ConfigOrDefault().DestroyDelayTime; }
    static int ThresholdSystemMemory() { return ConfigOrDefault().ThresholdSystemMemory; }
    static VolumeProfile* volumeProfile() { return ConfigOrDefault().postProcess.Get(); }
    static PipelineAsset* urpAsset() { return ConfigOrDefault().urpAsset.Get(); }

private:
    static constexpr Vector2Int ResolutionWithoutAsset{1334, 750};

    static QualityConfig* CurrentConfig(); // null if no tier applies
    static const QualityConfig& ConfigOrDefault();

    int m_nStatFps = 0;                               // low checks in a row
    float m_fLowerFpsCheck = 0;                       // seconds until the next check
    Vector2Int m_Resolution = ResolutionWithoutAsset; // the screen's first size, and how it was held then
    bool m_bPortrait = false;

    FIELDS(gameQulity, Configs)
};

}
