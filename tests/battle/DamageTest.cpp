/*
 * Deals damage in a small started battle and checks what becomes of HP, SP, shields, kill counts
 * and the reports to listeners. Battlefield::Hit deals a record at once, while AddTickDamage and
 * AddBattleDamageAddtive queue theirs until Run lets a frame pass. Pools, attributes and buffs are
 * therefore set up first, then the damage is dealt, then frames run where something was queued.
 * Spies collect what the battle reports, and their callbacks can step in while a hit is under way.
 */
#include "Allocations.h"
#include "Spies.h"

#include <random>

using namespace morvane;
using enum EDamageType;

static void SetBuffAttr(Actor& actor, EBuffAttrType type, FFloat value) {
    Sheet(actor).SetExternAttr(type, value, false);
}

TEST_CASE("damage: each type changes its pool, within the cap") {
    // A target starts with 500 of 1000 HP and 50 of 100 SP, and a limit of 0 means no cap. applied
    // is what Hit returns: 700 of damage yields 500, as no more HP is left. Coefficients count in
    // ten-thousandths, so a shield of 400 at 5000 becomes 200. The last row returns INT32_MIN
    // unchanged, though SP stops at 0.
    const struct {
        EDamageType type;
        int amount, limit, coefficient, applied, hp, sp, shield;
    } rows[] = {
        {AttackDamage, 300, 0, 0, 300, 200, 50, 0},
        {MagicDamage, 300, 200, 0, 200, 300, 50, 0},
        {AttackDamage, 700, 0, 0, 500, 0, 50, 0},
        {Cure, 300, 0, 0, 300, 800, 50, 0},
        {Cure, 300, 200, 0, 200, 700, 50, 0},
        {Shield, 400, 0, 5000, 200, 500, 50, 200},
        {Shield, 400, 100, 0, 100, 500, 50, 100},
        {Sp, 30, 10, 0, 10, 500, 60, 0},
        {Sp, -20, 0, 0, -20, 500, 30, 0},
        {Sp, INT32_MIN, 0, 0, INT32_MIN, 500, 0, 0},
    };

    Battlefield field;
    for (const auto& row : rows) {
        CAPTURE(&row - rows);
        Actor& target = field.Dummy(1);
        Pools(target).hp = 500;
        Pools(target).sp = 50;
        BattleFrameDamage damage = Battlefield::Fixed(row.amount, row.type);
        damage.limitFixedDamage = row.limit;
        damage.shieldDamageCoefficient = row.coefficient;

        CHECK(field.Hit(nullptr, target, damage) == row.applied);
        CHECK(Pools(target).hp == row.hp);
        CHECK(Pools(target).sp == row.sp);
        CHECK(Pools(target).GetSheild() == row.shield);
        CHECK(target.IsKilled() == (row.hp == 0));
    }
}

