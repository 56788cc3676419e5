/*
 * Checks the damage calculation against a second implementation and against fixed examples. For
 * the random comparison, Generator writes the global coefficients and returns a Case, Equip copies
 * its two sides onto real actors, and Expect works out the Outcome with a Dice started from the
 * game's own seed. The real hit then has to give the same numbers and leave the same seed behind.
 * The seed must therefore be read before the hit, and the coefficients must not change between the
 * two calculations. The other tests cover base terms, AI events, shared elements and element
 * reactions with small numbers.
 */
#include "skill/Skill.h"
#include "Spies.h"

#include <cmath>
#include <random>

using namespace morvane;

namespace {

// The formula once more, on bare integers of ten-thousandths and with a random source of its own.
using Raw = int64_t;
// Stands for 1.0, so 15000 is 1.5. Health and damage totals are plain whole numbers and are
// multiplied by One before they enter Mul or Buffed.
constexpr Raw One = 10000;

// Truncates toward zero at each call, so the order of a chain of products affects the last digit:
// Mul(1, 5000) is already 0.
Raw Mul(Raw a, Raw b) { return a * b / One; }
// A zero divisor returns the dividend unchanged.
Raw Div(Raw a, Raw b) { return b == 0 ? a : a * One / b; }
// Adds half a step and then truncates, which rounds positive input to the nearest step but moves
// negative input toward zero: -0.3 becomes -2999, not -3000.
Raw FromFloat(float value) { return static_cast<Raw>((value + 0.00005f) * 10000.0f); }
float ToFloat(Raw value) { return static_cast<float>(value) * 0.0001f; }
float Rate(Raw value) { return 0.0001f * static_cast<float>(value); }
// Turns ten-thousandths into whole units, rounding up: 10001 gives 2.
Raw Ceil(Raw value) { return static_cast<Raw>(std::ceil(ToFloat(value))); }
// Rounds to whole units with halves going to the even neighbour in the default rounding mode, so
// 25000 gives 2.
Raw Round(Raw value) { return std::lrint(ToFloat(value)); }

// Repeats the game's random generator. The state wraps at 64 bits, and a draw is taken from the
// bits above the lowest 16.
struct Dice {
    uint64_t state;

    Raw Below(Raw count) {
        state = state * 1103515245 + 36153;
        return static_cast<uint32_t>(state >> 16) % count;
    }
    // A chance of 0 or less, or of One or more, is settled without a draw and leaves the state
    // alone. The comparison includes equality, so a chance of 1 succeeds on both 0 and 1.
    bool Roll(Raw chance) { return chance > 0 && (chance >= One || Below(One) <= chance); }
};

// Attributes of one actor, indexed by EBuffAttrType: the base, then the flat and the relative
// change made by buffs. All three are in ten-thousandths.
struct Side {
    Raw base[BuffAttrCount]{}, value[BuffAttrCount]{}, rate[BuffAttrCount]{};

