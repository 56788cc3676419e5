#pragma once

#include "battle/tables/FieldRows.h"

namespace morvane {

// The sample's class for EActorType::Element: a chest, a barrel, or whatever its PropRow says.
class Prop : public AObsElement {
    TYPE(Prop, AObsElement)
public:
    const PropRow& Row() const; // returns an empty row once the prop has been freed

    uint32_t GetConfigID() const override { return Row().id; }
    EObstacleType GetObstacleType() const override { return Row().obstacleType; }
    bool PlayState(std::string_view) override { return false; } // it has no animations, and so vanishes when it breaks

protected:
    float GetCollisonGap() const override { return 1000; }
    void OnContextDataDirty() override;
};

}
