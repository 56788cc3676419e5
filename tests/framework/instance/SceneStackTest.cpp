#include "framework/instance/ASceneMgr.h"
#include "Loader.h"

namespace morvane {

namespace {
class Stack : public ASceneMgr, public ISceneCallback {
    TYPE(Stack, ASceneMgr)
public:
    std::string heard;
    void InnerUpdate(float) override {}
    void OnSceneCallback(SceneParam param) override { heard += param.sceneName + (param.isCompled ? "! " : "? "); }
};
REGISTER(Stack)

constexpr auto Add = ESceneSignType::Add, Pop = ESceneSignType::Pop, PopAll = ESceneSignType::PopAll;
SceneParam Named(const char* name, ESceneSignType load, ESceneSignType unload = Pop) {
    return {1, "", name, false, load, unload};
}

struct SceneGame : Loader {
    SceneGame() {
        for (const char* name : {"A", "B", "C", "D"}) Scenes::Define(name, R"([{"name": "thing"}])");
        Start(false);
        stack = ModuleManager::mainFramework()->RegisterModule<Stack>();
        stack->Register(stack);
    }
    std::string Loaded() const {
        std::string names;
        for (Scene* scene : Scenes::Loaded())
            if (scene->Name().size() == 1) names += scene->Name();
        return names;
    }
    Stack* stack;
};
}

TEST_CASE("scene stack: what a new scene takes the place of") {
    const struct {
        ESceneSignType load, topUnloads;
        float delay;
        const char *soon, *later; // the scenes that are there when the new one is, and after the delay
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
        Scenes::Active().Add("curtain"); // of a scene that the program began with
        game.stack->LoadScene(Named("A", PopAll), 0);
        for (auto& param : {Named("B", Add), Named("C", Add, test.topUnloads)}) {
            game.Run(5);
            game.stack->LoadScene(param, 0);
        }
        game.Run(5);
        CHECK(game.stack->heard == "A! B! C! ");
        CHECK(!Scenes::FindActiveObject("curtain"));
        CHECK(game.stack->LoadScene(Named("D", test.load), test.delay));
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

TEST_CASE("scene stack: scenes come back, fail, and are told of one by one") {
    SceneGame game;
    Stack& stack = *game.stack;
    CHECK(!stack.LoadScene({}, 0));
    CHECK(stack.LoadScene(Named("", Add), 0));
    CHECK(stack.heard == "! ");
    stack.heard.clear();
    stack.LoadScene(Named("A", Add), 0), stack.LoadScene(Named("B", Add), 0), stack.LoadScene(Named("A", Add), 0);
    stack.LoadScene(Named("None", Add), 0);
    game.Run(5);
    CHECK(stack.heard == "A! B! None? "); // all three were ready in one frame
    CHECK(!stack.GetScene("None"));
    stack.heard.clear();

    stack.LoadScene(Named("C", Pop), 2); // B waits for its end
    game.Run(5);
    stack.LoadScene(Named("B", Add), 0); // and is wanted again
    CHECK(stack.heard == "C! B! ");
    game.Run(30);
    CHECK(game.Loaded() == "ABC");

    stack.LoadScene(Named("D", PopAll), 100);
    stack.Free(1);
    game.Run(5);
    CHECK(game.Loaded() == "ABCD");
    game.Run(10);
    CHECK(game.Loaded() == "D");
    stack.LoadScene(Named("A", Pop), 100);
    game.Run(5);
    stack.Free(0);
    game.Run(2);
    CHECK(game.Loaded() == "A");
    stack.LoadScene(Named("B", Add), 0); // still on its way when all ends
}

}