    // Computes from * (1 + rate * scale) + value * scale, where power alters the scale for three
    // attributes only. With from 100, rate 0.5, value 50 and power 1 the scale is 2, so an Attack
    // becomes 100 * 2 + 100 = 300.
    Raw Buffed(EBuffAttrType type, Raw from, Raw power = 0) const {
        const size_t i = IndexOf(type);
        const bool isScaled =
            type == EBuffAttrType::Attack || type == EBuffAttrType::Defense || type == EBuffAttrType::CritRate;
        const Raw scale = One + (isScaled ? power : 0);
        const Raw result = Mul(from, One + Mul(rate[i], scale)) + Mul(value[i], scale);
        // A critical multiplier is held at 1 or above, whatever the buffs take away.
        return type == EBuffAttrType::Crit ? std::max(result, One) : result;
    }
    Raw Attr(EBuffAttrType type, Raw power = 0) const { return Buffed(type, base[IndexOf(type)], power); }
    // Takes and returns whole units. Both parts are added before the single division, so their
    // fractions count together: rate 5000 of 101 plus value 5000 gives 51, not 50.
    Raw Change(EBuffAttrType type, Raw of) const { return (rate[IndexOf(type)] * of + value[IndexOf(type)]) / One; }
};

// One random hit: both sides and the settings of the damage record. Generator fills it by
// position, so the order of the fields matters.
struct Case {
    Side attacker, target;
    bool isMagic, forcesCritical, hasBuffGroup;
    // Units are mixed here: termAmount, fixed, limit, campAmount and posture are whole points, and
    // the others are ten-thousandths. A limit of 0 means no limit.
    int termRate, termAmount, fixed, limit, campAmount, campRate, career, elementRate, extraChange, extraChance,
        posture;
    Raw skillPower, damagePower, postureShare;
};

// The value is the full damage reported to the spy, while lost is what remains after the limit and
// the target's health cap it. A dodged hit keeps all the defaults.
struct Outcome {
    bool hasLanded = false, isBlocked = false, isCritical = false, givesBuff = false;
    Raw value = 0, lost = 0, postureLost = 0;
};

constexpr int TargetHp = 100000;

// Draws must come in the game's order: dodge, block, critical, spread, extra buff. Moving or
// adding one shifts the later results and the final seed.
Outcome Expect(const Case& c, Dice& dice) {
    using enum EBuffAttrType;
    const Side &a = c.attacker, &t = c.target;
    // The target's power is zero or negative, so it weakens the buffs on its defence and not the
    // base. The trip through float is repeated because it can cost a step, as when a rate of 3000
    // becomes -2999.
    const Raw aPower = FromFloat(ToFloat(a.Attr(BuffRate))), tPower = FromFloat(ToFloat(-t.Attr(DeBuffRate)));
    auto rateOf = [](int k) { return FromFloat(Rate(k)); };
    Outcome out;

    const int hitK = ConfigUtil::HitCoefficient.K1;
    // Magic, a dodge of 0 or a zero coefficient skips the draw. Otherwise a dodge of 2000 against
    // a HitTarget of 500 with K1 at 5000 gives a chance of about 3000, or 30 percent.
    if (!c.isMagic && t.Attr(Dodge) != 0 && hitK != 0 &&
        dice.Roll(static_cast<Raw>(ToFloat(t.Attr(Dodge) - a.Attr(HitTarget)) / Rate(hitK) * 10000.0f)))
        return out;
    out.hasLanded = true;

    // Sums the three terms that the test puts into the record. Attack 100 at termRate 5000,
    // termAmount 7 and a defence of 50 give 50 + 7 + 5 = 62.
    Raw pre = a.Attr(Attack, aPower) * c.termRate / One + c.termAmount * One + t.Attr(Defense, tPower) * 1000 / One;
    // The attacker's Reaction buffs count only if the hit has a camp change of its own. A base of
    // 62 with an amount of 10 and a rate of 2500 becomes 72 * 1.25 = 90.
    if (c.campAmount != 0 || c.campRate != 0) {
        const Raw rate = c.campRate + static_cast<Raw>(ToFloat(a.rate[IndexOf(Reaction)]) * 10000.0f);
        pre = Mul(pre + (c.campAmount + a.value[IndexOf(Reaction)] / One) * One, FromFloat(Rate(rate) + 1));
    }

    const DamageCoefficientParam &blockK = ConfigUtil::BlockCoefficient, &critK = ConfigUtil::CriticalCoefficient;
    const Raw breaking = a.base[IndexOf(BreakBlock)] + rateOf(blockK.K2);
    // With Block 1000, K1 500, breaking 6000 and K3 8000 the chance is 1500 / 6000 * 0.8, or 2000.
    // The limit of 100 keeps the divisor away from zero.
    Raw blockChance =
        breaking > 100 ? Mul(Div(t.base[IndexOf(Block)] + rateOf(blockK.K1), breaking), rateOf(blockK.K3)) : 0;
    // Starting from 0, Buffed leaves only the flat part of a buff, because the rate has nothing to
    // multiply. K4 is the least chance.
    blockChance = std::max(blockChance + a.Buffed(BreakBlock, 0) - t.Buffed(Block, 0), rateOf(blockK.K4));
    out.isBlocked = dice.Roll(static_cast<Raw>(ToFloat(blockChance) * 10000.0f));

    Raw critChance = a.Attr(CritRate, aPower) - t.Attr(ResistCrit);
    // A K2 of 0 leaves the chance unscaled. Otherwise 3000 with a K2 of 15000 becomes 2000.
    if (critK.K2 != 0)
        critChance = static_cast<Raw>(static_cast<float>(critChance) / static_cast<float>(critK.K2) * 10000.0f);
    // A blocked hit cannot be critical. Because of the short circuit, neither a blocked nor a
    // forced hit uses up a draw.
    out.isCritical = !out.isBlocked && (c.forcesCritical || dice.Roll(critChance));
    // A K3 of 0 counts as 1. With a range of 8000 against 2000, K3 at 2 and Crit at 12000 the
    // multiplier is 3000 + 12000 = 1.5.
    const Raw critical = (a.Attr(CritRange) - t.Attr(ResistanceCrit)) / std::max(critK.K3, 1) + a.Attr(Crit);

    const Raw defence = Mul(t.Attr(Defense, tPower), rateOf(ConfigUtil::DerateDamageCoefficient.K2));
    // The ratio r enters the product below as 1 - 1 / (1 + r). An attack of 300 against a defence
    // of 100, with both coefficients at 1, gives r = 3 and a factor of 0.75.
    const Raw ratio =
        defence > 10 ? Div(Mul(a.Attr(Attack, aPower), rateOf(ConfigUtil::DerateDamageCoefficient.K1)), defence) : 0;
    const int thornK = c.isMagic ? ConfigUtil::MagicThornCoefficient.K1 : ConfigUtil::PhysicThornCoefficient.K1;
    const Raw thorn = c.isMagic ? a.Attr(MagicThorn) - t.Attr(MagicDerate) : a.Attr(PhysicThorn) - t.Attr(PhysicDerate);

    Raw harm = pre;
    // Factors are applied one by one because each Mul truncates. The spread is drawn here exactly
    // once and runs from 0.75 to 1.249. The career factor stops at 1.5, so a career of 8000 gives
    // 1.5 and not 1.8.
    for (Raw factor : {One - Div(One, One + ratio), One + (thornK != 0 ? thorn / thornK : 0),
             One + a.Attr(PhysicDamageDeepen) - t.Attr(PhysicDamageDerate), out.isCritical ? critical : One,
             out.isBlocked ? rateOf(blockK.K5) : One, FromFloat(static_cast<float>(750 + dice.Below(500)) * 0.001f),
             std::min(FromFloat(1 + Rate(c.career)), Raw{15000})})
        harm = Mul(harm, factor);
    // The minimum is a share of the value before the factors, and the fixed amount is added after
    // them, so defence does not reduce it. From here on value is in whole units.
    Raw value = Ceil(std::max(harm, Mul(pre, ConfigUtil::ConstMinHurt._val)) + c.fixed * One);

    value = (value * One + value * c.skillPower) / One;
    value = static_cast<Raw>((Rate(c.elementRate) + 1) * static_cast<float>(value));
    // The extra change applies only if the target carries a buff of the searched group. The result
    // is at least 1 even when the change takes nearly everything.
    value = std::max<Raw>(
        static_cast<Raw>(ToFloat(Mul(value * One, c.hasBuffGroup ? FromFloat(Rate(c.extraChange) + 1) : One))), 1);
    out.givesBuff = c.hasBuffGroup && dice.Roll(c.extraChance);

    // Part of the hit goes to posture. For 100 with a share of 0.4 and a conversion of 1.5 the
    // wear is 60, and health takes the other 0.6, also 60 at a damagePower of 1. The power does
    // not touch the wear.
    if (c.posture > 0) {
        const Raw wear = std::max<Raw>(Ceil(Mul(value * c.postureShare, ConfigUtil::ConversionRatio._val)), 1);
        out.postureLost = a.Buffed(PostureDamage, wear * One) / One;
        value = a.Buffed(PostureThornDamage, Round(Mul(value * c.damagePower, One - c.postureShare)) * One) / One;
    } else {
        value = Round(value * c.damagePower);
    }

    value = a.Buffed(ExternDamage, value * One) / One;
    // Adds damage based on full health, which Equip has just restored. A rate of -9990 leaves a
    // thousandth of it, 100 points, plus the flat value.
    if (a.value[IndexOf(ExternHpDamage)] != 0) value += a.Buffed(ExternHpDamage, TargetHp * One) / One;
    // The reduction works on the already deepened value: 100 deepened by half is 150, and a derate
    // of 2000 then takes 30, leaving 120.
    value += a.Change(DamageDeepen, value);
    value -= t.Change(DamageDerate, value);

    out.value = value;
    out.lost = std::min<Raw>(c.limit > 0 ? std::min<Raw>(value, c.limit) : value, TargetHp);
    return out;
}

// Produces the same cases on each run, since the seed is fixed and the standard defines the
// engine's sequence. One more draw anywhere changes all the cases after it.
class Generator {
public:
    // The upper bound is included, so Upto(1) is a coin toss.
    int Upto(int most) { return static_cast<int>(random() % (most + 1)); }
    // Gives 0 at least a third of the time, so that branches on zero are reached often, and
    // otherwise a number from least to most.
    int Sometimes(int least, int most) { return Upto(2) == 0 ? 0 : least + Upto(most - least); }

