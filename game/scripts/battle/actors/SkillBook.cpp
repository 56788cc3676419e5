#include "battle/actors/SkillBook.h"

#include "actionstate/ActionState.h"
#include "battle/actors/Fighter.h"
#include "battle/BattleFramework.h"
#include "battle/combat/actors/RunerAgent.h"
#include "engine/base/FindIn.h"
#include "skill/buff/BuffUtil.h"
#include "skill/buff/GlobalBuff.h"

namespace morvane {

REGISTER(SkillBook)

// Clearing a book drops its callbacks, so they are registered for each new actor.
void SkillBook::CreateSkill(Actor* pActor) {
    Base::CreateSkill(pActor);
    RegisterCallback(GetFramework());
    RegisterCallback(GetFramework()->globalBuff());

    LearnSkills();
    EnableSkill(true);
}

void SkillBook::LearnSkills() {
    if (!m_pActor || !GetSkills().IsEmpty()) return;
    for (uint32_t id : RowOf(*m_pActor).skills) AddSkill(id, 1, nullptr);
}

Skill* SkillBook::AddSkill(uint32_t skillGroup, uint32_t skillLevel, const IContextData*) {
    const auto* battle = As<BattleFramework>(GetFramework());
    const SkillRow* row = battle ? FindIn(battle->tables.skills, skillGroup) : nullptr;
    if (!row) {
        Logger::Error("no skill has the id " + std::to_string(skillGroup));
        return nullptr;
    }

    const Ref<Skill> skill = MallocSkill();
    row->Fill(*skill, skillLevel);
    OnAddSkill(skill.Get());
    return skill.Get();
}

// A skill whose cooldown is started by an event of its state is still ready while that state begins.
bool SkillBook::OnPreareAddCommand(Skill* skill) {
    return skill != GetCurrentSkill() || !GetCurrentState() || !GetCurrentState()->IsRunning();
}

int SkillBook::OnSkillActionBefore(Skill* skill, ActionState*) {
    if (skill->skillType == ESkillType::PassivitySkill || m_pActor->IsKilled()) return StartSkill;
    if (!BuffUtil::CanDoSkill(m_pActor.Get())) return DeferSkill;

    // A super skill cuts short whatever its actor does, but waits for the end of another one.
    const ActionState* running = m_pActor->GetCurrentRuningActionState();
    const auto* performed = running ? As<Skill>(running->GetStateParam()) : nullptr;
    if (skill->skillType == ESkillType::SuperSkill && performed && performed->skillType == ESkillType::SuperSkill)
        return DeferSkill;

    const auto* runner = As<RunerAgent>(m_pActor->GetActorAgent());
    const LockTargets& targets = skill->GetLockedTargets();
    const bool isInReach = !runner || targets.empty() || runner->CanDoAttackDistance(targets.front().Get());
    return isInReach ? StartSkill : DeferSkill;
}

}
