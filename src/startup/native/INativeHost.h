#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace morvane {

// The services that the game offers the native library: scene objects, identified by the id that CreateObject returns,
// and key input. Unknown ids are ignored.
class INativeHost {
public:
    virtual ~INativeHost() = default;

    virtual int CreateObject(const std::string& file, const std::string& name) = 0;
    virtual int CreateModel(int model) = 0;
    virtual int CreateScene(
        uint32_t sceneID, const Vector3& position, const Vector3& eulerAngle, const Vector3& scale) = 0;
    virtual void RemoveObject(int guid) = 0;
    virtual bool Contains(int guid) = 0;

    virtual void SetTransform(int guid, const Vector3& position, const Vector3& eulerAngle, const Vector3& scale) = 0;
    virtual void SetPosition(int guid, const Vector3& position) = 0;
    virtual void SetEulerAngle(int guid, const Vector3& eulerAngle) = 0;
    virtual void SetDirection(int guid, const Vector3& direction, const Vector3& up) = 0;
    virtual void SetScale(int guid, const Vector3& scale) = 0;
    virtual void SetVisible(int guid, bool isVisible) = 0;

    virtual void PlayAnimation(int guid, int animation, float blendDuration, float blendOffset, int layer) = 0;
    virtual void PauseAnimation(int guid, bool isPaused) = 0;
    virtual void SpeedAnimation(int guid, float speed) = 0;

    virtual bool GetKeyDown(int key) = 0; // Pressed in this frame.
    virtual bool GetKeyUp(int key) = 0;   // Released in this frame.
};

}
