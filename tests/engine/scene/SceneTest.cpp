/*
 * Checks the life of scene objects by the words their hooks leave in one shared string. Make puts
 * a Tracer into the scene, Engine::Step runs a frame, and Taken reads and clears the string, which
 * is then compared with the expected order. Other tests compare siblings with a model list, count
 * allocations, read scene text, or let components change the scene at random from inside their
 * hooks.
 */
#include "engine/scene/Scene.h"
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Random.h"
#include "engine/scene/SceneText.h"

#include <algorithm>
#include <doctest/doctest.h>

using namespace engine;

namespace {
std::string trace;
// Leaves trace empty, so the next check sees only what was called after this one.
std::string Taken() { return std::exchange(trace, ""); }

// Turns a hook into a word of the trace, the mark followed by a sign: with mark a, Update adds "aU
// ". The functions let a test act from inside a hook, after its word is written, and empty ones
// are skipped. OnParentChanged writes nothing by itself.
class Tracer : public Component {
    TYPE(Tracer, Component)
public:
    std::string mark;
    Ref<Tracer> other;
    Ref<SceneObject> target;
    std::function<void()> onAwake, onUpdate, onDisable, onParentChanged, onDestroy;
    FIELDS(mark, other, target)

    void Say(const char* hook) { trace += mark + hook + ' '; }
    void Awake() override {
        Say("A");
        if (onAwake) onAwake();
    }
    void OnEnable() override { Say("+"); }
    void Start() override { Say("S"); }
    void FixedUpdate() override { Say("F"); }
    void Update() override {
        Say("U");
        if (onUpdate) onUpdate();
    }
    void LateUpdate() override { Say("L"); }
    void OnGUI() override { Say("G"); }
    void OnDisable() override {
        Say("-");
        if (onDisable) onDisable();
    }
    void OnParentChanged() override {
        if (onParentChanged) onParentChanged();
    }
    void OnDestroy() override {
        Say("D");
        if (onDestroy) onDestroy();
        StartRoutine(Run()); // must not start: the component is being destroyed
    }
    bool OnMessage(std::string_view method, const std::string& text) override {
        trace += mark + std::string(method) + text + ' ';
        return true;
    }

    // Leaves a letter after each kind of wait, so the trace shows at which point of a frame that
    // wait resumes. The 0 is written inside StartRoutine, before the first wait, so a start
    // accepted during OnDestroy would show up as an extra word.
    Routine Run() {
        Say("0");
        co_await EndOfFrame();
        Say("e");
        co_await NextFrame();
        Say("n");
        co_await FixedStep();
        Say("f");
        co_await Seconds(0.1);
        Say("s");
    }
    // While the wait does not end, this routine and its string live on until the component is
    // destroyed.
    Routine Await(RoutineRef run) {
        std::string atEnd = "ended"; // a leak here shows that the routine was not freed
        co_await EndOf(run);
        Say(atEnd.c_str());
    }
    Routine Fail() {
        co_await NextFrame();
        throw std::runtime_error("lost");
    }
    Routine HideAtOnce() {
        auto hide = [this] {
            Owner().SetActive(false);
            return true;
        };
        // The condition hides the very object that owns this routine, so the routine is ended from
        // inside its own wait.
        co_await Until(hide);
        Say("went on");
    }
};
REGISTER(Tracer)

class Seeker : public Component {
    TYPE(Seeker, Component)
public:
    // Counts during Awake, so the number shows whether objects that have not woken yet are already
    // found.
    void Awake() override { trace += std::to_string(Scenes::FindAll<Seeker>().size()) + ' '; }
};
REGISTER(Seeker)

class Will : public DataAsset {
    TYPE(Will, DataAsset)
public:
    std::function<void()> onDestroy;
    void OnDestroy() override { onDestroy(); }
};
REGISTER(Will)

Tracer& Make(const std::string& mark, SceneObject* parent = nullptr) {
    // The object starts inactive so that mark is set before Awake runs; otherwise the component
    // could wake and write its first words without a mark. Under an inactive parent the later
    // SetActive(true) wakes nothing yet.
    SceneObject& object = parent ? parent->AddChild(mark, false) : Scenes::Active().Add(mark, false);
    Tracer& tracer = object.Add<Tracer>();
    tracer.mark = mark;
    object.SetActive(true);
    return tracer;
}
}

