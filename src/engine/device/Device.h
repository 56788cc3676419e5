#pragma once

#include "engine/device/SystemLanguage.h"
#include "engine/device/TextureFormat.h"

#include <string>
#include <vector>

namespace engine {

enum class NetworkReachability : int { None, CarrierData, LocalArea };
enum class GraphicsInterface : int { OpenGLES2, OpenGLES3, Vulkan, Metal };

// What a graphics card would be told. Here it is kept for whoever asks.
struct QualitySettings {
    int level = 4;
    int graphicsTier = 0;         // 0 to 2
    int shadowMode = 2;           // 0: off, 1: hard ones only, 2: all
    int shadowResolution = 1;     // 0: low, to 3: very high
    float shadowDistance = 40;    // in world units
    int antiAliasing = 0;         // samples a pixel: 0, 2, 4 or 8
    int textureLimit = 0;         // the finest levels of each texture that are left out
    int anisotropicFiltering = 1; // 0: off, 1: as each texture says, 2: always
    int skinWeights = 4;          // bones a vertex; 255: without a limit
    int vSyncCount = 0;
    int asyncUploadTimeSlice = 2;   // milliseconds a frame
    int asyncUploadBufferSize = 16; // megabytes
    bool hasSoftParticles = false;
    bool allowsThreadedTextureCreation = true;
};

// The device that the program believes to run on. The defaults pretend a phone of today; tests and start arguments make
// it any other. Its screen is theScreen.
struct Device {
    std::string platform = "Linux"; // names the folder of its updates on the server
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
