#pragma once

#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/ModuleManager.h"
#include "startup/native/FileSystem.h"
#include "startup/native/GameDelegate.h"

#include "TempFolder.h"

#include <doctest/doctest.h>

namespace morvane {

// A main framework and its host, with nothing in them but a file system.
class LoaderHost : public Component, public IFrameworkCore {
    TYPE(LoaderHost, Component)
public:
    void Update() override { ModuleManager::getInstance().Update(theClock.deltaTime); }

    bool IsEditor() const override { return false; }
    EFileSystemType GetFileStreamType() const override { return {}; }
    int GetMaxThread() const override { return 1; }
    RoutineRef BeginCoroutine(Routine cortuine) override { return StartRoutine(std::move(cortuine)); }
    void EndCoroutine(const RoutineRef& cortuine) override { StopRoutine(cortuine); }
    void EndAllCoroutine() override { StopAllRoutines(); }
    ActionSystemConfig* GetActionSystemConfig() override { return nullptr; }
};
class LoaderGame : public AFrameworkBase {
    TYPE(LoaderGame, AFrameworkBase)
public:
    void Join(AFileSystem& files) {
        m_pFileSystem = &files;
        files.Init(this);
    }
    Transform* GetCameraControllerTransform() override { return nullptr; }

protected:
    bool OnAwake(IFrameworkCore*) override { return true; }
    bool OnInitResource(IFrameworkCore*) override { return true; }
    void OnStart(IFrameworkCore*) override {}
    void OnDestroy() override {}
    void OnInnerRegisterFunction(IUserData*, int) override {}
    void OnInnerUnRegisterFunction(IUserData*, int) override {}
};

// Authored content, packed and opened, with the game running on it.
//
//     Loader loader;
//     loader.Write("Assets/Hero/Name.txt", "Knight");
//     loader.Start(isPacked);
//     FileSystemUtil::ReadFile("Assets/Hero/Name.txt", ...);    loader.Run(1);
class Loader : public Tracked {
public:
    Loader();
    ~Loader();

    void Write(const std::string& path, const std::string& text) { WriteFile(folder / "content/" + path, text); }
    void Pack(bool isPacked);                                   // the content of the program
    void PackUpdate(const std::string& version, bool isPacked); // and as if it was downloaded
    void Open(bool isPacked);
    void Join(); // puts the file system into a main framework
    void Start(bool isPacked) { Pack(isPacked), Open(isPacked), Join(); }

    void Run(int frames, float seconds = 0.1f);
    std::string Read(const std::string& path); // loads a text and frees it again; "-" if there is none

    TempFolder folder;
    log::Capture log;
    int packageCount = 0;
    std::unique_ptr<FileSystem> files{Create<FileSystem>()};
};

}
