#include "engine/render/FrameLog.h"

#include "engine/render/Light.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <tuple>

namespace engine {

REGISTER(Light)

FrameLog theFrameLog;

// ---- Recording

void FrameLog::Begin(Camera& camera, CameraClear clear) {
    const Matrix4x4 both[] = {camera.WorldToCamera(), camera.Projection()};
    RenderCommand command(RenderCommand::BeginCamera);
    command.clear = clear;
    command.color = camera.backgroundColor;
    command.camera = &camera;
    command.target = camera.targetTexture;
    Add(command, both);
}

// Copies the material's current values, because it may be drawn with different ones later in the frame.
void FrameLog::Snapshot(const Material& material) {
    commands.back().shader = material.shader;
    AddValues(material.properties);
}

void FrameLog::Execute(const CommandBuffer& buffer, Camera& camera) {
    for (const RenderCommand& command : buffer.Commands())
        if (command.kind == RenderCommand::SetGlobalTexture)
            theShaderGlobals.properties.Set(command.property, command.texture);
    if (!isOn) return;

    auto last = std::find_if(commands.rbegin(), commands.rend(),
        [](const RenderCommand& command) { return command.kind == RenderCommand::BeginCamera; });
    if (last == commands.rend() || last->camera != &camera) Begin(camera, CameraClear::Nothing);

    for (const RenderCommand& command : buffer.Commands()) {
        Add(command, buffer.MatricesOf(command));
        if (command.material) Snapshot(*command.material);
        AddValues(buffer.ValuesOf(command));
    }
}

void FrameLog::Draw(const Visible& part) {
    RenderCommand command(RenderCommand::DrawMesh);
    command.subMesh = part.slot;
    command.mesh = part.mesh;
    command.material = part.material;

    Add(command, {&part.renderer->GetTransform().LocalToWorld(), 1});
    Snapshot(*part.material);
    AddValues(part.renderer->PropertyBlock());
    AddValues(part.renderer->PropertyBlock(part.slot));
}

// ---- Culling and sorting

// Returns true if the box lies entirely behind one of the six frustum planes.
static bool IsOutside(const Bounds& box, const Matrix4x4& toClip) {
    for (int i = 0; i < 6; ++i) {
        const Vector4 plane = toClip.Row(3) + toClip.Row(i / 2) * (i % 2 ? -1.0f : 1.0f);
        const Vector3 normal{plane.x, plane.y, plane.z};
        const float reach = Dot(Vector3{std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}, box.extents);
        if (Dot(normal, box.center) + plane.w < -reach) return true;
    }
    return false;
}

void FrameLog::Collect(const Camera& camera) {
    visible.clear();
    const Matrix4x4 toClip = camera.CullingMatrix();
    const Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward();
    Scenes::Each<Renderer>([&](Renderer& renderer) {
        Mesh* mesh = renderer.GetMesh();
        if (!mesh || !renderer.IsEnabled() || !(camera.cullingMask >> renderer.Owner().layer & 1)) return;

        const Bounds box = renderer.GetBounds();
        if (IsOutside(box, toClip)) return;

        const auto& materials = renderer.SharedMaterials();
        for (size_t i = 0; i < std::min(materials.size(), mesh->subMeshes.size()); ++i)
            if (Material* material = materials[i].Get())
                visible.push_back({&renderer, mesh, material, static_cast<int>(i), material->IsTransparent(),
                    Dot(box.center - eye, forward)});
    });

    std::sort(visible.begin(), visible.end(), [](const Visible& a, const Visible& b) {
        auto key = [](const Visible& part) {
            return std::tuple(part.isTransparent, part.renderer->SortingOrder(),
                part.isTransparent ? -part.distance : part.distance, part.renderer->InstanceId(), part.slot);
        };
        return key(a) < key(b);
    });
}

static void FindMainLight() {
    const Light* brightest = nullptr;
    Scenes::Each<Light>([&](const Light& light) {
        if (light.IsEnabled() && light.kind == LightType::Directional)
            if (!brightest || light.intensity > brightest->intensity) brightest = &light;
    });

    const Vector3 direction = brightest ? brightest->GetTransform().Forward() : Vector3{0.3f, -0.8f, 0.5f};
    auto& globals = theShaderGlobals.properties;
    globals.Set("_MainLightDirection", Vector4{direction.x, direction.y, direction.z, 0});
    globals.Set("_MainLightColor", brightest ? brightest->color * brightest->intensity : Color::White);
}

void FrameLog::DrawCameras() {
    if (!isOn) return;

    Clear();
    FindMainLight();

    cameras.clear();
    Scenes::Each<Camera>([&](Camera& camera) {
        if (camera.IsEnabled()) cameras.push_back(&camera);
    });
    std::sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        auto key = [](const Camera* camera) {
            return std::tuple(!camera->targetTexture, camera->depth, camera->InstanceId());
        };
        return key(a) < key(b);
    });

    for (Camera* camera : cameras) {
        Begin(*camera, camera->clear);
        Collect(*camera);
        for (const Visible& part : visible) Draw(part);
    }
}

// ---- Text output

static std::string NameOf(const EngineObject* object) { return object ? "'" + object->Name() + "'" : "none"; }

static void Append(std::string& text, std::initializer_list<float> numbers) {
    const char* before = " (";
    for (float number : numbers) {
        text += before + FormatNumber(number);
        before = ", ";
    }
    text += ")";
}

static void Append(std::string& text, const ShaderValue& value) {
    if (auto* number = std::get_if<float>(&value)) text += " " + FormatNumber(*number);
    else if (auto* integer = std::get_if<int>(&value)) text += " " + std::to_string(*integer);
    else if (auto* v = std::get_if<Vector4>(&value)) Append(text, {v->x, v->y, v->z, v->w});
    else if (auto* color = std::get_if<Color>(&value)) Append(text, {color->r, color->g, color->b, color->a});
    else if (auto* texture = std::get_if<Ref<Texture>>(&value)) text += " " + NameOf(texture->Get());
    else if (auto* list = std::get_if<std::vector<Vector4>>(&value))
        text += " " + std::to_string(list->size()) + " vectors";
    else text += " a matrix";
}

std::string FrameLog::Text() const {
    std::string text;
    for (const RenderCommand& command : commands) {
        const auto places = MatricesOf(command);
        switch (command.kind) {
        case RenderCommand::BeginCamera:
            text += "camera " + NameOf(command.camera.Get());
            if (command.target) text += " on " + NameOf(command.target.Get());
            break;
        case RenderCommand::DrawMesh:
            text += "  draw " + NameOf(command.mesh.Get()) + " with " + NameOf(command.material.Get());
            if (places.size() == 1) {
                const Vector4 position = places[0].Column(3);
                text += " at";
                Append(text, {position.x, position.y, position.z});
            } else text += ", " + std::to_string(places.size()) + " times";
            break;
        case RenderCommand::Blit:
            text += "  copy " + NameOf(command.texture.Get()) + " to " +
                (command.target ? NameOf(command.target.Get()) : "the picture");
            if (command.material) text += " with " + NameOf(command.material.Get());
            break;
        case RenderCommand::SetGlobalTexture:
            text += "  set " + command.property.Name() + " to " + NameOf(command.texture.Get());
            break;
        case RenderCommand::SetViewProjection: text += "  look another way"; break;
        }

        if (command.pass >= 0) text += ", pass " + std::to_string(command.pass);
        for (const auto& [id, value] : ValuesOf(command)) {
            text += ", " + id.Name();
            Append(text, value);
        }
        text += "\n";
    }
    return text;
}

}
