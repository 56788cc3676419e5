// An archer is ambushed by an ogre and two guards. The ogre's AI graph has it roar, which links it with its guards so
// that they share every wound, and rage at half health. Arrows break the barrels in their way, and coins fly to the
// archer. This program only sets the scene, listens, and draws everyone's tracks and health.

#include "actionstate/ActionGraphData.h"
#include "actionstate/ActionStateManager.h"
#include "actor/ActorWalk.h"
#include "battle/actors/Fighter.h"
#include "battle/actors/Prop.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/CombatGame.h"
#include "battle/rules/level/ADropItemManager.h"
#include "battle/rules/stats/BattleStats.h"
#include "engine/base/Assign.h"
#include "Sketch.h"
#include "skill/buff/BufferState.h"
#include "SmallGame.h"

#include <cstdio>
#include <map>

using namespace morvane;

enum RowID : uint32_t { Archer = 2, Grunt = 101, Ogre = 201, Barrel = 302 }; // keys of Battle.json
constexpr int FrameRate = 30, MaxSeconds = 25;

// ---- The picture: the field from above, and below it a chart of everyone's health

constexpr Color32 Gold{235, 190, 20, 255}, Pale{228, 216, 244, 255};

static Vector2 OnMap(const Vector3& place) { return {110 + place.z * 22, 490 - place.x * 22}; }
static Vector2 OnMap(const AWorldNode& node) { return OnMap(static_cast<Vector3>(node.GetPosition())); }
static Vector2 OnChart(int frame, float health) {
    return {70 + static_cast<float>(frame) * 770 / (MaxSeconds * FrameRate), 60 + health * 120};
}

static Color32 ColourOf(const AWorldNode& node) {
    if (node.Is<Prop>()) return Sketch::Orange;
    return node.GetConfigID() == Archer ? Sketch::Blue : node.GetConfigID() == Ogre ? Sketch::Red : Sketch::Green;
}

static void DrawAxes(Sketch& sheet) {
    sheet.Text({20, 740},
        "The field from above. Small dots are the starts, large ones the ends; the link is drawn as it begins");
    sheet.Text({20, 196}, "Health; shaded while the link lasts");
    sheet.Text(OnChart(0, 1) - Vector2(46, 5), "100%");
    sheet.Line(OnChart(0, 0), OnChart(0, 1), Sketch::Ink);
    sheet.Line(OnChart(0, 0), OnChart(MaxSeconds * FrameRate, 0), Sketch::Ink);
    for (int second = 0; second <= MaxSeconds; second += 5)
        sheet.Text(OnChart(second * FrameRate, 0) - Vector2(8, 18), std::to_string(second) + " s");

    sheet.Legend({20, 10},
        {{"archer", Sketch::Blue}, {"arrows", Sketch::Ink}, {"ogre", Sketch::Red}, {"guards", Sketch::Green},
            {"link", Sketch::Violet}, {"barrels", Sketch::Orange}, {"coins", Gold}});
}

// ---- The game

class Ambush : public CombatGame {
    TYPE(Ambush, CombatGame)
public:
    Sketch sheet{880, 770};
    int frame = 0;

    void Tell(const std::string& text) const { std::printf("%4.1f s  %s\n", 1.0 * frame / FrameRate, text.c_str()); }

    void OnWorldNodeStatus(AWorldNode* node, EWorldNodeStatus status, const UserData& data) override {
        CombatGame::OnWorldNodeStatus(node, status, data);
        if (status != EWorldNodeStatus::Killed) return;

        if (const auto* actor = As<Actor>(node)) Tell(RowOf(*actor).name + " falls");
        if (const auto* prop = As<Prop>(node)) Tell("a " + prop->Row().name + " breaks");
        sheet.Dot(OnMap(*node), 9, ColourOf(*node));
    }

    void OnBeginBuff(Actor* actor, BufferState* buff) override {
        const std::string& name = tables.buffs.at(buff->id).name;
        Tell(RowOf(*actor).name + " gets " + name);
        sheet.Text(OnChart(frame, HealthOf(*actor)) - Vector2(40, 6), name, ColourOf(*actor));
        CombatGame::OnBeginBuff(actor, buff);
    }

    void DrawFrame(bool isLinked) {
        if (isLinked) sheet.Box(OnChart(frame, 0), OnChart(frame + 1, 1), Pale);

        ForEachNode(world(), [&](const AWorldNode& node) {
            if (node.GetActorType() == EActorType::Projectile) m_Arrows.push_back(OnMap(node));
            else if (frame == 0) sheet.Dot(OnMap(node), 6, ColourOf(node));
        });
        ForEachActor(world(), [&](const Actor& actor) {
            Extend(m_Tracks, actor, OnMap(actor), 5);
            Extend(m_Healths, actor, OnChart(frame, HealthOf(actor)), 2);
        });
    }

