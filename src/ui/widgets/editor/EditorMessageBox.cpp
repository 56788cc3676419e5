/*
 * Wires the two buttons of a message box to callbacks that are kept on its UI object, so a click
 * still works after the handle is gone. SetCallback and ShowButton prepare the box and Show
 * displays it; the button clicks and the public click methods all end in Close.
 */
#include "ui/widgets/editor/EditorMessageBox.h"

#include "engine/ui/controls/Button.h"
#include "ui/UIKits.h"

namespace morvane {

EditorMessageBox::EditorMessageBox(UIRect* parent) : EditorWidget(parent, EditorWidgetType::MessageBox) {
    for (const bool isOk : {true, false})
        if (auto* button = Control<Button>(isOk ? "Ok" : "Cancel")) {
            button->Owner().SetActive(false);
            button->clicked.Add(m_pBinding.Get(), [binding = m_pBinding, isOk] { Close(binding, isOk); });
        }
}

void EditorMessageBox::SetCallback(const Callback<>& Ok, const Callback<>& Cancel) const {
    if (!IsValid()) return;

    m_pBinding->onOk = Ok;
    m_pBinding->onCancel = Cancel;
}

void EditorMessageBox::ShowButton(const std::string& name, bool isShown) const {
    if (auto* button = Control<Button>(name)) button->Owner().SetActive(isShown);
}

void EditorMessageBox::Show() const {
    if (!IsValid()) return;

    // Starts a new showing, by which Close can tell that a callback has shown the box again.
    m_pBinding->show.Next();
    UIRect& rect = UIRect::Of(m_ui->Owner());
    rect.SetLocalScale(Vector3::One);
    rect.SetLocalPosition({});
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetOffsets({}, {});
    m_ui->Owner().SetActive(true);
    UIKits::PlayTween(GetUI(), true);
}

void EditorMessageBox::Hide() const {
    if (IsValid()) m_ui->Owner().SetActive(false);
}

void EditorMessageBox::Close(Ref<EditorBinding> binding, bool isOk) {
    if (!binding) return;

    const Epoch::Mark show = binding->show.Now();
    // Copied, because the callback may replace both callbacks or dispose the box while it runs.
    const Callback<> callback = isOk ? binding->onOk : binding->onCancel;
    callback();
    if (binding && show) binding->Owner().SetActive(false);
}

}
