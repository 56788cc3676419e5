/*
 * Tests event records, the core that lists them and the action events that run them. Records come
 * from text through NewEvent or with default values from Make. The early cases need at most a bare
 * BattleGame, or no framework at all. The last one uses Fireworks, which packs two small prefabs
 * and steps real frames, because effects are spawned asynchronously and much can happen to an
 * event before its effect arrives.
 */
#include "actionevent/ActionEvent.h"
#include "actionevent/ActionEventCore.h"
#include "BattleGame.h"
#include "engine/base/Json.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/InstanceOperiaon.h"
#include "Loader.h"
#include "world/Crowd.h"

using namespace morvane;

REGISTER(BattleGame)

static EventPtr Buff(AFrameworkBase* framework, const std::string& values) {
    // The fixed fields equal the defaults of a record, so empty `values` give the same as
    // Make<BuffEventParameter>(), while ",9,501" sets buffId to 501.
    return BaseEventParameter::NewEvent(framework, "6:0,-1,1,61440,2,1" + values);
}

template<class T> static EventOf<T> Make() { return EventOf<T>(Create<T>()); }

TEST_CASE("event pool: records come back with their defaults") {
    std::unique_ptr<BattleGame> framework(Create<BattleGame>());
    EventPtr event = Buff(framework.get(), ",9,501,hand");
    CHECK(event->GetFramework() == framework.get());
    Ref<BaseEventParameter> remembered = event.get();
    const BaseEventParameter* record = event.get();
    // Releasing the last owner returns the record to the framework's pool. The weak reference must
    // notice this although the memory lives on; the plain pointer is kept only to compare
    // addresses.
    event = nullptr;
    CHECK_FALSE(remembered);
    event = Buff(framework.get(), "");
    CHECK(event.get() == record);
    // The same record is back, and nothing of 9, 501 or "hand" may be left in it.
    CHECK(Equal(*As<BuffEventParameter>(event.get()), *Make<BuffEventParameter>()));
    CHECK(BaseEventParameter::Instance(*event)->GetFramework() == framework.get());

    // The event deliberately outlives its framework here.
    framework->Expire();
    framework = nullptr;
    event = nullptr; // its pool is gone, so it is deleted
}

TEST_CASE("event records: a substitute takes their place for one execution") {
    EventPtr event = Buff(nullptr, ",9,501");
    CHECK_FALSE(event->GetUserDefine(false));
    // Passing true creates the substitute as a copy of the record, hence 501. Changing it to 502
    // must leave the record alone, which shows once EndEvent has dropped the substitute.
    auto* substitute = event->GetUserDefine<BuffEventParameter>(true);
    REQUIRE(substitute);
    CHECK(substitute->buffId == 501);
    substitute->buffId = 502;
    CHECK(event->GetUserDefine(false) == substitute);
    CHECK_FALSE(event->GetUserDefine<SkillEventParameter>(false));
    event->EndEvent();
    CHECK_FALSE(event->GetUserDefine(false));
    CHECK(As<BuffEventParameter>(event.get())->buffId == 501);
}

TEST_CASE("event records: a copy needs the same type, and merges motion data") {
    auto skill = Make<SkillEventParameter>(), copy = Make<SkillEventParameter>();
    skill->skillId = 7;
    CHECK(copy->Copy(skill.get()));
    CHECK(Equal(*copy, *skill));
    // A refused copy returns false and must leave the target as it was, which the comparison below
    // checks.
    CHECK_FALSE(copy->Copy(nullptr));
    CHECK_FALSE(copy->Copy(Make<BuffEventParameter>().get()));
    CHECK(Equal(*copy, *skill));

    // Motion is copied with fixed values only, and paths are kept if there is no other.
    auto motion = Make<ActionStatePropertyEventParameter>(), fixed = Make<ActionStatePropertyEventParameter>();
    // Of these values only the fixed speed of 2 arrives: fToHorSpeed and the deep speed flag are
    // missing from the expected text. The target's one frame stays, because the source has none.
    motion->property.physic = {.bUseHorSpeed = true, .fHorSpeed = 2, .fToHorSpeed = 4, .bUseDeepSpeed = true};
    fixed->property.Frames.resize(1);
    CHECK(fixed->Copy(motion.get()));
    CHECK(ToJson(fixed->property, false, true) == R"({"Frames":[{}],"physic":{"bUseHorSpeed":true,"fHorSpeed":2}})");
    auto flight = Make<SpawnSplineEventParameter>(), empty = Make<SpawnSplineEventParameter>();
    flight->spawnData.Frames.resize(2);
    empty->spawnData.endAction = "end";
    CHECK(flight->Copy(empty.get()));
    CHECK(flight->spawnData.Frames.size() == 2);
    CHECK(flight->spawnData.endAction == "end");
}

