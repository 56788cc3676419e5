/*
 * Follows dropped items from the monster to the player: they are created, bounce until they lie
 * still, become ready, fly off and are counted. TestDrops replaces the drop rules and is its own
 * listener, so a test shapes the item through one hook and reads the stages as letters. Some tests
 * call Update by hand to count exact steps, while others run the whole field. A listener may call
 * back into the manager at any stage, which the last test covers.
 */
#include "../Spies.h"
#include "battle/rules/level/ADropItemManager.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "render/terrain/TerrainManager.h"

using namespace morvane;

// Drops one item for each roll, as `shape` makes it, and records what it receives.
class TestDrops : public ADropItemManager, public IDropItemManagerCB {
    TYPE(TestDrops, ADropItemManager)
public:
    std::function<void(DropItem&)> shape = [](DropItem&) {};
    std::function<void(char stage)> onStage;
    std::string stages; // c: created, r: ready, p: picked
    // Turns empty when the item is destroyed, which the tests take as the end of its way.
    Ref<DropItem> item; // the newest
    int uiFrames = 0;   // the length of the flight to the UI
    IContextData row;

    void Drop(AWorldNode& node, bool isAutoPick = true, uint32_t rolls = 1) {
        Register(this);
        // Cleared before CreateDrop, because the 'c' is heard during that call. The 7 is the key
        // under which Picked finds the count.
        stages.clear();
        CreateDrop(&node, 7, &row, rolls, -1, isAutoPick);
    }
    uint32_t Picked() const { return GetPicked().Has(7) ? *GetPicked().Find(7) : 0; }

    void OnCreateDropItem(DropItem*) override { Hear('c'); }
    void OnReadyToPick(DropItem*) override { Hear('r'); }
    void OnPickedDrop(DropItem*) override { Hear('p'); }
    void AddDrop(EActorType, int, uint32_t, uint32_t, int) override {}

private:
    void Hear(char stage) {
        stages += stage;
        if (onStage) onStage(stage);
    }

    void OnAddDrop(DropData&, int) override {}
    bool OnDropItemWeightAdjust(const DropData&, std::vector<ItemParam>& vItems) override {
        vItems.push_back({.nCount = 1});
        return true;
    }
    void OnDropItemEffectParamFill(const DropData&, const ItemParam&, DropItem* pItem) override {
        item = pItem;
        shape(*pItem);
    }
    bool OnDraopFlyUIEffect(DropItem* pItem) override {
        // Counts down once a call. From 5, the fifth call reaches 0 and reports the arrival. From
        // 0, the first call gives -1, and returning false ends the flight without an arrival.
        pItem->bIsReachedUI = --uiFrames == 0;
        return uiFrames >= 0;
    }
};
REGISTER(TestDrops)

namespace {

struct DropField : Battlefield {
    TestDrops& drops = *game.RegisterModule<TestDrops>();
    Actor& monster = Dummy(1);
};

}

TEST_CASE("drops: each coin is counted once, and only for its own monster") {
    Battlefield field;
    field.Tables(R"({"drops": {"1": {"coins": 3}}})");
    for (int i = 0; i < 3; ++i) field.Dummy(0);
    Actor &poor = field.Dummy(1), &rich = field.Dummy(1); // their ids differ only in the bit of their type
    field.game.dropManager()->AddDrop(EActorType::Monster, rich.GetInstanceID(), 1, 1, -1);

    field.Hit(nullptr, poor, Battlefield::Fixed(1000));
    field.Hit(nullptr, rich, Battlefield::Fixed(1000));
    // Both monsters have been hit for 1000 by now, but the coins still have to fly, so nothing is
    // counted this early. The later pick by force finds nothing left to count again.
    field.Run(5);
    CHECK(field.stats.GetGold() == 0);

    field.Run(120);
    CHECK(field.stats.GetGold() == 3);
    field.game.dropManager()->ForceQuickPickDrops();
    CHECK(field.stats.GetGold() == 3);
}

