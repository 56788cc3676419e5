/*
 * Turns shape calls into coloured lines and triangles, held in one queue for 2D and one for 3D
 * until Render draws and empties both. Wireframes are built from lines, mostly through Arc, Ring,
 * Join and Frame, while solids add triangles and quads. Shapes are computed when they are queued,
 * not when they are drawn, so sizes in pixels and points that face the camera depend on the camera
 * of the previous Render. Draw copies a queue into a mesh that is kept between frames, with its
 * triangles sorted and its lines after them.
 */
#include "startup/native/Visualizer.h"

#include "engine/render/FrameLog.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <limits>

namespace morvane {

static constexpr int NUM_SEGMENTS = 32; // Segments of a full circle.
static constexpr float Epsilon = std::numeric_limits<float>::epsilon();

static Vector3 At(const Matrix4x4& transform, float x, float y, float z) {
    return transform.MultiplyPoint3x4({x, y, z});
}

// ---- Points, lines, areas

void Visualizer::renderLine2D(const Vector3& v0, const Vector3& v1, const Color& color) {
    m_Queue2D.lines.push_back({v0, v1, color});
}
void Visualizer::renderLine3D(const Vector3& v0, const Vector3& v1, const Color& color) {
    m_Queue3D.lines.push_back({v0, v1, color});
}
void Visualizer::renderTriangle2D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Color& color) {
    m_Queue2D.triangles.push_back({{v0, v1, v2}, (v0 + v1 + v2) / 3.0f, color});
}
void Visualizer::renderTriangle3D(const Vector3& v0, const Vector3& v1, const Vector3& v2, const Color& color) {
    m_Queue3D.triangles.push_back({{v0, v1, v2}, (v0 + v1 + v2) / 3.0f, color});
}
void Visualizer::renderQuad2D(
    const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3, const Color& color) {
    // Both halves store the centre of the whole quad, so they get the same sort order. With a
    // centre each, another shape could be sorted between them.
    const Vector3 center = (v0 + v1 + v2 + v3) / 4.0f;
    m_Queue2D.triangles.push_back({{v0, v1, v2}, center, color});
    m_Queue2D.triangles.push_back({{v2, v3, v0}, center, color});
}
void Visualizer::renderQuad3D(
    const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3, const Color& color) {
    const Vector3 center = (v0 + v1 + v2 + v3) / 4.0f;
    m_Queue3D.triangles.push_back({{v0, v1, v2}, center, color});
    m_Queue3D.triangles.push_back({{v2, v3, v0}, center, color});
}

void Visualizer::renderPoint2D(const Vector3& v, float size, const Color& color) {
    const Vector3 right{size, 0, 0}, up{0, size, 0};
    renderQuad2D(v - right - up, v + right - up, v + right + up, v - right + up, color);
}
void Visualizer::renderPoint3D(const Vector3& v, float size, const Color& color) {
    // The square is turned when it is queued, so it faces the camera of the last Render. Before
    // the first one there is no camera, and the default rotation is used.
    const Quaternion view = m_pLastCamera ? m_pLastCamera->GetTransform().Rotation() : Quaternion();
    const Vector3 right = view * Vector3::Right * size, up = view * Vector3::Up * size;
    renderQuad3D(v - right - up, v + right - up, v + right + up, v - right + up, color);
}

void Visualizer::renderScissor(float x, float y, float width, float height, const Color& color) {
    // Flips y, because 2D points count from the lower edge: y = 0.2 with a height of 0.3 gives top
    // = 0.8 and bottom = 0.5.
    const float right = x + width, top = 1 - y, bottom = top - height;
    renderLine2D({x, top, 0}, {right, top, 0}, color);
    renderLine2D({x, bottom, 0}, {right, bottom, 0}, color);
    renderLine2D({x, top, 0}, {x, bottom, 0}, color);
    renderLine2D({right, top, 0}, {right, bottom, 0}, color);
}

// ---- Arrows