TEST_CASE("event records: only the four event layers map to trigger bits") {
    LockEventParameter event;
    for (int layer = -20; layer < 20; ++layer) CHECK(event.IsEventLayer(layer) == (layer >= 0 && layer < 4));
    // The layers 0 to 3 use the bits 12 to 15, all set by default. Clearing layer 1 takes 0x2000
    // from 0xF000 and leaves 0xD000. The layers 4 and -13 would fall on bits 16 and -1, so they
    // must be ignored.
    event.SetEventLayer(1, false);
    event.SetEventLayer(4, true);
    event.SetEventLayer(-13, true);
    CHECK(event.triggerBit == 0xD000);
    event.SetEventBit(EEventBit::OnlyWorld, true);
    CHECK(event.IsEventBit(EEventBit::OnlyWorld));
    CHECK(event.clearWithAction());
    CHECK_FALSE(event.stopTrigger());
}

TEST_CASE("event records: lanes are drawn one after the other") {
    std::unique_ptr<BattleGame> framework(Create<BattleGame>());
    auto summon = Make<SummonEventParameter>();
    std::map<int, int> counts[8];
    for (int lanes = 0; lanes < 8; ++lanes) {
        summon->targetPosRandomRode = static_cast<uint8_t>(lanes | 0xF8); // higher bits don't count
        for (int i = 0; i < 4000; ++i) ++counts[lanes][summon->GetTargetRode(framework.get())];
    }
    // Without a lane the result is 255, even though the higher bits are set. Bit 1 alone, the
    // value 2, stands for lane 0.
    CHECK(counts[0] == std::map<int, int>{{255, 4000}});
    CHECK(counts[2] == std::map<int, int>{{0, 4000}});
    CHECK(counts[5].size() == 2);
    // With all three lanes, the first draw takes lane -1 half of the time, and a second one splits
    // the rest: 2000, 1000 and 1000 of 4000. The tolerance of 200 is more than six standard
    // deviations, so chance hardly ever fails this.
    CHECK(std::abs(counts[7][-1] - 2000) < 200);
    CHECK(std::abs(counts[7][0] - 1000) < 200);
    CHECK(std::abs(counts[7][1] - 1000) < 200);
}

TEST_CASE("event records: they name their assets for preloading") {
    std::vector<std::string> files;
    std::set<std::string> assets;
    for (const char* text : {"1:$,fire", "1:$", "400:$,stone", "186:$,beam", "3:$,0,step.wav", "3:$,0,event:/step"}) {
        std::string whole = text;
        // The placeholder keeps the common fields out of the list above. A record without a name
        // adds nothing, and neither does a sound whose name starts with "event:/", as that is no
        // file to load.
        whole.replace(whole.find('$'), 1, "0,-1,1,61440,2,1");
        BaseEventParameter::NewEvent(nullptr, whole)->CollectPreload(nullptr, files, assets);
    }
    CHECK(files == std::vector<std::string>{"fire", "stone", "beam"});
    CHECK(assets == std::set<std::string>{"step.wav"});
}

TEST_CASE("event core: events come in the order of its lists") {
    ActionEventCore core;
    std::vector<BaseEventParameter*> events;
    core.BuildEvent(events);
    CHECK(events.empty());
    // The order of adding differs from the expected one on purpose: particles come first, then
    // sounds, then buffs.
    for (EEventType type : {EEventType::Sound, EEventType::Buff, EEventType::Particle, EEventType::Buff})
        core.AddEvent(ActionEventCore::NewEvent(type));
    core.Buffs.resize(3); // a missing record
    core.Buffs[1]->buffId = 5;
    core.AddEvent(nullptr);
    core.Init();
    core.BuildEvent(events);
    // One particle, one sound and three buff entries make five. The null passed to AddEvent adds
    // nothing, but the empty entry in the list keeps its place.
    REQUIRE(events.size() == 5);
    CHECK(events[0] == core.Particles[0].get());
    CHECK(events[1] == core.Sounds[0].get());
    CHECK(events[3] == core.Buffs[1].get());
    CHECK(events[4] == nullptr);

    ActionEventPool pool;
    std::vector<ActionEvent*> running{pool.MallocActionEvent()};
    // The new events are appended to the one already there, so the result is 1 + 5 = 6. The buff
    // at index 3 of `events` is at index 4 here, and the empty entry becomes an event of type
    // Count.
    CHECK(core.BuildActionEvent(pool, running) == 6);
    CHECK(running[4]->GetEventType() == EEventType::Buff);
    CHECK(running[5]->GetEventType() == EEventType::Count);
    for (ActionEvent* event : running) pool.FreeActionEvent(event);

    // The caller now owns the record, so it is still valid for the second attempt, which finds
    // nothing to remove. The later entries move up, including the empty one.
    EventPtr taken = core.DelEvent(core.Buffs[0].get());
    CHECK(taken);
    CHECK_FALSE(core.DelEvent(taken.get()));
    REQUIRE(core.Buffs.size() == 2);
    CHECK(core.Buffs[0]->buffId == 5);
    CHECK_FALSE(core.Buffs[1]);

    // Copying a core copies its records too, so a change in one does not reach the other.
    ActionEventCore copy = core;
    copy.Buffs[0]->buffId = 6;
    CHECK(core.Buffs[0]->buffId == 5);
}

