#pragma once

#include "core/Variables.h"
#include "engine/base/Epoch.h"
#include "ui/panel/UISerialized.h"

namespace engine {
class UIRect;
}

namespace morvane {

enum class EditorWidgetType : int {
    Icon,
    Label,
    InputText,
    Button,
    Dropdown,
    Bool,
    Value,
    Value2,
    Value3,
    Value4,
    LayoutH,
    LayoutV,
    ScrollView,
    MessageBox,
    Count
};

// Holds a widget's state and callbacks on its UI object, and owns the listeners of its controls. Disposing the widget
// destroys it, so that a reused object never calls its former owner.
class EditorBinding : public Component {
    TYPE(EditorBinding, Component)
public:
    EditorWidgetType kind = EditorWidgetType::Count;
    std::string text;
    Variable1 value;
    Callback<const UserData&> onValue;
    Callback<> onOk, onCancel;
    Callback<bool> onToggle;
    Callback<int> onChoice;
    Epoch show;
};

// Base of the editor kit's widgets, with which debug panels build property editors in code. A widget is a small handle
// to a UI object that EditorWidgetMgr makes from a prefab; it finds its controls there by name. The UI object keeps
// working after the handle is gone, and Dispose makes all copies invalid. An invalid widget does nothing.
class EditorWidget {
public:
    virtual ~EditorWidget() = default;

    bool IsValid() const { return GetUI(); }
    UISerialized* GetUI() const { return m_pBinding ? m_ui.Get() : nullptr; }
    void Dispose(); // returns the UI object to the manager's pool

protected:
    EditorWidget() = default;
    EditorWidget(UIRect* parent, EditorWidgetType kind);

    template<class T> T* Control(const std::string& name) const {
        return IsValid() ? m_ui->GetWidget<T>(name) : nullptr;
    }
    std::string TextOf(const std::string& name) const;
    void SetText(const std::string& name, const std::string& text) const;

    Ref<UISerialized> m_ui;
    Ref<EditorBinding> m_pBinding;
};

// A named collection of widgets, which it places in rows 30 units high, from the bottom up.
class EditorWidgetUI {
public:
    // Ignores an empty or taken name, and an invalid widget.
    template<std::derived_from<EditorWidget> T> void AddWidget(const std::string& name, const T& widget) {
        Add(name, std::make_shared<T>(widget));
    }

    template<class T> T* GetWidget(const std::string& strWidgetName) const { // null if it is missing or of another kind
        const auto found = m_vWidgets.find(strWidgetName);
        return found == m_vWidgets.end() ? nullptr : dynamic_cast<T*>(found->second.get());
    }

    void Destroy(); // disposes all

private:
    void Add(const std::string& name, std::shared_ptr<EditorWidget> widget);

    std::map<std::string, std::shared_ptr<EditorWidget>> m_vWidgets;
};

}
