/*
 * Builds the name index behind GetWidget once, and searches the authored list for IndexOf.
 */
#include "ui/panel/AComSerialized.h"

#include "core/Logger.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(AComSerialized)
REGISTER(ComSerialized)

void AComSerialized::Serialized() {
    // Set before OnSerialized, so that a lookup made from there does not start the indexing again.
    if (std::exchange(m_bSerialized, true)) return;

    OnSerialized();
    // Empty entries are left out, and widgets sharing a name are kept together in list order.
    for (const Widget& entry : Widgets)
        if (entry.widget)
            m_vWidgets[entry.fastName.empty() ? entry.widget->Name() : entry.fastName].push_back(entry.widget);
}

void AComSerialized::WarnOfMissing(const std::string& strName) const {
    Logger::Warning(Owner().Name() + " lists no widget '" + strName + "' of the wanted class");
}

int AComSerialized::IndexOf(const Component& component) {
    Serialized();
    for (size_t i = 0; i < Widgets.size(); ++i)
        if (Widgets[i].widget.Get() == &component) return static_cast<int>(i);
    return -1;
}

}