TEST_CASE("event core: loaded records are completed") {
    ActionEventCore core;
    CHECK(FromJson(R"({"PostRenders": [{"fadeParam": "FF0000"}, {"fadeParam": "?"}, {"postType": 1}, null]})", core) ==
        "");
    // Init turns the texts into colors: one that is no color gives Clear, and a missing one White.
    // The null entry at the end must not trip it.
    core.Init();
    CHECK(core.PostRenders[0]->GetFadeColor() == Color::Red);
    CHECK(core.PostRenders[1]->GetFadeColor() == Color::Clear);
    CHECK(core.PostRenders[2]->GetFadeColor() == Color::White);
}

namespace {
struct Binding : Object {
    TYPE(Binding, Object)
    int destroyed = 0;
    // It only counts, because the test's unique_ptr deletes the object and the count is read after
    // the call.
    void Destroy() override { ++destroyed; }
};
REGISTER(Binding)
}

TEST_CASE("action event: a new run starts clean") {
    EventPtr buff = Buff(nullptr, "");
    buff->triggetTime = 2;
    ActionEventPool pool;
    ActionEvent& event = *pool.MallocActionEvent();
    event.Reset(buff.get());
    CHECK(event.GetTriggerTime() == 2);
    CHECK(event.IsBit(EEventBit::EventLayer0));
    CHECK_FALSE(event.HasCatchData());

    std::unique_ptr<Binding> binding(Create<Binding>()), next(Create<Binding>());
    event.SetRuntimeBind(binding.get(), true);
    CHECK(event.HasCatchData());
    // Replacing a binding does not destroy the old one; only the one bound when Clear runs is
    // destroyed.
    event.SetRuntimeBind(next.get(), false);
    CHECK(binding->destroyed == 0);
    event.m_bTriggered = true;
    event.Clear();
    CHECK(next->destroyed == 1);
    CHECK_FALSE(event.m_bTriggered);
    CHECK(event.bStoped);
    // Clear ends the run but keeps the record, so the event still knows what it plays.
    CHECK(event.m_pCore.Get() == buff.get());

    // A binding that went back to its pool may have another owner by now.
    event.SetRuntimeBind(next.get(), true);
    // Expiring ends the event's hold on the binding, so the next Clear must not raise the count
    // above 1.
    next->Expire();
    CHECK_FALSE(event.HasCatchData());
    event.Clear();
    CHECK(next->destroyed == 1);

    // The event does not own its record. Once that is gone, its queries answer with neutral values
    // instead of reading it.
    buff = nullptr;
    CHECK(event.GetEventType() == EEventType::Count);
    CHECK(event.GetTriggerTime() == 0);
    CHECK_FALSE(event.IsBit(EEventBit::EventLayer0));

    // Freeing twice must not put the event into the pool twice, or the next two requests would get
    // the same object and both owners would delete it.
    pool.FreeActionEvent(&event);
    pool.FreeActionEvent(&event);
    std::unique_ptr<ActionEvent> owner(pool.MallocActionEvent()), otherOwner(pool.MallocActionEvent());
    CHECK(owner != otherOwner);
}

