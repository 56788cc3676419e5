#pragma once

#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/Singleton.h"
#include "startup/native/INativeHost.h"

#include <map>
#include <memory>

namespace engine {
class Animator;
}

namespace morvane {

// A scene object created by the native library. It can be moved and animated before its instance has spawned.
class ObjectNode : public Tracked {
public:
    explicit ObjectNode(const std::string& file, std::string strName);
    ~ObjectNode();

    const std::string strName;

    void SetPosition(const Vector3& pos);
    void SetEulerAngle(const Vector3& angle);
    void SetScale(const Vector3& scale);
    void SetVisible(bool bVisible);
    void PauseAnimation(bool bPause);
    void SetAnimSpeed(float speed);
    void PlayAnimation(int animation, float blendDuration, int layer); // `animation` is a state hash, or 0.

private:
    void OnSpawnCallback(InstanceOperiaon& request);
    Animator* GetAnimator() const; // Returns null if there is no animator.

    Ref<AInstanceAble> m_pObject;
    Vector3 m_Position, m_EulerAngle, m_Scale = Vector3::One;
    bool m_bVisible = true, m_bPauseAnimation = false;
    float m_fAnimationSpeed = 1;
    struct {
        int animation = 0, layer = 0;
        float blendDuration = 0;
    } m_TargetAnimation;
};

// Holds the scene objects that the native library has created, by id.
class ObjectManager : public INativeHost, public Singleton<ObjectManager> {
public:
    int CreateObject(const std::string& file, const std::string& name) override;
    int CreateModel(int) override { return 0; } // Models and scenes are not supported.
    int CreateScene(uint32_t, const Vector3&, const Vector3&, const Vector3&) override { return 0; }
    void RemoveObject(int guid) override { m_vNodes.erase(guid); }
    void RemoveScene(int guid) { RemoveObject(guid); }
    bool Contains(int guid) override { return m_vNodes.contains(guid); }
    void Clear() { m_vNodes.clear(); }   // Ids are not reused.
    void Update(float /*fFrameTime*/) {} // Nodes have no per-frame work.

    void SetTransform(int guid, const Vector3& pos, const Vector3& euler, const Vector3& scale) override;
    void SetPosition(int guid, const Vector3& pos) override;
    void SetEulerAngle(int guid, const Vector3& angle) override;
    void SetDirection(int guid, const Vector3& forwad, const Vector3& Up) override;
    void SetScale(int guid, const Vector3& scale) override;
    void SetVisible(int guid, bool visible) override;
    // `blendOffset` is ignored: the animation always plays from its start.
    void PlayAnimation(int guid, int animation, float blendDuration, float blendOffset, int layer) override;
    void PauseAnimation(int guid, bool bPause) override;
    void SpeedAnimation(int guid, float speed) override;

    bool GetKeyDown(int key) override;
    bool GetKeyUp(int key) override;

private:
    template<class... Args> void CallNode(int guid, void (ObjectNode::*method)(Args...), const auto&... args);

    int m_GeneID = 1;
    std::map<int, std::unique_ptr<ObjectNode>> m_vNodes;
};

}