TEST_CASE("damage: what keeps a hit from the HP, and what passes it") {
    using Setup = void (*)(Battlefield&, Actor&, BattleFrameDamage&);
    // returned and lost differ for an invincible target: Hit still returns 100 while the HP stays.
    // A record that does not fire, or is dodged, returns 0. A shield of 30 lowers both, from 100
    // to 70.
    const struct {
        Setup setUp;
        int returned, lost;
        const char* texts;
    } rows[] = {
        {[](auto&, auto&, auto& damage) { damage.damage_fire = false; }, 0, 0, "10001003 "},
        {[](auto&, auto& target, auto&) { Sheet(target).SetBasseAttr(EAttrType::Dodge, 1); }, 0, 0, "10001001 "},
        {[](auto&, auto& target, auto&) { target.SetInvincibleByDuration(1, true); }, 100, 0, "101 "},
        {[](auto& field, auto&, auto&) { field.status.ApplayInvincible(0x08, 1, true); }, 100, 0, "101 "},
        {[](auto& field, auto&, auto&) { field.status.ApplayInvincible(0x02, 1, true); }, 100, 0, "10001003 "},
        {[](auto& field, auto&, auto&) { field.status.ApplayInvincible(0x01, 1, true); }, 100, 100, ""},
        {[](auto& field, auto&, auto& damage) {
             field.status.ApplayInvincible(0x02, 1, true);
             damage.bIngoreInvincible = true;
         },
            100, 100, ""},
        {[](auto&, auto& target, auto&) { Sheet(target).AppendShield(30); }, 70, 70, ""},
        {[](auto&, auto& target, auto& damage) {
             Sheet(target).AppendShield(30);
             damage.shieldDamageDisregard = true;
         },
            100, 100, ""},
        {[](auto&, auto& target, auto&) { Sheet(target).SetSkill(nullptr); }, 100, 100, ""},
    };

    Battlefield field(SpyGame::type);
    ConfigUtil::HitCoefficient = {10000};
    for (const auto& row : rows) {
        CAPTURE(&row - rows);
        // No frame runs between the rows, so the invincibility that one gives through status would
        // not expire by itself and would reach the next summon.
        field.Restart();
        Actor& summon = field.Dummy(1, {}, EActorType::Summon);
        BattleFrameDamage damage = Battlefield::Fixed(100);
        row.setUp(field, summon, damage);

        CHECK(field.Hit(nullptr, summon, damage) == row.returned);
        CHECK(Pools(summon).hp == 1000 - row.lost);
        CHECK(std::exchange(field.small.Framework<SpyGame>().texts, "") == row.texts);
    }
}

TEST_CASE("damage: a reduction beyond the whole value cancels a hit or a heal, but does not reverse it") {
    const struct {
        EDamageType type;
        EBuffAttrType attribute;
        // An attribute of 1 is the whole value, so these lie far beyond it. Factors such as 1 -
        // 900 or 1 - 12 would be negative and have to stop at 0, or damage would heal and a heal
        // would hurt.
        int value;
    } rows[] = {{AttackDamage, EBuffAttrType::DamageDerate, 900}, {AttackDamage, EBuffAttrType::ProtectLink, 900},
        {Cure, EBuffAttrType::HitCurveHP, -12}};

    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"effects": [29]}}})");
    for (const auto& row : rows) {
        CAPTURE(&row - rows);
        Actor& target = field.Dummy(1);
        target.BeginBuffer(1, 1, &field.Dummy(1), nullptr);
        SetBuffAttr(target, row.attribute, row.value);

        CHECK(field.Hit(nullptr, target, Battlefield::Fixed(100, row.type)) == 0);
        CHECK(Pools(target).hp == 1000);
    }
}

TEST_CASE("damage: life steal and reflection take their share before the cap, a protector after it") {
    Battlefield field;
    field.Tables(
        R"({"buffs": {"1": {"effects": [29], "attributes": [{"type": 71, "valueType": 2, "value": -7500}]}}})");
    Actor &attacker = field.Dummy(0), &target = field.Dummy(1), &protector = field.Dummy(1);
    Pools(attacker).hp = 500;
    SetBuffAttr(attacker, EBuffAttrType::AbsorbHP, 0.5f);
    SetBuffAttr(target, EBuffAttrType::ReverseDamage, 0.1f);
    target.BeginBuffer(1, 1, &protector, nullptr);

    BattleFrameDamage damage = Battlefield::Fixed(400);
    damage.limitFixedDamage = 200;
    // The cap leaves 200 of the 400. The buff's -7500 ten-thousandths reduce the link to a
    // quarter, so the protector takes 50 and the target 150.
    CHECK(field.Hit(&attacker, target, damage) == 150);
    // Both shares come from the uncapped 400: half of it, 200, is gained as life, and a tenth, 40,
    // comes back as reflected damage.
    CHECK(Pools(attacker).hp == 500 + 200 - 40);
    CHECK(Pools(protector).hp == 950);
    CHECK(Runner(target).GetFrameDamage().finalValue == 400);

    // A dead protector takes no share, so the target bears the whole capped 200.
    protector.SetKilled(true);
    CHECK(field.Hit(&attacker, target, damage) == 200);
}

