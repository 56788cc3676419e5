#pragma once

#include "framework/instance/FollowedTransform.h"
#include "render/camera/ACameraEffect.h"
#include "render/camera/ICameraController.h"
#include "render/camera/TRSpline.h"

#include <optional>

// The sample game's camera effects. CanDo is true while one runs, and so is the result of its Update.
namespace morvane {

// Swings the camera along its own axes.
class ShakeEffect : public ACameraEffect {
    TYPE(ShakeEffect, ACameraEffect)
public:
    // `damping` scales the swing over the shake's progress from 0 to 1; without keys the swing fades evenly.
    void Play(float seconds, const Vector3& intensity, const Vector3& hertz, const AnimationCurve* damping);

    void Stop() override;
    bool CanDo() const override { return time < duration; }
    bool Update(ICameraController* pController, float fFrame) override;

private:
    float time = 0, duration = 0;
    Vector3 swing, frequency, turns; // the turns of each axis's swing so far
    AnimationCurve envelope;
};

// Moves in on a target, stays there and moves back.
class CloseUpEffect : public ACameraEffect {
    TYPE(CloseUpEffect, ACameraEffect)
public:
    struct Shot {
        Vector3 seconds;           // moving in, staying, moving back
        Vector3 lookAt, translate; // the point looked at and the camera's position, relative to the target
        float fov = 0;             // 0 keeps the field of view
    };

    // Follows `target` while it exists. Without one, the target is the point that the camera looks at. Starts from the
    // pose that shows, also if that is another close-up's.
    void Play(const ICameraController& camera, Transform* target, const Shot& newShot);

    void Stop() override;
    bool CanDo() const override { return time < shot.seconds.x + shot.seconds.y + shot.seconds.z; }
    bool Update(ICameraController* pController, float fFrame) override;

private:
    struct View {
        Vector3 position;
        Quaternion rotation;
        float fov = 0;
    };
    static View ViewOf(const ICameraController& camera);
    float Weight() const;

    std::optional<View> interrupted; // what the close-up before has shown last
    FollowedTransform followed;
    Vector3 targetPosition;
    Shot shot;
    float time = 0;
};

// Flies the camera along a spline, and then blends back into the current mode.
class PathEffect : public ACameraEffect, public IPlayableBase {
    TYPE(PathEffect, ACameraEffect)
public:
    struct Path {
        std::vector<TRSpline::KeyFrame> keys;
        float speed = 1;
        float returnSeconds = 1;
    };

    void Play(int pathId, const Path& path, const Vector3& pathOrigin);
    int PathId() const { return id; }

    void Stop() override;
    bool IsPlaying() const override { return spline.IsValid(); }
    bool CanDo() const override { return IsPlaying(); }
    bool Update(ICameraController* pController, float fFrame) override;

private:
    TRSpline spline;
    int id = 0;
    Vector3 origin;
    float returnSeconds = 0;
};

}
