#pragma once

#include "ui/animation/UIAnimatorCallback.h"
#include "ui/animation/UIAnimatorTask.h"

namespace morvane {

// The plain values of a UIAnimatorPlayable, as Clear leaves them.
struct UIAnimatorState {
    UIAnimatorGroup m_pGroupData;
    Ref<EngineObject> m_pParentWidget;
    UserData m_pUserData;
    float m_fOverrideSpeedScale = 1, m_fOverrideSpeed = -1, m_fCurrentDelta = 0;
    float m_fSpareMilliseconds = 0; // the fraction that the tasks' integer clocks have not received yet
    bool m_bFinished = false;       // its last update is under way, or over
};

// A UI animation that plays on one widget. UIAnimatorFactory owns it; a Ref to it becomes null when it has ended or is
// removed.
//
//     if (auto* playable = UIAnimatorFactory::getInstance().CreatePlayAble(id, &panel.GetTransform())) {
//         playable->AddCallback(this);
//         playable->Start(true);
//     }
class UIAnimatorPlayable : public Tracked, UIAnimatorState {
public:
    void Clear();
    void SetGroupData(UIAnimatorGroup group); // clears it and makes a task for each track that has a duration
    const UIAnimatorGroupData* GetGroupData() const { return m_pGroupData.get(); }
    void SetUserData(const UserData& userData) { m_pUserData = userData; } // passed to the callbacks
    void AddCallback(UIAnimatorCallback* callback);
    void RemoveCallback(const UIAnimatorCallback* callback);

    void SetController(EngineObject* pController); // sets the widget and binds the tasks again
    EngineObject* GetController() const { return m_pParentWidget.Get(); }
    bool IsControlled(const EngineObject* widget) const; // by the animation or by one of its tasks
    void RefreshControlledWidget();                      // finds each task's object, and starts the task

    void Start(bool bRefresh);
    void Stop(bool bCallback);
    void StopRecover(bool bCallback);             // also restores what the tasks have changed
    std::vector<AnimatedProperty> KeepElements(); // ends the eased elements where they are; the caller recovers them
    void LetGo(const AInstanceAble& instance);    // see UIAnimatorFactory
    void RecoverBelow(const SceneObject& root);   // after the end: restores that object and those below it
    bool Update(float fFrameTime); // returns whether it has ended, in which case the callbacks have been called
    bool IsEnd() const;

    float GetCurrentDelta() const { return m_fCurrentDelta; } // seconds played
    void SetCurrentDelta(float seconds);
    float GetTrackDuration() const { return m_pGroupData ? m_pGroupData->GetTrackLength() : 0; }
    void SetReverse(bool bReverse); // takes effect at the next start

    void SetSpeed(float speed) { m_fOverrideSpeed = speed; } // a positive speed replaces the group's
    float GetSpeed() const;
    void SetSpeedScale(float scale) { m_fOverrideSpeedScale = scale; }
    float GetSpeedScale() const { return m_fOverrideSpeedScale; }

private:
    friend class UIAnimatorFactory;

    Transform* FindController(const std::string& name, int tag) const;
    void Bind(UIAnimatorTask& task);
    void Notify(void (UIAnimatorCallback::*method)(const UserData&)); // this object may be gone afterwards

    std::vector<UIAnimator> m_vElements;
    std::vector<UITargetBindTrack> m_vBindTracks;
    std::vector<UIAnimatorTask*> m_vTasks; // the two lists above, in order
    std::vector<Ref<UIAnimatorCallback>> m_vCallback;
};

}
