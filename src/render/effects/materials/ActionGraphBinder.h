#pragma once

#include "actionstate/GlobalSucceedAction.h"
#include "actor/model/AActionGraphBinder.h"
#include "framework/instance/ACameraSlots.h"
#include "render/effects/materials/BodyPart.h"

namespace morvane {

// The binder that actor prefabs use: it also lists the model's breakable parts and its camera views.
class ActionGraphBinder : public AActionGraphBinder {
    TYPE(ActionGraphBinder, AActionGraphBinder)
public:
    std::vector<Ref<BodyPart>> bodyParts;
    Ref<ACameraSlots> cameraSlot;

    int GetBodyPartsCount() const override { return static_cast<int>(bodyParts.size()); }
    IBodyPart* GetBodyParts(int index) const override;
    ACameraSlots* GetCameraSlot() const override { return cameraSlot.Get(); }
    void OnRecyle() override;

    FIELDS(bodyParts, cameraSlot)
};

// The asset that lists a game's action graphs.
class ActionGraphAssets : public AActionGraphAssets {
    TYPE(ActionGraphAssets, AActionGraphAssets)
};

}
