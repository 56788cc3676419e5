#include "actor/AttackFrameUtil.h"

#include "actor/BuffKinds.h"
#include "world/AWorldNode.h"

namespace morvane {

// ---- Camp rules

bool AttackFrameUtil::CU_IsFriend(const AWorldNode* pAttacker, const AWorldNode* pActor) {
    if (pAttacker == pActor) return true;
    if (!pAttacker || !pActor) return false;
    return !pAttacker->CanAttackGroup(pActor->GetAttackGroup()) && !pAttacker->HasBuffEffect(EBuffEffectBit::Charm);
}

bool AttackFrameUtil::CU_IsAttack(const AWorldNode* pAttacker, const AWorldNode* pActor) {
    if (pAttacker == pActor || !pAttacker || !pActor) return false;

    const bool isHostile = pAttacker->CanAttackGroup(pActor->GetAttackGroup());
    if (!pAttacker->HasBuffEffect(EBuffEffectBit::Charm)) return isHostile;
    return !isHostile || pActor->HasBuffEffect(EBuffEffectBit::Charm);
}

}
