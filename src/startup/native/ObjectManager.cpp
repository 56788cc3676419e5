/*
 * Gives the native library scene objects by id, although their instances arrive later. Each
 * ObjectNode stores the wanted state in its setters and applies it at once if the instance exists;
 * OnSpawnCallback replays the stored state when it arrives. ObjectManager owns the nodes and
 * routes calls by id through CallNode, which drops unknown ids.
 */
#include "startup/native/ObjectManager.h"

#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"

namespace morvane {

// ---- ObjectNode

ObjectNode::ObjectNode(const std::string& file, std::string strName) : strName(std::move(strName)) {
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true);
    // The node then stays without an instance: its setters only store values, and its id remains
    // valid.
    if (!request) return;

    request->OnCallback = {this, &ObjectNode::OnSpawnCallback}; // The spawn is cancelled if this node is destroyed.
    request->pByParent = ARootsHandler::ActorsRoot();
}

ObjectNode::~ObjectNode() {
    // Must come before the recycling, while the animator can still be reached through the
    // instance.
    if (Animator* animator = GetAnimator()) animator->speed = 1; // The instance will be reused.
    if (m_pObject) m_pObject->RecyleDestroy(2);
}

void ObjectNode::OnSpawnCallback(InstanceOperiaon& request) {
    m_pObject = request.pPoolAble;
    if (!m_pObject) return;

    // Also applies the stored position if the node is visible, which is why there is no separate
    // SetPosition call here.
    SetVisible(m_bVisible);
    SetEulerAngle(m_EulerAngle);
    SetScale(m_Scale);
    SetAnimSpeed(m_fAnimationSpeed);
    PlayAnimation(m_TargetAnimation.animation, m_TargetAnimation.blendDuration, m_TargetAnimation.layer);
}

void ObjectNode::SetPosition(const Vector3& pos) {
    m_Position = pos;
    if (m_pObject && m_bVisible) m_pObject->SetPosition(pos, false); // Hidden instances are parked far away.
}
void ObjectNode::SetEulerAngle(const Vector3& angle) {
    m_EulerAngle = angle;
    if (m_pObject) m_pObject->SetEulerAngle(angle, false);
}
void ObjectNode::SetScale(const Vector3& scale) {
    m_Scale = scale;
    if (m_pObject) m_pObject->SetScale(scale);
}

void ObjectNode::SetVisible(bool bVisible) {
    m_bVisible = bVisible;
    if (!m_pObject) return;
    if (!bVisible) return m_pObject->SetUnActive();

    m_pObject->SetActive();
    // Catches up on moves made while hidden, which were only stored. It must follow the change of
    // m_bVisible, or SetPosition would skip the instance.
    SetPosition(m_Position);
}

Animator* ObjectNode::GetAnimator() const { return m_pObject ? m_pObject->GetBehaviour<Animator>() : nullptr; }

void ObjectNode::PauseAnimation(bool bPause) {
    m_bPauseAnimation = bPause;
    SetAnimSpeed(m_fAnimationSpeed);
}
void ObjectNode::SetAnimSpeed(float speed) {
    m_fAnimationSpeed = speed;
    // A speed set during a pause is kept for later: after SpeedAnimation(2) the animator stays at
    // 0, and ending the pause sets it to 2.
    if (Animator* animator = GetAnimator()) animator->speed = m_bPauseAnimation ? 0 : speed;
}
void ObjectNode::PlayAnimation(int animation, float blendDuration, int layer) {
    // Only the latest request is kept, so of several made before the spawn, even on different
    // layers, just the last one plays.
    m_TargetAnimation = {animation, layer, blendDuration};
    // 0 means no animation: nothing starts, now or at the spawn, and one that is already playing
    // goes on.
    Animator* animator = animation ? GetAnimator() : nullptr;
    if (animator) animator->CrossFadeInFixedTime(static_cast<uint32_t>(animation), blendDuration, layer);
}

// ---- ObjectManager

int ObjectManager::CreateObject(const std::string& file, const std::string& name) {
    // The node is stored under the current id before the counter moves on, so ids are not reused
    // after a removal.
    m_vNodes[m_GeneID] = std::make_unique<ObjectNode>(file, name);
    return m_GeneID++;
}

// The method's parameter types and the arguments are deduced separately, so a Vector3 argument can
// go to a const Vector3& parameter without a mismatch.
template<class... Args>
void ObjectManager::CallNode(int guid, void (ObjectNode::*method)(Args...), const auto&... args) {
    auto node = m_vNodes.find(guid);
    if (node != m_vNodes.end()) (*node->second.*method)(args...);
}

void ObjectManager::SetTransform(int guid, const Vector3& pos, const Vector3& euler, const Vector3& scale) {
    SetPosition(guid, pos);
    SetEulerAngle(guid, euler);
    SetScale(guid, scale);
}
void ObjectManager::SetPosition(int guid, const Vector3& pos) { CallNode(guid, &ObjectNode::SetPosition, pos); }
void ObjectManager::SetEulerAngle(int guid, const Vector3& angle) { CallNode(guid, &ObjectNode::SetEulerAngle, angle); }
void ObjectManager::SetDirection(int guid, const Vector3& forwad, const Vector3& Up) {
    // Stored as Euler angles like any other rotation, so a direction set before the spawn is
    // replayed too, and the last of the two calls wins.
    SetEulerAngle(guid, Quaternion::LookRotation(forwad, Up).EulerAngles());
}
void ObjectManager::SetScale(int guid, const Vector3& scale) { CallNode(guid, &ObjectNode::SetScale, scale); }
void ObjectManager::SetVisible(int guid, bool visible) { CallNode(guid, &ObjectNode::SetVisible, visible); }
void ObjectManager::PlayAnimation(int guid, int animation, float blendDuration, float, int layer) {
    CallNode(guid, &ObjectNode::PlayAnimation, animation, blendDuration, layer);
}
void ObjectManager::PauseAnimation(int guid, bool bPause) { CallNode(guid, &ObjectNode::PauseAnimation, bPause); }
void ObjectManager::SpeedAnimation(int guid, float speed) { CallNode(guid, &ObjectNode::SetAnimSpeed, speed); }

// The library's key numbers must equal the engine's KeyCode values, as they are cast without a
// translation.
bool ObjectManager::GetKeyDown(int key) { return theInput.IsKeyDown(static_cast<KeyCode>(key)); }
bool ObjectManager::GetKeyUp(int key) { return theInput.IsKeyUp(static_cast<KeyCode>(key)); }

}
