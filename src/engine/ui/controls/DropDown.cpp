/*
 * Keeps one chosen option, shows it in a caption and opens a temporary list to choose another.
 * Show clones the template, fills the clone with an item for each option, keeps it on screen and
 * puts a blocker behind it. An item's toggle leads to Choose, which sets the value and closes the
 * list, while the blocker only closes it. Hide takes all of this down again. The drop-down counts
 * as open for as long as `list` is set.
 */
#include "engine/ui/controls/DropDown.h"

#include "engine/base/Log.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(DropDownItem)
REGISTER(DropDown)

static constexpr int ListSortingOrder = 30000; // in front of all other canvases

void DropDown::Awake() {
    Base::Awake();
    if (listTemplate) listTemplate->Owner().SetActive(false);
}

void DropDown::Change(int option, bool notifies) {
    // -1 means that nothing is chosen. With three options, 7 becomes 2 and -5 becomes -1.
    option = std::clamp(option, -1, static_cast<int>(options.size()) - 1);
    if (option == value || options.empty()) return;
    value = option;
    RefreshShownValue();
    if (notifies) valueChanged.Raise(value);
}

void DropDown::SetOptions(std::vector<Option> newOptions) {
    options = std::move(newOptions);
    // A value of -1 survives, one past the end moves to the last option, and an empty list resets
    // it to 0.
    value = options.empty() ? 0 : std::min(value, static_cast<int>(options.size()) - 1);
    RefreshShownValue();
}

void DropDown::RefreshShownValue() {
    // -1 becomes a huge index here, fails the range test and so shows an empty caption, as an
    // empty option list does.
    const auto i = static_cast<size_t>(value);
    const Option shown = i < options.size() ? options[i] : Option();
    if (captionText) captionText->SetText(shown.text);

    if (!captionImage) return;
    captionImage->SetSprite(shown.image.Get());
    captionImage->SetEnabled(static_cast<bool>(shown.image));
}

void DropDown::OnPointerClick(PointerData& pointer) {
    if (IsFor(pointer)) Show();
}
void DropDown::OnSubmit(EventData&) { Show(); }

void DropDown::OnDisable() {
    Hide();
    Base::OnDisable();
}

void DropDown::Show() {
    if (IsOpen() || !IsActiveAndEnabled() || !IsInteractable()) return;
    Toggle* toggle = listTemplate ? listTemplate->Owner().GetInChildren<Toggle>(true) : nullptr;
    if (!toggle) return log::Error(Name() + ": a drop-down needs a template with a toggle in it");

    // AddItems reads these references from the DropDownItem of each clone, so they have to be set
    // before the template is cloned.
    auto& itemTemplate = toggle->Owner().GetOrAdd<DropDownItem>();
    itemTemplate.toggle = toggle;
    itemTemplate.text = itemText;
    itemTemplate.image = itemImage;

    SceneObject& copy = listTemplate->Owner().Clone(listTemplate->Owner().Parent());
    // AddItems resizes the list through this member, so it is set before the items are made.
    list = &copy;
    copy.SetName("List");
    auto& canvas = copy.GetOrAdd<Canvas>();
    canvas.sortingOrder = ListSortingOrder;
    canvas.SetOverrideSorting(true);
    copy.SetActive(true);

    AddItems(*copy.GetInChildren<DropDownItem>(true));
    KeepOnScreen(UIRect::Of(copy));
    AddBlocker();
}

