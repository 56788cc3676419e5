/*
 * Writes one tier's settings into the engine's global state. Used sets the resolution first, then
 * the frame rate, detail, fog and quality values, and tells the main framework last, when all of
 * them are in place. The resolution comes from an explicit factor or from the tier's scale, whose
 * result is limited by the length of the short side.
 */
#include "config/quality/QualityConfig.h"

#include "core/Logger.h"
#include "engine/device/Device.h"
#include "engine/render/Fog.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/Screen.h"
#include "engine/render/Shader.h"
#include "engine/scene/Clock.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

const QualityConfig QualityConfig::DEFAULT;

static constexpr int ShortSideLeast = 720, ShortSideMost = 1080;
static constexpr float UnsetResolutionScale = 0.8f;

static int ScalePixels(int pixels, float factor) { return ToInteger<int>(std::nearbyint(pixels * factor)); }

static void SetResolution(int width, int height) {
    // A size that was scaled down to nothing is ignored, and the screen keeps its present one.
    if (width <= 0 || height <= 0) return;
    theScreen.width = width;
    theScreen.height = height;
    theScreen.isFullScreen = true;
}

std::optional<float> SetLimitedResolution(EGameQulity quality, Vector2Int source, Vector2 scale) {
    if (source.x <= 0 || source.y <= 0) return {};

    // Member pointers name the short and the long axis once, so the code below serves both
    // orientations.
    const auto shortSide = theScreen.IsPortrait() ? &Vector2Int::x : &Vector2Int::y;
    const auto longSide = theScreen.IsPortrait() ? &Vector2Int::y : &Vector2Int::x;
    Vector2Int size{ScalePixels(source.x, scale.x), ScalePixels(source.y, scale.y)};

    // From High on both bounds are 1080. On Low, 1920x1080 scaled by 0.5 gives a short side of
    // 540, which is raised to 720.
    int limited =
        std::clamp(size.*shortSide, quality >= EGameQulity::High ? ShortSideMost : ShortSideLeast, ShortSideMost);
    std::optional<float> factor;
    if (limited != size.*shortSide) {
        // The factor relates to the source, not to the scaled size: 720 / 1080 turns the long side
        // of 1920 into 1280. Using it for both sides restores the source's proportions even if the
        // two scales differ.
        factor = static_cast<float>(limited) / source.*shortSide;
        size.*shortSide = limited;
        size.*longSide = ScalePixels(source.*longSide, *factor);
    }

    SetResolution(size.x, size.y);
    return factor;
}

void QualityConfig::OnResetResolution(EGameQulity quality, Vector2Int source, float fFactor) const {
    // An explicit factor bypasses both the tier's scale and the limit on the short side.
    if (fFactor > 0) return SetResolution(ScalePixels(source.x, fFactor), ScalePixels(source.y, fFactor));

    auto orUnset = [](float scale) { return scale > 0 ? scale : UnsetResolutionScale; };
    const Vector2 scale{orUnset(ResolutionScaler.x), orUnset(ResolutionScaler.y)};
    // With both scales at 1 or more, the source is used as it is, so 1.5 does not enlarge it.
    std::optional<float> imposed;
    if (scale.x >= 1 && scale.y >= 1) SetResolution(source.x, source.y);
    else imposed = SetLimitedResolution(quality, source, scale);

    float logged = imposed && !theScreen.IsPortrait() ? *imposed : scale.x;
    Logger::Info("降屏:" + FormatNumber(logged) + "  分辨率:" + std::to_string(theScreen.width) + "," +
        std::to_string(theScreen.height));
}

void QualityConfig::ApplyWithoutPipeline(EGameQulity quality) {
    QualitySettings& settings = theDevice.quality;
    settings.shadowMode = eShadowQuality;
    settings.shadowResolution = ShadowLevel;
    settings.shadowDistance = static_cast<float>(ShadowDistance);
    settings.antiAliasing = MSAA ? static_cast<int>(AntiAliasing) : 0;

    // Low takes 0 whatever the device can do. The result stays in this config, where
    // GameQuality::SetDefaultTier reads it later.
    if (quality == EGameQulity::Low) Tier = 0;
    else if (theDevice.CanRenderTo(TextureFormat::RGB111110Float)) Tier = 2;
    else Tier = theDevice.CanRenderTo(TextureFormat::RGBAHalf) ? 1 : 0;
    settings.graphicsTier = Tier;
}

void QualityConfig::Used(EGameQulity quality, Vector2Int source) {
    QualitySettings& settings = theDevice.quality;
    settings.level = nQualityLevel;
    OnResetResolution(quality, source, -1);

    AFrameworkBase* framework = ModuleManager::mainModule();
    if (framework) framework->TargetFrameRate(TargetFrameRate);
    else theClock.targetFrameRate = TargetFrameRate;
    theShaderGlobals.maximumLevelOfDetail = LOD;
    theFog.isOn = EnableFog;
    if (!PipelineAsset::defaultAsset) ApplyWithoutPipeline(quality);

    settings.hasSoftParticles = SoftParticles;
    settings.vSyncCount = SyncCount;
    settings.textureLimit = static_cast<int>(textureQuality);
    settings.allowsThreadedTextureCreation = allowThreadedTextureCreation;
    settings.skinWeights = BoneWeight;
    settings.anisotropicFiltering = anisotropicFiltering;
    settings.asyncUploadTimeSlice = AsyncUploadTimeSlice;
    settings.asyncUploadBufferSize = AsyncUploadBuffSize;
    // Assigned even when null, or the previous tier's pipeline would stay in force.
    PipelineAsset::overrideAsset = urpAsset;

    // The framework gets a copy, so that what it changes there does not reach the tier. The copy
    // lives only until this method returns.
    QualityConfig copy = *this;
    if (framework) framework->OnGameQuality(static_cast<int>(quality), &copy);
}

}
