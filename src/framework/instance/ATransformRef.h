#pragma once

#include "framework/instance/DyncmicTransformCollects.h"

namespace morvane {

// Lists a place in DyncmicTransformCollects for as long as its object lives, active or not.
class ATransformRef : public Component {
    TYPE(ATransformRef, Component)
public:
    std::string strSymbole;      // empty: the name of the object
    int GUID = 0;                // 0: none
    Ref<Transform> refTransform; // none: its own
    Ref<Renderer> refRenderer;
    Ref<Component> serialized; // the table of its widgets, if it is an interface
    FIELDS(strSymbole, GUID, refTransform, refRenderer, serialized)

    void RefreshRef();

    void Awake() override { RefreshRef(); }
    void OnEnable() override { RefreshRef(); }
    void OnDestroy() override;

private:
    const std::string& Symbole() const { return strSymbole.empty() ? Name() : strSymbole; }
};

}