TEST_CASE("damage: a critical heal, and the SP of a hit and of a kill, which only the first target grants") {
    Battlefield field;
    Actor &attacker = field.Dummy(0), &target = field.Dummy(1), &second = field.Dummy(1);
    ConfigUtil::CureCoefficient = {1000, 5000};
    Sheet(attacker).SetBasseAttr(EAttrType::Crit, 2);
    SetBuffAttr(attacker, EBuffAttrType::CurveHP, 0.25f);
    Pools(target).hp = 100;
    BattleFrameDamage cure = Battlefield::Fixed(100, Cure);
    cure.citical_fire = true;
    CHECK(field.Hit(&attacker, target, cure) == 225);

    const uint8_t kinds[] = {1, 2};
    // Kind 1 is a plain amount and kind 2 is in ten-thousandths of the maximum SP, so a hit is
    // worth 5 + 100 * 1100 / 10000 = 16. The struck side gets the same times its coefficient of
    // 5000, which is 8.
    const int32_t gains[] = {5, 1100};
    BattleFrameDamage damage = Battlefield::Fixed(5000);
    damage.attackGainSpType = damage.targetGainSpType = kinds;
    damage.attackGainSpValue = damage.targetGainSpValue = gains;
    Sheet(target).SetHittedSpcCoefficient(5000);
    for (Actor* victim : {&target, &second}) {
        Sheet(*victim).SetAttackerKillSpecValue(30);
        ActorAttackData attack = Battlefield::Attack(&attacker, *victim);
        // 0 for the first victim and 1 for the second, whose hit and kill thus add nothing to the
        // 16 + 30 SP below, though it still counts for the combo.
        attack.attacker_target_count = victim == &second;
        field.damager.DoDamageParam(damage, attack, PostAll);
    }
    CHECK(Pools(attacker).sp == 16 + 30);
    CHECK(Sheet(target).GetStatAttr(EAttrType::MaxSp, true) == 8);
    CHECK(Pools(attacker).combo == 2);
}

TEST_CASE("damage: a soul link evens out the HP of friends, and shares hits and heals by maximum HP") {
    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"effects": [18]}}})");
    Actor &big = field.Dummy(0), &small = field.Dummy(0), &unlinked = field.Dummy(0), &enemy = field.Dummy(1);
    for (Actor* actor : {&big, &small, &enemy}) actor->BeginBuffer(1, 1, nullptr, nullptr);
    // Raises the maximum without healing, so 2000 HP stand against 4000, and the link evens both
    // friends out to half: 1500 and 500. Hits and heals are then split 3 to 1: 400 into 300 and
    // 100, 200 into 150 and 50.
    Pools(big).max_hp = 3000;

    CHECK(field.Hit(&enemy, small, Battlefield::Fixed(400)) == 100);
    CHECK(Pools(small).hp == 500 - 100);
    CHECK(Pools(big).hp == 1500 - 300);

    field.Hit(&unlinked, big, Battlefield::Fixed(200, Cure));
    CHECK(Pools(small).hp == 450);
    CHECK(Pools(big).hp == 1350);
    CHECK(Pools(unlinked).hp + Pools(enemy).hp == 2000);

    // Evening out must not round a shielded friend down to 0 HP.
    Pools(small).hp = Pools(big).hp = 1;
    for (Actor* actor : {&big, &small}) Sheet(*actor).AppendShield(100);
    field.Hit(&enemy, big, Battlefield::Fixed(4));
    // By maximum HP, small would get 2 * 1000 / 4000 = 0.5 of the shared 2 HP. The shields absorb
    // the blow, so nothing else may take its last point.
    CHECK(Pools(small).hp == 1);

    field.Hit(&enemy, small, Battlefield::Fixed(8000));
    CHECK(small.IsKilled());
    CHECK(big.IsKilled());
}

