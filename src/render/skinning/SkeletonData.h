#pragma once

#include "core/Engine.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Transform.h"

// The assets of baked skinning, which animates crowds without skeletons.
namespace morvane {

enum class ESkinType : int {
    GpuArray, // one mesh, skinned in the shader from a texture of bone matrices
    CpuData,  // a mesh for each key frame
    None,     // the device decides
};

// One animation of either form.
struct ISkinAnimData {
    virtual ~ISkinAnimData() = default;
};

// An attachment point, relative to the model.
struct SkeletonSlot {
    std::string _name;
    Vector3 _pos, _rot;
    FIELDS(_name, _pos, _rot)
};

// ---- The GPU form

// Only for tools, like SkeletonBone and the root motion.
struct SkeletonAnimationFrame {
    std::vector<Matrix4x4> _matrices;
    Quaternion _rootMotionDeltaPositionQ;
    float _rootMotionDeltaPositionL = 0;
    Quaternion _rootMotionDeltaRotation;
    FIELDS(_matrices, _rootMotionDeltaPositionQ, _rootMotionDeltaPositionL, _rootMotionDeltaRotation)
};

struct SkeletonBone {
    Ref<Transform> _transform;
    Matrix4x4 _bindpose;
    int _parentBoneIndex = -1;
    std::vector<int> _childrenBonesIndices;
    std::string _name;
    FIELDS(_transform, _bindpose, _parentBoneIndex, _childrenBonesIndices, _name)
};

struct SkeletonBoneAnimation : ISkinAnimData {
    std::string _animName;
    float _length = 0; // seconds
    int _fps = 0;
    bool _loop = true;
    float _speed = 1;
    int _pixelSegmentation = 0; // the pixel at which its frames begin
    std::vector<SkeletonAnimationFrame> _frames;
    FIELDS(_animName, _length, _fps, _loop, _speed, _pixelSegmentation, _frames)

    int FrameCount() const { return ToInteger<int>(_length * static_cast<float>(_fps)); }
};

// The mesh in its bind pose. _uv1 and _uv2 each name two bones of a vertex: (index, weight, index, weight).
struct ShareMeshData {
    std::vector<Vector3> _vertices;
    std::vector<uint32_t> _triangles;
    std::vector<Vector2> _uv, _offsets;
    std::vector<Vector4> _uv1, _uv2;
    FIELDS(_vertices, _triangles, _uv, _offsets, _uv1, _uv2)

    Mesh& getShareMesh() const; // a new mesh, which the caller owns
};

// In the texture, an animation's frames follow one another. A frame holds the upper three rows of each bone's matrix,
// one row to a pixel.
class ASkeletonGpuData : public DataAsset {
    TYPE(ASkeletonGpuData, DataAsset)
public:
    static constexpr int PixelsPerBone = 3;

    ShareMeshData _shareMeshData;
    int _rootIndex = -1;
    Vector3 _rootMotionPosition;
    Quaternion _rootMotionRotation;
    int _textureWidth = 0, _textureHeight = 0;
    std::vector<SkeletonBoneAnimation> _animations;
    std::vector<SkeletonSlot> _slots;
    int _skeletonLen = 0;           // the number of bones
    std::vector<Vector2> _offsets;  // the texture offset of each skin
    std::vector<uint8_t> _texDatas; // see HalfTexture
    std::vector<SkeletonBone> _skeleton;

    ShareMeshData& shareMeshData() { return _shareMeshData; }
    std::vector<SkeletonBoneAnimation>& animations() { return _animations; }
    std::vector<SkeletonSlot>& slots() { return _slots; }
    std::vector<SkeletonBone>& skeleton() { return _skeleton; }

    [[nodiscard]] std::string FindDamage() const; // empty if it can be played

    FIELDS(_shareMeshData, _rootIndex, _rootMotionPosition, _rootMotionRotation, _textureWidth, _textureHeight,
        _animations, _slots, _skeletonLen, _offsets, _texDatas, _skeleton)
};

class SkeletonGpuData : public ASkeletonGpuData {
    TYPE(SkeletonGpuData, ASkeletonGpuData)
};

// ---- The CPU form

// One key frame. It builds a mesh for each skin when that is first shown.
struct AnimMeshData {
    std::vector<Vector3> _vertices;
    FIELDS(_vertices)

    // A skin that is not below `maxSkin` uses the mesh of skin 0.
    Mesh& getMesh(const std::vector<uint32_t>& trianges, const std::vector<Vector2>& uv, uint8_t skin, uint8_t maxSkin);
    void dirtyMesh(); // every mesh is filled again at its next use
    void clearMesh();

private:
    struct SkinMesh {
        Ref<Mesh> mesh;
        bool isFilled = false;
    };
    std::vector<SkinMesh> m_mesh;
};

struct AnimFrameData : ISkinAnimData {
    std::string _name;
    int _keyFrameCount = 0;
    float _speed = 1; // at 1, 30 key frames a second
    bool _loop = false;
    std::vector<AnimMeshData> _frames;
    FIELDS(_name, _keyFrameCount, _speed, _loop, _frames)

    void dirtyMesh();
    void clearMesh();
};

class ASkeletonCpuData : public DataAsset {
    TYPE(ASkeletonCpuData, DataAsset)
public:
    std::vector<Vector2> _shareUV;
    std::vector<Vector2> _offsets; // the texture offset of each skin
    std::vector<uint32_t> _trianges;
    std::vector<AnimFrameData> _animMeshs;
    std::vector<SkeletonSlot> _slots;

    std::vector<AnimFrameData>& animMeshs() { return _animMeshs; }
    std::vector<SkeletonSlot>& slots() { return _slots; }

    uint8_t getSkinCnt() const { return _offsets.empty() ? 1 : static_cast<uint8_t>(_offsets.size()); }
    const std::vector<Vector2>& getUV(size_t uvindex); // _shareUV for a skin that has no offset
    void dirtyMesh();
    void clearMesh();

    [[nodiscard]] std::string FindDamage() const; // empty if it can be played

    void OnDestroy() override { clearMesh(); }

private:
    std::vector<std::vector<Vector2>> m_uvs; // by skin; empty until requested

    FIELDS(_shareUV, _offsets, _trianges, _animMeshs, _slots)
};

class SkeletonCpuData : public ASkeletonCpuData {
    TYPE(SkeletonCpuData, ASkeletonCpuData)
};

}
