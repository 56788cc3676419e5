/*
 * Checks how linked actors share a hit, and how the lines and markers of links and the coins of
 * drops come and go with the actors. The damage tests use a Battlefield and compare health with
 * integer shares. The others use ShownField, which runs the sample's content: they link members or
 * drop coins, run frames so that the effects can arrive, and then count the instances on show with
 * InUse.
 */
#include "../Spies.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/combat/links/LinkerNodes.h"
#include "battle/rules/level/ADropItemManager.h"
#include "engine/effects/LineRenderer.h"
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "TempFolder.h"

using namespace morvane;

namespace {

const std::string Bond = "Assets/Battle/Effects/Bond.prefab", Marker = "Assets/Battle/Props/Chest.prefab",
                  Coin = "Assets/Battle/Props/Coin.prefab";

// A battle with the sample's content, whose effects take some frames to arrive.
struct ShownField {
    // Built in this order because each member needs an earlier one: small lives on folder, game in
    // small, and links is looked up in game.
    TempFolder folder;
    SmallGame small{folder / "game", "game/content", CombatGame::type};
    CombatGame& game = small.Framework<CombatGame>();
    BattleLinker& links = *game.Battle().GetLogic<BattleLinker>();
    ActorRow row;

    ShownField() {
        REQUIRE(game.LoadRules());
        small.files->SetCapability(1000, 100, 60);
        row.graph = "Fighter";
        row.attributes.MaxHp = 100;
        game.BeginBattle(1);
    }
    ~ShownField() { game.EndBattle(); }

    AWorldNode* Member(const FVector3& position) { return game.Spawn(row, position, 1, EActorType::Monster); }
};

// Skips instances that lie recycled in a pool. The pointers hold for the moment of the call, as
// later frames may recycle them.
std::vector<AInstanceAble*> InUse(const std::string& file) {
    std::vector<AInstanceAble*> found;
    Scenes::Each<AInstanceAble>([&](AInstanceAble& able) {
        if (!able.IsRecyled() && able.AssetFile() == file) found.push_back(&able);
    });
    return found;
}

}

TEST_CASE("links: each link that holds the target divides the hit again") {
    Battlefield field;
    Actor &target = field.Dummy(1), &first = field.Dummy(1), &second = field.Dummy(1), &third = field.Dummy(1);
    BattleLinker& links = *field.battle.GetLogic<BattleLinker>();
    // Traced for the hit of 100: the first link halves it to 50 for first and target, then the
    // second cuts target's 50 into three parts of 16. So target keeps 984 of its 1000, as do
    // second and third.
    links.AddLinker({&first, &target}, 5, "", "", "", "");
    links.AddLinker({&second, &third, &target}, 5, "", "", "", "");

    field.Hit(nullptr, target, Battlefield::Fixed(100));
    CHECK(Pools(first).hp == 950);
    CHECK(Pools(second).hp == 984);
    CHECK(Pools(third).hp == 984);
    CHECK(Pools(target).hp == 984);

    // Half of 1940 is 970, more than the 950 that first has left. Its death takes away the link it
    // heads, while second's stays.
    field.Hit(nullptr, first, Battlefield::Fixed(1940));
    CHECK(first.IsKilled());
    CHECK_FALSE(links.HasLinkerByMaster(&first));
    CHECK(links.HasLinkerByMaster(&second));
}

TEST_CASE("links: members share a hit evenly") {
    // Shares are rounded down, so 100 among three is 33 and 999 among five is 199, but a hit of 1
    // among three still costs each a point.
    const struct { int members, hit, share; } cases[] = {{2, 100, 50}, {3, 100, 33}, {3, 1, 1}, {5, 999, 199}};

    Battlefield field;
    BattleLinker& links = *field.battle.GetLogic<BattleLinker>();
    for (const auto& each : cases) {
        field.Restart();
        std::vector<AWorldNode*> members;
        for (int i = 0; i < each.members; ++i) members.push_back(&field.Dummy(1));
        Actor& outsider = field.Dummy(1);
        // The outsider is in no link. A hit of 0 comes back as 0 while no link exists, but as 1
        // once there is one, as the same call shows below.
        CHECK(links.DoDamageShareLinker(nullptr, &outsider, 0) == 0);

        links.AddLinker(members, 1, "", "", "", "");
        links.AddLinker({members[0]}, 1, "", "", "", ""); // refused, so it replaces nothing
        field.Hit(nullptr, *members.back(), Battlefield::Fixed(each.hit));
        for (AWorldNode* member : members) CHECK(Pools(*As<Actor>(member)).hp == 1000 - each.share);
        CHECK(links.DoDamageShareLinker(nullptr, &outsider, 0) == 1);

        field.Run(31);
        CHECK(links.DoDamageShareLinker(nullptr, As<Actor>(members.back()), 100) == 100);
    }
}

