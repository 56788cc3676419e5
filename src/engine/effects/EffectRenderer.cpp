/*
 * Steps the running effects once per frame and builds their camera-facing meshes on demand.
 * StartSteps puts an effect on a shared list, and StepAll drops it again once it is destroyed,
 * disabled or done. MeshFor keeps one mesh per camera and has the subclass fill it through Build,
 * which uses AddCard or AddStrip.
 */
#include "engine/effects/EffectRenderer.h"

#include "engine/render/Camera.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"

#include <algorithm>

namespace engine {

REGISTER(EffectRenderer)

// ---- Stepping

static auto& SteppedEffects() {
    static auto& effects = *new std::vector<Ref<EffectRenderer>>;
    return effects;
}

void EffectRenderer::StartSteps() {
    // The activity test comes first, so an inactive effect is not marked as stepped and can still
    // be added later.
    if (IsActiveAndEnabled() && !std::exchange(isStepped, true)) SteppedEffects().push_back(this);
}

void EffectRenderer::StepAll() {
    auto& effects = SteppedEffects();
    size_t kept = 0;
    for (const Ref<EffectRenderer>& entry : effects) {
        EffectRenderer* effect = entry.Get();
        if (!effect) continue;

        effect->isStepped = effect->IsActiveAndEnabled() && effect->Step(theClock.deltaTime);
        // Compacts the list in place: kept entries move down over dropped ones, in their old
        // order.
        if (effect->isStepped) effects[kept++] = entry;
    }
    effects.resize(kept);
}

// ---- Geometry

// A frame is painted after all cameras have been recorded, so each camera needs a mesh of its own.
Mesh* EffectRenderer::MeshFor(const Camera& camera) {
    auto view = std::ranges::find_if(views, [&](const View& known) { return known.camera.Get() == &camera; });
    // A view whose camera is gone is taken over along with its mesh, so replaced cameras do not
    // make the list grow.
    if (view == views.end()) view = std::ranges::find_if(views, [](const View& known) { return !known.camera; });
    if (view == views.end()) view = views.insert(view, View{});

    view->camera = &camera;
    if (!view->mesh) view->mesh = &Mesh::Make(Name(), {}, {});

    Mesh& mesh = *view->mesh;
    mesh.Clear();
    Build(mesh, camera);
    mesh.RecalculateBounds();
    return mesh.vertices.empty() ? nullptr : &mesh;
}

void EffectRenderer::OnDestroy() {
    for (const View& view : views) DestroyNow(view.mesh.Get());
    Renderer::OnDestroy();
}

// Adds two vertices, and with `isJoined` the quad between them and the two before.
static void AddRung(Mesh& mesh, const Vector3& middle, const Vector3& half, float u, Color32 color, bool isJoined) {
    const auto first = static_cast<uint32_t>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), {middle - half, middle + half});
    mesh.uvs[0].insert(mesh.uvs[0].end(), {Vector4{u, 0}, Vector4{u, 1}});
    mesh.colors.insert(mesh.colors.end(), 2, color);

    auto& indices = mesh.subMeshes[0].indices;
    // For the second rung, `first` is 2 and the triangles are 0, 1, 3 and 3, 2, 0.
    if (isJoined) indices.insert(indices.end(), {first - 2, first - 1, first + 1, first + 1, first, first - 2});
}

void EffectRenderer::AddCard(
    Mesh& mesh, const Vector3& center, const Vector3& right, const Vector3& up, const Color& color) {
    // `right` and `up` are half extents: the card reaches that far to both sides of the center.
    AddRung(mesh, center - right, up, 0, color, false);
    AddRung(mesh, center + right, up, 1, color, true);
}

void EffectRenderer::AddStrip(Mesh& mesh, const std::vector<Joint>& joints, const Camera& camera) {
    if (joints.size() < 2) return;

    const Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward();
    const size_t last = joints.size() - 1;
    for (size_t i = 0; i <= last; ++i) {
        const Joint& joint = joints[i];
        // The direction at a joint runs from its previous to its next neighbor; at the ends the
        // joint itself replaces the missing one.
        const Vector3 along = joints[std::min(i + 1, last)].position - joints[i > 0 ? i - 1 : 0].position;
        // Widening at right angles to both the line of sight and the strip turns its flat side to
        // the camera. Orthographic sight lines are parallel, so `forward` serves for all joints.
        const Vector3 across = Normalize(Cross(camera.orthographic ? forward : joint.position - eye, along));
        const float u = static_cast<float>(i) / static_cast<float>(last);
        AddRung(mesh, joint.position, across * (joint.width / 2), u, joint.color, i > 0);
    }
}

std::vector<EffectRenderer::Joint>& EffectRenderer::EmptyJoints() {
    static auto& joints = *new std::vector<Joint>;
    joints.clear();
    return joints;
}

}
