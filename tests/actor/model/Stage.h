/*
 * Sets up a small game in a temporary folder for the model tests: it writes clips and prefabs as
 * JSON, starts the game on them and offers helpers to add a graph, spawn actors, run frames and
 * read poses. The order of the members matters, since folder must exist before the content is
 * written into it, the content before game starts, and game before battle is taken from it. Models
 * load over several frames, so AddLoaded runs some before it returns the actor.
 */
#pragma once

#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actor/Actor.h"
#include "actor/model/AActionGraphBinder.h"
#include "actor/model/GraphicActorAgent.h"
#include "actor/model/GraphicAnimationPlayer.h"
#include "AddGraph.h"
#include "battle/BattleFramework.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstancePools.h"
#include "render/effects/ParticleController.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

#include <list>

namespace morvane {

using Type = EActionStateType;
inline constexpr int Key(std::string_view name) { return AnimatorUtil::ToHash(name); }

// A battle with models of one bone, "hand". Clip n moves it to (n, the clip's time, 0), so its local position tells
// which clips play, and where they are. Clip 1 loops after 4 seconds; the others end there.
class Stage {
    TempFolder folder;

public:
    static constexpr const char *GraphModel = "Assets/Graph.prefab", *AnimatorModel = "Assets/Animator.prefab";
    static constexpr const char *Spark = "Assets/Spark.prefab", *Sword = "Assets/Sword.prefab";
    // An eighth is exact in binary, so sums of frames are exact too and tests may compare times
    // with ==.
    static constexpr float Step = 0.125f;

    log::Capture log;
    // A list, so that a row keeps its address when more rows are added; Spawn is given a reference
    // to it.
    std::list<ActorRow> rows;
    // WriteContent runs while this member is being built, so it may use folder but no member
    // declared below.
    SmallGame game{folder / "game", WriteContent(), BattleFramework::type};
    BattleFramework& battle = game.Framework<BattleFramework>();

    Stage() { game.files->SetCapability(1000, 1000, 60); }

    // `states` follow an idle state that plays clip 1; `more` are further keys of the graph.
    void AddGraph(const std::string& states = "", const std::string& more = "") {
        // Each optional part brings its own comma only if it is not empty, so the JSON stays valid
        // without it. Further states land in the default stance, which "armed" names as the one it
        // inherits.
        AddGraphFromJson("Hero",
            R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
            {"id": 1, "name": "idle", "duration": 4, "loop": 0, "blend_animation_time": 0.01,
             "animations": [{"animation": "One", "duration": 4}]})" +
                (states.empty() ? "" : ", " + states) +
                R"(]}, {"stance_name": "armed", "inherit_stance": "default"}])" + (more.empty() ? "" : ", " + more) +
                "}");
    }

    // The model need not be loaded yet when this returns. "Hero" is the graph that AddGraph
    // registers.
    Actor& Add(const char* model = GraphModel, const FVector3& position = {}) {
        ActorRow& row = rows.emplace_back();
        row.graph = "Hero";
        row.model = model;
        return *battle.Spawn(row, position);
    }
    Actor& AddLoaded(const char* model = GraphModel, const FVector3& position = {}) {
        Actor& actor = Add(model, position);
        Run(10);
        REQUIRE(actor.GetObjectAble());
        return actor;
    }
    void Run(int frames) { game.Run(frames, Step); }

    // Only for actors whose agent is a GraphicActorAgent, as the result of the cast is
    // dereferenced unchecked.
    static GraphicActorAgent& AgentOf(Actor& actor) { return *As<GraphicActorAgent>(actor.GetActorAgent()); }
    static Vector3 Hand(const AInstanceAble& model) {
        return model.Owner().Find("hand")->GetTransform().LocalPosition();
    }
    static Vector3 Hand(const Actor& actor) { return Hand(*actor.GetObjectAble()); }

