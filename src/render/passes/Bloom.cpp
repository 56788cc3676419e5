/*
 * Extracts the bright part of the image, halves it level by level, then climbs back up, combining
 * each result with the next larger level, and finally merges the glow with the source. The image
 * height and the radius decide how deep the pyramid goes. SetFilter must run before the first
 * step, because the blits all read their parameters from one shared material.
 */
#include "render/passes/Bloom.h"

#include "engine/device/Device.h"
#include "engine/render/TemporaryTextures.h"

#include <algorithm>

namespace morvane {

REGISTER(Bloom)

namespace {
struct BloomIds {
    ShaderId baseTex = "_BaseTex", threshold = "_Threshold", curve = "_Curve", prefilterOffs = "_PrefilterOffs",
             sampleScale = "_SampleScale", intensity = "_Intensity";

    static const BloomIds& Get() {
        static const BloomIds ids;
        return ids;
    }
};

// The passes of the shader. Where a step has two, the second is for anti-flicker or for high quality.
enum BloomPass { Prefilter = 0, FirstDownsample = 2, Downsample = 4, Upsample = 5, Combine = 7 };
}

void Bloom::OnAwake() {
    if (!m_material) m_material = MakeMaterial(Shader::Find("Lumo/Post/Lumo_Bloom"));
}

void Bloom::SetFilter(float levels) {
    const BloomIds& ids = BloomIds::Get();
    // The small addend keeps 0.25f / knee finite when the threshold or the soft knee is 0. A
    // linear threshold of 0.6 with a soft knee of 0.5 gives a knee of 0.3 and a curve of about
    // (0.3, 0.6, 0.83, 0).
    const float threshold = thresholdLinear(), knee = threshold * _softKnee + 0.00001f;
    m_material->Set(ids.threshold, threshold);
    m_material->Set(ids.curve, Vector4{threshold - knee, 2 * knee, 0.25f / knee, 0});
    m_material->Set(ids.prefilterOffs, _antiFlicker && !_highQuality ? -0.5f : 0.0f);
    // The level count is whole, so its fraction goes into the sample spacing instead: 4.58 levels
    // give 1.08. The radius thus still has an effect between two whole levels.
    m_material->Set(ids.sampleScale, 0.5f + levels - std::trunc(levels));
    m_material->Set(ids.intensity, intensity());
}

void Bloom::OnRenderImage(RenderContext& context, RenderTexture& source, RenderTexture* destination) {
    if (!m_material) return context.Blit(&source, destination);

    constexpr int MostLevels = 16;
    const int divisor = _highQuality ? 1 : 4;
    const int width = source.Width() / divisor, height = std::max(source.Height() / divisor, 1);
    // Doubling the height adds one level, and so does one more radius. A height of 1080 with
    // radius 2.5 gives 10.08 + 2.5 - 8 = 4.58.
    const float levels = std::log2(static_cast<float>(height)) + _radius - 8;
    const int iterations = std::clamp(ToInteger<int>(levels), 1, MostLevels);
    SetFilter(levels);

    // Each step copies the last result into a new texture.
    const TextureFormat format = theDevice.isMobile ? TextureFormat::RGBA32 : TextureFormat::RGBAHalf;
    // The size is exact for the deepest pyramid: 1 prefiltered image, 16 levels down and 15 up
    // make 32. Raising the iteration limit must raise this too.
    std::array<RenderTexture*, 2 * MostLevels> made{}; // the prefiltered image, the levels down, the levels up
    size_t count = 0;
    RenderTexture* last = &source;
    auto step = [&](int toWidth, int toHeight, int pass) {
        RenderTexture* next = &TemporaryTextures::Get("bloom", toWidth, toHeight, format);
        context.Blit(last, next, m_material.Get(), pass);
        last = made[count++] = next;
    };

    step(width, height, Prefilter + _antiFlicker);
    for (int level = 0; level < iterations; ++level)
        step(last->Width() / 2, last->Height() / 2, level == 0 ? FirstDownsample + _antiFlicker : +Downsample);

    const ShaderId baseTex = BloomIds::Get().baseTex;
    // The smallest level is already in `last`, so the climb starts one above it. Slot 0 holds the
    // prefiltered image, hence the + 1: four iterations use slots 3, 2 and 1 as bases, and a
    // single iteration skips the loop.
    for (int level = iterations - 2; level >= 0; --level) {
        RenderTexture* base = made[static_cast<size_t>(level) + 1];
        m_material->Set(baseTex, Ref<Texture>(base));
        step(base->Width(), base->Height(), Upsample + _highQuality);
    }

    m_material->Set(baseTex, Ref<Texture>(&source));
    context.Blit(last, destination, m_material.Get(), Combine + _highQuality);
    for (const RenderTexture* texture : made) TemporaryTextures::Release(texture);
}

}
