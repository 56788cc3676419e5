#pragma once

#include "engine/ui/controls/Selectable.h"
#include "engine/ui/text/UIText.h"

namespace engine {

// What may be typed. Texts set by the program are not held to it.
enum class ContentType : int {
    Standard,
    IntegerNumber, // digits, and a minus in front
    DecimalNumber, // likewise, and one point
    Name,          // letters and digits of any writing, with single blanks, hyphens, underscores or apostrophes between
};

// A line of text to type in. It listens to the keys while it is selected, until Return or Escape.
class InputField : public Selectable {
    TYPE(InputField, Selectable)
public:
    Ref<UIText> textComponent;              // shows as much of the text as fits, around the caret
    Ref<Graphic> placeholder;               // shown while there is no text
    Event<const std::string&> valueChanged; // after each character
    Event<const std::string&> editEnded;

    const std::string& Text() const { return text; }
    void SetText(const std::string& newText) { Change(newText, true); }
    void SetTextSilently(const std::string& newText) { Change(newText, false); }
    ContentType GetContentType() const { return contentType; }
    void SetContentType(ContentType type) { contentType = type; }

    bool IsFocused() const { return isFocused; }
    // In bytes from the start of the text, before a character.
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
    // Whether a character may be typed at the caret.
    virtual bool Accepts(char32_t character) const;

private:
    void Change(const std::string& newText, bool isTold);
    void Focus();
    void Finish();
    void Replace(size_t from, size_t to, std::string_view by);
    size_t Before(size_t position) const;
    size_t Behind(size_t position) const;
    void ShowText();
    void ShowCaret();

    std::string text, textBefore; // the latter: when it was focused
    ContentType contentType = ContentType::Standard;
    size_t caret = 0, shownFrom = 0;
    bool isFocused = false;
    double caretTime = 0; // since when it stands there
    Ref<Graphic> caretGraphic;
    TextGenerator measure;

    FIELDS(text, contentType, textComponent, placeholder, Unsaved(caretGraphic))
};

}
