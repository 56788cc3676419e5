/*
 * Drives the instance pools from request to recycling. Requests come from
 * FileSystemUtil::SpawnInstance and answer through OnSign and OnCallback; instances go back with
 * Destroy or are ended with RealDestroy or DestroyNow. Many tests spawn, change an instance,
 * destroy it, spawn again and require the same pointer, so that the checks that follow are about
 * reuse and not about a fresh copy. Requests are served only while the stage runs or its file
 * system is updated, so a test sets parent, limit and callbacks on a request first. Small
 * components in the first half record or provoke what happens inside the hooks.
 */
#include "actionevent/effects/ParticleUtils.h"
#include "config/localization/ALocalizationManager.h"
#include "config/localization/LocalizationText.h"
#include "core/Variables.h"
#include "engine/ui/controls/Button.h"
#include "framework/instance/AInstancesLimit.h"
#include "framework/instance/ARootsHandler.h"
#include "render/effects/ParticleController.h"
#include "Stage.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/input/InputEvent.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/TweenerAlpha.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/hud/CountDowns.h"
#include "ui/widgets/image/ImageEx.h"
#include "ui/widgets/list/ScrollRelays.h"
#include "ui/widgets/motion/ScaleTween.h"
#include "ui/widgets/text/NumberTexts.h"

#include <random>

namespace morvane {

namespace {
// Spawns, cancels, recycles and destroys instances at random, also from inside the spawn callbacks.
class Child : public Tracked {
public:
    // The body may already use the templates, because their initializers have run by then.
    explicit Child(Stage& stage, uint32_t seed) : stage(stage), random(seed) {
        // One template carries the component itself and the other does not, so the pools meet both
        // kinds of original.
        templates[0]->Add<AInstanceAble>();
        templates[1]->SetActive(false); // its copies wake late or never
    }

    // Takes one random step. Of 14 equally likely numbers, 0 to 3 request a file, 4 and 5 request
    // a template, 6 to 9 preload, unload, clear or change the scene, and 10 to 13 go to Break.
    // Clearing and scene changes are thinned out further, to one in 9 and one in 20 of their
    // turns, as they would otherwise keep the pools nearly empty.
    void Act() {
        const std::string file =
            std::array{"Assets/Crate.prefab", "Assets/Barrel.prefab", "Assets/None.prefab"}[Any(3)];
        SceneObject* original = templates[Any(2)];
        switch (Any(14)) {
        case 0:
        case 1:
        case 2:
        case 3: Ask(FileSystemUtil::SpawnInstance(file, Any(2))); break;
        case 4:
        case 5: Ask(FileSystemUtil::SpawnInstance(original, false)); break;
        case 6: Any(2) ? stage.Pools().PreSpawn(file, true, Any(2)) : stage.Pools().PreSpawn(original, Any(2)); break;
        case 7:
            Any(2) ? stage.Pools().PreDeSpawnInstance(file, Any(3))
                   : stage.Pools().PreDeSpawnInstance(original, Any(3));
            break;
        case 8:
            if (Any(9) == 0) stage.Pools().ClearAllPreSpawn(static_cast<float>(Any(2)));
            break;
        case 9:
            if (Any(20) == 0) Scenes::Load("Next");
            break;
        default: Break(); break;
        }
    }

    // Counts the instances by searching the scenes.
    InstancePools::Balance Look() const {
        // This count owes nothing to the bookkeeping of the pools, which is what makes comparing
        // the two worthwhile. Inactive instances have to be found too, or idle ones would be
        // missing from it.
        InstancePools::Balance seen;
        for (AInstanceAble* able : Scenes::FindAll<AInstanceAble>(true)) ++(able->IsRecyled() ? seen.idle : seen.used);
        return seen;
    }

private:
    size_t Any(size_t count) { return random() % count; }

    // Prepares a request before it is served. A refused request comes back as null, and there is
    // nothing to set on it then.
    void Ask(InstanceOperiaon* request) {
        if (!request) return;
        request->OnSign = {this, &Child::OnSign};
        request->OnCallback = {this, &Child::OnCallback};
        request->followByParentLayer = Any(2);
        if (Any(9) == 0) request->SetLimitCheckCnt(3);
        if (Any(9) == 0) request->Refresh();
    }
    // Runs while the pools are in the middle of a request, so Act from here adds, clears or
    // destroys things under their hands. One call in four does so, which lets the nesting die out
    // by itself.
    void OnSign(InstanceOperiaon& request) {
        if (Any(8) == 0) request.SetUsed(false);
        if (Any(40) == 0) request.Earse();
        if (Any(4) == 0) Act();
    }
    void OnCallback(InstanceOperiaon& request) {
        // The callback also comes without an instance, for example when OnSign has given the
        // request up.
        if (request.pPoolAble) toys.push_back(request.pPoolAble);
        if (Any(8) == 0) request.SetUsed(false);
        if (Any(4) == 0) Act();
    }
    // Ends one random instance in one of five ways. Four of the six numbers call Destroy now or
    // later, one calls RealDestroy, and one destroys the owner without telling the instance.
    void Break() {
        if (toys.empty()) return;
        const size_t i = Any(toys.size());
        // The reference is copied before the erase, which would otherwise take away the element it
        // is read from.
        const Ref<AInstanceAble> toy = toys[i];
        toys.erase(toys.begin() + static_cast<ptrdiff_t>(i));
        // A scene change or a delayed end may have destroyed the instance while it was on the
        // list; the reference is null then.
        if (!toy) return;
        switch (Any(6)) {
        case 0: toy->RealDestroy(); break;
        case 1: DestroyNow(&toy->Owner()); break;
        case 2: toy->DelayDestroy(0.3f); break;
        case 3: toy->Owner().SetActive(false); [[fallthrough]];
        default: toy->Destroy(); break;
        }
    }

