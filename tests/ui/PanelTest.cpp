/*
 * Checks the parts from which panels and widgets are made, on bare scene objects or on a Stage
 * with its own canvas rather than in a whole game. Panels are read from JSON or put together by
 * hand, and then asked for widgets, event data, parameters and sizes. Clicks come from a simulated
 * player, or go straight to the listener where the state of the pointer has to be exact.
 * Components are often compared by address, because the right one must be found and not just one
 * of a fitting class.
 */
#include "../engine/ui/Stage.h"
#include "core/Variables.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneText.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/text/UIText.h"
#include "framework/instance/ATransformRef.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/panel/PanelData.h"
#include "ui/panel/UserInterface.h"
#include "ui/widgets/image/FitImage.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
// Counts the calls of Destroy and does nothing else, which shows whether a set of parameters
// destroys an object that it merely refers to.
class DestroyCounter : public Component {
    TYPE(DestroyCounter, Component)
public:
    int destroys = 0;
    void Destroy() override { ++destroys; }
};
REGISTER(DestroyCounter)

SceneObject& Read(const char* text) {
    std::vector<SceneObject*> objects;
    const std::string error = ReadSceneObjects(text, objects);
    REQUIRE(error == "");
    // The tests get a clone, and the object that was read is destroyed at once. References in the
    // JSON therefore have to point into the copy, or the lookups would miss.
    SceneObject& object = objects[0]->Clone();
    DestroyNow(objects[0]);
    return object;
}
}

TEST_CASE("panels: widgets are found by name and class") {
    SceneObject& panel = Read(R"([{"name": "panel", "components": [{"type": "UISerialized",
        "Widgets": [
            {"widget": "panel/a:UIText"},
            {"widget": "panel/a:Button", "fastName": "key"},
            {"widget": "panel/b:UIRawImage", "fastName": "key"},
            {"widget": "panel/b:FitRawImage", "fastName": "picture"},
            {"widget": "panel/b:UIRawImage", "fastName": "picture"},
            {}],
        "Elements": ["panel/a", "panel/b", "panel/more/a"],
        "UIEventDatas": [{"animationID": 3}, null]}],
        "children": [
            {"name": "a", "components": [{"type": "UIText"}, {"type": "Button"}]},
            {"name": "b", "components": [{"type": "FitRawImage"}, {"type": "UIRawImage"}]},
            {"name": "more", "children": [{"name": "a"}]}]}])");
    auto& widgets = *panel.Get<UISerialized>();
    // In the JSON, b has its FitRawImage before its UIRawImage. Below they are its components 1
    // and 2.
    SceneObject &a = *panel.Find("a"), &b = *panel.Find("b");
    // This row has no fastName, so it is found under the name of its object.
    CHECK(widgets.GetWidget<UIText>("a") == a.Get<UIText>());
    CHECK(!widgets.GetWidget<UIImage>("a"));
    CHECK(!widgets.GetWidget<UIText>("panel"));
    CHECK(widgets.GetWidget<Button>("key") == a.Get<Button>());
    // Two rows are called "key". The Button is no Graphic, so the search goes on to the UIRawImage
    // of b.
    CHECK(widgets.GetWidget<Graphic>("key") == b.Components()[2]);
    // An exact class match wins over a derived class that is listed earlier.
    CHECK(widgets.GetWidget<UIRawImage>("picture") == b.Components()[2]);
    // No row is exactly a Graphic, so the first one of a derived class counts, which is the
    // FitRawImage.
    CHECK(widgets.GetWidget<Graphic>("picture") == b.Components()[1]);

    // The index is the position of the row in Widgets. A component that is listed under another
    // class gives -1, like one that is not listed.
    CHECK(widgets.GetIndex<Button>(a.Get<Button>()) == 1);
    CHECK(widgets.GetIndex<UIText>(a.Get<Button>()) == -1);
    CHECK(!widgets.IsExist<Component>(&a.GetTransform()));
    widgets.SetWidget<Toggle>(1, a.Get<Button>()); // Not a Toggle, so the entry is cleared.
    CHECK(!widgets.IsExist<Button>(a.Get<Button>()));
    CHECK(widgets.GetWidget<Button>("key")); // The name index is unchanged.

    CHECK(widgets.Find("a") == &a); // The first of that name.
    CHECK(!widgets.Find("c"));
    // The event type is the index into UIEventDatas, with Show at 0. An empty slot and a type
    // beyond the two slots both give null.
    CHECK(widgets.GetEventData(UIEventType::Show)->animationID == 3);
    CHECK(!widgets.GetEventData(UIEventType::Hide));
    CHECK(!widgets.GetEventData(UIEventType::MoveIn));
    widgets.Hidden();
    CHECK(!panel.IsActiveSelf());
    DestroyNow(&panel);
}

