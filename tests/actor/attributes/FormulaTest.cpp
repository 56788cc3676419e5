/*
 * Checks the arithmetic of attributes at two stages: CalcActorAtribute, which turns config records
 * into base and extern values, and ActorParameter, which joins a base with its buffs into a final
 * value. How amounts and rates combine depends on a global table, ConfigUtil::AttrOperation. The
 * tests that change it through UseOperation set it back to AddMuti at their end, because the table
 * outlives them. Rates in the records are whole numbers in ten-thousandths, so 1000 stands for
 * 0.1.
 */
#include "actor/Arena.h"
#include "actor/attributes/CalcActorAtribute.h"
#include "actor/ConfigUtil.h"
#include "engine/base/Json.h"

#include <random>

using namespace morvane;
using enum EAttrOperation;

namespace {

constexpr uint32_t AttackKind = IndexOf(EAttrType::Attack), Amount = 1, Rate = 2;

void UseOperation(EAttrOperation operation) {
    ConfigUtil::AttrOperation.attrConvertFactors.assign(BuffAttrCount, operation);
}

// Allows 0.002 for the steps of fixed point, plus a share of the expected value: with a tolerance
// of 0.001, a result near 10000 may be off by about 10.
bool IsClose(FFloat actual, double expected, double tolerance = 0) {
    return std::abs(static_cast<double>(actual) - expected) <= 0.002 + tolerance * std::abs(expected);
}

}

TEST_CASE("attributes: final values match the formulas in double") {
    ActorParameter sheet(nullptr);
    std::mt19937 random(1);
    // The raw number counts ten-thousandths, so draw(1) gives 0 to 0.9999 and draw(100) stays
    // below 100.
    auto draw = [&](int limit) { return FFloat::Raw(random() % (limit * 10000)); };

    for (int i = 0; i < 2000; ++i) {
        // The cast and the index into expected below both use i % 5, so the array must keep the
        // order of the enumerators.
        auto operation = static_cast<EAttrOperation>(i % 5);
        UseOperation(operation);
        // Even turns draw a base below 2, so that it falls on both sides of 1, where one of the
        // operations changes its formula.
        FFloat base = draw(i % 2 ? 5000 : 2), buffRate = draw(1);
        std::array<FFloat, 4> values{draw(100), draw(100), draw(100), draw(100)},
            rates{draw(1), draw(1), draw(1), draw(1)};

        sheet.SetBasseAttr(EAttrType::Attack, base);
        sheet.GetBufferValueCache()[AttackKind] = values[0];
        sheet.GetBufferRateCache()[AttackKind] = rates[0];
        sheet.GetGlobalBufferValueCache()[AttackKind] = values[1];
        sheet.GetGlobalBufferRateCache()[AttackKind] = rates[1];
        sheet.GetAttr().arExternAttr[AttackKind].value = values[2];
        sheet.GetAttr().arExternAttr[AttackKind].rate = rates[2];
        // The sheet itself holds three of the four sources. The fourth comes in with the call, in
        // the last entry.
        FVector2 input[] = {{}, {}, {values[3], rates[3]}};

        // The extra rate scales the amounts and the rates of all four sources, but not the base.
        double scale = 1 + static_cast<double>(buffRate), B = static_cast<double>(base), V = 0, R = 0;
        for (int source = 0; source < 4; ++source) {
            V += static_cast<double>(values[source]) * scale;
            R += static_cast<double>(rates[source]) * scale;
        }
        const double expected[] = {
            B * (1 + R) + V, B + R, base < 1 ? B + R : B * (1 + R) + V, (B + V) * (1 + R), B + V * (1 + R)};
        CAPTURE(i);
        REQUIRE(IsClose(sheet.GetAttr(EAttrType::Attack, input, buffRate), expected[i % 5], 0.001));
    }
    UseOperation(AddMuti);
}

