#pragma once

#include "ui/widgets/editor/EditorWidget.h"

// The editor kit's basic widgets. Each comment names the controls that the kind's prefab must list.

namespace engine {
enum class ContentType : int;
}

namespace morvane {

using EditorValueCallback = Callback<const UserData&>;

// "self": a RawImageEx.
class EditorIcon : public EditorWidget {
public:
    EditorIcon(UIRect* parent, const std::string& icon);

    std::string icon() const { return IsValid() ? m_pBinding->text : ""; }
    void icon(const std::string& path) const; // does nothing for the path that it shows

private:
    void Load(const std::string& path) const;
};

// "self": a text.
class EditorLabel : public EditorWidget {
public:
    EditorLabel(UIRect* parent, const std::string& text) : EditorWidget(parent, EditorWidgetType::Label) {
        label(text);
    }

    std::string label() const { return TextOf("self"); }
    void label(const std::string& text) const { SetText("self", text); }
};

// "InputField" and "Label". Each edit calls back with a VariableString, and in a number field with a Variable1 before
// that. Text that is no number leaves the value alone. The setters do not call back.
class EditText : public EditorWidget {
public:
    EditText(UIRect* parent, const std::string& strLabel, int val, const EditorValueCallback& callback);
    EditText(UIRect* parent, const std::string& strLabel, float val, const EditorValueCallback& callback);
    EditText(UIRect* parent, const std::string& strLabel, const std::string& val, const EditorValueCallback& callback);

    int intValue() const { return IsValid() ? m_pBinding->value.intVal : 0; }
    void intValue(int value) const;
    float floatValue() const { return IsValid() ? m_pBinding->value.floatVal : 0; }
    void floatValue(float value) const;
    std::string strValue() const;
    void strValue(const std::string& text) const;

private:
    EditText(UIRect* parent, const std::string& strLabel, ContentType content, const std::string& text,
        const EditorValueCallback& callback);
};

// "self": a button; "Text": its caption.
class EditorButton : public EditorWidget {
public:
    EditorButton(UIRect* parent, const std::string& label, const Callback<>& onClick);
};

// "self": a toggle, which starts off; "Label".
class EditorBool : public EditorWidget {
public:
    EditorBool(UIRect* parent, const std::string& label, const Callback<bool>& callback);

    bool toggle() const;
    void toggle(bool isOn) const; // calls back like the player's change
};

// "Dropdown" and "Label".
class EditorDropdown : public EditorWidget {
public:
    using Options = std::vector<std::string>;
    EditorDropdown(UIRect* parent, const std::string& strLabel, int curValue, const Options& options,
        const Callback<int>& callback);
    EditorDropdown(UIRect* parent, const std::string& strLabel, const std::string& curValue, const Options& options,
        const Callback<int>& callback);

    int Current() const; // -1 if nothing is selected
    void Current(int index) const;
    std::string strCurrent() const;
    void strCurrent(const std::string& text) const; // does nothing unless an option has that text
};

// These three only serve as parents of other widgets.
class EditorLayoutH : public EditorWidget {
public:
    explicit EditorLayoutH(UIRect* parent) : EditorWidget(parent, EditorWidgetType::LayoutH) {}
};
class EditorLayoutV : public EditorWidget {
public:
    explicit EditorLayoutV(UIRect* parent) : EditorWidget(parent, EditorWidgetType::LayoutV) {}
};
class EditorScrollView : public EditorWidget {
public:
    explicit EditorScrollView(UIRect* parent) : EditorWidget(parent, EditorWidgetType::ScrollView) {}
};

}