float Visualizer::getScale(const Vector3& position) const {
    if (!m_pLastCamera) return 0;
    const Transform& eye = m_pLastCamera->GetTransform();
    // This is the depth along the view axis, not the straight distance, because the height of the
    // view depends on depth alone. It is zero or negative beside or behind the camera.
    const float distance = Dot(position - eye.Position(), eye.Forward());
    // The view height divided by the target height is the world length of one pixel. A view 10
    // units high on 1000 pixels gives 0.01, so 100 pixels cover 1 unit.
    return distance > Epsilon ? m_pLastCamera->ViewHeight(distance) / m_pLastCamera->TargetSize().y * m_nSize : 0;
}

// Turns `v` by 90 degrees within the yz plane if it is steep, and within the xy plane otherwise.
// For a unit vector, the part that is kept is then at least 0.7 long, so Normalize never gets a
// vector near zero. For v = (0, 0, 1) the xy form would be (0, 0, 0), while the steep form gives
// (0, -1, 0). The cross product of two perpendicular unit vectors needs no normalizing.
void Visualizer::orthoBasis(const Vector3& v, Vector3& tangent, Vector3& binormal) {
    const bool isSteep = std::abs(v.z) > 0.7f;
    tangent = Normalize(isSteep ? Vector3{0, -v.z, v.y} : Vector3{-v.y, v.x, 0});
    binormal = Cross(v, tangent);
}

// `direction` must be a unit vector for the arrow to be `m_nSize` pixels long, as it is not
// normalized here. Nothing is queued before the first Render or for a position behind the camera,
// where getScale returns 0.
void Visualizer::renderDirection(const Vector3& position, const Vector3& direction, const Color& color) {
    const float length = getScale(position);
    if (length > Epsilon) renderVector(position, position + direction * length, color);
}

void Visualizer::renderVector(const Vector3& position, const Vector3& end, const Color& color) {
    // The head is a quarter of `m_nSize` pixels long, measured at the tip: 25 pixels for a size of
    // 100.
    const float length = Length(end - position), head = getScale(end) * 0.25f;
    if (length < Epsilon) return;
    renderLine3D(position, end, color);
    // A short arrow stays a plain line, since its head would cover half of it or more. The same
    // happens when getScale returns 0 for the tip.
    if (head >= length * 0.5f || head <= Epsilon) return;

    const Vector3 direction = (end - position) / length, base = end - direction * head;
    Vector3 tangent, binormal;
    orthoBasis(direction, tangent, binormal);
    // Gives a point on the circle where the head begins. Its radius is 0.2 of the head's length,
    // so a head 25 pixels long is 10 pixels wide.
    auto rim = [&](int i) {
        const float angle = i * 2 * Pi / 16;
        return base + (tangent * std::sin(angle) + binormal * std::cos(angle)) * (0.2f * head);
    };
    for (int i = 0; i < 16; ++i) renderTriangle3D(rim(i), rim(i + 1), end, color);
}

// ---- Boxes

static constexpr int BoxEdges[12][2] = {
    {0, 1}, {1, 3}, {3, 2}, {2, 0}, {4, 5}, {5, 7}, {7, 6}, {6, 4}, {0, 4}, {1, 5}, {3, 7}, {2, 6}};
// Bits 0, 1 and 2 of a corner number select the positive side in x, y and z. The first row, 3, 1,
// 5, 7, has bit 0 set throughout and is the face at x = 1. Each row goes around its face, because
// renderQuad3D splits a quad along a diagonal and needs neighbouring corners in sequence.
static constexpr size_t BoxFaces[6][4] = {
    {3, 1, 5, 7}, {0, 2, 6, 4}, {2, 3, 7, 6}, {1, 0, 4, 5}, {4, 6, 7, 5}, {2, 0, 1, 3}};

