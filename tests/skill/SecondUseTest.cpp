/*
 * Checks that a pooled actor keeps nothing of its former life. Fight plays a fixed battle and
 * records its frames as text; the first run has new nodes and sets the standard. LiveWildly then
 * uses the same nodes with random states, events and buffs and stops at a random point, after
 * which another Fight has to give the same text from the same nodes. For that, both end with
 * EndBattle and one more Run, in which the nodes go back to the pool.
 */
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actor/Actor.h"
#include "battle/CombatGame.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Random.h"
#include "engine/scene/SceneObject.h"
#include "Loading.h"
#include "skill/SkillInformation.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "world/World.h"

#include <cstdlib>
#include <doctest/doctest.h>

using namespace morvane;

namespace {

// The name of an event list and the fields of one entry, both as JSON text. AddWildGraph puts a
// time, bits and a comma in front of the fields, so these must not be empty.
struct EventText {
    const char *list, *fields;
};

// What a state may do to its actor, its target or the battle.
constexpr EventText Events[] = {
    {"LockHitTargets", R"("fLockDistance": 90, "nMaxLockCount": 1)"},
    {"TimerLockHitTargets", R"("lockFlags": 6, "keepDuration": 2000, "nMaxLockCount": 1)"},
    {"Particles", R"("partile": "Assets/Battle/Effects/Spark.prefab", "parent_slot": "HandR", "lifeTime": 3)"},
    {"Instances", R"("strFile": "Assets/Battle/Effects/Bolt.prefab", "bAbs": false, "parent_slot": "Head")"},
    {"LineLinks", R"("linkEffect": "Assets/Battle/Effects/Bond.prefab", "linkLock": true, "breakTime": 2)"},
    {"PropertyEffects", R"("valueType": 2, "propertyName": "_Color", "valueVector": [1, 0, 0, 1], "applayFlag": 5,
        "lerpCurve": {"keys": [[0, 0], [0.7, 1]]})"},
    {"ObjScales", R"("curve": {"keys": [[0, 1], [0.4, 1.6], [1, 0.7]]})"},
    {"ObjScales", R"("curve": {"keys": [[0, 1], [0.4, 1.6]]}, "bKeep": true)"},
    {"RenderLayers", R"("layerFlag": 9, "keepTime": 2, "applayFlag": 5)"},
    {"Locks", R"("nLockBit": 32)"},
    {"Locks", R"("nLockBit": 128)"},
    {"Invincibles", R"("fDuration": 3)"},
    {"DamageLinks", R"("searchRadius": 90, "keepDuration": 3, "linkEffect": "Assets/Battle/Effects/Bond.prefab")"},
    {"ChangeTargetElements", R"("LockType": 3, "nMaxLockCount": 1, "elementFlags": 6)"},
    {"MoveToTargets", R"("fMoveSpeed": 0, "moveBack": true, "targetPosition": [0, 0, 1])"},
    {"MoveToTargets", R"("fMoveSpeed": 9, "bNavigation": false, "moveBack": true)"},
    {"MoveToTargets", R"("fMoveSpeed": 9, "bNavigation": false, "bReverse": true)"},
    {"FollowToTargets", R"("offsetPosition": [1, 0, 1])"},
    {"LockMovePoints", R"("fMoveSpeed": 6, "lockTarget": false, "points": [[0, 0, 3], [2, 0, 3]])"},
    {"ActionStatePropertys", R"("property": {"physic": {"bUseVerSpeed": true, "fVerSpeed": 8, "bUseHorSpeed": true,
        "fHorSpeed": 3, "bUseGravity": true, "fGravity": 12, "bUseFraction": true, "fFraction": 2}})"},
    {"ActionSwitchs", R"("actionType": 50)"},
    {"TimeScaleEventParamenter", R"("timeScale": 0.5, "fDuration": 1)"},
    {"Projectiles", R"("projectileID": 1, "offset": [0, 1.3, 0.5])"},
    {"Projectiles", R"("projectileID": 2, "bindSlot": "HandR")"},
    {"Summons", R"("idType": 4, "valueID": 4, "position": [1.5, 0, 0], "externParam": 3000)"},
    {"SkillCDs", R"("ctlType": 1, "skillTypes": 65535, "nCDRate": 5000)"},
    {"Skills", R"("ctlType": 3, "skillId": 1)"},
    {"Variables", R"("varType": 200, "var0": 1)"},
    {"Buffs", R"("buffId": 12)"},
};

