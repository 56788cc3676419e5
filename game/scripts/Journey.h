#pragma once

#include "battle/campaign/Campaign.h"
#include "engine/scene/Routine.h"

namespace morvane {

class HomeCity;
class HomePanel;
class Screens;

// The course of the sample game: the title, and then the home city and the battles in turn, as the player chooses. A
// won level opens the next one, also in later runs. Each battle leaves its recording in the player's folder, as
// level.replay or duel.replay.
class Journey : public AModule {
    TYPE(Journey, AModule)
public:
    enum class Place { Nowhere, Home, Battle, Result }; // Nowhere while loading or fading; Home includes the title

    void Awake() override;
    void OnDestroy() override;

    Routine Run(); // Ends only if the game's content is missing, and then quits the game.
    Place Where() const { return place; }

private:
    Routine ShowTitle();
    Routine Fight(Replay replay);
    Routine ShowResult(bool isDuel);
    Routine FadeOut();
    void OpenHome();
    void RecordVictory();
    void SaveRecording(bool isDuel) const;

    Ref<Screens> screens;
    Ref<HomePanel> home;
    Ref<HomeCity> city;
    Ref<Campaign> campaign;

    Place place = Place::Nowhere;
    std::optional<bool> chosenDuel; // set by the home screen's buttons: false for the level
    int wonLevels = 0;              // saved with each change
};

}
