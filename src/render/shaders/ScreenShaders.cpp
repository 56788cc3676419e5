// The shaders of the fade, the vignette and the screen grab.
#include "engine/render/Material.h"
#include "render/passes/VignetteShape.h"

namespace morvane {

static Sampler SamplerOf(const Material& material, ShaderId id) {
    const Texture* texture = material.Get<Ref<Texture>>(id).Get();
    return texture ? texture->GetSampler() : Sampler();
}

static CodedShader screenFadeShader("Lumo/Post/Lumo_ScreenFade", [](Shader& shader) {
    shader.properties = {{"_Color", Color::Clear}, {"_DstBlend", Shader::AlphaBlend}, {"_ZTest", Shader::NoDepthTest}};
});

// ---- Vignette

// `clearness` gives, for a pixel, how much of the image stays. As a mesh the vignette is blended over the image; in
// a blit, which has the image as _MainTex, it blends by itself.
template<class Clearness> static PassFunctions Darken(const Material& material, float opacity, Clearness clearness) {
    const Color color = material.Get<Color>(VignetteUniforms::Get().color);
    opacity *= color.a;

    if (!material.Get<Ref<Texture>>("_MainTex"))
        return {.pixel = [=, bytes = Color32(color)](const RasterPixel& pixel) {
            return Color32(
                bytes.r, bytes.g, bytes.b, ToInteger<uint8_t>((1 - clearness(pixel.uv)) * opacity * 255 + 0.5f));
        }};

    return {.pixel = [=](const RasterPixel& pixel) {
        Color32 mixed = Lerp(Color(pixel.color), color, Clamp01((1 - clearness(pixel.uv)) * opacity));
        mixed.a = pixel.color.a;
        return mixed;
    }};
}

namespace {
// What one axis takes from the clearness, computed once for each column or row of the image.
class AxisFalloff {
public:
    AxisFalloff(float pixels, float center, float scale, float exponent) : count(std::max(pixels, 1.0f)) {
        for (float i = 0.5f; i < count; ++i)
            values.push_back(std::pow(Clamp01(std::abs(i / count - center) * scale), 2 * exponent));
    }

    float operator()(float place) const {
        return values[std::min<size_t>(ToInteger<uint32_t>(place * count), values.size() - 1)];
    }

private:
    float count;
    std::vector<float> values;
};
}

static PassFunctions VignettePass(const Material& material) {
    const VignetteUniforms& ids = VignetteUniforms::Get();
    if (material.Get<int>(ids.mode) == 1)
        return Darken(material, material.Get<float>(ids.opacity),
            [mask = SamplerOf(material, ids.mask)](const Vector2& uv) { return mask(uv).a / 255.0f; });

    const Vector4 center = material.Get<Vector4>(ids.center), shape = material.Get<Vector4>(ids.settings);
    const Vector4 screen = material.Get<Vector4>("_ScreenParams");
    const Vector2 scale{shape.w != 0 ? shape.x * screen.x / screen.y : shape.x, shape.x};
    const AxisFalloff across(screen.x, center.x, scale.x, shape.z), upwards(screen.y, center.y, scale.y, shape.z);
    return Darken(
        material, 1, [=](const Vector2& uv) { return std::pow(Clamp01(1 - across(uv.x) - upwards(uv.y)), shape.y); });
}

static CodedShader vignetteShader("Lumo/Post/Lumo_Vignette", [](Shader& shader) {
    const VignetteUniforms& ids = VignetteUniforms::Get();
    shader.properties = {{ids.color, Color::Black}, {ids.center, Vector4{0.5f, 0.5f, 0, 0}},
        {ids.settings, Vector4{0, 1, 1, 0}}, {ids.mask, Ref<Texture>()}, {ids.opacity, 1.0f}, {ids.mode, 0},
        {"_DstBlend", Shader::AlphaBlend}, {"_ZTest", Shader::NoDepthTest}};
    shader.passes = {VignettePass};
});

// ---- Grab

// At _Strength 1 the blur reaches _Radius, a fraction of the image's height.
static PassFunctions BlurPass(const Material& material) {
    const Sampler source = SamplerOf(material, "_MainTex");
    const float reach = material.Get<float>("_Radius") * material.Get<float>("_Strength");
    if (source.IsWhite() || !(reach > 0)) return {};

    static constexpr int Side = 3;
    static constexpr float Weights[Side + 1] = {4 / 16.0f, 3 / 16.0f, 2 / 16.0f, 1 / 16.0f};
    const Vector2 step = Vector2{static_cast<float>(source.image->height) / source.image->width, 1} * (reach / Side);
    return {.pixel = [=](const RasterPixel& pixel) {
        Color sum = Color::Clear;
        for (int y = -Side; y <= Side; ++y)
            for (int x = -Side; x <= Side; ++x) {
                const Color tap = source(pixel.uv + Vector2{step.x * x, step.y * y});
                sum = sum + tap * (Weights[std::abs(x)] * Weights[std::abs(y)]);
            }
        return Color32(sum);
    }};
}

static CodedShader blurShader("Lumo/Post/Lumo_Blur", [](Shader& shader) {
    shader.properties = {{"_Strength", 1.0f}, {"_Radius", 0.02f}};
    shader.passes = {BlurPass};
});

// For UI graphics and meshes: shows the part of the global _GrabTexture that lies behind them, times their colour.
static PassFunctions ShowGrabPass(const Material& material) {
    return {.pixel = [grab = SamplerOf(material, "_GrabTexture")](const RasterPixel& pixel) {
        return grab.IsWhite() ? Color32(Color::Clear) : Color32(Color(grab(pixel.screen)) * Color(pixel.color));
    }};
}

static CodedShader showGrabShader("Lumo/Post/Lumo_ShowGrab", [](Shader& shader) {
    shader.properties = {{"_Color", Color::White}, {"_DstBlend", Shader::AlphaBlend}};
    shader.passes = {ShowGrabPass};
});

}