// The buff for an effect has the id 900 plus the number of that effect; Act relies on this to pick
// one.
constexpr int StateCount = 20, EffectCount = static_cast<int>(EBuffEffectBit::Count), FirstBuff = 900;

// A hero and a monster, whose nodes and models go from one use to the next.
class SecondUseStory {
public:
    SecondUseStory() {
        REQUIRE(battle.LoadRules());
        // Spawn reads the model of each fighter right after the actor is made, so it cannot wait
        // for a later frame.
        battle.spawnsModelsAtOnce = true;
        for (const char* name : {"Figures/Knight", "Figures/Grunt", "Figures/Wolf", "Effects/Spark", "Effects/Bolt"})
            REQUIRE(assets.Load(std::string("Assets/Battle/") + name + ".prefab"));

        // One buff for each effect.
        for (int i = 0; i < EffectCount; ++i) {
            BuffRow& row = battle.tables.buffs[FirstBuff + i];
            row.id = FirstBuff + i;
            row.duration = 1 + static_cast<float>(i % 4);
            row.interval = 0.5f;
            row.effects = {static_cast<EBuffEffectBit>(i)};
            row.attributes = {{static_cast<EBuffAttrType>(i), 3000, EValueType::Rate}};
            row.effect = "Assets/Battle/Effects/Bolt.prefab";
            row.slot = "Head";
            if (i % 3 == 0) row.material = "Assets/Battle/Colors/Gold.mat";
        }
    }

    // Has a hero and a monster fight for four seconds. Returns what they do, and how they look.
    std::vector<std::string> Fight() {
        constexpr int Frames = 120;
        // This seed and the number given to BeginBattle fix the random numbers, so that two fights
        // differ only through what the nodes carry over.
        thePresentationRandom.Seed(1);
        battle.BeginBattle(7);
        Spawn(battle.tables.actors.at(1), battle.tables.actors.at(101));

        std::vector<std::string> frames;
        for (int frame = 0; frame < Frames; ++frame) {
            // Frames 40 and 90 leave room to see the skill play out, and then 30 frames of the
            // monster's death.
            if (frame == 40) fighters[0]->GetSkill()->CanSkill(11, true, true);
            if (frame == 90) fighters[1]->SetKilled(true);
            game.Run(1);
            // Two entries a frame, the hero first, so entry 81 is the monster in frame 40. A
            // fighter that is gone still adds one, which keeps two recordings in step.
            for (const Ref<Actor>& fighter : fighters) frames.push_back(fighter ? Describe(*fighter) : "gone");
        }
        battle.EndBattle();
        game.Run(1); // the world pools the nodes
        return frames;
    }

    // Has them act at random, and breaks it off anywhere.
    void LiveWildly(int seed) {
        constexpr float FrameTimes[] = {1 / 60.0f, 1 / 30.0f, 0.05f, 0.2f};
        random.Seed(seed);
        // Copies, because Fight reads the rows in the tables and must go on with their own graphs.
        ActorRow knight = battle.tables.actors.at(1), grunt = battle.tables.actors.at(101);
        for (ActorRow* row : {&knight, &grunt}) row->graph = AddWildGraph();

        battle.BeginBattle(seed);
        Spawn(knight, grunt);
        // May be 0, so that a life can also end right after the spawn.
        for (int frames = Pick(150); frames > 0; --frames) {
            for (const int i : {0, 1})
                if (fighters[i] && !fighters[i]->IsDestroy() && Pick(4) == 0) Act(*fighters[i], fighters[1 - i].Get());
            game.Run(1, FrameTimes[Pick(4)]);
        }
        // Four ways to end: with the actors destroyed or not, and with or without a frame in
        // between for that to take effect.
        if (Pick(2))
            for (const Ref<Actor>& fighter : fighters)
                if (fighter) fighter->SetDestroy();
        if (Pick(2)) game.Run(1);
        battle.EndBattle();
        game.Run(1); // the world pools the nodes
    }

    std::vector<const void*> reused; // the nodes and models of the last use

private:
    // Gives 0 to count - 1, as callers use it for array indices.
    int Pick(int count) { return random.Range(0, count); }

