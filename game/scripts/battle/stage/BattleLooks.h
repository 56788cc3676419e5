#pragma once

#include "battle/combat/DamageParams.h"
#include "engine/scene/SceneObject.h"
#include "framework/instance/FollowedTransform.h"
#include "framework/module/BattleCallbacks.h"

namespace morvane {

class AParticleController;
class CombatGame;

// Gives the actors of a battle their outlines, gear, effects and hit sounds. It only listens: a battle goes the same
// way without it. Effects could also be events of the action graphs, but each of those draws from the battle's random
// numbers.
class BattleLooks : public Component, public IWorldNodeCallback, public ISkillCallback, public IBattleDamagerCallback {
    TYPE(BattleLooks, Component)
public:
    // A BodyPart in it flashes when its wearer is hit, and breaks when half of the wearer's HP are gone.
    struct Gear {
        std::vector<std::string> actors; // names of their rows
        int group = -1;                  // an attack group; -1 for any
        std::string slot;
        Ref<SceneObject> prefab;
        FIELDS(actors, group, slot, prefab)
    };
    // Follows the slot, or the actor's feet, while the skill's action lasts. `lifeTime` counts at its normal speed.
    struct SkillEffect {
        std::string skill, effect, slot;
        float lifeTime = 1, scale = 1;
        FIELDS(skill, effect, slot, lifeTime, scale)
    };

    std::vector<Gear> gear;
    std::vector<SkillEffect> skills;
    std::string hitEffect, criticalBolt;
    FIELDS(gear, skills, hitEffect, criticalBolt)

    void Watch(CombatGame& game); // call it after the battle's Init, and before its actors are created
    void LateUpdate() override;
    void OnDestroy() override;

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;
    void OnSkillActionState(Actor* pActor, Skill* skill, ActionState* state, bool bBegin) override;
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) override {}
    void OnBattleFrameDamage(const BattleDamage& hit) override;

private:
    struct Worn {
        Ref<Actor> wearer;
        Ref<SceneObject> object;
    };

    // A skill's effect, while it plays.
    struct Cast {
        Ref<Actor> owner;
        FollowedTransform effect;
    };

    void AddCast(const Ref<Actor>& owner, AParticleController& effect);
    void EndCasts(const Actor& owner);
    void Dress(Actor& actor);
    void Undress(const Actor& actor);
    void HitGear(const Actor& actor);
    void StrikeFromSky(const Vector3& target);

    std::vector<Worn> worn;
    std::vector<Cast> casts;
    std::vector<Ref<Actor>> newcomers; // their models have arrived in this frame
    std::vector<Ref<AInstanceAble>> newBolts;
    bool hasHit = false; // in this frame; its hits share one sound, since their sum would clip
};

}
