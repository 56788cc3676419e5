#pragma once

#include "core/Engine.h"
#include "engine/render/Sprite.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIRawImage.h"

// Images that flip through a list of frames.

namespace morvane {

// The playback that both kinds of image share. It advances by at most one frame per step.
class FlipBook {
public:
    bool AutoPlay = false; // plays forward from the start
    bool bLoop = true;
    int Fps = 30;

    virtual int FrameCount() const = 0;
    virtual void SetSprite(int frame) = 0; // ignores an index outside the list

    void PlayFoward() { Play(true); }
    void PlayBack() { Play(false); }
    void Rewind(); // also plays forward
    void Stop();   // shows the first frame
    void Pause() { m_bIsPlaying = false; }
    void Resume() { m_bIsPlaying = true; }
    void ForceUpdate(float deltaTime);

protected:
    ~FlipBook() = default;
    void Begin();
    void BeginAgain(); // for a further use of a pooled image
    void ShowFirst();

private:
    static constexpr float DefaultFrameTime = 0.03333f;

    void ReadFps();
    void Play(bool isForward);

    int m_nCurFrame = 0;
    float m_fDelta = 0, m_fInvFps = DefaultFrameTime;
    bool m_bIsPlaying = false, m_bFoward = true;
};

// Shows its frames as the image's override sprite.
class SequenceImage : public UIImage, public FlipBook {
    TYPE(SequenceImage, UIImage)
public:
    std::vector<Ref<Sprite>> vFrames;

    int FrameCount() const override { return static_cast<int>(vFrames.size()); }
    void SetSprite(int frame) override;
    using UIImage::SetSprite;

    void Awake() override { ShowFirst(); }
    void Start() override { Begin(); }
    void OnReuse() override;
    void Update() override { ForceUpdate(theClock.deltaTime); }

    FIELDS(vFrames, AutoPlay, bLoop, Fps)
};

// Shows regions of textures. Until the first change of frame it keeps its own texture.
class SequenceRawImage : public UIRawImage, public FlipBook {
    TYPE(SequenceRawImage, UIRawImage)
public:
    struct Frame {
        Ref<Texture2D> texture;
        Rect rect{0, 0, 1, 1}; // texture coordinates
        FIELDS(texture, rect)
    };
    std::vector<Frame> vFrames;

    int FrameCount() const override { return static_cast<int>(vFrames.size()); }
    void SetSprite(int frame) override;

    void Awake() override;
    void Start() override { Begin(); }
    void OnReuse() override;
    void Update() override { ForceUpdate(theClock.deltaTime); }

private:
    Ref<Texture> m_OwnTexture;
    Rect m_OwnUVRect;

    FIELDS(vFrames, AutoPlay, bLoop, Fps)
};

}
