/*
 * Fills a container with prefab instances that arrive after their items are made. Add stores the
 * item and asks for an instance; OnAwake then puts it under the box and calls Start, and Update
 * drives the items frame by frame. Remove undoes this at either stage, dropping the request or
 * giving up the instance. Items are owned by m_vItems and then by m_vRemoved, so one can remove
 * itself during its own Update.
 */
#include "ui/widgets/layout/TabBox.h"

#include "engine/scene/Clock.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "ui/widgets/list/GuideContainers.h"

namespace morvane {

REGISTER(TabBox)
REGISTER(VTabBox)
REGISTER(HTabBox)
REGISTER(GridBox)

void TabBox::Item::OnAwake(InstanceOperiaon& request) {
    pAble = request.pPoolAble;
    if (!pAble || !tabBox) return;

    pAble->SetParent(&tabBox->GetTransform(), false);
    pAble->GetTransform().SetLocalScale(Vector3::One);
    pAble->SetPosition({}, true);
    AddressItem(tabBox.Get(), pAble->Owner());
    Start();
}

void TabBox::Item::Destroy(bool isRealDestory) {
    constexpr int MaxIdle = 10;
    AInstanceAble* instance = std::exchange(pAble, nullptr).Get();
    if (!instance) return;

    if (isRealDestory) DestroyLater(&instance->Owner());
    else instance->RecyleDestroy(MaxIdle);
}

TabBox::Item* TabBox::Add(std::unique_ptr<Item> added) {
    m_vItems.reserve(static_cast<size_t>(std::clamp(nTabCount, 0, 1000)));
    Item* item = m_vItems.emplace_back(std::move(added)).get();
    // OnAwake gives up without a box, so this is set before the request is made.
    item->tabBox = this;

    item->m_pRequest = sourceType == EType::File ? FileSystemUtil::SpawnInstance(strPrefabFile, true)
                                                 : FileSystemUtil::SpawnInstance(refPrefab.Get(), false);
    if (item->m_pRequest) item->m_pRequest->OnCallback = {item, &Item::OnAwake};
    return item;
}

void TabBox::Remove(size_t index, bool isRealDestory) {
    // Moving the item out first keeps it alive through the calls below, until the next Update.
    Item& item = *m_vRemoved.emplace_back(std::move(m_vItems[index]));
    m_vItems.erase(m_vItems.begin() + static_cast<ptrdiff_t>(index));
    for (size_t i = index; i < m_vItems.size(); ++i)
        if (m_vItems[i]->pAble) AddressItem(this, m_vItems[i]->pAble->Owner());

    // An instance that has not arrived is no longer wanted.
    if (!item.pAble) InstanceOperiaon::Replace(item.m_pRequest, nullptr);
    else AddressItem(nullptr, item.pAble->Owner());
    item.Destroy(isRealDestory);
    item.Expire();
}

void TabBox::DelTab(int index) {
    if (index >= 0 && index < std::ssize(m_vItems)) Remove(index, false);
}

void TabBox::DelTab(const Item* item) {
    DelTab(static_cast<int>(std::ranges::find(m_vItems, item, &std::unique_ptr<Item>::get) - m_vItems.begin()));
}

void TabBox::Clear(bool isRealDestory) {
    // Bounded by the count at the start: of 3 items, 3 go, and one that a Destroy adds at the back
    // stays.
    for (size_t left = m_vItems.size(); left > 0 && !m_vItems.empty(); --left) Remove(0, isRealDestory);
}

void TabBox::Update() {
    m_vRemoved.clear();
    m_vUpdating.clear();
    // Works on a copy of the list, since an Update may add or remove tabs; an added one gets its
    // first Update next frame.
    for (const auto& item : m_vItems) m_vUpdating.push_back(item.get());

    const Ref<TabBox> self = this;
    for (size_t i = 0; self && i < m_vUpdating.size(); ++i)
        if (m_vUpdating[i]) m_vUpdating[i]->Update(theClock.deltaTime);
}

Transform* TabBox::GetItemByIndex(int index) {
    const bool hasArrived = index >= 0 && index < std::ssize(m_vItems) && m_vItems[index]->pAble;
    return hasArrived ? &m_vItems[index]->pAble->GetTransform() : nullptr;
}

int TabBox::GetIndexByItem(const SceneObject* object) const {
    for (int i = 0; i < std::ssize(m_vItems); ++i)
        if (m_vItems[i]->pAble && &m_vItems[i]->pAble->Owner() == object) return i;
    return -1;
}

}
