#pragma once

#include "framework/module/Singleton.h"
#include "render/skinning/SkinFrameData.h"

namespace morvane {

class ASkinner;

// The cache of baked skinning data by asset path, and the factory of the CPU form's materials.
class CGpuSkinAgent : public Singleton<CGpuSkinAgent> {
public:
    static CGpuSkinAgent& Instance() { return getInstance(); }

    // Gives the skinner its data: at once if that is cached, else once the file is loaded. A device without instancing
    // always gets the CPU form. OnResult gets false if the load fails, or a newer one takes its place. Returns false if
    // the load cannot begin.
    bool LoadSkinFrameData(ASkinner& skinner, ESkinType skinType, std::function<void(bool)> OnResult = {});

    // Caches a GPU or CPU asset under a path, until its last user releases it. The loader calls it; so may a
    // tool that has just baked one. Logs an error and returns null for a damaged asset.
    std::shared_ptr<SkinFrameData> AddSkinData(const std::string& strFile, EngineObject* asset);
    std::shared_ptr<SkinFrameData> FindSkinData(const std::string& strFile) const; // null if its asset is gone
    void RemoveSkinData(const std::string& strFile) { m_vData.erase(strFile); }

    std::shared_ptr<MaterialRef> CreateMateral(Texture* mainTexture); // finds or adds its entry
    void ReleaseMaterial(MaterialRef& mat);                           // does not destroy the material

private:
    std::vector<std::shared_ptr<MaterialRef>> m_MaterialFactory;
    std::map<std::string, std::shared_ptr<SkinFrameData>> m_vData;
};

}