    // Has to stay above templates: members are initialized in the order of declaration, and the
    // templates are made from the stage.
    Stage& stage;
    std::mt19937 random;
    SceneObject* templates[2] = {&stage.NewPrefab(), &stage.NewPrefab()};
    std::vector<Ref<AInstanceAble>> toys;
};

// A part of a prefab that listens to a button of it.
class Clicked : public Component {
    TYPE(Clicked, Component)
public:
    int clicks = 0;
    void Start() override {
        // Registered in Start, as a part of the prefab would do, and not again for a reuse. The
        // pools must therefore keep this callback while they drop those of the last user.
        EventTriggerListener::Get(this)->onClick.Add(
            this, [this](SceneObject*, const UIRuntimeParamArgvs&) { ++clicks; });
    }
};
REGISTER(Clicked)

// Wears a barrel whenever it is enabled.
class Hatted : public Component {
    TYPE(Hatted, Component)
public:
    void OnEnable() override {
        // The request is made while the instance is still being handed out, and it names the
        // instance's own transform as the parent.
        FileSystemUtil::SpawnInstance("Assets/Barrel.prefab", true)->pByParent = &GetTransform();
    }
};
REGISTER(Hatted)

// Writes down its hooks, and where it was enabled.
class Diary : public Component {
    TYPE(Diary, Component)
public:
    // A log of the hooks in the order of their calls. Awake and OnReuse write the same word, so a
    // first use and a later one can be compared with one expected text.
    std::string hooks;
    Vector3 position, scale;
    const Transform* parent = nullptr;
    void Awake() override { hooks += "wakes "; }
    void OnReuse() override { hooks += "wakes "; }
    void OnEnable() override {
        hooks += "on ";
        // Taken inside the hook, because a look after the spawn could not tell whether the
        // instance was placed before or after it was enabled.
        position = GetTransform().Position();
        scale = GetTransform().LossyScale();
        parent = GetTransform().Parent();
    }
    void OnDisable() override { hooks += "off "; }
    void OnPooled() override { hooks += "pooled "; }
};
REGISTER(Diary)

// Ends its instance when it is enabled.
class Shy : public Component {
    TYPE(Shy, Component)
public:
    // Static, so that a test can switch the copies before they exist. It outlives the test, and an
    // instance is left alone while it holds none of the three words below.
    static inline std::string way;
    void OnEnable() override {
        if (way == "recycled") Owner().Get<AInstanceAble>()->Destroy();
        if (way == "destroyed") Owner().Get<AInstanceAble>()->RealDestroy();
        if (way == "destroyed at once") DestroyNow(&Owner());
    }
};
REGISTER(Shy)

std::string Text(const InstancePools::Balance& balance) {
    // Leaves out the made and destroyed counts, so comparisons by this text cover only what exists
    // now.
    return std::to_string(balance.used) + " in use, " + std::to_string(balance.idle) + " idle";
}
}

// Runs the same random play with and without the coroutine and compares the pools' own count with
// a search of the scenes after every frame.
TEST_CASE("pools: no instance is ever lost or counted twice") {
    for (bool isRoutine : {true, false}) {
        CAPTURE(isRoutine);
        Stage stage;
        Scenes::Define("Next", "[]");
        stage.files->EnableCoroutines(isRoutine);
        stage.files->SetCapability(300, 10, 2);
        // The fixed seed makes a failure repeatable.
        Child child(stage, 7);
        int most = 0;
        for (int frame = 0; frame < 3000; ++frame) {
            for (int i = 0; i < 5; ++i) child.Act();
            stage.files->Update(0.05f, true);
            Engine::Step(0.05);
            const InstancePools::Balance balance = stage.Pools().GetBalance(), seen = child.Look();
            REQUIRE(Text(balance) == Text(seen));
            // Each instance ever made is in exactly one state. With 40 made, 12 in use and 20
            // idle, 8 must have been destroyed; an instance counted twice or lost breaks the sum.
            REQUIRE(balance.made == balance.used + balance.idle + balance.destroyed);
            most = std::max(most, balance.used);
        }
        // Guards the test itself: if the play hardly spawned or destroyed anything, the equations
        // above would hold without proving much.
        CHECK(most > 15);
        CHECK(stage.Pools().GetBalance().destroyed > 1000);
        // Instances in use may remain after this, so only the idle ones and the requests are
        // expected to be gone.
        stage.Pools().Clear();
        stage.Run(1);
        CHECK(stage.Pools().GetBalance().idle == 0);
        CHECK(stage.Pools().GetReqCount() == 0);
    }
}

TEST_CASE("pools: a reused instance is like a new one") {
    Stage stage;
    InstanceListener listener;
    AInstanceAble* crate = stage.Spawn();
    REQUIRE(crate);
    SceneObject& place = Scenes::Active().Add("place");
    place.layer = 9;
    crate->RegisterCallback(&listener);
    // The crate takes over layer 9 from its new parent, which gives the reuse a layer to restore.
    crate->SetParent(&place.GetTransform(), true);
    CHECK(crate->GetLayer() == 9);
    crate->SetColor("_Color", Color::Red);
    // The colour is changed by two routes, through the instance and directly on the renderer, and
    // both must be undone.
    Stage::RendererOf(*crate).SetPropertyBlock({{"_Color", Color::Blue}});
    crate->EnableKeyWorld("WET", true);
    crate->SetScale({3, 3, 3});
    crate->SetEulerAngle({0, 90, 0});
    // Hides the crate in two independent ways; IsActive and IsActiveAndEnabled are both checked
    // after the reuse.
    crate->SetUnActive();
    crate->Owner().SetActive(false);
    CHECK(listener.heard == "1");
    crate->Destroy();
    CHECK(crate->IsRecyled());
    CHECK(listener.heard == "12");
    stage.Run(1);

    REQUIRE(stage.Spawn() == crate);
    // The text is still the one from the recycling: had the listener stayed registered, the new
    // use could have added to it.
    CHECK(listener.heard == "12");
    CHECK(!crate->IsRecyled());
    CHECK(crate->IsActive());
    CHECK(crate->IsActiveAndEnabled());
    CHECK(crate->GetParent() == nullptr);
    CHECK(crate->Owner().GetScene() == &Scenes::Active());
    CHECK(crate->GetLayer() == 0);
    CHECK(crate->GetPosition() == Vector3{1, 2, 3});
    CHECK(crate->GetEulerAngle() == Vector3());
    CHECK(crate->GetScale() == Vector3::One);
    CHECK(Stage::ColorOf(*crate) == Color{0.5f, 0.25f, 0, 1});
    CHECK(!Stage::RendererOf(*crate).HasPropertyBlock());
    CHECK(!Stage::RendererOf(*crate).SharedMaterial()->keywords.Has("WET"));
}

TEST_CASE("pools: changes made directly to a renderer are undone too") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    Renderer& renderer = Stage::RendererOf(crate);
    // A copy taken before the first change, to compare with after each reuse.
    const Renderer::Materials materials = renderer.SharedMaterials();
    renderer.SetPropertyBlock({{"_Color", Color::Blue}});
    renderer.OwnMaterial()->Set("_Color", Color::Red);
    // Every round leaves changes behind for the next one to find undone, so this also covers an
    // instance whose materials have been restored once before.
    for (int round = 0; round < 2; ++round) {
        crate.Destroy();
        REQUIRE(stage.Spawn() == &crate);
        CHECK(!renderer.HasPropertyBlock());
        CHECK(renderer.SharedMaterials() == materials);
        renderer.OwnMaterial()->Set("_Color", Color::Red);
        // This time the block is set with index 1, while the one above was set without an index,
        // so the second round tests the other form.
        if (round == 0) renderer.SetPropertyBlock({{"_Color", Color::Blue}}, 1);
    }
}