TEST_CASE("scene: a frame calls the hooks and routines in order") {
    Tracer& a = Make("a");
    a.StartRoutine(a.Run());
    CHECK(Taken() == "aA a+ a0 ");
    Engine::Step(0.04); // two fixed steps, but FixedUpdate does not run before Start
    CHECK(Taken() == "aS aU aL aG ae ");
    // The waits of Run resume in turn: NextFrame after Update, as "an", and one frame later
    // FixedStep after FixedUpdate, as "af". Only 0.04 seconds follow in this test, so Seconds(0.1)
    // does not come to its end.
    Engine::Step(0.04);
    CHECK(Taken() == "aF aF aU an aL aG ");
    Engine::Step(0.02);
    CHECK(Taken() == "aF af aU aL aG ");
    a.onUpdate = [] { Make("b"); }; // b is posed, placed and drawn in the same frame
    Engine::Step(0.02);
    // b is made during Update, so it still gets Start, LateUpdate and OnGUI here, but its first
    // FixedUpdate and Update come in the next frame.
    CHECK(Taken() == "aF aU bA b+ bS aL bL aG bG ");
    a.onUpdate = nullptr;
    DestroyLater(&a.Owner());
    Engine::Step(0.02);
    CHECK(Taken() == "aF bF aU bU aL bL aG bG a- aD ");
}

TEST_CASE("scene: a condition that a routine waits for may hide the routine's object") {
    Tracer& a = Make("a");
    const RoutineRef run = a.StartRoutine(a.HideAtOnce());
    Engine::Step(0.02);
    CHECK(!run);
    // The condition is first asked after Update, hence a- follows aU. Once hidden, the object gets
    // neither LateUpdate nor OnGUI in this frame.
    CHECK(Taken() == "aA a+ aS aU a- ");
}

TEST_CASE("scene: the objects of a loaded scene find those that wake after them") {
    Scenes::Define("seekers", R"([{"name": "first", "components": [{"type": "Seeker"}]},
        {"name": "hidden", "active": false, "components": [{"type": "Seeker"}]},
        {"name": "last", "components": [{"type": "Seeker"}]}])");
    Scenes::Load("seekers");
    // Both active seekers count 2: the first finds the last before that one is awake, while the
    // hidden one neither wakes nor counts.
    CHECK(Taken() == "2 2 ");
}

