#pragma once

#include "engine/scene/Component.h"
#include "framework/module/ModuleManager.h"

#include <string>

using namespace morvane;

inline std::string trace; // what was called, in order: "a b c "
inline void Trace(std::string_view what) { trace.append(what).append(" "); }
inline std::string TakeTrace() { return std::exchange(trace, {}); }

// The host of the tests: gives the frameworks the engine's frames.
class Host : public Component, public IFrameworkCore {
    TYPE(Host, Component)
public:
    int threads = 4;

    void FixedUpdate() override { ModuleManager::getInstance().FixedUpdate(theClock.fixedDeltaTime); }
    void Update() override { ModuleManager::getInstance().Update(theClock.deltaTime); }
    void LateUpdate() override { ModuleManager::getInstance().LateUpdate(theClock.deltaTime); }

    bool IsEditor() const override { return false; }
    EFileSystemType GetFileStreamType() const override { return {}; }
    int GetMaxThread() const override { return threads; }
    RoutineRef BeginCoroutine(Routine cortuine) override { return StartRoutine(std::move(cortuine)); }
    void EndCoroutine(const RoutineRef& cortuine) override { StopRoutine(cortuine); }
    void EndAllCoroutine() override { StopAllRoutines(); }
    ActionSystemConfig* GetActionSystemConfig() override { return nullptr; }
};

// A framework that traces its own calls.
class Game : public AFrameworkBase {
    TYPE(Game, AFrameworkBase)
public:
    bool canInit = true;

    Transform* GetCameraControllerTransform() override { return nullptr; }

protected:
    bool OnAwake(IFrameworkCore*) override { return Trace("OnAwake"), true; }
    bool OnInitResource(IFrameworkCore*) override { return Trace("OnInitResource"), canInit; }
    void OnStart(IFrameworkCore*) override { Trace("OnStart"); }
    void OnDestroy() override { Trace("OnDestroy"); }
    void InnerUpdate(float) override { Trace("InnerUpdate"); }
    void InnerFixedUpdate(float) override { Trace("InnerFixedUpdate"); }
    void InnerLateUpdate(float) override { Trace("InnerLateUpdate"); }
    void OnInnerRegisterFunction(IUserData*, int) override {}
    void OnInnerUnRegisterFunction(IUserData*, int) override {}
};

template<class T> std::unique_ptr<T> Make() { return std::unique_ptr<T>(Create<T>()); }

// Wakes and starts a Game as the main framework, with an engine around it.
Game& StartGame();
