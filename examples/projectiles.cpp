// A knight and an archer fight an ogre and two grunts: a volley of arrows, a bolt that bounces from one enemy to the
// next, a sword blow, a grab and a throw, and homing arrows that break the ogre's arm. Draws a strip of pictures and
// the flight paths.
//
// The figures are the sample game's; the action graphs and the projectile table are in examples/projectiles.
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/agent/ActorAgent.h"
#include "actor/attributes/BodyPartParameter.h"
#include "AddGraph.h"
#include "battle/actors/Fighter.h"
#include "battle/combat/BattleDamager.h"
#include "battle/CombatGame.h"
#include "Common.h"
#include "engine/base/Paths.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "FrameSheet.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/GlobalDef.h"
#include "Sketch.h"
#include "skill/projectile/ProjectileManager.h"
#include "skill/Skill.h"
#include "SmallGame.h"

#include <cstdio>
#include <deque>

using namespace morvane;

constexpr int Width = 516, Height = 230;
constexpr uint32_t ArmID = 1;     // the body part in Ogre.json
constexpr uint32_t AimsAtArm = 1; // a `classify` value of the projectile table
enum Tag { Slash = 1, Volley, Bolt, AimedShot, Reach = 1 };

struct FlightPath {
    uint32_t row; // 0 for the thrown knight
    std::vector<Vector3> points;
};

// The rules of this fight. The framework is a projectile callback, so it is notified of every launch, step and stop.
class Fight : public CombatGame, public IBattleDamagerCallback {
    TYPE(Fight, CombatGame)
public:
    std::map<int, FlightPath> paths; // by instance id
    int launched = 0, stopped = 0;
    int64_t start = 0;

    void Tell(const std::string& text) const {
        std::printf("%5.2f s  %s\n", static_cast<double>(GetRunTime() - start) / 1000, text.c_str());
    }

    // The rows of this fight have only a fixed amount; examples/combat.cpp shows the whole formula.
    void OnBattleFrameDamage(const BattleDamage& hit) override {
        const std::string& weapon = static_cast<const DamageRow*>(hit.skillDamage)->name;
        Tell(RowOf(*hit.pAttacker).name + "'s " + weapon + " hits " + RowOf(*hit.pActor).name +
            (hit.bodyPart ? "'s arm" : "") + " for " + std::to_string(hit.finalValue));
    }

    void OnLaunchProjectile(AProjectile* shot) override {
        ++launched;
        if (shot->projectile->classify == AimsAtArm) shot->track_body_part = ArmID;
        paths[shot->GetInstanceID()] = {shot->GetConfigID(), {}};
    }
    void OnProjectileUpdate(AProjectile* shot) override {
        if (shot->delta > 0 || shot->remain_hit_count == 0) return;

        std::vector<Vector3>& points = paths[shot->GetInstanceID()].points;
        if (points.empty()) points.emplace_back(shot->last_position);
        points.emplace_back(shot->position);
    }
    void OnStopProjectile(AProjectile* shot) override {
        ++stopped;
        if (shot->GetTargetHitCount() == 0) Tell("a " + shot->projectile->desc + " falls short");
        Base::OnStopProjectile(shot);
    }

    // The arm breaks when it has taken a tenth of the ogre's hit points.
    BodyPartParameter* OnCreateBodyPart(Actor*, IBodyPart*) override {
        BodyPartParameter* part = BodyPartParameter::Malloc();
        part->hp_rate = part->max_hp_rate = 1000;
        return part;
    }
    void OnBodyPartState(Actor* actor, BodyPartParameter* part) override {
        Tell(RowOf(*actor).name + "'s arm breaks");
        Base::OnBodyPartState(actor, part);
    }
};
REGISTER(Fight)

// Each Show runs some frames, and adds the last of them to the strip.
struct Strip {
    SmallGame& game;
    FrameSheet sheet{3, 3, Width, Height};
    int count = 0;

    void Show(int frames, const std::string& caption) {
        game.Run(frames);
        sheet.Add(PaintFrame(), std::to_string(++count) + ". " + caption);
    }
};

