#pragma once

#include "SmallGame.h"

#include <string>

using namespace morvane;

inline std::string trace; // what was called, in order: "a b c "
inline void Trace(std::string_view what) { trace.append(what).append(" "); }
inline std::string TakeTrace() { return std::exchange(trace, {}); }

// A framework that traces its own calls.
class Game : public AFrameworkBase {
    TYPE(Game, AFrameworkBase)
public:
    bool canInit = true;

    Transform* GetCameraControllerTransform() override { return nullptr; }

protected:
    bool OnAwake(IFrameworkCore*) override {
        Trace("OnAwake");
        return true;
    }
    bool OnInitResource(IFrameworkCore*) override {
        Trace("OnInitResource");
        return canInit;
    }
    void OnStart(IFrameworkCore*) override { Trace("OnStart"); }
    void OnDestroy() override { Trace("OnDestroy"); }
    void InnerUpdate(float) override { Trace("InnerUpdate"); }
    void InnerFixedUpdate(float) override { Trace("InnerFixedUpdate"); }
    void InnerLateUpdate(float) override { Trace("InnerLateUpdate"); }
    void OnInnerRegisterFunction(IUserData*, int) override {}
    void OnInnerUnRegisterFunction(IUserData*, int) override {}
};

template<class T> std::unique_ptr<T> Make() { return std::unique_ptr<T>(Create<T>()); }

// Sets up the engine and starts a Game as the main framework.
Game& StartGame();
