#pragma once

#include "actor/ConfigUtil.h"
#include "engine/scene/EngineObject.h"

namespace morvane {

// The coefficients of the battle's formulas. Loading the asset copies them into ConfigUtil, where they outlast it.
class DamageCoefficientParams : public DataAsset {
    TYPE(DamageCoefficientParams, DataAsset)
public:
    DamageCoefficientParam CriticalCoefficient, BlockCoefficient, HitCoefficient, EffectHitCoefficient,
        DerateDamageCoefficient, PhysicThornCoefficient, MagicThornCoefficient, SkillCDCoefficient, SpeedCoefficient,
        CureCoefficient;
    AttrOperationParam AttrOperation;
    FIELDS(CriticalCoefficient, BlockCoefficient, HitCoefficient, EffectHitCoefficient, DerateDamageCoefficient,
        PhysicThornCoefficient, MagicThornCoefficient, SkillCDCoefficient, SpeedCoefficient, CureCoefficient,
        AttrOperation)

    void OnEnable() override { Refresh(); }
    void Refresh() const;
};

}