    Side MakeSide() {
        using enum EBuffAttrType;
        Side side;
        // About one in 21 is forced to 0, a value the wide range would hardly ever give.
        for (EBuffAttrType type : {Attack, Defense}) side.base[IndexOf(type)] = Upto(20) == 0 ? 0 : Upto(900 * One);
        for (EBuffAttrType type : {PhysicThorn, PhysicDerate, MagicThorn, MagicDerate})
            side.base[IndexOf(type)] = Upto(40 * One);
        for (EBuffAttrType type : {Dodge, HitTarget, Block, BreakBlock, ResistCrit, ResistanceCrit, BuffRate,
                 DeBuffRate, PhysicDamageDeepen, PhysicDamageDerate})
            side.base[IndexOf(type)] = Sometimes(1, 3000);
        for (EBuffAttrType type : {CritRate, CritRange, Crit}) side.base[IndexOf(type)] = Upto(14000);

        for (EBuffAttrType type :
            {Attack, Defense, Reaction, PostureDamage, PostureThornDamage, ExternDamage, DamageDeepen}) {
            side.value[IndexOf(type)] = Sometimes(1, 30 * One);
            side.rate[IndexOf(type)] = Sometimes(-3000, 5000);
        }
        for (EBuffAttrType type : {Block, BreakBlock, CritRate}) side.value[IndexOf(type)] = Sometimes(1, 1000);
        side.rate[IndexOf(DamageDerate)] = Sometimes(1, 5000);
        if (Upto(3) == 0) {
            side.value[IndexOf(ExternHpDamage)] = 1 + Upto(5 * One);
            // Keeps the share of full health at 100 points; without it the whole health would be
            // added and the cap would hide the other steps.
            side.rate[IndexOf(ExternHpDamage)] = -9990;
        }
        return side;
    }

