#pragma once

#include "actor/attributes/AttrTypes.h"
#include "battle/rules/ABattleLogic.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Pool.h"

namespace morvane {

// Watches how much one attribute of one actor rises or falls. Amounts are hundredths, times milliseconds.
struct AttrStater {
    enum class EStatType : uint8_t { Sub = 0, Plus = 1 };

    Ref<Actor> pActor;
    EAttrType attrType = EAttrType::Num;
    EStatType statType = EStatType::Sub;
    int time = 0;     // the framework's run time at its start
    int duration = 0; // 0 or less: no limit
    int statValue = 0, expectValue = 0;
    uint32_t timeoutEventID = 0, expectEventID = 0;

    void Reset();      // all but `expectValue`
    void Over() const; // fires the event of its outcome, and notifies the AI
    void OnEvent(int id) const;
};

// The battle logic that keeps the attribute watchers, one for each actor and attribute. A watcher ends when its amount
// is reached or its time is up; when its actor dies, it is dropped silently. A Plus watcher of Attack also counts the
// damage that its actor deals.
class BattleActorAttrStater : public ABattleLogic {
    TYPE(BattleActorAttrStater, ABattleLogic)
public:
    ~BattleActorAttrStater() override { Clear(); }
    void Clear();
    AttrStater* Malloc() { return &m_vAttrStaterPools.Take(); }
    void Free(AttrStater* stater);

    // Needs a duration or an amount. A running watcher keeps its start, and its count unless the direction changes.
    void BeginStater(Actor* pActor, EAttrType attrType, FFloat fDuration, int expectValue, uint32_t timeoutEventID,
        uint32_t expectEventID, AttrStater::EStatType statType);

    void OnAttrChange(
        Actor* pActor, EAttrType attrType, FFloat fValue, bool bPlus, const UserData& externValue) override;
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;

protected:
    void OnAwake() override { Clear(); }
    void OnExit() override { Clear(); }
    void InnerUpdate(FFloat fFrameTime) override; // times out one watcher a frame

private:
    int Now() const;
    void Accumulate(const Actor& actor, EAttrType attrType, FFloat value, bool bPlus);
    AttrStater* Take(uint64_t key);
    void End(uint64_t key);

    Pool<AttrStater> m_vAttrStaterPools{16};
    OrderedMap<uint64_t, AttrStater*> m_vStats; // owned; by actor id and attribute
};

}
