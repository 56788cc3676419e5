// The `bake_crowd` program: bakes a figure and its clips into the assets of a crowd. See docs/content.md.
#include "CrowdBaker.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "SmallGame.h"

#include <cstdio>
#include <stdexcept>

using namespace morvane;

static constexpr const char* Usage =
    "Usage: bake_crowd CONTENT NAME FIGURE CLIP...\n"
    "  Bakes the prefab FIGURE with its clips, in four skins, into NAMEGpu.asset, NAMECpu.asset and NAME.png.\n"
    "  NAME, FIGURE and CLIP are asset paths in the folder CONTENT, such as Assets/Crowd/Villager.";

template<class T> static const T& Load(const std::string& path) {
    const Asset* asset = FileSystemUtil::LoadAsset(path, false, true, true);
    const T* object = asset ? asset->GetOrigin<T>() : nullptr;
    if (!object) throw std::runtime_error("cannot load " + path);
    return *object;
}

// A data asset's file is its fields, with the name of its class among them.
template<class T> static std::string AssetText(const char* type, const T& asset) {
    return std::string(R"({"type":")") + type + "\"," + ToJson(asset).substr(1) + "\n";
}

int main(int count, char** arguments) try {
    if (count < 5) {
        std::puts(Usage);
        return 2;
    }

    const SmallGame game(".run/bake_crowd", arguments[1]);
    std::vector<const AnimationClip*> clips;
    for (int i = 4; i < count; ++i) clips.push_back(&Load<AnimationClip>(arguments[i]));
    const BakedCrowd baked = BakeCrowd(Load<SceneObject>(arguments[3]), clips,
        {{0.8f, 0.3f, 0.2f}, {0.9f, 0.75f, 0.3f}, {0.3f, 0.5f, 0.8f}, {0.9f, 0.9f, 0.85f}});
    const std::unique_ptr<SkeletonGpuData> gpu(baked.gpu);
    const std::unique_ptr<SkeletonCpuData> cpu(baked.cpu);

    const std::string name = std::string(arguments[1]) + "/" + arguments[2];
    WriteFileOrThrow(name + "Gpu.asset", AssetText("SkeletonGpuData", *gpu));
    WriteFileOrThrow(name + "Cpu.asset", AssetText("SkeletonCpuData", *cpu));
    WriteFileOrThrow(name + ".png", baked.palette.ToPng());
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "error: %s\n", error.what());
    return 1;
}
