/*
 * Counts down the cooldowns of skills that belong to attack groups, and releases queued skill
 * requests one by one with a pause in between. Update drives the timer locks, the skills and the
 * requests, in that order. The static methods look the module up through the framework; without
 * one they change nothing and return null or false, if they return anything. Skills and requests
 * are stored per attack group.
 */
#include "skill/GlobalSkillInfomation.h"

#include "actor/ConfigUtil.h"
#include "core/SortUtility.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"

namespace morvane {

REGISTER(GlobalSkillInfomation)

GlobalSkillInfomation* GlobalSkillInfomation::GetInstance(AFrameworkBase* pFramework) {
    const auto* game = As<AFrameworkModule>(pFramework);
    return game ? game->globalSkillSystem() : nullptr;
}

void GlobalSkillInfomation::Update(FFloat fFrame) {
    const AFrameworkBase* framework = GetFramework();
    const auto* game = As<AFrameworkModule>(framework);
    // A stopped framework or a skill lock freezes everything here, including cooldowns that are
    // already running.
    if (!framework || framework->IsStopped() || (game && game->IsSkillLock())) return;

    UpdateTimerLocks(fFrame);
    UpdateSkills(fFrame);
    UpdateRequests(fFrame);
}

// The loop relies on EndTimerLock to shorten the list; otherwise it would not end.
void GlobalSkillInfomation::Clear() {
    ClearSkill(false);
    while (!m_vTimerLockTargets.empty()) EndTimerLock(0);
}

void GlobalSkillInfomation::ClearSkill(bool) {
    for (const auto& [group, skills] : m_vSkills)
        for (const Ref<Skill>& skill : skills) FreeSkill(skill.Get());
    m_vSkills.Clear();

    // The groups themselves stay, but without a cooldown, so the next request need not wait for an
    // earlier one.
    for (auto& [group, requests] : m_vQueueSkills) {
        requests.fRuntimeCD = 0;
        requests.vQueue.clear();
    }
}

void GlobalSkillInfomation::ClearSkills(AFrameworkBase* pFramework) {
    if (GlobalSkillInfomation* module = GetInstance(pFramework)) module->Clear();
}

// ---- Skills of an attack group

void GlobalSkillInfomation::AddSkill(
    AFrameworkBase* pFramework, uint8_t attackGroup, uint32_t skillLevel, const IContextData* skillData) {
    GlobalSkillInfomation* module = GetInstance(pFramework);
    if (module && skillData) module->OnAddSkill(attackGroup, skillLevel, skillData);
}

// The result points into the module's own map, so do not keep it across calls that may add or
// clear groups. It is null for an unknown group.
const GlobalSkillInfomation::SkillList* GlobalSkillInfomation::GetSkills(
    AFrameworkBase* pFramework, uint8_t attackGroup) {
    const GlobalSkillInfomation* module = GetInstance(pFramework);
    return module ? module->m_vSkills.Find(attackGroup) : nullptr;
}

void GlobalSkillInfomation::FreeSkill(Skill* skill) {
    if (skill) skill->Free();
}

void GlobalSkillInfomation::UpdateSkills(FFloat step) {
    for (auto& [group, skills] : m_vSkills) {
        // Must come first, because the loop below uses each skill without a null check.
        std::erase_if(skills, [](const Ref<Skill>& skill) { return !skill; });
        for (const Ref<Skill>& skill : skills) {
            // The two cooldowns run one after the other. With init_cd at 0.5, runingCD at 2 and a
            // step of 0.2, three updates take init_cd to -0.1, and only the fourth lowers
            // runingCD, to 1.8. The overshoot is not carried over.
            if (skill->init_cd > 0) skill->init_cd -= step;
            else if (skill->runingCD > 0) skill->runingCD = FMath::Max(skill->runingCD - step, 0);
        }
    }
}

// ---- Requests

bool GlobalSkillInfomation::AddQueueSkill(AFrameworkBase* pFramework, uint8_t attackGroup,
    SkillInformation* skillSystem, uint32_t skillGuid, int skillWeight) {
    GlobalSkillInfomation* module = GetInstance(pFramework);
    if (!module || !skillSystem || skillGuid == 0) return false;

    std::vector<QueueSkill>& queue = module->m_vQueueSkills[attackGroup].vQueue;
    // A repeated request counts as a success but changes nothing, so its new weight is ignored.
    for (const QueueSkill& request : queue)
        if (request.pSkillSystem.Get() == skillSystem && request.nSkillGuid == skillGuid) return true;

    queue.push_back({skillSystem, skillGuid, skillWeight});
    // Sorted after each insertion, because UpdateRequests simply takes the front.
    SortUtility::QuickSortDown(queue, 0);
    return true;
}

void GlobalSkillInfomation::RemoveQueueSkill(
    AFrameworkBase* pFramework, uint8_t attackGroup, SkillInformation* skillSystem, uint32_t skillGuid) {
    GlobalSkillInfomation* module = GetInstance(pFramework);
    QueueSkillGroup* requests = module ? module->m_vQueueSkills.Find(attackGroup) : nullptr;
    if (!requests) return;

    // AnySkill withdraws all requests of this skillSystem in the group. The group's cooldown keeps
    // running.
    std::erase_if(requests->vQueue, [&](const QueueSkill& request) {
        return request.pSkillSystem.Get() == skillSystem && (skillGuid == AnySkill || request.nSkillGuid == skillGuid);
    });
}

// May be slightly below zero, as whole steps are subtracted, so treat any value that is not above
// 0 as ready.
FFloat GlobalSkillInfomation::GetCmdCD(uint8_t attackGroup) const {
    const QueueSkillGroup* requests = m_vQueueSkills.Find(attackGroup);
    return requests ? requests->fRuntimeCD : FFloat::zero;
}

// By index: a book that queues a skill may make a request for another group.
void GlobalSkillInfomation::UpdateRequests(FFloat step) {
    for (size_t i = 0; i < m_vQueueSkills.Count(); ++i) {
        QueueSkillGroup& requests = m_vQueueSkills.begin()[i].second;
        // The update that uses up the cooldown releases nothing yet: with 0.5 left and a step of
        // 0.25, the third update releases the next request.
        if (requests.fRuntimeCD > 0) {
            requests.fRuntimeCD -= step;
            continue;
        }
        if (requests.vQueue.empty()) continue;

        // Copied and removed before CanSkill runs, because that call may add a group and so leave
        // the reference to this one invalid. For the same reason, requests must not be used after
        // it.
        const QueueSkill released = requests.vQueue.front();
        requests.vQueue.erase(requests.vQueue.begin());
        // Converts thousandths: a setting of 500 gives 0.5. The cooldown starts even if the
        // requester is gone or CanSkill refuses, and the request is not queued again.
        requests.fRuntimeCD = static_cast<float>(ConfigUtil::globalCommandSkillCD) * 0.001f;
        if (released.pSkillSystem) released.pSkillSystem->CanSkill(released.nSkillGuid, true, true);
    }
}

}
