/*
 * Keeps containers' objects in a list that guides and item listeners can search by index.
 * DynamicListView records each clone as it makes it, while GuideScroll::Init records the children
 * present at that moment, so later ones need another Init. Clearing drops the record and the
 * loaded flag together.
 */
#include "ui/widgets/list/GuideContainers.h"

#include "engine/base/ForEachCopy.h"
#include "ui/guide/GuideGuid.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/widgets/list/ItemTemplates.h"

namespace morvane {

REGISTER(DynamicListView)
REGISTER(GuideScroll)

void AddressItem(const IGuideScroll* container, SceneObject& item) {
    auto* guid = container ? container->GetComponent<Guide::GuideGuid>() : nullptr;
    auto* listener = item.Get<EventTriggerListener>();
    // A container without a GuideGuid leaves the listener as it was, while a null container resets
    // it to no GuideGuid and index -1.
    if (!listener || item.Get<Guide::GuideGuid>() || (container && !guid)) return;

    listener->SetGuideGuid(guid);
    listener->listIndex(container ? container->GetIndexByItem(&item) : -1);
}

SceneObject* DynamicListView::AddItem(const UISerialized& prefab, Transform* parent) {
    const Ref<SceneObject> item = parent ? &CloneItem(prefab.Owner(), parent->Owner()) : &prefab.Owner().Clone();
    m_vInstantiateItems.push_back(item);
    item->SetActive(prefab.Owner().IsActiveSelf());
    return item.Get();
}

void DynamicListView::Clear() {
    if (!Content()) return;

    const std::vector<SceneObject*>& children = Content()->Owner().Children();
    for (size_t i = children.size(); i-- > 0;) DestroyLater(children[i]);
    ForEachCopy(children, [](SceneObject* entry) { entry->SetActive(false); }); // new entries take their places at once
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
