#pragma once

#include "actor/attributes/AttrTypes.h"
#include "actor/BuffKinds.h"
#include "engine/base/Event.h"
#include "engine/base/OrderedMap.h"
#include "framework/module/BaseConfig.h"
#include "world/EActorType.h"

namespace engine {
class Material;
}

namespace morvane {

// Five coefficients of one battle formula. Each formula decides what they mean, and what 0 means.
struct DamageCoefficientParam {
    int32_t K1 = 0, K2 = 0, K3 = 0, K4 = 0, K5 = 0;
    FIELDS(K1, K2, K3, K4, K5)

    int32_t GetK(int index) const;   // index 1 to 5; otherwise 0
    float GetKRate(int index) const; // the same, read as ten-thousandths
};

// The tunable constants of all battles. They are process-wide: the game's scripts and the coefficient asset write them,
// and no battle resets them.
struct ConfigUtil : BaseConfig {
    static void Init(); // fills the two element sets; called when a battle framework starts

    // ---- Collisions

    static inline OrderedSet<int32_t> vCollisionFilterElements, vMonsterCollisionFilterElements;
    static inline std::array<uint16_t, static_cast<size_t>(EActorType::Count)> bitObstacleIgnoreFilter{};
    static inline uint32_t magentFlilter = 0x603;

    static uint16_t GetObstacleFilter(EActorType type); // the obstacle types that this kind of actor ignores
    static uint32_t GetMagentFilter() { return magentFlilter; }

    // ---- Damage

    static inline FFloat ConversionRatio;              // posture lost per point of damage
    static inline FFloat ConstMinHurt;                 // the least damage of a hit, as a share of it before defence
    static inline FFloat ConstHurt1 = 1, ConstHurt2;   // for the game's own rules
    static inline FFloat ConstDef1 = 1, ConstDef2 = 1; // the range of the random damage factor

    static inline AttrOperationParam AttrOperation;
    static inline DamageCoefficientParam CriticalCoefficient, BlockCoefficient, HitCoefficient, EffectHitCoefficient,
        DerateDamageCoefficient, MagicThornCoefficient, PhysicThornCoefficient, SkillCDCoefficient, SpeedCoefficient,
        CureCoefficient;

    // ---- Skills, levels and movement

    static inline std::vector<uint32_t> runSkillSections;
    static inline int32_t globalCommandSkillCD = 2000;    // milliseconds
    static inline int32_t globalTeamSoulFlagDefer = 1000; // milliseconds
    static inline FFloat fBattleRunSpeed = 10;
    static inline FFloat DefaultBattleRegionWidth = 11;
    static inline int32_t RoadCount = 3;
    static inline FFloat timeHorizon = 5, timeHorizonObst = 5; // seconds that avoidance looks ahead: actors, obstacles
    static inline FFloat lowerBattleSpeed = 1;                 // the least time scale at the start of a battle

    // ---- Presentation

    static inline std::string ImprisonLinkEffect, LinkEffect, PartAimPoint; // effect files; empty for none

    // Set by the game: fills in the material of a buff effect and the property to fade, and returns whether there is
    // one.
    static inline Callback<EBuffEffectBit, Material*&, std::string&> OnBuffEffectFunc;
    static bool GetBuffMaterial(EBuffEffectBit type, Material*& material, std::string& propertyName);

    static bool IsSupportInstancing() { return ms_bSupportInstance; }
    static void IsSupportInstancing(bool value) { EnableSupportInstancing(value); }
    // False also disables the shader keyword; true does not enable it.
    static void EnableSupportInstancing(bool bEnable);

    // ---- Debugging

    static inline bool bDamageDebug = false, bSkillDebug = false, bBattleFameWriteLogFile = false, bShowSpatial = false,
                       bShowNodeDebugFrame = false, bEventTriggerDebug = false;

    static int64_t ConverVersion(std::string_view version); // "1.0.12" is 1012; 0 if it is no number

private:
    static inline bool ms_bSupportInstance = true;
};

}