static void Play(SmallGame& game, Strip& strip, Actor& knight, Actor& archer, Actor& ogre) {
    auto& fight = game.Framework<Fight>();

    // A homing row is launched at the lock targets of the skill that its state runs for.
    const std::unique_ptr<Skill> skill(Create<Skill>());
    skill->SetLockHitType(ELockHitType::Enemy, 30, 1);
    skill->AddLockCondition(ELockHitCondition::NearDistance);
    auto attack = [&](Actor& actor, Tag tag) {
        actor.StartActionByTag(
            EActionStateType::AttackGround, tag, 0, 1, true, &actor == &archer ? skill.get() : nullptr);
    };

    // One row with three velocities launches three arrows. Each ends at its first hit, or in the ground.
    attack(archer, Volley);
    strip.Show(32, "a volley of three arrows");
    game.Run(28);

    // After each hit, the game searches the next target and continues the chain from there.
    attack(archer, Bolt);
    strip.Show(22, "a bolt homes on the ogre");
    strip.Show(30, "it bounces from grunt to grunt");
    game.Run(24);

    // The blade's box follows the hand. On a hit both stand still for a moment, and the ogre plays its hurt state.
    knight.RunAlongPathPoint(
        knight.GetPosition(), ogre.GetPosition() + FVector3(-1.6f, 0, -0.5f), 4, true, false, false);
    game.Run(30);
    attack(knight, Slash);
    strip.Show(18, "the knight strikes");
    game.Run(20);

    // The grab frame links the two and starts the ogre's Grabing state, which has a frame that hits whom it holds.
    attack(ogre, Reach);
    while (!knight.IsGrabbed()) game.Run(1);
    fight.Tell("Ogre grabs Knight");
    strip.Show(18, "the ogre grabs and squeezes him");

    // The GrabThrow state's event gives the knight his speed and lets go.
    ogre.GrabThrow();
    while (knight.IsGrabbed()) game.Run(1);
    fight.Tell("Ogre throws Knight");
    FlightPath& thrown = fight.paths[knight.GetInstanceID()];
    for (int frame = 0; knight.GetPosition().y > 0; ++frame) {
        thrown.points.emplace_back(knight.GetPosition());
        if (frame == 10) strip.Show(1, "and throws him");
        else game.Run(1);
    }
    thrown.points.emplace_back(knight.GetPosition());
    fight.Tell("Knight lands");

    knight.SetDirection(FVector3::right);
    game.Run(20);

    // These arrows home on the arm's slot, and test only the volumes of body parts.
    attack(archer, AimedShot);
    strip.Show(24, "a homing arrow seeks the club arm");
    attack(archer, AimedShot);
    strip.Show(12, "it hits, and the next one is on its way");
    strip.Show(40, "that one has broken the arm");
}

static void DrawPaths(const Fight& fight, const std::vector<Actor*>& actors) {
    constexpr float Scale = 60; // pixels to a unit
    constexpr Color32 Colors[] = {Sketch::Orange, Sketch::Green, Sketch::Violet, Sketch::Blue};
    Sketch sheet(1100, 740);

    auto drawView = [&](const std::string& title, float titleY, float originY, float Vector3::*up) {
        auto pixel = [&](const Vector3& point) { return Vector2{520 + point.x * Scale, originY + point.*up * Scale}; };
        sheet.Text({12, titleY}, title);
        sheet.Line({0, originY}, {1100, originY}, Sketch::Grey);

        for (const auto& [id, path] : fight.paths)
            for (size_t i = 1; i < path.points.size(); ++i)
                sheet.Line(pixel(path.points[i - 1]), pixel(path.points[i]), Colors[path.row], 2);
        for (const Actor* actor : actors) {
            sheet.Dot(pixel(Vector3(actor->GetPosition())), 5, Sketch::Ink);
            sheet.Text(pixel(Vector3(actor->GetPosition())) + Vector2{-20, -20}, RowOf(*actor).name);
        }
    };
    drawView("From the side", 715, 470, &Vector3::y);
    drawView("From above", 400, 200, &Vector3::z);

    sheet.Legend({12, 12},
        {{"volley", Colors[1]}, {"bolt and its two links", Colors[2]}, {"homing arrows", Colors[3]},
            {"the thrown knight's feet", Colors[0]}, {"where each stands at the end", Sketch::Ink}});
    sheet.Save(".run/projectiles/paths.png");
}

