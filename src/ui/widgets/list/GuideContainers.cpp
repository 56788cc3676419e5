#include "ui/widgets/list/GuideContainers.h"

namespace morvane {

REGISTER(DynamicListView)
REGISTER(GuideScroll)

SceneObject* DynamicListView::AddItem(const UISerialized& prefab, Transform* parent) {
    const Ref<DynamicListView> self = this;
    const Ref<SceneObject> item = &prefab.Owner().Clone(parent ? &parent->Owner() : nullptr);
    if (self) m_vInstantiateItems.push_back(item);
    return item.Get();
}

void DynamicListView::Clear() {
    if (!Content()) return;

    const std::vector<SceneObject*>& children = Content()->Owner().Children();
    for (size_t i = children.size(); i-- > 0;) DestroyLater(children[i]);
    m_vInstantiateItems.clear();
    m_bInit = false;
}

void GuideScroll::Init() {
    m_vInstantiateItems.assign(Owner().Children().begin(), Owner().Children().end());
    m_bInit = true;
}

void GuideScroll::Clear() {
    m_vInstantiateItems.clear();
    m_bInit = false;
}

}
