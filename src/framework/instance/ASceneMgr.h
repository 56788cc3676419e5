#pragma once

#include "framework/filesystem/AssetOperiaon.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

#include <memory>

namespace morvane {

enum class ESceneSignType : uint8_t { Add, Pop, PopAll };

struct SceneParam {
    int sceneID = -1;      // the caller's
    std::string sceneFile; // whose bundle holds the scene; empty for one of the program itself
    std::string sceneName; // empty: there is nothing to load
    bool isCompled = false;
    ESceneSignType load = ESceneSignType::PopAll;   // it comes on top, in place of the top one, or of all
    ESceneSignType unload = ESceneSignType::PopAll; // PopAll: all others go with it when it is popped

    bool IsValid() const { return sceneID >= 0; }
    void Clear() { *this = {}; }
};

struct ISceneCallback {
    // A scene that was asked for is there. `isCompled`: and no other one is being loaded; never if it can't be loaded.
    virtual void OnSceneCallback(SceneParam param) = 0;
};

// The open scenes of the game, one on top of the other.
//
//     scenes->LoadScene({BattleId, "Assets/Scenes/Arena.scene", "Arena", false, ESceneSignType::Pop}, 2);
//
// The old scene stays for those two seconds, so that there is something to see until the new one is ready.
class ASceneMgr : public AModule, public IUpdate {
    TYPE(ASceneMgr, AModule)
public:
    struct SceneNode {
        SceneParam sceneParam;
        Ref<Asset> pSceneAsset; // holds a reference
        double fDestroyTime = 0;
        Ref<AssetOperiaon> request; // while it is being loaded
    };

    void Register(ISceneCallback* callback) { m_vCallback.Add(callback); }
    void UnRegister(ISceneCallback* callback) { m_vCallback.Remove(callback); }

    // False if it can't be asked for. One that is open or on its way is not loaded again.
    bool LoadScene(const SceneParam& sceParam, float fDelayPop);
    float Progress() const; // of all that is being loaded
    bool IsCompleted() const { return Progress() >= 0.999f; }
    bool IsInLoading(std::string_view sceneName) const;
    SceneNode* GetScene(std::string_view sceneName); // an open one; one that was about to go is open again
    void Free(float fDelay);                         // those that are about to go: now, or so many seconds from now

    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrame) override;

protected:
    virtual void InnerUpdate(float fFrame) = 0;

private:
    using Nodes = std::vector<std::unique_ptr<SceneNode>>;

    ELoadSceneMode MakeRoom(ESceneSignType load, float fDelayPop);
    void Schedule(Nodes& nodes, float fDelayPop);
    static void Unload(Nodes& nodes, bool bUnloadScene);
    void OnSceneLoaded(AssetOperiaon& pOp);
    void DoCallback(const SceneParam& sceParam) { m_vCallback.Call(&ISceneCallback::OnSceneCallback, sceParam); }

    Nodes m_vSceneList;   // the newest last
    Nodes m_vDestroyList; // replaced, and still to be seen for a while
    Nodes m_vLoading;
    std::vector<SceneParam> loaded; // to be announced
    Listeners<ISceneCallback> m_vCallback;
};

}
