// Carousels and the editor kit: browses machines on three rings, then changes one ring in a property editor.
#include "Common.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/InputModule.h"
#include "engine/ui/graphics/UIImage.h"
#include "FrameSheet.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "ui/Player.h"
#include "ui/widgets/editor/EditorValueWidgets.h"
#include "ui/widgets/editor/EditorWidgetMgr.h"
#include "ui/widgets/ring/CricleList.h"
#include "ui/widgets/ring/Pagers.h"
#include "ui/widgets/ring/Rotary3DList.h"
#include "ui/widgets/ring/SectorList.h"

#include <cstdio>

using namespace morvane;

// Drives three ring lists and a small property editor with simulated gestures, and reports the
// state after each step. Hangar connects the parts: the rings call back into Fill to dress their
// cards, and the editor's rows call back into it to change the carousel or turn the fan. Story
// taps, swipes and types through the game's input, then prints what the rings have selected and
// saves a picture. main needs an order: the event objects and screens come up first, then the
// widget manager gets its prefabs, and only then can Hangar build its rows.
constexpr int Width = 1000, Height = 562;
constexpr const char* Machines[] = {"Lancer", "Bulwark", "Kestrel", "Mole", "Heron", "Anvil", "Wasp"};
constexpr int MachineCount = std::size(Machines);
static const std::string Folder = ".run/widgets";

// The owner of the rings and of the property editor.
class Hangar : public Tracked {
public:
    // Has to stay the first member: the three references below are initialised from it, in order
    // of declaration.
    SceneObject& screen;
    CricleList& carousel = *screen.GetInChildren<CricleList>();
    Rotary3DList& rotary = *screen.GetInChildren<Rotary3DList>();
    SectorList& fan = *screen.GetInChildren<SectorList>();
    EditorWidgetUI properties;
    // Empty until AskToSave runs; main then finds the Ok button through it.
    EditorMessageBox question;

    // The callbacks made here keep `this`, so the object has to stay at its address for as long as
    // the rings and rows can call it.
    explicit Hangar(SceneObject& screen) : screen(screen) {
        FillRings();
        BuildEditor();
    }

private:
    static void Fill(SceneObject& card, int machine) {
        // Spreads the machines evenly round a colour circle. Each channel stays between 0.62 and
        // 0.98, which keeps the cards pale; machine 0 gets about 0.98, 0.71, 0.71, a light red.
        const float hue = 2 * 3.14159f * static_cast<float>(machine) / MachineCount;
        auto channel = [hue](float shift) { return 0.8f + 0.18f * std::cos(hue + shift); };
        card.Get<UIImage>()->SetColor({channel(0), channel(2.1f), channel(4.2f), 1});
        card.GetInChildren<UIText>()->SetText(Machines[machine]);
    }

    // Each ring clones the card, and asks its owner to fill the clones.
    void FillRings() {
        // The callback is in place before Init. The rings pass the machine differently: here it is
        // the third argument, in the rotary list a field of the item, and in the fan the second
        // argument.
        carousel.CallBack = {this, [](UISerialized* card, int, int machine) { Fill(card->Owner(), machine); }};
        carousel.Init(MachineCount, 0);
        // The direction is turned round: a scroll reported as left calls ScrollTo(false).
        screen.GetInChildren<BanerScroll>()->ScrollAction = {this, [this](bool isLeft) { carousel.ScrollTo(!isLeft); }};

        rotary.OnSetItem = {this, [](const Rotary3DList::ListItemData& card) { Fill(*card.go, card.index); }};
        rotary.SetData(screen.Find("card"), MachineCount);
        rotary.SetList();

        fan.Init(MachineCount, 0, {this, [](UIRect* card, int machine, int) { Fill(card->Owner(), machine); }});
    }

    // The rows are stacked from the bottom up.
    void BuildEditor() {
        UIRect* rows = &UIRect::Of(*screen.Find("properties/rows"));
        const Callback<> turnFan{this, [this] { fan.ChangeValue(true); }};
        const int radius = static_cast<int>(carousel.radius);

        // The names are keys: main finds "save", "turn" and "radius" by them, and Save finds
        // "scale", so a renamed row has to be renamed there too.
        properties.AddWidget("save", EditorButton(rows, "Save", {this, &Hangar::AskToSave}));
        properties.AddWidget("turn", EditorButton(rows, "Turn the fan", turnFan));
        properties.AddWidget("scale", EditorValue3(rows, "Selected", carousel.SelectScale, {}));
        properties.AddWidget("radius", EditorValue(rows, "Radius", radius, {this, &Hangar::SetRadius}));
        properties.AddWidget("title", EditorLabel(rows, "Carousel"));
    }

    // The ring's centre moves too, so that the selected card stays in its place.
    void SetRadius(const UserData& value) {
        const auto radius = static_cast<float>(VariableUtil::ToInt(value));
        UIRect& ring = UIRect::Of(carousel.Owner());
        // Shifts the ring by the difference to the old radius, so the old value must be read
        // before it is overwritten. From 800 to 950 the ring moves up 150. Since only differences
        // are added, several changes in a row end at the same place as one.
        ring.SetAnchoredPosition(ring.AnchoredPosition() + Vector2{0, radius - carousel.radius});
        carousel.radius = radius;
    }

