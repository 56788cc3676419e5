/*
 * Copies the loaded coefficients one by one into ConfigUtil. A coefficient added to the class
 * needs its own line in Refresh as well as its entry in FIELDS, or ConfigUtil keeps the value it
 * had before.
 */
#include "battle/rules/config/DamageCoefficientParams.h"

namespace morvane {

REGISTER(DamageCoefficientParams)

void DamageCoefficientParams::Refresh() const {
    ConfigUtil::CriticalCoefficient = CriticalCoefficient;
    ConfigUtil::BlockCoefficient = BlockCoefficient;
    ConfigUtil::HitCoefficient = HitCoefficient;
    ConfigUtil::EffectHitCoefficient = EffectHitCoefficient;
    ConfigUtil::DerateDamageCoefficient = DerateDamageCoefficient;
    ConfigUtil::PhysicThornCoefficient = PhysicThornCoefficient;
    ConfigUtil::MagicThornCoefficient = MagicThornCoefficient;
    ConfigUtil::SkillCDCoefficient = SkillCDCoefficient;
    ConfigUtil::SpeedCoefficient = SpeedCoefficient;
    ConfigUtil::CureCoefficient = CureCoefficient;
    ConfigUtil::AttrOperation = AttrOperation;
}

}