TEST_CASE("pools: a reused widget has neither the callbacks nor the picture of its last user") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    SceneObject& button = prefab.AddChild("button");
    const Ref<Sprite> authored = Create<Sprite>(), bought = Create<Sprite>();
    button.Add<ImageEx>().SetSprite(authored.Get());
    button.Add<EventTriggerListener>();
    button.Add<Button>();
    button.Add<InputEvent>();
    button.Add<Clicked>();

    AInstanceAble* cell = stage.Spawn(prefab);
    REQUIRE(cell);
    // Clicked registers in Start, which must have happened before the reuse, as nothing runs
    // between the second spawn and the clicks below.
    stage.Run(1);
    auto& listener = *cell->Owner().GetInChildren<EventTriggerListener>();
    auto& image = *cell->Owner().GetInChildren<ImageEx>();
    Tracked panel;
    int buys = 0;
    listener.onClick.Add(&panel, [&buys](SceneObject*, const UIRuntimeParamArgvs&) { ++buys; });
    listener.Owner().Get<Button>()->clicked.Add(&panel, [&buys] { ++buys; });
    listener.Owner().Get<InputEvent>()->OnClick.Add(&panel, [&buys] { ++buys; });
    listener.param1(UserData(Vector3{1, 2, 3}));
    image.SetAssetByPath("Assets/None.png");
    image.SetSprite(bought.Get());

    cell->Destroy();
    REQUIRE(stage.Spawn(prefab) == cell);
    // Raises the three events that the panel had joined. Each one still connected would add to
    // buys.
    listener.onClick.Raise(&listener.Owner(), {});
    listener.Owner().Get<Button>()->clicked.Raise();
    listener.Owner().Get<InputEvent>()->OnClick.Raise();
    CHECK(buys == 0);
    // Exactly one: 0 would mean that the reuse has also removed the prefab's own callback, and 2
    // that it was registered again.
    CHECK(listener.Owner().Get<Clicked>()->clicks == 1);
    CHECK(!listener.param1());
    CHECK(image.GetSprite() == authored.Get());
    // The test created the sprites itself and has to destroy them, after the last comparison that
    // uses them.
    for (const Ref<Sprite>& sprite : {authored, bought}) DestroyNow(sprite.Get());
}

