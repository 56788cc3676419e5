/*
 * Passes the clicks of the marker's widgets on to OnClick, and announces recycling while the user
 * data can still be read.
 */
#include "config/city/BuildingStateMarker.h"

#include "ui/guide/GuideGuid.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

REGISTER(BuildingStateMarker)

void BuildingStateMarker::Start() {
    if (!uiSerializer) return;

    for (const UISerialized::Widget& entry : uiSerializer->Widgets)
        if (auto* listener = As<EventTriggerListener>(entry.widget))
            listener->onClickEvent.Add(this, &BuildingStateMarker::OnClickBtn);
}

void BuildingStateMarker::OnRecyle() {
    // A listener may destroy the marker during the event; self then turns null and the members
    // must not be touched.
    const Ref<BuildingStateMarker> self = this;
    OnRecyled.Raise(this);
    if (!self) return;

    m_pUserData = {};
    AInstanceAble::OnRecyle();
}

}
