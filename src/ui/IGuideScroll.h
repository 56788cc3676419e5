#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Implemented by components that hold items, so that the guide and the items' listeners can address an item by its data
// index. The container carries the GuideGuid for all its items.
class IGuideScroll {
public:
    virtual Transform* GetItemByIndex(int index) = 0;              // Returns null if there is no such item.
    virtual int GetIndexByItem(const SceneObject* item) const = 0; // Returns -1 if the object is not an item.
    virtual bool GetIsLoadCompleted() const = 0;

    // Returns a component of the container's own object, or null.
    template<class T> T* GetComponent() const { return dynamic_cast<const Component&>(*this).Owner().Get<T>(); }

protected:
    ~IGuideScroll() = default;
};

}
