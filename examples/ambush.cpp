// An archer is ambushed by an ogre and two guards. The ogre's AI graph has it roar, which links it with its guards so
// that they share every wound, and rage at half health. Arrows break the barrels in their way, and coins fly to the
// archer. This program only sets the scene, listens, and draws everyone's tracks.

#include "actor/ActorWalk.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/CombatGame.h"
#include "battle/Fighter.h"
#include "battle/Prop.h"
#include "battle/rules/stats/BattleStats.h"
#include "Sketch.h"
#include "skill/buff/BufferState.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

enum RowID : uint32_t { Archer = 2, Grunt = 101, Ogre = 201, Barrel = 302 }; // keys of Battle.json
constexpr int FrameRate = 30, MaxFrames = 90 * FrameRate, CoinFrames = 3 * FrameRate;

class Ambush : public CombatGame {
    TYPE(Ambush, CombatGame)
public:
    int frame = 0;

    void Tell(const std::string& text) const { std::printf("%4.1f s  %s\n", 1.0 * frame / FrameRate, text.c_str()); }

    void OnWorldNodeStatus(AWorldNode* node, EWorldNodeStatus status, const UserData& data) override {
        CombatGame::OnWorldNodeStatus(node, status, data);
        if (status != EWorldNodeStatus::Killed) return;

        if (const auto* actor = As<Actor>(node)) Tell(RowOf(*actor).name + " falls");
        if (const auto* prop = As<Prop>(node)) Tell("a " + prop->Row().name + " breaks");
    }

    void OnBeginBuff(Actor* actor, BufferState* buff) override {
        Tell(RowOf(*actor).name + " gets " + tables.buffs.at(buff->id).name);
        CombatGame::OnBeginBuff(actor, buff);
    }
};
REGISTER(Ambush)

static Vector2 OnSheet(const FVector3& place) { return {560 + place.z.ToFloat() * 12, 200 - place.x.ToFloat() * 24}; }

static void DrawTracks(Sketch& sheet, const World* world) {
    ForEachNode(world, [&](const AWorldNode& node) {
        const Vector2 at = OnSheet(node.GetPosition());
        if (node.Is<Prop>()) sheet.Dot(at, 8, Sketch::Orange);
        else if (!node.Is<Actor>()) sheet.Dot(at, 1.5f, Sketch::Grey);
        else if (node.GetConfigID() == Archer) sheet.Dot(at, 5, Sketch::Blue);
        else sheet.Dot(at, 3, node.GetConfigID() == Ogre ? Sketch::Red : Sketch::Green);
    });
}

int main() {
    SmallGame game(".run/ambush", "game/content", Ambush::type);
    game.files->SetCapability(1000, 100, 60); // loading must not depend on the machine
    auto& ambush = game.Framework<Ambush>();
    if (!ambush.LoadRules()) return 1;

    ambush.tables.actors.at(Archer).attributes.MaxHp = 6000; // it has no team to hide behind
    ambush.tables.actors.at(Archer).skills = {2};
    ambush.BeginBattle(3);

    const Ref<Actor> archer = ambush.Spawn(Archer, {0, 0, 0}, 0), ogre = ambush.Spawn(Ogre, {0, 0, 24}, 1);
    for (int side : {-1, 1}) {
        ambush.Spawn(Grunt, {5 * side, 0, 22}, 1);
        ambush.Place(Barrel, {1.5f * static_cast<float>(side), 0, 9});
    }

    Sketch sheet(880, 400);
    const BattleLinker& links = *ambush.Battle().GetLogic<BattleLinker>();
    auto isAlive = [](const Ref<Actor>& actor) { return actor && !actor->IsKilled(); };

    for (bool wasLinked = false; ambush.frame < MaxFrames && isAlive(archer) && isAlive(ogre); ++ambush.frame) {
        ambush.SetPlayerPosition(archer->GetPosition(), nullptr); // coins fly here
        game.Run(1);
        DrawTracks(sheet, ambush.world());

        const bool isLinked = links.HasLinkerByMaster(ogre.Get());
        if (std::exchange(wasLinked, isLinked) != isLinked)
            ambush.Tell(isLinked ? "Ogre roars: it shares its wounds with its guards" : "the link ends");
    }

    const bool isWon = !isAlive(ogre);
    game.Run(CoinFrames);
    std::printf("\nThe archer %s, with %d gold. The tracks are in .run/ambush.png\n", isWon ? "wins" : "loses",
        ambush.Battle().GetLogic<BattleStats>()->GetGold());

    sheet.Legend({20, 10},
        {{"archer", Sketch::Blue}, {"arrows", Sketch::Grey}, {"ogre", Sketch::Red}, {"guards", Sketch::Green},
            {"barrels", Sketch::Orange}});
    sheet.Save(".run/ambush.png");
    ambush.EndBattle();
    return isWon ? 0 : 1;
}
