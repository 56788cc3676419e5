/*
 * Fills cube maps from an image strip or from a function of direction, and reads their texels.
 * Both ways start from Make, which gives every face size * size texels, so that y * size + x stays
 * in range.
 */
#include "engine/render/Cubemap.h"

namespace engine {

REGISTER(Cubemap)

Cubemap& Cubemap::Make(std::string name, int faceSize) {
    Cubemap& cube = *Create<Cubemap>();
    cube.name = std::move(name);
    // A negative size becomes 0 and leaves the faces empty.
    cube.size = std::max(faceSize, 0);
    for (auto& face : cube.faces) face.resize(static_cast<size_t>(cube.size) * cube.size);
    return cube;
}

Cubemap* Cubemap::FromStrip(std::string name, const Image& strip) {
    const int size = strip.height;
    if (strip.width != size * FaceCount) return nullptr;

    Cubemap& cube = Make(std::move(name), size);
    // Turns the rows over: with a size of 4, row 3 of the strip becomes row 0 of the face.
    for (int face = 0; face < FaceCount; ++face)
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) cube.faces[face][y * size + x] = strip(face * size + x, size - 1 - y);
    return &cube;
}

void Cubemap::Paint(const std::function<Color(const Vector3&)>& colorOf) {
    // Samples at texel centres: with a size of 4, texel 0 gives -0.75 and texel 3 gives 0.75.
    auto centre = [this](int texel) { return (texel + 0.5f) * 2 / size - 1; };
    for (int face = 0; face < FaceCount; ++face)
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                faces[face][y * size + x] = colorOf(Normalize(Direction(face, centre(x), centre(y))));
}

Color Cubemap::GetPixel(int face, int x, int y) const {
    assert(face >= 0 && face < FaceCount);
    // Without texels the upper limit of the clamps would be -1, below the lower one.
    if (size == 0) return Color::Black;
    return faces[face][std::clamp(y, 0, size - 1) * size + std::clamp(x, 0, size - 1)];
}

std::vector<Color> Cubemap::GetPixels(int face, int mip) const {
    assert(face >= 0 && face < FaceCount);
    return Reduce(faces[face], mip);
}

const Image& Cubemap::GetImage() const {
    static const Image none;
    return none;
}

}