// `place` transforms each corner of the box from -1 to 1. In the result x alternates fastest, then y.
template<class Place> static std::array<Vector3, 8> BoxCorners(const Place& place) {
    std::array<Vector3, 8> corners;
    for (int i = 0; i < 8; ++i)
        corners[static_cast<size_t>(i)] =
            place(Vector3{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f});
    return corners;
}
static std::array<Vector3, 8> BoxCorners(const Vector3& size, const Matrix4x4& transform) {
    // The corners run from -1 to 1, a width of two, so the size is halved: a size of 4 puts them
    // at -2 and 2.
    const Matrix4x4 place = transform * Matrix4x4::TRS({}, {}, size * 0.5f);
    return BoxCorners([&](const Vector3& corner) { return place.MultiplyPoint3x4(corner); });
}

void Visualizer::Join(const Corners& corners, const Color& color) {
    for (auto [from, to] : BoxEdges)
        renderLine3D(corners[static_cast<size_t>(from)], corners[static_cast<size_t>(to)], color);
}

void Visualizer::renderBox(const Vector3& size, const Matrix4x4& transform, const Color& color) {
    Join(BoxCorners(size, transform), color);
}
void Visualizer::renderSolidBox(const Vector3& size, const Matrix4x4& transform, const Color& color) {
    const Corners c = BoxCorners(size, transform);
    Join(c, color);
    for (auto& face : BoxFaces) renderQuad3D(c[face[0]], c[face[1]], c[face[2]], c[face[3]], color);
}
void Visualizer::renderFrustum(const Matrix4x4& projection, const Matrix4x4& transform, const Color& color) {
    // The box from -1 to 1 is the clip volume, so the projection must use that range for depth as
    // well. The inverse takes its corners back to view space, which needs a perspective divide and
    // therefore MultiplyPoint. `transform` then places them in the world.
    const Matrix4x4 fromClip = projection.Inverse();
    auto place = [&](const Vector3& corner) { return transform.MultiplyPoint3x4(fromClip.MultiplyPoint(corner)); };
    Join(BoxCorners(place), color);
}

void Visualizer::renderBoundBox(
    const Vector3& bound_min, const Vector3& bound_max, const Matrix4x4& transform, const Color& color) {
    // The transformed bounds are already in world space, so the box is only moved to their centre.
    // Passing `transform` on to renderBox would apply it twice.
    const auto box = engine::Bounds::FromCorners(bound_min, bound_max).Transformed(transform);
    renderBox(box.Size(), Matrix4x4::Translate(box.center), color);
}
void Visualizer::renderBoundSphere(
    const Vector3& center, float radius, const Matrix4x4& transform, const Color& color) {
    if (radius <= 0) return;
    // The longest transformed axis sets the radius, so that the sphere still encloses a stretched
    // shape: a scale of (1, 2, 3) turns a radius of 1 into 3.
    float scale = 0;
    for (const Vector3& axis : {Vector3::Right, Vector3::Up, Vector3::Forward})
        scale = std::max(scale, Length(transform.MultiplyVector(axis)));
    renderSphere(radius * scale, Matrix4x4::Translate(transform.MultiplyPoint3x4(center)), color);
}

// ---- Round wireframes

template<class Point>
void Visualizer::Arc(
    float from, float to, int segments, const Matrix4x4& transform, const Color& color, const Point& point) {
    Vector3 last;
    // Drawing `segments` lines takes one more point than that, and the first point only sets
    // `last`.
    for (int i = 0; i <= segments; ++i) {
        const float angle = from + (to - from) * i / segments;
        // At angle 0 the sine is 0 and the cosine is 1, so an arc starts on the axis that `point`
        // multiplies by its second argument.
        const Vector3 next = transform.MultiplyPoint3x4(point(std::sin(angle), std::cos(angle)));
        if (i > 0) renderLine3D(last, next, color);
        last = next;
    }
}
// The range is a full turn, so the last point falls on the first and no closing line is needed.
template<class Point> void Visualizer::Ring(const Matrix4x4& transform, const Color& color, const Point& point) {
    Arc(0, 2 * Pi, NUM_SEGMENTS, transform, color, point);
}

void Visualizer::renderCircle(float radius, const Matrix4x4& transform, const Color& color) {
    Ring(transform, color, [&](float s, float c) { return Vector3{s * radius, c * radius, 0}; });
}

