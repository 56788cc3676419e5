#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "framework/module/ATouchInput.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

// Pans an image that is larger than the screen, keeps the screen covered, and glides to rest after the release. It
// stands still during a guide. The image must be anchored at the centre, and the framework needs a TouchInput.
class DragFitImage : public UIEventReceiver, public ITouchInput {
    TYPE(DragFitImage, UIEventReceiver)
public:
    bool Test = false;                          // Unused.
    Ref<UIImage> FitImg;                        // If null, the image on this object.
    std::vector<Ref<Transform>> DragTrasnforms; // What moves: usually the image, and whatever lies on it.
    // A touch pans only if it begins on or below one of these. If there are none, this object must be selected.
    std::vector<Ref<Transform>> DragContains;
    float m_DragInertiaTime = 0.1f, m_DragInertiaMaxValue = 30; // The glide's seconds, and its largest step.
    Vector2 m_imgBorderLimitOffset;                             // The part of the image's size that stays off screen.
    bool bEnableDragInertiaLimit = true;                        // If false, the glide halves its step in each frame.
    Event<> OnTouchEndCallback;
    Event<> OnInertiaEnd; // Raised when the image rests, and then cleared.

    void SetInputTouchEnable(bool enable); // Disabling also moves everything back to where it was when enabled.
    bool CheckOverlap(const Vector2& pos) const;
    void UpdateDragTransformPos(const Vector3& offset);
    void SetPosition(const Vector2& anchoredPosition, const Callback<>& onInertiaEndAction = {}); // Glides there.

    void OnTouchBegin(TouchData touch) override;
    void OnTouchMove(TouchData touch) override;
    void OnTouchEnd(TouchData touch) override;
    void OnTouchWheel(float, Vector2) override {}
    void OnPointerDown(PointerData& pointer) override { m_pPressed = pointer.hit.object; }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { RemoveTouchInput(); }
    void OnPooled() override;
    void OnDestroy() override { RemoveTouchInput(); }
    void LateUpdate() override;

private:
    static constexpr int NoTouch = -1;

    void RemoveTouchInput();
    void ForgetTouch();
    Vector2 AllowedOffset(const Vector2& delta) const;
    void Pan(const Vector2& delta);

    Vector2 m_Velocity, m_refVelocity; // The glide's step in each frame, and the state of its smoothing.
    Vector2 m_Screen;                  // Its size when the borders were last applied.
    int m_nTouchID = NoTouch;
    Vector2 m_LastTouch;
    double m_MoveTime = 0; // When the touch began or last moved.
    bool m_Dragging = false;
    Ref<SceneObject> m_pPressed;
    std::vector<std::pair<Ref<Transform>, Vector3>> m_CacheTransformsStartPos;

    FIELDS(Test, FitImg, DragTrasnforms, DragContains, m_DragInertiaTime, m_imgBorderLimitOffset, m_DragInertiaMaxValue,
        bEnableDragInertiaLimit)
};

}