TEST_CASE("pools: what the last user's countdowns and tweens have begun does not go on in the next use") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    SceneObject &icon = prefab.AddChild("icon"), &label = prefab.AddChild("label");
    icon.Add<ImageEx>();
    icon.Add<MaskCountDown>().UIMask = icon.Get<ImageEx>();
    icon.Add<ScaleTween>().ScaleCurve = AnimationCurve::Linear(0, 1, 1, 0);
    icon.Add<TweenerAlpha>().duration = 1;
    label.Add<UIText>();
    label.Add<CountDownTimer>().UIText = label.Get<UIText>();

    AInstanceAble* cell = stage.Spawn(prefab);
    REQUIRE(cell);
    // Deduces the component type from the pointer and points it at the part in the spawned copy,
    // not at the one in the prefab.
    auto find = [&]<class T>(T*& part) { part = cell->Owner().GetInChildren<T>(); };
    MaskCountDown* mask;
    ScaleTween* popOut;
    TweenerAlpha* fade;
    CountDownTimer* clock;
    find(mask);
    find(popOut);
    find(fade);
    find(clock);

    Tracked shop;
    int calls = 0, ownCalls = 0;
    // Belongs to shop, which lies outside the instance and stands for the user. The same callback
    // goes to three animations, so calls shows whether one of them has finished after the
    // recycling.
    const Callback<> count(&shop, [&calls] { ++calls; });
    mask->OnTimerEnd = popOut->OnComplete = count;
    // Its owner is a part of the instance itself and survives the recycling, so the owner's end
    // cannot be what stops this call; the countdown has to be stopped.
    clock->OnTimerEnd = {mask, [&ownCalls] { ++ownCalls; }}; // a part of the prefab does so only once
    mask->SetEndTime(1, 2);
    clock->SetEndTime(1);
    popOut->Play();
    fade->Play(count);
    stage.Run(5);
    // The curve falls from 1 to 0, so a scale below 1 shows that the tween was really under way
    // when the cell was recycled.
    CHECK(popOut->GetTransform().LocalScale().x < 1);

    cell->Destroy();
    REQUIRE(stage.Spawn(prefab) == cell);
    CHECK(popOut->GetTransform().LocalScale() == Vector3::One);
    // The prefab's icon gives the authored colour, from which the fade had begun to move the copy.
    CHECK(icon.Get<ImageEx>()->GetColor() == cell->Owner().GetInChildren<ImageEx>()->GetColor());
    stage.Run(20);
    CHECK(calls == 0);
    CHECK(ownCalls == 0);
    // The same callback fires once the new user starts the clock. This also shows that 20 was long
    // enough a run for the leftover countdown to have ended above.
    clock->SetEndTime(1);
    stage.Run(20);
    CHECK(ownCalls == 1);
}

namespace {
class Words : public ALocalizationManager {
    TYPE(Words, ALocalizationManager)
    void OnLanguageChanged() override {}
};
REGISTER(Words)
}

TEST_CASE("pools: texts that the last user has changed show the authored words in the next use") {
    Stage stage;
    auto& words = SmallFramework::AddLanguages<Words>();
    words.AddLanguage(5, SystemLanguage::English, "Buy");
    words.AddLanguage(6, SystemLanguage::English, "Sold out");
    SceneObject& prefab = stage.NewPrefab();
    // ID 5 has a word and replaces the authored text with "Buy". ID 0 has none, so that label
    // keeps "authored" until it is given another ID.
    for (uint32_t id : {5, 0}) {
        SceneObject& label = prefab.AddChild("label");
        label.Add<UIText>().SetText("authored");
        label.Add<LocalizationText>().ID = id;
    }
    SceneObject& clock = prefab.AddChild("clock");
    clock.Add<UIText>().SetText("soon");
    clock.Add<CountDownTimer>().UIText = clock.Get<UIText>();
    prefab.AddChild("restock").Add<TimeDownText>().SetText("later");

    AInstanceAble* cell = nullptr;
    for (int use = 0; use < 3; ++use) {
        CAPTURE(use);
        AInstanceAble* spawned = stage.Spawn(prefab);
        REQUIRE(spawned);
        if (use > 0) REQUIRE(spawned == cell);
        cell = spawned;

        const auto texts = [&] {
            std::string all;
            // The restock child was given only a TimeDownText, which is found here as a UIText.
            for (const SceneObject* part : cell->Owner().Children()) all += part->Get<UIText>()->GetText() + ", ";
            return all;
        };
        CHECK(texts() == "Buy, authored, soon, later, ");
        for (LocalizationText* label : cell->Owner().GetAllInChildren<LocalizationText>()) label->UpdateLocalization(6);
        cell->Owner().GetInChildren<CountDownTimer>()->SetEndTime(60);
        // The .9 leaves room for the time that the run takes: slightly less than 30.9 is still
        // shown as 30. The other clock has slightly less than 60 left and shows 59.
        cell->Owner().GetInChildren<TimeDownText>()->SetParam(theClock.unscaledTime + 30.9, false);
        stage.Run(1);
        CHECK(texts() == "Sold out, Sold out, 00:00:59, 30, ");
        // Recycles the cell with its texts changed, so the first check of the next round proves
        // the restoring.
        cell->Destroy();
    }
}

