#pragma once

#include "engine/ui/layout/Layout.h"

namespace engine {

// Base of components that affect the layout. Enabling, disabling or changing one queues a new layout.
class LayoutComponent : public Component {
    TYPE(LayoutComponent, Component)
public:
    UIRect& GetRect() const { return UIRect::Of(Owner()); }

    bool NeedsRect() const override { return true; }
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
