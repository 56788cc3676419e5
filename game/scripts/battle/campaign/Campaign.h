#pragma once

#include "battle/campaign/Relay.h"
#include "battle/rules/stats/BattleStats.h"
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
    uint32_t level = 0; // an index into the plan's levels; a duel has none
    uint32_t seed = 0;
    std::vector<PlayerCommand> commands;
    FIELDS(isDuel, level, seed, commands)
};

// A battle that has been played: its replay, and the hash that it had.
struct Recording {
    Replay replay;
    std::string hash; // 16 hexadecimal digits
    FIELDS(replay, hash)
};

// The sample's battles, as Campaign.json describes them.
struct CampaignPlan {
    struct Area {
        Vector2Int min, max; // x and z
        FIELDS(min, max)
    };
    struct Battle {
        std::string title;
        Area ground;         // where actors can walk
        std::string scenery; // a prefab
        uint32_t theme = 0;  // a row of Themes.asset
        Replay replay;       // Load sets its `isDuel` and `level`
        FIELDS(title, ground, scenery, theme, replay)
    };
    struct Level : Battle {
        using Base = Battle;
        std::string file; // a region layout among the raw files
        PassConditionData conditions;
        std::vector<WorldTriggerParamter> triggers;
        FIELDS(file, conditions, triggers)
    };
    struct Duel : Battle {
        using Base = Battle;
        float distance = 0, activeRadius = 0; // both from the meeting point, which is the origin
        int32_t seconds = 0;                  // the time limit, after which it is a draw
        FIELDS(distance, activeRadius, seconds)
    };

    std::vector<uint32_t> team; // keys of the table of actors, by slot
    std::vector<Level> levels;  // in the order in which they are played
    Duel duel;
    FIELDS(team, levels, duel)

    // The battle that a replay is about, or null if there is no such level.
    const Battle* Find(const Replay& replay) const;
};

// Plays whole battles in a CombatGame: a level with waves of monsters, or a duel of two teams.
//
//     Campaign& campaign = *game.RegisterModule<Campaign>();
//     if (!campaign.Load()) return;
//     campaign.Begin(campaign.plan.duel.replay);
//     while (!campaign.IsFinished()) ...;        // step frames
//     campaign.End();
class Campaign : public AModule, public IFLateUpdate, public IBattleStatsCallback {
    TYPE(Campaign, AModule)
public:
    static constexpr const char* PlanFile = "Assets/Datas/Config/Campaign.json";

    CampaignPlan plan;
    Event<const Replay&> opened; // raised after the battle's Init: register callbacks with it here
    Event<> closing;             // raised before the battle's Exit, while its statistics exist

    void Awake() override;
    void OnDestroy() override;

    // Reads the plan, its levels' layouts and the game's rules. Returns false, and logs why, if they can't be played.
    [[nodiscard]] bool Load();
    // The battle begins at the end of the next late update, so that it does not matter when in a frame this is called.
    void Begin(const Replay& replay);
    bool IsFinished() const { return m_fSinceResult >= 1; } // true from a second after the result
    void End();                                             // must not be called from a battle's callback

    void LateUpdate(FFloat fFrameTime) override;
    uint64_t Hash() const { return m_nHash; } // of all frames so far, until the battle is finished
    Recording Record() const;                 // with the commands that have been sent so far

    void OnBattleGlobalTimedown(BattleStats*, int, bool) override {}
    void OnBattleStatsChange(BattleStats* stats, EDungonPassBit type, AWorldNode* node, const UserData& data) override;

private:
    CombatGame& Game() const;
    template<class Rows> bool HoldModels(const char* table, const Rows& rows);
    void Open(const Replay& replay);
    void LayGround(const CampaignPlan::Area& area);
    void BeginLevel(uint32_t number);
    void BeginDuel();
    void FormTeam(BattleActorTeam& team, uint8_t attackGroup, const FVector3& position);
    bool OnSpawnRecord(SpawnActor& record) const;
    void OnSpawned(const SpawnActor& record, AWorldNode* node) const;
    void OnDuelResult(EBattleResultStatus& result) const;

    HeldAssets m_Held;
    std::vector<std::string> m_vLayouts; // the bytes of each level's file
    std::optional<Replay> m_Next;
    Replay m_Played;
    int m_nLeaderID = 0;
    std::map<int, int> m_vFound; // the gold that each other hero has found, by instance id
    FFloat m_fSinceResult;
    uint64_t m_nHash = 0;
};

}
