#pragma once

#include "core/Engine.h"
#include "engine/scene/Routine.h"

#include <string>

namespace morvane {

enum class EFileSystemType : int;

// Where the action graphs are loaded from; an empty path means the default asset.
struct ActionSystemConfig {
    std::string globalGraphs, graphAssets;
};

// The frameworks' view of the host, a component that exists for the whole run of the game.
struct IFrameworkCore {
    virtual bool IsEditor() const = 0;
    virtual EFileSystemType GetFileStreamType() const = 0;
    virtual int GetMaxThread() const = 0; // the number of job slots

    virtual RoutineRef BeginCoroutine(Routine cortuine) = 0;
    virtual void EndCoroutine(const RoutineRef& cortuine) = 0;
    virtual void EndAllCoroutine() = 0;

    virtual ActionSystemConfig GetActionSystemConfig() = 0;
};

}
