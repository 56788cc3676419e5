#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

// An instance that finds its parts by name:   auto* title = handler->GetWidget<UIText>("Title");
class InstanceAbleHandler : public AInstanceAble {
    TYPE(InstanceAbleHandler, AInstanceAble)
public:
    struct Widget {
        Ref<Component> widget;
        std::string fastName; // that of its object if empty
        FIELDS(widget, fastName)

        bool IsCalled(std::string_view name) const {
            return widget && name == (fastName.empty() ? widget->Name() : fastName);
        }
    };

    std::vector<Widget> Widgets;
    FIELDS(Widgets)

    // Of several with that name, the first that is a T and nothing more, else the first T.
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
