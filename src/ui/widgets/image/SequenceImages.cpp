/*
 * Flips an image through a list of frames on a timer. Update passes the clock's step to
 * ForceUpdate, which collects time in m_fDelta, moves the index and hands it to SetSprite, where
 * the two images differ in what they show. An image taken from a pool starts over through OnReuse,
 * which resets the playback before Begin looks at AutoPlay.
 */
#include "ui/widgets/image/SequenceImages.h"

#include "engine/base/FindAt.h"

#include <algorithm>

namespace morvane {

REGISTER(SequenceImage)
REGISTER(SequenceRawImage)

void FlipBook::ReadFps() { m_fInvFps = Fps > 0 ? 1.0f / static_cast<float>(Fps) : DefaultFrameTime; }

void FlipBook::Play(bool isForward) {
    ReadFps();
    m_bIsPlaying = true;
    m_bFoward = isForward;
}

// The owner may have begun to play it already.
void FlipBook::Begin() {
    ReadFps();
    if (AutoPlay && !m_bIsPlaying) PlayFoward();
}

void FlipBook::BeginAgain() {
    m_nCurFrame = 0;
    m_fDelta = 0;
    m_bFoward = true;
    m_bIsPlaying = false;
    Begin();
}

void FlipBook::ShowFirst() {
    m_nCurFrame = 0;
    SetSprite(0);
}

void FlipBook::Rewind() {
    ShowFirst();
    PlayFoward();
}

void FlipBook::Stop() {
    ShowFirst();
    Pause();
}

void FlipBook::ForceUpdate(float deltaTime) {
    const int count = FrameCount();
    if (!m_bIsPlaying || count == 0) return;

    m_fDelta += deltaTime;
    if (m_fDelta < m_fInvFps) return;
    // The surplus is dropped: at 10 Fps, steps of 0.06 s change the frame every 0.12 s.
    m_fDelta = 0;

    // Without a loop, the index rests just outside the list.
    m_nCurFrame = std::clamp(m_nCurFrame + (m_bFoward ? 1 : -1), -1, count);
    if (m_nCurFrame < 0 || m_nCurFrame == count) {
        // With 3 frames, forward play pauses at index 3 while frame 2 stays shown; PlayBack then
        // goes on from 2.
        if (!bLoop) return Pause();
        m_nCurFrame = m_nCurFrame < 0 ? count - 1 : 0;
    }
    SetSprite(m_nCurFrame);
}

void SequenceImage::SetSprite(int frame) {
    if (const Ref<Sprite>* shown = FindAt(vFrames, frame)) SetOverrideSprite(shown->Get());
}

void SequenceImage::OnReuse() {
    ShowFirst();
    BeginAgain();
}

void SequenceRawImage::Awake() {
    m_OwnTexture = GetTexture();
    m_OwnUVRect = UVRect();
}

void SequenceRawImage::OnReuse() {
    SetTexture(m_OwnTexture.Get());
    SetUVRect(m_OwnUVRect);
    BeginAgain();
}

void SequenceRawImage::SetSprite(int frame) {
    if (!FindAt(vFrames, frame)) return;

    const Frame shown = vFrames[frame];
    SetTexture(shown.texture.Get());
    SetUVRect(shown.rect);
}

}
