#pragma once

#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/ModuleManager.h"
#include "SmallGame.h"
#include "startup/native/GameDelegate.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

namespace morvane {

// A fixture that packs authored content, opens it and runs a small game on it.
//
//     Loader loader;
//     loader.Write("Assets/Hero/Name.txt", "Knight");
//     loader.Start(isPacked);
//     FileSystemUtil::ReadFile("Assets/Hero/Name.txt", ...);    loader.Run(1);
class Loader : public Tracked {
public:
    Loader();

    static constexpr const char* NamedBundles = R"({"special": ["Assets/Special", "Assets/Mixed/Moved.txt"]})";

    void Write(const std::string& path, const std::string& text) { WriteFileOrThrow(folder / "content/" + path, text); }
    void Pack(bool isPacked); // Packs the shipped content.
    // Packs an update and installs it.
    void PackUpdate(const std::string& version, bool isPacked, const std::string& bundles = NamedBundles);
    void Open(bool isPacked);
    void Join(); // Attaches the file system to a main framework.
    void Start(bool isPacked) {
        Pack(isPacked);
        Open(isPacked);
        Join();
    }

    void Run(int frames, float seconds = 0.1f) { game.Run(frames, seconds); }
    std::string Read(const std::string& path); // Loads and releases a text asset; returns "-" if it is missing.

    TempFolder folder;
    log::Capture log;
    int packageCount = 0;
    SmallGame game;
    std::unique_ptr<FileSystem>& files = game.files;
};

}
