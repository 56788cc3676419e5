/*
 * Turns baked animation assets into meshes and checks the assets before they are played. The GPU
 * form yields one mesh whose extra UV channels carry bone indices and weights. The CPU form makes
 * a mesh for a key frame and skin when it is first asked for, and keeps it. Marking meshes dirty
 * keeps the objects and refills them at the next request, while clearing destroys them.
 */
#include "render/skinning/SkeletonData.h"

#include "engine/render/HalfTexture.h"
#include "engine/scene/Destroy.h"

namespace morvane {

REGISTER(ASkeletonGpuData)
REGISTER(SkeletonGpuData)
REGISTER(ASkeletonCpuData)
REGISTER(SkeletonCpuData)

static void FillMesh(Mesh& mesh, const std::vector<Vector3>& vertices, const std::vector<uint32_t>& triangles,
    const std::vector<Vector2>& uvs) {
    // The UVs below are appended, so a mesh that is filled again has to start empty.
    mesh.Clear();
    mesh.vertices = vertices;
    mesh.subMeshes[0].indices = triangles;
    for (const Vector2& uv : uvs) mesh.uvs[0].push_back({uv.x, uv.y});
    mesh.RecalculateBounds();
}

// With 4 vertices, {0, 1, 2} passes, while {0, 1} and {0, 1, 4} fail. An empty list passes.
static bool AreTrianglesOf(const std::vector<uint32_t>& triangles, size_t vertexCount) {
    return triangles.size() % 3 == 0 && std::ranges::all_of(triangles, [&](uint32_t i) { return i < vertexCount; });
}

// ---- The GPU form

Mesh& ShareMeshData::getShareMesh() const {
    Mesh& mesh = Mesh::Make("baked figure", {}, {});
    FillMesh(mesh, _vertices, _triangles, _uv);
    mesh.uvs[1] = _uv1;
    mesh.uvs[2] = _uv2;
    return mesh;
}

std::string ASkeletonGpuData::FindDamage() const {
    const ShareMeshData& mesh = _shareMeshData;
    if (!HalfTexture::Fits(_textureWidth, _textureHeight, _texDatas.size())) return "its texture lacks pixels";
    if (_skeletonLen < 1) return "it has no bones";
    if (!AreTrianglesOf(mesh._triangles, mesh._vertices.size())) return "its triangles do not fit its vertices";

    // A weight of 0 makes the index irrelevant, so unused places may hold any number.
    auto isBone = [&](float index, float weight) {
        return weight == 0 || (index >= 0 && double(index) < _skeletonLen);
    };
    for (const auto* channel : {&mesh._uv1, &mesh._uv2}) {
        if (!channel->empty() && channel->size() != mesh._vertices.size()) return "its weights do not fit its vertices";
        for (const Vector4& bones : *channel)
            if (!isBone(bones.x, bones.y) || !isBone(bones.z, bones.w)) return "a vertex names a bone that is missing";
    }

    for (const SkeletonBoneAnimation& animation : _animations) {
        // 60 frames of 20 bones take 60 * 3 * 20 = 3600 pixels, counted from _pixelSegmentation. A
        // frame count of 0 still needs one frame. The product is a double, as it could overflow an
        // int.
        const double pixels = double(std::max(animation.FrameCount(), 1)) * PixelsPerBone * _skeletonLen;
        // The negated comparison refuses a length that is NaN too.
        if (!(animation._length >= 0) || animation._fps < 0 || animation._pixelSegmentation < 0 ||
            animation._pixelSegmentation + pixels > double(_textureWidth) * _textureHeight)
            return "the frames of '" + animation._animName + "' are not in its texture";
    }
    return {};
}

// ---- The CPU form

Mesh& AnimMeshData::getMesh(
    const std::vector<uint32_t>& trianges, const std::vector<Vector2>& uv, uint8_t skin, uint8_t maxSkin) {
    if (m_mesh.empty()) m_mesh.resize(std::max<size_t>(maxSkin, 1));

    SkinMesh& place = m_mesh[skin < m_mesh.size() ? skin : 0];
    // clearMesh leaves isFilled set. Assigning the whole place resets it, so that a mesh made anew
    // is filled below.
    if (!place.mesh) place = {&Mesh::Make("baked key frame", {}, {})};
    if (!place.isFilled) FillMesh(*place.mesh, _vertices, trianges, uv);
    place.isFilled = true;
    return *place.mesh;
}

void AnimMeshData::dirtyMesh() {
    for (SkinMesh& place : m_mesh) place.isFilled = false;
}

void AnimMeshData::clearMesh() {
    for (const SkinMesh& place : m_mesh) DestroyNow(place.mesh.Get());
}

void AnimFrameData::dirtyMesh() {
    for (AnimMeshData& frame : _frames) frame.dirtyMesh();
}

void AnimFrameData::clearMesh() {
    for (AnimMeshData& frame : _frames) frame.clearMesh();
}

const std::vector<Vector2>& ASkeletonCpuData::getUV(size_t uvindex) {
    if (uvindex >= _offsets.size()) return _shareUV;

    // While _offsets keeps its size, later calls resize nothing, and references returned earlier
    // stay valid until clearMesh.
    m_uvs.resize(_offsets.size());
    std::vector<Vector2>& uvs = m_uvs[uvindex];
    if (uvs.empty())
        for (const Vector2& uv : _shareUV) uvs.push_back(uv + _offsets[uvindex]);
    return uvs;
}

void ASkeletonCpuData::dirtyMesh() {
    for (AnimFrameData& animation : _animMeshs) animation.dirtyMesh();
}

void ASkeletonCpuData::clearMesh() {
    // Dropped so that the next getUV derives them again from _shareUV and _offsets. dirtyMesh
    // keeps them.
    m_uvs.clear();
    for (AnimFrameData& animation : _animMeshs) animation.clearMesh();
}

std::string ASkeletonCpuData::FindDamage() const {
    for (const AnimFrameData& animation : _animMeshs) {
        // Spare frames are allowed: a count of 10 passes with 12 stored frames, but not with 9.
        if (animation._keyFrameCount < 1 || static_cast<size_t>(animation._keyFrameCount) > animation._frames.size())
            return "'" + animation._name + "' lacks key frames";

        for (const AnimMeshData& frame : animation._frames)
            if (!AreTrianglesOf(_trianges, frame._vertices.size()))
                return "its triangles do not fit the vertices of '" + animation._name + "'";
    }
    return {};
}

}
