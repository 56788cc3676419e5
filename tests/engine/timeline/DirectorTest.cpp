/*
 * Plays timelines frame by frame and compares which clip hooks run, in what order and at what
 * time. TellingClip creates a behaviour that reports to onHook, a shared function that Theatre
 * sets to collect plays and pauses in calls and that some tests replace. Theatre::Add puts a
 * timeline on a new director, and Run steps the engine. The first frame after Play does not
 * advance the time, so n frames move it by n - 1 steps. Later tests cover pose tracks and damaged
 * text.
 */
#include "engine/timeline/Director.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"
#include "engine/timeline/PoseTrack.h"
#include "Keep.h"
#include <doctest/doctest.h>

using namespace engine;

namespace {

// Receives every hook of the clips below, as "a play".
std::function<void(const std::string& call, double time)> onHook;

class TellingBehaviour : public ClipBehaviour {
    TYPE(TellingBehaviour, ClipBehaviour)
public:
    std::string name;

    void Tell(const char* hook) const {
        // onHook is empty once the Theatre is gone, and a behaviour may still be destroyed after
        // that.
        if (onHook) onHook(name + " " + hook, Time());
    }
    void OnCreate() override { Tell("create"); }
    void OnGraphStart() override { Tell("start"); }
    void OnPlay() override { Tell("play"); }
    void PrepareFrame() override { Tell("prepare"); }
    void ProcessFrame(EngineObject*) override { Tell("frame"); }
    void OnPause() override { Tell("pause"); }
    void OnGraphStop() override { Tell("stop"); }
    void OnDestroy() override { Tell("destroy"); }
};
REGISTER(TellingBehaviour)

class TellingClip : public TimelineClip {
    TYPE(TellingClip, TimelineClip)
public:
    std::unique_ptr<ClipBehaviour> CreatePlayable() override {
        std::unique_ptr<TellingBehaviour> behaviour(Create<TellingBehaviour>());
        behaviour->name = name;
        return behaviour;
    }
};
REGISTER(TellingClip)

// Clip a lasts from 0 to 1, b from 1 to 1.25, c for no time at 1.5, and d from 1.5 to 2.
const std::string Sample = R"({"tracks": [{"type": "TimelineTrack", "clips": [
    {"type": "TellingClip", "name": "b", "start": 1, "duration": 0.25}, {"type": "TellingClip", "name": "a", "duration": 1},
    {"type": "TellingClip", "name": "c", "start": 1.5}, {"type": "TellingClip", "name": "d", "start": 1.5, "duration": 0.5}],
    "markers": [{"type": "TimelineMarker", "time": 1}]}]})";

struct Theatre : Tracked {
    std::string calls; // without those of each frame

    Theatre() {
        onHook = [this](const std::string& call, double time) {
            // prepare and frame are left out because their number depends on the step size, which
            // would make the text differ from step to step.
            if (call.ends_with("play")) calls += call + ", ";
            if (call.ends_with("pause")) calls += call + " at " + FormatNumber(time) + ", ";
        };
    }
    // The function holds this, so it must not outlive the fixture.
    ~Theatre() { onHook = nullptr; }

    Director& Add(const std::string& text = Sample) {
        Timeline* timeline = nullptr;
        REQUIRE(Timeline::Read(text, timeline) == "");
        auto& director = Scenes::Active().Add("director").Add<Director>();
        director.timeline = &Keep(*timeline);
        director.stopped.Add(this, [this](Director&) { calls += "stopped"; });
        return director;
    }
    static void Run(int frames, double seconds) {
        for (; frames > 0; --frames) Engine::Step(seconds);
    }
};

// Times count from each clip's own start: b runs from 1 to 1.25 and pauses at 0.25, and c, which
// has no length, is still entered and pauses at 0. The sample lists b before a, so the order
// follows the start times and not the text.
const std::string OneRound =
    "a play, a pause at 1, b play, b pause at 0.25, c play, c pause at 0, d play, d pause at 0.5, ";

}

TEST_CASE_FIXTURE(Theatre, "director: at any step size each clip is entered, evaluated at its end and left, in order") {
    Director& director = Add();
    // Keeps the fixture's function, so that the one below can check the order and still fill
    // calls.
    const auto record = onHook;
    std::string lastCall;
    double lastTime = 0;
    onHook = [&](const std::string& call, double time) {
        // The first two characters are the clip's name and a blank, so "a pause" demands "a frame"
        // right before it, and the next check demands the same time.
        if (call.ends_with("pause")) CHECK(lastCall == call.substr(0, 2) + "frame");
        if (call.ends_with("pause")) CHECK(lastTime == time);
        if (call.ends_with("frame")) CHECK(lastCall == call.substr(0, 2) + "prepare");
        lastCall = call;
        lastTime = time;
        record(call, time);
    };

    for (double step : {0.01, 1 / 30.0, 0.25, 0.7, 1.9, 50.0}) {
        CAPTURE(step);
        calls.clear();
        director.Play();
        // A step of 0.7 gives 2 + 3 = 5 frames, which advance 2.8 seconds and pass the end at 2. A
        // step of 50 crosses the whole timeline at once and must still enter and leave each clip.
        Run(static_cast<int>(2 / step) + 3, step);
        CHECK(calls == OneRound + "stopped");
    }
}

