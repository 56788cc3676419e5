#pragma once

#include "engine/base/Event.h"
#include "framework/module/AModule.h"

namespace morvane {

// The player's gold. It is saved with each change.
class Purse : public AModule {
    TYPE(Purse, AModule)
public:
    Event<int> changed; // the new sum

    void Awake() override;
    void OnDestroy() override {}

    int Gold() const { return m_nGold; }
    void Add(int gold);                // stops at the largest sum that an int holds
    [[nodiscard]] bool Pay(int price); // returns false, and takes nothing, if there is too little gold

private:
    void Set(int gold);

    int m_nGold = 0;
};

}
