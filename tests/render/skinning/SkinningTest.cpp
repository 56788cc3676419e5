/*
 * Tests figures whose skinned animation is baked ahead, either as bone matrices in a texture for
 * the vertex shader or as finished vertices for each frame. Both assets are built from the same
 * BoneAt function, written to a temporary game folder, and loaded through the skinner;
 * theDevice.hasInstancing picks the form. The main test steps a disabled skinner by hand, runs the
 * figure's vertices through the shader and compares them with Skinned, which computes the same
 * blend directly.
 */
#include "../Stage.h"
#include "Allocations.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/render/HalfTexture.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/instance/MaterailBlockUtil.h"
#include "render/skinning/ASkinner.h"
#include "render/skinning/CGpuSkinAgent.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <fstream>

using namespace morvane;

namespace {
constexpr int Frames = 6; // "Loop" has the first three, "Once" the others
const std::vector<Vector3> BindPose{{0, 0, 0}, {0.3f, 1, 0}, {0, 2, 0.4f}};
// Weight of the upper bone for each vertex: the first follows bone 0 alone, the last bone 1 alone,
// and the middle one blends both at 0.75 to 0.25.
constexpr float UpperWeights[] = {0, 0.25f, 1};

Matrix4x4 BoneAt(int bone, int frame) {
    return Matrix4x4::TRS(
        {0.1f * frame, 0.2f * bone, 0}, Quaternion::Euler(9.0f * frame, 20.0f * bone, 5), Vector3::One);
}
Vector3 Skinned(size_t vertex, int frame) {
    return Lerp(BoneAt(0, frame).MultiplyPoint(BindPose[vertex]), BoneAt(1, frame).MultiplyPoint(BindPose[vertex]),
        UpperWeights[vertex]);
}

SkeletonGpuData& MakeGpuAsset() {
    auto& gpu = Keep(*Create<SkeletonGpuData>());
    gpu._shareMeshData = {BindPose, {0, 1, 2}, {{}, {}, {}}, {}, {}, {}};
    for (float upper : UpperWeights) {
        // Each pair holds a bone index and its weight: bone 0 with the rest of the weight here,
        // bone 1 with the upper weight in the second half of _uv2.
        gpu._shareMeshData._uv1.push_back({0, 1 - upper});
        gpu._shareMeshData._uv2.push_back({0, 0, 1, upper});
    }
    gpu._skeletonLen = 2;
    gpu._textureWidth = 4;
    gpu._textureHeight = 9;
    gpu._offsets = {{0, 0}, {0.5f, 0}};
    // Each bone matrix is stored as its first three rows, four half floats to a texel, so a frame
    // takes 2 * 3 = 6 texels and six frames fill the 4 by 9 texture. For i = 137 this picks frame
    // 5, bone 1, row 1, column 1. The low byte goes first.
    for (int i = 0; i < Frames * 24; ++i) {
        const uint16_t half = ToHalf(BoneAt(i / 12 % 2, i / 24)(i / 4 % 3, i % 4));
        gpu._texDatas.insert(gpu._texDatas.end(), {static_cast<uint8_t>(half), static_cast<uint8_t>(half >> 8)});
    }
    for (bool isLoop : {true, false}) {
        SkeletonBoneAnimation& animation = gpu._animations.emplace_back();
        animation._animName = isLoop ? "Loop" : "Once";
        // 0.115 at 30 frames a second is 3.45 frames, so the length does not fall on a frame
        // border and must still count as three.
        animation._length = 0.115f;
        animation._fps = 30;
        animation._loop = isLoop;
        // The first texel of the animation: Once starts after three frames of six texels.
        animation._pixelSegmentation = isLoop ? 0 : 18;
    }
    return gpu;
}

SkeletonCpuData& MakeCpuAsset() {
    auto& cpu = Keep(*Create<SkeletonCpuData>());
    cpu._shareUV.resize(3);
    cpu._offsets = {{0, 0}, {0.5f, 0}};
    cpu._trianges = {0, 1, 2};
    for (int frame = 0; frame < Frames; ++frame) {
        if (frame % 3 == 0) cpu._animMeshs.emplace_back();
        AnimFrameData& animation = cpu._animMeshs.back();
        animation._loop = frame < 3;
        animation._name = animation._loop ? "Loop" : "Once";
        animation._keyFrameCount = 3;
        animation._frames.emplace_back()._vertices = {Skinned(0, frame), Skinned(1, frame), Skinned(2, frame)};
    }
    return cpu;
}

// A game whose packages hold both forms.
struct Crowd {
    TempFolder folder;
    SmallGame game{folder / "game", WriteContent()};