TEST_CASE("damage: queued damage waits for the late update, kills, and cannot hang a frame") {
    Battlefield field;
    field.Tables(R"({"damages": {"1": {"amount": 1}, "2": {"amount": 2}}})");
    Actor &doomed = field.Dummy(1), &target = field.Dummy(1, {9, 0, 0});
    Pools(target).hp = Pools(target).max_hp = 100000;
    DamageSpy spy(field.damager);

    BattleDamage additive;
    additive.pAttacker = &doomed;
    additive.finalValue = 600;
    // This queue takes the HP from pAttacker. Two of the three records already make 1200 against
    // 1000 HP, so the third meets a dead actor and must not count as another kill.
    for (int i = 0; i < 3; ++i) field.damager.AddBattleDamageAddtive(additive);
    for (uint32_t id : {1, 2})
        field.damager.AddTickDamage(&field.game.tables.damages[id], Battlefield::Attack(nullptr, target), PostAll);
    CHECK(Pools(doomed).hp == 1000);

    field.Run(1);
    CHECK(doomed.IsKilled());
    CHECK(field.stats.GetKillMonsterCount() == 1);
    REQUIRE(spy.hits.size() == 2);
    // Of the two tick damages, the one queued last is dealt first.
    CHECK(spy.hits[0].damage_id == 2);

    spy.hits.clear();
    spy.onHit = [&](const BattleDamage&) {
        field.damager.AddTickDamage(&field.game.tables.damages[1], Battlefield::Attack(nullptr, target), PostAll);
    };
    // Called by hand to queue the first damage; from then on each hit queues the next, and only
    // the limit for a frame stops the chain. The damage left over waits, hence one more hit in the
    // frame after onHit is cleared.
    spy.onHit({});
    field.Run(1);
    CHECK(spy.hits.size() == BattleDamager::MaxQueuedPerFrame);
    spy.onHit = nullptr;
    field.Run(1);
    CHECK(spy.hits.size() == BattleDamager::MaxQueuedPerFrame + 1);
}

TEST_CASE("damage: a buff's ticks count once for each layer, and are its giver's, even if that has died") {
    Battlefield field;
    field.Tables(
        R"({"damages": {"1": {"amount": 10}}, "buffs": {"1": {"interval": 0.5, "maxLayer": 3, "tickDamageID": 1}}})");
    Actor &giver = field.Dummy(0), &target = field.Dummy(1, {9, 0, 0});
    DamageSpy spy(field.damager);
    std::string attackers;
    spy.onHit = [&](const BattleDamage& hit) {
        CHECK(field.damager.GetFillDamageFrameData().buffDamageGroup == 1);
        attackers += !hit.pAttacker ? "none " : hit.pAttacker.Get() == &giver ? "giver " : "other ";
    };
    for (int layer = 0; layer < 2; ++layer) target.BeginBuffer(1, 1, &giver, nullptr);

    // 16 frames of 1/30 second are 0.53 seconds, so each of the three runs covers one tick of the
    // 0.5 interval. A tick is reported as a single hit with both layers in it: 3 * 2 * 10 = 60 HP
    // in all.
    field.Run(16);
    // Keeps the dead giver in the world, so that hits still name it; after SetDestroy the
    // reference reads as empty and the attacker is none.
    giver.SetKillAutoDestroy(false);
    giver.SetKilled(true);
    SetBuffAttr(giver, EBuffAttrType::AbsorbHP, 1);
    field.Run(16);
    CHECK(Pools(giver).hp == 1000); // a dead giver steals no life
    giver.SetDestroy();
    field.Run(16);

    CHECK(attackers == "giver giver none ");
    CHECK(Pools(target).hp == 940);
}