    static std::vector<AInstanceAble*> InUse(std::string_view file) {
        std::vector<AInstanceAble*> found;
        Scenes::Each<AInstanceAble>([&](AInstanceAble& able) {
            // Recycled instances still turn up in the scenes, so they are filtered out here.
            if (!able.IsRecyled() && able.AssetFile() == file) found.push_back(&able);
        });
        return found;
    }

private:
    std::string WriteContent() {
        auto write = [&](const std::string& path, const std::string& text) {
            WriteFileOrThrow(folder / "content/" + path, text);
        };
        // The keys (n, 0, 0) at 0 s and (n, 4, 0) at 4 s make y equal to the time between them:
        // clip 2 at 1.5 s gives (2, 1.5, 0).
        auto clip = [](const std::string& n) {
            return R"({"isLooping": )" + ToJson(n == "1") + R"(, "tracks": [{"path": "hand", "position": [[0, [)" + n +
                ", 0, 0]], [4, [" + n + ", 4, 0]]]}]}";
        };
        for (std::string n : {"1", "2", "3"}) write("Assets/" + n + ".anim", clip(n));
        // The states name these by clipFile instead of as an asset, so that their loadType decides
        // when they load.
        for (std::string n : {"4", "5", "6"}) write("Assets/Later" + n + "/" + n + ".anim", clip(n));
        write("Assets/Later4/Damaged.anim", R"({"length": -1})");

        // The common end of both models. It closes the binder, the list of components and the
        // prefab, so the text before it must leave the binder open and end with a comma.
        const std::string hand =
            R"("Slots": [{"name": "Hand", "transform": "model/hand"}]}], "children": [{"name": "hand"}]})";
        // As the player tests show, load type 3 waits for a request, 0 for ActorActive and 2 for
        // neither. "Four" and "Both" share a clip. The first clip of "Mix" has no threshold, which
        // counts as 0.
        write(GraphModel,
            R"({"name": "model", "components": [{"type": "ActionGraphBinder", "usePlayableGraph": true,
            "playables": [
                {"name": "One", "clipTracks": [{"clip": "asset:Assets/1.anim"}]},
                {"name": "Upper", "layer": 5, "clipTracks": [{"clip": "asset:Assets/3.anim"}]},
                {"name": "Two", "clipTracks": [{"clip": "asset:Assets/2.anim"}]},
                {"name": "Three", "clipTracks": [{"clip": "asset:Assets/3.anim"}]},
                {"name": "Mix", "blendParameter": "Pace", "clipTracks": [{"clip": "asset:Assets/1.anim"},
                    {"clip": "asset:Assets/2.anim", "threshold": 1}, {"clip": "asset:Assets/3.anim", "threshold": 2}]},
                {"name": "Four", "loadType": 3, "clipTracks": [{"clipFile": "Assets/Later4/4.anim"}]},
                {"name": "Five", "loadType": 0, "clipTracks": [{"clipFile": "Assets/Later5/5.anim"}]},
                {"name": "Six", "loadType": 2, "clipTracks": [{"clipFile": "Assets/Later6/6.anim"}]},
                {"name": "Both", "loadType": 3, "clipTracks": [{"clipFile": "Assets/Later4/4.anim", "main": true},
                    {"clipFile": "Assets/Later5/5.anim"}]},
                {"name": "Damaged", "loadType": 3, "clipTracks": [{"clipFile": "Assets/Later4/Damaged.anim"}]}], )" +
                hand);
        const std::string animator =
            R"({"type": "Animator", "controller": {"parameters": [{"name": "Pace"}], "layers": [
            {"states": [{"name": "One", "clip": "asset:Assets/1.anim"}, {"name": "Two", "clip": "asset:Assets/2.anim"},
                {"name": "Three", "clip": "asset:Assets/3.anim", "speedParameter": "Pace"}]},
            {"name": "Upper", "states": [{"name": "Rest"}, {"name": "Aim", "clip": "asset:Assets/3.anim"}]}]}})";
        write(AnimatorModel,
            R"({"name": "model", "components": [)" + animator + R"(, {"type": "ActionGraphBinder", )" + hand);
        write(Spark, R"({"name": "spark", "components": [{"type": "ParticleController"},
            {"type": "ParticleSystem", "loop": true}]})");
        // The sword needs a hand of its own, because the tracks of the clips address that path.
        write(Sword, R"({"name": "sword", "components": [)" + animator + R"(], "children": [{"name": "hand"}]})");
        return folder / "content";
    }
};

}
