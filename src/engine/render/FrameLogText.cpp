/*
 * Turns the recorded commands into readable text in a single walk that changes nothing. A switch
 * on the kind writes the part that differs, then a shared tail adds the shader pass and the values
 * that the command carries. Indentation shows the nesting: cameras start at the margin, passes are
 * one space in, and the other commands two.
 */
#include "engine/render/FrameLog.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/Volume.h"

namespace engine {

static std::string NameOf(const EngineObject* object) { return object ? "'" + object->Name() + "'" : "none"; }

// The source or the target of a blit.
template<class T> static std::string NameOfEnd(const Ref<T>& end) {
    // An end that equals an empty reference stands for the image being drawn, so it must be told
    // apart before NameOf would call it "none".
    return end == Ref<T>() ? "the picture" : NameOf(end.Get());
}

// The separator starts as the opening bracket and becomes a comma after the first number, so a, b
// and c give " (a, b, c)".
static void Append(std::string& text, std::initializer_list<float> numbers) {
    const char* before = " (";
    for (float number : numbers) {
        text += before + FormatNumber(number);
        before = ", ";
    }
    text += ")";
}

static void Append(std::string& text, const ShaderValue& value) {
    // Arrays are given by length only, to keep the line short. The last branch takes whatever was
    // not tested before it, so a type added to ShaderValue reads as a matrix until it gets its own
    // branch.
    if (auto* number = std::get_if<float>(&value)) text += " " + FormatNumber(*number);
    else if (auto* integer = std::get_if<int>(&value)) text += " " + std::to_string(*integer);
    else if (auto* v = std::get_if<Vector4>(&value)) Append(text, {v->x, v->y, v->z, v->w});
    else if (auto* color = std::get_if<Color>(&value)) Append(text, {color->r, color->g, color->b, color->a});
    else if (auto* texture = std::get_if<Ref<Texture>>(&value)) text += " " + NameOf(texture->Get());
    else if (auto* list = std::get_if<std::vector<Vector4>>(&value))
        text += " " + std::to_string(list->size()) + " vectors";
    else if (auto* floats = std::get_if<std::vector<float>>(&value))
        text += " " + std::to_string(floats->size()) + " floats";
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
            if (command.pipeline) text += ", pipeline " + NameOf(command.pipeline.Get());
            if (command.profile) text += ", profile " + NameOf(command.profile.Get());
            break;
        case RenderCommand::DrawMesh:
            text += "  draw " + NameOf(command.mesh.Get()) + " with " + NameOf(command.material.Get());
            // A single instance shows its position, which is the translation in the last column of
            // its matrix. Any other number of instances, zero included, shows just the count.
            if (places.size() == 1) {
                const Vector4 position = places[0].Column(3);
                text += " at";
                Append(text, {position.x, position.y, position.z});
            } else text += ", " + std::to_string(places.size()) + " times";
            break;
        case RenderCommand::Blit:
            text += "  copy " + NameOfEnd(command.texture) + " to " + NameOfEnd(command.target);
            if (command.material) text += " with " + NameOf(command.material.Get());
            break;
        case RenderCommand::SetGlobalTexture:
            text += "  set " + command.property.Name() + " to " + NameOf(command.texture.Get());
            break;
        case RenderCommand::SetViewProjection: text += "  look another way"; break;
        case RenderCommand::BeginPass:
            text += " pass '" + command.property.Name() + "' at " + std::to_string(command.number);
            break;
        case RenderCommand::DrawDepth:
            text += "  depth of " + std::to_string(command.number) + " meshes to " + command.property.Name();
            break;
        case RenderCommand::DrawCanvas: text += "  canvas " + NameOf(command.canvas.Get()); break;
        }

        // A negative pass selects all passes of the shader, so it is not written.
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
