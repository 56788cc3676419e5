#pragma once

#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/PipelineCamera.h"
#include "engine/render/pipeline/Volume.h"
#include "framework/module/IBaseCameraController.h"

namespace morvane {

// A camera path that is being played.
class IPlayableBase {
public:
    virtual ~IPlayableBase() = default;
    virtual bool IsPlaying() const = 0;
    virtual void Stop() = 0;
};

// The game camera with its stack and post-processing. The game's scripts implement it and register it with CameraKit.
class ICameraController : public IBaseCameraController {
public:
    virtual Volume* GetPostProcessVolume() const = 0;
    virtual void SetPostProcess(VolumeProfile* profiler) = 0;
    virtual void UpdateActiveVolume() = 0;
    virtual void SetURPAsset(PipelineAsset* urpAsset) = 0;
    virtual PipelineCamera* GetURPCamera() const = 0; // holds the game camera's stack
    virtual void SetURPCamera(PipelineCamera* camera) = 0;

    // The camera effect and the post-processing settings of a class; null if there are none.
    template<class T> T* GetEffect() { return As<T>(FindEffect(T::type)); }
    template<class T> T* GetPost() { return As<T>(FindPost(T::type)); }

    virtual void SetCameraClearFlag(CameraClear flags, const Color& color) = 0;
    // Puts an extra camera into the stack, after or before the existing ones of that role.
    virtual void AddCameraStack(Camera* pCamera, ECameraType type, bool bAfter) = 0;
    virtual void RemoveCameraStack(Camera* pCamera) = 0;
    virtual void SwapCamera(Camera* camera, Camera* typeCamera) = 0;

    // Returns null if there is no such path.
    virtual IPlayableBase* PlayAniPath(
        int nId, Transform* pTrigger, bool bAbs, float offsetX, float offsetY, float offsetZ) = 0;

protected:
    virtual Object* FindEffect(const TypeInfo& type) = 0;
    virtual Object* FindPost(const TypeInfo& type) = 0;
};

}
