/*
 * Checks that a widget which comes back from the pool behaves like a new one. Most cases build a
 * prefab on a Stage and use it in rounds: a round first checks the authored state, then disturbs
 * the instance and gives it back with Destroy, so the next round finds whatever was left behind.
 * The instance lives on in the pool, so references to its parts remain usable after Destroy, and
 * some checks look at it while it is idle. Tweens and UI animations belong to shared managers,
 * which the cases step by hand.
 */
#include "engine/render/Image.h"
#include "engine/timeline/Director.h"
#include "engine/ui/controls/ScrollArea.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/graphics/WebView.h"
#include "Keep.h"
#include "render/lighting/CustomLightSystem.h"
#include "Stage.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/guide/GuideGuid.h"
#include "ui/input/DragableMask.h"
#include "ui/input/DragFitImage.h"
#include "ui/input/InputEvent.h"
#include "ui/input/LongPressTrigger.h"
#include "ui/input/UIPenetrate.h"
#include "ui/input/UISwapEvent.h"
#include "ui/panel/UserInterface.h"
#include "ui/tween/TweenAnimation.h"
#include "ui/tween/TweenerAlpha.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/UIAdapter.h"
#include "ui/widgets/choice/MultiSelectBtnBox.h"
#include "ui/widgets/choice/SelectToggleGroup.h"
#include "ui/widgets/choice/SingleSelectBtnMgr.h"
#include "ui/widgets/choice/UITabPage.h"
#include "ui/widgets/hud/FlyEmitterSprite.h"
#include "ui/widgets/hud/SliderLerp.h"
#include "ui/widgets/hud/UIBinders.h"
#include "ui/widgets/image/CurveFrameImage.h"
#include "ui/widgets/image/FitImage.h"
#include "ui/widgets/layout/TaskLayouts.h"
#include "ui/widgets/list/DynamicGridBoxMgr.h"
#include "ui/widgets/list/GridListBox.h"
#include "ui/widgets/list/ScrollRelays.h"
#include "ui/widgets/motion/ScaleTween.h"
#include "ui/widgets/motion/SmallTweens.h"
#include "ui/widgets/ring/CricleList.h"
#include "ui/widgets/ring/Pagers.h"
#include "ui/widgets/ring/Rotary3DList.h"
#include "ui/widgets/ring/SectorList.h"
#include "ui/widgets/text/BubbleText.h"
#include "ui/widgets/text/LinkText.h"

#include <functional>

namespace morvane {

TEST_CASE("pools: no widget keeps a callback of its last user") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    // Adds one child for each widget type. A type that is used with fillAll below has to be in
    // this list, because the result of GetInChildren is dereferenced without a check.
    for (const char* name :
        {"BanerScroll", "CricleList", "Director", "DragFitImage", "DragScrollRectListener", "DynamicGridBoxMgr",
            "FlyEmitterSprite", "GridListBox", "ImageFillAmountTween", "InputEvent", "LinkText", "ListView",
            "LongPressTrigger", "MultiSelectBtnBox", "Rotary3DList", "ScaleTween", "SectorList", "SingleSelectBtnMgr",
            "TaskRewardLayout", "TextTween", "TweenAnimation", "UISwapEvent", "UserInterface", "WebView"})
        prefab.AddChild(name).Add(*engine::TypeInfo::Find(name));
    AInstanceAble* cell = stage.Spawn(prefab);
    REQUIRE(cell);