    void AskToSave() {
        const std::string text = "Keep the radius of " + std::to_string(static_cast<int>(carousel.radius)) + "?";
        // Only the Ok answer leads to Save; the radius itself was already applied by SetRadius.
        question = EditorWidgetMgr::getInstance().PopMessage("Save", text, {this, &Hangar::Save});
        question.ShowOk(true);
        question.ShowCancel(true);
    }

    // The scale has no callback: it is read only now.
    void Save() {
        // The key and the widget type must both match the row that BuildEditor added.
        carousel.SelectScale = properties.GetWidget<EditorValue3>("scale")->floatValue();
        std::printf("    the hangar saves the radius %.0f\n", carousel.radius);
    }
};

// Plays the player's gestures, and reports each step with a picture.
class Story {
public:
    Story(SmallGame& game, const Hangar& hangar) : game(game), hangar(hangar) {}

    void Tap(const Component* widget) { RunToEnd(game, Player::Tap(CenterOf(widget))); }
    // Drags sideways from the middle of the named object; negative pixels go left.
    void Swipe(const std::string& bay, float pixels) {
        const Vector2 from = CenterOf(hangar.screen.Find(bay)->Get<UIRect>());
        RunToEnd(game, Player::Drag(from, from + Vector2{pixels, 0}, 0.2));
    }
    void Retype(const InputField* field, const std::string& text) {
        Tap(field);
        // The tap has to give the field the focus first, as the loop ends only when the text is
        // empty. Backspace is held for one frame and released for one, so that each round counts
        // as a new key press.
        while (!field->Text().empty())
            for (const bool isHeld : {true, false}) {
                theInput.SetKey(KeyCode::Backspace, isHeld);
                game.Run(1);
            }
        // No frame runs after this; the next Report supplies the frames that follow the typing.
        theInput.TypeText(text);
    }

    void Report(const std::string& caption) {
        // Forty frames let the movements settle before anything is read.
        game.Run(40);
        const auto& cards = hangar.carousel.Owner().Children();
        // Measures between the last two children, so the carousel needs at least two. The gap
        // shows whether a new radius has reached the cards.
        const float gap =
            Distance(cards.back()->GetTransform().LocalPosition(), cards.end()[-2]->GetTransform().LocalPosition());
        // The number is raised here, before it names the picture below. The fan's id is wrapped
        // into the list: 9 gives 2, Kestrel.
        std::printf("%d. %s\n    carousel: %s, cards %.0f apart; rotary: %s; fan: %s\n", ++count, caption.c_str(),
            Machines[hangar.carousel.CurrentSelectIndex()], gap, Machines[hangar.rotary.CenterIndex()],
            Machines[hangar.fan.CurrentSelectId() % MachineCount]);

        FrameSheet sheet(1, 1, Width, Height);
        sheet.Add(PaintUI(), caption);
        sheet.Save(Folder + "/" + std::to_string(count) + ".png");
    }

private:
    static Vector2 CenterOf(const Component* widget) { return Player::CenterOf(widget->Owner().Get<UIRect>()); }

    SmallGame& game;
    const Hangar& hangar;
    int count = 0;
};

int main() {
    SmallGame game(Folder, MergeContent(Folder, {"game/content", "examples/widgets"}), ScreensFramework::type);
    theScreen = {Width, Height};
    SceneObject& events = Scenes::Active().Add("events");
    events.Add<InputModule>();
    events.Add<EventSystem>();
    Screens& screens = game.Framework<ScreensFramework>().screens();
    screens.StartUp();

    // The kit makes its widgets from these prefabs.
    EditorWidgetMgr::getInstance().Init(Load<EditorWidgetConfig>("Editor/Widgets.asset").Widgets);
    Hangar hangar(Load<SceneObject>("UI/Hangar.prefab").Clone(&screens.GetStaticUIRoot()->Owner()));
    // Looks a row up through the base type, so that it works for buttons and values alike.
    auto row = [&](const char* name) { return hangar.properties.GetWidget<EditorWidget>(name)->GetUI(); };

    Story story(game, hangar);
    story.Report("the rings fan out");

    story.Swipe("carousel", 100);
    story.Swipe("rotary", -280);
    for (int i = 0; i < 3; ++i) story.Tap(row("turn"));
    story.Report("he swipes the carousel, drags the rotary list, and turns the fan three times");

    story.Retype(row("radius")->GetWidget<InputField>("0"), "950");
    story.Report("he types a new radius, and the carousel follows");

    story.Tap(row("save"));
    story.Report("Save opens the message box");
    // The box exists only after the tap on "save", whose frames ran in RunToEnd and the Report
    // above.
    story.Tap(hangar.question.GetUI()->GetWidget<Button>("Ok"));
    story.Report("he confirms");

    // The rows call into hangar, which as a later local is destroyed before game, so they are
    // removed while it is still there.
    hangar.properties.Destroy();
    std::printf("drawn: one picture for each step in %s\n", Folder.c_str());
}
