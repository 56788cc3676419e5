// Action events: a walker crosses trigger plates that slow time, tether, shrink, tint and push him, while a ghost
// follows him by server sync. Prints the event log and draws a map.
#include "actionevent/BaseEventParameter.h"
#include "battle/actors/Fighter.h"
#include "battle/BattleFramework.h"
#include "battle/GameEventTrigger.h"
#include "engine/base/Assign.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Scene.h"
#include "render/effects/ChainLightning.h"
#include "Sketch.h"
#include "SmallGame.h"
#include "world/AServerSync.h"
#include "world/World.h"

#include <cstdio>

using namespace morvane;

// Stands in for a network: it queues the positions that another node's sync sends, for its own node to walk along.
class GhostSync : public AServerSync, public IServerSyncCallback {
    TYPE(GhostSync, AServerSync)
public:
    int received = 0;

    void SendTo(GhostSync& other) { m_vCallback.Add(&other); }

    bool OnServerSyncCallback(AWorldNode*, SvrSyncData syncData, bool) override {
        if (syncData.type == SvrSyncData::Position) m_vRunPoints.push_back(syncData.ToFVector3());
        ++received;
        return true;
    }
};
REGISTER(GhostSync)

// The course from above: z runs to the right, x downwards.
class CourseMap {
public:
    CourseMap() {
        sheet.Legend({20, 12},
            {{"walker, every third frame, in his size and colour", Sketch::Blue}, {"ghost", Sketch::Grey},
                {"tether", Sketch::Orange}, {"post", Sketch::Ink}, {"plate", Sketch::Green}});
    }

    void DrawPlate(const WorldTriggerParamter& plate) {
        sheet.Box(At(plate.position + plate.aabb_min), At(plate.position + plate.aabb_max), Sketch::Green);
        sheet.Text(At(plate.position + plate.aabb_min) + Vector2{0, 8}, plate.name);
    }
    void DrawWalker(AInstanceAble& model) {
        sheet.Dot(At(model.GetPosition()), 6 * model.GetScale().x, Color32(model.GetColor("_Color")));
    }
    void DrawGhost(const Actor& ghost) {
        constexpr Vector2 BelowTrack{0, -16};
        sheet.Dot(At(static_cast<Vector3>(ghost.GetPosition())) + BelowTrack, 2.5f, Sketch::Grey);
    }
    void DrawTether(const ChainLightning& tether) {
        const std::vector<Vector3>& points = tether.m_lineRender->positions;
        if (!points.empty()) sheet.Line(At(points.front()), At(points.back()), Sketch::Orange);
    }
    void DrawPost(const Actor& post) { sheet.Dot(At(static_cast<Vector3>(post.GetPosition())), 8, Sketch::Ink); }

    Sketch sheet{1240, 340};

private:
    static Vector2 At(const Vector3& position) { return {40 + position.z * 35, 195 - position.x * 35}; }
};

// Prints each event as it is executed, and each effect as it comes and goes.
class EventLog : public Tracked {
public:
    int frame = 0;

    explicit EventLog(GameEventTrigger& trigger) : trigger(trigger) { trigger.executing.Add(this, &EventLog::OnEvent); }

    void Watch(const char* effect, bool isOn) {
        if (Assign(effects[effect], isOn)) std::printf("frame %3d    %s %s\n", frame, effect, isOn ? "begins" : "ends");
    }

private:
    void OnEvent(const BaseEventParameter& event) {
        std::printf("frame %3d  %s, fired by the %s at z = %.1f\n", frame, event.Type().name,
            RowOf(*trigger.GetTriggerActor()).name.c_str(), trigger.TriggerEventPos.z.ToFloat());
    }

    GameEventTrigger& trigger;
    std::map<std::string, bool> effects;
};

static ActorRow MakeRow(const char* name) {
    ActorRow row;
    row.name = name;
    row.graph = "Walker";
    row.model = "Assets/Figure.prefab";
    return row;
}

static const ChainLightning* FindTether() {
    for (const ChainLightning* tether : Scenes::FindAll<ChainLightning>())
        if (!tether->IsRecyled()) return tether;
    return nullptr;
}

int main() {
    const ActorRow walkerRow = MakeRow("walker"), ghostRow = MakeRow("ghost"), postRow = MakeRow("post");
    SmallGame game(".run/events", "examples/events", BattleFramework::type);
    auto& battle = game.Framework<BattleFramework>();
    battle.BeginBattle(1);
    EventLog log(*As<GameEventTrigger>(battle.eventSystem()));
    CourseMap map;

    // Each plate fires its events once, and only for nodes of the type Player.
    std::vector<WorldTriggerParamter> plates;
    if (!FromJson(ReadFileOrThrow("examples/events/plates.json"), plates).empty()) return 1;
    for (const WorldTriggerParamter& plate : plates) {
        battle.world()->AddTrigger(nullptr, plate);
        map.DrawPlate(plate);
    }

    // The sample game's trigger ties a tether to the nearest enemy: here, a post.
    Actor& walker = *battle.Spawn(walkerRow, {0, 0, 0}, 0, EActorType::Player);
    Actor& ghost = *battle.Spawn(ghostRow, {0, 0, 0}, 0, EActorType::Monster);
    const Actor& post = *battle.Spawn(postRow, {-3, 0, 12}, 1, EActorType::Monster);
    walker.EnableRVO(false);
    ghost.EnableRVO(false);

    // The walker's sync sends what happens to him; the ghost's sync plays it back.
    const std::unique_ptr<GhostSync> sender(Create<GhostSync>()), receiver(Create<GhostSync>());
    walker.SetServerSync(sender.get());
    walker.EnableSvrSyncOut(true);
    ghost.SetServerSync(receiver.get());
    ghost.EnableSvrSyncIn(true);
    sender->SendTo(*receiver);

    while (!walker.IsObjected()) game.Run(1); // his model arrives
    const Color ownColor = walker.GetObjectAble()->GetColor("_Color");
    walker.SetSpeed({0, 0, 4});

    for (log.frame = 0; log.frame < 330; ++log.frame) {
        game.Run(1);

        AInstanceAble& model = *walker.GetObjectAble();
        const ChainLightning* tether = FindTether();
        log.Watch("slow motion", theClock.timeScale < 0.9f);
        log.Watch("the tether", tether != nullptr);
        log.Watch("shrinking", model.GetScale().x < 0.99f);
        log.Watch("the tint", model.GetColor("_Color") != ownColor);
        log.Watch("sliding sideways", walker.GetSpeed().x > 0.1f);
        if (log.frame % 3 != 0) continue;

        if (tether) map.DrawTether(*tether);
        map.DrawWalker(model);
        map.DrawGhost(ghost);
    }

    std::printf("The walker stands at %s. After %d sync records, the ghost stands at %s.\n",
        walker.GetPosition().ToString().c_str(), receiver->received, ghost.GetPosition().ToString().c_str());
    map.DrawPost(post);
    map.sheet.Save(".run/events.png");
    std::printf("The map is in .run/events.png\n");
}
