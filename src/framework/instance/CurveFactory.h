#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

#include <memory>

namespace morvane {

// Receives the curve's value, whether this is the last call, and the user data. Returning true stops the curve.
using CurveFuncHanlder = Callback<float, bool, const UserData&>;

// Plays named curves, passing each curve's value to its callback every frame.
//
//     factory->Play("shake", {curve, curve.Length(), 1, {this, &Lamp::OnShake}});
class CurveFactory : public AModule, public IUpdate {
    TYPE(CurveFactory, AModule)
public:
    struct CurveData {
        AnimationCurve curve;
        float duration = 0; // seconds
        int loop = 0;       // stops after this many updates past the duration; 0: never
        CurveFuncHanlder onCallback;
        UserData userParam = {};
        bool timeScale = true; // false: runs on unscaled time
        float running = 0;

        bool Update(); // returns false once the curve has ended
    };

    void Play(const std::string& name, CurveData data); // replaces a curve of the same name
    void Stop(std::string_view name);

    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrameTime) override;

private:
    struct Entry {
        std::string name;
        CurveData data;
    };
    std::vector<std::unique_ptr<Entry>> m_vDatas; // in the order they were started
};

}