TEST_CASE("attributes: special kinds follow their own rules") {
    ActorParameter sheet(nullptr);
    sheet.GetBufferValueCache().fill(10);
    // With 10 in each slot, a rate of 1 or -1 shows who takes it: MaxHp stays at 10, DamageDerate
    // follows only the positive rate, up to 20, and DamageDeepen only the negative one, down to 0.
    CHECK(sheet.GetAttr(EAttrType::MaxHp, {}, 1) == 10);
    CHECK(sheet.GetAttr(EAttrType::DamageDerate, {}, 1) == 20);
    CHECK(sheet.GetAttr(EAttrType::DamageDerate, {}, -1) == 10);
    CHECK(sheet.GetAttr(EAttrType::DamageDeepen, {}, 1) == 10);
    CHECK(sheet.GetAttr(EAttrType::DamageDeepen, {}, -1) == 0);
    CHECK(sheet.GetBuffAttr(EBuffAttrType::Crit, -50) == 1);
    // A kind outside the table gives back the second argument.
    CHECK(sheet.GetBuffAttr(EBuffAttrType(200), 7) == 7);
    CHECK(sheet.GetBuffAttr(EBuffAttrType::LostHpRate, 7) == 1); // without any maximum

    sheet.GetRuntimeParam().max_hp = 200;
    sheet.GetRuntimeParam().hp = 50;
    // These kinds are read from the pools and ignore the second argument: 50 of 200 HP is 150 lost
    // and a rate of 0.25.
    CHECK(sheet.GetBuffAttr(EBuffAttrType::CurHp, 7) == 50);
    CHECK(sheet.GetBuffAttr(EBuffAttrType::CurLostHp, 7) == 150);
    CHECK(sheet.GetBuffAttr(EBuffAttrType::CurHpRate, 7) == 0.25f);
}

TEST_CASE("attributes: an adjustment scales the listed base attributes") {
    ActorParameter sheet(nullptr);
    sheet.SetCareerID(1);
    sheet.SetBasseAttr(EAttrType::Attack, 1000);
    sheet.SetBasseAttr(EAttrType::Defense, 1000);
    AttrAdjustCoefficientFormula formula{255, 500, 30000, 20000, {AttackKind}, {0, 5000}};
    sheet.AdjustFormula(formula);
    CHECK(sheet.GetBaseAttr(EAttrType::Attack) == 1000);

    // Only now does the group match the career set above, so the same formula takes effect: 1000
    // becomes 550, plus 3, times 2, which is 1106. Defense is not listed and stays.
    formula.attackGroup = 1;
    sheet.AdjustFormula(formula);
    CHECK(sheet.GetBaseAttr(EAttrType::Attack) == (550 + 3) * 2);
    CHECK(sheet.GetBaseAttr(EAttrType::Defense) == 1000);
}

TEST_CASE("attribute calculation: each operation applies to both forms of base record") {
    // Amounts of 100 × 1.5 and 50, a rate of 0.1, and an entry of an unknown value type.
    SingleAttrParam single;
    single.attrTypes = AttackKind;
    single.valueTypes = Amount;
    single.values = 100;
    single.rateExtern = 0.5f;
    ExternAttrParam several(
        {}, {AttackKind, AttackKind, AttackKind, 3}, {Amount, Rate, 3, Amount}, {50, 1000, 9, 9}, 0);
    // Its lists differ in length, with two kinds but one value type, so neither 999 may count.
    ExternAttrParam damaged({}, {AttackKind, AttackKind}, {Amount}, {999, 999}, 0);

    CalcExternAttrParam extras;
    extras.SystemAttrs = {&single, &several, &damaged, nullptr};
    // The first field is a mask of careers: bit 3 fits the sheet's career 3, bit 2 does not. Of
    // the two entries for attack in the fitting element only the first, 100, counts.
    extras.StartEles = {{1 << 3, 0, {{}, {AttackKind, AttackKind}, {Amount, Amount}, {100, 999}, 0}},
        {1 << 2, 0, {{}, {AttackKind}, {Amount}, {999}, 0}}};
    ActorParameter sheet(nullptr);
    sheet.SetCareerID(3);

    BaseAttrParam dense;
    dense.Attack = 1000;
    // The attack entry gives 700 + 100 × 3 = 1000, the same base as the dense record.
    BaseAttrArrayParam sparse{{3, AttackKind}, {Amount, Amount}, {1, 700}, {0, 100}, 3};

    struct Case {
        EAttrOperation operation;
        double dense, sparse; // the sparse form also counts the star element
    };
    for (Case c :
        {Case{AddMuti, 1300, 1400}, Case{RateAdd, 1200.1, 1300.1}, Case{IFBaseHasRateAddElseRateAdd, 1320, 1430},
            Case{FinalValueMutiRate, 1320, 1430}, Case{ExternValueMutiRate, 1220, 1330}}) {
        CAPTURE(c.operation);
        UseOperation(c.operation);
        CHECK(IsClose(CalcActorAtribute::CalcAttribute(EAttrType::Attack, dense, extras, &sheet), c.dense));
        CHECK(IsClose(CalcActorAtribute::CalcAttribute(EAttrType::Attack, sparse, extras, &sheet), c.sparse));
    }

    // A base of 0.5 counts in the dense form only.
    UseOperation(IFBaseHasRateAddElseRateAdd);
    single.valueTypes = Rate;
    single.values = 2000;
    extras.SystemAttrs = {&single};
    dense.Attack = 0.5f;
    sparse = {{AttackKind}, {Rate}, {5000}, {}};
    // The rate is 0.2 × 1.5 = 0.3. The dense base is multiplied, 0.5 × 1.3 = 0.65, while the
    // sparse entry is itself a rate and is added, 0.5 + 0.3 = 0.8.
    CHECK(CalcActorAtribute::CalcAttribute(EAttrType::Attack, dense, extras, nullptr) == 0.65f);
    CHECK(CalcActorAtribute::CalcAttribute(EAttrType::Attack, sparse, extras, nullptr) == 0.8f);
    UseOperation(AddMuti);

    CHECK(CalcActorAtribute::GetExternAttr(EAttrType::Attack, &several) == 50);
    // Here the entries simply add up: 50, the rate as 0.1, and the 9 of unknown type as 0.0009.
    CHECK(CalcActorAtribute::GetEquipAttr(EAttrType::Attack, std::vector{several, damaged}, nullptr) == 50.1009);
}