void Visualizer::renderEllipse(const Vector3& r, const Matrix4x4& transform, const Color& color) {
    Ring(transform, color, [&](float s, float c) { return Vector3{0, r.y * s, r.z * c}; });
    Ring(transform, color, [&](float s, float c) { return Vector3{r.x * s, 0, r.z * c}; });
    Ring(transform, color, [&](float s, float c) { return Vector3{r.x * s, r.y * c, 0}; });
}
void Visualizer::renderSphere(float radius, const Matrix4x4& transform, const Color& color) {
    renderEllipse({radius, radius, radius}, transform, color);
}

void Visualizer::renderSector(float radius, float angle, const Matrix4x4& transform, const Color& color) {
    // A full circle has no sides, so the two radii to the centre are left out.
    if (std::abs(angle - 360) <= 0.01f) return renderCircle(radius, transform, color);
    const float half = angle * ToRadians / 2;
    auto point = [&](float s, float c) { return Vector3{s * radius, c * radius, 0}; };
    // Angle 0 is the y axis, and the sector spreads evenly around it: 90 degrees runs from -45 to
    // 45.
    Arc(-half, half, NUM_SEGMENTS, transform, color, point);
    for (float side : {-half, half})
        renderLine3D(transform.MultiplyPoint3x4(point(std::sin(side), std::cos(side))), At(transform, 0, 0, 0), color);
}

void Visualizer::renderCone(float radius, float angle, const Matrix4x4& transform, const Color& color) {
    // At 180 degrees the rim shrinks to a point, and the shape is a whole sphere.
    if (angle == 180) return renderSphere(radius, transform, color);
    // Unlike in renderSector, `angle` is not halved: it is measured from the z axis to the side,
    // so 60 degrees opens 120 in all. The rim then lies at z = 0.5 * radius, about 0.87 * radius
    // from the axis.
    const float half = angle * ToRadians, rim = std::sin(half) * radius, z = std::cos(half) * radius;
    Arc(-half, half, NUM_SEGMENTS, transform, color, [&](float s, float c) { return Vector3{0, s, c} * radius; });
    Arc(-half, half, NUM_SEGMENTS, transform, color, [&](float s, float c) { return Vector3{s, 0, c} * radius; });
    Ring(transform, color, [&](float s, float c) { return Vector3{s * rim, c * rim, z}; });

    const Vector3 origin = At(transform, 0, 0, 0);
    for (float side : {-rim, rim}) {
        renderLine3D(At(transform, side, 0, z), origin, color);
        renderLine3D(At(transform, 0, side, z), origin, color);
    }
    // Beyond 90 degrees the surface is widest at z = 0 and not at the rim, so a circle marks that
    // place.
    if (angle > 90) renderCircle(radius, transform, color);
}

// Draws the four side lines of a cylinder or capsule and, with `isCrossed`, the diameters of both ends.
void Visualizer::Frame(float radius, float height, const Matrix4x4& transform, const Color& color, bool isCrossed) {
    const float h = height / 2, r = radius;
    for (float side : {-r, r}) {
        renderLine3D(At(transform, side, 0, -h), At(transform, side, 0, h), color);
        renderLine3D(At(transform, 0, side, -h), At(transform, 0, side, h), color);
    }
    if (!isCrossed) return;
    for (float z : {-h, h}) {
        renderLine3D(At(transform, -r, 0, z), At(transform, r, 0, z), color);
        renderLine3D(At(transform, 0, -r, z), At(transform, 0, r, z), color);
    }
}

void Visualizer::renderCylinder(float radius, float height, const Matrix4x4& transform, const Color& color) {
    for (float z : {-height / 2, height / 2})
        Ring(transform, color, [&](float s, float c) { return Vector3{s * radius, c * radius, z}; });
    Frame(radius, height, transform, color, true);
}

