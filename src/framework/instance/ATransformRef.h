#pragma once

#include "framework/instance/DyncmicTransformCollects.h"

namespace morvane {

class AComSerialized;

// Registers a transform in DyncmicTransformCollects until its object is destroyed, even while the object is inactive.
class ATransformRef : public Component {
    TYPE(ATransformRef, Component)
public:
    std::string strSymbole;      // empty: the name of the object
    int GUID = 0;                // 0: none
    Ref<Transform> refTransform; // null: the object's own transform
    Ref<Renderer> refRenderer;
    Ref<AComSerialized> serialized; // the widget table, if the object is UI
    FIELDS(strSymbole, GUID, refTransform, refRenderer, serialized)

    void RefreshRef();

    void Awake() override { RefreshRef(); }
    void OnEnable() override { RefreshRef(); }
    void OnDestroy() override;

private:
    const std::string& Symbole() const { return strSymbole.empty() ? Name() : strSymbole; }
};

}
