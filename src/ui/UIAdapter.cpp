/*
 * Shifts a rectangle's offsets or anchors by the static insets. Awake stores the values the
 * rectangle has at that moment, and UpdateAdpter starts from these rather than from the current
 * ones, so repeated calls do not add the insets twice.
 */
#include "ui/UIAdapter.h"

#include "framework/instance/AInstanceAble.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(UIAdapter)

UIRect* UIAdapter::GetRoot() const { return m_Root ? m_Root.Get() : As<UIRect>(&GetTransform()); }

void UIAdapter::Awake() {
    if (const UIRect* root = GetRoot()) {
        m_LockAnchorMin = offsetType ? root->OffsetMin() : root->AnchorMin();
        m_LockAnchorMax = offsetType ? root->OffsetMax() : root->AnchorMax();
    }
    if (bAutoAdapter) UpdateAdpter();
}

// The pool resets only the rectangle of the instance itself. Those below it are still adapted, to insets that may have
// changed since.
void UIAdapter::OnReuse() {
    const AInstanceAble* instance = AInstanceAble::PooledInstanceOf(Owner());
    // Awake may read the rectangle again only after a reset. Otherwise it would store the shifted
    // values as the authored ones.
    if (instance && instance->GetTransorm() == GetRoot()) Awake();
    else if (bAutoAdapter) UpdateAdpter();
}

void UIAdapter::UpdateAdpter() {
    UIRect* root = GetRoot();
    if (!root) return;

    // Offsets are in canvas units like the insets, whereas anchors are fractions, so for them the
    // insets are divided by the canvas size.
    const Vector2 unit = offsetType ? Vector2{1, 1} : UIKits::GetCanvasSize();
    const Vector2 low{AdapterLeft / unit.x, AdapterBottom / unit.y};
    // With a left inset of 40 and a right one of 30, AdapterRight is 70 and net.x is 40 - 70 =
    // -30, which moves the right edge inwards by 30.
    const Vector2 net = low - Vector2{AdapterRight / unit.x, AdapterTop / unit.y};

    Vector2 min = offsetType ? root->OffsetMin() : root->AnchorMin();
    Vector2 max = offsetType ? root->OffsetMax() : root->AnchorMax();
    switch (AdapterType) {
    case EAdapterType::Offset:
        min = m_LockAnchorMin + low;
        max = m_LockAnchorMax + low;
        break;
    case EAdapterType::OffsetAndKeepSize:
        min = m_LockAnchorMin + Vector2{low.x, net.y};
        max = m_LockAnchorMax + net;
        break;
    case EAdapterType::OffsetSizeLeft: min = m_LockAnchorMin + low; break;
    case EAdapterType::OffsetSizeRight: max = m_LockAnchorMax + net; break;
    default: return;
    }

    if (offsetType) root->SetOffsets(min, max);
    else root->SetAnchors(min, max);
}

}
