#pragma once

#include "framework/instance/AInstanceAble.h"
#include "framework/instance/InstanceOperiaon.h"
#include "ui/IGuideScroll.h"

namespace morvane {

// A container of pooled instances of one prefab, each with an Item object that drives it. A layout group on the same
// object arranges them.
//
//     struct Reward : TabBox::Item { void Start() override; };
//     box.AddTab<Reward>()->amount = 50;
class TabBox : public Component, public IGuideScroll {
    TYPE(TabBox, Component)
public:
    enum class EType : int { File, Prefab };

    class Item : public Tracked {
    public:
        virtual ~Item() = default;

        Ref<TabBox> tabBox;
        Ref<AInstanceAble> pAble; // null until the instance has arrived

        virtual void Start() {} // the instance has been placed
        virtual void OnAwake(InstanceOperiaon& request);
        virtual void Update(float /*fFrameTime*/) {}
        virtual void Destroy(bool isRealDestory); // destroys the instance, or returns it to its pool

    private:
        friend class TabBox;
        Ref<InstanceOperiaon> m_pRequest;
    };

    EType sourceType = EType::File; // "type" is taken in content, where it names the component's class
    std::string strPrefabFile;
    Ref<SceneObject> refPrefab;
    int nTabCount = 0; // the expected number of items

    // Returns the item at once; its instance arrives in a later frame. The box owns the item.
    template<std::derived_from<Item> T> T* AddTab() { return static_cast<T*>(Add(std::make_unique<T>())); }

    void DelTab(int index); // both ignore what is not in the box
    void DelTab(const Item* item);
    void Clear(bool isRealDestory);

    Transform* GetItemByIndex(int index) override;
    int GetIndexByItem(const SceneObject* item) const override;
    bool GetIsLoadCompleted() const override { return true; }

    void OnPooled() override { Clear(false); }
    void Update() override;

private:
    Item* Add(std::unique_ptr<Item> item);
    void Remove(size_t index, bool isRealDestory);

    std::vector<std::unique_ptr<Item>> m_vItems;
    std::vector<std::unique_ptr<Item>> m_vRemoved; // freed in the next update, since an item may remove itself
    std::vector<Ref<Item>> m_vUpdating;

    FIELDS(sourceType, strPrefabFile, refPrefab, nTabCount)
};

class VTabBox : public TabBox {
    TYPE(VTabBox, TabBox)
};
class HTabBox : public TabBox {
    TYPE(HTabBox, TabBox)
};
class GridBox : public TabBox {
    TYPE(GridBox, TabBox)
};

}
