#pragma once

#include "battle/rules/BattleKinds.h"
#include "core/UserData.h"
#include "core/Wrapping.h"
#include "engine/base/OrderedMap.h"

namespace morvane {

class Actor;
class AWorldNode;
struct IContextData;

// Counts by key, in the order in which the keys first came up.
template<class Key> class StatCounts : public OrderedMap<Key, int> {
public:
    int Get(Key key) const {
        const int* count = this->Find(key);
        return count ? *count : 0;
    }

    // Both return the new count.
    int Raise(Key key, int amount = 1) {
        int& count = (*this)[key];
        count = WrapAdd(count, amount);
        return count;
    }
    int Lower(Key key) { // not below 0; a missing key stays missing
        int* count = this->Find(key);
        if (count && *count > 0) --*count;
        return count ? *count : 0;
    }
};

// The figures that are kept both for the whole battle and for each actor.
struct StatFigures {
    int runTime = 0; // whole seconds
    int runDistance = 0, score = 0, gold = 0, foodUp = 0;
    StatCounts<uint32_t> m_vKillMonsterStats, m_vKillMonsterDamagesStats; // by config id
    StatCounts<EMonsterType> m_vKillMonsterTypeStats;
    StatCounts<int> m_vPickObjectStats, m_vCollisionStats; // by config id
    StatCounts<uint32_t> m_vDropPickStats;                 // the amount, by drop id

    int CountKill(const Actor& monster); // returns the kills of its config id
};

// An actor's part in the fighting, and how it stood when that last changed.
struct ActorBattleDetial {
    int AttackerDamage = 0, HurtDamage = 0; // dealt and taken
    int RecHP = 0, AttackerCurveDamage = 0; // healing received and given
    int curHp = 0, totalHp = 0, curSp = 0, totalSp = 0;
    uint8_t attackGroup = 0;
    uint32_t configID = 0;
    int64_t guid = 0;
    UserData svrData; // an ISvrActorData, or empty
    const IContextData* pConfig = nullptr;

    void UpdateAttr(const Actor* pActor);
    void Clear() { *this = {}; }
};

// The statistics of one node. They outlast it, until the battle's statistics are cleared.
class ActorStatData : public Tracked, public StatFigures {
public:
    // Fires its events whenever the actor has picked enough of each object, and then starts again.
    struct CollectData {
        uint32_t id = 0;
        std::vector<uint32_t> objectIDs, objectNums, eventIDs;
        std::vector<int> collects; // the progress for each object

        bool Collect(uint32_t objectID); // true if that completes it
    };

    int actorInstanceID = 0;
    ActorBattleDetial battleDetial;

    void Clear();
    void AddCollectTrigger(uint32_t configID, std::vector<uint32_t> objectIDs, std::vector<uint32_t> objectNums,
        std::vector<uint32_t> eventIDs);

    void OnKillActor(const Actor* pTarget);
    void OnActorHit(const Actor* pTarget, int fValue);
    void OnPickObject(const AWorldNode* pTrigger, const AWorldNode* obsElement);

    int GetPickObjectStat(int configID) const { return m_vPickObjectStats.Get(configID); }
    int GetDropPickStat(int dropID) const { return m_vDropPickStats.Get(static_cast<uint32_t>(dropID)); }
    int GetMonsterTypeKillCount(EMonsterType type) const { return m_vKillMonsterTypeStats.Get(type); }
    int GetStatIdPickAndHitCount(uint32_t configID) const; // the drops picked and the collisions, under that id

    const StatCounts<uint32_t>& GetPickDropStats() const { return m_vDropPickStats; }
    const StatCounts<int>& GetPickObjectStats() const { return m_vPickObjectStats; }
    const StatCounts<uint32_t>& GetKillMonsterStats() const { return m_vKillMonsterStats; }
    const StatCounts<EMonsterType>& GetKillMonsterType() const { return m_vKillMonsterTypeStats; }
    const StatCounts<int>& GetCollisionObject() const { return m_vCollisionStats; }

private:
    std::vector<CollectData> m_vCollectStats;
    OrderedSet<uint32_t> m_vCollectObjectSets; // the objects that any of them waits for
};

}