    std::string WriteContent() const {
        std::filesystem::create_directories(folder / "content/Assets");
        std::filesystem::create_directories(folder / "content/data/Resources");
        std::filesystem::copy("game/content/data/Resources/gpu.mat", folder / "content/data/Resources");
        // Cutting the opening brace off the JSON lets the type stand in front of the other fields.
        // The temporary stream closes at the end of the statement, so the file is complete before
        // the game reads it.
        std::ofstream(folder / "content/Assets/Gpu.asset")
            << R"({"type": "SkeletonGpuData",)" << ToJson(MakeGpuAsset()).substr(1);
        std::ofstream(folder / "content/Assets/Cpu.asset")
            << R"({"type": "SkeletonCpuData",)" << ToJson(MakeCpuAsset()).substr(1);
        return folder / "content";
    }

    // Disabled, so that only ForceUpdate advances it.
    static ASkinner& Add() {
        // Placed inactive, so that the paths and renderers are set before the component wakes.
        auto& skinner = stage::Place<CGpuSkiner>({}, false);
        skinner.gpuAssetPath = "Assets/Gpu.asset";
        skinner.cpuAssetPath = "Assets/Cpu.asset";
        skinner.pMeshRender = &skinner.Owner().Add<MeshRenderer>();
        skinner.pMeshFilter = &skinner.Owner().Add<MeshFilter>();
        skinner.SetEnabled(false);
        skinner.Owner().SetActive(true);
        return skinner;
    }
};

// Runs a vertex through the figure's shader.
ShaderVertex Shade(const ASkinner& skinner, uint32_t index) {
    static const Matrix4x4 identity;
    Material& material = Keep(skinner.pMeshRender->SharedMaterial()->Clone());
    material.properties.Set(skinner.pMeshRender->PropertyBlock());
    const Mesh& mesh = *skinner.pMeshFilter->sharedMesh;
    ShaderVertex vertex{
        mesh.vertices[index], Vector3::Up, {mesh.uvs[0][index].x, 0}, Color::White, mesh, index, 0, identity};
    material.PreparePass().vertex(vertex);
    return vertex;
}
}

TEST_CASE("half floats: known values, and every value survives the round trip") {
    CHECK(ToHalf(1) == 0x3C00);
    CHECK(ToHalf(-0.333333f) == 0xB555);
    // Above the largest half, 65504, the result is infinity; the smallest positive half is 2 to
    // the power of -24. The loop covers zero, subnormals, normals and infinity, but no negative
    // values and no NaN.
    CHECK(ToHalf(1e9f) == 0x7C00);
    CHECK(FromHalf(1) == 0x1p-24f);
    for (uint16_t bits = 0; bits <= 0x7C00; ++bits) REQUIRE(ToHalf(FromHalf(bits)) == bits);
}

TEST_CASE("baked skinning: both forms show the frames of plain skinning, looping or holding the last, and restart") {
    Crowd crowd;
    for (bool hasInstancing : {true, false}) {
        theDevice.hasInstancing = hasInstancing;
        ASkinner& skinner = crowd.Add();
        CHECK(skinner.NameToIndex("Once") == -1);
        crowd.game.Run(10);
        REQUIRE(skinner.NameToIndex("Once") == 2);
        CHECK((dynamic_cast<const AnimFrameData*>(skinner.GetAnimData(1)) == nullptr) == hasInstancing);
        CHECK_FALSE(skinner.Play("Dance"));

        auto expect = [&](std::initializer_list<int> frames) {
            for (int frame : frames) {
                // A little more than one frame, so that rounding cannot leave the time just short
                // of the next frame.
                skinner.ForceUpdate(1.001f / 30);
                for (uint32_t i = 0; i < 3; ++i)
                    REQUIRE(Distance(Shade(skinner, i).position, Skinned(i, frame)) < 3e-3f);
            }
        };
        expect({0, 1, 2, 0, 1});
        skinner.Play("Once");
        expect({3, 4});
        CHECK_FALSE(skinner.bEndAction());
        // Once is already running, so this call does not start it again: frame 5 comes next, not
        // 3.
        skinner.Play("Once");
        expect({5, 5, 5});
        CHECK(skinner.bEndAction());

        skinner.SetSkin(1);
        // A time far below zero must still show the first frame, which is number 3 for Once.
        skinner.SetFixedTime(-1e30f);
        expect({3});
        CHECK(Shade(skinner, 0).uv.x == 0.5f);
        CHECK(CountAllocations([&] { skinner.ForceUpdate(0.01f); }) == 0);

        skinner.SetSpeed(7);
        // The return to the pool must undo the skin, the speed and the animation: at speed 7 the
        // frames would not follow one by one.
        skinner.Owner().NotifyPooled();
        CHECK(skinner.GetSkin() == 0);
        expect({0, 1, 2, 0});
    }
}

