#pragma once

#include "framework/filesystem/Asset.h"
#include "startup/host/GameFramework.h"

namespace morvane {

// The framework of the sample game: greets its player with a text of the content, and ends.
class SampleGame : public GameFramework {
    TYPE(SampleGame, GameFramework)
protected:
    void OnStart(IFrameworkCore* plusSetting) override;
    void InnerUpdate(float fFrame) override;

private:
    void OnGreeting(AssetOperiaon& request);
};

}
