/*
 * Compares LockSearcher with a plain second version of its rules. MakeCrowd fills a battle with
 * random actors and notes in Facts what it gave them; Candidates filters the crowd from these
 * notes alone, and CheckSearch holds the outcome against what RunSearch gets from the searcher.
 * Both forms of LockHitTarget go through this path. The later cases use small fixed scenes for
 * what the random test leaves out, such as ignored nodes, several conditions, kept lists and the
 * state of the target.
 */
#include "actionstate/ActionStateGraph.h"
#include "skill/LockSearcher.h"
#include "skill/Skirmish.h"

#include <random>

using namespace morvane;

namespace {

using Lock = ELockHitType;
using Order = ELockHitCondition;

// These values are the ids of the rows in SearchBuffs, so both must keep the same order. Boon and
// Bane also have to be 1 and 2, the numbers that the random test passes as the buff id of a
// condition.
enum : uint32_t { Boon = 1, Bane, Charm, Taunt, Hidden };
const char* const SearchBuffs = R"("buffs": {"1": {}, "2": {"buffType": 4}, "3": {"buffType": 0, "effects": [9]},
    "4": {"buffType": 0, "effects": [13]}, "5": {"buffType": 0, "effects": [15]}})";

// What the oracle knows of an actor. It reads nothing back from the actor itself.
struct Facts {
    Skirmisher* actor;
    EActorType kind;
    int group, externType, config, hp, maxHp, sp, attack, career, camp, teamRow, teamIndex, damageType;
    double x, y, z, halfWidth;
    bool isAlive, isVisible, hasShield, looksAhead;
    std::set<uint32_t> buffs{};
    const Facts* taunter = nullptr;
    std::vector<const Facts*> lastHits{};

    bool Has(uint32_t buff) const { return buffs.contains(buff); }
    // Two borders, at -4 and 4, make three lanes. An x of exactly 4 is already in lane 1, one of
    // -4 still in lane 0. The offset gives the lane of an edge.
    int Lane(double offset = 0) const { return x + offset < -4 ? -1 : x + offset < 4 ? 0 : 1; }
    double SquaredDistanceTo(const Facts& other) const { return std::pow(x - other.x, 2) + std::pow(z - other.z, 2); }
};

// One search, as both sides get it. A distance of 0 means 500, a negative count asks for all
// targets, and a set bit in filters shuts actors out.
struct Query {
    Lock type;
    LockParam param;
    double distance;
    int count;
    bool hasHeight;
    uint32_t filters;
    bool isListForm;
};