    // Overwrites the global coefficients that both Expect and the game read, so a case is valid
    // only until the next call.
    Case MakeCase() {
        ConfigUtil::HitCoefficient = {Sometimes(5000, 20000)};
        ConfigUtil::BlockCoefficient = {
            Upto(1000), Sometimes(3000, 9000), Upto(10000), Sometimes(1, 1500), Upto(10000)};
        // K2 and K3 may both be 0, which exercises the guards around their divisions.
        ConfigUtil::CriticalCoefficient = {0, Sometimes(9000, 30000), Upto(3)};
        ConfigUtil::DerateDamageCoefficient = {Upto(20000), Upto(20000)};
        ConfigUtil::PhysicThornCoefficient = {Sometimes(50, 300)};
        ConfigUtil::MagicThornCoefficient = {Sometimes(50, 300)};
        ConfigUtil::ConstMinHurt = FFloat::Raw(Sometimes(1, 3000));
        ConfigUtil::ConversionRatio = FFloat::Raw(Upto(20000));

        // Braces evaluate their elements from left to right, so the draws have a fixed order, and
        // the attacker's side is made before the target's.
        return {MakeSide(), MakeSide(), Upto(1) == 0, Upto(7) == 0, Upto(1) == 0, Upto(30000), Upto(50),
            Sometimes(1, 40), Sometimes(50, 2000), Sometimes(1, 100), Sometimes(-3000, 5000), Sometimes(-4000, 8000),
            Sometimes(-5000, 9000), Sometimes(-9990, 9000), Sometimes(1, 12000), Upto(1) * 1000000, Sometimes(1, 5000),
            5000 + Upto(15000), Upto(9000)};
    }

private:
    std::mt19937 random{25};
};

// Overwrites the attributes of the previous case and refills health. Only the first AttrCount
// types have a base on the sheet; the rest exist as buff changes alone.
void Equip(Actor& actor, const Side& side) {
    for (size_t i = 0; i < BuffAttrCount; ++i) {
        if (i < AttrCount) Sheet(actor).SetBasseAttr(static_cast<EAttrType>(i), FFloat::Raw(side.base[i]));
        Sheet(actor).GetAttr().arExternAttr[i].value = FFloat::Raw(side.value[i]);
        Sheet(actor).GetAttr().arExternAttr[i].rate = FFloat::Raw(side.rate[i]);
    }
    Pools(actor).hp = Pools(actor).max_hp = TargetHp;
}

}

