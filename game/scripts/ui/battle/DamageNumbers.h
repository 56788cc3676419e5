#pragma once

#include "battle/combat/DamageParams.h"

namespace morvane {

class BloodTweenEffecter;
class InstanceOperiaon;

// Lets a number float up from each hit, heal and shield, clear of the others. Register it with the BattleDamager of
// each battle.
class DamageNumbers : public Tracked, public IBattleDamagerCallback {
public:
    Ref<Transform> root; // the numbers' parent

    void OnBattleFrameDamage(const BattleDamage& battleDamage) override;

private:
    Vector3 FreePlace(const Vector3& wanted, float width) const;
    void OnSpawned(InstanceOperiaon& request);

    std::vector<Ref<BloodTweenEffecter>> m_Flying;
};

}