TEST_CASE("pools: the tweens of a reused widget start from the places and colours that its new user has set") {
    Stage stage;
    SceneObject &prefab = stage.NewPrefab(), &icon = prefab.AddChild("icon");
    // The copy flash is made before the properties are set, so the two share duration and values
    // but differ in target and in how they treat the starting value.
    VeskTweenerParam slide(nullptr, 1, {100}, {}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0), flash = slide;
    slide.property = ETweenPropertyType::Position;
    slide.useBackup = true;
    flash.property = ETweenPropertyType::Color;
    flash.backupReover = true;
    prefab.Add<UIImage>();
    prefab.Add<Tweener>().autoPlay = true;
    prefab.Get<Tweener>()->Propertys = {slide, flash};
    icon.Add<TweenerGroup>().Groups = {{"slide", false, {slide}, ""}};

    // Each colour also yields a place, for example red gives {1, 0, 0}. The places differ from
    // round to round, so a start remembered from the last user would show up as a wrong one.
    for (const Color& color : {Color::Green, Color::Blue, Color::Red}) {
        AInstanceAble* cell = stage.Spawn(prefab);
        REQUIRE(cell);
        const Vector3 place{color.r, color.g, color.b};
        auto& group = *cell->Owner().GetInChildren<TweenerGroup>();
        // Set only after the spawn, although the Tweener plays by itself: it must start from these
        // values and not from those at the time of the spawn.
        cell->SetPosition(place);
        cell->GetComponent<UIImage>()->SetColor(color);
        group.GetTransform().SetLocalPosition(place);
        group.ForcePlay(0);

        stage.Run(1);
        VeskTweenerManager::getInstance().update(2000);
        CHECK(cell->GetPosition() == place);
        CHECK(group.GetTransform().LocalPosition() == place);
        // Unlike the two places, the colour is compared only after the tween has been stopped.
        cell->GetComponent<Tweener>()->StopTween();
        CHECK(cell->GetComponent<UIImage>()->GetColor() == color);
        cell->Destroy();
    }
}

TEST_CASE("pools: a reused cell passes its drags to the list that it is in now") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    prefab.Add<DragScrollRectBox>();
    for (const char* name : {"shop", "bag"}) {
        CAPTURE(name);
        SceneObject& list = Scenes::Active().Add(name);
        list.Add<ScrollView>();
        InstanceOperiaon& request = *FileSystemUtil::SpawnInstance(&prefab, true);
        // The parent is set on the request, before it is served, so the cell is in its list by the
        // time it is handed over.
        request.pByParent = &list.GetTransform();
        AInstanceAble* cell = stage.Await(&request);
        REQUIRE(cell);
        CHECK(cell->GetComponent<DragScrollRectBox>()->DragScorll.Get() == list.Get<ScrollView>());
        cell->Destroy();
    }
    // Both lists live until here. During the second round "shop" still exists, so a cell that kept
    // its old list would hold a valid but wrong one.
    for (const char* name : {"shop", "bag"}) DestroyNow(Scenes::Active().Find(name));
}

// Covers both ends of a hero, recycled and at once reused, or destroyed. Requests aimed at its
// head are still pending at that moment.
TEST_CASE("pools: what was requested for an instance does not arrive on its next user") {
    Stage stage;
    for (bool isRecycled : {true, false}) {
        CAPTURE(isRecycled);
        AInstanceAble& hero = *stage.Spawn();
        Transform& head = hero.Owner().AddChild("head").GetTransform();
        const Ref<AInstanceAble> hat = [&] {
            InstanceOperiaon& effect = *FileSystemUtil::SpawnInstance("Assets/Chest.prefab", true);
            // The two requests end differently: the effect bound to the slot must not appear at
            // all, while the barrel that had the head only as its parent arrives without a parent.
            ParticleUtils::Describe(effect, stage.NewPrefab(), {.position = {0, 1, 0}, .slot = &head});
            FileSystemUtil::SpawnInstance("Assets/Barrel.prefab", true)->pByParent = &head;
            if (isRecycled) hero.Destroy();
            else DestroyNow(&hero.Owner());
            if (isRecycled) REQUIRE(stage.Spawn() == &hero);
            stage.Run(20);
            for (AInstanceAble* able : Scenes::FindAll<AInstanceAble>())
                if (able->AssetFile() == "Assets/Barrel.prefab") return able;
            // The cast gives both returns the same type, which a lambda with a deduced return type
            // needs.
            return static_cast<AInstanceAble*>(nullptr);
        }();
        REQUIRE(hat);
        CHECK(!hat->GetParent());
        CHECK(FileSystemUtil::StatsInstanceCount("Assets/Chest.prefab") == 0);
        // RealDestroy keeps the barrel out of the pool, so the search in the second round cannot
        // meet this one again.
        hat->RealDestroy();
        stage.Run(1);
    }
}

TEST_CASE("pools: what an instance requests while it is being handed out arrives on it, in that use only") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    prefab.Add<Hatted>();
    stage.Spawn(prefab)->Destroy(); // its barrel comes too late
    // Counts from 2 because the spawn above was the first use. Its barrel was still pending when
    // the hero was recycled.
    for (int use = 2; use <= 4; ++use) {
        CAPTURE(use);
        AInstanceAble* hero = stage.Spawn(prefab);
        REQUIRE(hero);
        stage.Run(20);
        // Two children would mean that a barrel from an earlier use has arrived as well, and none
        // that this use has lost its own.
        REQUIRE(hero->Owner().Children().size() == 1);
        // The barrel is recycled before the hero, so the next use starts without a child.
        hero->Owner().Children()[0]->Get<AInstanceAble>()->Destroy();
        hero->Destroy();
    }
}

