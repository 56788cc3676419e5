#pragma once

#include "core/Engine.h"
#include "engine/render/Camera.h"
#include "engine/render/CommandBuffer.h"

namespace morvane {

// Draws debug shapes. They can be queued at any time, and are drawn once by the next Render:
//
//     Visualizer& draw = GameDelegate::visualizer();
//     draw.renderSphere(range, hero.LocalToWorld(), Color::Red);
//     GameDelegate::PostRender(camera);              // once a frame, when the scene has been drawn
//
// 2D points run from 0 to 1 across the screen, from its lower left corner; a higher z is drawn on top. Shapes with a
// transform are centred on its origin. Angles are in degrees, and box sizes are full extents.
class Visualizer {
public:
    ~Visualizer();

    int m_nSize = 100; // The length of a direction arrow, in pixels.

    void renderPoint2D(const Vector3& v, float size, const Color& color); // A square of side 2 * size.
    void renderPoint3D(const Vector3& v, float size, const Color& color); // The square faces the camera.
    void renderLine2D(const Vector3& v0, const Vector3& v1, const Color& color);
    void renderLine3D(const Vector3& v0, const Vector3& v1, const Color& color);
    void renderTriangle2D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Color& color);
    void renderTriangle3D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Color& color);
    void renderQuad2D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3, const Color& color);
    void renderQuad3D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3, const Color& color);
    void renderScissor(float x, float y, float width, float height, const Color& color); // y runs downwards.

    void renderVector(const Vector3& position, const Vector3& end, const Color& color); // Draws an arrow.
    void renderDirection(const Vector3& position, const Vector3& direction, const Color& color);

    void renderBox(const Vector3& size, const Matrix4x4& transform, const Color& color);
    void renderFrustum(const Matrix4x4& projection, const Matrix4x4& transform, const Color& color);
    void renderCircle(float radius, const Matrix4x4& transform, const Color& color); // In the xy plane.
    void renderSector(
        float radius, float angle, const Matrix4x4& transform, const Color& color); // In the xy plane, centred on y.
    void renderCone(
        float radius, float angle, const Matrix4x4& transform, const Color& color); // The apex is the origin.
    void renderSphere(float radius, const Matrix4x4& transform, const Color& color);
    void renderEllipse(const Vector3& radius, const Matrix4x4& transform, const Color& color);
    void renderCylinder(float radius, float height, const Matrix4x4& transform, const Color& color); // Along z.
    void renderCapsule(
        float radius, float height, const Matrix4x4& transform, const Color& color); // `height` excludes the caps.
    void renderSolidBox(const Vector3& size, const Matrix4x4& transform, const Color& color);
    void renderSolidSphere(float radius, const Matrix4x4& transform, const Color& color);
    void renderSolidCapsule(float radius, float height, const Matrix4x4& transform, const Color& color);
    void renderSolidCylinder(float radius, float height, const Matrix4x4& transform, const Color& color);
    // Draw the world-space bounds of a transformed box or sphere.
    void renderBoundBox(
        const Vector3& bound_min, const Vector3& bound_max, const Matrix4x4& transform, const Color& color);
    void renderBoundSphere(const Vector3& center, float radius, const Matrix4x4& transform, const Color& color);

    // Returns the world length that covers `m_nSize` pixels at a position, for the last camera; 0 if it is behind that.
    float getScale(const Vector3& position) const;
    // Computes two unit vectors perpendicular to the unit vector `v` and to each other.
    static void orthoBasis(const Vector3& v, Vector3& tangent, Vector3& binormal);

    void Clear(); // Discards the queued shapes.
    void Render(Camera& camera);

private:
    struct Line {
        Vector3 from, to;
        Color32 color;
    };
    struct Triangle {
        Vector3 corners[3], center; // `center` is that of the whole triangle or quad.
        Color32 color;
        float order = 0; // Lower values are drawn first.
    };
    struct Queue {
        std::vector<Line> lines;
        std::vector<Triangle> triangles;
        Ref<Mesh> mesh;
    };
    using Corners = std::array<Vector3, 8>;

    void Join(const Corners& corners, const Color& color); // Draws the edges of a box.
    // Draws a polyline through `point(sin, cos)` for angles from `from` to `to`, in radians.
    template<class Point>
    void Arc(float from, float to, int segments, const Matrix4x4& transform, const Color& color, const Point& point);
    template<class Point> void Ring(const Matrix4x4& transform, const Color& color, const Point& point);
    void Outlined(std::initializer_list<Vector3> corners, const Color& color); // A triangle or quad, with its edges.
    void Frame(float radius, float height, const Matrix4x4& transform, const Color& color, bool isCrossed);
    void Rounding(float radius, float height, const Matrix4x4& transform, const Color& color);
    template<class Order> void Draw(Queue& queue, const Order& order);

    Queue m_Queue2D, m_Queue3D;
    Ref<Material> m_pMaterial;
    Ref<Camera> m_pLastCamera;
    CommandBuffer m_Buffer{"visualizer"};
};

}
