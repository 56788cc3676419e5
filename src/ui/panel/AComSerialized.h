#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

#include <unordered_map>
#include <vector>

namespace morvane {

// Knows the parts of an authored object by name, so that code finds them wherever they lie:
//
//     "components": [{"type": "ComSerialized", "Widgets": [{"widget": "panel/buttons/ok:Button"}]}]
//     panel.Get<ComSerialized>()->GetWidget<Button>("ok")->clicked.Add(...);
class AComSerialized : public Component {
    TYPE(AComSerialized, Component)
public:
    struct Widget {
        Ref<Component> widget;
        std::string fastName; // empty: that of its object
        FIELDS(widget, fastName)
    };
    std::vector<Widget> Widgets; // names are taken from here once, when one is first looked for

    void Awake() override { Serialized(); }
    void Serialized();

    // Null if there is none. Of several ones with that name, the first whose class is exactly T, else the first that is
    // a T.
    template<class T> T* GetWidget(const std::string& strName);

    // These go by the list itself.
    template<class T> void SetWidget(size_t index, Component* component) { // which it must have
        if (index < Widgets.size()) Widgets[index].widget = As<T>(component);
    }
    template<class T> bool IsExist(const Component* component) { return GetIndex<T>(component) >= 0; }
    template<class T> int GetIndex(const Component* component) { // -1: it is not in the list, or no T
        return component && component->Is<T>() ? IndexOf(*component) : -1;
    }

protected:
    virtual void OnSerialized() {} // right before the names are taken

private:
    int IndexOf(const Component& component);

    std::unordered_map<std::string, std::vector<Ref<Component>>> m_vWidgets;
    bool m_bSerialized = false;

    FIELDS(Widgets)
};

class ComSerialized : public AComSerialized {
    TYPE(ComSerialized, AComSerialized)
};

template<class T> T* AComSerialized::GetWidget(const std::string& strName) {
    Serialized();
    T* found = nullptr;
    if (auto widgets = m_vWidgets.find(strName); widgets != m_vWidgets.end())
        for (const Ref<Component>& widget : widgets->second) {
            T* fitting = As<T>(widget.Get());
            if constexpr (std::derived_from<T, Object>)
                if (fitting && fitting->Type().hash == T::TypeHash) return fitting;
            if (!found) found = fitting;
        }
    return found;
}

}