TEST_CASE("pools: the hooks of every use run in the same order, once the instance is in its place") {
    for (bool isPreloaded : {false, true}) {
        CAPTURE(isPreloaded);
        Stage stage;
        SceneObject &prefab = stage.NewPrefab(), &cart = Scenes::Active().Add("cart");
        prefab.GetTransform().SetLocalPosition({1, 2, 3});
        prefab.AddChild("page").Add<Diary>();
        if (isPreloaded) stage.Pools().PreSpawn(&prefab, false);
        stage.Run(1);

        for (int use = 1; use <= 3; ++use) {
            CAPTURE(use);
            InstanceOperiaon& request = *FileSystemUtil::SpawnInstance(&prefab, true);
            request.pByParent = &cart.GetTransform();
            AInstanceAble* able = stage.Await(&request);
            REQUIRE(able);
            Diary& diary = *able->Owner().GetInChildren<Diary>();
            // Preloading makes the instance, enables it and puts it away, which writes "wakes on
            // pooled off ". Its first use adds "wakes on ". Otherwise the log begins with the use
            // itself or was cleared after the last one.
            CHECK(diary.hooks == (isPreloaded && use == 1 ? "wakes on pooled off wakes on " : "wakes on "));
            CHECK(diary.position == Vector3{1, 2, 3});
            CHECK(diary.scale == Vector3::One);
            CHECK(diary.parent == &able->GetTransform());
            CHECK(able->GetParent() == &cart.GetTransform());

            diary.hooks.clear();
            // Spoils the place and size, so that the next round finds out whether they are
            // restored before OnEnable reads them.
            able->SetPosition({7, 7, 7});
            able->SetScale({2, 2, 2});
            able->Destroy();
            // OnPooled comes first, while the parts are still enabled.
            CHECK(diary.hooks == "pooled off ");
            diary.hooks.clear();
        }
        DestroyNow(&cart);
    }
}

TEST_CASE("pools: what an effect's first user has set below a hidden object ends with that use") {
    Stage stage;
    // The parent is inactive, so the effect is handed over without having been enabled.
    SceneObject &prefab = stage.NewPrefab(), &hidden = Scenes::Active().Add("hidden", false);
    prefab.Add<ParticleController>();
    InstanceOperiaon& request = *FileSystemUtil::SpawnInstance(&prefab, true);
    request.pByParent = &hidden.GetTransform();
    auto* effect = As<ParticleController>(stage.Await(&request));
    REQUIRE(effect);

    effect->SetDisableCheck(true);
    // Enables the effect for the first time, after its user has set it up. This must not be taken
    // for a new use, or the setting would be lost.
    hidden.SetActive(true);
    CHECK(effect->bIsDisableCheck);
    effect->Destroy();
    REQUIRE(stage.Spawn(prefab) == effect);
    CHECK(!effect->bIsDisableCheck);
    DestroyNow(&hidden);
}

TEST_CASE("pools: an instance that ends itself as it is enabled reaches nobody") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    prefab.Add<Shy>();
    for (const char* way : {"recycled", "destroyed", "destroyed at once"}) {
        CAPTURE(way);
        // The very first spawn has to make an instance; later ones find the idle one left by
        // able->Destroy(). The ending thus meets new as well as reused instances.
        for (int use = 1; use <= 2; ++use) {
            Shy::way = way;
            CHECK(!stage.Spawn(prefab));
            Shy::way = "";
            AInstanceAble* able = stage.Spawn(prefab);
            REQUIRE(able);
            // Only the second spawn counts as in use; the one that ended itself must not remain in
            // the number.
            CHECK(stage.Pools().GetBalance().used == 1);
            able->Destroy();
        }
    }
}