TEST_CASE("panels: show and hide events are passed to the event logic") {
    struct Logic : Tracked, IUIEventLogic {
        std::string played;
        // Agrees only to animations other than 0, so the results below show whether the panel
        // hands on the answer of its logic.
        bool ExcudeEvent(Transform&, UIEventType eventType, const UIEventData& uiEvent) override {
            played += std::to_string(static_cast<int>(eventType)) + ":" + std::to_string(uiEvent.animationID) + " ";
            return uiEvent.animationID != 0;
        }
    } logic;
    SceneObject& object = Scenes::Active().Add("panel");
    auto& panel = object.Add<UserInterface>();
    panel.UIEventDatas = {UIEventData(), std::nullopt, UIEventData()};
    panel.UIEventDatas[0]->animationID = 5;
    // Slot 0 has data, but without a logic nothing can play it, so the answer is false.
    CHECK(!panel.OnShow());
    panel.SetEventLogic(&logic);
    CHECK(panel.OnShow());
    CHECK(!panel.OnHide());
    CHECK(!panel.OnMoveOut());
    CHECK(!panel.OnMoveIn());
    // An event without data does not reach the logic. The default data in slot 2 does, but its
    // animation 0 makes the answer false.
    CHECK(logic.played == "0:5 2:0 ");
    panel.Hidden();
    // Unlike the table in the test above, this panel stays active when it is hidden.
    CHECK(object.IsActiveSelf());
    DestroyNow(&object);
}

TEST_CASE("widgets: authored parameters fill the free slots") {
    UIParamArgv authored;
    authored.strParam = "door";
    authored.intParam = 7;
    authored.floatParam = 0.5f;
    for (auto flag : {EParamArgvFlag::String, EParamArgvFlag::Int, EParamArgvFlag::Float}) authored.SetFlag(flag, true);
    UIRuntimeParamArgvs params;
    // Each kind of value has its own slot. Nothing was authored for param2, so it stays empty and
    // the int does not move up into it.
    params.FillParam(authored);
    CHECK(params.param1.Get<VariableString>()->strValue == "door");
    CHECK(!params.param2);
    CHECK(params.param3.Get<Variable1>()->intVal == 7);
    CHECK(params.param4.Get<Variable1>()->floatVal == 0.5f);

    // The starting values differ from the expected ones, so a getter that reports success without
    // writing is caught.
    int integer = 0;
    float fraction = 1;
    std::string text;
    Object* object = nullptr;
    UserData any;
    CHECK(params.GetInt(integer));
    CHECK(integer == 7);
    CHECK(params.GetFloat(fraction));
    // The getter takes param3, which comes before the 0.5 in param4. The bits of 7 make 7 times
    // the smallest float, about 1e-44.
    CHECK(fraction < 1e-30f); // The integer's bits, read as a float.
    CHECK(params.GetString(text));
    CHECK(text == "door");
    CHECK(!params.GetObj(object));
    CHECK(params.GetUserData(any));
    // The first slot that is set wins.
    CHECK(any == params.param1);

    // The text is still "door", but without its flag it is left out. The int and the float keep
    // their flags and are left out because of their values, so no slot is filled.
    authored.SetFlag(EParamArgvFlag::String, false);
    authored.intParam = 0;
    authored.floatParam = 0.01f; // Too small to count as set.
    UIRuntimeParamArgvs none;
    none.FillParam(authored);
    CHECK(!none.GetUserData(any));
}

TEST_CASE("widgets: destroying the parameters leaves an authored object alone") {
    auto& shared = Scenes::Active().Add("shared").Add<DestroyCounter>();
    UIRuntimeParamArgvs params;
    params.param1 = &shared;

    // The parameters only refer to the component, which belongs to the scene. They must let go of
    // it without calling its Destroy.
    params.Destroy();
    CHECK(shared.destroys == 0);
    CHECK_FALSE(params.param1);
}