TEST_CASE("formula: value, flags and random draws equal an independent calculation") {
    using enum EDamageValueType;
    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"group": 7}, "2": {}}})");
    // These bound the random factor that Expect writes as 750 plus a draw below 500.
    ConfigUtil::ConstDef1 = 0.7501f;
    ConfigUtil::ConstDef2 = 1.2501f;

    Actor &attacker = field.Dummy(0), &target = field.Dummy(1);
    const std::unique_ptr<Skill> skill(Create<Skill>());
    const IContextData effect;
    DamageSpy spy(field.damager);
    Generator generator;
    int dodges = 0, blocks = 0, criticals = 0, buffs = 0;

    for (int i = 0; i < 4000; ++i) {
        CAPTURE(i);
        const Case c = generator.MakeCase();
        // A buff left from the previous case would satisfy the group search or look like a newly
        // given extra buff.
        target.GetActorAgent()->ClearBuffer();
        if (c.hasBuffGroup) target.BeginBuffer(1, 1, nullptr, nullptr);
        Equip(attacker, c.attacker);
        Equip(target, c.target);
        Sheet(attacker).SetCareerCoefficient({c.career});
        Pools(target).posture = Pools(target).max_posture = c.posture;
        Pools(target).posture_damage_rate = FFloat::Raw(c.postureShare);
        skill->skillPowerRate = FFloat::Raw(c.skillPower);
        spy.reaction = ElementReactionParam();
        spy.reaction->effectData = &effect;
        spy.reaction->reactionType = ElementReactionParam::ChangesDamage;
        spy.reaction->valueType = 2;
        spy.reaction->value = c.elementRate;

        // The arrays are read in parallel: Attack by termRate, a flat termAmount, and the target's
        // defence by 1000. They must agree with the first sum in Expect.
        const EDamageValueType owners[] = {Attacker, Attacker, Target};
        const uint32_t attributes[] = {2, 2, 3}, kinds[] = {2, 1, 2}, campKinds[] = {1, 2}, groups[] = {7},
                       extraBuffs[] = {2};
        const uint32_t extraChances[] = {static_cast<uint32_t>(c.extraChance)};
        const int32_t values[] = {c.termRate, c.termAmount, 1000}, camp[] = {c.campAmount, c.campRate},
                      changes[] = {c.extraChange};
        BattleFrameDamage damage =
            Battlefield::Fixed(c.fixed, c.isMagic ? EDamageType::MagicDamage : EDamageType::AttackDamage);
        damage.damageGroups = owners;
        damage.attrTypes = attributes;
        damage.valueTypes = kinds;
        damage.propertValues = values;
        damage.limitFixedDamage = c.limit;
        damage.citical_fire = c.forcesCritical;
        damage.campReactionValueTypes = campKinds;
        damage.campReactionValues = camp;
        damage.searchTypeGroupIDs = groups;
        damage.extraDamageChanges = changes;
        damage.extraBuffIds = extraBuffs;
        damage.extraBuffProbabilitys = extraChances;

        ActorAttackData attack = Battlefield::Attack(&attacker, target);
        attack.attack_state_param = skill.get();
        attack.damage_power = FFloat::Raw(c.damagePower);

        // Copies the seed before the hit advances it; Expect then moves only the copy.
        Dice dice{field.game.GetRandomSeed()};
        const Outcome expected = Expect(c, dice);
        spy.hits.clear();
        REQUIRE(field.damager.DoDamageParam(damage, attack, PostAll) == expected.lost);
        // Catches a missing or extra draw even when the damage happens to agree.
        REQUIRE(field.game.GetRandomSeed() == dice.state);
        REQUIRE(Pools(target).hp == TargetHp - expected.lost);
        REQUIRE(Pools(target).posture == c.posture - expected.postureLost);
        REQUIRE((target.GetBuffer(2) != nullptr) == expected.givesBuff);
        REQUIRE(spy.hits.size() == expected.hasLanded);

        dodges += !expected.hasLanded;
        blocks += expected.isBlocked;
        criticals += expected.isCritical;
        buffs += expected.givesBuff;
        // A dodge reports no hit, so there is no first entry to read.
        if (!expected.hasLanded) continue;
        REQUIRE(spy.hits[0].finalValue == expected.value);
        REQUIRE(spy.hits[0].bBlock == expected.isBlocked);
        REQUIRE(spy.hits[0].bCril == expected.isCritical);
    }
    // Guards the test itself: if the generator stopped producing one of these outcomes, the
    // comparisons would still pass.
    CHECK(std::min({dodges, blocks, criticals, buffs}) > 50);
}

