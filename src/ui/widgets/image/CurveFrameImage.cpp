/*
 * Runs one clock, m_fDelta, and poses each frame's graphic from the shared curves. Update feeds
 * ForceUpdate, which advances the clock, wraps it at GetMaxTime and calls Drive for each frame. A
 * negative clock is a random wait.
 */
#include "ui/widgets/image/CurveFrameImage.h"

#include "engine/render/Sprite.h"
#include "engine/scene/Random.h"
#include "ui/tween/KeepForNextUse.h"

#include <algorithm>

namespace morvane {

REGISTER(CurveFrameImage)

void CurveFrameImage::Awake() {
    if (AutoPlay) Play();
    else Stop();
}

Texture* CurveFrameImage::MainTexture() const { return GetSprite() ? GetSprite()->texture.Get() : &Texture2D::Gray(); }

void CurveFrameImage::Play() {
    // With startRandom 2 the clock may start at -1.5 and reach zero 1.5 seconds later. Calling
    // this while playing draws no new wait.
    if (!m_bIsPlaying && startRandom > 0) m_fDelta = -thePresentationRandom.Range(0.0f, startRandom);
    Resume();
}

void CurveFrameImage::Resume() {
    m_bIsPlaying = true;
    for (const Frame& frame : vFrames) {
        Graphic& graphic = GraphicOf(frame);
        KeepForNextUse(&graphic, EKeptProperty::Color);
        for (const auto kept : {EKeptProperty::Position, EKeptProperty::Scale, EKeptProperty::Rotation})
            KeepForNextUse(&graphic.GetTransform(), kept);
    }
}

void CurveFrameImage::SetPlayTime(float time) {
    if (!m_bIsPlaying || vFrames.empty()) return;

    m_fDelta = time;
    // An advance of zero applies the new time at once and still wraps it at the end of the loop.
    ForceUpdate(0);
}

float CurveFrameImage::GetMaxTime() {
    if (m_fMaxTime >= 0) return m_fMaxTime;

    // The loop must last until the most delayed frame is done: a longest curve of 1 second and a
    // longest lag of 0.3 give 1.3.
    float lag = 0;
    for (const Frame& frame : vFrames) lag = std::max(lag, frame.delta);
    m_fMaxTime = std::max({aplha.Length(), scale.Length(), posX.Length(), posY.Length(), rotate.Length()}) + lag;
    return m_fMaxTime;
}

void CurveFrameImage::ForceUpdate(float deltaTime) {
    if (!m_bIsPlaying || vFrames.empty()) return;

    m_fDelta += deltaTime;
    if (m_fDelta >= GetMaxTime())
        m_fDelta = everyRandom && startRandom > 0 ? -thePresentationRandom.Range(0.0f, startRandom) : 0;

    for (size_t i = 0; i < vFrames.size(); ++i) Drive(vFrames[i]);
}

void CurveFrameImage::OnPooled() {
    Stop();
    m_fDelta = 0;
}

void CurveFrameImage::Drive(Frame frame) {
    // With a lag of 0.3, a clock of 1 samples the curves at 0.7.
    const float time = m_fDelta - frame.delta;
    Graphic& graphic = GraphicOf(frame);
    Transform& pose = graphic.GetTransform();

    if (!rotate.keys.empty()) {
        const Vector3 angles = pose.LocalEulerAngles();
        pose.SetLocalEulerAngles({angles.x, angles.y, rotate.Evaluate(time)});
    }
    // Written even without scale keys, because the frame's own size must still apply. A curve
    // value of 0.5 and a frame scale of 2 give 1.
    pose.SetLocalScale(Vector3::One * ((scale.keys.empty() ? 1 : scale.Evaluate(time)) * frame.scale));
    if (!posX.keys.empty() || !posY.keys.empty())
        pose.SetLocalPosition(localOffset + Vector3{posX.Evaluate(time), posY.Evaluate(time), 0});

    if (!aplha.keys.empty()) {
        Color faded = graphic.GetColor();
        faded.a = aplha.Evaluate(time);
        graphic.SetColor(faded);
    }
}

}
