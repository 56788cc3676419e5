#pragma once

#include "engine/render/Sampler.h"
#include "engine/scene/EngineObject.h"

namespace engine {

// An image with its sampling settings.
class Texture : public NamedObject {
    TYPE(Texture, NamedObject)
public:
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;

    virtual const Image& GetImage() const = 0;

    int Width() const { return GetImage().width; }
    int Height() const { return GetImage().height; }
    Vector2 Size() const { return {static_cast<float>(Width()), static_cast<float>(Height())}; }
    Sampler GetSampler() const { return {&GetImage(), filter, wrap}; }
    FIELDS(filter, wrap)
};

// A texture loaded from a file or filled by code.
class Texture2D : public Texture {
    TYPE(Texture2D, Texture)
public:
    Image image;

    static Texture2D& Make(std::string name, Image image);
    static Texture2D& Gray(); // a shared placeholder of opaque mid-grey
    const Image& GetImage() const override { return image; }
};

// A texture that cameras render into.
class RenderTexture : public Texture {
    TYPE(RenderTexture, Texture)
public:
    Image image;

    static RenderTexture& Make(std::string name, int width, int height);
    const Image& GetImage() const override { return image; }
};

}