TEST_CASE("pools: every request is called back unless it is dropped") {
    Stage stage;
    struct Caller : Tracked {
        std::function<void(InstanceOperiaon&)> sign, answer;
        // One sign for each step: "?" for OnSign, "+" for an answer with an instance and "-" for
        // one without.
        std::string heard;
        void Ask(InstanceOperiaon* request) {
            request->OnSign = {this, &Caller::OnSign};
            request->OnCallback = {this, &Caller::OnCallback};
        }
        void OnSign(InstanceOperiaon& request) {
            heard += "?";
            if (sign) sign(request);
        }
        void OnCallback(InstanceOperiaon& request) {
            heard += request.pPoolAble ? "+" : "-";
            if (answer) answer(request);
        }
    };
    // The same function has two effects. Given up in OnSign, the request answers without an
    // instance; given up in OnCallback, the instance goes to the idle ones.
    const auto giveUp = [](InstanceOperiaon& request) { request.SetUsed(false); };
    const auto breakDown = [](InstanceOperiaon&) { throw std::runtime_error("broken"); };
    const struct {
        const char *file, *heard;
        std::function<void(InstanceOperiaon&)> sign, answer;
        // Running totals, since the cases share one stage and their order matters. The third
        // leaves 1 in use and 1 idle; the fourth takes the idle one and keeps it despite the
        // exception, which gives 2 and 0.
        int used, idle;
    } cases[] = {
        {"Assets/Crate.prefab", "??+", {}, {}, 1, 0}, // OnSign runs before loading and before creating
        {"Assets/Crate.prefab", "?-", giveUp, {}, 1, 0},
        {"Assets/Crate.prefab", "??+", {}, giveUp, 1, 1},
        {"Assets/Crate.prefab", "?+", {}, breakDown, 2, 0}, // an idle one needs no asset
        {"Assets/Crate.prefab", "?", [](InstanceOperiaon& request) { request.Earse(); }, {}, 2, 0},
        {"Assets/Crate.prefab", "??+", {}, [](InstanceOperiaon& request) { request.pPoolAble->Destroy(); }, 2, 1},
        {"Assets/None.prefab", "?-", {}, {}, 2, 1},
        {"Assets/Note.txt", "?-", {}, {}, 2, 1},
    };
    for (auto& test : cases) {
        CAPTURE(test.file);
        Caller caller;
        caller.sign = test.sign;
        caller.answer = test.answer;
        caller.Ask(FileSystemUtil::SpawnInstance(test.file, true));
        stage.Run(5);
        CHECK(caller.heard == test.heard);
        // The zeros are fillers, as Text prints only the two middle numbers.
        CHECK(Text(stage.Pools().GetBalance()) == Text({0, test.used, test.idle, 0}));
    }
    CHECK(stage.log.Has("warning: Asset Load[Assets/None.prefab] Failed"));
    CHECK(!FileSystemUtil::SpawnInstance("", true));
    CHECK(!FileSystemUtil::SpawnInstance(static_cast<SceneObject*>(nullptr), true));

    { // dropped silently: over the limit; listener destroyed; prefab destroyed
        Caller caller;
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true);
        caller.Ask(request);
        // Two crates are already in use from the cases above, which is more than the 1 allowed.
        request->SetLimitCheckCnt(1);
        // The temporary caller is destroyed at the end of this statement, before the request is
        // served.
        std::make_unique<Caller>()->Ask(FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true));
        SceneObject& original = stage.NewPrefab();
        caller.Ask(FileSystemUtil::SpawnInstance(&original, true));
        DestroyNow(&original);
        stage.Run(5);
        // Not even OnSign was called for the dropped requests.
        CHECK(caller.heard == "");
        CHECK(stage.Pools().GetReqCount() == 0);
        CHECK(stage.Pools().GetBalance().used == 2);
    }
}

TEST_CASE("pools: requests carry four user data slots") {
    Stage stage;
    InstanceOperiaon& request = *InstanceOperiaon::Malloc();
    request.SetUserData(1, Variable2{});
    request.SetUserData(2, stage.files.get());
    // Has no effect: the slots are numbered 0 to 3. The loop below finds 4 empty along with -1 and
    // the unused slot 0.
    request.SetUserData(4, Variable2{});
    CHECK(request.HasData(1));
    CHECK(request.HasData<Variable2>(1));
    CHECK(!request.HasData<Variable3>(1));
    CHECK(request.GetUserData<FileSystem>(2) == stage.files.get());
    for (int empty : {-1, 0, 4}) CHECK(!request.HasData(empty));
    request.SetAsync(true);
    request.SetLimitCheckCnt(4);
    // Earse drops the data and sets the limit back to -1 but leaves the async flag; Clear resets
    // that too.
    request.Earse();
    CHECK(request.IsAsync());
    CHECK(request.limitCheckCnt == -1);
    CHECK(!request.HasData(1));
    request.Clear();
    CHECK(!request.IsAsync());
    CHECK(request.isInvalid());
    InstanceOperiaon::Free(&request);
}

TEST_CASE("pools: limits count instances in use and pending requests") {
    Stage stage;
    auto* limits = Create<AInstancesLimit>();
    SceneObject& original = stage.NewPrefab();
    // A limit names its prefab by file or by instance ID. The 0 for the chest does not forbid it:
    // a chest is accepted below.
    limits->limits = {{0, "Assets/Crate.prefab", 2}, {original.InstanceId(), "", 1}, {0, "Assets/Chest.prefab", 0}};
    limits->permaentABs = {{"common"}, {""}};
    // Called by hand, as the object is created outside a scene.
    limits->OnEnable();
    AInstanceAble* crate = stage.Spawn();
    // One crate in use and this pending request make 2, so the next is refused. Once it has
    // arrived there are two in use, and the answer stays the same until one is recycled.
    CHECK(FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true));
    CHECK(!FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true));
    stage.Run(5);
    CHECK(!FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true));
    crate->Destroy();
    CHECK(FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true));
    CHECK(FileSystemUtil::SpawnInstance("Assets/Chest.prefab", true));
    CHECK(AInstancesLimit::CanInstnace(original.InstanceId()));
    CHECK(stage.Spawn(original));
    CHECK(!AInstancesLimit::CanInstnace(original.InstanceId()));
    CHECK(AInstancesLimit::IsPermanentAB("common"));
    CHECK(!AInstancesLimit::IsPermanentAB(""));
    DestroyNow(limits);
    CHECK(!AInstancesLimit::IsValid());
    // Would be the third crate, after one in use and one pending, and is accepted only because the
    // limits are gone.
    CHECK(FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true));
}

