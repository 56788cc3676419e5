/*
 * Starts, steps and ends UI animations. A group found by its id is put into a pooled playable,
 * which stays listed until its update ends it or it is removed, and is then cleared and returned
 * to the pool. Callbacks may change the list while it is being walked, so the loops that can run
 * them work on copies, and a playable is recycled only after TakeOut has found it.
 */
#include "ui/animation/UIAnimatorFactory.h"

#include "engine/base/Log.h"

namespace morvane {

void UIAnimatorFactory::Init(const UIAnimatorAssets* uiAnimations, bool bForce) {
    if (std::exchange(m_bInited, true) && !bForce) return;

    // Copied first, so that the loop below does not depend on the asset outliving the end
    // callbacks that ClearPlayables runs.
    const auto groups = uiAnimations ? uiAnimations->animations : std::vector<UIAnimatorGroup>();
    ClearPlayables();
    for (const UIAnimatorGroup& group : groups)
        if (group) m_vGroups[group->nID] = group;
}

void UIAnimatorFactory::Update(float fFrameTime) {
    // A list that is not empty means that an update is under way: a nested call from a callback
    // would overwrite what the outer loop is walking.
    if (!m_bInited || !m_vUpdating.empty()) return;

    m_vUpdating = m_vPlayables;
    for (const Ref<UIAnimatorPlayable>& playable : m_vUpdating) {
        if (playable) log::Guard("a UI animation", [&] { playable->Update(fFrameTime); });

        // The end callbacks may have removed it or started it again.
        if (playable && playable->m_bFinished && TakeOut(playable.Get())) Recycle(*playable);
    }
    m_vUpdating.clear();
}

// An animation whose end is being reported no longer occupies its widget, so that a callback can start the next one.
UIAnimatorPlayable* UIAnimatorFactory::Find(const EngineObject* widget) const {
    for (const auto& playable : m_vPlayables)
        if (playable->GetController() == widget && !playable->m_bFinished) return playable.Get();
    return nullptr;
}

UIAnimatorPlayable* UIAnimatorFactory::CreatePlayAble(int nAnimationID, EngineObject* pController) {
    if (nAnimationID <= 0) return nullptr;
    if (UIAnimatorPlayable* playing = Find(pController)) return playing;
    return AddPlayAble(nAnimationID, pController);
}

UIAnimatorPlayable* UIAnimatorFactory::AddPlayAble(int nAnimationID, EngineObject* pController, bool bReverse) {
    const auto group = m_vGroups.find(nAnimationID);
    if (group == m_vGroups.end()) return nullptr;

    UIAnimatorPlayable* playable = m_vPools.Get();
    // This order matters: SetGroupData clears the playable and creates the tasks, SetReverse marks
    // them, and SetController starts them, which is when they read the mark.
    playable->SetGroupData(group->second);
    playable->SetReverse(bReverse);
    playable->SetController(pController);
    m_vPlayables.push_back(playable);
    return playable;
}

void UIAnimatorFactory::LetGo(const AInstanceAble& instance) {
    for (const auto& playable : std::vector(m_vPlayables))
        if (playable) playable->LetGo(instance);
}

bool UIAnimatorFactory::TakeOut(const UIAnimatorPlayable* playable) {
    return std::erase_if(m_vPlayables, [&](const auto& listed) { return listed.Get() == playable; }) > 0;
}

void UIAnimatorFactory::Recycle(UIAnimatorPlayable& playable) {
    playable.Clear();
    m_vPools.Release(&playable);
}

void UIAnimatorFactory::RemovePlayAble(UIAnimatorPlayable* playAble, bool bCallback) {
    // It leaves the list before its callbacks run, so that a nested removal finds nothing and
    // cannot recycle it a second time.
    if (!TakeOut(playAble)) return;

    playAble->StopRecover(bCallback && !playAble->m_bFinished); // the end is reported once
    Recycle(*playAble);
}

void UIAnimatorFactory::ClearPlayables() {
    for (const Ref<UIAnimatorPlayable>& playable : std::vector(m_vPlayables)) {
        // The end callback of an earlier animation may have removed this one already.
        if (!TakeOut(playable.Get())) continue;

        playable->Stop(!playable->m_bFinished);
        Recycle(*playable);
    }
}

}
