#pragma once

#include "engine/device/SystemLanguage.h"
#include "engine/device/TextureFormat.h"

#include <string>
#include <vector>

namespace engine {

enum class NetworkReachability : int { None, CarrierData, LocalArea };
enum class GraphicsInterface : int { OpenGLES2, OpenGLES3, Vulkan, Metal };

// Graphics quality options. They are only stored; the software renderer does not use them.
struct QualitySettings {
    int level = 4;
    int graphicsTier = 0;         // 0 to 2
    int shadowMode = 2;           // 0: off, 1: hard shadows only, 2: all
    int shadowResolution = 1;     // 0 (low) to 3 (very high)
    float shadowDistance = 40;    // in world units
    int antiAliasing = 0;         // samples per pixel: 0, 2, 4 or 8
    int textureLimit = 0;         // the number of top mip levels to skip
    int anisotropicFiltering = 1; // 0: off, 1: per texture, 2: always
    int skinWeights = 4;          // bones per vertex; 255 means unlimited
    int vSyncCount = 0;
    int asyncUploadTimeSlice = 2;   // milliseconds per frame
    int asyncUploadBufferSize = 16; // megabytes
    bool hasSoftParticles = false;
    bool allowsThreadedTextureCreation = true;
};

// The simulated device. The defaults describe a current phone; tests and command-line arguments can change them. The
// screen is described by theScreen.
struct Device {
    std::string platform = "Linux"; // also the name of its update folder on the server
    bool isMobile = true;
    std::string applicationId = "com.velmo3d.morvane";
    std::string id = "pretended-device";
    SystemLanguage language = SystemLanguage::English;
    NetworkReachability network = NetworkReachability::LocalArea;
    int memorySize = 4096; // megabytes

    GraphicsInterface graphics = GraphicsInterface::OpenGLES3;
    bool hasInstancing = true;
    std::vector<TextureFormat> renderFormats = {
        TextureFormat::RGBA32, TextureFormat::RGBAHalf, TextureFormat::RGBA4444, TextureFormat::RGB111110Float};
    bool CanRenderTo(TextureFormat format) const;

    QualitySettings quality;
};
extern Device theDevice;

}