TEST_CASE("damage: every death counts as one kill, whatever it is due to") {
    const std::pair<const char*, std::function<void(Battlefield&, Actor & hero, Actor & monster)>> deaths[] = {
        {"a hit", [](auto& field, Actor& hero, Actor& monster) { field.Hit(&hero, monster, Battlefield::Fixed(100)); }},
        {"its own reflected blow",
            [](auto& field, Actor& hero, Actor& monster) {
                SetBuffAttr(hero, EBuffAttrType::ReverseDamage, 1);
                field.Hit(&monster, hero, Battlefield::Fixed(400));
            }},
        {"the protection of a friend",
            [](auto& field, Actor& hero, Actor& monster) {
                Actor& ward = field.Dummy(1);
                ward.BeginBuffer(1, 1, &monster, nullptr);
                // The monster protects the ward with half of the hit, so 200 of the 400 reach its
                // 100 HP.
                field.Hit(&hero, ward, Battlefield::Fixed(400));
            }},
        {"a debuff", [](auto&, Actor& hero, Actor& monster) { monster.BeginBuffer(2, 1, &hero, nullptr); }},
        {"a plain loss of HP", [](auto&, Actor&, Actor& monster) { Sheet(monster).DoHpDrop(100); }},
    };

    for (const auto& [name, kill] : deaths) {
        INFO(std::string(name));
        Battlefield field;
        field.Tables(R"({"buffs": {"1": {"effects": [29], "attributes": [{"type": 71, "valueType": 2, "value": -5000}]},
            "2": {"attributes": [{"type": 72, "value": -100}]}}})");
        Actor &hero = field.Dummy(0), &monster = field.Dummy(1, {9, 0, 0});
        Pools(monster).hp = 100;
        // 1001 is the id that Dummy gives to group 1, 1000 + group, so this one death has to end
        // the battle.
        field.battle.RefreshPasstCondition(EDungonPassBit::KillBoss, 1001, 1);
        kill(field, hero, monster);
        field.Run(2);
        CHECK(field.stats.GetKillMonsterCount() == 1);
        CHECK(field.battle.IsOvered());
    }
}

namespace {

// Throws at each change of one actor's pools.
class FaultyGame : public CombatGame {
    TYPE(FaultyGame, CombatGame)
public:
    // Null while the actors are created, so no callback throws until a test names its victim.
    const Actor* victim = nullptr;

    void OnActorAttrChange(Actor* actor, EAttrType, int, int, bool, const UserData&) override {
        if (actor == victim) throw std::runtime_error("no such row");
    }
};
REGISTER(FaultyGame)

}

TEST_CASE("damage: a callback that throws costs nobody the damage, and deals none of it again") {
    Battlefield field(FaultyGame::type);
    Actor &first = field.Dummy(1), &second = field.Dummy(1, {9, 0, 0});
    field.small.Framework<FaultyGame>().victim = &second;
    for (Actor* target : {&first, &second}) {
        BattleDamage damage;
        damage.pAttacker = target;
        damage.finalValue = 100;
        field.damager.AddBattleDamageAddtive(damage);
    }
    // Runs far longer than the queue needs: damage that stayed queued after the exception would be
    // dealt again and take more than 100.
    field.Run(20);
    CHECK(Pools(first).hp == 900);
    CHECK(Pools(second).hp == 900);

    Sheet(second).DoHpDrop(900);
    CHECK(second.IsKilled());
    // Revives the actor without HP, so the critical hit below has to kill it anew, despite the
    // callback that throws.
    second.SetKilled(false);
    BattleFrameDamage critical = Battlefield::Fixed(5000); // reported in another way
    critical.citical_fire = true;
    field.Hit(&first, second, critical);
    CHECK(second.IsKilled());
}

TEST_CASE("damage: one blow hits each enemy in its volume once, and numbers them") {
    Battlefield field;
    Actor& knight = *field.game.Spawn(Battlefield::Knight, {}, 0);
    Actor &near = field.Dummy(1, {0, 0, 1}), &far = field.Dummy(1, {0, 0, 1.9f});
    // This dummy stands behind the knight and the next one is a friend in front of it; neither may
    // be hit or use up a number.
    field.Dummy(1, {0, 0, -1.5f});
    field.Dummy(0, {0.2f, 0, 1.5f});
    DamageSpy spy(field.damager);
    std::string numbers;
    spy.onHit = [&](const BattleDamage&) {
        numbers += std::to_string(field.damager.GetFillDamageFrameData().frame_attack_index);
    };

    field.Run(22);
    // frame_attack_index counts the targets of the blow from 1, so a target struck twice would
    // make this text longer.
    CHECK(numbers == "12");
    CHECK(Pools(near).hp < 1000);
    CHECK(Pools(far).hp < 1000);
    CHECK(field.stats.GetAttackTotalCnt(knight.GetAttackGroup()) == 2);
}

