#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "framework/data/AConfig.h"

namespace engine {
class PipelineAsset;
class VolumeProfile;
}

namespace morvane {

enum class EGameQulity : int { Low, Middle, High, None };
enum class ETextureQuality : uint8_t { Full, Half, Quarter, Eighth };
enum class EAntiSamplingType : uint8_t { Disable = 0, Samplingx2 = 2, Samplingx4 = 4, Samplingx8 = 8 };

// The settings of one quality tier. The engine's values are explained at QualitySettings.
class QualityConfig : public AConfig {
public:
    // ---- Applied to the engine

    int nQualityLevel = 4;
    int TargetFrameRate = 30;
    Vector2 ResolutionScaler{1, 1}; // 0 or less stands for 0.8
    int LOD = 100;                  // the highest shader level of detail
    bool EnableFog = true;
    bool SoftParticles = false;
    int SyncCount = 0;
    ETextureQuality textureQuality = ETextureQuality::Full;
    bool allowThreadedTextureCreation = true;
    int anisotropicFiltering = 0;
    int BoneWeight = 2;
    int AsyncUploadTimeSlice = 4, AsyncUploadBuffSize = 32;
    Ref<PipelineAsset> urpAsset;

    // ---- Applied only if the program has no default pipeline asset

    int Tier = 0; // overwritten with what the device supports
    int eShadowQuality = 0, ShadowLevel = 0, ShadowDistance = 5;
    EAntiSamplingType AntiAliasing = EAntiSamplingType::Disable;
    bool MSAA = false;

    // ---- Read by the game

    int LowerFpsThreshold = 20; // a check at or below this frame rate counts as low
    int ThresholdSystemMemory = 1024;
    bool HDR = false;
    bool LimitParticleMaxCount = false;
    int nMaxParticleCount = 3;
    bool bInstanceBrush = true; // foliage is drawn instanced
    float TerrainBrushCheckVisible = 0;
    float ProjectorLightCheckGap = 0.5f; // seconds
    bool bForceLOWLOD = false;
    int OneFrameCost = 300, MaxInstanceCount = 30, DestroyDelayTime = 60; // see FileSystemUtil::SetCapability
    uint32_t ReadAbStreamBuffSize = 32768;
    Ref<VolumeProfile> postProcess;
    uint32_t nURPPassFlags = 0xFFFFFFFF; // the enabled render passes

    static const QualityConfig DEFAULT;

    void Init() override {}
    void Apply() override {}

    // Applies the settings to the engine, then notifies the main framework.
    void Used(EGameQulity quality, Vector2Int source);
    // Sets the screen to `source` times fFactor or, for a factor of 0 or less, to this tier's resolution.
    void OnResetResolution(EGameQulity quality, Vector2Int source, float fFactor) const;

    FIELDS(nQualityLevel, ThresholdSystemMemory, TargetFrameRate, ResolutionScaler, Tier, LOD, EnableFog, SoftParticles,
        eShadowQuality, ShadowLevel, ShadowDistance, SyncCount, textureQuality, allowThreadedTextureCreation,
        anisotropicFiltering, AntiAliasing, MSAA, HDR, BoneWeight, LimitParticleMaxCount, nMaxParticleCount,
        bInstanceBrush, TerrainBrushCheckVisible, ProjectorLightCheckGap, bForceLOWLOD, OneFrameCost, MaxInstanceCount,
        DestroyDelayTime, AsyncUploadTimeSlice, AsyncUploadBuffSize, ReadAbStreamBuffSize, LowerFpsThreshold, urpAsset,
        postProcess, nURPPassFlags)

private:
    void ApplyWithoutPipeline(EGameQulity quality);
};

// Sets the screen to `source` times `scale`, with its short side kept from 720 to 1080 pixels, or at 1080 from the tier
// High on. Returns the factor that the limit imposed on the source, if it did.
std::optional<float> SetLimitedResolution(EGameQulity quality, Vector2Int source, Vector2 scale);

}
