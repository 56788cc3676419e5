// What several examples share: printing, loading, a little scenery, and drawing.
#pragma once

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Light.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "Loading.h"
#include "SmallGame.h"

#include <cstdio>
#include <stdexcept>

namespace morvane {

// Prints a line with the real time since the start.
inline void Tell(const std::string& text) { std::printf("%5.2f s  %s\n", theClock.unscaledTime, text.c_str()); }

// Drops the log's Info messages, which would interrupt the example's own output.
inline void LogOnlyProblems() {
    log::SetSink([](LogLevel level, std::string_view message) {
        if (level != LogLevel::Info) std::fprintf(stderr, "%s\n", std::string(message).c_str());
    });
}

// Loads an asset below Assets/, and keeps it for the rest of the run. Throws if it is missing.
template<class T> T& Load(const std::string& path) {
    T* object = LoadNow<T>("Assets/" + path, true);
    if (!object) throw std::runtime_error("the example needs Assets/" + path);
    return *object;
}

inline Light& AddSun(const Vector3& eulerAngles, float intensity = 1) {
    auto& sun = Scenes::Active().Add("sun").Add<Light>();
    sun.intensity = intensity;
    sun.GetTransform().SetEulerAngles(eulerAngles);
    return sun;
}

// Steps the game until a routine, such as a gesture of the scripted Player, has ended.
inline void RunToEnd(SmallGame& game, Routine routine) {
    const RoutineRef running = game.Framework<GameFramework>().StartCoroutine(std::move(routine));
    while (running) game.Run(1);
}

// Paints what the cameras drew in the last frame. Set theFrameLog.isOn before that frame. Give a size if the
// game has quality tiers, since they change the screen's.
inline Image PaintFrame(int width = theScreen.width, int height = theScreen.height) {
    Image image(width, height);
    FramePainter().Paint(image);
    return image;
}

// Paints only the canvases.
inline Image PaintUI() {
    Image image(theScreen.width, theScreen.height);
    CanvasPainter().Paint(image);
    return image;
}

}
