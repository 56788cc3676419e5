#pragma once

#include "battle/rules/ABattleLogic.h"
#include "battle/rules/level/Region.h"

#include <array>
#include <deque>

namespace morvane {

class AWingman;
class BattlePlayers;
class BinaryUtil;

// Runs a level: a queue of regions along +z, whose actors run towards the team. Each region goes through
//
//     spawned -> revealed, when the whole team is within half its visible radius
//             -> engaged, when one member is within half its active radius along z; the battle is then active
//             -> ended, when all its nodes are gone
//
// and the end of the last one wins the battle. Disable this logic in a battle without regions, which it would win at
// once. The per-frame update is in RegionPhases.cpp.
class BattleRegions : public ABattleLogic {
    TYPE(BattleRegions, ABattleLogic)
public:
    using Nodes = std::vector<Ref<AWorldNode>>;
    using EventIds = std::vector<int32_t>;

    static constexpr FVector3 TEMP_REGION_POS{0, 0, 10000000}; // no enemy is near

    // The game's hooks; Clear drops them. The second one must set `configData`, and returns false to leave the actor
    // out.
    Callback<Region&> OnSeralizeRegionEvent;
    Callback<SpawnActor&> OnSeralizeSpawnActorEvent;
    Callback<const SpawnActor&, AWorldNode*> OnSpawnNodeEvent;

    void Clear();
    void LoadRegion(BinaryUtil& serializer, int regionCnt, uint8_t version); // replaces the queue
    void AddRegion(Region region);
    void EndRegion() { DoCallback(EBattleWorldCallbackType::EndRegion); }

    // ---- The nodes of the running region

    // With `bCheckSkill`, an actor that joins a running fight takes part at once.
    void AddActor(
        AWorldNode* pNode, uint8_t attackGroup, const FVector3& position, const FVector3& rotate, bool bCheckSkill);
    // `position` is its offset from the region's position.
    void AddWinman(AWingman* pWingman, uint8_t attackGroup, const FVector3& position, const FVector3& rotate);
    void ClearWingmans();
    void DestroyNodes(); // also destroys the wingmen
    void DestroyNodeByConfigID(uint32_t configID);

    const Nodes& GetNodes() const { return m_vNodes; } // without the wingmen
    int GetWinmangCount() const { return static_cast<int>(m_vWingmans.size()); }
    AWingman* GetWinmangs(int index) const;

    // ---- Progress

    const Region& GetCurRegion() const { return m_curRegion; }
    int GetCurRegionID() const { return m_curRegion.regionId; }
    int GetCurWave() const { return m_curRegion.npcRegion; }
    const std::deque<Region>& GetRegions() const { return m_vRegions; }                     // those still to come
    const std::array<int, 4>& GetMonsterTotalCounts() const { return m_MonsterTotalCount; } // spawned, by EMonsterType
    int GetLength() const { return m_nTotalLength; }
    bool IsVisibleInRegion() const { return IsBattleStarting() && m_fVisibleRadius <= 0; }
    bool GetCurRegionNearest(FVector3& pos) const; // the z of the nearest enemy, while the region is engaged

    // Each list is emptied when it is fired: at the start, at the first fight, and at the result.
    const EventIds& GetEnterEvents() const { return m_vEnterEventID; }
    const EventIds& GetStartBattleEvents() const { return m_nStartBattleEventID; }
    const EventIds& GetEndBattleEvents() const { return m_nEndBattleEventID; }

    const FVector3& GetRegionPosition() const { return m_RegionPosition; }
    void SetRegionPosition(const FVector3& position) { m_RegionPosition = position; }
    void SetPreparePosition(const FVector3& position) { m_vPreparePosition = position; } // where the preview stands
    // The box of a fight. x: its reach towards -z; y: its reach towards +z; z: its width.
    const FVector3& GetActiveBattleRegion() const { return m_ActiveBattleRegion; }
    void SetActiveBattleRegion(const FVector3& box) { m_ActiveBattleRegion = box; }
    // The thresholds of the running region's phases; the visible one is squared. Each is 0 or less once its phase is
    // over.
    FFloat GetActiveRadius() const { return m_fActiveRadius; }
    void SetActiveRadius(FFloat radius) { m_fActiveRadius = radius; }
    FFloat GetVisibleRadius() const { return m_fVisibleRadius; }
    void SetVisibleRadius(FFloat radius) { m_fVisibleRadius = radius; }

    void OnBattleResult(EBattleResultStatus result, bool bLimitTimeOut, const UserData& userdata) override;

protected:
    void OnAwake() override;
    void OnPrepare() override;
    void OnStart() override;
    void OnBattleActive(bool bEnable) override;
    void OnExit() override { Clear(); }
    void InnerUpdate(FFloat fFrameTime) override;

private:
    static constexpr FFloat PhaseOver = -100;
    static constexpr FVector3 DefaultPreparePosition{0, 0, 280};

    // A wingman or a preview.
    struct Follower {
        Ref<AWorldNode> pNode;
        FVector3 offset;
    };

    // BattleRegions.cpp
    World* GetWorld() const;
    void ResetLimitZoom();
    void StartRegion();
    AWorldNode* CreateNode(const SpawnActor& record);
    AWorldNode* Spawn(size_t index);
    void ShowNextWave();
    void FireEvents(EventIds& ids);
    static void DestroyFollowers(std::vector<Follower>& followers);

    // RegionPhases.cpp
    const IBattleWorldPlayerGet::Players& GetTeam() const;
    void UpdatePreview(FFloat step);
    void UpdateReveal();
    bool IsApproaching() const { return m_fVisibleRadius <= 0 && (m_fActiveRadius > 0 || m_bMustEngage); }
    void UpdateApproach(FFloat step, FFloat worldStep);
    void RunWave(FFloat pace);
    void Engage();
    void UpdateFight();
    void UpdateWingmen(const FVector3& anchor, FFloat step);

    Region m_curRegion;
    std::deque<Region> m_vRegions;
    int m_nTotalLength = 0;
    std::array<int, 4> m_MonsterTotalCount{};
    EventIds m_vEnterEventID, m_nStartBattleEventID, m_nEndBattleEventID;

    FVector3 m_ActiveBattleRegion, m_RegionPosition;
    FVector3 m_RegionNearest = TEMP_REGION_POS, m_vPreparePosition = DefaultPreparePosition;
    FFloat m_fActiveRadius = PhaseOver, m_fVisibleRadius = PhaseOver;
    bool m_bMustEngage = false; // the region has actors, and their fight has not begun

    Nodes m_vNodes;
    std::vector<Follower> m_vPreparePreviewNodes, m_vWingmans;
    Ref<BattlePlayers> m_Players;
    Epoch m_Battle; // ends with each clear
};

}