TEST_CASE("scene: hook order when objects are destroyed, cloned, moved or fail") {
    // An act starts with an empty trace and returns the text to compare. Where the hooks of its
    // setup do not matter, it drops them with Taken.
    struct Row {
        const char* situation;
        std::string (*act)();
        const char* expected;
    };
    static const Row rows[] = {
        {"DestroyLater keeps the object until the end of the frame",
            [] {
                Ref<SceneObject> object = &Make("a").Owner();
                DestroyLater(object.Get());
                // The second request must change nothing, so a- and aD appear only once.
                DestroyLater(object.Get());
                trace += object ? "alive " : "dead ";
                Engine::Step(0);
                return trace += object ? "alive" : "dead";
            },
            "aA a+ alive aS aU aL aG a- aD dead"},
        {"DestroyNow runs the hooks and expires references, and the caller continues",
            [] {
                Tracer& a = Make("a");
                Ref<Tracer> ref = &a;
                a.onUpdate = [&a, &ref] {
                    DestroyNow(&a.Owner());
                    // Runs inside the Update of the component just destroyed. The expected "adead"
                    // needs its mark, so the memory has to last until the hook returns, although
                    // ref has already expired.
                    a.Say(ref ? "alive" : "dead");
                };
                Engine::Step(0);
                return trace;
            },
            "aA a+ aS aU a- aD adead "},
        {"the clone of an active prefab is awake on return and has the prefab's pose",
            [] {
                SceneObject& original = SceneObject::NewPrefab("t");
                original.GetTransform().SetLocalPosition({1, 2, 3});
                original.Add<Tracer>().mark = "t";
                SceneObject& copy = original.Clone();
                // The copy must not depend on the prefab, which is gone before the pose is read.
                // The prefab leaves no words of its own, neither when made nor when destroyed.
                DestroyNow(&original);
                bool isThere = !copy.Parent() && copy.GetTransform().Position() == Vector3{1, 2, 3};
                return trace += isThere ? "there" : "elsewhere";
            },
            "tA t+ there"},
        {"moving under an inactive parent disables, and moving back enables",
            [] {
                SceneObject& pool = Scenes::Active().Add("pool", false);
                Tracer& a = Make("a");
                Engine::Step(0);
                Taken();
                // The change of parent disables at once, and the frame under pool adds nothing.
                // Awake and Start ran before, so they do not come again on the way back.
                a.Owner().SetParent(&pool);
                Engine::Step(0);
                a.Owner().SetParent(nullptr);
                Engine::Step(0);
                return trace;
            },
            "a- a+ aU aL aG "},
        {"loading a scene destroys all but the persistent objects",
            [] {
                Make("a");
                Make("p").Owner().MakePersistent();
                Scenes::Define("next", R"([{"name": "n"}])");
                // Only asks for the load: a and p still stand when this returns. The next Step
                // changes scenes before it calls Start, so a goes without having started, and p
                // starts in the new scene.
                auto loading = Scenes::LoadAsync("next");
                Taken();
                trace += loading->isDone ? "done " : "loading ";
                Engine::Step(0);
                return trace += Scenes::Active().Name() + (loading->isDone ? " done" : " loading");
            },
            "loading a- aD pS pU pL pG next done"},
        {"a child that leaves its parent during an unload is destroyed with the scene",
            [] {
                Scenes::Define("next", "[]");
                Tracer &a = Make("a"), &b = Make("b", &a.Owner());
                // b leaves while a is being disabled and becomes a root of the scene that is going
                // down. The unload has to pick it up there, so b- and bD follow aD.
                a.onDisable = [&b] { b.Owner().SetParent(nullptr); };
                Taken();
                Scenes::Load("next");
                Engine::Step(0);
                return trace;
            },
            "a- aD b- bD "},
        {"time scale 0 stops scaled time but not the frames",
            [] {
                Make("a");
                Engine::Step(0.02);
                theClock.timeScale = 0;
                Taken();
                double time = theClock.time, unscaled = theClock.unscaledTime;
                // At scale 0 no fixed step is due either, so there is no aF although half a second
                // passes.
                Engine::Step(0.5);
                return trace += theClock.time == time && theClock.unscaledTime == unscaled + 0.5 ? "still" : "moved";
            },
            "aU aL aG still"},
        {"EndOf finishes for a routine that ended, but never for one that was stopped",
            [] {
                Tracer &a = Make("a"), &b = Make("b");
                RoutineRef stopped = a.StartRoutine(a.Run()), failing = a.StartRoutine(a.Fail());
                // Fail throws in the first frame, which counts as an end, so its waiter writes
                // "bended". The waiter of the stopped routine hangs through all five frames and is
                // released only when b is destroyed. Disabling a and b below does not stop their
                // routines.
                b.StartRoutine(b.Await(stopped));
                b.StartRoutine(b.Await(failing));
                StopRoutine(stopped);
                Taken();
                a.SetEnabled(false);
                b.SetEnabled(false);
                log::Capture log;
                for (int i = 0; i < 5; ++i) Engine::Step(1);
                DestroyLater(&b.Owner());
                Engine::Step(0);
                return trace += log.Text();
            },
            "a- b- bended bD error: a routine of Tracer ended with an exception: lost\n"},
        {"a hook that throws does not stop the others",
            [] {
                Make("a").onUpdate = [] { throw std::runtime_error("broken"); };
                Make("b");
                Taken();
                log::Capture log;
                // The exception ends only this one call: a still gets its own LateUpdate and
                // OnGUI, as b does.
                Engine::Step(0);
                return trace += log.Text();
            },
            "aS bS aU bU aL bL aG bG error: a (Tracer): broken\n"},
        {"callbacks that throw stop neither the others nor the frame",
            [] {
                log::Capture log;
                Engine::Post([] { throw std::runtime_error("1"); });
                Engine::Post([] { trace += "posted "; });
                auto operation = AsyncOperation::Start([](AsyncOperation&) { throw std::runtime_error("2"); });
                operation->completed.Add(operation.get(), [](AsyncOperation& ended) {
                    // The word appears only if error is already filled when completed is raised,
                    // so that a listener can tell failure from success.
                    trace += ended.isDone && !ended.error.empty() ? "ended " : "";
                    throw std::runtime_error("3");
                });
                Engine::Step(0);
                Engine::Step(0);
                return trace += log.Text();
            },
            "posted ended error: work for the main thread failed: 1\nerror: an operation failed: 2\n"
            "error: engine::AsyncOperation failed: 3\n"},
        {"an asset is destroyed once, and one that throws is still freed",
            [] {
                log::Capture log;
                Will &first = *Create<Will>(), &second = *Create<Will>();
                const auto fall = [](Will& other) {
                    trace += "D ";
                    DestroyNow(&other);
                    throw std::runtime_error("broken");
                };
                // The two assets destroy each other. first writes D and destroys second, which
                // writes D and asks for first again; that request does nothing because first is
                // already being destroyed. Both then throw, the inner one first, which gives two
                // words and two errors.
                first.onDestroy = [&] { fall(second); };
                second.onDestroy = [&] { fall(first); };
                DestroyLater(&first);
                Engine::Step(0);
                return trace += log.Text();
            },
            "D D error: Will failed: broken\nerror: Will failed: broken\n"},
        {"a message finds the first active object of a name in the next frame",
            [] {
                Make("a").Owner().SetActive(false);
                Make("a").mark = "A";
                Engine::SendMessage("a", "Say", "hi");
                Taken();
                Engine::Step(0);
                // The first six characters are the mark, the method and the text, so the message
                // arrives before the frame's hooks write anything. The capital mark belongs to the
                // second object, as the first is inactive.
                return trace.substr(0, 6);
            },
            "ASayhi"},
    };
    for (const Row& row : rows) {
        CAPTURE(row.situation);
        Taken();
        CHECK(row.act() == row.expected);
        // An act may change the time scale and leave objects behind. Undoing both keeps the rows
        // independent, and Taken above drops whatever the shutdown writes.
        theClock.timeScale = 1;
        Engine::ShutDown();
    }
}

