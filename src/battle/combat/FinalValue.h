#pragma once

#include "actor/Actor.h"
#include "battle/combat/BattleDamager.h"

namespace morvane {

// The last step of every hit: a finished value changes the target's HP, shield or SP.
class FinalValue {
public:
    BattleDamager& damager;
    const BattleFrameDamage& param = BattleFrameDamage::DEF;
    const ActorAttackData& attack = ActorAttackData::DEFAULT;
    BattleDamage& hit;
    Actor* attacker = nullptr;
    Actor& target;

    int limit = 0; // of the change; 0: none
    uint32_t bodyPart = ActorParameter::NoBodyPart;
    bool isImmune = false;
    int valueForReturns = 0; // what life steal and reflection are based on; 0: the value itself
    bool grantsSp = true;    // for the hit and for a kill

    const bool canInterrupt = CanInterrupt(); // keeps this value during the hit

    // Returns the value that was applied. Leaves a target without HP alive, for the caller to kill.
    int Apply(int value);

private:
    bool CanInterrupt() const; // otherwise the target takes no heal and no shield
    int ChangeSp(int value);
    int AddShield(int value);
    int Heal(int value);
    int Harm(int value, int returnedValue);

    int Cap(int value) const { return limit > 0 ? std::min(value, limit) : value; }
    bool PostsEvents() const { return hit.CanPost(EDamagePostBit::Event); }
    void Pop(uint32_t text) { BattleDamager::PopText(target, text, damager.Box(hit)); }

    FFloat RollHealFactor();
    bool IsSideInvincible() const;
    void ReturnToAttacker(int value);
    int PassToProtector(int value);
    void RewardKill();
};

}