TEST_CASE("damage: the blows of a charmed fighter hit its friends instead") {
    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"duration": 9, "effects": [9]}}})");
    Actor& knight = *field.game.Spawn(Battlefield::Knight, {}, 0);
    // The two stand at the same distance, mirrored about the knight's forward axis, so range
    // cannot decide who is hit.
    Actor &enemy = field.Dummy(1, {0.3f, 0, 1.2f}), &friendly = field.Dummy(0, {-0.3f, 0, 1.2f});
    knight.BeginBuffer(1, 1, &enemy, nullptr);
    field.Run(40);
    CHECK(Pools(enemy).hp == 1000);
    CHECK(Pools(friendly).hp < 1000);
}

TEST_CASE("damage: armour that buffs have broken lets the whole blow through") {
    Battlefield field;
    field.Tables(R"({"damages": {"1": {"terms": [{"rate": 10000}]}}})");
    ConfigUtil::ConstDef1 = ConfigUtil::ConstDef2 = 1;
    Actor& hero = field.Dummy(0);
    // The expected loss is 100 * attack / (attack + defence): 100 * 100 / 200 = 50, and 100 with
    // no defence left. At -199 the defence would be -99 and the quotient 10000, so it has to count
    // as 0.
    for (const auto& [broken, lost] : {std::pair(0, 50), std::pair(-100, 100), std::pair(-199, 100)}) {
        Actor& target = field.Dummy(1, {0, 0, 9});
        Sheet(target).SetExternAttr(EBuffAttrType::Defense, broken, false);
        field.damager.AddTickDamage(&field.game.tables.damages[1], Battlefield::Attack(&hero, target), PostAll);
        field.Run(1);
        CHECK(Pools(target).hp == 1000 - lost);
    }
}

TEST_CASE("damage: a hit survives whatever its callbacks do, and leaves nothing in the next battle") {
    Battlefield field;
    // when picks the callback: the computed value, the reported hit or the AI event. what picks
    // the deed: a restart, an emptied world, the attacker's death or its removal.
    for (int when = 0; when < 3; ++when)
        for (int what = 0; what < 4; ++what) {
            CAPTURE(when);
            CAPTURE(what);
            field.Restart();
            const Ref<Actor> knight = field.game.Spawn(Battlefield::Knight, {}, 0), first = &field.Dummy(1, {0, 0, 1});
            field.Dummy(1, {0, 0, 1.5f});
            Pools(*first).hp = 1;

            bool hasActed = false;
            auto act = [&](int now) {
                // The comparison comes first, so that calls from the other callbacks do not use up
                // the single turn. The exchange comes before the deed, as the Hit below can call
                // back into act.
                if (now != when || std::exchange(hasActed, true)) return;
                if (what == 0) field.Restart();
                if (what == 1) field.game.world()->ClearWorld();
                if (what == 2) field.Hit(first.Get(), *knight, Battlefield::Fixed(9999));
                if (what == 3) knight->SetDestroy();
            };
            DamageSpy spy(field.damager);
            spy.onValue = [&](int&) { act(0); };
            spy.onHit = [&](const BattleDamage&) { act(1); };
            AISpy ai(field.game, {312}, {knight.Get()});
            ai.onEvent = [&](int) { act(2); };

            field.Run(40);
            CHECK(hasActed);
            // A restart begins the count anew, so the new battle must show no kill.
            CHECK(field.stats.GetKillMonsterCount() <= (what == 0 ? 0 : 1));
            CHECK(field.battle.IsStarting());
        }
}