TEST_CASE("pools: keep 32 idle instances of a kind and destroy them one by one after a minute") {
    Stage stage;
    for (int i = 0; i < 33; ++i) stage.Pools().PreSpawn("Assets/Crate.prefab", true, false);
    // Waiting preloads count as well, so the number is the same before and after they are made.
    // Preloading may also exceed the 32 that are kept on return.
    CHECK(stage.Pools().GetPreSpawnStats("Assets/Crate.prefab") == 33);
    stage.Run(5);
    CHECK(stage.Pools().GetPreSpawnStats("Assets/Crate.prefab") == 33);
    std::vector<AInstanceAble*> crates;
    for (int i = 0; i < 33; ++i) crates.push_back(stage.Spawn());
    // No more than the 33 preloaded ones were made, so every spawn was served from the pool.
    CHECK(stage.Pools().GetBalance().made == 33);
    for (AInstanceAble* crate : crates) crate->Destroy();
    // The last of the 33 finds 32 idle ones and is destroyed instead of kept.
    CHECK(Text(stage.Pools().GetBalance()) == Text({0, 0, 32, 0}));
    // Stops just short of the minute; each run after it passes the limit and takes a single
    // instance.
    stage.Run(1, 59.9f);
    CHECK(stage.Pools().GetBalance().idle == 32);
    for (int left : {31, 30, 29}) {
        stage.Run(1);
        CHECK(stage.Pools().GetBalance().idle == left);
    }
    stage.Pools().ClearAllPreSpawn(5); // they time out as usual
    CHECK(stage.Pools().GetBalance().idle == 29);
    stage.Pools().ClearAllPreSpawn(0);
    CHECK(stage.Pools().GetBalance().idle == 0);
}

TEST_CASE("pools: a request made in a callback waits for the next pass") {
    Stage stage;
    stage.files->EnableCoroutines(false);
    SceneObject& original = stage.NewPrefab();
    struct Breeder : Tracked {
        SceneObject& original;
        int born = 0;
        explicit Breeder(SceneObject& original) : original(original) {}
        // Each birth asks for the next, so the chain would not end if a pass also served the
        // requests made during it.
        void Ask() { FileSystemUtil::SpawnInstance(&original, false)->OnCallback = {this, &Breeder::OnBorn}; }
        void OnBorn(InstanceOperiaon&) {
            ++born;
            Ask();
        }
    } breeder(original);
    breeder.Ask();
    for (int frame = 1; frame < 5; ++frame) {
        stage.files->Update(0.1f, true);
        // One birth for each update: the request from the callback has waited for the next pass.
        CHECK(breeder.born == frame);
    }

    // The routine continues within the frame, up to its limit.
    struct Doubter : Tracked {
        int asked = 0;
        void Ask() {
            InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Crate.prefab", false);
            request->OnSign = {this, &Doubter::OnSign};
            request->OnCallback = {this, &Doubter::OnNone};
        }
        // Gives up at once, so the answer needs no loading and many requests fit into one frame.
        void OnSign(InstanceOperiaon& request) { request.SetUsed(false); }
        void OnNone(InstanceOperiaon&) {
            ++asked;
            Ask();
        }
    } doubter;
    stage.files->EnableCoroutines(true);
    doubter.Ask();
    stage.Run(3);
    // More answers than runs, so the coroutine has served new requests within the same frame.
    CHECK(doubter.asked > 3);
}

TEST_CASE("pools: a spawn callback may shut the file system down") {
    for (bool usesRoutine : {false, true}) {
        Stage stage;
        stage.files->EnableCoroutines(usesRoutine);
        int calls = 0;
        for (int i = 0; i < 3; ++i) {
            InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Crate.prefab", false);
            request->OnCallback = {&stage, [&](InstanceOperiaon&) {
                                       ++calls;
                                       // Shuts down from inside the pass that makes this call. The
                                       // two other requests are still waiting and must not be
                                       // answered.
                                       stage.files->Shutdown();
                                   }};
        }
        stage.Run(10);
        CHECK(calls == 1);
        CHECK(!InstancePools::Current());
    }
}

TEST_CASE("pools: a request that is freed twice is pooled once") {
    InstanceOperiaon* request = InstanceOperiaon::Malloc();
    InstanceOperiaon::Free(request);
    InstanceOperiaon::Free(request);
    // Had the request been pooled twice, both calls would return the same object and both pointers
    // would delete it.
    std::unique_ptr<InstanceOperiaon> first(InstanceOperiaon::Malloc()), second(InstanceOperiaon::Malloc());
    CHECK(first != second);
}

TEST_CASE("pools: instances outlive the file system") {
    // Held by pointer, so that the stage can be destroyed inside the test while instances still
    // exist.
    auto stage = std::make_unique<Stage>();
    AInstanceAble *used = stage->Spawn(), *idle = stage->Spawn(), *late = stage->Spawn();
    used->SetColor("_Color", Color::Red);
    idle->Destroy();
    // Falls due during the Step(2) below, when the pools are already gone.
    late->DelayDestroy(1);
    FileSystemUtil::SpawnInstance("Assets/Crate.prefab", true);
    ModuleManager::getInstance().ShutDown();
    stage->files->Shutdown();
    CHECK(!InstancePools::Current());
    used->Destroy(); // destroyed, as there are no pools
    // The reference can still be taken here, as the object lasts until the step; afterwards it
    // reads as null.
    const Ref<AInstanceAble> ended = used;
    Engine::Step(2);
    CHECK(!ended);
    // This instance is made after the shutdown and has never belonged to a pool, yet colouring and
    // destroying it must work.
    AInstanceAble& own = Scenes::Active().Add("own").Add<AInstanceAble>();
    own.SetColor("_Color", Color::Red);
    stage = nullptr; // destroys the rest
}

}