TEST_CASE("scene: no child or component is skipped when a hook removes its sibling") {
    SceneObject &parent = Scenes::Active().Add("parent", false), &elsewhere = Scenes::Active().Add("elsewhere");
    Tracer &a = Make("a", &parent), &b = Make("b", &parent);
    // Moving a out shifts b from place 1 to place 0 among the children, so a loop that merely
    // counts up would pass b by.
    auto leave = [&a] { a.Owner().SetParent(nullptr); };

    SUBCASE("in Awake") {
        a.onAwake = leave;
        parent.SetActive(true);
        CHECK(b.IsActiveAndEnabled());
    }
    SUBCASE("in OnDisable") {
        parent.SetActive(true);
        a.onDisable = leave;
        parent.SetActive(false);
        CHECK(!b.IsActiveAndEnabled());
    }
    SUBCASE("at shutdown") {
        parent.SetActive(true);
        a.onDisable = leave;
        // By leaving, a becomes a root while the scenes are being ended, and EndAll has to destroy
        // it there too.
        const Ref<Tracer> leaver = &a;
        Scenes::EndAll();
        CHECK(!leaver);
    }
    SUBCASE("in OnParentChanged") {
        parent.SetActive(true);
        a.onParentChanged = leave;
        b.onParentChanged = [&b] { b.Say("P"); };
        Taken();
        parent.SetParent(&elsewhere);
        CHECK(Taken() == "bP ");
    }
    SUBCASE("in OnDestroy") {
        parent.SetActive(true);
        Tracer& c = Make("c", &parent);
        // a and b destroy each other, whichever goes first, so two children vanish at once while
        // the parent works through its list. c comes after them and must still be destroyed.
        b.onDestroy = [&a] {
            a.Owner().SetParent(nullptr);
            DestroyNow(&a.Owner());
        };
        a.onDestroy = [&b] { DestroyNow(&b.Owner()); };
        Ref<Tracer> last = &c;
        DestroyNow(&parent);
        CHECK(!last);
    }
    SUBCASE("a component that destroys itself in Awake") {
        // second comes after a on the same object, so the removal of a shifts it into the place
        // just visited.
        Tracer& second = a.Owner().Add<Tracer>();
        a.onAwake = [&a] { DestroyNow(&a); };
        parent.SetActive(true);
        CHECK(second.IsActiveAndEnabled());
    }
    Engine::ShutDown();
}