TEST_CASE("baked skinning: shared data ends with its last user, and loads again") {
    Crowd crowd;
    for (bool hasInstancing : {true, false, true}) {
        theDevice.hasInstancing = hasInstancing;
        ASkinner &first = crowd.Add(), &second = crowd.Add();
        DestroyNow(&crowd.Add().Owner()); // before its load completes
        crowd.game.Run(10);
        // Asking again must not add a second hold for the same figure, or the material would
        // outlive the last one below.
        second.Init(ESkinType::None, true);
        CGpuSkinAgent::Instance().LoadSkinFrameData(second, ESkinType::None);
        first.ForceUpdate(0);

        // These Refs do not keep their objects alive; they turn empty when the shared data is
        // released.
        const Ref<Material> material = first.pMeshRender->SharedMaterial();
        const Ref<Mesh> mesh = first.pMeshFilter->sharedMesh;
        CHECK(material.Get() == second.pMeshRender->SharedMaterial());
        DestroyNow(&first.Owner());
        CHECK(material.Get());
        CHECK(mesh.Get());

        DestroyNow(&second.Owner());
        CHECK_FALSE(material.Get());
        CHECK_FALSE(mesh.Get());
    }
}

TEST_CASE("baked skinning: the CPU form keeps its texture when its instance is reused") {
    Crowd crowd;
    theDevice.hasInstancing = false;
    ASkinner& skinner = crowd.Add();
    skinner.cpuTexture = &Keep(Texture2D::Make("skin", Image(1, 1)));
    skinner.Init(ESkinType::None, true);
    crowd.game.Run(10);

    auto& able = skinner.Owner().Add<AInstanceAble>();
    able.SetColor("_Color", Color::Red);
    // Recycling takes back what the instance changed. The texture belongs to the skinner and must
    // be in the block again, and the tint must not stay on the shared material.
    able.OnRecyle();
    able.OnPoolReady();
    skinner.ForceUpdate(0);
    CHECK(skinner.pMeshRender->PropertyBlock().Get<Ref<Texture>>("_MainTex") == skinner.cpuTexture);
    CHECK(skinner.pMeshRender->SharedMaterial()->Get<Color>("_Color") == Color::White);
}

TEST_CASE("baked skinning: figures with the same data keep their own textures and tints") {
    for (bool hasInstancing : {true, false}) {
        CAPTURE(hasInstancing);
        Crowd crowd;
        theDevice.hasInstancing = hasInstancing;
        ASkinner* figures[] = {&crowd.Add(), &crowd.Add()};
        for (ASkinner* figure : figures) {
            figure->gpuTexture = figure->cpuTexture = &Keep(Texture2D::Make("skin", Image(1, 1)));
            figure->Init(ESkinType::None, true);
            MaterailBlockUtil::SetRenderColor(figure->pMeshRender.Get(), "_Color", Color::Red);
        }
        crowd.game.Run(10);

        for (ASkinner* figure : figures) {
            figure->ForceUpdate(0.1f);
            const PropertySet& own = figure->pMeshRender->PropertyBlock();
            CHECK(own.Get<Ref<Texture>>("_MainTex") == figure->gpuTexture);
            CHECK(own.Get<Color>("_Color") == Color::Red);
        }
    }
}

TEST_CASE("baked skinning: damaged and missing assets are refused") {
    using Damage = void (*)(SkeletonGpuData&, SkeletonCpuData&);
    // In order: a byte short, 30 frames where the texture holds three more, a bone index beyond
    // the two bones, a corner beyond the three vertices, no key frames, more key frames than
    // stored frames, and a frame with only two vertices.
    const Damage damages[] = {[](auto& gpu, auto&) { gpu._texDatas.pop_back(); },
        [](auto& gpu, auto&) { gpu._animations[1]._length = 1; },
        [](auto& gpu, auto&) { gpu._shareMeshData._uv2[2].z = 2; },
        [](auto& gpu, auto&) { gpu._shareMeshData._triangles[0] = 3; },
        [](auto&, auto& cpu) { cpu._animMeshs[0]._keyFrameCount = 0; },
        [](auto&, auto& cpu) { cpu._animMeshs[0]._keyFrameCount = 4; },
        [](auto&, auto& cpu) { cpu._animMeshs[1]._frames[2]._vertices.pop_back(); }};

    const log::Capture quiet;
    CGpuSkinAgent& cache = CGpuSkinAgent::Instance();
    for (Damage damage : damages) {
        SkeletonGpuData& gpu = MakeGpuAsset();
        SkeletonCpuData& cpu = MakeCpuAsset();
        damage(gpu, cpu);
        // Exactly one of the two must be refused, since each damage touches one asset and leaves
        // the other whole. Both calls run in any case, as != does not short-circuit.
        CHECK(!cache.AddSkinData("gpu", &gpu) != !cache.AddSkinData("cpu", &cpu));
    }

    Crowd crowd;
    ASkinner& skinner = crowd.Add();
    skinner.gpuAssetPath = "Assets/Missing.asset";
    std::vector<bool> results;
    cache.LoadSkinFrameData(skinner, ESkinType::None, [&](bool isLoaded) { results.push_back(isLoaded); });
    crowd.game.Run(10);
    CHECK(results == std::vector{false});
    CHECK(skinner.GetAnimsCnt() == 0);
}
