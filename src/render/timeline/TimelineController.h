#pragma once

#include "engine/base/Epoch.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/PipelineCamera.h"
#include "engine/render/pipeline/Volume.h"
#include "engine/timeline/Director.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/module/IBaseCameraController.h"
#include "render/timeline/IUserTrackAsset.h"
#include "render/timeline/RestState.h"
#include "ui/panel/UIParams.h"

namespace morvane {

// A slot of a cut scene, and what is bound to it. It belongs to the track whose authored binding has the slot's name.
struct PlayableBindSlot {
    static const PlayableBindSlot DEFAULT;

    std::string strName;
    Ref<AInstanceAble> pAble;
    Ref<Transform> pSlot;
    Ref<IUserData> pUserAT;
    Ref<IUserTrackAsset> playableAsset;
    bool bGenericBinding = false; // the instance is placed once, and does not follow the slot
    Ref<TimelineTrack> binding;
    Ref<EngineObject> source; // the authored binding
};

// Plays a director's timeline as a cut scene: takes the game camera over and hands it back, and keeps the caller's
// objects at the timeline's slots.
//
//     scene->BindTrackObject("boss", boss->GetObjectAble(), boss, false);
//     if (!scene->Play({this, &Level::OnCutScene}, {})) return;
//
// Set `autoDestroy` or `holdEndCheck`, or call Stop: the end of the timeline alone does not release the camera.
//
// Bound objects follow their slots until 0.1 s before the end. Skipping to the end, like Stop, leaves them where they
// are, so a game that offers this puts its fighters at their places itself.
class TimelineController : public AInstanceAble, public IInstanceAbleCallback {
    TYPE(TimelineController, AInstanceAble)
public:
    // Called with true when the timeline starts, and once with false when it stops or the camera is released.
    using PlayCallback = Callback<bool, const UserData&>;

    bool autoDestroy = false; // returns to its pool when the director stops
    Ref<Camera> mainCamera;
    bool syncGameCamera = true; // publishes mainCamera in CatchMainCameraUtil
    std::vector<Ref<Transform>> slots;
    bool holdEndCheck = false;  // releases the camera at the end of a director that holds its last frame
    bool overUseCamera = false; // the game camera's mode keeps mainCamera's last pose
    float lerpToGameCamera = 0; // otherwise the game camera blends from that pose, over this many seconds
    ECameraType trackCameraType = ECameraType::Effect; // the place in the game's stack of an overlay mainCamera
    bool urpCameraTrack = true;                        // stacks the UI camera on a base mainCamera
    bool useRenderCurve = false;                       // keeps the curved world on
    Ref<Director> playableDirector;
    bool gameGlobalVolumeActive = false; // keeps the game's volume on
    Ref<PipelineAsset> urpAsset;
    Ref<VolumeProfile> volumeProfile;
    UserActionData userActionData; // recorded at the start and at the stop

    // Adds the callback to those that wait; all get the latest user data. A timeline that plays on after its end was
    // reported starts again. Returns false without a director, if either is disabled, and after recycling.
    [[nodiscard]] bool Play(const PlayCallback& OnCallback = {}, const UserData& useData = {});
    void Stop();

    // Binds an instance and its logic object to the first slot of that name, until the camera is released. Both take
    // the slot's position, rotation and world scale. A world node whose model is still loading may be bound without an
    // instance: its model joins as soon as it is there.
    void BindTrackObject(
        std::string_view trackName, AInstanceAble* pObject, IUserData* pUserData, bool bGenericBinding);
    Transform* GetBindSlot(std::string_view slot) const;
    void InitTracks();
    void RestoreTracks();

    void SyncGameCamera();
    void ClearGameCamera();
    void UseProfile();
    void RestoreProfile() const; // see CameraLook

    void OnCameraEnable(bool bEnable);
    void OnPlayTimeline(Director& director);
    void OnStopTimeline(Director& director);
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void LateUpdate() override;
    void OnReuse() override;
    void OnPoolReady() override;
    void OnPoolStart() override;
    void OnRecyle() override;

private:
    // The waiting callbacks. Every exit takes them out first and calls them last, so that one can start the next play.
    struct Waiting {
        std::vector<PlayCallback> callbacks;
        size_t startedCount = 0; // the first ones know that it has started
        UserData userData;
        void Report(bool isStarted) const;
    };

    bool IsAtEnd() const;
    void EndPlay();
    void ReturnToPool();
    void GiveBackSpawned(); // what the event tracks have spawned
    void Bind(PlayableBindSlot& slot, AInstanceAble* pObject, IUserData* pUserData, bool bGenericBinding);
    void Rebind(const PlayableBindSlot& slot, EngineObject* target);
    void Unbind(PlayableBindSlot& slot);
    bool HasLeaptToEnd() const;
    void FollowSlots();

    PipelineCamera* CameraData() const;
    void Publish() const;
    static TimelineController* StillPlaying();
    void TakeStack();
    void ReleaseStack();
    void ReleaseCamera(bool handsPoseOver = true);
    void HandPoseToMode(CameraMode& mode) const;

    RestState m_StateWhenNew; // of the objects below this one, as the first user got them
    std::vector<PlayableBindSlot> m_TackSlots;
    Waiting m_Waiting;
    Epoch m_Plays; // a play has started, or the instance was recycled
    bool m_bHoldModePlayEnd = false;
    bool m_bHasEnded = false; // the end was reported, but the director may play on
    bool m_bRunning = false;  // the director has not been stopped, but may pause
    double m_fLastTime = 0;   // the director's time in the frame before

    bool m_bSyncCameraStatus = false; // the camera is taken over
    bool m_bHasClosedRoot = false;    // it has switched the game camera off
    Ref<Camera> m_pStackedUICamera;

    FIELDS(autoDestroy, mainCamera, syncGameCamera, slots, holdEndCheck, overUseCamera, lerpToGameCamera,
        trackCameraType, urpCameraTrack, useRenderCurve, playableDirector, gameGlobalVolumeActive, urpAsset,
        volumeProfile, userActionData)
};

// Repeats a section of the timeline of the director on the same object, given in seconds.
class TimelineLooper : public Component {
    TYPE(TimelineLooper, Component)
public:
    Ref<Director> timeliner;
    float LoopBegin = 0, LoopEnd = 0;

    void Awake() override;
    void Update() override;

    FIELDS(LoopBegin, LoopEnd)
};

}