// Positions are multiples of a half, so that `double` and fixed point agree exactly.
std::vector<Facts> MakeCrowd(Skirmish& skirmish, std::mt19937& random, int size) {
    // The remainder gives the same crowd on every platform, as the standard fixes the output of
    // mt19937 but not that of its distributions.
    auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    std::vector<Facts> crowd;
    for (int i = 0; i < size; ++i) {
        // Braces evaluate from left to right, so a new draw here changes those after it. The small
        // ranges make ties and matches common, and externType has to reach 3 and 7, which
        // IsCollected looks for in a boss and a trap.
        Facts facts{nullptr, EActorType(below(6)), below(3), below(8), below(3), 1 + below(500), 500 + 500 * below(2),
            below(101), below(300), below(3), below(3), below(3), below(3), below(3), (below(49) - 24) / 2.0,
            below(3) * 1.5, (below(49) - 24) / 2.0, below(4) == 0 ? 3.0 : 0.0, below(10) > 0, below(10) > 0,
            below(3) == 0, below(4) == 0};

        skirmish.row.id = facts.config;
        skirmish.row.attributes.MaxHp = static_cast<float>(facts.maxHp);
        skirmish.row.attributes.Attack = static_cast<float>(facts.attack);
        Skirmisher& actor = skirmish.Add(static_cast<uint8_t>(facts.group), {}, facts.kind);
        actor.SetFinalPosition(
            FVector3::Raw(int64_t(facts.x * 10000), int64_t(facts.y * 10000), int64_t(facts.z * 10000)));
        actor.SetDirectionImmediately(FVector3::forward);
        // Together with the direction above, this limits some lock types to targets at the actor's
        // own z or beyond.
        actor.SetLockHitRound(!facts.looksAhead);
        actor.SetVisible(facts.isVisible);
        actor.GetActionStateGraph()->SetMaxTargetZoom(facts.halfWidth);
        actor.externType = facts.externType;
        actor.Pools().hp = facts.hp;
        actor.Pools().sp = facts.sp;
        actor.Pools().shield_extern = facts.hasShield;
        actor.Sheet().SetCareerID(static_cast<uint8_t>(facts.career));
        actor.Sheet().SetCamp(static_cast<uint8_t>(facts.camp));
        actor.Sheet().SetTeamRow(static_cast<uint8_t>(facts.teamRow));
        actor.Sheet().SetTeamIndex(static_cast<uint8_t>(facts.teamIndex));
        actor.Sheet().SetDamageType(static_cast<uint8_t>(facts.damageType));
        facts.actor = &actor;
        crowd.push_back(facts);
    }

    // A second pass, because the pointers taken here need a crowd that no longer grows. Returning
    // the vector leaves its elements where they are, but a copy would still point into the old
    // one.
    for (Facts& facts : crowd) {
        // Four neighbours in a row. With 90 actors, first is at most 85 and the last index 88. The
        // size must be above 4, or there is nothing to draw from.
        for (int first = below(size - 4), i = 0; i < 4; ++i) {
            facts.lastHits.push_back(&crowd[first + i]);
            facts.actor->Agent().lastHits.push_back(crowd[first + i].actor);
        }

        const Facts& giver = crowd[below(size)];
        for (uint32_t buff : {Boon, Bane, Charm, Taunt, Hidden}) {
            if (!facts.isAlive || below(buff <= Bane ? 2 : 7) != 0) continue;
            facts.buffs.insert(buff);
            facts.actor->Buff(buff, giver.actor);
        }
        if (facts.Has(Taunt)) facts.taunter = &giver;
        facts.actor->SetKilled(!facts.isAlive);
    }
    return crowd;
}

// Tells whom a lock type gathers before sides and conditions count. The two forms of the search
// differ for some types: with a list, the last-hit types keep to lastHits and Trap to externType
// 7, while ObstacleEleAndTrap gathers actors in place of elements.
bool IsCollected(const Facts& caller, const Facts& other, const Query& query) {
    using enum EActorType;
    const bool isActor = other.kind == Player || other.kind == Monster || other.kind == Summon || other.kind == Mecha;
    // A living taunter is the one candidate left, whatever the lock type. A dead one no longer
    // binds.
    if (caller.taunter && caller.taunter->isAlive) return &other == caller.taunter;

    switch (query.type) {
    case Lock::LastAttackHitFriend:
    case Lock::LastAttackHitEnemy: return query.isListForm ? std::ranges::count(caller.lastHits, &other) : isActor;
    case Lock::Monster: return other.kind == Monster;
    case Lock::Boss: return other.kind == Monster && other.externType == 3;
    case Lock::ObstacleEle: return other.kind == Element;
    case Lock::Trap: return other.kind == Element && (!query.isListForm || other.externType == 7);
    case Lock::ObstacleEleAndTrap: return query.isListForm ? isActor : other.kind == Element;
    case Lock::FriendSummonActor: return other.kind == Summon && other.group == caller.group;
    case Lock::EnemySummonActor: return other.kind == Summon && other.group != caller.group;
    case Lock::AllSummonActor: return other.kind == Summon;
    default: return isActor;
    }
}

