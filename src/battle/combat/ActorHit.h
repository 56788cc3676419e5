#pragma once

#include "battle/combat/BattleDamager.h"

namespace morvane {

class Skill;

// One hit on an actor, on its way through the damage formula. Resolve lists the steps.
//
// Random numbers are drawn in this order: dodge, block, critical hit, spread, the extra buffs, a critical heal. The AI
// events and callbacks in between may deal other hits, kill either actor or clear the world; a freed actor stays
// readable until the world's next update.
class ActorHit {
public:
    ActorHit(BattleDamager& damager, AFrameworkModule& game, Actor* attacker, Actor& target, BattleFrameDamage& param,
        ActorAttackData& attack, uint8_t damagePostBit);

    int Resolve(); // returns the value that was applied

private:
    // How the AI's events describe an actor. It is read once, before anything can change it.
    struct Party {
        int id = -1, configID = -1, group = -1;
        EActorType type = EActorType::None;
        EElementType element = EElementType::None;
    };

    void Prepare();
    bool IsDodged();
    int Land();
    void Close(bool hasLanded, int applied);

    // ---- The value (DamageFormula.cpp)

    int CalcValue();
    FFloat CalcHarm(FFloat base);
    FFloat RollBlock();
    FFloat CalcDefence() const;
    FFloat CalcThorn() const;
    FFloat CalcCareer() const;
    int AdjustHarm();
    int WearPosture();
    int ApplyDamageBuffs(int value) const;

    FFloat AttackerAttr(EAttrType type) const;
    FFloat TargetAttr(EAttrType type) const;

    // ---- Its effect

    void Record(int value);
    int Apply(int value, int valueBeforeSharing);
    int ApplyThroughSoulLink(int& value);
    void NotifyActors(int value);
    void Announce();
    void Kill();
    void AnnounceDeath(Actor& dying, const Party& victim, const Party& killer);

    // Each calls `raise` with the values that a family of AI events begins with.
    template<class Raise> void WithPreparation(Raise raise) const;
    template<class Raise> void WithBalance(Raise raise) const;

    BattleDamager& m_Damager;
    AFrameworkModule& m_Game;
    Actor* const m_pAttacker;
    Actor& m_Target;
    BattleFrameDamage& m_Param;
    ActorAttackData& m_Attack;
    const uint8_t m_nPostBits;
    const Epoch::Mark m_Battle;

    Party m_AttackerInfo, m_TargetInfo;
    Held<Skill> m_pSkill;
    int m_nSkillID = -1, m_nSkillTag = -1;
    ESkillType m_eSkillType{};
    Ref<BodyPartParameter> m_pBodyPart;
    int m_nBodyID = -1, m_nTargetHpRate = 0;
    bool m_bAttackerLived = false; // before the hit

    DamageFactors m_Factors;
    int m_nLimit = 0;
    int m_nDamage = 0; // after the reactions, before the damage power and the buffs of both actors
    bool m_bBlocked = false, m_bCritical = false, m_bCampReaction = false, m_bImmune = false;
    BattleDamage m_Record;
};

}
