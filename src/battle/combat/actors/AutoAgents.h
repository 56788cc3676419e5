#pragma once

#include "battle/combat/actors/RunerAgent.h"

// The agents that switch their actor's AI on by themselves.

namespace morvane {

class AMonster;
struct MoveData;

// Switches the AI on once in each life of the actor, after its model has loaded and while it is not far ahead of the
// player. Whether it stays on is up to the battle and its scripts.
class AutoAgent : public RunerAgent {
    TYPE(AutoAgent, RunerAgent)
public:
    void Reset() override;
    void OnRevived() override;

protected:
    void SwitchAIOn(FFloat maxTargetDistance);

private:
    bool m_bAIWasOn = false;
};

// Also keeps an AMonster waiting until the player is within its radii, and performs its move type.
class MonsterAgent : public AutoAgent {
    TYPE(MonsterAgent, AutoAgent)
protected:
    void InnerUpdate(FFloat fTime) override;
    void UpdateMoveType(AMonster& monster, FFloat step); // also while its logic is off

private:
    void Wander(AMonster& monster, MoveData& move, FFloat step);

    OwnRun m_WanderRun;
};

class MechaAgent : public AutoAgent {
    TYPE(MechaAgent, AutoAgent)
protected:
    void InnerUpdate(FFloat fTime) override;
};

class SummonAgent : public AutoAgent {
    TYPE(SummonAgent, AutoAgent)
protected:
    void InnerUpdate(FFloat fTime) override;
};

}
