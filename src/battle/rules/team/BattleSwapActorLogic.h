#pragma once

#include "battle/rules/ABattleLogic.h"

namespace morvane {

// Exchanges the positions of two actors for a while.
class BattleSwapActorLogic : public ABattleLogic {
    TYPE(BattleSwapActorLogic, ABattleLogic)
public:
    // `keepTime` is in milliseconds. For a pair that is swapped already, it only replaces the time.
    void AddSwap(Actor* pActor1, Actor* pActor2, int keepTime);
    void Clear() { m_vSpaws.clear(); }
    static void ExchangePositions(Actor& first, Actor& second);

protected:
    void OnAwake() override { Clear(); }
    void OnPrepare() override { Clear(); }
    void OnExit() override { Clear(); }
    void InnerUpdate(FFloat fFrameTime) override;

private:
    struct Swap {
        Ref<Actor> pActor1, pActor2;
        int keepTime;
    };

    std::vector<Swap> m_vSpaws;
};

}
