#pragma once

namespace morvane {

class AWorldNode;

// The rules of who may hit whom.
class AttackFrameUtil {
public:
    AttackFrameUtil() = delete;

    // A charmed node has no friend but itself. It attacks its own side, and of its enemies only the charmed ones.
    static bool CU_IsFriend(const AWorldNode* pAttacker, const AWorldNode* pActor);
    static bool CU_IsAttack(const AWorldNode* pAttacker, const AWorldNode* pActor);
};

}
