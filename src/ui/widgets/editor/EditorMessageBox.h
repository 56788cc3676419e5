#pragma once

#include "ui/widgets/editor/EditorWidget.h"

namespace morvane {

// A message that fills its parent. Its prefab has the texts "Title", "Content", "OkText" and "CancelText", and the
// buttons "Ok" and "Cancel", which start hidden.
class EditorMessageBox : public EditorWidget {
public:
    EditorMessageBox() = default;
    explicit EditorMessageBox(UIRect* parent);

    std::string Title() const { return TextOf("Title"); }
    void Title(const std::string& text) const { SetText("Title", text); }
    std::string Content() const { return TextOf("Content"); }
    void Content(const std::string& text) const { SetText("Content", text); }
    void SetOkText(const std::string& okText) const { SetText("OkText", okText); }
    void SetCancelText(const std::string& cancelText) const { SetText("CancelText", cancelText); }

    void SetCallback(const Callback<>& Ok, const Callback<>& Cancel) const;
    void ShowOk(bool bShow) const { ShowButton("Ok", bShow); }
    void ShowCancel(bool bShow) const { ShowButton("Cancel", bShow); }

    void Show() const; // also restarts the TweenAnimations among its widgets
    void Hide() const;

    // Each runs its callback and then hides the box, unless the callback has shown it again.
    void OnOkClick() const { Close(m_pBinding, true); }
    void OnOkCancel() const { Close(m_pBinding, false); }

private:
    void ShowButton(const std::string& name, bool isShown) const;
    static void Close(Ref<EditorBinding> binding, bool isOk);
};

}
