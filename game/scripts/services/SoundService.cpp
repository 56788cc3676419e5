#include "services/SoundService.h"

#include "config/sound/AudioManager.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(SoundTable)
REGISTER(SoundService)

static constexpr int SignalGroup = 1; // Has a higher order than group 0, where all other tracks are.

void SoundService::Awake() {
    held.Load("Assets/Sound/Bank.asset");
    table = held.Load<SoundTable>("Assets/Sound/Table.asset");
}

void SoundService::OnDestroy() {
    DestroyLater(soundSystem.Get());
    held.Release();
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
    constexpr float FadeTime = 1;

    // By itself, a track replaces only those of its own kind, clips or events.
    if (sound >= ESound::TownMusic) AudioUtil::FadeOutALLBGs(FadeTime);
    return AudioUtil::PlayID(static_cast<uint32_t>(sound), source);
}

// Only tracks count into a mixer group, so the horn is a track, with a fade too short to hear.
ISound* SoundService::PlayHorn() {
    static const AnimationCurve quickFade = AnimationCurve::Linear(0, 0, 0.05f, 1);
    return AudioUtil::MixBG("Assets/Sound/Horn.wav", &quickFade, false, {}, SignalGroup);
}

}