    // Outlives the checks, so a callback that is found unset was cleared when the cell was given
    // back and not because its owner had gone.
    Tracked panel;
    std::vector<std::function<bool()>> leftovers; // each returns whether its callback is still set
    // An event that can tell whether it is empty gets a listener added, and a single callback is
    // assigned. The stored check refers to the member inside the widget itself, so it sees what
    // Destroy has done to it.
    auto fill = [&](auto& callback) {
        auto answer = [](auto&&...) {};
        if constexpr (requires { callback.IsEmpty(); }) {
            callback.Add(&panel, answer);
            leftovers.emplace_back([&] { return !callback.IsEmpty(); });
        } else {
            callback = {&panel, answer};
            leftovers.emplace_back([&] { return static_cast<bool>(callback); });
        }
    };
    // The class is deduced from the member pointers and selects the widget, so the members in one
    // call must belong to the same class.
    auto fillAll = [&]<class T, class... Callbacks>(Callbacks T::*... members) {
        T& widget = *cell->Owner().GetInChildren<T>();
        (fill(widget.*members), ...);
    };
    fillAll(&BanerScroll::ScrollAction, &BanerScroll::ClickAction);
    fillAll(&CricleList::CallBack, &CricleList::SelectedChange);
    fillAll(&Director::played, &Director::stopped);
    fillAll(&DragFitImage::OnTouchEndCallback, &DragFitImage::OnInertiaEnd);
    fillAll(&DragScrollRectListener::OnScrollBeginRoll, &DragScrollRectListener::OnScrollEndRoll);
    fillAll(&DynamicGridBoxMgr::OnShowItem, &DynamicGridBoxMgr::OnShowTitleItem);
    fillAll(&FlyEmitterSprite::OnStartCallback, &FlyEmitterSprite::OnStopCallback);
    fillAll(&GridListBox::m_FuncOnClickCallBack, &GridListBox::m_FuncOnButtonClickCallBack);
    fillAll(&ImageFillAmountTween::OnCompletedCallback, &ImageFillAmountTween::OnTweeningCallback);
    fillAll(&InputEvent::OnSwapLeft, &InputEvent::OnSwapRight, &InputEvent::OnRotationBegin, &InputEvent::OnRotation,
        &InputEvent::OnRotationEnd, &InputEvent::OnClick, &InputEvent::OnLongTimePress);
    fillAll(&ListView::onItemRender, &ListView::onItemInit, &ListView::OnInitCompletdAction);
    fillAll(&LongPressTrigger::OnLongpress, &LongPressTrigger::OnNormalClick);
    fillAll(&MultiSelectBtnBox::SelectViewAction, &MultiSelectBtnBox::UnSelectViewAction);
    fillAll(&Rotary3DList::OnSetItem, &Rotary3DList::OnDragBegin, &Rotary3DList::OnDragging, &Rotary3DList::OnDragEnd);
    fillAll(&ScaleTween::OnComplete);
    fillAll(&SectorList::CallBack, &SectorList::SelectedComplete);
    fillAll(&SingleSelectBtnMgr::SelectBtnAction);
    fillAll(&TaskRewardLayout::OnShowTaskRewardAction);
    fillAll(&TextTween::OnCompleteCallBack);
    fillAll(&TweenAnimation::completed);
    fillAll(&UISwapEvent::OnSwapLeft, &UISwapEvent::OnSwapRight);
    fillAll(&UserInterface::OnApplicationPauseCB);
    fillAll(&WebView::pageStarted, &WebView::pageFinished, &WebView::pageError);
    fill(cell->Owner().GetInChildren<WebView>()->materialDirtied);
    // This event is reached through a function, so there is no member pointer to give to fillAll.
    fill(cell->Owner().GetInChildren<LinkText>()->onHrefClick());

    cell->Destroy();
    // The captured index counts the callbacks from zero in the order in which they were filled
    // above.
    for (size_t i = 0; i < leftovers.size(); ++i) {
        CAPTURE(i);
        CHECK(!leftovers[i]());
    }
}

TEST_CASE("pools: a reused ring, marquee and tab page start over") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    SceneObject &ring = prefab.AddChild("ring"), &line = prefab.AddChild("line"), &book = prefab.AddChild("book");
    ring.Add<SectorList>().Template = &ring.AddChild("item").Add<UIText>().Owner();
    line.Add<UIText>();
    line.Add<TextTween>();
    // A reference to the component's own list, so the pages added below are part of the prefab and
    // come along with each copy.
    std::vector<UITabPage::Page>& pages = book.Add<UITabPage>().pages;
    for (const char* name : {"first", "second"})
        pages.push_back({&book.AddChild("tab").Add<EventTriggerListener>(), &book.AddChild(name).Add<UISerialized>()});

    Tracked panel;
    int ends = 0;
    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        AInstanceAble* cell = stage.Spawn(prefab);
        REQUIRE(cell);

        auto& fan = *cell->Owner().GetInChildren<SectorList>();
        // Opens the ring with item 1 of three selected. The first use leaves item 2 selected,
        // which the second must not see.
        fan.Init(3, 1, {&panel, [](auto&&...) {}});
        stage.Run(5);
        CHECK(fan.CurrentSelectId() == 1);
        fan.SelectedIndex(2);

        const UITabPage::Page& second = cell->Owner().GetInChildren<UITabPage>()->pages[1];
        // The first use ends with this page open, so in the second round this tells whether the
        // choice of tab was reset.
        CHECK(!second.page->Owner().IsActiveSelf());
        second.tab->onClick.Raise(&second.tab->Owner(), second.tab->param);
        CHECK(second.page->Owner().IsActiveSelf());

        auto& marquee = *cell->Owner().GetInChildren<TextTween>();
        const UIRect& place = UIRect::Of(marquee.Owner());
        // The first use is cut off with the text moved to the left, so the second finds zero only
        // if the position was put back.
        CHECK(place.AnchoredPosition().x == 0);
        marquee.Init(100);
        marquee.OnCompleteCallBack = {&panel, [&ends](TextTween*) { ++ends; }};
        marquee.Run("closed on Sunday", 1);
        // Two short frames move the text without letting it finish, so that the cell is given back
        // in the middle of a run.
        stage.Run(2, 0.02f);
        CHECK(place.AnchoredPosition().x < 0);

        cell->Destroy();
        // Giving the cell back must still raise the end callback of the unfinished run, and just
        // once: one end after the first use, two after the second.
        CHECK(ends == use);
    }
}