TEST_CASE("scene: a clone redirects references into its tree and keeps the others") {
    Tracer &outside = Make("o"), &a = Make("a"), &b = Make("b", &a.Owner());
    a.other = &b;
    b.other = &outside;
    b.target = &a.Owner();
    // a and b are in the tree, so links to them must lead to their copies; outside is not, so the
    // copy of b shares that link with the original.
    SceneObject& copy = a.Owner().Clone();
    Tracer *copyA = copy.Get<Tracer>(), *copyB = copy.Find("b")->Get<Tracer>();
    CHECK(copyA->other.Get() == copyB);
    CHECK(copyB->other.Get() == &outside);
    CHECK(copyB->target.Get() == &copy);
    CHECK(a.other.Get() == &b);
}

TEST_CASE("scene: sibling order survives random adds, moves and removals") {
    Random dice(5);
    std::vector<SceneObject*> parents{&Scenes::Active().Add("a"), &Scenes::Persistent().Add("b")}, all;
    // A plain model of the scene, one list of children for each parent. Every change below is made
    // in both and then compared.
    std::vector<SceneObject*> expected[2];
    for (int step = 0; step < 3000; ++step) {
        const size_t to = static_cast<size_t>(dice.Range(0, 2));
        // Fills up to 50 objects, and tops up again in the step after one was destroyed. Past this
        // point all holds exactly 50, so Range(0, 50), whose end is excluded, gives a valid index.
        if (all.size() < 50) {
            all.push_back(&parents[to]->AddChild("child"));
            expected[to].push_back(all.back());
            continue;
        }
        const size_t which = static_cast<size_t>(dice.Range(0, 50));
        SceneObject* object = all[which];
        // The comparison yields 0 or 1, the index of the list that holds the object now.
        auto& before = expected[object->Parent() == parents[1]];
        REQUIRE(object->SiblingIndex() == std::find(before.begin(), before.end(), object) - before.begin());
        // About two of three steps that would only reorder end here; the index check above has
        // still run for them.
        if (object->Parent() == parents[to] && dice.Range(0, 3)) continue;
        std::erase(before, object);
        if (object->Parent() == parents[to]) {
            // before no longer holds the object. With 24 others left the index runs from 0 to 24,
            // and 24 puts it last.
            const int index = dice.Range(0, static_cast<int>(before.size()) + 1);
            object->SetSiblingIndex(index);
            before.insert(before.begin() + index, object);
        } else if (dice.Range(0, 4)) {
            object->SetParent(parents[to]);
            // SetParent adds at the end of the new parent's children, so the model does the same.
            expected[to].push_back(object);
        } else {
            DestroyNow(object);
            all.erase(all.begin() + static_cast<ptrdiff_t>(which));
        }
        for (size_t i : {0, 1}) REQUIRE(parents[i]->Children() == expected[i]);
    }
    for (SceneObject* parent : parents) DestroyNow(parent);
}

TEST_CASE("scene: fixed steps do not drift") {
    Make("a");
    // Lets Start run first, as FixedUpdate waits for it. The 30000 frames of 1/60 second then make
    // 500 seconds, and 500 / 0.02 = 25000 fixed steps. A frame is not a whole number of steps, so
    // the remainder has to carry over without loss.
    Engine::Step(0);
    for (int i = 0; i < 30000; ++i) Engine::Step(1 / 60.0);
    CHECK(std::count(trace.begin(), trace.end(), 'F') == 25000);
}

