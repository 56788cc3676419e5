#pragma once

#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"

namespace engine {

// One item in the list of an open DropDown.
class DropDownItem : public Component {
    TYPE(DropDownItem, Component)
public:
    Ref<UIText> text;
    Ref<UIImage> image;
    Ref<Toggle> toggle;
    FIELDS(text, image, toggle)
};

// Lets the player choose an option from a list that opens on a click. The list is a clone of `listTemplate`, an
// inactive child object. The template must contain a Toggle, which is cloned for each option.
class DropDown : public Selectable {
    TYPE(DropDown, Selectable)
public:
    struct Option {
        std::string text;
        Ref<Sprite> image;
        FIELDS(text, image)
    };

    Ref<UIRect> listTemplate;
    // The caption shows the chosen option. The item components are part of the list template.
    Ref<UIText> captionText, itemText;
    Ref<UIImage> captionImage, itemImage;
    Event<int> valueChanged;

    int Value() const { return value; } // the index of the chosen option, or -1
    void SetValue(int option) { Change(option, true); }
    void SetValueSilently(int option) { Change(option, false); }
    const std::vector<Option>& Options() const { return options; }
    void SetOptions(std::vector<Option> newOptions); // clamps the value without raising valueChanged
    void RefreshShownValue();

    bool IsOpen() const { return static_cast<bool>(list); }
    void Show();
    void Hide();

    void OnPointerClick(PointerData& pointer) override;
    void OnSubmit(EventData&) override;
    void OnCancel(EventData&) override { Hide(); }
    void Awake() override;
    void Start() override { RefreshShownValue(); }
    void OnDisable() override;

protected:
    // Called for each option in order when the list opens. The item's text, image and toggle are set afterwards.
    virtual DropDownItem& CreateItem(const DropDownItem& itemTemplate);
    virtual void DestroyItem(DropDownItem& item); // called for each item when the list closes

private:
    void Change(int option, bool notifies);
    void Choose(int option);
    void AddItems(DropDownItem& itemTemplate);
    void KeepOnScreen(UIRect& rect) const;
    void AddBlocker();

    std::vector<Option> options;
    int value = 0;
    Ref<SceneObject> list, blocker;
    std::vector<Ref<DropDownItem>> items;

    FIELDS(listTemplate, captionText, itemText, captionImage, itemImage, options, value)
};

}
