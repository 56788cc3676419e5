#pragma once

#include "framework/module/AModule.h"

namespace morvane {

class Actor;
enum class EAttrType : uint8_t;

// What the lower layers know of the battle module, BattleWorld.
class ABattleWorld : public AModule {
    TYPE(ABattleWorld, AModule)
public:
    virtual bool IsPvpMode() const = 0;
    virtual bool IsStarting() const = 0;          // started and not decided yet; also while paused
    virtual bool IsStartingAndActive() const = 0; // and the actors fight, instead of running to the next fight
    virtual bool IsOvered() const = 0;
    virtual bool IsPause() const = 0;

    virtual void OnActorAttrChange(
        Actor* pActor, EAttrType type, int fValue, int fOriginal, bool bPlus, const UserData& externVarial) = 0;
};

}
