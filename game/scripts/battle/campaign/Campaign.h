#pragma once

#include "battle/campaign/Relay.h"
#include "battle/rules/stats/PassData.h"
#include "engine/scene/EngineObject.h"
#include "Loading.h"
#include "world/WorldTriggers.h"

#include <optional>

namespace morvane {

class BattleActorTeam;
class CombatGame;
struct SpawnActor;

// All that decides how a battle goes: the same replay gives the same hash in every frame.
struct Replay {
    bool isDuel = false;
    uint32_t seed = 0;
    std::vector<PlayerCommand> commands;
    FIELDS(isDuel, seed, commands)
};

// A battle that has been played: its replay, and the hash that it had.
struct Recording {
    Replay replay;
    std::string hash; // 16 hexadecimal digits
    FIELDS(replay, hash)
};

// The sample's two battles, as Campaign.json describes them.
struct CampaignPlan {
    struct Area {
        Vector2Int min, max; // x and z
        FIELDS(min, max)
    };
    struct Level {
        std::string title, file; // the file is a region layout among the raw files
        PassConditionData conditions;
        std::vector<WorldTriggerParamter> triggers;
        Replay replay;
        FIELDS(title, file, conditions, triggers, replay)
    };
    struct Duel {
        std::string title;
        float distance = 0, activeRadius = 0; // both from the meeting point, which is the origin
        int32_t seconds = 0;                  // the time limit, after which it is a draw
        Replay replay;
        FIELDS(title, distance, activeRadius, seconds, replay)
    };

    std::vector<uint32_t> team; // keys of the table of actors, by slot
    Area ground;                // the walkable area of both battles
    Level level;
    Duel duel;
    FIELDS(team, ground, level, duel)
};

// Plays whole battles in a CombatGame: a level with waves of monsters, or a duel of two teams.
//
//     Campaign& campaign = *game.RegisterModule<Campaign>();
//     if (!campaign.Load()) return;
//     campaign.Begin(campaign.plan.duel.replay);
//     while (!campaign.IsFinished()) ...;        // step frames
//     campaign.End();
class Campaign : public AModule, public IFLateUpdate {
    TYPE(Campaign, AModule)
public:
    CampaignPlan plan;
    std::string layout;          // the bytes of the level's file
    Event<const Replay&> opened; // raised after the battle's Init: register callbacks with it here
    Event<> closing;             // raised before the battle's Exit, while its statistics exist

    void Awake() override;
    void OnDestroy() override;

    [[nodiscard]] bool Load(); // reads the plan, the level's layout and the game's rules
    // The battle begins at the end of the next late update, so that it does not matter when in a frame this is called.
    void Begin(const Replay& replay);
    bool IsFinished() const { return m_fSinceResult >= 1; } // true from a second after the result
    void End();                                             // must not be called from a battle's callback

    void LateUpdate(FFloat fFrameTime) override;
    uint64_t Hash() const { return m_nHash; } // of all frames so far, until the battle is finished
    Recording Record() const;                 // with the commands that have been sent so far

private:
    CombatGame& Game() const;
    void Open(const Replay& replay);
    void LayGround();
    void BeginLevel();
    void BeginDuel();
    void FormTeam(BattleActorTeam& team, uint8_t attackGroup, const FVector3& position);
    bool OnSpawnRecord(SpawnActor& record) const;
    void OnDuelResult(EBattleResultStatus& result) const;

    HeldAssets m_Held;
    std::optional<Replay> m_Next;
    Replay m_Played;
    FFloat m_fSinceResult;
    uint64_t m_nHash = 0;
};

}
