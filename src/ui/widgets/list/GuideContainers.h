#pragma once

#include "engine/ui/controls/ScrollArea.h"
#include "ui/IGuideScroll.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

// Gives the item's listener, if it has one, the container's GuideGuid and the item's current index, which it otherwise
// looks up only on waking. An item with a GuideGuid of its own keeps that. Null is for one that leaves its container.
void AddressItem(const IGuideScroll* container, SceneObject& item);

// Base of containers that have an object for every entry, and let the guide and item listeners find them by index.
template<class Widget> class GuideContainer : public Widget, public IGuideScroll {
public:
    Transform* GetItemByIndex(int index) override {
        const bool isListed = index >= 0 && index < std::ssize(m_vInstantiateItems) && m_vInstantiateItems[index];
        return isListed ? &m_vInstantiateItems[index]->GetTransform() : nullptr;
    }
    int GetIndexByItem(const SceneObject* item) const override {
        const auto found = std::ranges::find(m_vInstantiateItems, item, &Ref<SceneObject>::Get);
        return item && found != m_vInstantiateItems.end() ? static_cast<int>(found - m_vInstantiateItems.begin()) : -1;
    }
    bool GetIsLoadCompleted() const override { return m_bInit; }

protected:
    std::vector<Ref<SceneObject>> m_vInstantiateItems;
    bool m_bInit = false;
};

// A scroll view that records the items that its owner clones into it.
class DynamicListView : public GuideContainer<ScrollView> {
    TYPE(DynamicListView, ScrollView)
public:
    // Clones the prefab under the parent, and returns the clone's T.
    template<class T> T* Instantiate(const UISerialized& prefab, Transform* parent) {
        SceneObject* item = AddItem(prefab, parent);
        return item ? item->Get<T>() : nullptr;
    }
    void InitCompleted() { m_bInit = true; }
    void Clear(); // destroys all children of the content

private:
    SceneObject* AddItem(const UISerialized& prefab, Transform* parent);
};

// Makes the children of its object addressable by index.
class GuideScroll : public GuideContainer<Component> {
    TYPE(GuideScroll, Component)
public:
    void Init();
    void Clear();
};

}
