/*
 * Drives a scene manager with small made-up scenes and compares which of them are open, and what
 * its listener has heard, with expected strings. SceneOf builds a request, LoadScene hands it in,
 * and frames run until it has been served, so the cases alternate requests, Run and checks. A
 * request for a scene that is already open is answered inside LoadScene, and some checks rely on
 * that by running no frame in between.
 */
#include "framework/instance/ASceneMgr.h"
#include "Loader.h"

namespace morvane {

namespace {
class Stack : public ASceneMgr, public ISceneCallback {
    TYPE(Stack, ASceneMgr)
public:
    std::string heard;
    std::function<void()> onHeard;
    void InnerUpdate(float) override {}
    // A scene that has opened is logged as "A! ", one that has failed as "A? ", so the string
    // shows order, outcome and repeats together.
    void OnSceneCallback(SceneParam param) override {
        heard += param.sceneName + (param.isCompled ? "! " : "? ");
        // The function is taken out before it is called, because it may cause another
        // announcement, which would come back here and call it again.
        if (onHeard) std::exchange(onHeard, nullptr)();
    }
};
REGISTER(Stack)

constexpr auto Add = ESceneSignType::Add, Pop = ESceneSignType::Pop, PopAll = ESceneSignType::PopAll;
// The load sign acts when this scene comes in, the unload sign when a later one replaces it. If C
// unloads with PopAll, a D that loads with Pop closes A and B as well as C.
SceneParam SceneOf(const char* name, ESceneSignType load, ESceneSignType unload = Pop) {
    return {1, "", name, false, load, unload};
}

struct SceneGame : Loader {
    SceneGame() {
        for (const char* name : {"A", "B", "C", "D"}) Scenes::Define(name, R"([{"name": "thing"}])");
        Write("Assets/Scenes/Hall.scene", "[]");
        Start(false);
        stack = ModuleManager::mainFramework()->RegisterModule<Stack>();
        stack->Register(stack);
    }
    // Takes one-letter names only, so Hall does not show up. The letters follow the order of
    // opening, which makes "BA" differ from "AB".
    std::string Loaded() const {
        std::string names;
        for (Scene* scene : Scenes::Loaded())
            if (scene->Name().size() == 1) names += scene->Name();
        return names;
    }
    Stack* stack;
};
}

TEST_CASE("scene stack: the load sign decides which scenes are replaced") {
    // In the third row D pops C with a delay of 2: C stays beside D at first, giving ABCD, and is
    // gone after the delay, giving ABD.
    const struct {
        ESceneSignType load, topUnloads;
        float delay;
        const char *soon, *later; // the open scenes right after the load, and after the delay
    } cases[] = {
        {Add, Pop, 0, "ABCD", "ABCD"},
        {Pop, Pop, 0, "ABD", "ABD"},
        {Pop, Pop, 2, "ABCD", "ABD"},
        {Pop, PopAll, 0, "D", "D"},
        {Pop, PopAll, 2, "ABCD", "D"},
        {PopAll, Pop, 0, "D", "D"},
        {PopAll, Pop, 2, "ABCD", "D"},
    };
    for (auto& test : cases) {
        CAPTURE(&test - cases);
        SceneGame game;
        Scenes::Active().Add("curtain"); // in the program's initial scene
        // PopAll also closes the scene that holds the curtain, which the check for it below relies
        // on.
        REQUIRE(game.stack->LoadScene(SceneOf("A", PopAll), 0));
        for (auto& param : {SceneOf("B", Add), SceneOf("C", Add, test.topUnloads)}) {
            game.Run(5);
            REQUIRE(game.stack->LoadScene(param, 0));
        }
        game.Run(5);
        CHECK(game.stack->heard == "A! B! C! ");
        CHECK(!Scenes::FindActiveObject("curtain"));
        CHECK(game.stack->LoadScene(SceneOf("D", test.load), test.delay));
        CHECK(game.stack->IsInLoading("D"));
        CHECK(!game.stack->IsCompleted());
        game.Run(5);
        CHECK(game.Loaded() == test.soon);
        CHECK(game.stack->IsCompleted());
        game.Run(20);
        CHECK(game.Loaded() == test.later);
        CHECK(game.stack->heard == "A! B! C! D! ");
    }
}

TEST_CASE("scene stack: scenes are revived or fail and each is announced") {
    SceneGame game;
    Stack& stack = *game.stack;
    CHECK(!stack.LoadScene({}, 0));
    CHECK(stack.LoadScene(SceneOf("", Add), 0));
    CHECK(stack.heard == "! ");
    stack.heard.clear();
    REQUIRE(stack.LoadScene(SceneOf("A", Add), 0));
    REQUIRE(stack.LoadScene(SceneOf("B", Add), 0));
    REQUIRE(stack.LoadScene(SceneOf("A", Add), 0));
    REQUIRE(stack.LoadScene(SceneOf("None", Add), 0));
    game.Run(5);
    CHECK(stack.heard == "A! B! None? "); // all three were ready in one frame
    CHECK(!stack.GetScene("None"));
    stack.heard.clear();

    REQUIRE(stack.LoadScene(SceneOf("C", Pop), 2)); // B is scheduled for unloading
    game.Run(5);
    REQUIRE(stack.LoadScene(SceneOf("B", Add), 0)); // revives B
    CHECK(stack.heard == "C! B! ");
    // Runs past the time at which B was due, to see that its unloading has been called off.
    game.Run(30);
    CHECK(game.Loaded() == "ABC");

    REQUIRE(stack.LoadScene(SceneOf("D", PopAll), 100));
    // Shortens the waits to one second even though D is still loading: A, B and C outlive the next
    // five frames but not the ten after them, instead of staying for 100 seconds.
    stack.Free(1);
    game.Run(5);
    CHECK(game.Loaded() == "ABCD");
    game.Run(10);
    CHECK(game.Loaded() == "D");
    REQUIRE(stack.LoadScene(SceneOf("A", Pop), 100));
    game.Run(5);
    stack.Free(0);
    game.Run(2);
    CHECK(game.Loaded() == "A");
    REQUIRE(stack.LoadScene(SceneOf("B", Add), 0)); // still loading at shutdown
}

TEST_CASE("scene stack: a load that fails leaves the open scenes as they were") {
    for (bool isDropped : {false, true}) {
        CAPTURE(isDropped);
        SceneGame game;
        Stack& stack = *game.stack;
        for (auto& param : {SceneOf("A", PopAll), SceneOf("B", Add), SceneOf("C", Add)}) {
            REQUIRE(stack.LoadScene(param, 0));
            game.Run(5);
        }
        REQUIRE(stack.LoadScene(SceneOf("D", Pop), 2)); // C ends in two seconds
        game.Run(5);
        REQUIRE(stack.LoadScene(SceneOf("None", PopAll), 0));
        // Ends the request by dropping it, where the other round lets it fail because None was
        // never defined.
        if (isDropped) game.files->ClearReqing(false);
        game.Run(5);
        CHECK(game.Loaded() == "ABCD");

        stack.heard.clear();
        // C is left out because asking for it would revive it, and the check after the twenty
        // frames needs it to end on its old schedule.
        for (const char* name : {"A", "B", "D"}) REQUIRE(stack.LoadScene(SceneOf(name, Add), 0));
        CHECK(stack.heard == "A! B! D! "); // open already
        game.Run(20);
        CHECK(game.Loaded() == "ABD");
        REQUIRE(stack.LoadScene(SceneOf("C", PopAll), 0));
        game.Run(5);
        CHECK(game.Loaded() == "C");
    }
}

TEST_CASE("scene stack: a scene that is asked for again while its successor loads is loaded again") {
    for (bool isSuccessorMissing : {false, true})
        for (ESceneSignType load : {Add, PopAll}) {
            CAPTURE(isSuccessorMissing);
            CAPTURE(static_cast<int>(load));
            SceneGame game;
            REQUIRE(game.stack->LoadScene(SceneOf("A", PopAll), 0));
            game.Run(5);
            REQUIRE(game.stack->LoadScene(SceneOf(isSuccessorMissing ? "None" : "B", PopAll), 0));
            // A is still open here, but B would close it on arrival, so being open is no answer: A
            // has to load again, and with Add it then lies above B.
            REQUIRE(game.stack->LoadScene(SceneOf("A", load), 0));
            game.Run(5);
            const bool isBOpen = !isSuccessorMissing && load == Add;
            CHECK(game.Loaded() == (isBOpen ? "BA" : "A"));
            CHECK(game.stack->GetScene("A"));
            CHECK((game.stack->GetScene("B") != nullptr) == isBOpen);
        }
}

TEST_CASE("scene stack: a listener may replace the scene that is being announced") {
    SceneGame game;
    std::unique_ptr<Stack> second(Create<Stack>());
    REQUIRE(game.stack->LoadScene(SceneOf("A", Add), 0));
    game.Run(5);

    game.stack->Register(second.get());
    game.stack->onHeard = [&] { CHECK(game.stack->LoadScene(SceneOf("B", PopAll), 0)); };
    // A is open, so it is announced within this call. The first listener then asks for B, which is
    // to close A, and the second must still hear of A unharmed.
    REQUIRE(game.stack->LoadScene(SceneOf("A", Add), 0));
    CHECK(second->heard == "A! ");
}

TEST_CASE("scene stack: is not complete until a bundled scene has loaded or its request was dropped") {
    SceneGame game;
    REQUIRE(game.stack->LoadScene({1, "Assets/Scenes/Hall.scene", "Hall"}, 0));
    for (int frame = 0; frame < 10; ++frame) {
        CHECK(game.stack->IsCompleted() == (game.stack->GetScene("Hall") != nullptr));
        game.Run(1);
    }
    CHECK(game.stack->heard == "Hall! ");

    REQUIRE(game.stack->LoadScene(SceneOf("A", Add), 0));
    game.files->ClearReqing(false);
    game.Run(2);
    CHECK(game.stack->heard == "Hall! A? ");
    CHECK(game.stack->IsCompleted());
}

TEST_CASE("scene stack: what a session has opened or was loading takes nothing of the next session along") {
    for (int frames = 0; frames < 6; ++frames) {
        CAPTURE(frames);
        {
            SceneGame game;
            REQUIRE(game.stack->LoadScene(SceneOf("A", PopAll), 0));
            game.Run(frames);
        }
        const Ref<SceneObject> next = &Scenes::Active().Add("next");
        // Gives a load left from the ended session time to finish; its PopAll would close the
        // scene that holds the new object.
        for (int frame = 0; frame < 3; ++frame) Engine::Step(0.1);
        CHECK(next);
        DestroyNow(next.Get());
    }
}

}
