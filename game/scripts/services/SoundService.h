#pragma once

#include "config/sound/SoundData.h"
#include "engine/scene/EngineObject.h"
#include "framework/module/AModule.h"
#include "Loading.h"

namespace engine {
class SceneObject;
class Transform;
}

namespace morvane {

class AudioManager;
class ISound;

// The ids of Assets/Sound/Table.asset. Effects are in group 9, which has no mixer, so that they are never ducked.
// The music comes last.
enum class ESound : uint32_t { Click = 1, Hit, Step, TownMusic, BattleMusic, BossMusic };

class SoundTable : public DataAsset {
    TYPE(SoundTable, DataAsset)
public:
    std::vector<IDSoundData> rows;
    FIELDS(rows)
};

// Sets the game's sound up: holds the bank and the table, and creates the sound manager.
class SoundService : public AModule {
    TYPE(SoundService, AModule)
public:
    static constexpr const char* AmbienceEvent = "event:/Ambience/Wind"; // For a SoundEmitter in the channel "BG".

    void Awake() override;
    void OnDestroy() override;

    AudioManager* CreateManager(const SceneObject& prefab); // Returns null if the prefab has none.
    IDSoundData Row(uint32_t id) const;

    // Music replaces the music that is playing. An effect that is placed by its row follows `source`.
    static ISound* Play(ESound sound, Transform* source = nullptr);
    static ISound* PlayHorn(); // Ducks music and ambience while it sounds.

private:
    HeldAssets held;
    Ref<SoundTable> table;
    Ref<SceneObject> soundSystem;
};

}
