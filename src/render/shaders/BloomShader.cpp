// The nine passes of Bloom. They blur the stored, gamma-encoded colours, which keeps dark glows smooth in eight bits.
#include "core/Engine.h"
#include "engine/math/ColorSpace.h"
#include "engine/render/Material.h"

#include <algorithm>

namespace morvane {

namespace {
// Reads a texture at offsets that are measured in its texels.
class TexelReader {
public:
    TexelReader(const Material& material, ShaderId id) {
        const Texture* texture = material.Get<Ref<Texture>>(id).Get();
        if (!texture) return;

        // Without a texture, this is skipped and both members keep their defaults.
        sampler = texture->GetSampler();
        texel = {1 / texture->Size().x, 1 / texture->Size().y};
    }

    Color operator()(const Vector2& uv, float x = 0, float y = 0) const {
        return sampler(uv + Vector2{texel.x * x, texel.y * y});
    }

private:
    Sampler sampler;
    Vector2 texel;
};
}

static float BrightestChannel(const Color& color) { return std::max({color.r, color.g, color.b}); }

// Works on each channel by itself, so the result may be a colour that none of the three had. For
// 0.2, 0.9 and 0.5 it is max(0.2, min(0.9, 0.5)) = 0.5. The alpha becomes 1.
static Color MedianColor(const Color& a, const Color& b, const Color& c) {
    auto median = [](float x, float y, float z) { return std::max(std::min(x, y), std::min(std::max(x, y), z)); };
    return {median(a.r, b.r, c.r), median(a.g, b.g, c.g), median(a.b, b.b, c.b), 1};
}

// Keeps the part of each colour that lies above the threshold, with a rounded knee.
static PassFunctions PrefilterPass(const Material& material, bool usesMedian) {
    const TexelReader source(material, "_MainTex");
    // The settings are read once here and captured by value, so that the pixel function needs no
    // lookup in the material.
    const float threshold = material.Get<float>("_Threshold"), offset = material.Get<float>("_PrefilterOffs");
    const Vector4 curve = material.Get<Vector4>("_Curve");

    return {.pixel = [=](const RasterPixel& pixel) {
        auto at = [&](float x, float y) { return source(pixel.uv, x + offset, y + offset); };
        Color color = at(0, 0);
        // Takes the median along the row, then the median of that and the two vertical neighbours.
        // A single bright texel among dark ones is dropped, which keeps it from flickering as a
        // glow.
        if (usesMedian) color = MedianColor(MedianColor(color, at(-1, 0), at(1, 0)), at(0, -1), at(0, 1));

        // The threshold is compared with linear brightness, although the colour that gets scaled
        // below stays gamma-encoded.
        const float brightness = GammaToLinear(BrightestChannel(color));
        // The knee starts at curve.x and is curve.y wide; curve.z scales its square. With a
        // threshold of 0.5 and a curve of (0.25, 0.5, 1), a brightness of 0.5 is 0.25 into the
        // knee, so its excess is 0.0625 and the colour is scaled by 0.125. At a brightness of 1,
        // the straight part wins with 0.5.
        const float intoKnee = std::min(std::max(brightness - curve.x, 0.0f), curve.y);
        const float excess = std::max(curve.z * intoKnee * intoKnee, brightness - threshold);
        // Scaling all channels by one factor keeps the hue. The test avoids dividing by zero for
        // black.
        return Color32(color * (brightness > 0 ? excess / brightness : 0));
    }};
}

// The mean of four diagonal neighbours. With `dampsBright`, brighter ones count for less.
static Color MeanOfCorners(const TexelReader& source, const Vector2& uv, float distance, bool dampsBright = false) {
    Color sum = Color::Clear;
    float total = 0;
    for (float y : {-distance, distance})
        for (float x : {-distance, distance}) {
            const Color tap = source(uv, x, y);
            // One white tap among three black ones weighs 0.5 against their 1 each, so the mean is
            // 0.5 / 3.5, about 0.14 instead of 0.25. Dividing by the summed weights keeps an even
            // area unchanged.
            const float weight = dampsBright ? 1 / (1 + BrightestChannel(tap)) : 1;
            sum = sum + tap * weight;
            total += weight;
        }
    return sum * (1 / total);
}

static Color MeanOfNine(const TexelReader& source, const Vector2& uv, float distance) {
    Color sum = Color::Clear;
    // The weights are 4/16 for the middle, 2/16 for the four sides and 1/16 for the four corners.
    // They add up to 1, so the blur neither brightens nor darkens.
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x)
            sum = sum + source(uv, distance * x, distance * y) * ((2 - std::abs(x)) * (2 - std::abs(y)) / 16.0f);
    return sum;
}

static PassFunctions DownsamplePass(const Material& material, bool dampsBright) {
    return {.pixel = [source = TexelReader(material, "_MainTex"), dampsBright](const RasterPixel& pixel) {
        return Color32(MeanOfCorners(source, pixel.uv, 1, dampsBright));
    }};
}

// Adds the blurred, smaller level to _BaseTex, which keeps its alpha.
static PassFunctions UpsamplePass(const Material& material, bool isSmooth, float gain) {
    const TexelReader source(material, "_MainTex"), base(material, "_BaseTex");
    const float scale = material.Get<float>("_SampleScale");

    return {.pixel = [=](const RasterPixel& pixel) {
        // The scale is in texels of the smaller level. At a scale of 1, the four taps lie half a
        // texel out on both axes, and the outer ones of the nine a whole texel.
        const Color glow = isSmooth ? MeanOfNine(source, pixel.uv, scale) : MeanOfCorners(source, pixel.uv, scale / 2);
        return Color32(base(pixel.uv) + glow * Color{gain, gain, gain, 0});
    }};
}

static CodedShader bloomShader("Lumo/Post/Lumo_Bloom", [](Shader& shader) {
    shader.properties = {{"_BaseTex", Ref<Texture>()}, {"_Threshold", 0.0f}, {"_Curve", Vector4()},
        {"_PrefilterOffs", 0.0f}, {"_SampleScale", 1.0f}, {"_Intensity", 1.0f}};
    // Passes have no names here, so their position identifies them and must be kept: 0 and 1
    // prefilter, 2 to 4 shrink, 5 and 6 enlarge, 7 and 8 enlarge with the intensity applied. In
    // the pairs from 5 on, the second is the smooth one.
    shader.passes = {
        [](const Material& material) { return PrefilterPass(material, false); },
        [](const Material& material) { return PrefilterPass(material, true); },
        [](const Material& material) { return DownsamplePass(material, false); },
        [](const Material& material) { return DownsamplePass(material, true); },
        [](const Material& material) { return DownsamplePass(material, false); },
        [](const Material& material) { return UpsamplePass(material, false, 1); },
        [](const Material& material) { return UpsamplePass(material, true, 1); },
        [](const Material& material) { return UpsamplePass(material, false, material.Get<float>("_Intensity")); },
        [](const Material& material) { return UpsamplePass(material, true, material.Get<float>("_Intensity")); },
    };
});

}
