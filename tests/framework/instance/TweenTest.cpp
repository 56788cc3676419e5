/*
 * Steps time by hand and compares what changes with it: the path and scale of a flying effect, the
 * end of its flight under different speed curves, and the values that a curve factory reports. The
 * last case leaves time alone and checks which changes of render passes reach a registered worker.
 * The listeners keep what they are told as short strings or sums, so a missing or repeated call
 * shows up as well.
 */
#include "framework/instance/ATweenEffecter.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/instance/CurveFactory.h"
#include "Stage.h"

namespace morvane {

static std::shared_ptr<const AnimationCurve> Curve(std::initializer_list<Keyframe> keys) {
    return std::make_shared<AnimationCurve>(keys);
}

TEST_CASE("tweens: follow the Bezier path") {
    auto& coin = Scenes::Active().Add("coin").Add<ATweenEffecter>();
    coin.Play({1, 2, 3}, {5, 6, 7});
    CHECK(!coin.IsPlaying()); // it has no duration
    coin.fDuration = 2;
    // Slope 0.5 at both ends makes this a straight line from 1 to 2 over the two seconds, so the
    // scale is 1 plus the progress: 1.5 after one second.
    coin.sacleX = Curve({{0, 1, 0.5f, 0.5f}, {2, 2, 0.5f, 0.5f}});
    // The tangents still have their defaults, which put one control point to the right of the
    // start and the other above the end.
    const Vector3 start{1, 2, 3}, end{5, 6, 7}, controls[] = {start + Vector3::Right, end + Vector3::Up};
    coin.Play(start, end);
    for (int i = 1; i < 20; ++i) {
        Engine::Step(0.1);
        const float t = i / 20.0f, u = 1 - t;
        const Vector3 expected =
            start * (u * u * u) + controls[0] * (3 * u * u * t) + controls[1] * (3 * u * t * t) + end * (t * t * t);
        REQUIRE(Distance(coin.GetPosition(), expected) < 1e-4f);
        REQUIRE(coin.GetScale().x == doctest::Approx(1 + t));
    }
    CHECK(coin.IsPlaying());
    theClock.timeScale = 2; // capped at 1.2 times the fixed step
    coin.Play(start, end);
    Engine::Step(0.1);
    // The scale grows by 0.5 per second, hence the division by two; without the cap the step would
    // count as 0.2 seconds and give 1.1.
    CHECK(coin.GetScale().x == doctest::Approx(1 + theClock.fixedDeltaTime * 1.2f / 2));
    theClock.timeScale = 1;

    SceneObject& chest = Scenes::Active().Add("chest");
    chest.GetTransform().SetPosition({100, 0, 0});
    coin.SetParent(&chest.GetTransform());
    coin.bLocal = true;
    // Zero tangents put the control points onto the ends, which makes the path straight.
    coin.StartTangle = coin.EndTangle = {};
    coin.SetRuntimeStartPos({1, 0, 0}, false); // the end keeps its authored offset, which is zero
    coin.SetRuntimeEndPos({2, 0, 0}, true);
    coin.Play({10, 0, 0});
    CHECK(coin.GetPosition(true) == Vector3{10, 0, 0});
    coin.ForceUpdate(1);
    CHECK(coin.GetPosition(true).x == doctest::Approx(12));
    CHECK(coin.GetPosition().x == doctest::Approx(112));
}

TEST_CASE("tweens: finish with any speed curve") {
    Stage stage;
    struct Purse : Tracked {
        int coins = 0;
        void OnCoin(const UserData& worth) { coins += worth.GetOr<Vector2Int>().x; }
    } purse;
    SceneObject& original = stage.NewPrefab();
    original.Add<ATweenEffecter>().fDuration = 1;
    // The seconds say when the flight should end. An infinite tangent holds a speed until the next
    // key, so the last row flies 0.5 forwards, 0.2 backwards and 0.7 forwards, which covers its
    // one second of flight in 1.4 seconds.
    const struct {
        std::shared_ptr<const AnimationCurve> speed;
        double seconds;
    } cases[] = {
        {nullptr, 1}, {Curve({{0, 0, 0, INFINITY}, {0.5f, 2, 0, 0}}), 0.9},      // almost stops for a moment
        {Curve({{0, -1, 0, INFINITY}, {0.5f, 1, 0, 0}}), 1.4},                   // cannot fly back past its start
        {Curve({{0, 1, 0, INFINITY}, {0.5f, -1, 0, INFINITY}, {0.7f, 1}}), 1.4}, // flies backwards for a moment
    };
    int worth = 0;
    for (auto& test : cases) {
        CAPTURE(&test - cases);
        auto* coin = As<ATweenEffecter>(stage.Spawn(original));
        REQUIRE(coin);
        CHECK(!coin->bEnd());
        coin->speedCured = test.speed;
        coin->OnTweenFinishCB = {&purse, &Purse::OnCoin};
        coin->Param = Vector2Int{5, 0};
        coin->Play({}, {9, 0, 0});
        // Stops one frame short of the expected end, where nothing may be paid yet. Three frames
        // later the coin has paid once and is back in the pool. For one second that makes 9 and 12
        // frames.
        stage.Run(static_cast<int>(test.seconds * 10 - 1));
        CHECK(purse.coins == worth);
        stage.Run(3);
        CHECK(purse.coins == (worth += 5));
        CHECK(coin->IsRecyled());
        CHECK(coin->bEnd());
    }
    auto* coin = As<ATweenEffecter>(stage.Spawn(original));
    coin->OnTweenFinishCB = {&purse, &Purse::OnCoin};
    coin->speedCured = nullptr;
    coin->Play({}, {9, 0, 0});
    coin->Destroy(); // in flight
    // The pool hands out the same object, so a flight left over from its former use would pay or
    // recycle it during the twenty frames.
    REQUIRE(stage.Spawn(original) == coin);
    stage.Run(20);
    CHECK(!coin->IsRecyled());
    CHECK(purse.coins == worth);
}

TEST_CASE("curves: call back with their values until they end") {
    struct Lamp : Tracked {
        CurveFactory* factory = nullptr;
        std::string heard;
        bool isEnough = false;
        // Returning true asks the factory to stop the curve. With isEnough that answer arrives
        // when the curve has already been replaced from within its own call.
        bool OnValue(float value, bool isOver, const UserData&) {
            heard += std::to_string(static_cast<int>(std::round(value * 10))) + (isOver ? "! " : " ");
            if (isEnough) factory->Play("lamp", {}); // replaces the curve that is calling
            return isEnough;
        }
    } lamp;
    std::unique_ptr<CurveFactory> factory(Create<CurveFactory>());
    lamp.factory = factory.get();
    const struct {
        WrapMode wrap;
        int loop, frames;
        const char* heard;
    } cases[] = {
        {WrapMode::ClampForever, 0, 7, "1 2 3 3 3 3 3 "},
        {WrapMode::ClampForever, 3, 9, "1 2 3 3 3 3 3! "}, // in the third frame after its end
        {WrapMode::ClampForever, 1, 9, "1 2 3 3 3! "},
        {WrapMode::Loop, 0, 7, "1 2 3 1 1 2 3 "},
    };
    for (auto& test : cases) {
        CAPTURE(test.loop);
        AnimationCurve curve = AnimationCurve::Linear(0, 0, 0.3f, 0.3f);
        curve.postWrapMode = test.wrap;
        lamp.heard.clear();
        // The same name replaces the curve of the row before, which with loop 0 would go on
        // calling.
        factory->Play("lamp", {curve, 0.3f, test.loop, {&lamp, &Lamp::OnValue}});
        for (int frame = 0; frame < test.frames; ++frame) {
            theClock.Advance(0.1);
            factory->Update(0.1f);
        }
        CHECK(lamp.heard == test.heard);
    }
    lamp.heard.clear();
    lamp.isEnough = true;
    factory->Play("lamp", {AnimationCurve::Linear(0, 0, 1, 1), 1, 0, {&lamp, &Lamp::OnValue}});
    for (int frame = 0; frame < 3; ++frame) factory->Update(0.1f);
    CHECK(lamp.heard == "1 ");
}

namespace {
class Worker : public AURPPostWorker {
    TYPE(Worker, AURPPostWorker)
public:
    std::string heard;
    void Update(float) override {}
    void OnTogglePass(EPostPassType passType, bool enable) override {
        heard += (enable ? "+" : "-") + std::to_string(static_cast<int>(passType));
    }
    void OnRegisterPostRenderPass(IBasePostPassRender* pass) override {
        heard += "new " + std::to_string(static_cast<int>(pass->GetPassType()));
    }
    void OnUnRegisterPostRenderPass(IBasePostPassRender*) override { heard += " gone"; }
};
REGISTER(Worker)

class Blur : public AModule, public IBasePostPassRender {
    TYPE(Blur, AModule)
public:
    void Awake() override {}
    void OnDestroy() override {}
    EPostPassType GetPassType() override { return EPostPassType::Screen; }
};
REGISTER(Blur)

class DrawnGame : public SmallFramework {
    TYPE(DrawnGame, SmallFramework)
public:
    bool OnAwake(IFrameworkCore*) override {
        m_URPWorker = RegisterModule<Worker>();
        return true;
    }
};
REGISTER(DrawnGame)
}

TEST_CASE("render passes: toggling notifies the worker") {
    // Without a worker no pass counts as enabled, and the flags set next leave no trace: Grab is
    // on once the worker is awake.
    CHECK(!AURPPostWorker::IsEnabledPass(EPostPassType::Grab));
    AURPPostWorker::SetPassFlags(0);
    auto& game = *ModuleManager::getInstance().RegisterModule<DrawnGame>();
    REQUIRE(ModuleManager::getInstance().Awake(&Scenes::Active().Add("System").Add<SmallHost>()));
    Worker& worker = *game.Get<Worker>();
    CHECK(AURPPostWorker::IsEnabledPass(EPostPassType::Grab));
    CHECK(!AURPPostWorker::IsEnabledPass(EPostPassType::Count));
    AURPPostWorker::SetPassFlags(0);
    // This repeats the flags already set, so it must add nothing to the log.
    AURPPostWorker::SetPassFlags(0);
    CHECK(worker.heard == "-0-1-2-3-4-5-6-7-8-9-10-11-12");
    worker.heard.clear();
    AURPPostWorker::EnablePass(EPostPassType::Grab, true);
    // EnablePass reports even without a change, while SetPassFlags reports differences only: the
    // value 1 switches pass 0 on and Grab, which is 6, off.
    AURPPostWorker::EnablePass(EPostPassType::Grab, true);
    AURPPostWorker::SetPassFlags(1);
    CHECK(worker.heard == "+6+6+0-6");
    worker.heard.clear();
    // The worker hears of a module that is also a render pass, both when it is registered and when
    // it is taken out.
    game.RegisterModule<Blur>();
    game.UnRegisterModule(Blur::type);
    CHECK(worker.heard == "new 7 gone");
    ModuleManager::getInstance().ShutDown();
    CHECK(!AURPPostWorker::getInstance());
}

}
