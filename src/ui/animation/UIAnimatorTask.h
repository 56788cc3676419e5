#pragma once

#include "ui/animation/UIAnimatorData.h"
#include "ui/tween/AnimatedProperty.h"

namespace engine {
class AlphaGroup;
class Camera;
class UIRect;
}

namespace morvane {

// One running track of a UI animation, bound to the object that it moves: its controller. A task without a controller
// writes nothing. The parameter must outlive the task.
class UIAnimatorTask {
public:
    virtual ~UIAnimatorTask() = default;

    virtual void Clear() = 0;
    virtual void Start() = 0;
    virtual void Stop();
    void StopRecover(); // stops a started task and restores its controller
    virtual void BackUp() = 0;
    virtual void Recover() = 0;

    // Advances by fFrameTime milliseconds. A task that has ended stays started unless bAutoStop is set.
    virtual void Update(int fMillisecondRuntime, int fFrameTime, bool bAutoStop) = 0;
    void SetCurrentDelta(float seconds); // sets the clock; a task that is not started also shows that moment
    float GetCurrentDelta() const { return static_cast<float>(m_lRuntime) * 0.001f; }
    void SetReverse(bool bReverse) { m_bReverse = bReverse; }
    bool IsEnd() const { return !m_bStarted || m_bEnding; }

    virtual const UIBaseParameter* GetParameter() const = 0;
    virtual ELogicController GetControllerType() const;
    float GetTrackDuration() const { return GetParameter() ? GetParameter()->GetTrackDuration() : 0; }
    std::string GetControllerName() const { return GetParameter() ? GetParameter()->strControllerName : ""; }
    int GetControllerTag() const { return GetParameter() ? GetParameter()->controllerTag : 0; }

    virtual void SetController(EngineObject* pController) { m_pController = pController; }
    EngineObject* GetController() const { return m_pController.Get(); }
    bool IsValid() const { return GetController(); }
    Transform* GetTransform() const { return TransformOf(GetController()); }
    UIRect* GetRectTransform() const;
    AlphaGroup* GetCanvasGroup() const;
    Camera* GetCamera() const;
    virtual GraphicColors GetUIGraphics() const { return {}; }

protected:
    void ClearClock();
    void StartClock();
    virtual void Scrub() = 0; // shows the moment of m_lRuntime

    Ref<EngineObject> m_pController;
    int64_t m_lRuntime = 0; // milliseconds
    bool m_bStarted = false, m_bEnding = true, m_bReverse = false;
};

// The task that eases one property.
class UIAnimator final : public UIAnimatorTask {
public:
    void SetParameter(const UIAnimatorParameter* pParameter);
    const UIAnimatorParameter* GetParameter() const override { return m_pParameter; }
    void SetController(EngineObject* pController) override;

    void Clear() override;
    void Start() override;
    void Stop() override;
    void BackUp() override;
    void Recover() override;
    void Update(int fMillisecondRuntime, int fFrameTime, bool bAutoStop) override;

    bool Join(const UIAnimator& earlier) { return m_Property.Join(GetTarget(), earlier.m_Property); }
    AnimatedProperty Keep(); // ends the effect where it is, and hands it over, to be recovered later

    GraphicColors GetUIGraphics() const override { return m_Property.Graphics(); }
    VeskTweenerProperty GetBackup() const;
    void LetGo(const AInstanceAble& instance) const { m_Property.LetGo(instance); }
    static float GetCanvasScale();

private:
    AnimatedProperty::Target GetTarget() const;
    void Scrub() override;
    [[nodiscard]] bool Ease();          // applies the eased value; returns false instead once the cycle is over
    void Show(float t, float duration); // applies the eased value of that time
    void EndCycle(bool bAutoStop);
    void ApplayProperty(VeskTweenerProperty value);

    const UIAnimatorParameter* m_pParameter = nullptr;
    AnimatedProperty m_Property;
    int m_nRuntimeDelayTimes = 0, m_nRuntimeLoop = 0;
    float m_finalValue = 1, m_initialValue = 0;
};

// The task that moves an object or camera through key frames. It ignores the reverse flag.
class UITargetBindTrack final : public UIAnimatorTask {
public:
    void SetParameter(const UITargetBindTrackParameter* pParameter);
    const UITargetBindTrackParameter* GetParameter() const override { return m_pParameter; }
    ELogicController GetControllerType() const override;

    void Clear() override { SetParameter(nullptr); }
    void Start() override;
    void BackUp() override;
    void Recover() override;
    void Update(int fMillisecondRuntime, int fFrameTime, bool bAutoStop) override;

private:
    void Scrub() override { ApplayProperty(GetCurrentDelta()); }
    bool ApplayProperty(float time); // returns whether the track goes on
    void ApplyBetween(int first, int second, float fraction);

    const UITargetBindTrackParameter* m_pParameter = nullptr;
    Ref<EngineObject> m_pBackedUp; // the controller that the values below were read from
    Vector3 m_BackupPosition, m_BackupScale;
    Quaternion m_BackupRotation;
    float m_BackupFov = 0;
};

}