namespace {
// An effect that records its settings.
class Spark : public AParticleController {
    TYPE(Spark, AParticleController)
public:
    float lifeTime = 0, speed = 1;
    bool isFrozen = false;
    Ref<IUserData> owner;
    void BindSlot(const std::string&, const Vector3&, const Vector3&, ESlotBindBit) override {}
    void BindSlot(Transform*, const Vector3&, const Vector3&, ESlotBindBit) override {}
    void SetOwner(IUserData* pNode) override { owner = pNode; }
    void SetLifeTime(float liftTime) override { lifeTime = liftTime; }
    void SetPlayLifeTimeScale(float, const Vector3&) override {}
    void Pause() override {}
    void Resume() override {}
    void Play() override {}
    void SetSpeed(float fSpeed) override { speed = fSpeed; }
    void ResetTrails() override {}
    void EnableTrailEmitting(bool) override {}
    void SetDisableCheck(bool) override {}
    bool IsLooping() override { return false; }
    void OnFreezed(bool bFreezed) override { isFrozen = bFreezed; }
};
REGISTER(Spark)

// Fires particle events like an actor does.
struct Fireworks : Loader {
    Crowd crowd;
    Walker& actor = crowd.Add({});
    ActionEventPool pool;

    Fireworks() {
        // Both prefabs hold the same component, so only their paths tell them apart. They must be
        // written before Start, which packs the content.
        for (const char* name : {"Spark", "Smoke"})
            Write(std::string("Assets/") + name + ".prefab", R"({"components": [{"type": "Spark"}]})");
        Start(false);
    }
    void Fire(ActionEvent& event) {
        // An event that is still marked as stopped would not keep the effect when it arrives.
        event.bStoped = false;
        auto* particle = As<ParticleEventParameter>(event.m_pCore);
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/" + particle->partile + ".prefab", false);
        // Both callbacks lead back to the event, and the actor in slot 0 later becomes the owner
        // of the effect. All this is set before any frame runs, so the request cannot finish
        // without it.
        request->OnSign = {&event, &ActionEvent::OnSign};
        request->OnCallback = {&event, &ActionEvent::OnSpawnObject};
        request->SetUserData(0, &actor);
        event.SetInstanceOperiaon(request);
        event.m_bTriggered = true;
    }
    int Burning() const {
        return FileSystemUtil::StatsInstanceCount("Assets/Spark.prefab") +
            FileSystemUtil::StatsInstanceCount("Assets/Smoke.prefab");
    }
};
}

TEST_CASE("action event: its effect arrives in a later frame and is released with it") {
    Fireworks game;
    auto spark = Make<ParticleEventParameter>(), smoke = Make<ParticleEventParameter>();
    spark->partile = "Spark";
    smoke->partile = "Smoke";
    smoke->lifeTime = 3;
    // A speed of 0 differs from the 1 that Spark starts with, so the check further down proves
    // that the value was passed on.
    smoke->speed = 0;
    ActionEvent& event = *game.pool.MallocActionEvent();
    event.Reset(spark.get());
    game.Fire(event);
    // Freezing comes before there is an effect, so the event has to remember it and apply it on
    // arrival.
    event.OnFreezed(true);
    CHECK(!event.pObject);
    game.Run(5);
    auto* effect = As<Spark>(event.pObject);
    REQUIRE(effect);
    CHECK(event.bSpawnTransform);
    CHECK(event.HasCatchData());
    CHECK(effect->lifeTime == 10);
    CHECK(effect->speed == 1);
    CHECK(effect->isFrozen);
    CHECK(effect->owner == &game.actor);
    event.OnFreezed(false);
    CHECK(!effect->isFrozen);

    game.Fire(event); // the effect exists already
    game.Run(5);
    // The event keeps its first effect, and the second instance does not remain, as the count of 1
    // shows.
    CHECK(event.pObject == effect);
    CHECK(game.Burning() == 1);
    effect->Destroy(); // the effect ends by itself
    CHECK(!event.HasCatchData());

    game.Fire(event);
    // Two requests are under way now. The one for the spark belongs to the earlier run, so just
    // the smoke may arrive and a single instance may be left.
    event.Reset(smoke.get()); // the event is reused before the effect arrives
    game.Fire(event);
    game.Run(5);
    REQUIRE(event.pObject);
    CHECK(event.pObject->AssetFile() == "Assets/Smoke.prefab");
    CHECK(As<Spark>(event.pObject)->lifeTime == 3);
    CHECK(As<Spark>(event.pObject)->speed == 0);
    CHECK(game.Burning() == 1);

    event.Reset(spark.get());
    // Reset releases the effect at once, without waiting for a frame.
    CHECK(game.Burning() == 0);
    game.Fire(event);
    // Stopping while the request is pending means that the effect is not kept when it comes.
    event.bStoped = true;
    game.Run(5);
    CHECK(game.Burning() == 0);
    game.Fire(event);
    // The event goes back to its pool with a request pending. The effect must not reach it there,
    // where it may soon serve another run.
    game.pool.FreeActionEvent(&event);
    game.Run(5);
    CHECK(game.Burning() == 0);
}
