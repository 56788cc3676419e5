#pragma once

#include "engine/math/ColorSpace.h"
#include "render/passes/PostEffects.h"

namespace morvane {

// Makes what is bright glow: blurs it through a pyramid of ever smaller textures, and adds the result to the image.
class Bloom : public APostEffect, public IImageEffect {
    TYPE(Bloom, APostEffect)
public:
    // The brightness above which a pixel glows.
    float thresholdGamma() const { return std::max(_threshold, 0.0f); }
    void thresholdGamma(float value) { _threshold = value; }
    float thresholdLinear() const { return GammaToLinear(thresholdGamma()); }
    void thresholdLinear(float value) { _threshold = LinearToGamma(value); }
    // How far below the threshold the glow sets in, as a fraction of it.
    float softKnee() const { return _softKnee; }
    void softKnee(float value) { _softKnee = value; }
    // One more doubles the reach of the glow, whatever the resolution.
    float radius() const { return _radius; }
    void radius(float value) { _radius = value; }
    float intensity() const { return std::max(_intensity, 0.0f); }
    void intensity(float value) { _intensity = value; }
    // Without it, the pyramid starts at a quarter of the image's sides.
    bool highQuality() const { return _highQuality; }
    void highQuality(bool value) { _highQuality = value; }
    // Keeps single bright pixels from glowing.
    bool antiFlicker() const { return _antiFlicker; }
    void antiFlicker(bool value) { _antiFlicker = value; }

    void OnRenderImage(RenderContext& context, RenderTexture& source, RenderTexture* destination) override;

protected:
    void OnAwake() override;

private:
    void SetFilter(float levels);

    float _threshold = 0.8f, _softKnee = 0.5f, _radius = 2.5f, _intensity = 0.8f;
    bool _highQuality = true, _antiFlicker = true;

    FIELDS(_threshold, _softKnee, _radius, _intensity, _highQuality, _antiFlicker)
};

}
