#pragma once

#include "engine/ui/layout/Layout.h"

namespace engine {

// Base of components that have a say in the layout: whatever changes of them brings a new one.
class LayoutComponent : public Component {
    TYPE(LayoutComponent, Component)
public:
    UIRect& GetRect() const { return UIRect::Of(Owner()); }

    void OnEnable() override { MarkLayoutForRebuild(GetRect()); }
    void OnDisable() override { MarkLayoutForRebuild(GetRect()); }

protected:
    template<class T> void Change(T& member, const T& value) {
        if (member == value) return;
        member = value;
        if (IsActiveAndEnabled()) MarkLayoutForRebuild(GetRect());
    }
};

}