// Stacks the items downwards from the template item's position. The content grows to hold them, and the list shrinks if
// it is taller than its content.
void DropDown::AddItems(DropDownItem& itemTemplate) {
    UIRect &first = UIRect::Of(itemTemplate.Owner()), &content = UIRect::Of(*itemTemplate.Owner().Parent());
    // The template item already takes up one height, so the content grows by the others only: four
    // options of height 20 add 60.
    const float height = first.Size().y, more = height * (static_cast<float>(options.size()) - 1);
    // The distance from the top of the content to the top of the template item, taken before the
    // content is resized. With a distance of 5 and a height of 20, the third item gets the inset
    // 45.
    const float top = content.LocalRect().Max().y - first.LocalPosition().y - first.LocalRect().Max().y;
    content.SetSizeWithCurrentAnchors(Axis::Vertical, content.Size().y + more);
    UIRect& whole = UIRect::Of(*list);
    if (whole.Size().y > content.Size().y) whole.SetSizeWithCurrentAnchors(Axis::Vertical, content.Size().y);

    for (int i = 0; i < static_cast<int>(options.size()); ++i) {
        const Option& option = options[static_cast<size_t>(i)];
        DropDownItem& item = CreateItem(itemTemplate);
        items.push_back(&item);
        const float inset = top + height * static_cast<float>(i);
        UIRect::Of(item.Owner()).SetInsetAndSizeFromParentEdge(RectEdge::Top, inset, height);

        if (item.text) item.text->SetText(option.text);
        if (item.image) {
            item.image->SetSprite(option.image.Get());
            item.image->SetEnabled(static_cast<bool>(option.image));
        }

        if (!item.toggle) continue;
        // Marking the present choice must not count as choosing, which would close the list while
        // it is being filled.
        item.toggle->SetOnSilently(i == value);
        // The toggle's new state is ignored, so a click that turns the chosen item off closes the
        // list as well.
        item.toggle->valueChanged.Add(this, [this, i](bool) { Choose(i); });
    }
    itemTemplate.Owner().SetActive(false);
}

DropDownItem& DropDown::CreateItem(const DropDownItem& itemTemplate) {
    SceneObject& item = itemTemplate.Owner().Clone(itemTemplate.Owner().Parent());
    item.SetActive(true);
    return *item.Get<DropDownItem>();
}

void DropDown::DestroyItem(DropDownItem& item) { DestroyLater(&item.Owner()); }

// Flips the list upwards if it would extend below the screen.
void DropDown::KeepOnScreen(UIRect& rect) const {
    const Canvas* canvas = GetRect().GetCanvas();
    if (!canvas) return;
    const UIRect& screen = canvas->GetRootCanvas().GetRect();
    if (screen.InverseTransformPoint(rect.WorldCorners()[0]).y >= screen.LocalRect().Min().y) return;

    // All four values are read before the first is written. A list hanging from the lower edge
    // with anchor y 0, pivot y 1 and offset -2 gets anchor y 1, pivot y 0 and offset 2, and so
    // stands on the upper edge.
    const Vector2 min = rect.AnchorMin(), max = rect.AnchorMax(), pivot = rect.Pivot(), place = rect.AnchoredPosition();
    rect.SetAnchors({min.x, 1 - max.y}, {max.x, 1 - min.y});
    rect.SetPivot({pivot.x, 1 - pivot.y});
    rect.SetAnchoredPosition({place.x, -place.y});
}

// Adds an invisible full-screen button behind the list, so that a click anywhere else closes it.
void DropDown::AddBlocker() {
    Canvas* canvas = GetRect().GetCanvas();
    if (!canvas) return;

    SceneObject& object = canvas->GetRootCanvas().Owner().AddChild("Blocker", false);
    blocker = &object;
    UIRect& rect = UIRect::Of(object);
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetOffsets({0, 0}, {0, 0});

    auto& own = object.Add<Canvas>();
    // One below the list, so that the list stays in front and can still be clicked.
    own.sortingOrder = ListSortingOrder - 1;
    own.SetOverrideSorting(true);

    object.Add<Graphic>().SetColor(Color::Clear);
    object.Add<Button>().clicked.Add(this, &DropDown::Hide);
    object.SetActive(true);
}

void DropDown::Choose(int option) {
    // Listeners of valueChanged run while the list is still open. If one of them closes it, the
    // Hide below does nothing.
    SetValue(option);
    Hide();
}

void DropDown::Hide() {
    if (!list) return;

    // The member is emptied first, so an override of DestroyItem cannot come upon items that are
    // already being removed.
    for (auto& item : std::exchange(items, {}))
        if (item) DestroyItem(*item);
    for (Ref<SceneObject>* part : {&list, &blocker}) {
        if (*part) (*part)->SetActive(false);
        DestroyLater(part->Get());
        *part = nullptr;
    }
}

}