bool IsRelated(const Facts& caller, const Facts& other, const Query& query) {
    const bool isSelf = &caller == &other, isHostile = caller.group != other.group;
    // Charm turns the sides round: a charmed caller takes its own group as enemies, and anyone
    // else who is charmed. To a charmed caller in group 0, an uncharmed actor of group 1 is
    // neither friend nor enemy, so both last-hit types below accept it, as each only excludes the
    // opposite side.
    const bool isFriend = isSelf || (!isHostile && !caller.Has(Charm));
    const bool isEnemy = !isSelf && (caller.Has(Charm) ? !isHostile || other.Has(Charm) : isHostile);
    const bool isSeen = !caller.looksAhead || other.z >= caller.z;
    const bool hasConfig = other.config == query.param.param.x;

    switch (query.type) {
    case Lock::AllEnemy:
    case Lock::Enemy: return isEnemy && isSeen;
    case Lock::TeamMember: return isFriend;
    case Lock::Team: return isFriend && !isSelf;
    case Lock::FriendConfigIDActor: return isFriend && hasConfig;
    case Lock::EnemyConfigIDActor: return isEnemy && isSeen && hasConfig;
    case Lock::LastAttackHitFriend: return !isEnemy;
    case Lock::LastAttackHitEnemy: return !isFriend;
    case Lock::Monster: return isSeen;
    default: return true;
    }
}

// The map holds the conditions that can refuse a target. One that is not in it, such as
// NearDistance, lets everyone pass and matters only for the order.
bool MeetsCondition(const Facts& caller, const Facts& other, const LockParam& param) {
    const int x = param.param.x;
    const std::map<Order, bool> filters = {{Order::OwnShield, other.hasShield}, {Order::OwnBuff, other.Has(Boon)},
        {Order::OwnDebuff, other.Has(Bane)}, {Order::OwnBuffID, other.Has(x)}, {Order::UnOwnBuffID, !other.Has(x)},
        {Order::Genere, other.career == x}, {Order::TeamRow, other.teamRow == x}, {Order::Camp, other.camp == x},
        {Order::DamageType, other.damageType == x}, {Order::TeamSymmetryIndex, other.teamIndex == caller.teamIndex}};
    return !filters.contains(param.condition) || filters.at(param.condition);
}

// Keeps the order of the crowd, which CheckSearch relies on when it asks for all targets. A lane
// of 255 means that any lane will do.
std::vector<const Facts*> Candidates(
    const std::vector<Facts>& crowd, const Facts& caller, const Query& query, int lane) {
    std::vector<const Facts*> accepted;
    for (const Facts& other : crowd) {
        // A monster uses its externType as the bit, so filters of 4 drop summons and also monsters
        // of externType 2. The rest get bit 31, which the random filters below 64 do not set.
        const int filterBit = other.kind == EActorType::Monster ? other.externType
            : other.kind == EActorType::Summon                  ? 2
            : other.kind == EActorType::Player                  ? 4
                                                                : 31;
        const double height = std::abs(caller.y - other.y);

        const bool canBeTarget =
            query.type == Lock::DeadTeamMember ? !other.isAlive && other.group == caller.group : other.isAlive;

        if (!canBeTarget || !other.isVisible || other.Has(Hidden) || (query.filters >> filterBit & 1)) continue;
        // The lane has to lie between those of the left and right edge. With x 3.5 and a halfWidth
        // of 3 the edges are at 0.5 and 6.5, so lanes 0 and 1 both match.
        if (lane != 255 && (lane < other.Lane(-other.halfWidth) || lane > other.Lane(other.halfWidth))) continue;
        // Both limits are included. The caller itself, with a difference of 0, drops out.
        if (query.hasHeight && (height < 1.5 || height > 3)) continue;
        if (caller.SquaredDistanceTo(other) >= std::pow(query.distance > 0 ? query.distance : 500, 2)) continue;
        if (IsCollected(caller, other, query) && IsRelated(caller, other, query) &&
            MeetsCondition(caller, other, query.param))
            accepted.push_back(&other);
    }
    return accepted;
}