TEST_CASE("pools: a widget does not keep the colour that a tween of its last panel has left on it") {
    Stage stage;
    SceneObject &prefab = stage.NewPrefab(), &panel = Scenes::Active().Add("panel");
    prefab.AddChild("icon").Add<UIImage>().SetColor(Color::Green);
    auto& tweens = VeskTweenerManager::getInstance();
    // The tween is aimed at the panel and not at the icon. It reaches the icon because the cell is
    // put under the panel before the tween is added.
    VeskTweenerParam tint(&panel, 0.1f, {}, {1, 0, 0, 1}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    tint.property = ETweenPropertyType::Color;

    // The second round shows whether the colour is put back, and the third whether that still
    // works for an instance that has been reused before.
    for (int use = 1; use <= 3; ++use) {
        CAPTURE(use);
        AInstanceAble* cell = stage.Spawn(prefab);
        REQUIRE(cell);
        const UIImage& icon = *cell->Owner().GetInChildren<UIImage>();
        CHECK(icon.GetColor() == Color::Green);

        cell->SetParent(&panel.GetTransform());
        tweens.addTween(tint, 0);
        // 200 milliseconds are more than the 0.1 seconds of the tween, so it is over when the cell
        // is given back: there is no running tween left that could still undo the colour.
        tweens.update(200);
        CHECK(icon.GetColor() == Color::Red);
        cell->Destroy();
    }
}

TEST_CASE("pools: an idle widget is cut off from what its last panel has connected it to") {
    struct Logic : Tracked, IUIEventLogic {
        bool ExcudeEvent(Transform&, UIEventType, const UIEventData&) override { return true; }
    } logic;
    Stage stage;
    SceneObject &prefab = stage.NewPrefab(), &panel = Scenes::Active().Add("panel");
    prefab.Add<UIImage>();
    prefab.Add<UIPenetrate>();
    prefab.Add<Toggle>();
    prefab.Add<UserInterface>();
    // The number makes the widget findable from anywhere, which is a connection too: the lookup
    // must give the copy in use and nothing while that copy is idle.
    prefab.Add<Guide::GuideGuid>().Guid = 77;
    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        const SceneObject& cell = stage.Spawn(prefab)->Owner();
        // These three were connected at the end of the first round, so in the second they show
        // whether the pool has cut the ties. The panel and the logic are alive throughout, so the
        // ties cannot have ended by themselves.
        CHECK(!cell.Get<UIPenetrate>()->TriggerGo());
        CHECK(!cell.Get<Toggle>()->Group());
        CHECK(!cell.Get<UserInterface>()->GetEventLogic());
        CHECK(Guide::GuideGuidUtl::FindGuide(77) == cell.Get<Guide::GuideGuid>());

        cell.Get<UIPenetrate>()->TriggerGo(&panel);
        cell.Get<Toggle>()->SetGroup(&panel.GetOrAdd<ToggleGroup>());
        cell.Get<UserInterface>()->SetEventLogic(&logic);
        cell.Get<AInstanceAble>()->Destroy();
        // The guide still exists inside the idle instance, so it has to be taken out of the lookup
        // when it is given back and put in again at the next spawn.
        CHECK(!Guide::GuideGuidUtl::FindGuide(77));
    }
}

