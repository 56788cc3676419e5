#pragma once

#include "battle/combat/actors/RunerAgent.h"

// The agents that switch their actor's AI on by themselves, once its model has loaded and it is not far ahead of the
// player.

namespace morvane {

class AMonster;
struct MoveData;

// Also keeps an AMonster waiting until the player is within its radii, and performs its move type.
class MonsterAgent : public RunerAgent {
    TYPE(MonsterAgent, RunerAgent)
protected:
    void InnerUpdate(FFloat fTime) override;
    void UpdateMoveType(AMonster& monster, FFloat step); // also while its logic is off

private:
    void Wander(AMonster& monster, MoveData& move, FFloat step);

    OwnRun m_WanderRun;
};

class MechaAgent : public RunerAgent {
    TYPE(MechaAgent, RunerAgent)
protected:
    void InnerUpdate(FFloat fTime) override;
};

class SummonAgent : public RunerAgent {
    TYPE(SummonAgent, RunerAgent)
protected:
    void InnerUpdate(FFloat fTime) override;
};

}
