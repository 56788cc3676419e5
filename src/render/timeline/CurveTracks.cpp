/*
 * Samples a clip's curve in each processed frame and writes the result to the engine's time scale
 * or to the camera controller. The tracks pass themselves to their clips first, because the
 * behaviours do nothing without a track.
 */
#include "render/timeline/CurveTracks.h"

#include "engine/scene/Clock.h"
#include "render/camera/CameraKit.h"

#include <algorithm>
#include <cmath>

namespace morvane {

REGISTER(CurveBehaviour)
REGISTER(CurveClip)
REGISTER(TimeScalerTrackAsset)
REGISTER(PlayableTimeScaler)
REGISTER(PlayableTimeScalerAsset)
REGISTER(CameraFovTrackAsset)
REGISTER(PlayableCameraFov)
REGISTER(PlayableCameraFovAsset)

std::optional<float> CurveBehaviour::Sample(double span) const {
    if (m_Curve.keys.empty()) return std::nullopt;

    // With a span of 4, time 1 reads the curve at 0.25 and time 5 reads it at 1. A span of 0 also
    // reads it at 1, which avoids the division.
    const float value = m_Curve.Evaluate(span > 0 ? static_cast<float>(std::clamp(Time() / span, 0.0, 1.0)) : 1);
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

void CurveClip::Reset(TimelineTrack* pTrackAssets) {
    m_pTrackAssets = pTrackAssets;
    if (m_pBehaviour) m_pBehaviour->SetTrackAsset(pTrackAssets);
}

std::unique_ptr<ClipBehaviour> CurveClip::Adopt(CurveBehaviour* behaviour) {
    m_pBehaviour = behaviour;
    // The behaviour takes its own copy, so later edits of mCurve wait for the next run.
    behaviour->SetCurve(mCurve);
    behaviour->SetTrackAsset(m_pTrackAssets.Get());
    return std::unique_ptr<ClipBehaviour>(behaviour);
}

// ---- Time scale

std::unique_ptr<ClipBehaviour> TimeScalerTrackAsset::CreatePlayable(TimelineClip& clip) {
    if (auto* asset = As<PlayableTimeScalerAsset>(&clip)) asset->Reset(this);
    return Base::CreatePlayable(clip);
}

void PlayableTimeScaler::ProcessFrame(EngineObject*) {
    // Without a sample the present scale is written back unchanged.
    if (GetTrackAsset() && Time() > 0) theClock.timeScale = Sample(Duration()).value_or(theClock.timeScale);
}

// ---- Field of view

std::unique_ptr<ClipBehaviour> CameraFovTrackAsset::CreatePlayable(TimelineClip& clip) {
    if (auto* asset = As<PlayableCameraFovAsset>(&clip)) asset->Reset(this);
    return Base::CreatePlayable(clip);
}

void PlayableCameraFov::ResetTimeScale() { theClock.timeScale = 1; }

void PlayableCameraFov::ProcessFrame(EngineObject*) {
    const TimelineTrack* track = GetTrackAsset();
    if (!track || !CameraKit::cameraController) return;

    if (const std::optional<float> fov = Sample(track->End() - track->Start()))
        CameraKit::cameraController->UpdateFov(*fov);
}

}