TEST_CASE("pools: a reused widget shows what a new one shows") {
    Stage stage;
    const SceneObject& canvas = Scenes::Active().Add("canvas").Add<Canvas>().Owner();
    Sprite& sprite = Keep(*Create<Sprite>());
    sprite.texture = &Keep(Texture2D::Make("picture", Image(100, 50)));
    sprite.rect = {0, 0, 100, 50};

    SceneObject &prefab = stage.NewPrefab(), &list = prefab.AddChild("list"), &choice = prefab.AddChild("choice");
    prefab.Add<FitImage>().SetSprite(&sprite);
    auto& spark = prefab.AddChild("spark").Add<CurveFrameImage>();
    // Both curves start at 0, so playing them takes alpha and scale away from the 1 that a new
    // widget shows, and the next use has to find 1 again.
    spark.aplha = spark.scale = {{0, 0}, {1, 1}};
    spark.vFrames.resize(1);
    list.Add<UIImage>();
    list.Add<ScrollArea>().SetContent(&UIRect::Of(list.AddChild("content")));
    prefab.AddChild("bar").Add<UIImage>().Owner().Add<ImageFillAmountTween>().Value = 10;
    auto& health = prefab.AddChild("health").Add<SliderLerp>();
    health.FrontSlider = &prefab.AddChild("front").Add<UIImage>();
    health.BackSlider = &prefab.AddChild("back").Add<UIImage>();
    health.BackSlider->SetImageType(ImageType::Filled);
    health.ShieldSlider = &prefab.AddChild("shield").Add<UIImage>();
    // An empty shield is authored as zero width. The use gives it a value, and the width must be
    // zero again afterwards.
    health.ShieldSlider->GetRect().SetSizeDelta({});
    health.LerpSpeed = 0.5f;
    prefab.AddChild("bubble").Add<BubbleText>().label = &prefab.AddChild("words").Add<UIText>();
    prefab.AddChild("popIn").Add<ScaleTween>().PlayDelay = 0.5f;
    prefab.AddChild("handle").Add<DragableMask>().Init(true, -100, 100);
    // Hidden in the prefab and switched on by choosing index 0, so a choice that survives the pool
    // shows up as an active object.
    SceneObject& lit = choice.AddChild("lit", false);
    auto& toggles = choice.Add<SelectToggleGroup>();
    toggles.defaultIndex = -1;
    toggles.ToggleGroups = {{0, {{{}, &lit, SelectToggleGroup::EToggleType::Active, 1, 0}}}};

    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(&prefab, true);
        // The parent is set before the request is served, so the instance arrives under the canvas
        // and its first placement already takes place there.
        request->pByParent = &canvas.GetTransform();
        AInstanceAble* cell = stage.Await(request);
        REQUIRE(cell);
        const UIRect& place = UIRect::Of(cell->Owner());
        // A tolerance is used because the place comes out of a calculation and may differ from
        // zero by rounding.
        CHECK(Length(place.AnchoredPosition()) < 1e-3f);

        auto& sparkle = *cell->Owner().GetInChildren<CurveFrameImage>();
        CHECK(sparkle.GetColor().a == 1);
        CHECK(sparkle.GetTransform().LocalScale() == Vector3::One);
        sparkle.Play();

        auto& fill = *cell->Owner().GetInChildren<ImageFillAmountTween>();
        CHECK(fill.Value == 10);
        CHECK(fill.Owner().Get<UIImage>()->FillAmount() == 1);
        // Sends the value away from the authored 10 and lets the tween work during the frames
        // below; the next use must find 10 and a full image again.
        fill.Max = fill.Cur = 100;
        fill.SetTweenMode(true);
        fill.SetEnable(true);

        auto& bar = *cell->Owner().GetInChildren<SliderLerp>();
        CHECK(bar.FrontSlider->FillAmount() == 1);
        CHECK(bar.BackSlider->FillAmount() == 1);
        CHECK(bar.ShieldSlider->GetRect().Size().x == 0);
        CHECK(bar.LerpSpeed == 0.5f);
        // Disturbs the bars, which a use must find full and with an empty shield.
        bar.SetValue(0.2f, 1, false);
        bar.SetShieldValue(0.5f, false);

        auto& bubble = *cell->Owner().GetInChildren<BubbleText>();
        CHECK(bubble.GetTransform().LocalScale() == Vector3::One);
        bubble.Clear();
        auto& popIn = *cell->Owner().GetInChildren<ScaleTween>();
        CHECK(popIn.PlayDelay == 0.5f);
        popIn.Stop();
        auto& handle = *cell->Owner().GetInChildren<DragableMask>();
        CHECK(handle.GetTransform().LocalPosition().x == 0);
        // A drag of 50 lies within the range of -100 to 100, so the handle follows it in full. It
        // is left at 50, where the next use expects 0.
        PointerData drag;
        drag.delta = {50, 0};
        handle.OnBeginDrag(drag);
        handle.OnDrag(drag);
        CHECK(handle.GetTransform().LocalPosition().x == 50);

        auto& area = *cell->Owner().GetInChildren<ScrollArea>();
        CHECK(area.Content()->AnchoredPosition().y == 0);
        auto& group = *cell->Owner().GetInChildren<SelectToggleGroup>();
        CHECK(!group.Owner().Find("lit")->IsActiveSelf());
        group.SetSelect(0);
        // Lets the effects that were started above change the widgets before the cell is given
        // back.
        stage.Run(3);
        area.Content()->SetAnchoredPosition({0, 250});
        // Makes sure that there is geometry to lose, since otherwise the check after Destroy would
        // prove nothing.
        CHECK(!bar.BackSlider->Mesh().Triangles().empty());
        cell->Destroy();
        // An idle widget must not hold on to the triangles it was last drawn with.
        CHECK(bar.BackSlider->Mesh().Triangles().empty());
    }
}