TEST_CASE("damage: in brawls, the HP lost equals the statistics and the reported damage less overkill") {
    Battlefield field;
    field.game.tables.damages[1].buffs.clear();
    field.game.tables.damages[1].Index();
    ConfigUtil::HitCoefficient = {10000};
    ConfigUtil::BlockCoefficient = {0, 10000, 10000, 0, 5000};
    ConfigUtil::ConstDef1 = 0.9f;

    auto brawl = [&](uint32_t seed) {
        field.Restart(seed);
        DamageSpy spy(field.damager);
        std::mt19937 random(seed);
        std::vector<Actor*> actors;
        for (int i = 0; i < 8; ++i) {
            const uint32_t cast[] = {Battlefield::Knight, Battlefield::Wolf, Battlefield::Grunt, Battlefield::Ogre};
            const FVector3 position(static_cast<int>(random() % 12), 0, static_cast<int>(random() % 12));
            actors.push_back(field.game.Spawn(cast[random() % 4], position, i % 2));
            // Dead fighters stay in the world, as their pools and records are read after the
            // brawl.
            actors.back()->SetKillAutoDestroy(false);
        }

        auto isWipedOut = [&](uint8_t group) {
            return std::ranges::all_of(
                actors, [&](Actor* actor) { return actor->GetAttackGroup() != group || actor->IsKilled(); });
        };
        for (int frame = 0; !isWipedOut(0) && !isWipedOut(1); ++frame) {
            REQUIRE(frame < 3000);
            field.Run(1);
            for (Actor* actor : actors) REQUIRE(actor->IsKilled() == (Pools(*actor).hp <= 0));
        }

        int lost = 0, reported = 0, deadMonsters = 0;
        for (Actor* actor : actors) {
            const ActorStatData* record = field.stats.GetStatData(actor);
            // An actor without a record must not have lost any HP.
            CHECK(Pools(*actor).max_hp - Pools(*actor).hp == (record ? record->battleDetial.HurtDamage : 0));
            lost += Pools(*actor).max_hp - Pools(*actor).hp;
            deadMonsters += actor->IsKilled() && actor->Is<AMonster>();
        }
        // bDamageExport is what went beyond the victim's last HP: a blow of 50 at 30 HP counts as
        // 50 - 20 = 30. Negative values are raised to 0, so they cannot add to the sum.
        for (const BattleDamage& hit : spy.hits)
            reported += hit.finalValue - std::max(static_cast<int>(hit.bDamageExport), 0);
        CHECK(reported == lost);
        CHECK(field.stats.GetTotalDamage() == lost);
        CHECK(field.stats.GetKillMonsterCount() == deadMonsters);
        // The random state serves as a fingerprint of the run: two brawls that happen to lose the
        // same HP can still be told apart by it.
        return std::pair(lost, field.game.GetRandomSeed());
    };

    const auto first = brawl(1);
    for (uint32_t seed = 2; seed <= 6; ++seed) CHECK(brawl(seed) != first);
    // Comes after five other brawls in the same game, so state that they left behind would show as
    // a different result.
    CHECK(brawl(1) == first);
}

TEST_CASE("damage: a hit allocates nothing, and a record that a listener keeps does not change") {
    Battlefield field(SpyGame::type);
    Actor &attacker = field.Dummy(0), &target = field.Dummy(1);
    // The first hit may allocate what later ones reuse, so it is made before the count.
    field.Hit(&attacker, target, Battlefield::Fixed(1));
    CHECK(CountAllocations([&] { field.Hit(&attacker, target, Battlefield::Fixed(2)); }) == 0);

    target.SetInvincibleByDuration(1, true);
    // A hit on an invincible target makes the game show a text, whose data SpyGame keeps in
    // textData. The copy below must still read 3 after the next hit has reported 4.
    field.Hit(&attacker, target, Battlefield::Fixed(3));
    const UserData kept = field.small.Framework<SpyGame>().textData;
    field.Hit(&attacker, target, Battlefield::Fixed(4));
    CHECK(kept.Get<BattleDamage>()->finalValue == 3);
}