TEST_CASE("scene: a steady frame allocates nothing") {
    for (int i = 0; i < 50; ++i) {
        Tracer& a = Make("a");
        // i is a parameter because a coroutine keeps copies of its parameters but not of its
        // lambda's captures, and this lambda is gone at the end of the statement.
        a.StartRoutine([](int) -> Routine {
            while (true) co_await NextFrame();
        }(i));
        a.Owner().GetTransform().SetLocalPosition({1, 2, 3});
    }
    // The first frame runs Start and so is not a steady one. The measured frame writes about 600
    // characters, 50 times "aF aU aL aG ", and any growth of trace would count as an allocation.
    Engine::Step(0.02);
    trace.reserve(100000);
    // Shows that the counter notices a plain new; without this the 0 below would prove nothing.
    CHECK(CountAllocations([] { delete new int; }) == 1);
    CHECK(CountAllocations([] { Engine::Step(0.02); }) == 0);
}

TEST_CASE("scene text: is read completely or not at all") {
    const char* good = R"([{"name": "door", "layer": "UI", "position": [0, 1, 0], "rotation": [0, 90, 0],
        "components": [{"type": "Tracer", "mark": "d", "other": "door/handle", "target": "door/handle"}],
        "children": [{"name": "handle", "active": false, "position": [0, 0, 1], "components": [{"type": "Tracer"}]}]}])";

    std::vector<SceneObject*> objects;
    REQUIRE(ReadSceneObjects(good, objects) == "");
    SceneObject* handle = objects[0]->Find("handle");
    Tracer* tracer = objects[0]->Get<Tracer>();
    CHECK(tracer->mark == "d");
    // The same path leads to an object for target and to the component on that object for other,
    // depending on the type of the reference.
    CHECK(tracer->target.Get() == handle);
    CHECK(tracer->other.Get() == handle->Get<Tracer>());
    // The door's turn of 90 degrees about y carries the handle's local (0, 0, 1) to (1, 0, 0), and
    // the door's own position adds (0, 1, 0).
    CHECK(Distance(handle->GetTransform().Position(), {1, 1, 0}) < 1e-6f);
    CHECK(objects[0]->layer == 5);
    // Reading alone calls no hooks, not even for the active door.
    CHECK(trace == "");
    DestroyNow(objects[0]);

    // complaint is only a part of the error. Where just a line is expected, it is the line of the
    // faulty value: the [5] stands in the second.
    struct {
        const char *text, *complaint;
    } static const bad[] = {
        {R"([{"name": "a", "components": [{"type": "Nothing"}]}])", "no component class 'Nothing'"},
        {R"([{"name": "a", "components": [{"type": "UIRect"}, {"type": "UIRect"}]}])", "only one transform"},
        {R"([{"name": "a", "components": [{"type": "Transform"}, {"type": "UIRect"}]}])", "only one transform"},
        {R"([{"name": "a", "layer": "Attic"}])", "no layer 'Attic'"},
        {R"([{"name": "a", "components": [{"type": "Tracer", "other": "b"}]}])", "no object 'b'"},
        {R"([{"name": "a", "components": [{"type": "Tracer", "other": "b"}]}, {"name": "b"}])", "another class"},
        {R"([{"name": "a", "components": [{"type": "Tracer",
            "mark": [5]}]}])",
            "line 2"},
        {R"([{"name": "a"})", "line 1"},
    };
    for (auto& [text, complaint] : bad) {
        objects.clear();
        std::string error = ReadSceneObjects(text, objects);
        CAPTURE(error);
        CHECK(error.find(complaint) != error.npos);
        // An error late in the text must not hand over the objects that were read before it.
        CHECK(objects.empty());
    }
}

