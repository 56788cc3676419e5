#pragma once

#include "framework/module/Singleton.h"
#include "ui/widgets/editor/EditorMessageBox.h"

namespace morvane {

// The prefabs of the editor kit, indexed by EditorWidgetType. An entry may be null.
class EditorWidgetConfig : public DataAsset {
    TYPE(EditorWidgetConfig, DataAsset)
public:
    std::vector<Ref<UISerialized>> Widgets;
    FIELDS(Widgets)
};

// Makes and pools the UI objects of the editor kit's widgets. The caller of Init keeps the prefabs loaded.
class EditorWidgetMgr : public Singleton<EditorWidgetMgr> {
public:
    void Init(std::vector<Ref<UISerialized>> templates) { m_EditorWidgets = std::move(templates); }

    UISerialized* CreateWidget(UIRect* parent, EditorWidgetType type); // null for a kind without a prefab
    void RecyleWidget(EditorWidgetType type, UISerialized* widget);    // destroys an object of an unknown kind

    // Shows the shared message box under the UI's first root, with both buttons hidden.
    EditorMessageBox PopMessage(const std::string& strTitle, const std::string& strMsg, const Callback<>& onOk = {},
        const Callback<>& onCancel = {});

private:
    void ShowAsAuthored(UISerialized& widget, EditorWidgetType type) const; // its size and its texts

    std::array<std::vector<Ref<UISerialized>>, static_cast<size_t>(EditorWidgetType::Count)> m_vPools;
    std::vector<Ref<UISerialized>> m_EditorWidgets;
    EditorMessageBox m_MessageBox;
};

}
