#pragma once

#include "core/Engine.h"
#include "engine/math/Matrix.h"

#include <span>

namespace engine {
class Camera;
class Material;
}

namespace morvane {

// One baked blade of grass.
struct GrassBladeData {
    Vector3 position;        // of its foot
    Vector3 normal, tangent; // the directions of its height and its width
    Vector3 scale;           // width, height, 1
    uint8_t texRow = 0;      // the texture variant
    uint8_t texCol = 0;      // the layer, 0 to 3
    FIELDS(position, normal, tangent, scale, texRow, texCol)
};

// A way to draw a field of blades. Call Update and Render once a frame.
class IGrass {
public:
    virtual ~IGrass() = default;

    virtual void Clear() = 0;
    virtual void Update(Camera* camera) = 0;
    virtual void Destroy() = 0;
    virtual void SetDatas(std::span<const GrassBladeData> datas) = 0;
    virtual void SetMaterial(Material* material) = 0;
    virtual void Render(Camera* camera) = 0;
    virtual void SetTransform(const Matrix4x4& t) = 0;
};

}
