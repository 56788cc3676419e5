// The shader of the GPU form of baked skinning; ASkeletonGpuData describes its data.
#include "engine/render/HalfTexture.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "render/shaders/LitSurface.h"
#include "render/skinning/CGpuSharePropertyID.h"

namespace morvane {

// The rows of the current frame's bone matrices. Empty if the frame is not in the texture.
static std::span<const Vector4> BoneRowsOf(const Material& material, const Vector4& playing) {
    using Ids = CGpuSharePropertyID;
    const auto* texture = As<HalfTexture>(material.Get<Ref<Texture>>(Ids::shaderPropID_GPUSkinning_TextureMatrix));
    const size_t count =
        ToInteger<uint32_t>(material.Get<Vector4>(Ids::shaderPropID_GPUSkinning_TextureSize_NumPixelsPerFrame).z);
    // playing.x is the frame and playing.y the animation's first pixel, so frames of `count`
    // pixels lie one after another. With 60 pixels a frame, frame 2 of an animation that begins at
    // pixel 600 covers 720 to 779.
    const size_t first = ToInteger<uint32_t>(playing.y) + ToInteger<uint32_t>(playing.x) * count;

    // An empty span makes SkinningPass leave the vertices unskinned, where a frame out of range
    // would read past the pixels.
    if (!texture || first + count > texture->Pixels().size()) return {};
    return texture->Pixels().subspan(first, count);
}

// The normal is right for a uniform scale only.
static void SkinVertex(ShaderVertex& vertex, std::span<const Vector4> boneRows) {
    Vector4 rows[3];
    auto addBone = [&](float bone, float weight) {
        const size_t first = size_t{3} * ToInteger<uint32_t>(bone);
        // Bone 4 uses rows 12 to 14. A bone beyond the span adds nothing, and the remaining
        // weights are not scaled up.
        if (weight == 0 || first + 3 > boneRows.size()) return;
        for (size_t row = 0; row < 3; ++row) rows[row] += boneRows[first + row] * weight;
    };
    // Each channel holds two pairs of bone and weight, so a vertex follows up to four bones; a
    // mesh without channel 2 follows two.
    for (size_t channel : {1, 2}) {
        if (vertex.index >= vertex.mesh.uvs[channel].size()) continue;
        const Vector4& bones = vertex.mesh.uvs[channel][vertex.index];
        addBone(bones.x, bones.y);
        addBone(bones.z, bones.w);
    }

    auto skin = [&](const Vector4& v) { return Vector3{Dot(rows[0], v), Dot(rows[1], v), Dot(rows[2], v)}; };
    // The normal arrives in world space; its products with the columns of toWorld take it back to
    // the model's space, where the bones apply. With w 0 it skips the bones' translation, which
    // the position's w of 1 takes in.
    auto along = [&](int axis) { return Dot(Xyz(vertex.toWorld.Column(axis)), vertex.normal); };
    const Vector3& bind = vertex.mesh.vertices[vertex.index];
    vertex.position = vertex.toWorld.MultiplyPoint3x4(skin({bind.x, bind.y, bind.z, 1}));
    vertex.normal = Normalize(vertex.toWorld.MultiplyVector(skin({along(0), along(1), along(2), 0})));
}

static PassFunctions SkinningPass(const Material& material) {
    using Ids = CGpuSharePropertyID;
    const auto playing = material.Get<Vector4>(Ids::shaderPorpID_GPUSkinning_FrameIndex_PixelSegmentation);
    const auto skins = material.Get<std::vector<Vector4>>(Ids::shaderPropID_GPUSkinning_SKINS);
    const size_t skin = ToInteger<uint32_t>(playing.z);
    const Vector2 offset = skin < skins.size() ? Vector2{skins[skin].x, skins[skin].y} : Vector2();

    // `rows` is a view of the texture's pixels, so the texture must outlive these functions.
    return {.vertex = [offset, rows = BoneRowsOf(material, playing), lit = LitSurface(material)](ShaderVertex& vertex) {
        if (!rows.empty()) SkinVertex(vertex, rows);
        vertex.uv += offset;
        lit(vertex);
    }};
}

static CodedShader skinningShader("Lumo/Role/Lumo_GPUSkinning", [](Shader& shader) {
    shader.properties = LitSurface::Properties();
    shader.passes = {SkinningPass};
});

}
