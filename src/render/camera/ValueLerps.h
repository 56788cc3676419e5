#pragma once

#include "core/Engine.h"
#include "engine/math/Color.h"

namespace morvane {

// A value that eases towards a target: each update covers the fraction `fFactor` * time of the remaining distance.
// In a ping-pong it travels to the target once and then returns to the value it started from.
template<class T> struct PingpongLerp {
    T value{}, toValue{};
    float fFactor = 0;

    void Reset() {
        *this = {};
        fFactor = 1;
    }

    // Jumps to the target.
    void Blance() {
        value = toValue;
        m_bPingpong = false;
    }

    // Remembers the current value as the return point. Ignored while a ping-pong runs.
    void SetPingpong(bool pingpong) {
        if (m_bPingpong || !pingpong) return;
        m_bPingpong = true;
        m_pingpongLock = value;
    }

protected:
    static constexpr float TurnTolerance = 0.1f;

    void Approach(float fTime) { value = Lerp(value, toValue, Clamp01(fFactor * fTime)); }

    void TurnBack() {
        if (!m_bPingpong) return;
        value = toValue;
        toValue = m_pingpongLock;
        m_bPingpong = false;
    }

private:
    T m_pingpongLock{};
    bool m_bPingpong = false;
};

struct FloatLerp : PingpongLerp<float> {
    void Update(float fTime);
    bool IsArrived(float factor) const;
};

struct Vector3Lerp : PingpongLerp<Vector3> {
    void Update(float fTime);
    bool IsArrived(int axis, float factor) const; // axis 0, 1 or 2; any other number tests all three
};

struct ColorLerp {
    Color value = Color::Clear, toValue = Color::Clear;
    float fFactor = 0;

    void Reset() { *this = {Color::Black, Color::Black, 1}; }
    void Update(float fTime) { value = Lerp(value, toValue, Clamp01(fFactor * fTime)); }
    void Blance() { value = toValue; }
};

}
