/*
 * Ties a playing effect to an action event by its id, then freezes, resumes and clears the event.
 */
#include "actionevent/ActionEvent.h"
#include "config/sound/AudioUtil.h"
#include "config/sound/SoundScene.h"

using namespace morvane;

TEST_CASE("sound: the effect of an action event pauses with it, and stops when it is cleared") {
    SoundScene scene;
    const std::unique_ptr<ActionEvent> event(Create<ActionEvent>());
    ISound* sound = AudioUtil::PlayEffect(SoundScene::Long);
    // Silence after freezing proves something only if the clip was already playing.
    scene.WaitUntilPlaying(*sound);
    event->sound = static_cast<uint32_t>(sound->GetID());

    event->OnFreezed(true);
    CHECK(scene.Step(2) == 0);
    event->OnFreezed(false);
    CHECK(scene.Step(2) > 0);
    event->Clear();
    CHECK(scene.Step(2) == 0);
}
