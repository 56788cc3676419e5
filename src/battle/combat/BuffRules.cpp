/*
 * Keeps two books for buffs: what is added to an actor's chance to give one, and which actors of
 * an attack group hold a buff whose number of holders is limited. OnBeginBuff creates the limit
 * when such a buff first begins and makes room by evicting the oldest holders, while OnEndBuff
 * gives a place back. Holders that are gone or dead are dropped lazily, before the list is
 * counted.
 */
#include "actor/Actor.h"
#include "battle/combat/BattleStatus.h"
#include "skill/buff/BufferState.h"

// The chances and the limits that a BattleStatus keeps for buffs.

namespace morvane {

// ---- Chances

static void SetAddend(int& addend, int value, bool bAmount) { addend = bAmount ? WrapAdd(addend, value) : value; }

void BattleStatus::AddBuffProbabilityByType(int actorId, EBuffType type, int value, bool bAmount) {
    if (type < EBuffType::Count) SetAddend(m_vBuffProbabilityAppends[actorId].typeAppends[type], value, bAmount);
}

void BattleStatus::AddBuffProbabilityByGroup(int actorId, int groupId, int value, bool bAmount) {
    if (groupId > 0) SetAddend(m_vBuffProbabilityAppends[actorId].groupAppends[groupId], value, bAmount);
}

int BattleStatus::GetBuffTriggerProbability(int actorId, EBuffType type, int groupId) const {
    // A missing actor, type or group counts as 0, and the two addends are summed: 300 by type and
    // 200 by group give 500.
    const BuffProbability* addends = m_vBuffProbabilityAppends.Find(actorId);
    if (!addends) return 0;

    const int *byType = addends->typeAppends.Find(type), *byGroup = addends->groupAppends.Find(groupId);
    return WrapAdd(byType ? *byType : 0, byGroup ? *byGroup : 0);
}

// ---- Limits

void BattleStatus::BuffLimmit::DropStaleHolders() {
    std::erase_if(actors, [](const Ref<Actor>& actor) { return !actor || !actor->IsAlive(); });
}

BattleStatus::BuffLimmit* BattleStatus::FindLimit(int attackGroup, uint32_t buffId) {
    for (BuffLimmit& limit : m_BuffLimits)
        if (limit.attackGroup == attackGroup && limit.buffId == buffId) return &limit;
    return nullptr;
}

bool BattleStatus::OnCheckAddBuff(Actor* pActor, int) { return pActor != nullptr; }

void BattleStatus::OnBeginBuff(Actor* pActor, BufferState* buff) {
    if (!pActor || !buff || buff->limitCnt <= 0) return;

    const int group = pActor->GetAttackGroup();
    if (!FindLimit(group, buff->id)) m_BuffLimits.push_back({group, buff->id, buff->limitCnt, {}});
    // Looked up again because push_back can move the elements. The limitCnt of the buff that
    // created the entry stays in force.
    BuffLimmit& limit = *FindLimit(group, buff->id);
    limit.DropStaleHolders();

    // The oldest holder loses the buff, unless this one had it already. Ending a buff only marks it, and calls nothing.
    std::vector<Ref<Actor>>& holders = limit.actors;
    const bool isNew = std::ranges::count(holders, Ref<Actor>(pActor)) == 0;
    // limitCnt is above 0 here, so front() exists. With a limit of 2 and holders A and B, a new C
    // ends the buff on A and leaves B and C.
    while (isNew && std::ssize(holders) >= limit.limitCnt) {
        holders.front()->EndBuffer(limit.buffId, 1, true, 0, 0);
        holders.erase(holders.begin());
    }
    // An actor that begins the buff again gets a second entry, and OnEndBuff removes one entry at
    // a time.
    holders.push_back(pActor);
}

void BattleStatus::OnEndBuff(Actor* pActor, BufferState* buff) {
    BuffLimmit* limit = pActor && buff ? FindLimit(pActor->GetAttackGroup(), buff->id) : nullptr;
    if (!limit) return;

    const auto holder = std::ranges::find(limit->actors, Ref<Actor>(pActor));
    if (holder != limit->actors.end()) limit->actors.erase(holder);
}

int BattleStatus::GetBuffLimitCurrentCount(int buffId, int attackGroup) {
    BuffLimmit* limit = FindLimit(attackGroup, static_cast<uint32_t>(buffId));
    if (!limit) return -1;

    limit->DropStaleHolders();
    // Repeated entries can exceed the limit, hence the floor of 0.
    return std::max(limit->limitCnt - static_cast<int>(limit->actors.size()), 0);
}

}