TEST_CASE("formula: the base value is the sum of its terms") {
    using enum EDamageValueType;
    Battlefield field;
    Actor &attacker = field.Dummy(0), &ally = field.Dummy(0), &fallen = field.Dummy(0), &target = field.Dummy(1);
    Sheet(ally).SetBasseAttr(EAttrType::Attack, 301);
    Sheet(fallen).SetBasseAttr(EAttrType::Attack, 5000);
    Sheet(target).SetBasseAttr(EAttrType::Attack, 40);
    // Its attack of 5000 would dominate the team terms if the fallen were counted.
    fallen.SetKilled(true);

    // With halves of each attribute, 100 and 40 give 50 + 20 = 70. The living team averages 200.5,
    // hence 20 + 100.25. The top attack of 301 gives 150 without the fraction and replaces the
    // terms before it, while a later term still adds. A lone owner does not match the two entries
    // of the other arrays and gives 0.
    const struct {
        std::vector<EDamageValueType> owners;
        bool hasAttacker;
        float base;
    } rows[] = {{{Attacker, Target}, true, 70}, {{Attacker, Target}, false, 20}, {{Target, TeamAverage}, true, 120.25f},
        {{Attacker, TeamTop}, true, 150}, {{TeamTop, Attacker}, true, 200}, {{Target, TeamTop}, false, 20},
        {{Attacker}, true, 0}};
    const uint32_t twos[] = {2, 2}; // Attack, and Rate
    const int32_t halves[] = {5000, 5000};
    for (const auto& row : rows)
        CHECK(field.damager.CalcPreDamageValue(
                  row.hasAttacker ? &attacker : nullptr, &target, row.owners, twos, twos, halves) == row.base);
}

TEST_CASE("formula: the AI is notified of a hit in order, and its modifiers last for that hit") {
    Battlefield field;
    Actor &attacker = field.Dummy(0), &target = field.Dummy(1);
    // Exactly the sum of the two hits below, 235 and 50, so the second one kills.
    Pools(target).hp = 285;
    AISpy ai(field.game, {310, 311, 312, 314, 317, 318, 53}, {&attacker});

    BattleFrameDamage damage = Battlefield::Fixed(0);
    const EDamageValueType owners[] = {EDamageValueType::Attacker};
    const uint32_t twos[] = {2};
    const int32_t whole[] = {10000};
    damage.damageGroups = owners;
    damage.attrTypes = damage.valueTypes = twos;
    damage.propertValues = whole;
    damage.damageID = 9;
    damage.damageElements = 1 << 2;

    // An attack of (100 + 50) * 2 against a defence of 100 gives 225.
    ai.onEvent = [&](int event) {
        if (event != 312) return;
        CHECK(field.damager.GetFillDamageFrameData().damageID == 9);
        // The 200 acts as a percentage and doubles the attack, while the 10 is added to the
        // finished 225.
        field.damager.SetExternBuffAIAttr(
            EDamageValueType::Attacker, EBuffAttrType::Attack, EValueType::Value, 50, false);
        field.damager.SetExternAIAttrDiscount(EAttrType::Attack, EDamageValueType::Attacker, 200, false);
        field.damager.SetDamageValue(10, false);
    };
    CHECK(field.Hit(&attacker, target, damage) == 235);
    // Taking the log out empties it, so the later check sees the second hit only.
    CHECK(std::exchange(ai.heard, "") ==
        "312(1,1000,0,-1,-1,0,2,1001,1,-1,0,28,2,0,0,1) 317(1,1000,0,-1,-1,0,2,1001,1,-1,0,28,2,0,0,1,225) "
        "318(1,1000,0,-1,-1,0,2,1001,1,-1,0,28,2,0,0,1,225) 311(1,1000,0,-1,-1,2,1001,1,-1,0,225,2,0,0,1,0,1,0) ");
    CHECK(field.damager.GetFillDamageFrameData().damageID == 0);

    ai.onEvent = nullptr;
    // Without modifiers an attack of 100 meets a defence of 100, which halves it to 50.
    CHECK(field.Hit(&attacker, target, damage) == 50);
    CHECK(ai.heard.ends_with(
        "314(1,1000,0,-1,-1,2,1001,1,-1,0,50,2,0,0,1,1) 311(1,1000,0,-1,-1,2,1001,1,-1,0,50,2,0,0,1,0,1,0) "
        "53(2,1001,1,0,1,1000) "));
}

