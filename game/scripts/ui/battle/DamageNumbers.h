#pragma once

#include "battle/combat/DamageParams.h"

namespace morvane {

class InstanceOperiaon;

// Lets a number float up from each hit. Register it with the BattleDamager of each battle.
class DamageNumbers : public Tracked, public IBattleDamagerCallback {
public:
    void OnBattleFrameDamage(const BattleDamage& battleDamage) override;

private:
    float NextRow();
    void OnSpawned(InstanceOperiaon& request);

    int m_nRow = 0;
    double m_fLast = 0; // when the last number appeared
};

}
