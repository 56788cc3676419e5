/*
 * Moves one to four numbers between typed values and the texts of input fields. The constructor
 * fills the fields and gives each a listener; on a change, the listener rebuilds a handle from the
 * binding, reads the fields back and sends them as one record. No number is stored beside the
 * texts, so the getters parse them at each call. The content type of field "0" decides whether a
 * callback carries integers or floats.
 */
#include "ui/widgets/editor/EditorValueWidgets.h"

#include "engine/base/Numbers.h"
#include "engine/ui/controls/InputField.h"

#include <bit>
#include <cstring>

namespace morvane {

template<class T>
EditorNumbers::EditorNumbers(UIRect* parent, EditorWidgetType kind, const std::string& label, const Numbers<T>& values,
    const EditorValueCallback& callback)
    : EditorWidget(parent, kind) {
    if (!IsValid()) return;

    // A reused object must not send its former owner's numbers along with the first new one.
    m_pBinding->onValue = callback;
    for (int i = 0; i < FieldCount(); ++i)
        if (auto* field = Control<InputField>(std::to_string(i))) {
            field->SetContentType(std::integral<T> ? ContentType::IntegerNumber : ContentType::DecimalNumber);
            field->SetTextSilently("");
            // The listener captures the binding, since this handle may be gone by the time a field
            // changes.
            field->valueChanged.Add(m_pBinding.Get(),
                [binding = m_pBinding](const std::string&) { EditorNumbers(*binding).OnWidgetCallback(); });
        }

    SetText("Label", label);
    // Unlike Write, this fills the fields that exist even if another one is missing.
    WriteFields(values);
}

EditorNumbers::EditorNumbers(EditorBinding& binding) {
    m_pBinding = &binding;
    m_ui = binding.Owner().Get<UISerialized>();
}

int EditorNumbers::FieldCount() const {
    // Relies on Value to Value4 being adjacent and in this order in the enum: Value2 is one past
    // Value, which gives 2.
    return IsValid() ? static_cast<int>(m_pBinding->kind) - static_cast<int>(EditorWidgetType::Value) + 1 : 0;
}

// True for an invalid widget, whose field count is 0; the loops in Read and WriteFields then do
// nothing either.
bool EditorNumbers::HasAllFields() const {
    for (int i = 0; i < FieldCount(); ++i)
        if (!Control<InputField>(std::to_string(i))) return false;
    return true;
}

template<class T> EditorNumbers::Numbers<T> EditorNumbers::Read() const {
    if (!HasAllFields()) return {};

    Numbers<T> values{};
    for (int i = 0; i < FieldCount(); ++i)
        values[i] = ParseNumber<T>(Control<InputField>(std::to_string(i))->Text()).value_or(0);
    return values;
}

template<class T> void EditorNumbers::Write(const Numbers<T>& values) const {
    if (HasAllFields()) WriteFields(values);
}

// A callback may dispose the widget and free this handle, so the loop uses a copy.
template<class T> void EditorNumbers::WriteFields(const Numbers<T>& values) const {
    const EditorNumbers self = *this;
    // Each changed text calls back before the next field is written, so a listener sees mixed
    // values: going from (1, 2) to (5, 6) sends (5, 2) and then (5, 6).
    for (int i = 0; i < self.FieldCount(); ++i) {
        auto* field = self.Control<InputField>(std::to_string(i));
        if (!field) continue;

        if constexpr (std::integral<T>) field->SetText(std::to_string(values[i]));
        else field->SetText(FormatFixed(values[i], 2));
    }
}

// The records hold their four-byte slots in order, and each slot reads as an integer or as a float.
template<class Record> static UserData PackNumbers(const std::array<int, 4>& slots) {
    static_assert(sizeof(Record) <= sizeof slots);
    Record record;
    // Copies just the record's own size, which drops the slots past its end.
    std::memcpy(static_cast<void*>(&record), slots.data(), sizeof record);
    return record;
}

void EditorNumbers::OnWidgetCallback() const {
    const auto* first = Control<InputField>("0");
    if (!first) return;

    // Copied, because the callback may dispose the widget and destroy the binding that holds it.
    const EditorValueCallback callback = m_pBinding->onValue;
    const bool isInteger = first->GetContentType() == ContentType::IntegerNumber;
    if (!isInteger && first->GetContentType() != ContentType::DecimalNumber) {
        if (FieldCount() == 1) callback(VariableString{first->Text()});
        return;
    }

    const bool isNumber =
        isInteger ? ParseNumber<int>(first->Text()).has_value() : ParseNumber<float>(first->Text()).has_value();
    // A lone field keeps quiet while its text is, say, "-". With several fields the others still
    // matter, so Read turns such a text into 0.
    if (FieldCount() == 1 && !isNumber) return;

    constexpr UserData (*Packers[])(const std::array<int, 4>&) = {
        PackNumbers<Variable1>, PackNumbers<Variable2>, PackNumbers<Variable3>, PackNumbers<Variable4>};
    // The index needs a count of 1 to 4, as the kinds Value to Value4 give. Floats pass through
    // the integer slots with their bits unchanged: 1.0f travels as 0x3F800000.
    callback(Packers[FieldCount() - 1](isInteger ? Read<int>() : std::bit_cast<Numbers<int>>(Read<float>())));
}

Vector2Int EditorValue2::intValue() const { return {Read<int>()[0], Read<int>()[1]}; }
Vector2 EditorValue2::floatValue() const { return {Read<float>()[0], Read<float>()[1]}; }
Vector3Int EditorValue3::intValue() const { return {Read<int>()[0], Read<int>()[1], Read<int>()[2]}; }
Vector3 EditorValue3::floatValue() const { return {Read<float>()[0], Read<float>()[1], Read<float>()[2]}; }
// These casts need types made of four four-byte members, in the order in which the setters pass
// them.
Vector4 EditorValue4::floatValue() const { return std::bit_cast<Vector4>(Read<float>()); }
Rect EditorValue4::rectValue() const { return std::bit_cast<Rect>(Read<float>()); }
RectInt EditorValue4::rectIntValue() const { return std::bit_cast<RectInt>(Read<int>()); }

// The header's inline methods use these templates with int and float, but the definitions are in
// this file; without the instantiations those calls would not link.
template EditorNumbers::EditorNumbers(
    UIRect*, EditorWidgetType, const std::string&, const Numbers<int>&, const EditorValueCallback&);
template EditorNumbers::EditorNumbers(
    UIRect*, EditorWidgetType, const std::string&, const Numbers<float>&, const EditorValueCallback&);
template EditorNumbers::Numbers<int> EditorNumbers::Read() const;
template EditorNumbers::Numbers<float> EditorNumbers::Read() const;
template void EditorNumbers::Write(const Numbers<int>&) const;
template void EditorNumbers::Write(const Numbers<float>&) const;

}