TEST_CASE("pools: a reused widget is placed and sized like a new one, whatever place it had") {
    Stage stage;
    UIRect& panel = UIRect::Of(Scenes::Active().Add("panel"));
    panel.SetSizeDelta({800, 600});
    // This margin is shared by all adapters, so it is changed during the case and set back to zero
    // at its end.
    UIAdapter::AdapterLeft = 20;
    auto barOf = [](const UIRect& widget) -> UIRect& { return UIRect::Of(*widget.Owner().Children()[0]); };
    for (const std::string part :
        {"UIImage", "UIAdapter", "JumpLoopAnimation"}) { // the last two shape it when they wake
        CAPTURE(part);
        // Added inactive, so that the adapter or the animation on it does not wake and reshape the
        // authored place.
        SceneObject& prefab = panel.Owner().AddChild("template", false); // its place depends on the panel's size
        prefab.Add(*engine::TypeInfo::Find(part));
        UIRect& authored = UIRect::Of(prefab);
        authored.SetAnchors({0, 1}, {0, 1});
        authored.SetPivot({0, 1});
        authored.SetSizeDelta({100, 40});
        authored.SetAnchoredPosition({30, -10});
        UIRect::Of(prefab.AddChild("bar")).Owner().Add<UIAdapter>();

        // Spawns a copy under the panel, shifts it by the given amount and then wakes it. A zero
        // shift gives the authored place.
        auto spawn = [&](const Vector2& move) {
            InstanceOperiaon* request = FileSystemUtil::SpawnInstance(&prefab, true);
            request->SetByParent(&panel);
            AInstanceAble* widget = stage.Await(request);
            REQUIRE(widget);
            UIRect& rect = UIRect::Of(widget->Owner());
            rect.SetAnchoredPosition(rect.AnchoredPosition() + move);
            // Woken after the shift, so a part that shapes its place on waking starts from where
            // the widget was put.
            widget->Owner().SetActive(true);
            return &rect;
        };
        UIRect* used = spawn({200, 100});
        stage.Run(5);
        // Changes pivot, anchors and offsets together, so that no part of the authored layout is
        // left to help the pool put it back.
        used->SetPivot({0.5f, 0.5f});
        used->SetAnchors({0, 0}, {1, 1});
        used->SetOffsets({}, {});
        used->Owner().Get<AInstanceAble>()->Destroy();
        // The reused widget must go by the present margin and not by the one it woke with first.
        // The margin is 20 and then 25 in the first round, 25 and 30 in the second, 30 and 35 in
        // the third.
        UIAdapter::AdapterLeft += 5; // the phone has been turned

        // The comparison means something only if this is the instance that was stretched, so the
        // identity is checked first.
        CHECK(spawn({}) == used);
        const auto corners = used->WorldCorners(), barCorners = barOf(*used).WorldCorners();
        // The used widget is still out, so the pool has to make a new one, which serves as the
        // model for the comparison.
        const UIRect* fresh = spawn({});
        CHECK(fresh != used);
        CHECK(corners == fresh->WorldCorners());
        CHECK(barCorners == barOf(*fresh).WorldCorners());
        CHECK(used->AnchorMin() == fresh->AnchorMin());
        CHECK(used->AnchorMax() == fresh->AnchorMax());
        CHECK(used->Pivot() == fresh->Pivot());
    }
    UIAdapter::AdapterLeft = 0;
}

// Makes this the only UI animation, with the id 1.
static UIAnimatorFactory& UseAnimation(const UIAnimatorParameter& parameter) {
    auto group = std::make_shared<UIAnimatorGroupData>();
    group->nID = 1;
    group->Parameters = {parameter};
    UIAnimatorAssets& assets = Keep(*Create<UIAnimatorAssets>());
    assets.animations = {group};
    auto& animations = UIAnimatorFactory::getInstance();
    animations.Init(&assets, true);
    return animations;
}

