/*
 * Checks debug shapes by the vertices they would draw, without looking at pixels. A render call
 * only queues its shape. Constructing a Drawing then runs PostRender, which emits what is queued,
 * and reads the vertices back from the frame log. Because this also empties the queue, a test
 * queues its shapes first and constructs one Drawing for each result. The camera, the frame log
 * and GameDelegate's visualizer are shared between the tests.
 */
#include "startup/native/Visualizer.h"

#include "Allocations.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Scene.h"
#include "startup/native/GameDelegate.h"

#include <doctest/doctest.h>

namespace morvane {

namespace {
// The camera is made on the first call and kept by reference, so the scene that was active then
// must stay loaded.
Camera& Eye() {
    static Camera& camera = Scenes::Active().Add("eye").Add<Camera>();
    return camera;
}

// Renders, and collects the drawn triangle and line vertices from the frame log, in the space of `transform`.
struct Drawing {
    std::vector<Vector3> triangles, lines;
    std::vector<Color32> colors;

    explicit Drawing(const Matrix4x4& transform = {}, bool isFlat = false) {
        // Vertices are taken back through the inverse, so a placed shape can be checked by the
        // simple equation of its own space.
        const Matrix4x4 back = transform.Inverse();
        theFrameLog.isOn = true;
        theFrameLog.Clear();
        GameDelegate::PostRender(Eye());
        int views = 0;
        for (const RenderCommand& command : theFrameLog.Commands()) {
            // The first change of the view and projection matrices separates the two parts: meshes
            // before it are 3D, and meshes after it are flat.
            views += command.kind == RenderCommand::SetViewProjection;
            if (command.kind != RenderCommand::DrawMesh || isFlat != (views > 0)) continue;
            const SubMesh& part = command.mesh->subMeshes[static_cast<size_t>(command.subMesh)];
            auto& list = part.topology == MeshTopology::Lines ? lines : triangles;
            // Indices are expanded, so a vertex shared by three box edges appears three times.
            for (uint32_t index : part.indices) list.push_back(back.MultiplyPoint3x4(command.mesh->vertices[index]));
            // Colors are per vertex, not per index, and those of the last matching mesh remain.
            colors = command.mesh->colors;
        }
    }
};
float Square(float x) { return x * x; }
}

TEST_CASE("visualizer: every corner lies on the shape") {
    Visualizer& draw = GameDelegate::visualizer();
    // Offset, rotation and uneven scale are combined, so leaving out or misordering one of them
    // moves corners off the shape.
    const Matrix4x4 place = Matrix4x4::TRS({3, 4, 5}, Quaternion::Euler(10, 20, 30), {1, 2, 3});
    const Color color = Color::Red;
    // These functions give 0 for a corner in its right place. Some results are negative inside the
    // shape, so the loop below takes the absolute value.
    auto sphere = [](const Vector3& v) { return Length(v) - 2; };
    auto circle = [](const Vector3& v) { return std::abs(v.z) + std::abs(Length(v) - 2); };
    // Sectors and cones also have lines that start at the center, which the plain circle and
    // sphere would reject.
    auto orCenter = [](auto shape) { return [=](const Vector3& v) { return Length(v) < 1e-3f ? 0 : shape(v); }; };
    auto box = [](const Vector3& v) {
        return std::abs(std::abs(v.x) - 1) + std::abs(std::abs(v.y) - 2) + std::abs(std::abs(v.z) - 3);
    };
    auto cylinder = [](const Vector3& v) { // Radius 2, from z = -3 to 3.
        // A corner must lie on an end face, either on the axis or on the rim, hence the smaller of
        // the two radial errors.
        return std::abs(std::abs(v.z) - 3) + std::min(std::hypot(v.x, v.y), std::abs(std::hypot(v.x, v.y) - 2));
    };
    auto capsule = [](const Vector3& v) {
        // Along the straight part the distance is taken from the axis, beyond it from the center
        // of the end's half sphere. The tip (0, 0, 5) gives 2 - 2 = 0. The small slack keeps
        // rounded seam corners in the first case.
        return std::abs(v.z) <= 3.0001f ? std::hypot(v.x, v.y) - 2 : std::hypot(v.x, v.y, std::abs(v.z) - 3) - 2;
    };
    // Dividing by the half axes turns the ellipsoid into a unit sphere: (0, 2, 0) gives 1 - 1 = 0.
    auto ellipse = [](const Vector3& v) { return std::sqrt(Square(v.x) + Square(v.y / 2) + Square(v.z / 3)) - 1; };
    const Matrix4x4 view = Matrix4x4::Perspective(90, 1, 1, 10);
    auto frustum = [](const Vector3& v) { // looks along -z
        // At 90 degrees the half width equals the depth, so corners have |x| = |y| = -z, with z at
        // -1 or -10.
        return std::abs(std::abs(v.x) + v.z) + std::abs(std::abs(v.y) + v.z) +
            std::min(std::abs(v.z + 1), std::abs(v.z + 10));
    };
    const struct {
        const char* name;
        std::function<void()> render;
        // These count primitives, not vertices. A circle has 32 lines, and a quarter sector adds
        // its two straight edges to make 34. At 359.995 degrees the sector counts as whole and
        // loses them.
        size_t lines, triangles;
        std::function<float(const Vector3&)> distance;
    } shapes[] = {
        {"box",
            [&] {
                draw.renderBox({2, 4, 6}, place, color);
            },
            12, 0, box},
        {"solid box",
            [&] {
                draw.renderSolidBox({2, 4, 6}, place, color);
            },
            12, 12, box},
        {"frustum", [&] { draw.renderFrustum(view, place, color); }, 12, 0, frustum},
        {"circle", [&] { draw.renderCircle(2, place, color); }, 32, 0, circle},
        {"sector", [&] { draw.renderSector(2, 90, place, color); }, 34, 0, orCenter(circle)},
        {"whole sector", [&] { draw.renderSector(2, 359.995f, place, color); }, 32, 0, circle},
        {"cone", [&] { draw.renderCone(2, 60, place, color); }, 100, 0, orCenter(sphere)},
        {"wide cone", [&] { draw.renderCone(2, 120, place, color); }, 132, 0, orCenter(sphere)},
        {"half a cone", [&] { draw.renderCone(2, 180, place, color); }, 96, 0, sphere},
        {"sphere", [&] { draw.renderSphere(2, place, color); }, 96, 0, sphere},
        {"ellipse",
            [&] {
                draw.renderEllipse({1, 2, 3}, place, color);
            },
            96, 0, ellipse},
        {"cylinder", [&] { draw.renderCylinder(2, 6, place, color); }, 72, 0, cylinder},
        {"capsule", [&] { draw.renderCapsule(2, 6, place, color); }, 132, 0, capsule},
        {"solid sphere", [&] { draw.renderSolidSphere(2, place, color); }, 992, 480, sphere},
        {"solid capsule", [&] { draw.renderSolidCapsule(2, 6, place, color); }, 1056, 512, capsule},
        {"solid cylinder", [&] { draw.renderSolidCylinder(2, 6, place, color); }, 72, 128, cylinder},
    };
    for (auto& shape : shapes) {
        CAPTURE(shape.name);
        shape.render();
        const Drawing drawn(place);
        CHECK(drawn.lines.size() == shape.lines * 2);
        CHECK(drawn.triangles.size() == shape.triangles * 3);
        float worst = 0;
        for (auto* corners : {&drawn.lines, &drawn.triangles})
            for (const Vector3& corner : *corners) worst = std::max(worst, std::abs(shape.distance(corner)));
        CHECK(worst < 1e-3f);
    }
    CHECK(Drawing().lines.empty()); // Shapes are drawn only once.

    // Scaling makes the x extent 2 to either side, the quarter turn about y carries it onto z, and
    // the offset puts it at x = 5.
    draw.renderBoundBox(
        {-1, 0, 0}, {1, 0, 0}, Matrix4x4::TRS({5, 0, 0}, Quaternion::Euler(0, 90, 0), {2, 1, 1}), color);
    for (const Vector3& corner : Drawing().lines) {
        CHECK(corner.x == doctest::Approx(5));
        CHECK(std::abs(corner.z) == doctest::Approx(2));
    }
    draw.renderBoundSphere({1, 0, 0}, 0, place, color);
    CHECK(Drawing().lines.empty());
    // The center scales to x = 2. The radius takes the largest factor, 1 * 3 = 3, so the shape
    // stays a sphere.
    draw.renderBoundSphere({1, 0, 0}, 1, Matrix4x4::TRS({}, {}, {2, 1, 3}), color);
    for (const Vector3& corner : Drawing().lines) CHECK(Distance(corner, {2, 0, 0}) == doctest::Approx(3));
}

TEST_CASE("visualizer: draws back to front, and 2D shapes last") {
    Visualizer& draw = GameDelegate::visualizer();
    auto square = [&](float z, const Color& color) { draw.renderPoint3D({0, 0, z}, 1, color); };
    square(5, Color::Red);
    square(9, Color::Green);
    square(5.5f, Color::Blue);
    // The depths are 9, 5.5 and 5, so distance decides and not the order of the calls.
    const Color32 order[] = {Color::Green, Color::Blue, Color::Red};
    Drawing drawn;
    // A square is two triangles with six vertices, so i / 6 is the number of the square.
    for (size_t i = 0; i < 18; ++i) CHECK(drawn.colors[i] == order[i / 6]);

    // Flat shapes go by ascending z, so green at 0 precedes red at 1 although it was queued later.
    draw.renderPoint2D({0.5f, 0.5f, 1}, 0.1f, Color::Red);
    draw.renderPoint2D({0.5f, 0.5f, 0}, 0.1f, Color::Green);
    draw.renderScissor(0.1f, 0.1f, 0.5f, 0.2f, Color::White);
    drawn = Drawing({}, true);
    const RenderCommand& last = theFrameLog.Commands().back(); // The camera's matrices are restored.
    CHECK(last.kind == RenderCommand::SetViewProjection);
    CHECK(theFrameLog.MatricesOf(last)[1] == Eye().Projection());
    CHECK(drawn.colors[0] == Color32(Color::Green));
    // The rectangle spans x from 0.1 to 0.1 + 0.5. Its y is measured from the opposite edge, which
    // gives 1 - 0.1 = 0.9 and 1 - 0.3 = 0.7.
    for (const Vector3& corner : drawn.lines) {
        CHECK((std::abs(corner.x - 0.1f) < 1e-6f || std::abs(corner.x - 0.6f) < 1e-6f));
        CHECK((std::abs(corner.y - 0.9f) < 1e-6f || std::abs(corner.y - 0.7f) < 1e-6f));
    }
}

TEST_CASE("visualizer: direction arrows have the same screen length at any distance") {
    Visualizer draw;
    draw.renderDirection({0, 0, 10}, Vector3::Up, Color::Red); // There is no camera yet.
    draw.Render(Eye());
    for (float distance : {2.0f, 20.0f}) {
        // getScale returns the world length that covers 100 pixels at this point, so it grows with
        // the distance.
        const Vector3 from{0, 0, distance}, to = from + Vector3::Up * draw.getScale(from);
        CHECK(Eye().WorldToScreen(to).y - Eye().WorldToScreen(from).y == doctest::Approx(100));
    }
    // A point behind the camera gets no length.
    CHECK(draw.getScale({0, 0, -1}) == 0);
    const struct {
        Vector3 end;
        int size;
        size_t triangles;
    } arrows[] = {{{0, 0, 10}, 100, 0}, {{1, 2, 12}, 100, 16}, {{1, 2, 12}, 0, 0}, {{0.1f, 0, 10}, 100, 0}};
    for (auto& arrow : arrows) {
        GameDelegate::visualizer().m_nSize = arrow.size;
        Drawing(); // Sets the last camera.
        GameDelegate::visualizer().renderVector({0, 0, 10}, arrow.end, Color::Red);
        const Drawing drawn;
        CHECK(drawn.lines.size() == (arrow.end == Vector3{0, 0, 10} ? 0 : 2));
        CHECK(drawn.triangles.size() == arrow.triangles * 3);
    }
    // The axes are included because a cross product with a fixed axis vanishes when the input is
    // parallel to it.
    for (const Vector3& some : {Vector3{0, 0, 1}, Vector3{1, 0, 0}, Vector3{0.6f, 0, -0.8f}}) {
        Vector3 tangent, binormal;
        Visualizer::orthoBasis(some, tangent, binormal);
        for (float product : {Dot(some, tangent), Dot(some, binormal), Dot(tangent, binormal)})
            CHECK(std::abs(product) < 1e-6f);
        CHECK(Length(tangent) == doctest::Approx(1));
        CHECK(Length(binormal) == doctest::Approx(1));
    }
    auto frame = [&] {
        draw.renderSolidSphere(1, {}, Color::Red);
        draw.Render(Eye());
        theFrameLog.Clear();
    };
    // The first frame may still grow the buffers. From the second on, an equal frame has to reuse
    // them without allocating.
    frame();
    CHECK(CountAllocations(frame) == 0);
}

}