// The smallest comes first.
double KeyOf(const Facts& caller, const Facts& other, Order order) {
    switch (order) {
    case Order::FarDistance: return -caller.SquaredDistanceTo(other);
    case Order::NearDistance: return caller.SquaredDistanceTo(other);
    case Order::LowerHpRate: return 1.0 * other.hp / other.maxHp;
    case Order::ToperHpRate: return -1.0 * other.hp / other.maxHp;
    case Order::LowerSpRate: return other.sp;
    case Order::ToperSpRate: return -other.sp;
    case Order::LowerAttack: return other.attack;
    case Order::ToperAttack: return -other.attack;
    case Order::LowerHp: return other.hp;
    case Order::ToperHp: return -other.hp;
    // A charmed caller prefers those who are charmed as well, then the highest group. 256
    // outweighs the group, which stays below 3 here.
    default: return caller.Has(Charm) ? -(other.Has(Charm) * 256 + other.group) : caller.SquaredDistanceTo(other);
    }
}

std::vector<const Facts*> RunSearch(
    Skirmish& skirmish, const std::vector<Facts>& crowd, const Facts& caller, const Query& query) {
    LockSearcher& searcher = *skirmish.battle.lockSearcher();
    LockTargets found;
    if (query.isListForm) {
        searcher.LockHitTarget(caller.actor, found, query.type, query.distance, {&query.param, 1}, query.count,
            query.hasHeight, 1.5f, 3, query.filters);
    } else {
        // With nullptr the searcher answers in its shared list, which a later search overwrites,
        // so the targets are copied out at once.
        const auto* nodes = searcher.LockHitTarget(caller.actor, nullptr, query.type, query.distance, query.param,
            query.count, query.hasHeight, 1.5f, 3, query.filters);
        found.assign(nodes->begin(), nodes->end());
    }

    std::vector<const Facts*> result;
    for (const Ref<AWorldNode>& node : found) result.push_back(&*std::ranges::find(crowd, node.Get(), &Facts::actor));
    return result;
}

// Returns the number of targets.
size_t CheckSearch(Skirmish& skirmish, const std::vector<Facts>& crowd, const Facts& caller, const Query& query) {
    // 100 and 200 both stand for the lane of the caller, but 200 widens to all lanes when that one
    // has no candidate. Other values are used as the lane itself.
    const int selector = query.param.lockRode;
    auto expected = Candidates(crowd, caller, query, selector == 100 || selector == 200 ? caller.Lane() : selector);
    if (expected.empty() && selector == 200) expected = Candidates(crowd, caller, query, 255);

    const std::vector<const Facts*> found = RunSearch(skirmish, crowd, caller, query);
    // A request for all targets is not sorted, and gives taunting ones no precedence.
    if (query.count < 0) {
        REQUIRE(found == expected);
        return found.size();
    }

    // Those with the taunt effect among the first come before all others.
    std::vector<const Facts*> first;
    // Takes the taunting targets it meets until count others have been passed; i stands still
    // after a removal, as the next one moves up. With a count of 2 and T1 A T2 B T3, T1 and T2 are
    // taken and T3 is left, since B is the second one passed.
    for (int i = 0; i < query.count && i < std::ssize(expected);) {
        if (!expected[i]->Has(Taunt)) {
            ++i;
            continue;
        }
        first.push_back(expected[i]);
        expected.erase(expected.begin() + i);
    }
    const bool isRandom = query.param.condition == Order::Random;
    // The taunting ones use up the count only when the pick is random. With a count of 3 and two
    // of them, up to 3 more may follow, but for Random just 1. If they alone reach the count,
    // nothing follows.
    const size_t room = std::ssize(first) >= query.count ? 0 : query.count - (isRandom ? first.size() : 0);
    REQUIRE(found.size() == first.size() + std::min(room, expected.size()));
    REQUIRE(std::equal(first.begin(), first.end(), found.begin()));
    REQUIRE(std::set(found.begin(), found.end()).size() == found.size());

    auto key = [&](const Facts* other) { return KeyOf(caller, *other, query.param.condition); };
    std::ranges::sort(expected, {}, key);
    for (size_t i = first.size(); i < found.size(); ++i) {
        REQUIRE(std::ranges::count(expected, found[i]) == 1);
        // Compares keys and not actors, since targets with equal keys may come in either order.
        if (!isRandom) REQUIRE(key(found[i]) == key(expected[i - first.size()]));
    }
    return found.size();
}

}

