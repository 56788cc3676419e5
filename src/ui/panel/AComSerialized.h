#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

#include <unordered_map>
#include <vector>

namespace morvane {

// Lists the widgets of a prefab by name, so that code can find them wherever they are in the hierarchy:
//
//     "components": [{"type": "ComSerialized", "Widgets": [{"widget": "panel/buttons/ok:Button"}]}]
//     panel.Get<ComSerialized>()->GetWidget<Button>("ok")->clicked.Add(...);
class AComSerialized : public Component {
    TYPE(AComSerialized, Component)
public:
    struct Widget {
        Ref<Component> widget;
        std::string fastName; // If empty, the name of the widget's object is used.
        FIELDS(widget, fastName)
    };
    std::vector<Widget> Widgets; // Indexed by name once, on waking or at the first lookup.

    void Awake() override { Serialized(); }
    void Serialized();

    // Among the widgets of that name, returns the first whose class is exactly T, or else the first derived from T.
    // Logs a warning and returns null if there is none.
    template<class T> T* GetWidget(const std::string& strName);

    // These three use the Widgets list directly, not the name index.
    template<class T> void SetWidget(size_t index, Component* component) { // Ignores an index out of range.
        if (index < Widgets.size()) Widgets[index].widget = As<T>(component);
    }
    template<class T> bool IsExist(const Component* component) { return GetIndex<T>(component) >= 0; }
    template<class T> int GetIndex(const Component* component) { // Returns -1 if it is not listed or not a T.
        return component && component->Is<T>() ? IndexOf(*component) : -1;
    }

protected:
    virtual void OnSerialized() {} // Called just before the name index is built.

private:
    void WarnOfMissing(const std::string& strName) const;
    int IndexOf(const Component& component);

    std::unordered_map<std::string, std::vector<Ref<Component>>> m_vWidgets;
    bool m_bSerialized = false;

    FIELDS(Widgets)
};

class ComSerialized : public AComSerialized {
    TYPE(ComSerialized, AComSerialized)
public:
    using AComSerialized::GetWidget;
    Component* GetWidget(const std::string& strName) { return AComSerialized::GetWidget<Component>(strName); }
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
    if (!found) WarnOfMissing(strName);
    return found;
}

}
