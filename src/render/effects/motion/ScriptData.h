#pragma once

#include "core/Engine.h"
#include "engine/render/Material.h"
#include "engine/scene/Component.h"

// Authored data that only the game's scripts read.
namespace morvane {

class AnimatorCross : public Component {
    TYPE(AnimatorCross, Component)
public:
    std::string strName1, strName2;
    FIELDS(strName1, strName2)
};

class ElementMatBinder : public Component {
    TYPE(ElementMatBinder, Component)
public:
    std::vector<Ref<Material>> elementMats = std::vector<Ref<Material>>(6);
    FIELDS(elementMats)
};

// A camera's pose at a time.
struct KeyFrame {
    float time = 0; // seconds
    Vector3 position, eulerAngle;
    float fov = 0;
    FIELDS(time, position, eulerAngle, fov)

    static const KeyFrame Epsilon; // the invalid key frame

    void Init() { *this = Epsilon; }
    bool isValid() const { return time >= 0; }
};
inline constexpr KeyFrame KeyFrame::Epsilon{-1, {}, {}, 0};

}
