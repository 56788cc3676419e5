/*
 * Turns a play position into what one renderer shows. SetFrameBones sorts the data into the GPU or
 * the CPU asset, and the animation lookups go by which of them is set. ForceUpdate then either
 * gives the mesh filter the ready mesh of a key frame, or sends the shader a frame number for the
 * one shared mesh. The index, skin and time belong to the agent and outlast a change of data;
 * Restart resets them.
 */
#include "render/skinning/CGpuSkinMeshAgent.h"

#include "engine/base/Assign.h"
#include "engine/base/FindAt.h"
#include "render/skinning/CGpuSharePropertyID.h"

#include <utility>

namespace morvane {

using SkinIds = CGpuSharePropertyID;

// ---- Data

void CGpuSkinMeshAgent::Destroy() {
    m_pGpuAsset = nullptr;
    m_pCpuAsset = nullptr;
    // The member is emptied before the release, so a second Destroy cannot release twice, and the
    // local pointer keeps the data alive during the call.
    if (const auto data = std::exchange(m_FrameData, nullptr)) data->release();
}

void CGpuSkinMeshAgent::SetFrameBones(std::shared_ptr<SkinFrameData> frames, ESkinType type) {
    if (frames != m_FrameData) Destroy();
    m_FrameData = std::move(frames);

    // The wanted form must match the class of the data. If it does not, both assets stay null and
    // nothing is played, though the data is held and later released.
    auto* bones = type == ESkinType::GpuArray ? dynamic_cast<SkinFrameBoneData*>(m_FrameData.get()) : nullptr;
    auto* meshes = type == ESkinType::CpuData ? dynamic_cast<SkinFrameMeshData*>(m_FrameData.get()) : nullptr;
    m_pGpuAsset = bones ? bones->boneAnimations.Get() : nullptr;
    m_pCpuAsset = meshes ? meshes->animations.Get() : nullptr;
    if (!m_pMeshRender || !m_pMeshFilter) return;

    if (m_pGpuAsset) SetUpGpuForm(*bones);
    if (m_pCpuAsset) m_pMeshRender->SetSharedMaterial(meshes->getShareMat(cpuTexture.Get()));
    // ApplyTexture leaves a texture that is already set, so the old one has to go first.
    DropTexture();
    ApplyTexture();
}

void CGpuSkinMeshAgent::SetUpGpuForm(SkinFrameBoneData& bones) {
    constexpr size_t LeastSkins = 5;
    Material* material = bones.getShareMat();
    m_pMeshRender->SetSharedMaterial(material);
    m_pMeshFilter->sharedMesh = bones.getShareMesh();
    if (!material) return;

    std::vector<Vector4> skins;
    for (const Vector2& offset : bones.getSkins()) skins.push_back({offset.x, offset.y});
    // The list gets at least five entries: two offsets gain three default ones, while six stay
    // six.
    skins.resize(std::max(skins.size(), LeastSkins));

    const ASkeletonGpuData& asset = *m_pGpuAsset;
    material->Set(SkinIds::shaderPropID_GPUSkinning_SKINS, skins);
    material->Set(SkinIds::shaderPropID_GPUSkinning_TextureMatrix, Ref<Texture>(bones.getAniTex()));
    material->Set(SkinIds::shaderPropID_GPUSkinning_TextureSize_NumPixelsPerFrame,
        Vector4{static_cast<float>(asset._textureWidth), static_cast<float>(asset._textureHeight),
            static_cast<float>(asset._skeletonLen) * ASkeletonGpuData::PixelsPerBone});
}

// It may be that of the other form.
void CGpuSkinMeshAgent::DropTexture() {
    PropertySet others;
    for (const auto& [id, value] : m_pMeshRender->PropertyBlock())
        if (id != SkinIds::shaderPorpID_MainTex) others.Set(id, value);
    m_pMeshRender->SetPropertyBlock(others);
}

// Figures with the same data share a material, but not always a texture. The instance pools empty the block each time
// a figure is reused.
void CGpuSkinMeshAgent::ApplyTexture() {
    const Ref<Texture>& texture = m_pGpuAsset ? gpuTexture : cpuTexture;
    if (texture && !m_pMeshRender->PropertyBlock().Find(SkinIds::shaderPorpID_MainTex))
        m_pMeshRender->SetProperty(SkinIds::shaderPorpID_MainTex, texture);
}

void CGpuSkinMeshAgent::SetSkin(uint8_t skinIndex) {
    if (m_FrameData) m_nSkinIndex = skinIndex;
}

Vector3 CGpuSkinMeshAgent::GetSlot(std::string_view name) const {
    if (m_FrameData)
        for (const SkeletonSlot& slot : m_FrameData->getSlots())
            if (slot._name == name) return slot._pos;
    return {};
}

// ---- Animations

SkeletonBoneAnimation* CGpuSkinMeshAgent::GpuAnimation(int position) const {
    return m_pGpuAsset ? FindAt(m_pGpuAsset->_animations, position) : nullptr;
}

AnimFrameData* CGpuSkinMeshAgent::CpuAnimation(int position) const {
    return m_pCpuAsset ? FindAt(m_pCpuAsset->_animMeshs, position) : nullptr;
}

const ISkinAnimData* CGpuSkinMeshAgent::GetAnimData(int index) const {
    if (index < 1) return nullptr;
    if (const auto* animation = GpuAnimation(index - 1)) return animation;
    return CpuAnimation(index - 1);
}

bool CGpuSkinMeshAgent::IsNamed(int position, std::string_view name) const {
    if (const auto* animation = GpuAnimation(position)) return animation->_animName == name;
    const auto* animation = CpuAnimation(position);
    return animation && animation->_name == name;
}

int CGpuSkinMeshAgent::NameToIndex(std::string_view name) const {
    if (!m_FrameData) return -1;
    // The current animation is tried first, so that of two with one name the playing one wins: at
    // position 2 the result is 3, even if position 0 has the same name.
    if (IsNamed(m_nCurIndex, name)) return m_nCurIndex + 1;

    for (int position = 0; position < GetAnimsCnt(); ++position)
        if (IsNamed(position, name)) return position + 1;
    return 0;
}

bool CGpuSkinMeshAgent::Play(std::string_view name) {
    const int index = NameToIndex(name);
    if (index < 1) return false;

    // A finished animation is still the current one, so naming it again does not replay it;
    // SetPlayNormalTime(0) does.
    if (Assign(m_nCurIndex, index - 1)) m_fPlayTime = 0;
    return true;
}

bool CGpuSkinMeshAgent::PlayByIndex(int index) {
    if (!m_FrameData || index < 1) return false;

    // Without an asset the index stays, and the result tells only whether it was already the
    // current one.
    if (m_pGpuAsset || m_pCpuAsset) m_nCurIndex = index - 1;
    return m_nCurIndex == index - 1;
}

// ---- Time

std::optional<float> CGpuSkinMeshAgent::CurrentLength() const {
    if (const auto* animation = GpuAnimation(m_nCurIndex)) return animation->_length;
    if (const auto* animation = CpuAnimation(m_nCurIndex)) return static_cast<float>(animation->_keyFrameCount);
    return std::nullopt;
}

void CGpuSkinMeshAgent::SetPlayNormalTime(float time) {
    if (const auto length = CurrentLength()) m_fPlayTime = time * *length;
}

void CGpuSkinMeshAgent::SetFixedTime(float time) {
    if (m_FrameData) m_fPlayTime = time;
}

float CGpuSkinMeshAgent::GetNormalizeTime() const {
    const float length = CurrentLength().value_or(0);
    // A looping GPU animation does not wrap its time, so the result can pass 1: 5 seconds into a
    // 2-second loop give 2.5.
    return length > 0 ? m_fPlayTime / length : 0;
}

bool CGpuSkinMeshAgent::bEndAction() const {
    const auto length = CurrentLength();
    return length && m_fPlayTime >= *length;
}

void CGpuSkinMeshAgent::Restart() {
    m_nSkinIndex = 0;
    m_nCurIndex = 0;
    m_fPlayTime = 0;
    m_fSpeed = 1;
}

void CGpuSkinMeshAgent::ForceUpdate(float fFrameTime) {
    if (!m_pMeshRender || !m_pMeshFilter) return;

    ApplyTexture();
    if (m_pCpuAsset) m_FrameData->update();
    if (auto* meshes = CpuAnimation(m_nCurIndex)) StepCpuForm(*meshes, fFrameTime);
    else if (const auto* bones = GpuAnimation(m_nCurIndex)) StepGpuForm(*bones, fFrameTime);
}

void CGpuSkinMeshAgent::StepCpuForm(AnimFrameData& animation, float fFrameTime) {
    constexpr float KeyFramesPerSecond = 30;
    const int count = animation._keyFrameCount;
    // A loop restarts at 0 and drops the excess. Otherwise the time is set back to `count`, not to
    // the last frame, so that bEndAction stays true: with 30 key frames it returns to 30 and shows
    // frame 29.
    if (ToInteger<int>(m_fPlayTime) >= count) m_fPlayTime = animation._loop ? 0 : static_cast<float>(count);

    const int position = std::max(std::min(ToInteger<int>(m_fPlayTime), count - 1), 0);
    if (AnimMeshData* frame = FindAt(animation._frames, position)) {
        ASkeletonCpuData& asset = *m_pCpuAsset;
        m_pMeshFilter->sharedMesh =
            &frame->getMesh(asset._trianges, asset.getUV(m_nSkinIndex), m_nSkinIndex, asset.getSkinCnt());
    }

    // At speed 1, a step of 1/60 second adds half a key frame.
    m_fPlayTime += animation._speed * m_fSpeed * fFrameTime * KeyFramesPerSecond;
}

void CGpuSkinMeshAgent::StepGpuForm(const SkeletonBoneAnimation& animation, float fFrameTime) {
    // At least 1, as the modulo below would otherwise divide by zero.
    const int count = std::max(animation.FrameCount(), 1);
    const int passed = std::max(ToInteger<int>(m_fPlayTime * static_cast<float>(animation._fps)), 0);
    // At 30 frames a second, 1.5 seconds pass 45 frames; of 40 frames a loop shows 5 and a single
    // run 39.
    const int frame = animation._loop ? passed % count : std::min(passed, count - 1);

    // This goes to the renderer and not to the material, which figures with the same data share.
    m_pMeshRender->SetProperty(SkinIds::shaderPorpID_GPUSkinning_FrameIndex_PixelSegmentation,
        Vector4{static_cast<float>(frame), static_cast<float>(animation._pixelSegmentation),
            static_cast<float>(m_nSkinIndex)});
    m_fPlayTime += m_fSpeed * fFrameTime * animation._speed;
}

}
