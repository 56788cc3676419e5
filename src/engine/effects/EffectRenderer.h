#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class Camera;

// Base of particles, trails and lines: renderers whose geometry faces the camera. The geometry is built only when a
// camera's draws are recorded, so an effect that is not looked at costs little more than its clock.
class EffectRenderer : public Renderer {
    TYPE(EffectRenderer, Renderer)
public:
    // Builds the mesh for one camera, in world space. Returns null if there is nothing to draw. The mesh stays as it is
    // until the next call for the same camera.
    Mesh* MeshFor(const Camera& camera);

    // Advances all effects that are running. Called once per frame, after LateUpdate.
    static void StepAll();

    void OnDestroy() override;

protected:
    // A point of a strip.
    struct Joint {
        Vector3 position;
        float width;
        Color color;
    };

    virtual void Build(Mesh& mesh, const Camera& camera) const = 0;
    static void AddCard(Mesh& mesh, const Vector3& center, const Vector3& right, const Vector3& up, const Color& color);
    // A strip through the joints: u runs along it and v across.
    static void AddStrip(Mesh& mesh, const std::vector<Joint>& joints, const Camera& camera);
    static std::vector<Joint>& EmptyJoints(); // a shared scratch list

    // Causes Step to be called in every frame, until it returns false or the renderer is disabled.
    void StartSteps();
    virtual bool Step(float /*seconds*/) { return false; }

private:
    struct View {
        Ref<const Camera> camera;
        Ref<Mesh> mesh;
    };

    std::vector<View> views;
    bool isStepped = false;
};

}
