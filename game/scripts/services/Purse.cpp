#include "services/Purse.h"

#include "engine/assets/Settings.h"

namespace morvane {

REGISTER(Purse)

static constexpr const char* GoldKey = "gold";

void Purse::Awake() { m_nGold = theSettings.GetInt(GoldKey); }

bool Purse::Pay(int price) {
    if (price < 0 || price > m_nGold) return false;
    Set(m_nGold - price);
    return true;
}

void Purse::Set(int gold) {
    m_nGold = gold;
    theSettings.Set(GoldKey, gold);
    changed.Raise(gold);
}

}
