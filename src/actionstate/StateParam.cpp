/*
 * Runs OnUnused once a StateParam is both retired and unheld.
 */
#include "actionstate/StateParam.h"

#include "engine/base/Fields.h"

namespace morvane {

REGISTER(StateParam)

void StateParam::Retire() {
    // With no other holder left, its destructor triggers OnUnused on return.
    HeldStateParam lastHolder(this);
    m_bRetired = true;
}

void StateParam::Release() {
    if (--m_nHolders > 0 || !m_bRetired) return;

    m_bRetired = false;
    OnUnused();
}

}
