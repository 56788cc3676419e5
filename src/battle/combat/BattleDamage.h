#pragma once

#include "actionevent/BuffEvents.h"
#include "battle/rules/BattleKinds.h"
#include "core/CommonUtility.h"
#include "world/EActorType.h"

namespace morvane {

class Actor;
class AInstanceAble;
class BodyPartParameter;
struct BattleFrameDamage;
struct IContextData;
enum class ESkillType : uint8_t;

// How a hit is made known, as bits. The system reads only Event, which has it report the change of HP or SP.
enum class EDamagePostBit : uint8_t { Event = 1, PopText = 2, PopHud = 4, All = 7 };
inline constexpr auto PostAll = static_cast<uint8_t>(EDamagePostBit::All);

// The outcome of one hit.
struct BattleDamage {
    Ref<Actor> pActor, pAttacker; // the first is the target
    int32_t finalValue = 0;       // before shares, the cap and shields
    EDamageType damageType = EDamageType::Count;
    int32_t damage_id = 0, damageLevel = 1;
    Ref<BodyPartParameter> bodyPart;
    EActorType actorType = EActorType::None;
    EMonsterType monsterType = EMonsterType::Normal;
    bool bCril = false, bBlock = false, bKilled = false;
    bool bCareerWeaknees = false, bCampReaction = false;
    uint8_t damagePostBit = PostAll;
    float bDamageExport = 0; // the damage less the target's HP before it; above 0 it is overkill
    Vector3 hitPosition;
    Ref<AInstanceAble> pInstanceAble; // the target's model
    const IContextData* elementEffect = nullptr;
    EElementType attackElementType = EElementType::None, targetElementType = EElementType::None;
    ESkillType attackSkillType{};
    const IContextData* skillDamage = nullptr;

    // Keeps bBlock, bCampReaction and elementEffect.
    void Set(const BattleFrameDamage& damageParam, Actor* pActor, Actor* pAttacker, bool bCril, bool bCareerWeaknees,
        int finalValue, const Vector3& hitPosition, BodyPartParameter* pBodyPart);
    bool CanPost(EDamagePostBit post) const { return damagePostBit & static_cast<uint8_t>(post); }
    void Clear() { *this = {}; }
    void Destroy() {}
};

}
