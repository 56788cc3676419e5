/*
 * Carries out graph commands on the battle and answers queries about it. GetBattleCommands ties
 * each id to a function, which reads its inputs and writes its results by port index through the
 * CommandCall. The bool it returns says whether the command could be applied, which often means no
 * more than that its subject was found. Many functions write a default result first, so that an
 * early return does not leave an old value in the port.
 */
#include "actionstate/ActionState.h"
#include "actor/ActorWalk.h"
#include "ai/AIAgent.h"
#include "ai/battle/CommandCall.h"
#include "battle/combat/actors/AWingman.h"
#include "battle/combat/BattleDamager.h"
#include "battle/rules/stats/BattleActorAttrStater.h"
#include "battle/rules/stats/BattleStats.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"
#include "skill/SkillInformation.h"

// The commands and queries about nodes, attributes, skills, targets and damage. The table at the end names their ports.
// Writing a port may run other nodes, but a node that they free stays readable until the world's next update.

namespace morvane {

namespace {

// ---- Nodes and statistics

bool GetAgentID(CommandCall& call) {
    // An id that finds no node falls back to the agent's own, just as 0 does. If the node has no
    // AI, port 1 stays as it was and the command still succeeds.
    const AWorldNode* node = call.In(0) > 0 ? call.FindNode(0) : nullptr;
    if (!node) node = call.OwnNode();
    if (node && node->GetAI()) call.Out(1, node->GetAI()->GUID());
    return true;
}

// Actors of group 0 share the lane that the game module reports, or 0 if the game is no such
// module. For the others the lane is their x position, rounded: 1.8 gives 2, and under the default
// rounding mode 2.5 gives 2 as well.
bool GetLane(CommandCall& call) {
    const Actor* actor = call.OwnActor();
    if (!actor) return false;

    const auto* game = As<AFrameworkModule>(&call.game);
    if (actor->GetAttackGroup() == 0) call.Out(0, game ? game->GetCurrentRode() : 0);
    else call.Out(0, ToInteger<int>(std::nearbyint(actor->GetPosition().x.ToFloat())));
    return true;
}

bool HasBodyPart(CommandCall& call) {
    const Actor* actor = call.OwnActor();
    if (actor) call.Out(1, !actor->GetActorParameter()->IsBoydPartBroken(call.In<uint32_t>(0)));
    return actor;
}

bool CountActorsOfType(CommandCall& call) {
    const BattleStats* stats = call.game.Get<BattleWorld>(true)->GetLogic<BattleStats>();
    if (stats) call.Out(1, stats->GetActorTypeCount(call.In<EActorType>(0)));
    return stats;
}

bool CountProjectiles(CommandCall& call) {
    const BattleStats* stats = call.game.Get<BattleWorld>(true)->GetLogic<BattleStats>();
    if (stats) call.Out(1, stats->GetProjectileCount(call.In<uint32_t>(0)));
    return stats;
}

bool MeasureDistance(CommandCall& call) {
    // Written before anything is looked up, so a missing node or actor reads as farther away than
    // any real distance.
    call.Out(2, INT32_MAX);
    const AWorldNode* from = call.In(0) != 0 ? call.FindNode(0) : call.OwnActor();
    const Actor* to = call.FindActor(1);
    if (!from || !to) return false;

    // Height counts here, unlike in CollectNearby. A distance of 2.5 is reported as 250.
    call.Out(2, ToInteger<int>((to->GetPosition() - from->GetPosition()).magnitude().ToFloat() * 100));
    return true;
}

bool CollectNearby(CommandCall& call) {
    constexpr int AnyGroup = -1, OwnGroup = -2;
    constexpr int WholeWorld = 1'000'000; // keeps the square in range
    const AWorldNode* own = call.OwnNode();
    if (!own) return false;

    call.Out(4, 0);
    // Only the square of the radius is compared, so -5 selects the same nodes as 5.
    const int radius = std::clamp(call.In(0), -WholeWorld, WholeWorld);
    const int group = call.In(1) == OwnGroup ? own->GetAttackGroup() : call.In(1);
    const bool isOwnLast = call.In(2);
    const auto types = call.In<uint32_t>(3);

    ForEachNode(call.game.world(), [&](const AWorldNode& node) {
        // The port is a mask with one bit for each actor type: a node of type 3 passes if bit 3,
        // of value 8, is set. Masking the type with 31 keeps the shift within the 32 bits, beyond
        // which it would be undefined.
        if ((isOwnLast && &node == own) || !(types >> (static_cast<int>(node.GetActorType()) & 31) & 1)) return;
        if (group != AnyGroup && group != node.GetAttackGroup()) return;

        FVector3 offset = node.GetPosition() - own->GetPosition();
        // Dropping the height makes this a distance on the ground, so a node high above the own
        // one is still near.
        offset.y = 0;
        if (offset.sqrMagnitude() <= FFloat(radius) * radius) call.agent.AddShareList(node.GetInstanceID());
    });

    // The own node was held back in the loop so that it comes after the others. It is added
    // whatever its type, as the mask and the group were not applied to it.
    if (isOwnLast) call.agent.AddShareList(own->GetInstanceID());
    // This is the length of the whole share list, so entries from before this command count as
    // well.
    call.Out(4, call.agent.GetShareListCount());
    return true;
}

bool GetStatistic(CommandCall& call) {
    if (!call.OwnNode()) return false;

    // Stays in the port when the node or the battle is missing, and for a kind that the switch
    // gives no figure for.
    call.Out(3, -1);
    const AWorldNode* node = call.In(1) != 0 ? call.FindNode(1) : call.OwnNode();
    const BattleWorld* battle = call.Battle();
    if (!node || !battle) return false;

    // Stands in for the record of a node that has none, so such a node reports the figures of a
    // default record and not -1. It has to outlive the reference below, which may be bound to it.
    const ActorStatData nothing;
    const BattleStats* stats = battle->GetLogic<BattleStats>();
    const ActorStatData& record = stats && stats->GetStatData(node) ? *stats->GetStatData(node) : nothing;

    using enum EDungonPassBit;
    switch (call.In<EDungonPassBit>(0)) {
    case Distance: call.Out(3, record.runDistance); break;
    case Score: call.Out(3, record.score); break;
    case Time: call.Out(3, record.runTime); break;
    case Gold: call.Out(3, record.gold); break;
    case KillBoss: call.Out(3, record.GetMonsterTypeKillCount(EMonsterType::Boss)); break;
    case PickObject: call.Out(3, record.GetPickObjectStat(call.In(2))); break;
    case KillMonsterType: call.Out(3, record.GetMonsterTypeKillCount(call.In<EMonsterType>(2))); break;
    case PickItem: call.Out(3, record.GetDropPickStat(call.In(2))); break;
    case TeamHP:
    case LiveMember:
    case LimitTime: Logger::Warning("unsupport"); break;
    default: break;
    }
    return true;
}

// ---- Attributes

bool GetAttribute(CommandCall& call) {
    const Actor* actor = call.In(0) > 0 ? call.OwnIfMissing(0) : call.OwnActor();
    if (!actor) return false;

    const auto type = call.In<EAttrType>(1);
    const ActorParameter& sheet = *actor->GetActorParameter();
    // Only these two have a current value beside the maximum. For the other attributes port 2 is
    // not written, and the percentage comes out as 0.
    const bool isPool = type == EAttrType::MaxHp || type == EAttrType::MaxSp;
    const int current = !isPool    ? 0
        : type == EAttrType::MaxHp ? sheet.GetRuntimeParam().hp
                                   : sheet.GetRuntimeParam().sp;
    const int max = ToInteger<int>(sheet.GetAttr(type).ToFloat());

    if (isPool) call.Out(2, current);
    // Ports 3 and 4 get the maximum and the percentage: 250 of 1000 gives 25. The test for a
    // positive maximum avoids a division by zero.
    call.Out(3, {max, max > 0 ? ToInteger<int>(static_cast<float>(current) * 100 / static_cast<float>(max)) : 0});
    return true;
}

bool ChangeBaseAttribute(CommandCall& call) {
    constexpr int Add = 1;
    const auto type = call.In<EAttrType>(1);
    Actor* actor = call.OwnIfZero(0);
    if (!actor || type == EAttrType::Num) return false;

    ActorParameter& sheet = *actor->GetActorParameter();
    const FFloat base = sheet.GetBaseAttr(type);
    // In mode 1 the value is added as it stands, so 30 on a base of 200 gives 230. Otherwise it is
    // a change in ten-thousandths: 2500 turns 200 into 250, and -10000 turns it into 0.
    sheet.SetBasseAttr(type, call.In(2) == Add ? base + call.In(3) : base * (call.TenThousandths(3) + 1));
    return true;
}

bool WatchAttribute(CommandCall& call) {
    Actor* actor = call.OwnIfZero(0);
    const BattleWorld* battle = call.Battle();
    if (!actor || !battle) return false;

    // Port 2 is in milliseconds and is handed over in seconds, so 1500 becomes 1.5. A battle
    // without this logic watches nothing, and the command still succeeds.
    if (auto* watchers = battle->GetLogic<BattleActorAttrStater>())
        watchers->BeginStater(
            actor, call.In<EAttrType>(1), call.Thousandths(2), call.In(3), 0, 0, call.In<AttrStater::EStatType>(4));
    return true;
}

bool ClearAttributeTotal(CommandCall& call) {
    constexpr int Losses = 2;
    Actor* actor = call.OwnIfMissing(0);
    const auto kind = call.In<uint8_t>(2);
    // The flag is true for kinds 0 and 1 alike and false for 2. A higher kind clears nothing, but
    // the command succeeds as long as there is an actor.
    if (actor && kind <= Losses) actor->GetActorParameter()->ClearAttrStat(call.In<EAttrType>(1), kind != Losses);
    return actor;
}

// ---- Action states and skills

bool GetRunningState(CommandCall& call) {
    const Actor* actor = call.OwnActor();
    if (!actor) return false;

    const ActionState* state = actor->GetCurrentRuningActionState();
    // The zeros are for a command node. In a query the false result makes BuildArgv leave them
    // out, so the node does not receive them.
    if (!state) {
        call.Out(0, {0, 0, 0});
        return false;
    }

    // The state's parameter need not be a skill, and then the third result is 0.
    const auto* skill = As<Skill>(state->GetStateParam());
    call.Out(0,
        {static_cast<int>(state->GetActionStateType()), static_cast<int>(state->GetCore()->tag),
            skill ? static_cast<int>(skill->nGuid) : 0});
    return true;
}

const SkillInformation* BookOf(const Actor* actor) { return actor ? actor->GetSkill() : nullptr; }

// By the id at `index` or, if that is 0, by the tag after it.
Skill* FindSkill(const CommandCall& call, const SkillInformation& book, size_t index) {
    // An id takes precedence: with id 12 and tag 3 only skill 12 is looked up, and the tag is not
    // tried if that fails. With both at 0 there is no skill.
    const auto id = call.In<uint32_t>(index), tag = call.In<uint32_t>(index + 1);
    return id != 0 ? book.GetSkill(id) : tag != 0 ? book.GetSkillByTag(tag) : nullptr;
}

// Succeeds whenever the actor has a skill book, so a skill it lacks is answered with 0 and not
// with a failure.
bool HasSkill(CommandCall& call) {
    call.Out(3, 0);
    const SkillInformation* book = BookOf(call.OwnUnlessPositive(2));
    if (book && FindSkill(call, *book, 0)) call.Out(3, 1);
    return book;
}

// The actor comes first in these ports, so the id and tag start at 1, not at 0 as in HasSkill. A
// skill that is not found reads as level 0.
bool GetSkillLevel(CommandCall& call) {
    call.Out(3, 0);
    const SkillInformation* book = BookOf(call.OwnUnlessPositive(0));
    if (const Skill* skill = book ? FindSkill(call, *book, 1) : nullptr) call.Out(3, skill->skillLevel);
    return book;
}

bool ChangeCooldown(CommandCall& call) {
    constexpr int BySeconds = 1, ByShare = 2;
    const SkillInformation* book = BookOf(call.OwnUnlessPositive(0));
    Skill* skill = book ? FindSkill(call, *book, 1) : nullptr;
    // Only a cooldown that is already running is changed, so a positive value cannot start one.
    // Having nothing to change still counts as success if the actor has a skill book.
    if (!skill || skill->runingCD <= 0) return book;

    const auto mode = call.In<uint8_t>(3);
    // The seconds are made whole before they are added: 20000 adds 2 and -30000 takes 3 away.
    if (mode == BySeconds) skill->runingCD += ToInteger<int>(call.TenThousandths(4));
    // The share is taken of the full cooldown, not of what is left. With a full cooldown of 10 and
    // a value of -5000, 5 is taken off, so 8 left become 3.
    if (mode == ByShare) skill->runingCD += (skill->cd * call.TenThousandths(4)).ToInt();
    // A reduction larger than what is left would otherwise leave a negative cooldown.
    skill->runingCD = FMath::Max(skill->runingCD, FFloat::zero);
    return true;
}

bool SetSkillPower(CommandCall& call) {
    const SkillInformation* book = BookOf(call.OwnIfMissing(0));
    // The rate is replaced, not added to, so running the command twice with 150 leaves it at 1.5.
    // An actor without a skill of this tag is no failure.
    if (Skill* skill = book ? book->GetSkillByTag(call.In<uint32_t>(1)) : nullptr)
        skill->skillPowerRate = call.Hundredths(2);
    return book;
}

// ---- Lock targets

// These commands are only for the agents of actors, whichever actor they name.
Actor* NamedByActor(const CommandCall& call) { return call.OwnActor() ? call.OwnIfZero(0) : nullptr; }

bool LockOnTarget(CommandCall& call) {
    Actor *own = call.OwnActor(), *target = call.FindActor(0);
    if (own && target) own->AddLockTarget(target, true);
    return own && target;
}

// The skill is only a condition: the own actor must have it. The lock itself is that of
// LockOnTarget, which reads the target from port 0 and does not learn of the skill.
bool LockOnTargetForSkill(CommandCall& call) {
    const SkillInformation* book = BookOf(call.OwnActor());
    return book && call.In(1) > 0 && book->GetSkill(call.In<uint32_t>(1)) && LockOnTarget(call);
}

bool ClearTargets(CommandCall& call) {
    Actor* actor = NamedByActor(call);
    if (actor) actor->ClearLockTargets();
    return actor;
}

bool CountTargets(CommandCall& call) {
    call.Out(1, 0);
    Actor* actor = call.OwnUnlessPositive(0);
    // An actor without a target list counts as having 0 targets, which is a success. Only a
    // missing actor fails.
    if (const LockTargets* targets = actor ? actor->GetLockTargets() : nullptr)
        call.Out(1, static_cast<int>(targets->size()));
    return actor;
}

bool GetTarget(CommandCall& call) {
    call.Out(2, 0);
    Actor* actor = call.OwnUnlessPositive(0);
    const LockTargets* targets = actor ? actor->GetLockTargets() : nullptr;
    const int index = call.In(1);
    // The index starts at 0. The list may hold null entries, so a valid index alone does not prove
    // that there is a target to take the id from.
    if (!targets || index < 0 || index >= std::ssize(*targets) || !(*targets)[index]) return false;

    call.Out(2, (*targets)[index]->GetInstanceID());
    return true;
}

// ---- Actors and teams

bool StartFrenzy(CommandCall& call) {
    Actor* actor = NamedByActor(call);
    if (actor) actor->GetActorParameter()->GetRuntimeParam().frenzy_trigger = ActorRuntimeParameter::Frenzied;
    return actor;
}

bool IsLeader(CommandCall& call) {
    const Actor* actor = NamedByActor(call);
    if (!actor) return false;

    const BattleWorld* battle = call.Battle();
    // Whatever is not a player counts as leading, even without a battle. A player leads only if it
    // is the very actor that the battle names as leader, and so never without a battle.
    call.Out(1, actor->GetActorType() != EActorType::Player || (battle && battle->GetLeaderPlayer(0) == actor));
    return true;
}

// The finder is a template argument, so one body serves wingmen and artifacts while each row still
// holds a plain function. The ports are the other way round here: the result goes to 0 and the
// group is read from 1.
template<AWingman* (BattleWorld::*Find)(uint8_t) const> bool GetCompanionLevel(CommandCall& call) {
    call.Out(0, 0);
    const Actor* own = call.OwnActor();
    const BattleWorld* battle = call.Battle();
    if (!own || !battle) return false;

    const AWingman* companion = (battle->*Find)(call.In(1) >= 0 ? call.In<uint8_t>(1) : own->GetAttackGroup());
    if (companion) call.Out(0, companion->GetActorParameter()->GetLevel());
    return companion;
}

bool GetGroup(CommandCall& call) {
    // Group 0 is a valid group as well, so the port alone does not tell a missing actor from one
    // of group 0.
    call.Out(1, 0);
    const Actor* actor = call.OwnUnlessPositive(0);
    if (actor) call.Out(1, actor->GetAttackGroup());
    return actor;
}

// ---- Projectiles and damage

template<bool Adds> bool ChangeProjectilePower(CommandCall& call) {
    const ProjectileManager* projectiles = call.game.GetProjectileManager();
    AProjectile* shot = projectiles ? projectiles->FindProjectile(call.In(0)) : nullptr;
    // Without Adds the sum starts from zero, which replaces the power: 50 sets it to 0.5. With
    // Adds the same value raises a power of 1 to 1.5.
    if (shot) shot->damage_power = (Adds ? shot->damage_power : FFloat::zero) + call.Hundredths(1);
    return shot;
}

bool AddToHit(CommandCall& call) {
    BattleDamager* damager = call.OwnActor() ? call.Logic<BattleDamager>() : nullptr;
    if (!damager) return false;

    // With ports 200, 50, 30 and 2 the share is 200 × 50 / 100 = 100 and the damage 2 × (30 + 100)
    // = 260. The Wrap functions take the place of plain operators, whose signed overflow would be
    // undefined.
    const int share = ToInteger<int>(static_cast<float>(WrapMul(call.In(0), call.In(1))) * 0.01f);
    const int damage = WrapMul(call.In(3), WrapAdd(call.In(2), share)), cap = call.In(4);
    // A cap of 250 turns 260 into 250, while a cap of 0 or less sets no limit. It is an upper
    // bound only, so a negative damage passes unchanged.
    damager->SetDamageValue(cap > 0 ? std::min(damage, cap) : damage, false);
    return true;
}

bool QueueDamage(CommandCall& call) {
    Actor* actor = call.OwnUnlessPositive(0);
    if (!actor || !call.Battle()) return false;

    BattleDamage damage;
    damage.pAttacker = actor; // additive damage falls on the record's attacker
    damage.damageType = call.In<EDamageType>(1);
    damage.finalValue = call.In(2);
    // The hit is placed where the named actor stands, as the ports give no other position.
    damage.hitPosition = static_cast<Vector3>(actor->GetPosition());
    if (auto* damager = call.Logic<BattleDamager>()) damager->AddBattleDamageAddtive(damage);
    return true;
}

bool GetCurrentHit(CommandCall& call) {
    // Without a damager the eight ports keep their values, and the result depends only on whether
    // there is a battle.
    if (const auto* damager = call.Logic<BattleDamager>()) {
        const BattleFrameDamage hit = damager->GetFillDamageFrameData();
        call.Out(0,
            {static_cast<int>(hit.damageID), static_cast<int>(hit.skillLevel), static_cast<int>(hit.damageGroupID),
                hit.buffDamageCall, static_cast<int>(hit.buffDamageGroup), static_cast<int>(hit.buffDamageType),
                static_cast<int>(hit.buffDamageGroupType), hit.frame_attack_index});
    }
    return call.Battle();
}

}

// The ports of each row; results follow the arrow. An actor id of 0 means the agent's own.
std::span<const BattleCommand> GetBattleCommands() {
    using enum BattleCommand::Use;
    // The flags say who may run a row: Node lets AIExcuderHandler run it and Query lets BuildArgv.
    // Both compare the number of values with AIUtil::GetTypeArgvCount, so a change to a row's
    // ports has to agree with those counts or the call is refused. The table is static because the
    // returned span refers to it.
    static constexpr BattleCommand commands[] = {
        {3, Node, GetAgentID},             // node -> the id of its AI agent
        {5, Query, GetLane},               // -> lane
        {32, Query, HasBodyPart},          // body part -> is intact
        {50, Query, CountActorsOfType},    // actor type -> count
        {55, Node, MeasureDistance},       // node, actor -> hundredths
        {56, Node, CollectNearby},         // radius, group (-1 any, -2 own), self last, node types -> shared; unused
        {59, Node, GetStatistic},          // EDungonPassBit, node, config id -> figure
        {102, Node | Query, GetAttribute}, // actor, attribute -> current, maximum, percent
        {107, Node | Query | PassesOn, ChangeBaseAttribute}, // actor, attribute, mode (1 adds, else scales), value
        {110, Node, WatchAttribute},                         // actor, attribute, ms, hundredths, EStatType
        {201, Query, CountProjectiles},                      // projectile id -> count
        {302, Node | Query, GetRunningState},                // -> type, tag, skill
        {313, Node | PassesOn, AddToHit},                    // a, b, c, d, cap: adds d × (c + a × b / 100)
        {315, Node | Query, HasSkill},                       // skill, tag, actor -> has
        {316, Node | Query, GetSkillLevel},                  // actor, skill, tag -> level
        {319, Node, ChangeCooldown},                         // actor, skill, tag, mode, ten-thousandths
        {5000, Node, LockOnTarget},                          // target
        {5001, Node, ChangeProjectilePower<false>},          // projectile, hundredths
        {5002, Node, ChangeProjectilePower<true>},           // the same
        {5003, Node, ClearAttributeTotal},                   // actor, attribute, 0 or 1 gains, 2 losses
        {5004, Node, SetSkillPower},                         // actor, tag, hundredths
        {5005, Node, LockOnTargetForSkill},                  // target, skill
        {5006, Node, LockOnTarget},                          // target; unused
        {5007, Node, ClearTargets},                          // actor
        {5008, Node, StartFrenzy},                           // actor
        {5009, Node, IsLeader},                              // actor -> leads, or is no player
        {5010, Node, GetCompanionLevel<&BattleWorld::GetWingMan>},  // -> level; group (negative: own)
        {5011, Node, GetCompanionLevel<&BattleWorld::GetArtifact>}, // the same
        {5012, Node | Query, QueueDamage},                          // actor, EDamageType, value
        {5013, Node | Query, GetCurrentHit}, // -> damage id, level, group, by buff, buff id, type, group, index
        {5014, Node, CountTargets},          // actor -> count
        {5015, Node, GetTarget},             // actor, index -> target
        {5016, Node, GetGroup},              // actor -> attack group
    };
    return commands;
}

}
