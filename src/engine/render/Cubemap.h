#pragma once

#include "engine/render/Texture.h"

namespace engine {

// The surroundings of a point as six square faces of float colours: +X, -X, +Y, -Y, +Z, -Z. Each face is stored row by
// row as seen from inside; the first row of a side face is its top.
class Cubemap : public Texture {
    TYPE(Cubemap, Texture)
public:
    static constexpr int FaceCount = 6;

    Cubemap() { mipMaps = true; }

    static Cubemap& Make(std::string name, int faceSize);
    // From six squares side by side. Returns null if the image is not six times as wide as high.
    static Cubemap* FromStrip(std::string name, const Image& strip);

    // The direction of a point on a face; u runs along a row and v across the rows, both from -1 to 1. Not normalized.
    static constexpr Vector3 Direction(int face, float u, float v) {
        switch (face) {
        case 0: return {1, -v, -u};
        case 1: return {-1, -v, u};
        case 2: return {u, 1, v};
        case 3: return {u, -1, -v};
        case 4: return {u, -v, 1};
        default: return {-u, -v, -1};
        }
    }

    // Sets every texel to the colour of its unit direction.
    void Paint(const std::function<Color(const Vector3& direction)>& colorOf);

    int Width() const override { return size; }
    int Height() const override { return size; }
    Color GetPixel(int face, int x, int y) const; // coordinates are clamped to the face
    std::vector<Color> GetPixels(int face, int mip) const;
    const Image& GetImage() const override; // empty: a cube map samples as white where a 2D texture is expected

private:
    int size = 0;
    std::array<std::vector<Color>, FaceCount> faces;
};

}
