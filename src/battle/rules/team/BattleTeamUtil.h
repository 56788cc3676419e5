#pragma once

#include "actor/Actor.h"

#include <memory>

namespace morvane {

class ABattleLogic;
struct IAttrParam;

// The steps that teams and regions both take with their actors.
class BattleTeamUtil {
public:
    BattleTeamUtil() = delete;

    // Both add to the actor's extern attributes. `bReseRuntime` then refills its pools.
    static void AppendExternAttr(Actor* pActor, const IAttrParam* attrParam, bool bReseRuntime);
    static void AppendExternAttrs(
        Actor* pActor, const std::vector<std::shared_ptr<const IAttrParam>>* attrParam, bool bReseRuntime);

    // Makes a node a visible, living and collectable member of an attack group.
    static void Enlist(AWorldNode& node, uint8_t attackGroup, bool isActive, bool hasLogic);
    static void EnableRunerAI(Actor& actor);
    static void AutoSkill(Actor& actor, bool bAuto);
    static void StartOnGround(Actor& actor, EActionStateType type, bool bForce = false); // if it can do a ground action
    static void RaiseBattleStart(const ABattleLogic& logic, Actor& actor);
    // Pulls a wingman, which may be null, towards `anchor` + `offset`.
    static void Follow(Actor* wingman, const FVector3& anchor, const FVector3& offset, FFloat step, bool runs);
    static int64_t WholeDistance(FFloat a, FFloat b) { return FMath::Abs((a - b).ToLong()); }
};

}