TEST_CASE("search: every lock type and condition equals brute force over random crowds") {
    Skirmish skirmish(SearchBuffs);
    std::mt19937 random(5);
    auto pick = [&]<class T>(std::initializer_list<T> values) { return values.begin()[random() % values.size()]; };
    std::map<int, size_t> foundByType, foundByCondition;

    for (int round = 0; round < 3; ++round) {
        skirmish.battle.world()->Clear();
        const std::vector<Facts> crowd = MakeCrowd(skirmish, random, 90);

        for (int type = 1; type <= static_cast<int>(Lock::AllSummonActor); ++type)
            for (int condition = 0; Lock(type) != Lock::Self && condition <= static_cast<int>(Order::BattleImmeRank);
                 ++condition)
                for (bool isListForm : {false, true}) {
                    const LockParam param{
                        Order(condition), {pick({1, 2}), 0, 0}, pick.operator()<int16_t>({255, 255, 100, 200, -1, 1})};
                    const Query query{Lock(type), param, pick({0.0, 5.0, 12.5}), pick({-1, 0, 1, 3, 100}),
                        random() % 5 == 0, random() % 4 == 0 ? static_cast<uint32_t>(random() % 64) : 0, isListForm};

                    CAPTURE(type);
                    CAPTURE(condition);
                    const size_t found = CheckSearch(skirmish, crowd, crowd[random() % crowd.size()], query);
                    foundByType[type] += found;
                    foundByCondition[condition] += found;
                }
    }

    // Guards against a hollow pass: if a type found nothing on both sides, its comparisons would
    // hold without testing it. Adding 0 still creates the entry, so such a type shows up here.
    for (const auto& counts : {foundByType, foundByCondition})
        for (const auto& [which, found] : counts) CHECK_MESSAGE(found > 0, which);
}

TEST_CASE("search: the first condition that accepts a candidate decides, and ignored nodes are skipped") {
    Skirmish skirmish;
    Skirmisher &caller = skirmish.Add(), &near = skirmish.Add(1, {0, 0, 2}), &far = skirmish.Add(1, {0, 0, 9});
    LockSearcher& searcher = *skirmish.battle.lockSearcher();
    // No one has a shield at first, so OwnShield accepts nobody and FarDistance decides.
    // NearDistance is not reached.
    const std::vector<LockParam> conditions = {
        {Order::OwnShield, {}}, {Order::FarDistance, {}}, {Order::NearDistance, {}}};

    LockTargets found;
    CHECK(searcher.LockHitTarget(&caller, found, Lock::Enemy, 999999, conditions, 2));
    CHECK(found == LockTargets{&far, &near});

    LockSearcher::IdSet ignored;
    ignored.Add(far.GetInstanceID());
    searcher.LockHitTarget(&caller, found, Lock::Enemy, 0, conditions, 2, false, 0, 0, 0, &ignored);
    CHECK(found == LockTargets{&near});

    // Now OwnShield accepts near, and far is left out although the count has room for it.
    near.Sheet().AppendShieldExtern(1);
    searcher.LockHitTarget(&caller, found, Lock::Enemy, 0, conditions, 2);
    CHECK(found == LockTargets{&near});
}