    // Last, since they fly along the tracks of their targets.
    void DrawArrows() {
        for (Vector2 place : m_Arrows) sheet.Dot(place, 1.5f, Sketch::Ink);
    }

    void DrawLink() {
        ForEachActor(world(), [&](const Actor& from) {
            ForEachActor(world(), [&](const Actor& to) {
                if (from.GetAttackGroup() == 1 && to.GetAttackGroup() == 1)
                    sheet.Line(OnMap(from), OnMap(to), Sketch::Violet, 2);
            });
        });
    }

private:
    using Points = std::map<int, Vector2>; // the last one drawn, by node id

    void Extend(Points& lines, const Actor& actor, Vector2 to, float width) {
        Vector2& last = lines.emplace(actor.GetInstanceID(), to).first->second;
        sheet.Line(std::exchange(last, to), to, ColourOf(actor), width);
    }

    static float HealthOf(const Actor& actor) {
        return actor.GetActorParameter()->GetRuntimeParam().GetHpRate().ToFloat();
    }

    Points m_Tracks, m_Healths;
    std::vector<Vector2> m_Arrows;
};
REGISTER(Ambush)

// Drops are not world nodes: the drop manager tells of them.
struct Coins : Tracked, IDropItemManagerCB {
    std::vector<Ref<DropItem>> items;

    virtual ~Coins() = default;
    void OnCreateDropItem(DropItem* item) override { items.push_back(item); }
    void OnReadyToPick(DropItem*) override {}
    void OnPickedDrop(DropItem*) override {}
};

// Without a team to hide behind, the archer needs more health, a longer reach and a firm stand.
static void StrengthenArcher(Ambush& ambush) {
    ActorRow& row = ambush.tables.actors.at(Archer);
    row.attributes.MaxHp = 4000;
    row.attributes.Attack = 110;
    row.skills = {2};

    ActionGraphData& graph = *ActionStateManager::getInstance().FindActionGraph(row.graph);
    graph.max_attack_distance = 24;
    graph.hard_body = true;
}

int main() {
    SmallGame game(".run/ambush", "game/content", Ambush::type);
    game.files->SetCapability(1000, 100, 60); // loading must not depend on the machine
    auto& ambush = game.Framework<Ambush>();
    if (!ambush.LoadRules()) return 1;

    StrengthenArcher(ambush);
    ambush.tables.actors.at(Grunt).attributes.MaxHp = 310; // so that both guards live until the roar
    ambush.tables.actors.at(Ogre).attributes.MaxHp = 800;

    Coins coins;
    ambush.dropManager()->Register(&coins);
    ambush.BeginBattle(3);

    const Ref<Actor> archer = ambush.Spawn(Archer, {0, 0, 0}, 0), ogre = ambush.Spawn(Ogre, {0, 0, 31}, 1);
    ambush.Spawn(Grunt, {-10, 0, 33}, 1);
    ambush.Spawn(Grunt, {11, 0, 32}, 1);
    ambush.Place(Barrel, {0, 0, 15});
    ambush.Place(Barrel, {3.1f, 0, 12});

    const BattleLinker& links = *ambush.Battle().GetLogic<BattleLinker>();
    for (bool wasLinked = false; ambush.frame < MaxSeconds * FrameRate; ++ambush.frame) {
        if (archer) ambush.SetPlayerPosition(archer->GetPosition(), nullptr); // coins fly here
        game.Run(1);

        const bool isLinked = links.HasLinkerByMaster(ogre.Get());
        if (Assign(wasLinked, isLinked)) {
            ambush.Tell(isLinked ? "Ogre roars: it shares its wounds with its guards" : "the link ends");
            if (isLinked) ambush.DrawLink();
        }

        ambush.DrawFrame(isLinked);
        for (const Ref<DropItem>& coin : coins.items)
            if (coin) ambush.sheet.Dot(OnMap(coin->GetPosition()), 1.5f, Gold);
    }

    const bool isWon = !ogre || ogre->IsKilled();
    std::printf("\nThe archer %s, with %d gold. The tracks are in .run/ambush.png\n", isWon ? "wins" : "loses",
        ambush.Battle().GetLogic<BattleStats>()->GetGold());

    ambush.DrawArrows();
    DrawAxes(ambush.sheet);
    ambush.sheet.Save(".run/ambush.png");
    ambush.EndBattle();
    return isWon ? 0 : 1;
}