TEST_CASE("drops: an item bounces three times, as the closed form says") {
    constexpr float Step = 0.002f, Gravity = 9.8f, Up = 4, Ahead = 1;
    // The last two columns are what the manager makes of the settings: a speed of 0.2 is raised to
    // 1 and a falloff of 0 to 0.1.
    const struct {
        float speed, falloff, usedSpeed, usedFalloff;
    } cases[] = {{5, 0.5f, 5, 0.5f}, {0.2f, 0.8f, 1, 0.8f}, {2, 0, 2, 0.1f}};

    DropField field;
    TestDrops& drops = field.drops;
    drops.shape = [](DropItem& item) { item.vSpeed = {0, Up, Ahead}; };
    for (const auto& each : cases) {
        CAPTURE(each.falloff);
        drops.SetDropSpeed(each.speed);
        drops.SetBounceFalloff(each.falloff);
        drops.Drop(field.monster, false);

        float time = 0, top = 0;
        for (; !drops.item->bReady && time < 9; time += Step) {
            drops.Update(Step);
            top = std::max(top, drops.item->GetPosition().y);
        }

        // Each of the four hops has the speeds of the one before it, times the falloff.
        const float f = each.usedFalloff, firstHop = 2 * Up / Gravity;
        // Time shrinks by f with each hop but distance by f x f, as speed and duration both
        // shrink. For 5 and 0.5 the four hops take 0.816 x 0.9375 / 0.5 = 1.53 s and cover 4.08 x
        // 0.996 / 0.75 = 5.42 units.
        const float way = each.usedSpeed * Ahead * firstHop * (1 - std::pow(f, 8.0f)) / (1 - f * f);
        CHECK(time == doctest::Approx(firstHop * (1 - std::pow(f, 4.0f)) / (1 - f)).epsilon(0.03));
        CHECK(top == doctest::Approx(each.usedSpeed * Up * Up / (2 * Gravity)).epsilon(0.02));
        CHECK(drops.item->GetPosition().z == doctest::Approx(way).epsilon(0.03));
        CHECK(drops.item->GetPosition().y == doctest::Approx(0));
        CHECK(drops.stages == "cr");
    }
}

TEST_CASE("drops: an item that falls below a bridge lands on the road") {
    constexpr float RoadHeight = 1, BridgeHeight = 4;
    DropField field;
    field.game.AddGround();
    std::vector<Ref<SceneObject>> decks;
    for (float height : {RoadHeight, BridgeHeight}) {
        SceneObject& deck = *decks.emplace_back(&Scenes::Active().Add("deck"));
        deck.layer = Layers::Index("PhysicLayer");
        // Half of the box's thickness of 0.5 is taken off, so its top lies at the named height.
        // The monster stands on the lower deck, where a search for ground from high above would
        // meet the bridge first.
        deck.GetTransform().SetPosition({0, height - 0.25f, 0});
        deck.Add<BoxCollider>().SetSize({20, 0.5f, 20});
    }

    field.monster.SetFinalPosition({0, RoadHeight, 0});
    field.drops.Drop(field.monster, false);
    field.Run(90);
    CHECK(field.drops.item->GetPosition().y == doctest::Approx(RoadHeight));
    // The decks are in the shared active scene, not in the field, so they would stay for the tests
    // that follow.
    for (const Ref<SceneObject>& deck : decks) DestroyNow(deck.Get());
}