    void Spawn(const ActorRow& hero, const ActorRow& monster) {
        fighters[0] = battle.Spawn(hero, {0, 0, -3}, 0, EActorType::Player);
        fighters[1] = battle.Spawn(monster, {1, 0, 3}, 1, EActorType::Monster);
        reused = {fighters[0].Get(), fighters[0]->GetObjectAble(), fighters[1].Get(), fighters[1]->GetObjectAble()};
    }

    // Returns the name of a new graph with random states.
    std::string AddWildGraph() {
        using enum EActionStateType;
        // The place in this list, counted from 1, is the id and name of a state, so Act can start
        // them as 1 to 20. AttackGround stands at 7 to 10, which makes four attacks, each with its
        // own random content.
        constexpr EActionStateType Types[StateCount] = {Idle, Run, Enter, Dead, Revive, JumpEndRight, AttackGround,
            AttackGround, AttackGround, AttackGround, Lying, LyingEnd, HurtGroup, Dizzy, Victory, Exhaustion, Fly01Hurt,
            BackHurt, Grabing, GrabHurt};
        constexpr const char* Clips[] = {"Idle", "Run", "Jump", "Slash", "Roar", "Hurt", "Fall", "Victory"};

        auto graph = std::make_shared<ActionGraphData>();
        Read(R"("collison_box_extrude": [1, 2, 1], "object_scale": 1.3, "frames": [
            {"id": 0, "total_volume": [{"min": [-0.4, 0, -0.4], "max": [0.4, 2, 0.4], "flag": 1}]},
            {"id": 1, "total_volume": [{"min": [-0.6, 0, 0], "max": [0.6, 2, 3], "flag": 2}]}],
            "stance_desc": [{"stance_name": "default", "run_speed": 6}])",
            *graph);

        for (const EActionStateType type : Types) {
            ActionStateCore& state = graph->stance_desc[0].stance_action_state_core.emplace_back();
            Read(R"("frame": [{"frameID": 0, "duration": 2}, {"frameID": 1, "start": 0.1, "duration": 0.3}])", state);
            state.type = type;
            state.id = static_cast<uint16_t>(graph->stance_desc[0].stance_action_state_core.size());
            state.name = std::to_string(state.id);
            // Attack states get a tag of their own, from 7 to 10; the others share 0.
            state.tag = type == AttackGround ? state.id : 0;
            state.bOverride = type == AttackGround && Pick(4) == 0;
            state.loop = static_cast<int16_t>(Pick(3));
            state.invisible_end = Pick(6) ? 0 : 0.4f;
            // From 0.1 to 1.5 seconds, while events trigger at 0 to 0.7, so an event can be due
            // only after its state has run its length.
            state.duration = 0.1f * static_cast<float>(1 + Pick(15));
            state.animations.resize(Pick(3) ? 1 : 3);
            for (AnimationSeq& part : state.animations) {
                part.animation = Clips[Pick(std::size(Clips))];
                part.duration = state.duration;
            }
            for (int i = Pick(5); i > 0; --i) {
                const EventText& event = Events[Pick(std::size(Events))];
                // Gives, for example, "Locks": [{"triggetTime": 0.3, "actionWithBit": 5,
                // "nLockBit": 32}], to which Read adds the outer braces.
                Read("\"" + std::string(event.list) + R"(": [{"triggetTime": )" + ToJson(0.1f * Pick(8)) +
                        R"(, "actionWithBit": )" + ToJson(Pick(64)) + ", " + event.fields + "}]",
                    state.action_event_core);
            }
        }

        // The manager is shared and takes graphs by name, so each wild graph needs a new one.
        const std::string name = "Wild" + std::to_string(++graphs);
        ActionStateManager::getInstance().AddActionGraph(name, graph);
        return name;
    }
    template<class Record> static void Read(const std::string& fields, Record& record) {
        // FromJson returns its error as text, so an empty one means success.
        REQUIRE(FromJson("{" + fields + "}", record) == "");
    }

    void Act(Actor& actor, Actor* other) {
        // Of 20 numbers, 12 to 14 start a buff and 15 to 19 a state, so a quarter of the acts ask
        // for a new state. Switches such as Freezed are set on or off at random and may be left on
        // at the end, which the next use must not notice.
        switch (Pick(20)) {
        case 0: actor.Freezed(Pick(2)); break;
        case 1: actor.SetVisible(Pick(2)); break;
        case 2: actor.SetActived(Pick(2)); break;
        case 3: actor.SetKilled(Pick(2)); break;
        case 4: actor.SetScale(FVector3::one * (1 + Pick(3))); break;
        case 5: actor.SetRenderLayer(Pick(3)); break;
        case 6: actor.SetSpeed({Pick(9), Pick(9), Pick(9)}); break;
        case 7: actor.RunAlongPathPoint(actor.GetPosition(), {Pick(9), 0, Pick(9)}, 4, true, true, false); break;
        case 8: actor.GetActorParameter()->DoHpDrop(Pick(200)); break;
        case 9:
            if (actor.GetObjectAble()) actor.GetObjectAble()->SetColor("_Color", Color::Blue);
            break;
        case 10: actor.ResetFlag(); break;
        case 11: actor.GetActorParameter()->SetLevel(Pick(9), true); break;
        case 12:
        case 13:
        case 14: actor.BeginBuffer(FirstBuff + Pick(EffectCount), 1, other, nullptr); break;
        default: actor.StartActionByName(std::to_string(1 + Pick(StateCount)), 0, 1, Pick(2)); break;
        }
    }

    // Whatever is to be compared has to appear in this text: a leftover that is not written here
    // goes unnoticed. Without a model the text stops after the actor's own values.
    static std::string Describe(const Actor& actor) {
        const ActionState* state = actor.GetCurrentActionState();
        const ActorRuntimeParameter& pools = actor.GetActorParameter()->GetRuntimeParam();
        std::string text = actor.GetPosition().ToString() + actor.GetEulerAngle().ToString() +
            actor.GetScale().ToString() + " " + std::to_string(pools.hp) + " " + std::to_string(pools.sp) + " " +
            (state ? state->GetCore()->name + state->GetDelta().ToString() : "") + (actor.IsVisible() ? "" : " hidden");
        if (!actor.GetObjectAble()) return text;

        // Hidden renderers are listed too, so a part that was left switched off shows up as a
        // difference.
        for (const Renderer* part : actor.GetObjectAble()->Owner().GetAllInChildren<Renderer>(true)) {
            const Transform& place = part->GetTransform();
            text += "\n" + part->Name() + (part->IsShown() && part->Owner().IsActiveInHierarchy() ? "" : " hidden") +
                " on " + std::to_string(part->Owner().layer) + (part->HasPropertyBlock() ? " changed " : " ") +
                ToJson(std::vector{place.Position(), place.EulerAngles(), place.LossyScale()});
            for (const Ref<Material>& material : part->SharedMaterials())
                text += " " + material->Name() + ToJson(material->Get<Color>("_Color"));
        }
        return text;
    }

    // Members are built from top to bottom and destroyed the other way round: game needs folder,
    // battle refers into game, and fighters and assets are let go while the game still exists.
    const log::Capture log;
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", CombatGame::type};
    CombatGame& battle = game.Framework<CombatGame>();
    HeldAssets assets;
    engine::Random random;
    std::array<Ref<Actor>, 2> fighters;
    int graphs = 0;
};

}

TEST_CASE_FIXTURE(SecondUseStory, "actors: one in its second use equals a new one, whatever its first use was") {
    // Must come first, while the nodes are still new.
    const std::vector<std::string> fresh = Fight();
    const std::vector<const void*> first = reused;

    const char* more = std::getenv("STORIES"); // tries more seeds
    const int stories = more ? std::atoi(more) : 10;
    for (int story = 0; story < stories; ++story) {
        CAPTURE(story);
        // The nodes go from story to story, so each also starts with what earlier ones left, and a
        // failure may need those to show again.
        LiveWildly(story);
        const std::vector<std::string> used = Fight();
        // On other nodes or models the fight would say nothing about a second use, so the test
        // stops here.
        REQUIRE(reused == first);
        const auto [expected, actual] = std::ranges::mismatch(fresh, used);
        if (expected == fresh.end()) continue;
        // The position of the first difference: half of it is the frame, and an odd one means the
        // monster. 181 is the monster in frame 90, the one in which it is killed.
        CAPTURE(expected - fresh.begin());
        CHECK(*actual == *expected);
    }
}
