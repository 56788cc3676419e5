// UI controls: draws a form at two resolutions, then fills it in with mouse and keys and prints the events.
#include "engine/assets/Bundle.h"
#include "engine/base/Numbers.h"
#include "engine/base/Paths.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/DropDown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/CanvasPainter.h"

#include <cstdio>

using namespace engine;

// Prints the events that reach the control on its object.
class Reporter : public UIEventReceiver {
    TYPE(Reporter, UIEventReceiver)
public:
    void OnEvent(UIEvent event, EventData&) override {
        // The array is indexed by the event's numeric value, so its order must follow UIEvent's.
        // UIEventCount fixes its length, and a name without characters prints nothing.
        static constexpr const char* Names[UIEventCount] = {"enter", "exit", "down", "up", "click", "ready to drag",
            "begin drag", "drag", "end drag", "drop", "scroll", "", "select", "deselect", "move", "submit", "cancel"};
        const char* name = Names[static_cast<int>(event)];
        if (*name) std::printf("  %-8s %s\n", Name().c_str(), name);
    }
};
REGISTER(Reporter)

// Plays the user: sets the engine's input, steps a frame and prints what it did.
class Script {
public:
    explicit Script(SceneObject& form) : form(form) {}

    // The path starts at the form's object and must lead to an object that has a T, because both
    // lookups are dereferenced at once.
    template<class T> T& Get(const char* path) { return *form.Find(path)->Get<T>(); }

    // The offset `aside` is in the target's own units and is added before the transform, so it
    // scales with the canvas. The screen position is worked out anew on each call and so fits the
    // size that the last Draw set.
    void MoveTo(const char* path, const Vector2& aside = {}) {
        std::printf("pointer to %s\n", path);
        const UIRect& rect = UIRect::Of(*form.Find(path));
        const Vector2 center = rect.LocalRect().Center() + aside;
        theInput.MoveMouse(WorldToScreen(rect.TransformPoint({center.x, center.y, 0})));
        Step();
    }
    // The button keeps its state from step to step, so a MoveTo between Hold(true) and Hold(false)
    // is a drag.
    void Hold(bool isHeld) {
        std::puts(isHeld ? "press" : "release");
        theInput.SetMouseButton(0, isHeld);
        Step();
    }
    void Click(const char* path) {
        MoveTo(path);
        Hold(true);
        Hold(false);
    }
    void Type(const char* text) {
        std::printf("type %s\n", text);
        theInput.TypeText(text);
        Step();
    }
    // Press and release each get a step of their own, so that a frame sees the key down before it
    // goes up.
    void Hit(KeyCode key, const char* name) {
        std::printf("key %s\n", name);
        theInput.SetKey(key, true);
        Step();
        theInput.SetKey(key, false);
        Step();
    }
    // The new size stays in force after the picture is saved. The size must be set before the
    // steps, so that they run with it.
    void Draw(int width, int height, const char* name) {
        theScreen.width = width;
        theScreen.height = height;
        for (int i = 0; i < 10; ++i) Step(); // lets colour transitions finish

        Image picture(width, height);
        CanvasPainter().Paint(picture);
        const std::string file = std::string(".run/form-") + name + ".png";
        WriteFileOrThrow(file, picture.ToPng());
        std::printf("drawn: %s, %d x %d\n", file.c_str(), width, height);
    }

private:
    // Each step lasts a thirtieth of a second whatever the real time, so the ten in Draw make a
    // third of a second.
    static void Step() { Engine::Step(1 / 30.0); }
    SceneObject& form;
};

// Writes the scene and its sliced sprite into a bundle, and opens it.
static bool OpenContent() {
    std::vector<AssetFile> files{{"form.scene", "", ""}, {"plate.png", "", R"({"border": [11, 11, 11, 11]})"}};
    // One path serves twice: below examples/form/ to read the bytes, and as the file's name in the
    // bundle. The bytes must be filled in before WriteBundle runs.
    for (AssetFile& file : files) file.bytes = ReadFileOrThrow("examples/form/" + file.path);
    WriteFileOrThrow(".run/form.pkg", WriteBundle("form", files));
    return Bundle::Open(".run/form.pkg");
}

int main() {
    // Load the form and lay it out.
    if (!OpenContent() || !Scenes::Load("form")) return 1;
    // A step of zero seconds runs a frame without letting time pass.
    Engine::Step(0);
    Script script(*Scenes::FindActiveObject("form"));

    // Listen to its controls.
    auto& name = script.Get<InputField>("panel/name/field");
    auto& machine = script.Get<DropDown>("panel/machine/choice");
    auto& squad = script.Get<Slider>("panel/squad/slider");
    auto& number = script.Get<UIText>("panel/squad/number");
    name.valueChanged.Add(&name, [](const std::string& now) { std::printf("= name: %s\n", now.c_str()); });
    machine.valueChanged.Add(&machine, [&machine](int now) {
        std::printf("= machine: %s\n", machine.Options()[static_cast<size_t>(now)].text.c_str());
    });
    // The slider does not know the label beside it. This listener keeps the two in step.
    squad.valueChanged.Add(&number, [&number](float now) {
        std::printf("= squad: %g\n", now);
        number.SetText(FormatNumber(now));
    });
    script.Get<Button>("panel/buttons/enlist").clicked.Add(&name, [] { std::puts("= enlisted"); });

    // The canvas scales to each screen.
    script.Draw(1334, 750, "phone");
    script.Draw(1024, 768, "tablet");

    // Fill the form in.
    script.Click("panel/name/field");
    script.Type("Mo 莫");
    script.Hit(KeyCode::Return, "Return");
    script.Click("panel/training/veteran");
    script.MoveTo("panel/squad/slider/way/handle");
    script.Hold(true);
    // The offset counts from the centre of the whole slider, not from the handle that was pressed.
    script.MoveTo("panel/squad/slider", {100, 0});
    script.Hold(false);
    script.MoveTo("panel/oath/scroll");
    script.Hold(true);
    script.MoveTo("panel/oath/scroll", {0, 15});
    // Both offsets start at the centre of the scroll area, so this move adds 25 units to the first
    // 15, not 40.
    script.MoveTo("panel/oath/scroll", {0, 40});
    script.Hold(false);
    script.Click("panel/machine/choice");
    script.Draw(1334, 750, "open");
    // The choice was clicked before, and its list has to be there for Find.
    script.MoveTo("panel/machine/choice/List", {0, -50});
    script.Hold(true);
    script.Hold(false);
    script.Click("panel/buttons/enlist");
    script.Draw(1334, 750, "filled");
    Engine::ShutDown();
}
