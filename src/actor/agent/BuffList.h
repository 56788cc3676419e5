#pragma once

#include "actor/BuffKinds.h"
#include "core/FFloat.h"
#include "core/UserData.h"
#include "engine/base/OrderedMap.h"

namespace morvane {

class ActorAgent;
class BufferState;

// The part of ActorAgent that owns the actor's buffs: it ages them, has the agent tick them, and removes them.
//
// Ending a buff only marks it. A buff leaves the list before the agent is notified of its end, so it ends once,
// whatever the agent's hooks do meanwhile.
class BuffList {
public:
    using Map = OrderedMap<uint32_t, BufferState*>; // by id, oldest first

    explicit BuffList(ActorAgent& agent) : m_Agent(agent) {}
    ~BuffList();

    const Map& GetAll() const { return m_vBuffer; }
    BufferState* Find(uint32_t id) const;
    BufferState* FindByGroup(uint32_t groupType) const;
    bool IsClearing() const { return m_bClearing; } // no buff may be added meanwhile

    void Add(uint32_t id, BufferState& buff); // takes ownership; the id must be free
    void Remove(BufferState& buff, bool bDeleteOnly);
    void RemoveMortal(); // all that do not outlast their owner's death
    void Clear();

    void Update(FFloat fTime);
    bool Activate(EBuffActiveType activeType, const UserData& useData);
    void CountDown(int32_t BufferState::*counter); // ends the buffs whose counter reaches 0
    void AdjustLifeTime(FFloat fRate);

    void OnBegin(BufferState& buff);
    void OnEnd(const BufferState& buff);

private:
    template<class Select, class Act> bool ForEachSelected(Select select, Act act);
    void Age(BufferState& buff, FFloat fTime);
    void Tick(BufferState& buff);

    ActorAgent& m_Agent;
    Map m_vBuffer;
    OrderedMap<uint32_t, Ref<BufferState>> m_vBuffGroupTypes;        // the last to begin; may belong to a global buff
    std::vector<Ref<BufferState>> m_vTickingBuffer, m_vDestoryBuffs; // of the running Update
    std::vector<Ref<BufferState>> m_vSelected;                       // a stack, shared by nested walks
    FFloat m_fAdjustBuffLifeRate;
    bool m_bWaiting = false; // a buff waits for its conditions
    bool m_bClearing = false;
};

}
