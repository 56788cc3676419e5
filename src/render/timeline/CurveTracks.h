#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/timeline/TimelineTrack.h"

// Tracks whose clips drive a global value along a curve. Neither restores the value when it ends.
namespace morvane {

// Acts only on a track of its own kind, and with a curve that has keys.
class CurveBehaviour : public ClipBehaviour {
    TYPE(CurveBehaviour, ClipBehaviour)
public:
    void SetCurve(const AnimationCurve& curve) { m_Curve = curve; }
    TimelineTrack* GetTrackAsset() const { return m_pTrackAsset.Get(); }
    void SetTrackAsset(TimelineTrack* pPointer) { m_pTrackAsset = pPointer; }

protected:
    // The curve at the clip's time as a fraction of `span`. No value without a curve, or if it is not finite.
    std::optional<float> Sample(double span) const;

private:
    Ref<TimelineTrack> m_pTrackAsset;
    AnimationCurve m_Curve;
};

class CurveClip : public TimelineClip {
    TYPE(CurveClip, TimelineClip)
public:
    AnimationCurve mCurve; // from 0 to 1

    void Reset(TimelineTrack* pTrackAssets);

protected:
    std::unique_ptr<ClipBehaviour> Adopt(CurveBehaviour* behaviour);

private:
    Ref<CurveBehaviour> m_pBehaviour;
    Ref<TimelineTrack> m_pTrackAssets;

    FIELDS(mCurve)
};

// ---- The engine's time scale. A clip wins over the framework, which writes its own scale earlier in every frame. With
// a curve that touches 0, the director needs `useUnscaledTime`.

class TimeScalerTrackAsset : public TimelineTrack {
    TYPE(TimeScalerTrackAsset, TimelineTrack)
public:
    std::unique_ptr<ClipBehaviour> CreatePlayable(TimelineClip& clip) override;
};

class PlayableTimeScaler : public CurveBehaviour {
    TYPE(PlayableTimeScaler, CurveBehaviour)
public:
    void ProcessFrame(EngineObject* bound) override;
};

class PlayableTimeScalerAsset : public CurveClip {
    TYPE(PlayableTimeScalerAsset, CurveClip)
public:
    std::unique_ptr<ClipBehaviour> CreatePlayable() override { return Adopt(Create<PlayableTimeScaler>()); }
};

// ---- The game camera's field of view. A clip's time is measured against the span of its whole track, and the clip
// holds the time scale at 1.

class CameraFovTrackAsset : public TimelineTrack {
    TYPE(CameraFovTrackAsset, TimelineTrack)
public:
    std::unique_ptr<ClipBehaviour> CreatePlayable(TimelineClip& clip) override;
};

class PlayableCameraFov : public CurveBehaviour {
    TYPE(PlayableCameraFov, CurveBehaviour)
public:
    void OnCreate() override { ResetTimeScale(); }
    void OnGraphStart() override { ResetTimeScale(); }
    void OnPlay() override { ResetTimeScale(); }
    void PrepareFrame() override { ResetTimeScale(); }
    void ProcessFrame(EngineObject* bound) override;
    void OnGraphStop() override { ResetTimeScale(); }
    void OnDestroy() override { ResetTimeScale(); }

private:
    static void ResetTimeScale();
};

class PlayableCameraFovAsset : public CurveClip {
    TYPE(PlayableCameraFovAsset, CurveClip)
public:
    std::unique_ptr<ClipBehaviour> CreatePlayable() override { return Adopt(Create<PlayableCameraFov>()); }
};

}
