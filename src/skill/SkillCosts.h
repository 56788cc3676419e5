#pragma once

#include "core/FFloat.h"

namespace morvane {

class Actor;
class Skill;

// What the use of a skill costs its owner, and what it grants.
namespace SkillCosts {

bool CanPay(const Actor& owner, const Skill& skill);
void Pay(Actor& owner, const Skill& skill); // takes what there is; a cost in HP may kill
FFloat CooldownOf(const Actor& owner, const Skill& skill);
int SpGainOf(const Actor& owner, const Skill& skill);

}

}
