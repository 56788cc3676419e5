#pragma once

#include "core/Engine.h"
#include "engine/ui/layout/ContentSizeFitter.h"
#include "engine/ui/layout/GridGroup.h"

// Layouts that are chosen from authored tables by a count, and a fitter with a minimum.

namespace morvane {

// Places its active children by the first table that has as many entries.
class CustomLayoutGroup : public Component {
    TYPE(CustomLayoutGroup, Component)
public:
    struct Item {
        Vector2 position, size;
        FIELDS(position, size)
    };
    struct Custom {
        std::vector<Item> items;
        FIELDS(items)
    };
    std::vector<Custom> customs;

    void Refresh();

    FIELDS(customs)
};

// Shows those of its widgets that are listed for a count, and hides the others.
class CustomLayoutLocation : public Component {
    TYPE(CustomLayoutLocation, Component)
public:
    struct Custom {
        int gridCount = 0;
        std::vector<uint8_t> indexs; // positions in `components`
        FIELDS(gridCount, indexs)
    };
    std::vector<Custom> customs;
    std::vector<Ref<Component>> components;

    const std::vector<uint8_t>* SetCustom(int count); // returns the listed positions, or null if nothing is listed
    template<class T> T* GetWidget(int index) const {
        return index >= 0 && index < std::ssize(components) ? As<T>(components[index]) : nullptr;
    }

    FIELDS(customs, components)
};

// A grid whose columns, cell size and spacing depend on a count.
class GridCustomLayoutGroup : public GridGroup {
    TYPE(GridCustomLayoutGroup, GridGroup)
public:
    struct Custom {
        int gridCount = 0, constraintCount = 0;
        Vector2 cellSize, spacing;
        FIELDS(gridCount, constraintCount, cellSize, spacing)
    };
    std::vector<Custom> customs;

    void SetGridCount(int count); // changes nothing for a count that is not listed

    FIELDS(customs)
};

// A fitter that makes no fitted side shorter than MinSize.
class ContentSizeFitterExpand : public ContentSizeFitter {
    TYPE(ContentSizeFitterExpand, ContentSizeFitter)
public:
    float MinSize = 0;

    UIRect& rectTransform() const { return GetRect(); }

    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;

private:
    void Widen(Axis axis);

    FIELDS(MinSize)
};

}