TEST_CASE("pools: a tween and a UI animation of the last panel end with the widget's use") {
    UIAnimatorParameter rise;
    rise.type = UIAnimatorElementType::POSITION;
    rise.bFirstParent = true;
    rise.to = {0, 100};
    rise.time = 2;
    UIAnimatorFactory& animations = UseAnimation(rise);

    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    prefab.AddChild("icon").Add<UIImage>();
    prefab.AddChild("label").Add<UIImage>();
    auto& tweens = VeskTweenerManager::getInstance();
    Tracked panel;
    int ends = 0;
    // The tween manager takes the whole time in milliseconds at once, the animations take it in
    // slices of 0.05 seconds: 500 becomes one update and ten slices.
    auto pass = [&](int milliseconds) {
        tweens.update(milliseconds);
        for (; milliseconds > 0; milliseconds -= 50) animations.Update(0.05f);
    };

    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        AInstanceAble* cell = stage.Spawn(prefab);
        REQUIRE(cell);
        Transform &icon = cell->Owner().Find("icon")->GetTransform(),
                  &label = cell->Owner().Find("label")->GetTransform();
        // Half a second passes before anything is started, so an effect left from the round before
        // would have moved the parts by now.
        pass(500);
        CHECK(icon.LossyScale() == Vector3::One);
        CHECK(label.Position() == cell->GetPosition());

        // Grows from 0 to 1 in two seconds, so after the 500 milliseconds below the scale is 0.25.
        VeskTweenerParam grow(&icon, 2, {}, {1, 1, 1}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
        grow.property = ETweenPropertyType::Scale;
        grow.listerner.Add(
            {&panel, [&](const VeskTweenerParam&, ETweenStatus status) { ends += status == ETweenStatus::Complete; }});
        tweens.addTween(grow, 0);
        animations.CreatePlayAble(1, &label)->Start(true);
        pass(500);
        CHECK(icon.LossyScale().x == doctest::Approx(0.25));
        CHECK(label.Position().y > cell->GetPosition().y);
        // Both effects are a quarter through, so they have to be ended by the return of the cell
        // and not by their own time.
        cell->Destroy();
    }
    // Longer than the two seconds of either effect, so anything still running would come to its
    // end here.
    pass(3000);
    CHECK(ends == 2); // both end callbacks have run
    CHECK(!tweens.IsTweening());
}

TEST_CASE("pools: health bars, lights and coins do not go to the next user of the model that they followed") {
    Stage stage;
    SceneObject& canvas = Scenes::Active().Add("canvas").Add<Canvas>().Owner();
    AInstanceAble* hero = stage.Spawn();
    REQUIRE(hero);
    hero->SetPosition({5, 0, 0});

    // Added inactive and switched on after its target is set, so that it wakes with something to
    // follow.
    auto& bar = canvas.AddChild("bar", false).Add<UIBinderTransform>();
    bar.binderTrans = &UIRect::Of(hero->Owner().AddChild("head"));
    bar.Owner().SetActive(true);
    auto& rig = Scenes::Active().Add("rig").Add<CustomLightSystem>();
    CustomLightSystem::SetFollow(&hero->GetTransform());
    auto& coins = canvas.AddChild("coins").Add<FlyEmitterSprite>();
    coins.Spawn = {};
    coins.Life = {0.2f, 0, 0};
    // Sends three coins towards the same target that the bar follows.
    coins.FlyTo(bar.binderTrans.Get(), 10, 3);
    stage.Run(5);
    CHECK(bar.GetTransform().Position().x == 5);
    CHECK(rig.GetTransform().Position().x == 5);
    CHECK(coins.Particles().size() == 3);

    // The bar is hidden while the hero is given back, so it must find out about the loss when it
    // is shown again.
    bar.Owner().SetActive(false);
    hero->Destroy();
    // The pool returns the same object, so a follower cannot tell by the object being alive that
    // its model has gone: it would jump to 70 with the new user.
    REQUIRE(stage.Spawn() == hero);
    hero->SetPosition({70, 0, 0});
    bar.Owner().SetActive(true);
    stage.Run(5);
    // The bar and the rig stay at 5, where they last saw their model, and the coins, which have
    // lost their target, are gone.
    CHECK(bar.GetTransform().Position().x == 5);
    CHECK(rig.GetTransform().Position().x == 5);
    CHECK(coins.Particles().empty());
}

