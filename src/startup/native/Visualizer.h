#pragma once

#include "core/Engine.h"
#include "engine/render/Camera.h"
#include "engine/render/CommandBuffer.h"

namespace morvane {

// Shapes that show a programmer what happens. They are queued at any time and drawn once, by Render:
//
//     Visualizer& draw = GameDelegate::visualizer();
//     draw.renderSphere(range, hero.LocalToWorld(), Color::Red);
//     GameDelegate::PostRender(camera);              // once a frame, when the scene has been drawn
//
// Points "2D" go from 0 to 1 over the screen, up from its lower left corner; of two, that with the higher z lies on
// top. What comes with a transform is given in its space, around the origin there. Angles are degrees, sizes of boxes
// whole.
class Visualizer {
public:
    ~Visualizer();

    int m_nSize = 100; // pixels that the arrow of a direction is long

    void renderPoint2D(const Vector3& v, float size, const Color& color); // a square of twice the size
    void renderPoint3D(const Vector3& v, float size, const Color& color); // likewise, facing the camera
    void renderLine2D(const Vector3& v0, const Vector3& v1, const Color& color);
    void renderLine3D(const Vector3& v0, const Vector3& v1, const Color& color);
    void renderTriangle2D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Color& color);
    void renderTriangle3D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Color& color);
    void renderQuad2D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3, const Color& color);
    void renderQuad3D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3, const Color& color);
    void renderScissor(float x, float y, float width, float height, const Color& color); // y down from the top

    void renderVector(const Vector3& position, const Vector3& end, const Color& color); // an arrow
    void renderDirection(const Vector3& position, const Vector3& direction, const Color& color);

    void renderBox(const Vector3& size, const Matrix4x4& transform, const Color& color);
    void renderFrustum(const Matrix4x4& projection, const Matrix4x4& transform, const Color& color);
    void renderCircle(float radius, const Matrix4x4& transform, const Color& color); // around z
    void renderSector(
        float radius, float angle, const Matrix4x4& transform, const Color& color);             // around y, in x and y
    void renderCone(float radius, float angle, const Matrix4x4& transform, const Color& color); // from the origin
    void renderSphere(float radius, const Matrix4x4& transform, const Color& color);
    void renderEllipse(const Vector3& radius, const Matrix4x4& transform, const Color& color);
    void renderCylinder(float radius, float height, const Matrix4x4& transform, const Color& color); // along z
    void renderCapsule(float radius, float height, const Matrix4x4& transform, const Color& color);  // without its caps
    void renderSolidBox(const Vector3& size, const Matrix4x4& transform, const Color& color);
    void renderSolidSphere(float radius, const Matrix4x4& transform, const Color& color);
    void renderSolidCapsule(float radius, float height, const Matrix4x4& transform, const Color& color);
    void renderSolidCylinder(float radius, float height, const Matrix4x4& transform, const Color& color);
    // The box along the axes of the world, and the sphere, around a transformed one.
    void renderBoundBox(
        const Vector3& bound_min, const Vector3& bound_max, const Matrix4x4& transform, const Color& color);
    void renderBoundSphere(const Vector3& center, float radius, const Matrix4x4& transform, const Color& color);

    // The length in the world that covers `m_nSize` pixels there, as the last camera saw it; 0 if it did not.
    float getScale(const Vector3& position) const;
    // Two directions that stand upright on `v` and on each other. All have length 1.
    static void orthoBasis(const Vector3& v, Vector3& tangent, Vector3& binormal);

    void Clear(); // forgets what is queued
    void Render(Camera& camera);

private:
    struct Line {
        Vector3 from, to;
        Color32 color;
    };
    struct Triangle {
        Vector3 corners[3], center; // the center of what it is a part of
        Color32 color;
        float order = 0; // those with a lower one are drawn first
    };
    struct Queue {
        std::vector<Line> lines;
        std::vector<Triangle> triangles;
        Ref<Mesh> mesh;
    };
    using Corners = std::array<Vector3, 8>;

    void Join(const Corners& corners, const Color& color); // by the edges of a box
    // Joins the points that `point` gives for the sine and cosine of the angles between these two, in radians.
    template<class Point>
    void Arc(float from, float to, int segments, const Matrix4x4& transform, const Color& color, const Point& point);
    template<class Point> void Ring(const Matrix4x4& transform, const Color& color, const Point& point);
    void Outlined(std::initializer_list<Vector3> corners, const Color& color); // a triangle or quad with its borders
    void Frame(float radius, float height, const Matrix4x4& transform, const Color& color, bool isCrossed);
    void Rounding(float radius, float height, const Matrix4x4& transform, const Color& color);
    template<class Order> void Draw(Queue& queue, const Order& order);

    Queue flat, spatial;
    Ref<Material> material;
    Ref<Camera> lastCamera;
    CommandBuffer buffer{"visualizer"};
};

}
