/*
 * Picks an authored table by a count and applies it, or widens a fitted side to a minimum. The
 * lookups take the first exact match. With no match CustomLayoutGroup and the grid stay as they
 * are, while CustomLayoutLocation hides its widgets. ContentSizeFitterExpand lets its base class
 * fit an axis first and then corrects the result.
 */
#include "ui/widgets/layout/CustomLayouts.h"

#include "ui/panel/UISerialized.h"

namespace morvane {

REGISTER(CustomLayoutGroup)
REGISTER(CustomLayoutLocation)
REGISTER(GridCustomLayoutGroup)
REGISTER(ContentSizeFitterExpand)

void CustomLayoutGroup::Refresh() {
    const std::vector<SceneObject*>& children = Owner().Children();
    const auto count = std::ranges::count_if(children, &SceneObject::IsActiveSelf);
    const auto custom = std::ranges::find(customs, count, [](const Custom& table) { return std::ssize(table.items); });
    if (custom == customs.end()) return;

    size_t next = 0;
    // An active child without a UIRect counts towards the table's size but uses up no entry, so
    // the next child gets it.
    for (size_t i = 0; i < children.size() && next < custom->items.size(); ++i)
        if (auto* rect = children[i]->IsActiveSelf() ? children[i]->Get<UIRect>() : nullptr) {
            rect->SetAnchoredPosition(custom->items[next].position);
            rect->SetSizeDelta(custom->items[next++].size);
        }
}

static void ShowLocation(Component* widget, bool isShown) {
    auto* panel = As<UISerialized>(widget);
    // Panels are switched by their own calls, other widgets through their object's active flag.
    if (panel && isShown) panel->Visible();
    else if (panel) panel->Hidden();
    else if (widget) widget->Owner().SetActive(isShown);
}

const std::vector<uint8_t>* CustomLayoutLocation::SetCustom(int count) {
    if (customs.empty() || components.empty()) return nullptr;

    // A count of 0 or less matches no table, even one authored with that number, so it hides
    // everything.
    const auto custom = count > 0 ? std::ranges::find(customs, count, &Custom::gridCount) : customs.end();
    const std::vector<uint8_t>* shown = custom == customs.end() ? nullptr : &custom->indexs;
    if (shown)
        for (uint8_t position : *shown) ShowLocation(GetWidget<Component>(position), true);
    for (size_t i = 0; i < components.size(); ++i)
        if (!shown || std::ranges::count(*shown, i) == 0) ShowLocation(components[i].Get(), false);
    return shown;
}

void GridCustomLayoutGroup::SetGridCount(int count) {
    const auto custom = std::ranges::find(customs, count, &Custom::gridCount);
    if (custom == customs.end()) return;

    SetConstraintCount(custom->constraintCount);
    SetCellSize(custom->cellSize);
    SetSpacing(custom->spacing);
}

void ContentSizeFitterExpand::SetLayoutHorizontal() {
    Base::SetLayoutHorizontal();
    Widen(Axis::Horizontal);
}

void ContentSizeFitterExpand::SetLayoutVertical() {
    Base::SetLayoutVertical();
    Widen(Axis::Vertical);
}

void ContentSizeFitterExpand::Widen(Axis axis) {
    UIRect& rect = rectTransform();
    // An unconstrained axis keeps its size, even below MinSize.
    if (GetFitMode(axis) != FitMode::Unconstrained && Along(rect.Size(), axis) < MinSize)
        rect.SetSizeWithCurrentAnchors(axis, MinSize);
}

}
