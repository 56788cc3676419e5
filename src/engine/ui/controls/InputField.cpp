/*
 * Edits one line of UTF-8 text at a caret and shows the part that fits. Selecting, pressing or
 * submitting focuses the field, after which OnUpdateSelected turns typed characters and keys into
 * edits and caret moves. Setting the caret also chooses the visible part through ShowText, so an
 * edit changes the text first and the caret second. Finish ends the edit on Return, Escape,
 * deselection or disabling. Offsets count bytes of the whole text, but those in the text component
 * count from `shownFrom`.
 */
#include "engine/ui/controls/InputField.h"

#include "engine/base/Utf8.h"
#include "engine/input/Input.h"

#include <algorithm>

namespace engine {

REGISTER(InputField)

// Makes the text component show a single line without interpreting tags.
void InputField::Awake() {
    Base::Awake();
    if (!textComponent) return;
    TextSettings settings = textComponent->Settings();
    // Tags would vanish from what the player typed, and best fit would change the font size as the
    // text grows. Overflow matters to ShowText too, which measures in an empty rectangle.
    settings.supportRichText = settings.resizeTextForBestFit = false;
    settings.horizontalOverflow = HorizontalWrapMode::Overflow;
    settings.verticalOverflow = VerticalWrapMode::Overflow;
    textComponent->SetSettings(settings);
}

void InputField::OnEnable() {
    Base::OnEnable();
    ShowText();
}
void InputField::OnDisable() {
    Finish();
    Base::OnDisable();
}

void InputField::OnSelect(EventData& data) {
    Base::OnSelect(data);
    Focus();
}
void InputField::OnDeselect(EventData& data) {
    Base::OnDeselect(data);
    Finish();
}

void InputField::Focus() {
    // A second call must not overwrite textBefore, or Escape would bring back a half-edited text.
    if (isFocused || !IsInteractable()) return;
    isFocused = true;
    textBefore = text;
    SetCaretPosition(static_cast<int>(text.size()));
}

void InputField::Finish() {
    // A deselection after Return finds the flag cleared and raises nothing. ShowText below also
    // needs it cleared, to go back to the start of the text.
    if (!std::exchange(isFocused, false)) return;
    if (caretGraphic) caretGraphic->SetEnabled(false);
    ShowText();
    editEnded.Raise(text);
}

// Selecting the field scrolls it to its end, so look up first what has been tapped.
void InputField::OnPointerDown(PointerData& pointer) {
    const size_t from = shownFrom;
    const std::optional<size_t> tapped = CharacterAt(pointer);
    Base::OnPointerDown(pointer);
    if (!IsFor(pointer) || !textComponent) return;

    Focus();
    if (!tapped) return;
    // Takes back the scrolling that Focus caused, so that the caret lands at the character the
    // player saw under the pointer.
    shownFrom = from;
    SetCaretPosition(static_cast<int>(from + *tapped));
}

std::optional<size_t> InputField::CharacterAt(const PointerData& pointer) const {
    const auto point = textComponent
        ? textComponent->GetRect().ScreenToLocal(pointer.position, pointer.hit.camera.Get())
        : std::nullopt;
    if (!point) return {};

    const TextGenerator& layout = textComponent->Layout();
    for (const auto& character : layout.Characters())
        if (layout.Lines()[0].left + character.x + character.width / 2 > point->x)
            return static_cast<size_t>(character.start);
    return textComponent->GetText().size();
}

// A held key repeats.
bool InputField::IsTyped(KeyCode key) {
    constexpr double Delay = 0.5, Interval = 0.05;
    const double now = theClock.unscaledTime;
    // A key pressed at 10.0 s counts at once, again from 10.5 s, and then every 0.05 s at most,
    // once per call. Only the key pressed last repeats, since a new one replaces `heldKey`.
    if (theInput.IsKeyDown(key)) {
        heldKey = key;
        nextRepeat = now + Delay;
        return true;
    }

    if (key != heldKey || !theInput.IsKeyHeld(key) || now < nextRepeat) return false;
    nextRepeat = now + Interval;
    return true;
}

void InputField::OnUpdateSelected(EventData& data) {
    if (!isFocused) return;
    data.isUsed = true;

    for (std::string_view typed = theInput.TypedText(); !typed.empty();) {
        const char32_t character = TakeCharacter(typed);
        std::string bytes;
        AppendCharacter(bytes, character);
        // Control characters are not text; Backspace, Delete and Return are handled as keys below.
        if (character >= ' ' && character != 127 && Accepts(character)) Replace(caret, caret, bytes);
    }

    auto isDown = [](KeyCode key) { return theInput.IsKeyDown(key); };
    if (IsTyped(KeyCode::Backspace)) Replace(Before(caret), caret, {});
    if (IsTyped(KeyCode::Delete)) Replace(caret, After(caret), {});
    if (IsTyped(KeyCode::Left)) SetCaretPosition(static_cast<int>(Before(caret)));
    if (IsTyped(KeyCode::Right)) SetCaretPosition(static_cast<int>(After(caret)));
    if (isDown(KeyCode::Home)) SetCaretPosition(0);
    if (isDown(KeyCode::End)) SetCaretPosition(static_cast<int>(text.size()));
    // Comes before Finish, so that editEnded reports the restored text.
    if (isDown(KeyCode::Escape)) SetText(textBefore);
    if (isDown(KeyCode::Escape) || isDown(KeyCode::Return)) Finish();
    // Finish may have run above, and ShowCaret would switch the caret on again.
    if (isFocused) ShowCaret();
}

bool InputField::Accepts(char32_t character) const {
    const bool isDigit = character >= '0' && character <= '9';
    // Nothing may go in front of a leading minus: at the start of "-5", digits, a point and a
    // second minus are all refused.
    const bool isBeforeMinus = caret == 0 && text.starts_with('-');
    switch (contentType) {
    case ContentType::Standard: break;
    case ContentType::DecimalNumber:
        if (character == '.') return !isBeforeMinus && text.find('.') == std::string::npos;
        [[fallthrough]];
    case ContentType::IntegerNumber: return !isBeforeMinus && (isDigit || (character == '-' && caret == 0));
    case ContentType::Name:
        // A separator needs a character before it that is not one itself: "Ann" takes a hyphen,
        // "Ann-" takes no second one. Bytes of multibyte characters match none of these.
        if (constexpr std::u32string_view Between = U" -_'"; Between.find(character) != Between.npos)
            return caret > 0 && Between.find(static_cast<char32_t>(text[caret - 1])) == Between.npos;
        // Setting bit 0x20 maps capital letters onto small ones. Whatever lies outside ASCII
        // passes without a closer test.
        return isDigit || character >= 0x80 || ((character | 0x20) >= 'a' && (character | 0x20) <= 'z');
    }
    return true;
}

void InputField::Change(const std::string& newText, bool notifies) {
    if (newText == text) return;
    text = newText;
    SetCaretPosition(static_cast<int>(text.size()));
    if (notifies) valueChanged.Raise(text);
}

void InputField::Replace(size_t from, size_t to, std::string_view by) {
    if (from == to && by.empty()) return;
    text.replace(from, to - from, by);
    // The caret is placed behind the inserted bytes before listeners run, so they find text and
    // caret in agreement.
    SetCaretPosition(static_cast<int>(from + by.size()));
    valueChanged.Raise(text);
}

static bool IsInsideCharacter(const std::string& text, size_t position) {
    // UTF-8 continuation bytes have the form 10xxxxxx. The end of the text counts as a boundary,
    // which stops After there.
    return position < text.size() && (text[position] & 0xC0) == 0x80;
}

// In "aé", three bytes long, a step back from 3 passes over the second byte of é and gives 1.
size_t InputField::Before(size_t position) const {
    if (position > 0) --position;
    while (position > 0 && IsInsideCharacter(text, position)) --position;
    return position;
}

size_t InputField::After(size_t position) const {
    if (position < text.size()) ++position;
    while (IsInsideCharacter(text, position)) ++position;
    return position;
}

void InputField::SetCaretPosition(int position) {
    caret = static_cast<size_t>(std::clamp(position, 0, static_cast<int>(text.size())));
    while (IsInsideCharacter(text, caret)) --caret;
    caretTime = theClock.unscaledTime;
    ShowText();
}

void InputField::ShowText() {
    if (placeholder) placeholder->SetEnabled(text.empty());
    if (!textComponent) return;

    measure.Populate(text, {}, textComponent->Settings());
    auto placeOf = [&](size_t position) {
        const auto& characters = measure.Characters();
        // The place of an offset is the left edge of the first character at or after it, the right
        // edge of the last one at the end, and 0 in an empty text.
        auto next = std::lower_bound(characters.begin(), characters.end(), static_cast<int>(position),
            [](const auto& character, int start) { return character.start < start; });
        return next != characters.end() ? next->x : next != characters.begin() ? next[-1].x + next[-1].width : 0;
    };
    // Without a width everything counts as fitting, so the text is not cut.
    const float room = textComponent->GetRect().Size().x;
    // Written so that NaN fits; the loops below would never end otherwise.
    auto fits = [&](size_t from, size_t to) { return room <= 0 || !(placeOf(to) - placeOf(from) > room); };

    const size_t kept = isFocused ? caret : 0; // always shown
    // With ten characters 10 wide, room for 50 and the caret at the end, the start moves up to 5.
    // When Backspace then removes the last one, the second loop moves it back to 4, so no room is
    // left empty while earlier text is hidden.
    shownFrom = std::min(shownFrom, kept);
    while (!fits(shownFrom, kept)) shownFrom = After(shownFrom);
    while (shownFrom > 0 && fits(Before(shownFrom), text.size())) shownFrom = Before(shownFrom);
    size_t end = text.size();
    while (end > shownFrom && !fits(shownFrom, end)) end = Before(end);
    textComponent->SetText(text.substr(shownFrom, end - shownFrom));
}

// The caret blinks once per second, and stays visible while it moves.
void InputField::ShowCaret() {
    if (!textComponent) return;
    if (!caretGraphic) {
        caretGraphic = &textComponent->Owner().AddChild("Caret").Add<Graphic>();
        // Pointer hits must go to the field and not to its caret.
        caretGraphic->raycastTarget = false;
    }

    const TextGenerator& layout = textComponent->Layout();
    const auto& line = layout.Lines()[0];
    // Ends up at the right edge of the last shown character before the caret, or stays at the
    // start of the line if there is none.
    float x = line.left;
    for (const auto& character : layout.Characters())
        if (shownFrom + static_cast<size_t>(character.start) < caret) x = line.left + character.x + character.width;

    constexpr float Width = 2;
    UIRect& rect = caretGraphic->GetRect();
    rect.SetPivot({0, 0});
    rect.SetSizeDelta({Width, line.height});
    if (const Vector3 place{x, line.top - line.height, 0}; rect.LocalPosition() != place) rect.SetLocalPosition(place);

    caretGraphic->SetColor(textComponent->GetColor());
    caretGraphic->tint.a = std::fmod(theClock.unscaledTime - caretTime, 1.0) < 0.5 ? 1 : 0;
    caretGraphic->SetEnabled(true);
}

}
