#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

// An instance that finds its parts by name:   auto* title = handler->GetWidget<UIText>("Title");
class InstanceAbleHandler : public AInstanceAble {
    TYPE(InstanceAbleHandler, AInstanceAble)
public:
    struct Widget {
        Ref<Component> widget;
        std::string fastName; // If empty, the name of the widget's object is used.
        FIELDS(widget, fastName)

        bool IsCalled(std::string_view name) const {
            return widget && name == (fastName.empty() ? widget->Name() : fastName);
        }
    };

    std::vector<Widget> Widgets;
    FIELDS(Widgets)

    // Among the widgets of that name, returns the first whose class is exactly T, or else the first derived from T.
    template<class T> T* GetWidget(std::string_view strName) const {
        T* first = nullptr;
        for (const Widget& widget : Widgets) {
            T* found = widget.IsCalled(strName) ? As<T>(widget.widget) : nullptr;
            if (found && found->Type().hash == T::TypeHash) return found;
            if (!first) first = found;
        }
        return first;
    }
};

}
