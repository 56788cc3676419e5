#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

#include <memory>

namespace morvane {

// Gets the value of a curve, whether this is the last call, and the data it was given; true ends the curve.
using CurveFuncHanlder = Callback<float, bool, const UserData&>;

// Plays curves by name: each frame, somebody gets its value.
//
//     factory->Play("shake", {curve, curve.Length(), 1, {this, &Lamp::OnShake}});
class CurveFactory : public AModule, public IUpdate {
    TYPE(CurveFactory, AModule)
public:
    struct CurveData {
        AnimationCurve curve;
        float duration = 0; // seconds
        int loop = 0;       // it ends in that frame after its end; 0: goes on, from the beginning if the curve repeats
        CurveFuncHanlder onCallback;
        UserData userParam = {};
        bool timeScale = true; // or as fast as the real time
        float running = 0;

        bool Update(); // false: it has ended
    };

    void Play(const std::string& name, CurveData data); // in place of another one of that name
    void Stop(std::string_view name);

    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrameTime) override;

private:
    struct Entry {
        std::string name;
        CurveData data;
    };
    std::vector<std::unique_ptr<Entry>> m_vDatas; // in the order they came
};

}
