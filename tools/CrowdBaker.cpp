/*
 * Turns a figure of rigid parts into two forms of the same animation: bone matrices in a
 * half-float texture, and ready-posed vertices for each frame. BakeCrowd poses the figure at rest,
 * derives the bone count and texture width from that pose, builds the shared mesh and palette,
 * then appends the clips one after another. A part's index in the pose is its bone number
 * throughout, so each pose must list the parts in the same order.
 */
#include "CrowdBaker.h"

#include "engine/render/HalfTexture.h"
#include "engine/render/Renderer.h"

namespace morvane {

static constexpr int BakedFps = 30;

namespace {
// Each part becomes one bone.
struct PosedPart {
    const Mesh* mesh;
    const Material* material;
    Matrix4x4 toModel;
};
}

// Appends the parts below `object`, posed by the clip, or at rest without one.
static void PoseParts(const SceneObject& object, const std::string& path, const Matrix4x4& toModel,
    const AnimationClip* clip, float time, std::vector<PosedPart>& parts) {
    const auto* renderer = object.Get<MeshRenderer>();
    // This test doesn't depend on the clip, so the rest pose and each frame yield the same parts
    // in the same order. An object that fails it still passes its transform on to its children.
    if (renderer && renderer->GetMesh() && renderer->SharedMaterial())
        parts.push_back({renderer->GetMesh(), renderer->SharedMaterial(), toModel});

    for (const SceneObject* child : object.Children()) {
        // Paths leave out the figure's own name: a hand below an arm is "Arm/Hand". A child
        // without a matching track keeps an empty one, and so its rest transform.
        const std::string childPath = path + child->Name();
        ClipTrack track;
        if (clip)
            if (const auto found = std::ranges::find(clip->Tracks(), childPath, &ClipTrack::path);
                found != clip->Tracks().end())
                track = *found;

        const Transform& rest = child->GetTransform();
        const Matrix4x4 local = Matrix4x4::TRS(AnimationClip::Sample(track.position, time, rest.LocalPosition()),
            AnimationClip::Sample(track.rotation, time, rest.LocalRotation()),
            AnimationClip::Sample(track.scale, time, rest.LocalScale()));
        PoseParts(*child, childPath + "/", toModel * local, clip, time, parts);
    }
}

static std::vector<PosedPart> PoseFigure(const SceneObject& figure, const AnimationClip* clip, float time) {
    std::vector<PosedPart> parts;
    PoseParts(figure, "", {}, clip, time, parts);
    return parts;
}

static std::vector<Vector3> VerticesOf(const std::vector<PosedPart>& parts) {
    std::vector<Vector3> vertices;
    for (const PosedPart& part : parts)
        for (const Vector3& vertex : part.mesh->vertices) vertices.push_back(part.toModel.MultiplyPoint3x4(vertex));
    return vertices;
}

static void BakeMeshAndSkins(const std::vector<PosedPart>& rest, const std::vector<Color>& skins, BakedCrowd& baked) {
    Image& palette = baked.palette = Image(static_cast<int>(rest.size()), std::max(static_cast<int>(skins.size()), 1));
    ShareMeshData& mesh = baked.gpu->_shareMeshData;
    mesh._vertices = VerticesOf(rest);

    for (int bone = 0; const PosedPart& part : rest) {
        // The UVs grow along with the parts, so their count is the index of this part's first
        // vertex. After a part of 24 vertices, index 0 of the next becomes 24.
        const auto first = static_cast<uint32_t>(mesh._uv.size());
        for (const SubMesh& subMesh : part.mesh->subMeshes)
            for (uint32_t index : subMesh.indices) mesh._triangles.push_back(first + index);

        const size_t end = first + part.mesh->vertices.size();
        // Aims at the centre of the part's texel in the first palette row: bone 1 of 4 with 2
        // skins gives (0.375, 0.25).
        mesh._uv.resize(end, {(bone + 0.5f) / palette.width, 0.5f / palette.height});
        mesh._uv1.resize(end, {static_cast<float>(bone), 1});

        // Materials are compared by address, so all parts that share the first part's material
        // take the skin colour.
        const bool isTinted = !skins.empty() && part.material == rest[0].material;
        for (int skin = 0; skin < palette.height; ++skin)
            palette(bone, skin) = isTinted ? skins[static_cast<size_t>(skin)] : part.material->Get<Color>("_Color");
        ++bone;
    }

    // A step in v from one palette row to the next: with 2 skins, the second offset of 0.5 leads
    // from 0.25 to 0.75.
    for (int skin = 0; skin < palette.height; ++skin)
        baked.gpu->_offsets.push_back({0, static_cast<float>(skin) / palette.height});
    baked.cpu->_offsets = baked.gpu->_offsets;
    baked.cpu->_shareUV = mesh._uv;
    baked.cpu->_trianges = mesh._triangles;
}

// Each pixel takes one matrix row as four halves, low byte first, which makes 8 bytes.
static void AppendBoneRows(const Matrix4x4& bone, std::vector<uint8_t>& bytes) {
    for (int row = 0; row < ASkeletonGpuData::PixelsPerBone; ++row)
        for (int column = 0; column < 4; ++column) {
            const uint16_t half = ToHalf(bone(row, column));
            bytes.insert(bytes.end(), {static_cast<uint8_t>(half), static_cast<uint8_t>(half >> 8)});
        }
}

// A row of the texture holds one frame.
static void BakeClip(
    const SceneObject& figure, const std::vector<PosedPart>& rest, const AnimationClip& clip, BakedCrowd& baked) {
    SkeletonGpuData& gpu = *baked.gpu;
    SkeletonBoneAnimation& bones = gpu._animations.emplace_back();
    AnimFrameData& meshes = baked.cpu->_animMeshs.emplace_back();
    bones._animName = meshes._name = clip.Name();
    bones._loop = meshes._loop = clip.IsLooping();
    bones._length = clip.Length();
    bones._fps = BakedFps;
    // The clip's first pixel, counted from the start of the texture. It must be taken before the
    // loop below adds rows: 30 earlier rows of 12 pixels give 360.
    bones._pixelSegmentation = gpu._textureWidth * gpu._textureHeight;
    meshes._keyFrameCount = std::max(bones.FrameCount(), 1);

    for (int frame = 0; frame < meshes._keyFrameCount; ++frame) {
        const std::vector<PosedPart> posed = PoseFigure(figure, &clip, static_cast<float>(frame) / BakedFps);
        meshes._frames.emplace_back()._vertices = VerticesOf(posed);
        // The shared vertices are already in model space at rest. The inverse takes them back into
        // the part's own space before the posed matrix places them.
        for (size_t i = 0; i < posed.size(); ++i)
            AppendBoneRows(posed[i].toModel * rest[i].toModel.Inverse(), gpu._texDatas);
        ++gpu._textureHeight;
    }
}

BakedCrowd BakeCrowd(
    const SceneObject& figure, const std::vector<const AnimationClip*>& clips, const std::vector<Color>& skins) {
    BakedCrowd baked{Create<SkeletonGpuData>(), Create<SkeletonCpuData>(), {}};
    const std::vector<PosedPart> rest = PoseFigure(figure, nullptr, 0);
    baked.gpu->_skeletonLen = static_cast<int>(rest.size());
    baked.gpu->_textureWidth = baked.gpu->_skeletonLen * ASkeletonGpuData::PixelsPerBone;

    BakeMeshAndSkins(rest, skins, baked);
    for (const AnimationClip* clip : clips) BakeClip(figure, rest, *clip, baked);
    return baked;
}

}
