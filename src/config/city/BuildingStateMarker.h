#pragma once

#include "core/UserData.h"
#include "engine/base/Event.h"
#include "framework/instance/AInstanceAble.h"

namespace engine {
struct EventData;
}

namespace morvane {

class UISerialized;
struct UIRuntimeParamArgvs;
namespace Guide {
class GuideGuid;
}

// A pooled widget that floats over a building. A click on any listener among the widgets of `uiSerializer` raises
// OnClick. The scripts place it.
class BuildingStateMarker : public AInstanceAble {
    TYPE(BuildingStateMarker, AInstanceAble)
public:
    enum class ELocation : int { Bottom, Top };

    static inline Event<BuildingStateMarker*> OnClick, OnRecyled;

    Ref<UISerialized> uiSerializer;

    // Only the game's scripts read these.
    bool CityPanelRoot = true;
    ELocation location = ELocation::Bottom;
    int markerType = 0, sortingOrder = 0;
    float lod = -1;
    std::vector<Ref<SceneObject>> lodControllers, lodShowControllers;
    std::string clickEffect;
    float clickEffectScale = 1;
    Ref<Guide::GuideGuid> guide;

    const UserData& userData() const { return m_pUserData; } // dropped when the marker is recycled
    void userData(const UserData& value) { m_pUserData = value; }

    void OnClickBtn(SceneObject* /*go*/, EventData& /*evtData*/, const UIRuntimeParamArgvs& /*param*/) {
        OnClick.Raise(this);
    }

    void Start() override;
    void OnRecyle() override;

private:
    UserData m_pUserData;

    FIELDS(CityPanelRoot, location, markerType, uiSerializer, sortingOrder, lod, lodControllers, lodShowControllers,
        clickEffect, clickEffectScale, guide)
};

}
