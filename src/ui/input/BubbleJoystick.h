#pragma once

#include "core/Engine.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// A floating joystick: appears where the player presses outside the UI, as a bubble that stretches toward the finger.
class BubbleJoystick : public UIImage {
    TYPE(BubbleJoystick, UIImage)
public:
    // Called in every frame of a press and at every release: is it pressed, the current point, the point of the press.
    // The points are in screen pixels.
    using Listener = Callback<bool, Vector3, Vector3>;

    float dragMaxDistance = 400; // In screen pixels.
    int subDivision = 36;        // The segments along the bubble. Below 3 it does not stretch.
    Ref<UIRect> rockerHandle;    // The knob; optional.

    void AddCallback(const Listener& action) { m_OnJoystick.Add(action); }
    void RemoveCallback(const Tracked* owner) { m_OnJoystick.Remove(owner); }
    void ClearCallbacks() { m_OnJoystick.Clear(); }

    void Awake() override;
    void Update() override;
    void OnDisable() override;
    void OnPooled() override;
    void OnPopulateMesh(MeshBuilder& mesh) override;

private:
    void Press(const Vector2& position, int touch);
    void Follow(const Vector2& position);
    void Release();
    void ShowKnob(bool isShown);

    bool m_bPress = false;
    int m_nTouch = -1; // the finger that steers
    Vector3 m_LastPress, m_CurPress;
    Event<bool, Vector3, Vector3> m_OnJoystick;

    FIELDS(dragMaxDistance, subDivision, rockerHandle)
};

}