TEST_CASE("formula: equipment of a shared element strengthens a hit") {
    Battlefield field;
    Actor &attacker = field.Dummy(0), &target = field.Dummy(1);
    const auto fire = static_cast<size_t>(EElementType::Fire);
    // A flat 200 on Attack for this element, with no rate. It counts once the target has the flag
    // too: the attack rises from 100 to 300, and the damage from 50 to 225.
    Sheet(attacker).GetAttr().arExternAttr[fire].element[IndexOf(EAttrType::Attack)] = {200, 0};
    Sheet(attacker).GetAttr().equipElementFlags = 1 << fire;

    const EDamageValueType owners[] = {EDamageValueType::Attacker};
    const uint32_t twos[] = {2};
    const int32_t whole[] = {10000};
    ActorAttackData attack = Battlefield::Attack(&attacker, target);
    CHECK(field.damager.DoDamage(EDamageType::AttackDamage, 0, owners, twos, twos, whole, 0, attack, PostAll) == 50);
    Sheet(target).GetAttr().equipElementFlags = 1 << fire;
    CHECK(field.damager.DoDamage(EDamageType::AttackDamage, 0, owners, twos, twos, whole, 0, attack, PostAll) == 225);
}

TEST_CASE("formula: an element reaction gives buffs, fires events, and adds to the damage or makes immune") {
    Battlefield field(SpyGame::type);
    auto& game = field.small.Framework<SpyGame>();
    field.Tables(R"({"buffs": {"1": {}, "2": {}}})");
    Actor &attacker = field.Dummy(0), &target = field.Dummy(1);
    const IContextData effect;
    const uint32_t one[] = {1}, two[] = {2};
    DamageSpy spy(field.damager);
    // The reference stays tied to the spy, so later changes to the reaction affect the hits that
    // follow.
    ElementReactionParam& reaction = spy.reaction.emplace();
    reaction.effectData = &effect;
    reaction.reactionType = 1;
    reaction.valueType = 1;
    reaction.value = 50;
    reaction.targetBuffID = reaction.targetEventID = one;
    reaction.atkBuffID = reaction.atkEventID = two;
    reaction.targetBuffLevel = 3;

    BattleFrameDamage damage = Battlefield::Fixed(100);
    damage.damageElements = 4;
    damage.eventID = 3;
    CHECK(field.Hit(&attacker, target, damage) == 150);
    CHECK(spy.asked.attacker_element_flags == 4);
    CHECK(target.GetBuffer(1)->level == 3);
    CHECK(target.GetBuffer(1)->triggerActor == attacker.GetInstanceID());
    CHECK(attacker.GetBuffer(2) != nullptr);
    // The reaction's events for target and attacker come before the event of the damage record.
    CHECK(game.events == "1 2 3 ");
    // Healing returns 20 and not 70, so the reaction's value is not added to it.
    CHECK(field.Hit(&attacker, target, Battlefield::Fixed(20, EDamageType::Cure)) == 20);

    // A record that is not valid deals nothing, but still reacts.
    damage.attrTypes = {};
    CHECK(field.Hit(&attacker, target, damage) == 50);
    reaction.reactionType = 3;
    CHECK(field.Hit(&attacker, target, Battlefield::Fixed(100)) == 0);
    CHECK(game.texts == "10001003 ");
    // From 1000, only the 150 and the healing of 20 count. The 50 returned for the record that is
    // not valid is not taken from health.
    CHECK(Pools(target).hp == 870);
}