void Visualizer::renderCapsule(float radius, float height, const Matrix4x4& transform, const Color& color) {
    const float r = radius;
    for (float side : {-1.0f, 1.0f}) {
        const float z = side * height / 2;
        Ring(transform, color, [&](float s, float c) { return Vector3{s * r, c * r, z}; });
        // The sine is not negative between 0 and pi, so `side` alone decides which way the half
        // circle bulges. The whole capsule is `height` + 2 * `radius` long.
        Arc(0, Pi, 16, transform, color, [&](float s, float c) { return Vector3{c * r, 0, z + side * s * r}; });
        Arc(0, Pi, 16, transform, color, [&](float s, float c) { return Vector3{0, c * r, z + side * s * r}; });
    }
    Frame(radius, height, transform, color, false);
}

// ---- Round solids

void Visualizer::Outlined(std::initializer_list<Vector3> corners, const Color& color) {
    // Expects three or four corners, in sequence around the shape. Any count but three takes the
    // quad branch, which reads four.
    const Vector3* c = corners.begin();
    if (corners.size() == 3) renderTriangle3D(c[0], c[1], c[2], color);
    else renderQuad3D(c[0], c[1], c[2], c[3], color);
    for (size_t i = 0; i < corners.size(); ++i) renderLine3D(c[i], c[(i + 1) % corners.size()], color);
}

// Draws a sphere of 16 bands by 16 slices, with its two halves moved `height` apart.
void Visualizer::Rounding(float radius, float height, const Matrix4x4& transform, const Color& color) {
    constexpr int Parts = 16;
    for (int band = 0; band < Parts; ++band) {
        // Bands 0 to 7 move up and 8 to 15 move down. The equator is thus used twice, at both ends
        // of the gap that renderSolidCapsule fills with its wall.
        const float shift = band < Parts / 2 ? height / 2 : -height / 2;
        auto point = [&](int border, int slice) {
            // Border 0 is the pole at +z, 8 the equator and 16 the other pole. The modulo gives
            // slice 16 exactly the angle of slice 0, so the seam closes.
            const float latitude = Pi / 2 - border * Pi / Parts, longitude = slice % Parts * 2 * Pi / Parts;
            const float ring = border % Parts ? std::cos(latitude) * radius : 0; // The poles collapse to points.
            return At(
                transform, ring * std::cos(longitude), ring * std::sin(longitude), std::sin(latitude) * radius + shift);
        };
        for (int i = 0; i < Parts; ++i) {
            // The first and last bands touch a pole, where two corners of a quad would coincide,
            // so they are made of triangles.
            if (band == 0) Outlined({point(0, i), point(1, i), point(1, i + 1)}, color);
            else if (band == Parts - 1) Outlined({point(Parts, i), point(band, i), point(band, i + 1)}, color);
            else Outlined({point(band, i), point(band + 1, i), point(band + 1, i + 1), point(band, i + 1)}, color);
        }
    }
}

void Visualizer::renderSolidSphere(float radius, const Matrix4x4& transform, const Color& color) {
    Rounding(radius, 0, transform, color);
}

void Visualizer::renderSolidCapsule(float radius, float height, const Matrix4x4& transform, const Color& color) {
    Rounding(radius, height, transform, color);

    // Uses the same 16 angles as Rounding, so the corners of the wall meet those of the caps.
    auto point = [&](int slice, float z) {
        const float angle = slice % 16 * 2 * Pi / 16;
        return At(transform, std::cos(angle) * radius, std::sin(angle) * radius, z);
    };
    const float h = height / 2;
    for (int i = 0; i < 16; ++i) Outlined({point(i, h), point(i, -h), point(i + 1, -h), point(i + 1, h)}, color);
}

