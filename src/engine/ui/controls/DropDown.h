#pragma once

#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"

namespace engine {

// An entry of an open drop-down.
class DropDownItem : public Component {
    TYPE(DropDownItem, Component)
public:
    Ref<UIText> text;
    Ref<UIImage> image;
    Ref<Toggle> toggle;
    FIELDS(text, image, toggle)
};

// Chooses one of several options from a list that opens on a click. The list is a copy of a template: an inactive
// object below the control, somewhere in it a toggle, which is copied for each option.
class DropDown : public Selectable {
    TYPE(DropDown, Selectable)
public:
    struct Option {
        std::string text;
        Ref<Sprite> image;
        FIELDS(text, image)
    };

    Ref<UIRect> listTemplate;
    Ref<UIText> captionText, itemText;    // these show the option's text, on the control and in the template,
    Ref<UIImage> captionImage, itemImage; // and these its image
    Event<int> valueChanged;

    int Value() const { return value; } // which option; -1: none
    void SetValue(int option) { Change(option, true); }
    void SetValueSilently(int option) { Change(option, false); }
    const std::vector<Option>& Options() const { return options; }
    void SetOptions(std::vector<Option> newOptions); // the value stays if it can, silently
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
    // Called for each option in order while the list opens; its text, image and tick follow.
    virtual DropDownItem& CreateItem(const DropDownItem& itemTemplate);
    virtual void DestroyItem(DropDownItem& item); // for each one when it closes

private:
    void Change(int option, bool isTold);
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
