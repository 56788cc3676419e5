#pragma once

#include "engine/base/Pool.h"
#include "framework/module/Singleton.h"
#include "ui/tween/VeskTweenerParam.h"

namespace morvane {

// Runs all tweens on a millisecond clock. The game's scripts call `update` once per frame.
//
// Listeners may add and remove tweens. Ids start at 1 and are never reused, so a stale id finds nothing.
class VeskTweenerManager : public Singleton<VeskTweenerManager> {
public:
    enum class ECallBackType : int { ON_START, ON_STEP, ON_COMPLETE };

    // Resets and backs up the caller's record, applies its start value and runs a copy of it, `fDelay` seconds later
    // than the record says. Returns the id, which the record also gets.
    int addTween(VeskTweenerParam& param, float fDelay);

    void update(int64_t currentMillis); // the time since the previous call

    // These three find the running tween by the record's id. None calls a listener.
    void removeTween(const VeskTweenerParam& param); // restores the backup if the tween has `backupReover`
    void UpdateTween(const VeskTweenerParam& param); // replaces it with this record
    bool findTween(const VeskTweenerParam& param) const { return findTween(param.tweenerID); }

    void removeTween(int id);
    void FinishTween(int id); // completes it now, and then restores as removeTween does; ignores an endless one
    bool findTween(int id) const { return Find(id); }
    bool IsAnyRunning(const std::vector<VeskTweenerParam>& params) const;

    bool IsTweening(const EngineObject* pController) const;
    bool IsTweening() const;
    void clear(); // restores nothing
    // The running tweens go on without a recycled instance, as if it were destroyed.
    void LetGo(const AInstanceAble& instance);

    int BuildTweeneID() { return m_nTweenerID++; }

    // The largest step that the caller of `update` should pass.
    static constexpr float GetMaxFrameTimeStep() { return 0.05f; }
    static constexpr int GetMaxFrameTimeMillisecondStep() { return 50; }

    // Has no effect; kept for scripts that call it.
    static void DoMove(Transform*, const Vector3&, float, EEaseType, EQuationType, int) {}

private:
    struct Running {
        void Set(const VeskTweenerParam& param);

        VeskTweenerParam tween;
        int64_t wait = 0, duration = 0; // the tween's delay and time in milliseconds
        bool isRemoved = false;         // the entry stays valid until the current update ends
    };

    Running* Find(int id) const;
    void Step(Running& running, int64_t milliseconds);
    void EndCycle(Running& running);
    void Remove(Running& running);
    void Sweep();

    std::vector<Running*> m_listTweens;
    Pool<Running> m_Pool;
    int m_nTweenerID = 1;
    bool m_bUpdating = false, m_bHasRemoved = false;
};

}
