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

// Authored content, packed and opened, with the game running on it.
//
//     Loader loader;
//     loader.Write("Assets/Hero/Name.txt", "Knight");
//     loader.Start(isPacked);
//     FileSystemUtil::ReadFile("Assets/Hero/Name.txt", ...);    loader.Run(1);
class Loader : public Tracked {
public:
    Loader();

    void Write(const std::string& path, const std::string& text) { WriteFileOrThrow(folder / "content/" + path, text); }
    void Pack(bool isPacked);                                   // the content of the program
    void PackUpdate(const std::string& version, bool isPacked); // and as if it was downloaded
    void Open(bool isPacked);
    void Join(); // puts the file system into a main framework
    void Start(bool isPacked) { Pack(isPacked), Open(isPacked), Join(); }

    void Run(int frames, float seconds = 0.1f) { game.Run(frames, seconds); }
    std::string Read(const std::string& path); // loads a text and frees it again; "-" if there is none

    TempFolder folder;
    log::Capture log;
    int packageCount = 0;
    SmallGame game;
    std::unique_ptr<FileSystem>& files = game.files;
};

}
