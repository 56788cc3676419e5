/*
 * Empties the scratch containers and creates the four pools of a framework on first use.
 * ClearLogicTemp clears the base's containers and then calls the OnClearLogicTemp hook, in which
 * the derived class clears its own. The pools are not touched by this.
 */
#include "framework/module/ShareFrameParams.h"

#include "actionevent/EventPool.h"
#include "actionstate/ActionNewPool.h"
#include "framework/module/AFramework.h"
#include "skill/buff/BuffPool.h"
#include "skill/Skill.h"
#include "world/terrain/RunPoint.h"

namespace morvane {

REGISTER(BaseShareFrameParams)
REGISTER(ShareFrameParams)

template<class... Containers> static void EmptyAll(Containers&... containers) {
    // Chosen at compile time, as the containers spell the method differently; a type that has both
    // uses `clear`.
    auto empty = [](auto& container) {
        if constexpr (requires { container.clear(); }) container.clear();
        else container.Clear();
    };
    (empty(containers), ...);
}

void BaseShareFrameParams::ClearLogicTemp() {
    EmptyAll(catchByteList, longCatchList, catchIntMapStats, catchUserDataSet, stringCatchStatsMap, catchUserDataList,
        catchTransforms, catchEngineObjs, catchIntList, catchPoints, catchFPoints, catchPointInt2Ds, catchPointInt3Ds,
        catchPointInt3DSets, LogicArgvs, intCatchSet, longCatchSet, stringCatchSet, stringCatchList);
    OnClearLogicTemp();
}

// Defined here because the header only declares the pool classes, and a unique_ptr needs the
// complete type to delete its object.
ShareFrameParams::ShareFrameParams() = default;
ShareFrameParams::~ShareFrameParams() = default;

EventPool& ShareFrameParams::eventPool() {
    // The pool is given `m_pFramework` as it is at the first call, so the owner must be set before
    // that.
    if (!m_vEventPool) m_vEventPool = std::make_unique<EventPool>(As<AFramework>(m_pFramework));
    return *m_vEventPool;
}

ActionNewPool& ShareFrameParams::actioNewPool() {
    if (!m_pActionNewPool) m_pActionNewPool = std::make_unique<ActionNewPool>(As<AFramework>(m_pFramework));
    return *m_pActionNewPool;
}

BuffPool& ShareFrameParams::buffPool() {
    if (!m_pBuffPool) m_pBuffPool = std::make_unique<BuffPool>();
    return *m_pBuffPool;
}

SkillPool& ShareFrameParams::skillPool() {
    if (!m_pSkillPool) m_pSkillPool = std::make_unique<SkillPool>();
    return *m_pSkillPool;
}

void ShareFrameParams::OnClearLogicTemp() {
    // A scratch container added to this class must be listed here too, or its entries carry over
    // into the next frame.
    EmptyAll(catchNodeList, catchRunPoints, attrParamsList, catchActionFrames);
}

}