TEST_CASE_FIXTURE(Theatre, "director: holding, looping, pausing and going back") {
    Director& director = Add();
    director.Play();

    SUBCASE("a held end keeps its last clip active") {
        director.wrapMode = TimelineWrap::Hold;
        Run(9, 0.75);
        CHECK(director.IsPlaying());
        // Eight steps of 0.75 would reach 6, but the time stays at the end, where d gets no pause.
        CHECK(director.Time() == 2);
        CHECK(calls.ends_with("d play, "));
    }
    SUBCASE("a loop keeps the rest of its step") {
        director.wrapMode = TimelineWrap::Loop;
        Run(4, 1.5);
        CHECK(calls == OneRound + OneRound + "a play, ");
        // Four frames advance 3 * 1.5 = 4.5 seconds: two rounds of 2 and a rest of 0.5, which lies
        // in a.
        CHECK(director.Time() == 0.5);
    }
    SUBCASE("going back leaves the clips ahead and skips those in between") {
        Run(2, 1.75);
        director.Pause();
        Run(3, 1);
        CHECK(director.Time() == 1.75);

        calls.clear();
        director.SetTime(0.5);
        director.Evaluate();
        // The time was 1.75, inside d. Since 0.5 lies before the start of d, it is left at its own
        // time 0, and b and c get no play or pause.
        CHECK(calls == "d pause at 0, a play, ");
    }
    SUBCASE("only unscaled time passes at a time scale of 0") {
        theClock.timeScale = 0;
        Run(3, 0.25);
        CHECK(director.Time() == 0);
        director.useUnscaledTime = true;
        Run(2, 0.25);
        CHECK(director.Time() == 0.5);
    }
}

TEST_CASE_FIXTURE(Theatre, "director: any hook may stop, restart or destroy it, and the hooks stay paired") {
    const std::function<void(Director&)> acts[] = {&Director::Stop, &Director::Restart, &Director::Evaluate,
        [](Director& director) { DestroyNow(&director.Owner()); }};

    for (const auto& act : acts)
        for (int actAt = 0; actAt < 36; ++actAt) {
            CAPTURE(actAt);
            // The act may destroy the director in the middle of Play or Run, so each use below
            // first needs to know whether it still exists.
            const Ref<Director> director = &Add();
            std::map<std::string, int> counts;
            int index = 0;
            onHook = [&](const std::string& call, double) {
                ++counts[call];
                // index also counts the hooks that the act itself causes, so the act happens at
                // most once, at call number actAt counted from 0.
                if (index++ == actAt && director) act(*director);
            };

            director->Play();
            Run(8, 1.1);
            // Ends the clips that are still active or waiting; without it the pairs below need not
            // match.
            if (director) DestroyNow(&director->Owner());
            for (const std::string clip : {"a ", "b ", "c ", "d "}) {
                CHECK(counts[clip + "create"] == counts[clip + "destroy"]);
                CHECK(counts[clip + "start"] == counts[clip + "stop"]);
                CHECK(counts[clip + "play"] == counts[clip + "pause"]);
            }
        }
}

TEST_CASE_FIXTURE(Theatre, "director: a clip whose hook throws spoils neither the other clips nor the end") {
    const std::string clip = R"({"type": "TellingClip", "duration": 1, "name": )";
    const std::string track = R"({"type": "TimelineTrack", "clips": [)" + clip;
    const std::string text = R"({"tracks": [)" + track + R"("a"}]}, )" + track + R"("b"}]}]})";
    const std::string hooks[] = {"create", "start", "play", "prepare", "frame", "pause", "stop", "destroy"};

    for (const std::string& faulty : hooks) {
        CAPTURE(faulty);
        log::Capture log;
        std::map<std::string, int> counts;
        onHook = [&](const std::string& call, double) {
            // Counts before throwing, so the failing call is included. Equal counts then show that
            // a went through the same hooks as b in spite of its failure.
            ++counts[call];
            if (call == "a " + faulty) throw std::runtime_error("broken");
        };

        calls.clear();
        Add(text).Play();
        // 14 steps of 0.1 reach 1.4, past the end at 1. The function above does not fill calls, so
        // only "stopped" is left there.
        Run(15, 0.1);
        CHECK(calls == "stopped");
        CHECK(log.Has("TellingBehaviour failed: broken"));
        for (const std::string& hook : hooks) CHECK(counts["a " + hook] == counts["b " + hook]);
        CHECK(counts["b pause"] == 1);
    }
}

