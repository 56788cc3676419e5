#include "services/SoundService.h"

#include "config/sound/AudioManager.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/FileSystemUtil.h"

#include <utility>

namespace morvane {

REGISTER(SoundTable)
REGISTER(SoundService)

static constexpr int SignalGroup = 1; // Has a higher order than group 0, where all other tracks are.

EngineObject* SoundService::Hold(const std::string& file) {
    Asset* asset = FileSystemUtil::LoadAsset(file, false, true, true);
    if (!asset || !asset->IsValid()) {
        Logger::Error(file + " could not be loaded");
        return nullptr;
    }

    asset->Grab();
    held.push_back(asset);
    return asset->GetOrigin();
}

void SoundService::Awake() {
    Hold("Assets/Sound/Bank.asset");
    table = As<SoundTable>(Hold("Assets/Sound/Table.asset"));
}

void SoundService::OnDestroy() {
    DestroyLater(soundSystem.Get());
    for (const Ref<Asset>& asset : std::exchange(held, {}))
        if (asset) asset->Release(0);
}

AudioManager* SoundService::CreateManager(const SceneObject& prefab) {
    soundSystem = &prefab.Clone();
    return soundSystem->Get<AudioManager>();
}

IDSoundData SoundService::Row(uint32_t id) const {
    if (!table) return IDSoundData::Null;
    auto row = std::ranges::find(table->rows, id, &IDSoundData::id);
    return row == table->rows.end() ? IDSoundData::Null : *row;
}

ISound* SoundService::Play(ESound sound, Transform* source) {
    return AudioUtil::PlayID(static_cast<uint32_t>(sound), source);
}

// Only tracks count into a mixer group, so the horn is a track, with a fade too short to hear.
ISound* SoundService::PlayHorn() {
    static const AnimationCurve quickFade = AnimationCurve::Linear(0, 0, 0.05f, 1);
    return AudioUtil::MixBG("Assets/Sound/Horn.wav", &quickFade, false, {}, SignalGroup);
}

}
