#pragma once

#include "engine/input/KeyCode.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/text/UIText.h"

namespace engine {

// Restricts what the player can type. It does not apply to SetText.
enum class ContentType : int {
    Standard,
    IntegerNumber, // digits and a leading minus
    DecimalNumber, // digits, a leading minus and one decimal point
    Name,          // letters and digits of any script, separated by single spaces, hyphens, underscores or apostrophes
};

// A single-line text input. It takes keys from when it is selected until Return or Escape.
class InputField : public Selectable {
    TYPE(InputField, Selectable)
public:
    Ref<UIText> textComponent;              // shows as much of the text as fits, around the caret
    Ref<Graphic> placeholder;               // shown while the text is empty
    Event<const std::string&> valueChanged; // raised after each edit
    Event<const std::string&> editEnded;

    const std::string& Text() const { return text; }
    void SetText(const std::string& newText) { Change(newText, true); }
    void SetTextSilently(const std::string& newText) { Change(newText, false); }
    ContentType GetContentType() const { return contentType; }
    void SetContentType(ContentType type) { contentType = type; }

    bool IsFocused() const { return isFocused; }
    // A byte offset into the text, always at a character boundary.
    int CaretPosition() const { return static_cast<int>(caret); }
    void SetCaretPosition(int position);

    void OnPointerDown(PointerData& pointer) override;
    void OnSelect(EventData& data) override;
    void OnDeselect(EventData& data) override;
    void OnSubmit(EventData&) override { Focus(); }
    void OnUpdateSelected(EventData& data) override;
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override { ShowText(); }

protected:
    // Returns true if the character may be typed at the caret.
    virtual bool Accepts(char32_t character) const;

private:
    void Change(const std::string& newText, bool notifies);
    std::optional<size_t> CharacterAt(const PointerData& pointer) const; // in the shown part of the text
    bool IsTyped(KeyCode key);
    void Focus();
    void Finish();
    void Replace(size_t from, size_t to, std::string_view by);
    size_t Before(size_t position) const;
    size_t After(size_t position) const;
    void ShowText();
    void ShowCaret();

    std::string text, textBefore; // textBefore is restored by Escape
    ContentType contentType = ContentType::Standard;
    size_t caret = 0, shownFrom = 0;
    bool isFocused = false;
    double caretTime = 0; // when the caret last moved
    KeyCode heldKey{};    // the editing key pressed last
    double nextRepeat = 0;
    Ref<Graphic> caretGraphic;
    TextGenerator measure;

    FIELDS(text, contentType, textComponent, placeholder, Unsaved(caretGraphic))
};

}
