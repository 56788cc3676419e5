#pragma once

#include "framework/filesystem/AssetOperiaon.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

#include <memory>

namespace morvane {

enum class ESceneSignType : uint8_t { Add, Pop, PopAll };

struct SceneParam {
    int sceneID = -1;      // chosen by the caller
    std::string sceneFile; // the file whose bundle holds the scene; empty for a built-in scene
    std::string sceneName; // empty: there is nothing to load
    bool isCompled = false;
    ESceneSignType load = ESceneSignType::PopAll;   // push, replace the top scene, or replace all
    ESceneSignType unload = ESceneSignType::PopAll; // PopAll: popping this scene pops all others too

    static const SceneParam DEF;

    bool IsValid() const { return sceneID >= 0; }
    void Clear() { *this = {}; }
};
inline const SceneParam SceneParam::DEF;

struct ISceneCallback {
    // Announces a requested scene. `isCompled` is true if it has loaded and no other scene is still loading.
    virtual void OnSceneCallback(SceneParam param) = 0;
};

// Manages the game's open scenes as a stack.
//
//     scenes->LoadScene({BattleId, "Assets/Scenes/Arena.scene", "Arena", false, ESceneSignType::Pop}, 2);
//
// The replaced scene stays for those two seconds, so that the screen is not empty while the new one loads.
class ASceneMgr : public AModule, public IUpdate {
    TYPE(ASceneMgr, AModule)
public:
    struct SceneNode {
        SceneParam sceneParam;
        Ref<Asset> pSceneAsset;     // holds a reference
        double fDestroyTime = 0;    // 0 unless it waits for its end
        Ref<AssetOperiaon> request; // while loading
        bool bReplacesAll = false;  // its load ends all other scenes of the engine

        float Progress() const;
        void ReleaseAsset();
    };

    void Register(ISceneCallback* callback) { m_vCallback.Add(callback); }
    void UnRegister(ISceneCallback* callback) { m_vCallback.Remove(callback); }

    // Returns false if the request is invalid. A scene that is already open or loading is not loaded again.
    [[nodiscard]] bool LoadScene(SceneParam sceParam, float fDelayPop);
    float Progress() const; // the mean of all loading scenes; 1 if there are none
    bool IsCompleted() const { return Progress() >= 0.999f; }
    bool IsInLoading(std::string_view sceneName) const;
    SceneNode* GetScene(std::string_view sceneName); // finds an open scene, or revives a replaced one
    void Free(float fDelay);                         // unloads the replaced scenes, now or after `fDelay` seconds

    // Takes a copy: a listener may unload the scene that the parameters belong to.
    void DoCallback(SceneParam sceParam) { m_vCallback.Call(&ISceneCallback::OnSceneCallback, sceParam); }
    void OnSceneLoaded(AssetOperiaon& pOp);

    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrame) override;

protected:
    virtual void InnerUpdate(float fFrame) = 0;

private:
    using Nodes = std::vector<std::unique_ptr<SceneNode>>;

    ELoadSceneMode MakeRoom(ESceneSignType load, float fDelayPop);
    static void Unload(Nodes& nodes, bool bUnloadScene);
    void ForgetReplaced();
    void RestoreReplaced();
    void FailDroppedLoads();

    Nodes m_vSceneList;   // the newest last
    Nodes m_vDestroyList; // replaced, but still visible for a while
    Nodes m_vReplaced;    // still open in the engine, until a load that replaces all scenes has ended
    Nodes m_vLoading;
    std::vector<SceneParam> m_vFinished; // announced by the next Update
    Listeners<ISceneCallback> m_vCallback;
};

}