TEST_CASE("widgets: a click reaches the game's code, unless the finger has dragged") {
    Stage stage;
    ::Player player;
    auto& image = stage.Add<UIImage>({-50, -50, 100, 100});
    auto& listener = *EventTriggerListener::Get(&image);
    // The first call adds the listener and later ones return it, so all handlers for the image
    // meet in one place.
    CHECK(EventTriggerListener::Get(&image) == &listener);
    std::string heard;
    // The text grows through the whole test and also records the order: onClickEvent is raised
    // before onClick.
    listener.onClickEvent.Add(&listener, [&](SceneObject*, EventData&, auto&) { heard += "event "; });
    listener.onClick.Add(&listener, [&](SceneObject* object, auto&) { heard += object->Name() + " "; });
    player.Click({0, 0});
    CHECK(heard == "event UIImage ");

    // With an agent set, onClick names that object, here the root called "canvas", in place of the
    // one that was clicked.
    listener.paramArgvs.agentTrigger = &stage.root;
    player.Click({0, 0});
    CHECK(heard == "event UIImage event canvas ");

    PointerData pointer;
    pointer.isDragging = true;
    pointer.position = {0.05f, 0};
    // A direct call gives exact control over the drag. At 0.05 the click still counts, and at 0.1
    // it no longer does.
    listener.OnPointerClick(pointer);
    CHECK(heard == "event UIImage event canvas event canvas ");
    pointer.position = {0.1f, 0};
    listener.OnPointerClick(pointer);
    CHECK(heard == "event UIImage event canvas event canvas ");
}

TEST_CASE("full-screen images: are sized by their fit type") {
    using enum EFitScreenType;
    struct {
        EFitScreenType type;
        int width, height; // of the screen
        Vector2 picture, size;
    } cases[] = {
        {FitWidth, 750, 1334, {1500, 2668}, {750, 1334}},
        {FitHeight, 1334, 750, {667, 667}, {1334, 1334}},
        // Fitting the width leaves it 334 too short; fitting the height makes it 250.5 too wide.
        {AutoNearly, 750, 1334, {750, 1000}, {1000.5f, 1334}},
        {AutoFull, 750, 1334, {750, 1000}, {750, 1000}},
        {static_cast<EFitScreenType>(9), 750, 1334, {30, 40}, {30, 40}},
    };
    // With FitWidth the first picture shrinks by 750 / 1500 = 0.5, which makes it 1334 high.
    // AutoNearly takes the fit with the smaller error, 250.5 against 334, while AutoFull takes the
    // one that stays inside the screen. A type that is not known leaves the picture at its own
    // size.
    for (auto& one : cases) {
        CAPTURE(static_cast<int>(one.type));
        Stage stage(one.width, one.height);
        Image picture(static_cast<int>(one.picture.x), static_cast<int>(one.picture.y));
        Texture2D& texture = Texture2D::Make("picture", std::move(picture));
        auto& image = stage.Add<FitRawImage>({10, 10, 20, 20});
        image.screenFitType = one.type;
        Stage::Step();
        CHECK(image.GetRect().Size() == Vector2(20, 20)); // There is no texture yet.
        image.SetTexture(&texture);
        // The first texture causes the fit at once, without a frame in between, and also moves the
        // image back to its anchor.
        CHECK(image.GetRect().Size() == one.size);
        CHECK(image.GetRect().AnchoredPosition() == Vector2());

        Texture2D& similar = Texture2D::Make("similar", Image(texture.Width() + 1, texture.Height()));
        // None of the fits gives this size, so it reveals whether a refit has taken place.
        image.GetRect().SetSizeDelta({5, 5});
        image.SetTexture(&similar); // Nearly the same size, so it is not refitted.
        CHECK(image.GetRect().Size() == Vector2(5, 5));
        image.SetDirtyFit();
        CHECK(image.GetRect().Size() != Vector2(5, 5));
        DestroyNow(&texture);
        DestroyNow(&similar);
    }
}

TEST_CASE("panels: a named transform carries its widget table, whichever component comes first") {
    SceneObject& panel = Read(R"([{"name": "shop", "components": [
        {"type": "ATransformRef", "serialized": "shop"}, {"type": "UISerialized"}]}])");
    // The reference is listed before the table, so it must not depend on finding the table already
    // there when it is set up itself.
    CHECK(DyncmicTransformCollects::FindNode("shop").serialzed.Get() == panel.Get<UISerialized>());
}

TEST_CASE("panel data: the task panel finds its five cells by name, if they are active") {
    Stage stage;
    auto& panel = stage.Add<MainLineTaskSerialized>({});
    auto& second = stage.root.AddChild("cell2").Add<UISerialized>();
    stage.root.AddChild("cell3", false).Add<UISerialized>();
    stage.root.AddChild("cell6").Add<UISerialized>();

    // The cell with number n fills entry n - 1, so "cell2" becomes entry 1. "cell3" is inactive
    // and "cell6" is beyond the five, so neither shows up.
    panel.FindCellReference();
    REQUIRE(panel.Widgets.size() == 5);
    CHECK(panel.Widgets[1].widget.Get() == &second);
    for (int missing : {0, 2, 3, 4}) CHECK_FALSE(panel.Widgets[missing].widget);
}
