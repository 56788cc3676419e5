#pragma once

#include "battle/rules/BattleWorld.h"

namespace morvane {

class AMonster;

// Finds a framework's battle, and gives actors the bonuses of its BattleSvrData.
class BattleKits {
public:
    BattleKits() = delete;

    static BattleWorld* GetBattle(AFrameworkBase* pFramework);

    // All three are true without a battle module.
    static bool IsOvered(AFrameworkBase* pFramework);
    static bool IsStarting(AFrameworkBase* pFramework);
    static bool IsStartingAndActive(AFrameworkBase* pFramework);

    template<class T> static T* GetBattleLogic(AFrameworkBase* pFramework) {
        const BattleWorld* battle = GetBattle(pFramework);
        return battle ? battle->GetLogic<T>() : nullptr;
    }
    template<class T> static void EnableBattleLogic(bool bEnable, AFrameworkBase* pFramework) {
        if (BattleWorld* battle = GetBattle(pFramework)) battle->EnableLogic<T>(bEnable);
    }

    static AMonster* FindRegionBoss(AFrameworkBase* pFramework); // the oldest boss; null means the main framework

    // ---- Bonuses. `bResetRumtime` refills the actor's pools from its new attributes.

    static void ApplayAttackGroupAttrParam(Actor* pActor, bool bResetRumtime);
    static void ApplayExpandChapterBuff(Actor* pActor);
    // Adds the ExternAttrParam in `externAttrParam` or, if that is empty, the server's. `bDoLevel` first gives the
    // actor the chapter's level, on top of the level of its server record.
    static void ApplayExpandChapterAttr(
        Actor* pActor, bool bResetRumtime, const UserData& externAttrParam, bool bDoLevel);
    static void ApplayAdjustAttrCoefficientFormula(Actor* pActor, bool bResetRumtime);
};

}