TEST_CASE("drops: each pick type reaches the player in its own time") {
    using enum EPickType;
    // 1 / 32 is exact in binary, which keeps the frame counts exact. CloseToPick needs 32 frames
    // for its second and one more, Line adds 16 of idling, and FlyUI takes 17 plus its calls of
    // the hook: 5 make 22 and 1 makes 18.
    constexpr float Step = 1 / 32.0f;
    const Vector3 player(10, 0, 0), target(10, 2, 0);
    const struct {
        EPickType type;
        int uiFrames, leastFrames, mostFrames;
    } cases[] = {
        {CloseToPick, 0, 33, 33}, {Line, 0, 49, 49}, {CircleRound, 0, 30, 50}, {FlyUI, 5, 22, 22}, {FlyUI, 0, 18, 18}};

    DropField field;
    TestDrops& drops = field.drops;
    for (const auto& each : cases) {
        CAPTURE(&each - cases);
        drops.uiFrames = each.uiFrames;
        drops.shape = [&](DropItem& item) {
            item.pickType = each.type;
            item.fPickFinishDuration = 1;
            item.dropIdle = 0.5f; // 16 frames, which CloseToPick skips
            item.pickScale = 0.25f;
        };
        drops.Drop(field.monster);
        drops.UpdatePlayerPosition(player, nullptr);

        int frames = 0;
        float widest = 0, scale = 1;
        Vector3 last;
        for (; drops.item && frames < 99; ++frames) {
            // Read before Update, since the item is gone after its last one.
            last = drops.item->GetPosition();
            scale = drops.item->GetScale().x;
            widest = std::max(widest, std::abs(last.z));
            drops.Update(Step);
        }

        CHECK(drops.stages == "crp");
        CHECK(frames >= each.leastFrames);
        CHECK(frames <= each.mostFrames);
        CHECK((widest > 1) == (each.type == CircleRound));
        if (each.type == FlyUI) {
            // The flight to the UI belongs to the hook, which does not move the item, so it is
            // still at the origin where it was dropped.
            CHECK(last == Vector3());
        } else {
            CHECK(Length(last - target) < (each.type == CircleRound ? 1 : 0.001f));
            CHECK(scale == doctest::Approx(0.25).epsilon(0.1));
        }
    }
    CHECK(drops.Picked() == std::size(cases));
}

TEST_CASE("drops: an item on its way waits during a pause") {
    DropField field;
    TestDrops& drops = field.drops;
    for (const EPickType type : {EPickType::Line, EPickType::CircleRound}) {
        drops.shape = [&](DropItem& item) {
            item.pickType = type;
            item.fPickFinishDuration = 2;
        };
        drops.Drop(field.monster);
        drops.UpdatePlayerPosition({0, 0, 30}, nullptr);
        field.Run(6);

        const Vector3 place = drops.item->GetPosition();
        // Without this, an item that had not set off yet would pass the check for standing still.
        CHECK(place.z > 0);
        field.game.Pause();
        field.Run(5);
        CHECK(drops.item->GetPosition() == place);
        field.game.Resume();
        field.Run(90);
        CHECK(!drops.item);
    }
}

TEST_CASE("drops: one that is not picked by itself needs the player within 5 units before it lands") {
    DropField field;
    TestDrops& drops = field.drops;
    drops.Drop(field.monster, false);
    drops.UpdatePlayerPosition({6, 0, 0}, nullptr);
    CHECK_FALSE(drops.item->bPicked);
    drops.UpdatePlayerPosition({4, 0, 0}, nullptr);
    CHECK(drops.item->bPicked);

    drops.Drop(field.monster, false);
    // After 30 frames the item has landed, and standing on it no longer picks it up. The count of
    // 1 is the first item; the second takes a pick by force.
    field.Run(30);
    drops.UpdatePlayerPosition({}, nullptr);
    field.Run(120);
    CHECK(drops.Picked() == 1);
    drops.ForceQuickPickDrops();
    CHECK(drops.Picked() == 2);
}

TEST_CASE("drops: a listener may count or clear the items at any stage, and none is counted twice") {
    for (char stage : {'c', 'r', 'p'}) {
        for (bool clears : {false, true}) {
            CAPTURE(stage);
            CAPTURE(clears);
            DropField field;
            TestDrops& drops = field.drops;
            drops.onStage = [&](char now) {
                if (now == stage && clears) drops.Reset();
                if (now == stage && !clears) drops.ForceQuickPickDrops();
            };

            drops.Drop(field.monster, true, 3);
            field.Run(100);
            // After a reset in the first 'p' no other may follow. Without a reset the three items
            // are counted once each, even when the pick by force starts inside the callback of one
            // of them.
            if (clears) CHECK(std::ranges::count(drops.stages, 'p') <= 1);
            else CHECK(drops.Picked() == 3);
        }
    }
}