TEST_CASE("attribute calculation: every field of the dense record reaches its kind") {
    // The fields get 1, 2, 3 and so on, so two that changed places would both show a wrong number.
    std::string numbers = "[1";
    for (size_t i = 2; i <= AttrCount; ++i) numbers += "," + std::to_string(i);
    Arena arena;
    REQUIRE(FromJson(numbers + "]", arena.row.attributes) == "");

    SpyActor& hero = arena.Spawn();
    for (size_t i = 0; i < AttrCount; ++i) CHECK(hero.Sheet().GetBaseAttr(EAttrType(i)) == i + 1);
    CHECK(hero.Sheet().GetBaseAttr(EAttrType::MagicThorn) == arena.row.attributes.MagicThorn);
    CHECK(hero.Pools().sp == arena.row.attributes.InitSp);
    CHECK(hero.Pools().max_posture == arena.row.attributes.Posture);
}

TEST_CASE("attribute calculation: extern slots take all sources, but not the base kinds of the own record") {
    constexpr uint32_t RunKind = IndexOf(EBuffAttrType::RunSpeedRate);
    ExternAttrParam gear({}, {AttackKind, RunKind, 76, 4000000000}, {Amount, Rate, Amount, Amount}, {5, 2000, 1, 1}, 0);
    CalcExternAttrParam extras;
    extras.SystemAttrs = {&gear};
    extras.StartEles = {{1, 0, gear}, {2, 0, gear}};
    extras.arrayAttrs = {{AttackKind, RunKind}, {Amount, Amount}, {100, 3}, {0, 1}, 2};

    ActorParameter sheet(nullptr);
    // Set beforehand to show that the calculation clears the slots before it adds.
    sheet.SetExternAttr(EBuffAttrType::Dodge, 9, false);
    CalcActorAtribute::CalcExternAttr(&sheet, extras);
    CHECK(sheet.GetExternAttr(EBuffAttrType::Dodge) == 0);
    // Gear gives 5 and the one fitting star element another 5. The 100 of the own record is left
    // out, as attack is a base kind.
    CHECK(sheet.GetExternAttr(EBuffAttrType::Attack) == 10);
    // The own record does count for this kind, with 3 + 1 × 2 = 5.
    CHECK(sheet.GetExternAttr(EBuffAttrType::RunSpeedRate) == 5);
    CHECK(sheet.GetBufferRate(EBuffAttrType::RunSpeedRate) == 0.4f);
}
