/*
 * Provides the fixture that the event, sync and world trigger cases share: a running sample game
 * with its battle, event system and world at hand. Spawn brings in actors that are ready to be
 * used, and Fire turns JSON into events and sends them through the trigger. Both work on the one
 * game, so time advances for everything in it.
 */
#pragma once

#include "actionevent/ActionEventCore.h"
#include "actionstate/ActionState.h"
#include "battle/actors/Fighter.h"
#include "battle/BattleFramework.h"
#include "battle/GameEventTrigger.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "world/World.h"

#include <doctest/doctest.h>

namespace morvane {

// The sample's battle framework on the content of the events example.
class EventStage : public Tracked {
public:
    // Declared before the game, whose run folder lies in it, and therefore destroyed after it. The
    // references below are taken from the game and need it to be built first.
    TempFolder folder;
    log::Capture log;
    ActorRow row;
    SmallGame game;
    BattleFramework& battle = game.Framework<BattleFramework>();
    GameEventTrigger& trigger = *As<GameEventTrigger>(battle.eventSystem());
    World& world = *battle.world();

    explicit EventStage(const TypeInfo& framework = BattleFramework::type)
        : game(folder / "run", "examples/events", framework) {
        row.graph = "Walker";
        row.model = "Assets/Figure.prefab";
    }

    // Returns once its model has arrived.
    Actor& Spawn(const FVector3& position = {}, uint8_t group = 0, EActorType kind = EActorType::Player) {
        // Waiting for the model runs frames, so spawn all actors before firing an effect whose
        // timing matters.
        Actor& actor = *battle.Spawn(row, position, group, kind);
        actor.EnableRVO(false);
        while (!actor.IsObjected()) game.Run(1);
        game.Run(1);
        return actor;
    }

    // Fires events, given as the lists of an ActionEventCore in JSON. `fill` may change the context.
    template<class Fill> void Fire(IUserData* by, const std::string& json, Fill fill) {
        ActionEventCore core;
        // The lists come without their outer braces. FromJson returns the error text, which is
        // empty on success.
        REQUIRE(FromJson("{" + json + "}", core) == "");
        std::vector<BaseEventParameter*> events;
        core.BuildEvent(events);
        REQUIRE_FALSE(events.empty());

        trigger.Begin();
        trigger.ATuserData(by);
        // Runs after the user data is set and before the first event, so it can replace anything
        // in the context.
        fill();
        for (BaseEventParameter* event : events) trigger.OnTriggerEvent(event);
        trigger.End();
    }
    void Fire(IUserData* by, const std::string& json) {
        Fire(by, json, [] {});
    }
};

inline bool IsNear(const FVector3& a, const FVector3& b, float tolerance = 0.02f) {
    return Distance(static_cast<Vector3>(a), static_cast<Vector3>(b)) <= tolerance;
}

}
