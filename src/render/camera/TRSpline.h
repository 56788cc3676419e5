#pragma once

#include "core/Engine.h"
#include "engine/scene/Transform.h"

#include <span>

namespace morvane {

// Moves and turns a transform along cubic Bezier segments through key frames. Each key's time is its distance along the
// straight lines between the keys, divided by the speed.
class TRSpline {
public:
    struct KeyFrame {
        Vector3 position;
        Quaternion rotation;
        Vector3 outTan, inTan; // the control points that leave and enter this key, relative to its position
        FIELDS(position, rotation, outTan, inTan)

        static const KeyFrame Epsilon; // stands for a missing key
    };
    struct RuntimeFrame {
        float time = 0;
        KeyFrame keyFrame;
    };

    // Starts a new path. Does nothing with fewer than two keys or without speed. Drops keys that repeat a position.
    void SetKeys(float speed, std::span<const KeyFrame> keys);
    void Clear();
    bool IsValid() const { return !m_Keys.empty(); }
    KeyFrame GetKeyByIndex(int index) const;
    KeyFrame GetLastKey() const { return GetKeyByIndex(static_cast<int>(m_Keys.size()) - 1); }

    bool Evaluate(float time, Vector3& position, Quaternion& rotation) const; // false without keys
    // Returns whether it placed the transform. The call that passes the end also clears the spline.
    bool Update(Transform* transform, float frameTime);

private:
    float m_fDelta = 0, m_fDuration = 0;
    std::vector<RuntimeFrame> m_Keys;
};

}
