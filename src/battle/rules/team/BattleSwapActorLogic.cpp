/*
 * Makes two actors trade places and trade again when the time is up. AddSwap moves a living pair
 * at once and records it in m_vSpaws; InnerUpdate counts down and exchanges whatever positions the
 * two hold by then, not the ones they started from.
 */
#include "battle/rules/team/BattleSwapActorLogic.h"

#include "actor/Actor.h"

namespace morvane {

REGISTER(BattleSwapActorLogic)

void BattleSwapActorLogic::ExchangePositions(Actor& first, Actor& second) {
    const FVector3 place = first.GetPosition();
    first.SetFinalPosition(second.GetPosition());
    second.SetFinalPosition(place);
}

void BattleSwapActorLogic::AddSwap(Actor* pActor1, Actor* pActor2, int keepTime) {
    if (!pActor1 || !pActor1->IsAlive() || !pActor2 || !pActor2->IsAlive() || keepTime <= 0) return;

    // The order of the pair does not matter. A repeated call returns here, since another exchange
    // would send both back early.
    for (Swap& swap : m_vSpaws) {
        const std::pair pair(swap.pActor1.Get(), swap.pActor2.Get());
        if (pair != std::pair(pActor1, pActor2) && pair != std::pair(pActor2, pActor1)) continue;
        swap.keepTime = keepTime;
        return;
    }

    m_vSpaws.push_back({pActor1, pActor2, keepTime});
    ExchangePositions(*pActor1, *pActor2);
}

void BattleSwapActorLogic::InnerUpdate(FFloat fFrameTime) {
    if (IsBattleOvered()) return;

    const int milliseconds = (fFrameTime * 1000).ToInt();
    for (size_t i = 0; i < m_vSpaws.size();) {
        if (m_vSpaws[i].keepTime > milliseconds) {
            m_vSpaws[i++].keepTime -= milliseconds;
            continue;
        }

        Actor *first = m_vSpaws[i].pActor1.Get(), *second = m_vSpaws[i].pActor2.Get();
        // The next entry moves up to `i`, so the index stays. The entry goes even if one actor has
        // died, and the survivor then stays where it is.
        m_vSpaws.erase(m_vSpaws.begin() + i);
        if (first && first->IsAlive() && second && second->IsAlive()) ExchangePositions(*first, *second);
    }
}

}