TEST_CASE("links: the lines of a convex group join its neighbours, and so never cross") {
    ShownField field;
    engine::Random random;

    for (int count = 4; count <= 9; ++count) {
        // The corners of a regular polygon, in a random order and turned so that no two have one x.
        constexpr float Radius = 12;
        std::vector<AWorldNode*> members;
        for (int i = 0; i < count; ++i) {
            const float angle = 0.13f + 2 * Pi * static_cast<float>(i) / static_cast<float>(count);
            AWorldNode* member = field.Member(Vector3(std::cos(angle), 0, std::sin(angle)) * Radius);
            members.insert(members.begin() + random.Range(0, i + 1), member);
        }
        field.links.AddLinker(members, 5, Bond, "", "", "");
        field.small.Run(10);

        // The length of one side: 12 for six corners and about 17 for four, where a line across
        // the group would be 24 and fail the check.
        const float side = 2 * Radius * std::sin(Pi / static_cast<float>(count));
        REQUIRE(std::ssize(InUse(Bond)) == count);
        for (AInstanceAble* bond : InUse(Bond)) {
            const std::vector<Vector3>& line = bond->Owner().Get<LineRenderer>()->positions;
            CHECK(Length(line.front() - line.back()) == doctest::Approx(side).epsilon(0.01));
        }

        field.game.EndBattle();
        field.game.BeginBattle(1);
    }
}

TEST_CASE("links: whenever effects arrive or members die, every instance returns to its pool") {
    ShownField field;
    engine::Random random;
    size_t mostShown = 0;

    for (int round = 0; round < 60; ++round) {
        CAPTURE(round);
        std::vector<AWorldNode*> members;
        for (int i = 0; i < 5; ++i) members.push_back(field.Member({random.Range(-9, 10), 0, 3 * i}));
        const std::vector<Ref<AWorldNode>> watched(members.begin(), members.end());

        const std::unique_ptr<LinkerNodes> star(Create<LinkerNodes>());
        star->SetEffectParam(Bond, Marker, "", "");
        star->SetDuration(0.4f);
        for (size_t i = 1; i < members.size(); ++i) star->AddLink(members[i], EBuffEffectBit::Count);
        field.links.AddLinker(members, 0.4f, Bond, Marker, "", "");
        if (round % 7 == 0) field.links.AddLinker(members, 0.3f, Bond, Marker, "", "");

        field.small.files->SetCapability(1000, round % 2 ? 1 : 100, 60);
        for (int frame = 0; frame < 16; ++frame) {
            if (AWorldNode* victim = watched[random.Range(0, 5)].Get(); victim && random.Range(0, 6) == 0) {
                if (frame % 2) victim->SetKilled(true);
                else victim->SetDestroy();
            }
            if (watched[0]) star->Update(watched[0].Get(), 1 / 30.0f);
            else star->Clear();
            field.small.Run(1);
            mostShown = std::max(mostShown, InUse(Bond).size());
        }
        // Sixteen frames outlast the 0.4 seconds, or 12 frames, of the links. Checked before
        // EndBattle, so the links have to give their instances back themselves.
        CHECK(InUse(Bond).empty());
        CHECK(InUse(Marker).empty());

        field.game.EndBattle();
        field.game.BeginBattle(1);
    }
    // Four lines of star and five around the group make nine. The exact value shows that lines did
    // appear, and that the second AddLinker of every seventh round replaced the first instead of
    // adding five more.
    CHECK(mostShown == 9);
}

TEST_CASE("links: an owner's marker is replaced only by another one, and a node leaves with its buff") {
    ShownField field;
    AWorldNode *owner = field.Member({3, 0, 4}), *held = field.Member({}), *unheld = field.Member({0, 0, 9});
    const std::unique_ptr<LinkerNodes> star(Create<LinkerNodes>());
    star->SetDuration(5);
    star->SetEffectParam(Bond, Coin, "", "");
    star->SetEffectParam(Bond, Marker, "", "");
    star->SetEffectParam(Bond, Marker, "", "");
    // held goes in with Count and keeps its place although it is added again with Imprison.
    // Neither actor was given that buff, so the Update below drops unheld.
    CHECK(star->AddLink(held, EBuffEffectBit::Count));
    CHECK(star->AddLink(held, EBuffEffectBit::Imprison));
    CHECK(star->AddLink(unheld, EBuffEffectBit::Imprison));

    field.small.Run(10);
    star->Update(owner, 0.1f);
    CHECK(star->IsContain(held));
    CHECK_FALSE(star->IsContain(unheld));
    CHECK(InUse(Bond).size() == 1);
    CHECK(InUse(Coin).empty());
    REQUIRE(InUse(Marker).size() == 1);
    CHECK(InUse(Marker)[0]->GetPosition() == Vector3(3, 0, 4));
}

TEST_CASE("drops: a coin's instance returns to its pool, also when the coin goes before it has arrived") {
    ShownField field;
    AWorldNode* dropper = field.Member({});
    ADropItemManager& drops = *field.game.dropManager();

    for (int frames : {0, 1, 2, 8, 0}) {
        drops.CreateDrop(dropper, 1, nullptr, 1, -1, true);
        field.small.Run(frames);
        drops.ForceQuickPickDrops();

        // One drop shows three coins, so an instance still in use from the drop before would push
        // the count above three.
        drops.CreateDrop(dropper, 1, nullptr, 1, -1, true); // in the same records
        field.small.Run(8);
        CHECK(InUse(Coin).size() == 3);
        drops.Reset();
        CHECK(InUse(Coin).empty());
    }
}