TEST_CASE("scene text: misspelt keys are reported with file and position") {
    log::Capture log;
    SceneObject* prefab = nullptr;
    const char* text = "{\"children\": [{\"componets\": []}],\n\"components\": [{\"type\": \"Tracer\", \"mrak\": 1}]}";
    // The empty result means success, so unknown keys only warn. Columns count from 1 and point at
    // the key's opening quote: in the first line that is the 16th character.
    REQUIRE(ReadPrefab(text, prefab, "Door.prefab") == "");
    CHECK(log.Text() ==
        "warning: Door.prefab: line 1, column 16: unknown key 'children[0].componets'\n"
        "warning: Door.prefab: line 2, column 35: unknown key 'Tracer.mrak'\n");
    DestroyNow(prefab);
}

namespace {
Random chance(7);
// Entries of destroyed objects stay and give null. An object is listed once for each Meddler that
// woke on it.
std::vector<Ref<SceneObject>> known;

// Changes random objects, its own included, from inside hooks and routines, while the engine is in
// the middle of its loops.
class Meddler : public Component {
    TYPE(Meddler, Component)
public:
    void Awake() override {
        // Comes before Meddle because Pick needs at least one entry to choose from.
        known.push_back(&Owner());
        Meddle();
    }
    void OnEnable() override { Meddle(); }
    void Start() override { Meddle(); }
    void Update() override { Meddle(); }
    void OnDisable() override { Meddle(); }
    void OnDestroy() override { Meddle(); }
    Routine Last(int frames) {
        while (frames--) {
            co_await NextFrame();
            Meddle();
        }
    }

    static SceneObject* Pick() {
        return known[static_cast<size_t>(chance.Range(0, static_cast<int>(known.size())))].Get();
    }
    static void Meddle() {
        SceneObject *object = Pick(), *other = Pick();
        // Of the calls that get this far, one in three goes on, which damps the chain of changes
        // whose own hooks call Meddle again.
        if (!object || isCalm || chance.Range(0, 3)) return;
        // From 200 Meddlers on, cases 6 and 7 destroy or detach instead of cloning and adding,
        // which curbs the growth that clones of whole trees would cause.
        bool hasRoom = Scenes::FindAll<Meddler>(true).size() < 200;
        switch (chance.Range(0, 12)) {
        case 0: return object->SetActive(false);
        case 1: return object->SetActive(true);
        case 2: return DestroyLater(object);
        case 3: return DestroyNow(object);
        // Both were picked independently, so other may be null, the object itself or one of its
        // descendants.
        case 4: return object->SetParent(other);
        case 5: return DestroyLater(object->Get<Meddler>());
        case 6: hasRoom ? void(object->Clone(other)) : DestroyNow(object->Get<Meddler>()); return;
        case 7: hasRoom ? void(object->Add<Meddler>()) : object->DetachChildren(); return;
        case 8: return object->MakePersistent();
        case 9: return Scenes::Unload(*Scenes::Loaded().back());
        case 10: Scenes::Load("meddlers", chance.Range(0, 9) ? LoadMode::Additive : LoadMode::Single); return;
        case 11:
            // The object may have lost its Meddler through case 5 or 6.
            if (auto* meddler = object->Get<Meddler>()) meddler->StartRoutine(meddler->Last(chance.Range(0, 5)));
        }
    }
    static inline bool isCalm = false;
};
REGISTER(Meddler)
}

TEST_CASE("scene: survives random changes made from inside hooks") { // relies on the sanitizers
    Scenes::Define("meddlers", R"([{"name": "m", "components": [{"type": "Meddler"}]}, {"name": "n"}])");
    for (int run = 0; run < 200; ++run) {
        for (int i = 0; i < 20; ++i) Scenes::Active().Add("m").Add<Meddler>();
        for (int frame = 0; frame < 20; ++frame) Engine::Step(0.02);
        Engine::ShutDown();
        known.clear();
        // Pick runs before isCalm is looked at, so known must not be empty if a hook is still
        // called before the next Awake.
        known.push_back(nullptr);
    }

    // From here on hooks change nothing, so the shutdown cannot be refilled by them and must leave
    // no component at all.
    Meddler::isCalm = true;
    Engine::ShutDown();
    CHECK(Scenes::FindAll<Component>(true).empty());
}
