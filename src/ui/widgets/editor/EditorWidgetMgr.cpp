/*
 * Supplies the UI objects of editor widgets, from a pool for each kind or by cloning the kind's
 * prefab, and takes them back. CreateWidget restores the authored look before it hands an object
 * out; RecyleWidget destroys the binding, which cuts off the old handles, and parks the object in
 * its pool. PopMessage keeps one message box and fills it anew for each message.
 */
#include "ui/widgets/editor/EditorWidgetMgr.h"

#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/text/UIText.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(EditorWidgetConfig)

UISerialized* EditorWidgetMgr::CreateWidget(UIRect* parent, EditorWidgetType type) {
    const auto kind = static_cast<size_t>(type);
    if (kind >= m_vPools.size()) return nullptr;

    Ref<UISerialized> widget;
    // Skips pooled objects that have been destroyed meanwhile. The pop runs before the condition
    // is tested again, so the object found leaves the pool too.
    for (auto& pool = m_vPools[kind]; !widget && !pool.empty(); pool.pop_back()) widget = pool.back();

    SceneObject* under = parent ? &parent->Owner() : nullptr;
    if (widget) widget->Owner().SetParent(under, false);
    else if (kind < m_EditorWidgets.size() && m_EditorWidgets[kind])
        widget = m_EditorWidgets[kind]->Owner().Clone(under).Get<UISerialized>();
    if (!widget) return nullptr;

    ShowAsAuthored(*widget, type);
    UIRect& rect = UIRect::Of(widget->Owner());
    rect.SetLocalScale(Vector3::One);
    rect.SetAnchoredPosition({});
    widget->Owner().SetActive(true);
    return widget.Get();
}

void EditorWidgetMgr::ShowAsAuthored(UISerialized& widget, EditorWidgetType type) const {
    const auto kind = static_cast<size_t>(type);
    const UISerialized* authored = kind < m_EditorWidgets.size() ? m_EditorWidgets[kind].Get() : nullptr;
    const auto* place = authored ? As<UIRect>(&authored->GetTransform()) : nullptr;
    if (!place) return;

    UIRect& rect = UIRect::Of(widget.Owner());
    rect.SetAnchors(place->AnchorMin(), place->AnchorMax());
    rect.SetSizeDelta(place->SizeDelta());
    // Entries are paired by index, which fits clones of the prefab. The shorter list bounds the
    // loop, and a pair is skipped unless both sides are texts.
    for (size_t i = 0; i < std::min(widget.Widgets.size(), authored->Widgets.size()); ++i) {
        const auto* text = As<UIText>(authored->Widgets[i].widget);
        if (auto* label = text ? As<UIText>(widget.Widgets[i].widget) : nullptr) label->SetText(text->GetText());
    }
}

void EditorWidgetMgr::RecyleWidget(EditorWidgetType type, UISerialized* widget) {
    if (!widget) return;
    // Destroyed at once, because CreateWidget may hand the object out again in the same frame, and
    // its next handle adds a binding of its own.
    if (auto* binding = widget->Owner().Get<EditorBinding>()) DestroyNow(binding);

    const auto kind = static_cast<size_t>(type);
    if (kind >= m_vPools.size()) return DestroyLater(&widget->Owner());
    // Ignores a second return of the same object, since two entries in the pool would give it to
    // two users.
    if (std::ranges::count(m_vPools[kind], widget, &Ref<UISerialized>::Get) > 0) return;

    EventSystem::DropPresses(widget->Owner()); // or the finger would click the object's next user

    // Outside of any canvas it is not drawn.
    const Transform* root = FileSystemUtil::PoolRoot();
    m_vPools[kind].push_back(widget);
    widget->Owner().SetParent(root ? &root->Owner() : nullptr, false);
}

EditorMessageBox EditorWidgetMgr::PopMessage(
    const std::string& strTitle, const std::string& strMsg, const Callback<>& onOk, const Callback<>& onCancel) {
    // The box is made on first use, and again once its object is gone. Without a root the handle
    // stays invalid and the calls below do nothing.
    if (UIRect* root = m_MessageBox.IsValid() ? nullptr : UIKits::GetAutoUIRoot(0))
        m_MessageBox = EditorMessageBox(root);

    if (m_MessageBox.IsValid()) ShowAsAuthored(*m_MessageBox.GetUI(), EditorWidgetType::MessageBox);
    m_MessageBox.Title(strTitle);
    m_MessageBox.Content(strMsg);
    m_MessageBox.ShowOk(false);
    m_MessageBox.ShowCancel(false);
    m_MessageBox.SetCallback(onOk, onCancel);
    m_MessageBox.Show();
    return m_MessageBox;
}

}