TEST_CASE("pools: a part that stayed hidden during a use keeps its authored values") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    auto& part = prefab.AddChild("part", false).Add<UIImage>().Owner();
    part.Add<ImageFillAmountTween>().Value = 10;
    part.Add<BubbleText>();
    part.Add<ScaleTween>().PlayDelay = 0.5f;
    // In the first round the part is never shown, so it may never have woken and noted its
    // authored values. Giving it back must not overwrite them with empty ones, which the second
    // round, where it is shown, would reveal.
    for (const bool isShown : {false, true}) {
        AInstanceAble* cell = stage.Spawn(prefab);
        REQUIRE(cell);
        SceneObject& copy = *cell->Owner().Find("part");
        copy.SetActive(isShown);
        // Checked after the switch, so that in the second round the values are also those that the
        // part has once it is awake.
        CHECK(copy.Get<ImageFillAmountTween>()->Value == 10);
        CHECK(copy.GetTransform().LocalScale() == Vector3::One);
        CHECK(copy.Get<ScaleTween>()->PlayDelay == 0.5f);
        cell->Destroy();
    }
}

TEST_CASE("pools: an effect whose end gives the widget back leaves nothing to its next user") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    SceneObject &icon = prefab.AddChild("icon"), &popIn = prefab.AddChild("popIn");
    icon.Add<UIImage>();
    icon.Add<TweenerAlpha>().from = 1;
    popIn.Add<ScaleTween>().PlayDelay = 0.25f;

    Tracked panel;
    AInstanceAble* cell = nullptr;
    // Starts a one-second tween on the icon that gives the cell back from its own end callback.
    // The manager is still busy with the tween at that moment and must not write its last value
    // into the icon once the pool has reset it.
    auto tween = [&](ETweenPropertyType property) {
        VeskTweenerParam vanish(&cell->Owner().Find("icon")->GetTransform(), 1, {1, 1, 1}, {}, EEaseType::VESK_LINEAR,
            EQuationType::VESK_EASE_IN, 0);
        vanish.property = property;
        vanish.listerner.Add({&panel, [&](const VeskTweenerParam&, ETweenStatus status) {
                                  if (status == ETweenStatus::Complete) cell->Destroy();
                              }});
        VeskTweenerManager::getInstance().addTween(vanish, 0);
    };
    const Callback<> giveBack{&panel, [&] { cell->Destroy(); }};
    // The last entry does nothing. Its round is there to check what the scale tween of the round
    // before has left.
    const std::function<void()> effects[] = {
        [&] { tween(ETweenPropertyType::Alpha); },
        [&] { tween(ETweenPropertyType::Scale); },
        [&] { tween(ETweenPropertyType::Position); },
        [&] { cell->Owner().GetInChildren<TweenerAlpha>()->Play(giveBack); },
        [&] {
            auto& scale = *cell->Owner().GetInChildren<ScaleTween>();
            scale.OnComplete = giveBack;
            scale.Play();
        },
        [] {},
    };
    for (size_t i = 0; i < std::size(effects); ++i) {
        CAPTURE(i);
        cell = stage.Spawn(prefab);
        REQUIRE(cell);
        const SceneObject& copy = *cell->Owner().Find("icon");
        // These checks cover what any of the effects may change, whichever of them ran in the
        // round before.
        CHECK(copy.Get<UIImage>()->GetColor().a == 1);
        CHECK(copy.GetTransform().LocalScale() == Vector3::One);
        CHECK(copy.GetTransform().LocalPosition() == Vector3());
        CHECK(cell->Owner().GetInChildren<ScaleTween>()->PlayDelay == 0.25f);

        effects[i]();
        // The loop gives the tweens 40 times 50 milliseconds, two seconds, which is more than the
        // one second they take. The other effects move with the frames of the stage.
        for (int frame = 0; frame < 40; ++frame) {
            stage.Run(1);
            VeskTweenerManager::getInstance().update(50);
        }
        // The effects must have given the cell back themselves, except for the empty last one,
        // whose cell is still in use.
        CHECK(cell->IsRecyled() == (i + 1 < std::size(effects)));
    }
}