// A game lists its graphs and tables in assets. These are read from files beside the example.
static bool ReadContent(Fight& fight) {
    const std::string folder = "examples/projectiles/";
    for (const std::string name : {"Hero", "Ogre"}) AddGraphFromJson(name, ReadFileOrThrow(folder + name + ".json"));
    return fight.tables.Read(ReadFileOrThrow(folder + "Tables.json"));
}

static void SetUpCamera() {
    AddSun({40, 20, 0}, 0.6f);
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
    camera.fieldOfView = 18;
    camera.backgroundColor = {0.9f, 0.92f, 0.95f, 1};
    camera.GetTransform().SetPosition({0.4f, 6, -22});
    camera.GetTransform().LookAt({0.4f, 1.8f, 0});

    theScreen.width = Width;
    theScreen.height = Height;
    theFrameLog.isOn = true;
}

// Without a terrain module, shots that fall short would fly on below the ground.
static void AddFloor(Fight& fight) {
    fight.AddGround();
    auto& floor = Scenes::Active().Add("floor");
    floor.layer = GlobalDef::PhysicLayer();

    auto& box = floor.Add<BoxCollider>();
    box.SetCenter({0, -0.5f, 0});
    box.SetSize({40, 1, 40});
}

int main() {
    SmallGame game(".run/projectiles", "game/content", Fight::type);
    game.files->SetCapability(1000, 100, 60); // loading must not depend on the machine
    SetUpCamera();

    auto& fight = game.Framework<Fight>();
    if (!ReadContent(fight)) return 1;
    AddFloor(fight);

    // The heroes are group 0 and face right; their enemies are group 1.
    std::deque<ActorRow> rows;
    std::vector<Actor*> actors;
    auto spawn = [&](const std::string& name, float hp, const FVector3& position, uint8_t group) -> Actor& {
        ActorRow& row = rows.emplace_back();
        row.name = name;
        row.graph = name == "Ogre" ? "Ogre" : "Hero";
        row.model = "Assets/Battle/Figures/" + name + ".prefab";
        row.attributes.MaxHp = hp;

        actors.push_back(fight.Spawn(row, position, group));
        actors.back()->SetDirectionImmediately(group == 0 ? FVector3::right : FVector3::left);
        return *actors.back();
    };
    Actor& knight = spawn("Knight", 100, {-2, 0, -2}, 0);
    Actor& archer = spawn("Archer", 100, {-6, 0, 0}, 0);
    Actor& ogre = spawn("Ogre", 600, {2.5f, 0, 0}, 1);
    spawn("Grunt", 100, {5, 0, 2.5f}, 1);
    spawn("Grunt", 100, {6.5f, 0, -2}, 1);

    for (const std::string effect : {"Arrow", "Arrow", "Arrow", "Bolt", "Bolt", "Spark"})
        FileSystemUtil::PreSpawnInstance("Assets/Battle/Effects/" + effect + ".prefab", true, false);
    game.Run(30);
    knight.GetActorAgent()->EnableAvatar(0, true);

    fight.BeginBattle(7);
    fight.Battle().GetLogic<BattleDamager>()->RegisterCallback(&fight);
    fight.start = fight.GetRunTime();
    Strip strip{game};
    Play(game, strip, knight, archer, ogre);

    std::printf("\n%d projectiles launched, %d stopped\n", fight.launched, fight.stopped);
    for (const Actor* actor : actors) {
        const ActorRuntimeParameter& pools = actor->GetActorParameter()->GetRuntimeParam();
        std::printf("%-7s %3d of %d hit points\n", RowOf(*actor).name.c_str(), pools.hp, pools.max_hp);
    }

    strip.sheet.Save(".run/projectiles/strip.png");
    DrawPaths(fight, actors);
    std::puts("\n.run/projectiles/strip.png\n.run/projectiles/paths.png");
}
