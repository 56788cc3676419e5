#pragma once

#include "engine/device/TextureFormat.h"
#include "engine/render/painter/Sampler.h"
#include "engine/scene/EngineObject.h"

namespace engine {

// An image with its sampling settings.
class Texture : public NamedObject {
    TYPE(Texture, NamedObject)
public:
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;
    bool mipMaps = false; // the smaller levels are computed when they are read; drawing always uses level 0

    virtual const Image& GetImage() const = 0;

    virtual int Width() const { return GetImage().width; }
    virtual int Height() const { return GetImage().height; }
    Vector2 Size() const { return {static_cast<float>(Width()), static_cast<float>(Height())}; }
    Sampler GetSampler() const { return {&GetImage(), filter, wrap}; }

    int MipCount() const;
    Vector2Int MipSize(int mip) const; // `mip` is clamped to the levels that exist, here and below

    FIELDS(filter, wrap, mipMaps)

protected:
    std::vector<Color> Reduce(std::vector<Color> level0, int mip) const;
};

// A texture loaded from a file or filled by code.
class Texture2D : public Texture {
    TYPE(Texture2D, Texture)
public:
    Image image;
    TextureFormat format = TextureFormat::RGBA32; // tells which channels count; the image always has all four
    FIELDS(format)

    static Texture2D& Make(std::string name, Image image);
    static Texture2D& Gray();                    // a shared placeholder of opaque mid-grey
    Color GetPixel(int x, int y) const;          // coordinates are clamped to the image
    std::vector<Color> GetPixels(int mip) const; // row by row, the lowest first
    const Image& GetImage() const override { return image; }
};

// A texture that cameras render into.
class RenderTexture : public Texture {
    TYPE(RenderTexture, Texture)
public:
    Image image;
    TextureFormat format = TextureFormat::RGBA32; // only stored: the image always has four bytes per pixel

    static RenderTexture& Make(std::string name, int width, int height);
    const Image& GetImage() const override { return image; }
};

}
