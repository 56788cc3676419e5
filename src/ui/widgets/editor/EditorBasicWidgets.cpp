/*
 * Builds the editor's basic widgets and connects their controls to callbacks. Each constructor has
 * the base class create the widget for its kind, looks up the controls by name, fills them and
 * attaches handlers. The callbacks and the edited value live in the binding, and the handlers
 * capture that binding instead of the widget object, so they do not depend on the object's
 * lifetime. Getters and setters look the control up again on each call; without it, getters return
 * a default and setters leave the display alone.
 */
#include "ui/widgets/editor/EditorBasicWidgets.h"

#include "engine/base/Assign.h"
#include "engine/base/Numbers.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/DropDown.h"
#include "engine/ui/controls/InputField.h"
#include "ui/widgets/image/RawImageEx.h"

namespace morvane {

// ---- EditorIcon

EditorIcon::EditorIcon(UIRect* parent, const std::string& icon) : EditorWidget(parent, EditorWidgetType::Icon) {
    // Loads directly, because the setter skips a path equal to the one already stored.
    Load(icon);
}

void EditorIcon::icon(const std::string& path) const {
    if (path != icon()) Load(path);
}

void EditorIcon::Load(const std::string& path) const {
    if (IsValid()) m_pBinding->text = path;
    if (auto* image = Control<RawImageEx>("self")) image->SetAssetByPath(path);
}

// ---- EditText

static void OnTextEdited(Ref<EditorBinding> binding, ContentType content, std::string text) {
    // Copied, because the callback may destroy the binding that holds it while it is still
    // running.
    const EditorValueCallback callback = binding->onValue;
    Variable1& value = binding->value;
    // If the text does not parse, the previous number stays and is what the callback receives.
    if (content == ContentType::IntegerNumber) value.intVal = ParseNumber<int>(text).value_or(value.intVal);
    if (content == ContentType::DecimalNumber) value.floatVal = ParseNumber<float>(text).value_or(value.floatVal);

    // Passes a temporary copy, which stays valid during the call even if the binding goes away.
    if (content == ContentType::IntegerNumber || content == ContentType::DecimalNumber) callback(Variable1(value));
    // The number callback above may have destroyed the binding, in which case the text is not
    // reported.
    if (binding) callback(VariableString{std::move(text)});
}

EditText::EditText(UIRect* parent, const std::string& strLabel, ContentType content, const std::string& text,
    const EditorValueCallback& callback)
    : EditorWidget(parent, EditorWidgetType::InputText) {
    SetText("Label", strLabel);
    auto* input = Control<InputField>("InputField");
    if (!input) return;

    // The text is set silently and before the handler is attached, so that building the field does
    // not call back.
    m_pBinding->onValue = callback;
    input->SetContentType(content);
    input->SetTextSilently(text);
    input->valueChanged.Add(m_pBinding.Get(),
        [binding = m_pBinding, content](const std::string& now) { OnTextEdited(binding, content, now); });
}

EditText::EditText(UIRect* parent, const std::string& strLabel, int val, const EditorValueCallback& callback)
    : EditText(parent, strLabel, ContentType::IntegerNumber, "0", callback) {
    // The field already shows "0", since the setter leaves the text alone when the value equals
    // the stored one. A value of 7 is stored and shown as "7".
    intValue(val);
}

EditText::EditText(UIRect* parent, const std::string& strLabel, float val, const EditorValueCallback& callback)
    : EditText(parent, strLabel, ContentType::DecimalNumber, "0.00", callback) {
    floatValue(val);
}

EditText::EditText(
    UIRect* parent, const std::string& strLabel, const std::string& val, const EditorValueCallback& callback)
    : EditText(parent, strLabel, ContentType::Name, val, callback) {}

void EditText::intValue(int value) const {
    if (IsValid() && Assign(m_pBinding->value.intVal, value)) strValue(std::to_string(value));
}

void EditText::floatValue(float value) const {
    // Only the display is cut to two decimals: after 1.239, floatValue() still returns 1.239.
    if (IsValid() && Assign(m_pBinding->value.floatVal, value)) strValue(FormatFixed(value, 2));
}

std::string EditText::strValue() const {
    const auto* input = Control<InputField>("InputField");
    return input ? input->Text() : "";
}

void EditText::strValue(const std::string& text) const {
    // Changes the text alone. In a number field the stored value stays, so intValue() and
    // floatValue() do not follow this text.
    if (auto* input = Control<InputField>("InputField")) input->SetTextSilently(text);
}

// ---- EditorButton and EditorBool

EditorButton::EditorButton(UIRect* parent, const std::string& label, const Callback<>& onClick)
    : EditorWidget(parent, EditorWidgetType::Button) {
    SetText("Text", label);
    auto* button = Control<Button>("self");
    if (!button) return;

    m_pBinding->onOk = onClick;
    // Runs a copy of the callback, so that a click may destroy the widget, and the stored callback
    // with it, during the call.
    button->clicked.Add(m_pBinding.Get(), [binding = m_pBinding] { Callback<>{binding->onOk}(); });
}

EditorBool::EditorBool(UIRect* parent, const std::string& label, const Callback<bool>& callback)
    : EditorWidget(parent, EditorWidgetType::Bool) {
    SetText("Label", label);
    auto* box = Control<Toggle>("self");
    if (!box) return;

    m_pBinding->onToggle = callback;
    // Puts the toggle into a known state without a callback, whatever the prefab had.
    box->SetOnSilently(false);
    box->valueChanged.Add(
        m_pBinding.Get(), [binding = m_pBinding](bool isOn) { Callback<bool>{binding->onToggle}(isOn); });
}

bool EditorBool::toggle() const {
    const auto* box = Control<Toggle>("self");
    return box && box->IsOn();
}

void EditorBool::toggle(bool isOn) const {
    if (auto* box = Control<Toggle>("self")) box->SetOn(isOn);
}

// ---- EditorDropdown

EditorDropdown::EditorDropdown(
    UIRect* parent, const std::string& strLabel, int curValue, const Options& options, const Callback<int>& callback)
    : EditorWidget(parent, EditorWidgetType::Dropdown) {
    SetText("Label", strLabel);
    auto* list = Control<DropDown>("Dropdown");
    if (!list) return;

    std::vector<DropDown::Option> entries;
    for (const std::string& text : options) entries.push_back({text, {}});
    // The options go in before the value, which is an index into them.
    list->SetOptions(std::move(entries));
    list->SetValueSilently(curValue);

    m_pBinding->onChoice = callback;
    list->valueChanged.Add(
        m_pBinding.Get(), [binding = m_pBinding](int index) { Callback<int>{binding->onChoice}(index); });
}

static int IndexOfOption(const EditorDropdown::Options& options, const std::string& text) {
    const auto found = std::ranges::find(options, text);
    // Of equal texts the first counts: "b" in {"a", "b", "b"} gives 1. An unknown text gives -1.
    return found == options.end() ? -1 : static_cast<int>(found - options.begin());
}

EditorDropdown::EditorDropdown(UIRect* parent, const std::string& strLabel, const std::string& curValue,
    const Options& options, const Callback<int>& callback)
    : EditorDropdown(parent, strLabel, IndexOfOption(options, curValue), options, callback) {}

int EditorDropdown::Current() const {
    const auto* list = Control<DropDown>("Dropdown");
    // An empty list has no valid index, so the control's own value is not consulted.
    return list && !list->Options().empty() ? list->Value() : -1;
}

void EditorDropdown::Current(int index) const {
    // Uses SetValue and not the silent variant of the constructor, so this is not a silent change.
    if (auto* list = Control<DropDown>("Dropdown")) list->SetValue(index);
}

std::string EditorDropdown::strCurrent() const {
    const auto* list = Control<DropDown>("Dropdown");
    // The index is checked against both ends before use; one without an option gives an empty
    // text.
    return list && Current() >= 0 && Current() < std::ssize(list->Options()) ? list->Options()[Current()].text : "";
}

void EditorDropdown::strCurrent(const std::string& text) const {
    auto* list = Control<DropDown>("Dropdown");
    if (!list) return;

    const auto found = std::ranges::find(list->Options(), text, &DropDown::Option::text);
    // Converts the iterator to an index; if several options share the text, the first is chosen.
    if (found != list->Options().end()) list->SetValue(static_cast<int>(found - list->Options().begin()));
}

}