TEST_CASE("search: finding nothing keeps the caller's own list, but not what the shared list held") {
    Skirmish skirmish;
    Skirmisher &caller = skirmish.Add(), &mate = skirmish.Add();
    LockSearcher& searcher = *skirmish.battle.lockSearcher();

    LockSearcher::Nodes own{&mate};
    CHECK(searcher.LockHitTarget(&caller, &own, Lock::Enemy, 0, {}, 1)->size() == 1);
    CHECK(searcher.LockHitTarget(&caller, nullptr, Lock::Team, 0, {}, 1)->size() == 1);
    CHECK(searcher.LockHitTarget(&caller, nullptr, Lock::Enemy, 0, {}, 1)->empty());
    CHECK(!searcher.LockHitTarget(&caller, nullptr, Lock::None, 0, {}, 1));

    // These two need no search, and no count.
    CHECK(*searcher.LockHitTarget(&caller, &own, Lock::Self, 0, {}, 0) == LockSearcher::Nodes{&caller});
    CHECK(searcher.LockHitTarget(&caller, &own, Lock::FollowTo, 0, {}, 0)->empty());
    caller.Agent().leader = &mate;
    CHECK(*searcher.LockHitTarget(&caller, &own, Lock::FollowTo, 0, {}, 0) == LockSearcher::Nodes{&mate});
}

TEST_CASE("search: picking sorts all candidates, also those that are not picked") {
    Skirmish skirmish;
    Skirmisher& caller = skirmish.Add();
    LockSearcher::Nodes crowd, picks;
    for (int distance : {5, 3, 8, 1, 6, 2}) crowd.push_back(&skirmish.Add(1, {0, 0, distance}));

    LockSearcher::Catches candidates;
    LockSearcher::Searchs(&caller, Lock::Enemy, candidates, {Order::NearDistance, {}}, 1, crowd, 100, false, 0, 0, 0);
    LockSearcher::SortCatchActors(&caller, Order::NearDistance, picks, candidates, 1);
    // Index 3 is the enemy at distance 1.
    CHECK(picks == LockSearcher::Nodes{crowd[3]});
    CHECK(candidates.size() == crowd.size());
    CHECK(std::ranges::is_sorted(candidates, {}, &SearchActor::sqrtDistance));
}

TEST_CASE("search: an enemy below the ground is not found, but one that stands on a slope is") {
    Skirmish skirmish(R"("skills": {"1": {"lockType": 2}})");
    Skirmisher &hero = skirmish.Add(), &enemy = skirmish.Add(1, {0, 0, 3});
    for (const auto& [depth, isFound] : {std::pair(0.0002f, true), std::pair(0.5f, false)}) {
        // Puts the ground above the enemy, which itself stays at height 0. A gap of 0.0002 is
        // tolerated, one of 0.5 is not.
        enemy.SetTerrain({0, depth, 3});
        CHECK((hero.Learn(1).GetLockTargets(&hero, true) != nullptr) == isFound);
    }
}

TEST_CASE("search: an actor that enters, flees or is thrown cannot be locked on to") {
    Skirmish skirmish(R"("skills": {"1": {"tag": 1}})", R"({"id": 4, "name": "enter", "type": 10, "duration": 1},
        {"id": 5, "name": "flee", "type": 13, "duration": 1}, {"id": 6, "name": "hurt", "type": 50, "duration": 1})");
    Skirmisher& actor = skirmish.Add();
    // The hurt state has to come last, as the steps after the loop go on from it.
    for (const char* state : {"enter", "flee", "hurt"}) {
        actor.StartActionByName(state, 0, 1, true);
        CHECK_MESSAGE(!LockSearcher::CanDoLockHitState(&actor), state);
    }

    // In a hit reaction it depends on the skill that the actor is about to use.
    actor.Book().AddCommand(&actor.Learn(1), false);
    CHECK(LockSearcher::CanDoLockHitState(&actor));
    // Being thrown outweighs the skill that allowed the lock a moment ago.
    actor.Push({3, 0, 0});
    CHECK(!LockSearcher::CanDoLockHitState(&actor));
}