TEST_CASE_FIXTURE(Theatre, "director: a pose track moves its own binding, over that object's animator") {
    auto readClip = [](const std::string& x) {
        AnimationClip* clip = nullptr;
        const std::string keys = "[[0, [0, 0, 0]], [1, [" + x + ", 0, 0]]]";
        REQUIRE(AnimationClip::Read(R"({"tracks": [{"path": "", "position": )" + keys + "}]}", clip) == "");
        return &Keep(*clip);
    };

    Director& director =
        Add(R"({"tracks": [{"type": "PoseTrack", "name": "x", "clips": [{"type": "PoseClip", "duration": 1}]}]})");
    // Cloning redirects this binding to the copy, so each director moves its own object.
    director.bindings = {{"x", &director.Owner()}};
    Director& copy = *director.Owner().Clone().Get<Director>();
    As<PoseClip>(director.Tracks()[0]->Clips()[0].get())->clip = readClip("8");
    As<PoseClip>(copy.Tracks()[0]->Clips()[0].get())->clip = readClip("4");

    AnimatorController controller;
    controller.layers.emplace_back().states.emplace_back().clip = readClip("-1");
    copy.Owner().Add<Animator>().controller = std::make_shared<AnimatorController>(controller);

    director.Play();
    copy.Play();
    // The time reaches 0.5, halfway between the two keys: 8 * 0.5 = 4 and 4 * 0.5 = 2. The
    // animator's clip would give the copy a negative x, so the 2 shows that the track wins.
    Run(3, 0.25);
    CHECK(director.GetTransform().Position().x == 4);
    CHECK(copy.GetTransform().Position().x == 2);

    copy.Pause();
    // While paused, the director keeps its pose against the animator.
    Run(2, 0.25);
    CHECK(copy.GetTransform().Position().x == 2);
    copy.Play();
    // Passes the end at 1, after which the animator's pose shows again.
    Run(5, 0.25);
    CHECK(copy.GetTransform().Position().x < 0);
}

TEST_CASE_FIXTURE(Theatre, "director: a cut to another pose leaves nothing of the last one on a figure") {
    auto readClip = [](const std::string& channel) {
        AnimationClip* clip = nullptr;
        const std::string keys = R"(": [[0, [5, 5, 5]]], "path": ""}]})";
        REQUIRE(AnimationClip::Read(R"({"tracks": [{")" + channel + keys, clip) == "");
        return &Keep(*clip);
    };
    Director& director = Add(R"({"tracks": [{"type": "PoseTrack", "name": "figure", "clips": [
        {"type": "PoseClip", "duration": 1}, {"type": "PoseClip", "start": 1, "duration": 1}]}]})");
    director.bindings = {{"figure", &director.Owner()}};
    director.Owner().Add<Animator>();
    As<PoseClip>(director.Tracks()[0]->Clips()[0].get())->clip = readClip("position");
    As<PoseClip>(director.Tracks()[0]->Clips()[1].get())->clip = readClip("scale");

    director.Play();
    // At 0.9 the first clip is still active. The next frame reaches 1.2 and the second clip, which
    // has no position keys, so the position has to return to 0 instead of staying at 5.
    Run(4, 0.3);
    CHECK(director.GetTransform().Position().x == 5);
    Run(1, 0.3);
    CHECK(director.GetTransform().Position().x == 0);
    CHECK(director.GetTransform().LocalScale().x == 5);
    Run(4, 0.3); // the last pose stays
    CHECK(director.GetTransform().LocalScale().x == 5);
}

TEST_CASE_FIXTURE(Theatre, "timeline: a damaged file gives an error or plays, and never crashes") {
    // Each first text must occur in Sample; otherwise find gives npos and replace throws. Only its
    // first occurrence is exchanged.
    const std::pair<std::string, std::string> faults[] = {{R"("start": 1,)", R"("start": -1,)"},
        {R"("duration": 1})", R"("duration": "nan"})"}, {R"("time": 1)", R"("time": "inf")"},
        {"TimelineTrack", "TellingClip"}, {"TellingClip", "TimelineClip"}, {"TimelineMarker", "Nothing"}};
    Timeline* timeline = nullptr;
    for (const auto& [good, bad] : faults) {
        CAPTURE(bad);
        CHECK(Timeline::Read(std::string(Sample).replace(Sample.find(good), good.size(), bad), timeline)
                  .starts_with("line "));
    }
    // The last character closes the outermost brace, so every shorter piece is incomplete.
    for (size_t size = 0; size < Sample.size(); ++size) CHECK(Timeline::Read(Sample.substr(0, size), timeline) != "");
    CHECK(timeline == nullptr);

    Random random;
    for (int i = 0; i < 500; ++i) {
        std::string text = Sample;
        // Range leaves out its end, so the new character is printable ASCII, from 32 to 126.
        text[random.Next() % text.size()] = static_cast<char>(random.Range(32, 127));
        if (!Timeline::Read(text, timeline).empty()) continue;

        // This was only a trial reading; Add reads the text again into a timeline of its own.
        DestroyNow(timeline);
        Add(text).Play();
        Run(3, 100);
    }
}
