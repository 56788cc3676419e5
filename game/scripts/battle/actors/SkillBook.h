#pragma once

#include "skill/SkillInformation.h"

namespace morvane {

// The sample's skill book. It learns the skills that its actor's row lists, and starts each as soon as it can.
// An actor that can run to its target waits until that is in reach.
class SkillBook : public SkillInformation {
    TYPE(SkillBook, SkillInformation)
public:
    void CreateSkill(Actor* pActor) override;
    void LearnSkills(); // does nothing unless the book is empty, as it is after a change of level
    Skill* AddSkill(uint32_t skillGroup, uint32_t skillLevel, const IContextData* skillData) override;
    bool CanInterrupt() const override { return true; }

protected:
    bool OnPreareAddCommand(Skill* skill) override;
    int OnSkillActionBefore(Skill* skill, ActionState* pState) override;
};

}
