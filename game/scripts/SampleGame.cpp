#include "SampleGame.h"

#include "engine/scene/Engine.h"
#include "framework/filesystem/FileSystemUtil.h"

#include <cstdio>

namespace morvane {

REGISTER(SampleGame)

void SampleGame::OnStart(IFrameworkCore* plusSetting) {
    GameFramework::OnStart(plusSetting);
    FileSystemUtil::AsyncReadFile("Assets/Texts/Greeting.txt", {this, &SampleGame::OnGreeting});
}

void SampleGame::InnerUpdate(float fFrame) {
    FileSystemUtil::Update(fFrame, true); // or nothing would ever load
}

void SampleGame::OnGreeting(AssetOperiaon& request) {
    auto* text = request.GetOrigin<TextAsset>();
    std::printf("Content %s, scripts " GAME_VERSION ", after %.1f s: %s\n", FileSystemUtil::Version().c_str(),
        theClock.time, text ? text->text.c_str() : "no greeting");
    Engine::Quit();
}

}