TEST_CASE("pools: several effects on one widget are all undone, whatever has happened to the instance around it") {
    Stage stage;
    SceneObject& prefab = stage.NewPrefab();
    // Called for what it does to the object and not for its result: the root gets a UIRect, which
    // the rounds below resize.
    UIRect::Of(prefab);
    SceneObject& icon = prefab.AddChild("icon");
    icon.Add<UIImage>();
    icon.Add<AlphaGroup>();
    // The curve ends at 1.3 and not at 1, so the scale is still wrong after the animation has
    // finished and has to be put back.
    icon.Add<ScaleTween>().ScaleCurve = {{0, 0.2f}, {0.1f, 1.3f}};
    auto& fades = icon.Add<TweenerGroup>();
    fades.nUseIndex = -1;
    fades.Groups.resize(1);
    fades.Groups[0].Propertys.resize(1);
    fades.Groups[0].Propertys[0].property = ETweenPropertyType::Alpha;
    fades.Groups[0].Propertys[0].to = {0.5f};
    // Anchored to the corner of the root, so the place of the icon depends on the root's size,
    // which changes around the return to the pool.
    UIRect::Of(icon).SetAnchors({1, 1}, {1, 1});

    // Adds a tween of 0.1 seconds and lets a whole second pass, so it has finished before the next
    // one starts. The effects therefore pile up, each beginning with what the former ones have
    // left.
    auto tween = [](Transform& transform, ETweenPropertyType property, const VeskTweenerProperty& to) {
        VeskTweenerParam param(&transform, 0.1f, {}, to, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
        param.property = property;
        VeskTweenerManager::getInstance().addTween(param, 0);
        VeskTweenerManager::getInstance().update(1000);
    };
    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        AInstanceAble* cell = stage.Spawn(prefab);
        REQUIRE(cell);
        UIRect &root = UIRect::Of(cell->Owner()), &part = UIRect::Of(*cell->Owner().Find("icon"));
        CHECK(part.AnchoredPosition() == Vector2());
        CHECK(part.LocalScale() == Vector3::One);
        CHECK(Length(part.LocalEulerAngles()) < 1e-3f);
        CHECK(part.Owner().Get<AlphaGroup>()->alpha == 1);

        // The root is turned while the effects run and turned back before the return, so a
        // rotation of the icon remembered in world terms would come back 30 degrees off.
        root.SetLocalEulerAngles({0, 0, 30});
        tween(part, ETweenPropertyType::Position, {5, 5});
        tween(part, ETweenPropertyType::Rotate, {0, 0, 90});
        tween(part, ETweenPropertyType::Scale, {2, 2, 2});
        // This one fades the root, so the alpha below it is touched from outside the icon as well
        // as by the icon's own group.
        tween(root, ETweenPropertyType::Alpha, {0.3f});
        part.Owner().Get<ScaleTween>()->Play();
        part.Owner().Get<TweenerGroup>()->ForcePlay(0);
        stage.Run(10);
        // The size differs between the effects, the return and the time after it. A place
        // remembered as a distance from the root's centre would be wrong then, while the anchored
        // position stays zero.
        root.SetSizeDelta({300, 300});
        root.SetLocalEulerAngles({});
        cell->Destroy();
        root.SetSizeDelta({100, 100});
    }
}

TEST_CASE("pools: endless effects and a press end with the widget's use") {
    UIAnimatorParameter rise;
    rise.type = UIAnimatorElementType::POSITION;
    rise.bFirstParent = true;
    rise.time = 1;
    // Loop 0 repeats without end, here and for the tween below, so nothing but the return of the
    // widget can stop them.
    rise.loop = 0;
    UIAnimatorFactory& animations = UseAnimation(rise);

    Stage stage;
    SceneObject &prefab = stage.NewPrefab(), &target = Scenes::Active().Add("target");
    prefab.AddChild("area").Add<UIImage>().Owner().Add<UIPenetrate>();
    AInstanceAble* cell = stage.Spawn(prefab);
    REQUIRE(cell);

    auto& area = *cell->Owner().GetInChildren<UIPenetrate>();
    VeskTweenerParam breathe(&area, 1, {1, 1, 1}, {2, 2, 2}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    breathe.property = ETweenPropertyType::Scale;
    breathe.loop = 0;
    auto& tweens = VeskTweenerManager::getInstance();
    tweens.addTween(breathe, 0);
    // Held by a Ref, which turns empty when the animation is gone, so its end can be seen from
    // here.
    const Ref<UIAnimatorPlayable> animation = animations.CreatePlayAble(1, &area.GetTransform());
    animation->Start(true);
    // Fifty frames of 50 milliseconds make 2.5 seconds, more than two runs of either effect, which
    // both last one second.
    auto pass = [&] {
        for (int frame = 0; frame < 50; ++frame) {
            tweens.update(50);
            animations.Update(0.05f);
        }
    };

    area.TriggerGo(&target);
    PointerData press;
    // The press shrinks the target, which lies outside the cell, to 0.9 and is never released by a
    // pointer event.
    area.OnPointerDown(press);
    pass();
    CHECK(tweens.IsTweening());
    CHECK(animation);
    CHECK(target.GetTransform().LossyScale().x == doctest::Approx(0.9));

    // The return has to stand in for the missing release: the target goes back to its full size
    // although it is not part of what the pool resets.
    cell->Destroy();
    pass();
    CHECK(!tweens.IsTweening());
    CHECK(!animation);
    CHECK(target.GetTransform().LossyScale().x == 1);
}

}
