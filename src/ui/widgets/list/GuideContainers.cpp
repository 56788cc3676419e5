#include "ui/widgets/list/GuideContainers.h"

#include "ui/guide/GuideGuid.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/widgets/list/ItemTemplates.h"

namespace morvane {

REGISTER(DynamicListView)
REGISTER(GuideScroll)

void AddressItem(const IGuideScroll& container, SceneObject& item) {
    auto* listener = item.Get<EventTriggerListener>();
    auto* guid = listener && !item.Get<Guide::GuideGuid>() ? container.GetComponent<Guide::GuideGuid>() : nullptr;
    if (!guid) return;

    listener->SetGuideGuid(guid);
    listener->listIndex(container.GetIndexByItem(&item));
}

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
