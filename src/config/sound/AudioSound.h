#pragma once

#include "config/sound/ASound.h"

namespace engine {
class AudioSource;
}

namespace morvane {

class Asset;
class AssetOperiaon;

// A sound that plays a clip on an audio source. The clip is either loaded from a file, after which the sound is
// prepared, or handed over by the caller: such a sound is never prepared, and the global volume does not scale it.
class AudioSound final : public ASound {
public:
    std::string strKey;
    Ref<AssetOperiaon> pRequest; // while the file is loading
    Ref<Asset> pAsset;           // holds a reference
    Ref<AudioSource> audioer;
    bool prepare = false;
    bool isPause = false;

    float Get3DRatio() const override;
    bool UpdateVolume(bool bForce, bool bClose) override;
    bool Step(float fDeltaTime) override;

    void Stop() override;                // also before the clip has loaded
    void Destroy(bool isClear) override; // with isClear, gives back the source and the asset
    void Pause(bool bPause) override;
    bool IsPlaying() const override;
    bool IsPause() const override { return isPause; }

    const std::string& Key() const override { return strKey; }
    bool HasEnded() const override;
    bool IsManaged() const override { return prepare || !audioer; }
    bool HasLostTransform() const { return bUseFollow && !pFollow; }
    float SourceVolume() const; // 0 without a source

    static constexpr float AssetReleaseDelay = 60;

private:
    void WriteVolume(bool bClose) override;
};

}