void Visualizer::renderSolidCylinder(float radius, float height, const Matrix4x4& transform, const Color& color) {
    auto point = [&](int i, float z) {
        const float angle = i % NUM_SEGMENTS * 2 * Pi / NUM_SEGMENTS;
        return At(transform, std::sin(angle) * radius, std::cos(angle) * radius, z);
    };
    const float h = height / 2;

    for (int i = 0; i < NUM_SEGMENTS; ++i) {
        for (float z : {h, -h}) {
            renderLine3D(point(i, z), point(i + 1, z), color);
            renderTriangle3D(At(transform, 0, 0, z), point(i, z), point(i + 1, z), color);
        }
        renderQuad3D(point(i, h), point(i + 1, h), point(i + 1, -h), point(i, -h), color);
    }
    // The four side lines meet the rim at segments 0, 8, 16 and 24, so they run along edges of the
    // wall.
    Frame(radius, height, transform, color, true);
}

// ---- Drawing

Visualizer::~Visualizer() {
    for (Queue* queue : {&m_Queue2D, &m_Queue3D}) DestroyNow(queue->mesh.Get());
    DestroyNow(m_pMaterial.Get());
}

void Visualizer::Clear() {
    for (Queue* queue : {&m_Queue2D, &m_Queue3D}) {
        // Only the shapes go: the vectors keep their capacity, and the meshes stay for the next
        // Draw.
        queue->lines.clear();
        queue->triangles.clear();
    }
}

template<class Order> void Visualizer::Draw(Queue& queue, const Order& order) {
    if (queue.lines.empty() && queue.triangles.empty()) return;

    if (!queue.mesh) {
        queue.mesh = &Mesh::Make("shapes", {}, {});
        // Sub-mesh 0, which Make must provide, takes the triangles, and this added one takes the
        // lines. The indices used below depend on that sequence.
        queue.mesh->subMeshes.push_back({{}, MeshTopology::Lines});
    }

    Mesh& mesh = *queue.mesh;
    mesh.Clear();
    auto add = [&](SubMesh& part, const Vector3& corner, Color32 color) {
        // The index is taken before the vertex is added, so it is that of the new vertex. Corners
        // are not shared between shapes.
        part.indices.push_back(static_cast<uint32_t>(mesh.vertices.size()));
        mesh.vertices.push_back(corner);
        mesh.colors.push_back(color);
    };

    for (Triangle& triangle : queue.triangles) triangle.order = order(triangle.center);
    std::sort(queue.triangles.begin(), queue.triangles.end(),
        [](const Triangle& a, const Triangle& b) { return a.order < b.order; });
    for (const Triangle& triangle : queue.triangles)
        for (const Vector3& corner : triangle.corners) add(mesh.subMeshes[0], corner, triangle.color);
    for (const Line& line : queue.lines) {
        add(mesh.subMeshes[1], line.from, line.color);
        add(mesh.subMeshes[1], line.to, line.color);
    }

    if (!m_pMaterial) m_pMaterial = &Material::Make("shapes", Shader::Colored());
    // Triangles are recorded first, so the lines of a queue, such as the edges of a solid, come
    // after its faces.
    for (int part : {0, 1}) m_Buffer.DrawMesh(mesh, {}, *m_pMaterial, part);
}

void Visualizer::Render(Camera& camera) {
    m_pLastCamera = &camera;
    const Vector3 forward = camera.GetTransform().Forward();
    m_Buffer.Clear();

    // Negating the depth puts the farthest triangle first: depth 10 becomes -10 and precedes depth
    // 2 at -2. The camera's position is left out, as it would shift each value by the same amount.
    Draw(m_Queue3D, [&](const Vector3& center) { return -Dot(center, forward); });
    if (!m_Queue2D.lines.empty() || !m_Queue2D.triangles.empty()) {
        // Maps 0 to 1 onto the whole target in both directions. It is recorded after the 3D
        // shapes, which still need the camera's own matrices.
        m_Buffer.SetViewProjection({}, Matrix4x4::Ortho(0, 1, 0, 1, -1, 100));
        Draw(m_Queue2D, [](const Vector3& center) { return center.z; });
        m_Buffer.SetViewProjection(camera.WorldToCamera(), camera.Projection()); // Restore it for later draws.
    }

    theFrameLog.Execute(m_Buffer, camera);
    // Shapes last for one Render, so a caller queues them again for each frame, and a second
    // camera would not show them.
    Clear();
}

}
