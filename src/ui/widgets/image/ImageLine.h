#pragma once

#include "core/Engine.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// Draws thick straight lines, one for each pair of points. The sprite repeats along them, so its texture must wrap.
class ImageLine : public UIImage {
    TYPE(ImageLine, UIImage)
public:
    float width() const { return _width; }
    void width(float value);

    // Points are relative to the centre of the rectangle. An index outside the list is logged.
    void SetPositions(std::vector<Vector3> points);
    void SetPosition(int index, const Vector3& point);
    Vector3 GetPosition(int index) const;

    void OnPopulateMesh(MeshBuilder& mesh) override;

private:
    [[nodiscard]] bool CheckIndex(int index) const;

    float _width = 0;
    std::vector<Vector3> positions;

    FIELDS(_width, positions)
};

}
