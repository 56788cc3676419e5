#pragma once

#include "core/Engine.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace morvane {

// Switches a panel between three looks. A look is an authored list of small changes, applied in order. One that grays
// out needs GlobalDefaultResources::UIGrayMat, a material with "shader:UI/Gray", which the scripts set.
class SpecialUICustomBehaviour : public Component {
    TYPE(SpecialUICustomBehaviour, Component)
public:
    enum class CustomOperateType : int { Active = 1, Color, AnchorPosition, Gray };

    struct CustomUIDate {
        Ref<Component> ui;
        CustomOperateType customOperateType{};
        bool active = false; // shown, or grayed
        Color color;
        Vector3 anchorPosition;
        FIELDS(ui, customOperateType, active, color, anchorPosition)
    };

    std::vector<CustomUIDate> vNormalUI, vSpecialUI, vSpecialUI2;

    void OnNormal() const { Apply(vNormalUI); }
    void OnSpecial() const { Apply(vSpecialUI); }
    void OnSpecial2() const { Apply(vSpecialUI2); }
    static void SetUIData(const CustomUIDate& entry);

private:
    static void Apply(std::vector<CustomUIDate> look);

    FIELDS(vNormalUI, vSpecialUI, vSpecialUI2)
};

}
