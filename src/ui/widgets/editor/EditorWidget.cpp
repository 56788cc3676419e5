/*
 * Ties a widget handle to its UI object and to the EditorBinding added to that object, and lays
 * out named widgets in rows. A handle is valid only while both exist, so destroying the binding at
 * disposal disables all copies of the handle together.
 */
#include "ui/widgets/editor/EditorWidget.h"

#include "engine/ui/text/UIText.h"
#include "ui/widgets/editor/EditorWidgetMgr.h"

namespace morvane {

REGISTER(EditorBinding)

EditorWidget::EditorWidget(UIRect* parent, EditorWidgetType kind)
    : m_ui(EditorWidgetMgr::getInstance().CreateWidget(parent, kind)) {
    if (!m_ui) return;

    m_pBinding = &m_ui->Owner().Add<EditorBinding>();
    m_pBinding->kind = kind;
}

void EditorWidget::Dispose() {
    if (IsValid()) EditorWidgetMgr::getInstance().RecyleWidget(m_pBinding->kind, m_ui.Get());
}

std::string EditorWidget::TextOf(const std::string& name) const {
    const auto* label = Control<UIText>(name);
    return label ? label->GetText() : "";
}

void EditorWidget::SetText(const std::string& name, const std::string& text) const {
    if (auto* label = Control<UIText>(name)) label->SetText(text);
}

void EditorWidgetUI::Add(const std::string& name, std::shared_ptr<EditorWidget> widget) {
    constexpr float RowHeight = 30;
    if (name.empty() || !widget->IsValid() || m_vWidgets.contains(name)) return;

    UIRect& row = UIRect::Of(widget->GetUI()->Owner());
    const auto* parent = As<UIRect>(row.Parent());
    // The count before the insertion is the new row's index: the third widget gets y = 60.
    row.SetAnchoredPosition({0, RowHeight * static_cast<float>(m_vWidgets.size())});
    if (parent) row.SetSizeWithCurrentAnchors(Axis::Horizontal, parent->Size().x);
    row.SetSizeWithCurrentAnchors(Axis::Vertical, RowHeight);
    m_vWidgets[name] = std::move(widget);
}

void EditorWidgetUI::Destroy() {
    // The exchange empties the collection first, so the loop runs over a map that no call made
    // during disposal can change.
    for (const auto& [name, widget] : std::exchange(m_vWidgets, {})) widget->Dispose();
}

}
