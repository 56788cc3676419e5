#include "ui/widgets/ring/RingItems.h"

namespace morvane {

void ShowRingItems(const std::vector<Ref<UIRect>>& items, bool isShown) {
    for (const Ref<UIRect>& item : items)
        if (item) item->Owner().SetActive(isShown);
}

// Items may be removed from their own click, so they are hidden now and destroyed at the end of the frame.
void DestroyRingItem(const Ref<UIRect>& item) {
    if (!item) return;

    DestroyLater(&item->Owner());
    item->Owner().SetActive(false);
}

bool HasRingScale(const UIRect& item, const Vector3& target) {
    return item.LocalScale() == Vector3{target.x, target.y, 0};
}

bool EaseRingScale(UIRect& item, const Vector3& target, float fraction) {
    const Vector3 now = item.LocalScale();
    const Vector2 goal{target.x, target.y}, scale = Lerp(Vector2{now.x, now.y}, goal, fraction);
    const bool isThere = SquaredLength(scale - goal) < 1e-8f;
    item.SetLocalScale(isThere ? Vector3{goal.x, goal.y, 0} : Vector3{scale.x, scale.y, 0});
    return isThere;
}

void StackRingItem(const Ref<UIRect>& item, int place) {
    if (item && item->Owner().SiblingIndex() != place) item->Owner().SetSiblingIndex(place);
}

}
