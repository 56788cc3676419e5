/*
 * Runs the buffs that apply to a whole attack group. Battle events arrive at the On methods, which
 * pick the buffs concerned, mostly those of the actor's group, meet or undo their conditions and
 * begin or announce them; Update ages them and takes out the finished ones. Some conditions count
 * actors or buffs, and that count becomes the number of layers. Listeners and overrides may add or
 * remove buffs meanwhile, so the event methods walk a copy of m_Buffs through ForEachBuff, and a
 * buff leaves the list before it is freed.
 */
#include "skill/buff/GlobalBuff.h"

#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFramework.h"

namespace morvane {

REGISTER(GlobalBuff)

static World* WorldOfModule(const AModule& module) {
    const auto* framework = As<AFramework>(module.GetFramework());
    return framework ? framework->world() : nullptr;
}

// A visit may add and remove buffs. One that is removed meanwhile is skipped, or reads as reset if it is the visited
// one.
template<class Visit> void GlobalBuff::ForEachBuff(Visit visit) {
    ForEachCopy(m_Buffs, [&](const Ref<GlobalBufferState>& entry) {
        // Held keeps the buff usable to the end of its visit, even if the visit frees it.
        const Held<GlobalBufferState> buff = entry.Get();
        if (buff && !buff->IsRetired()) visit(*buff);
    });
}

template<class Visit> void GlobalBuff::ForEachBuffOf(const AWorldNode* member, Visit visit) {
    if (!member) return;
    const uint8_t attackGroup = member->GetAttackGroup();
    ForEachBuff([&](GlobalBufferState& buff) {
        if (buff.attackGroup == attackGroup) visit(buff);
    });
}

// ---- Life

void GlobalBuff::OnDestroy() {
    Clear();
    m_vCallback.Clear();
}

void GlobalBuff::Clear() {
    if (m_Buffs.empty()) return;
    // The list is emptied first, so actors that ask MatchBuffAttr while they refresh find no buff
    // left.
    FreeBuffs();
    RefreshActors();
}

void GlobalBuff::RefreshActors() const {
    ForEachActor(WorldOfModule(*this), [](Actor& actor) {
        if (actor.GetActorAgent()) actor.GetActorAgent()->UpdateGlobalAttr();
    });
}

void GlobalBuff::FreeBuffs() {
    // The list is swapped out before the first Free, so code run by a Free finds no half-freed
    // list. m_vCatchList holds plain pointers to the same buffs and must not outlive them.
    for (const Ref<GlobalBufferState>& buff : std::exchange(m_Buffs, {}))
        if (buff) buff->Free();
    m_vCatchList.clear();
}

void GlobalBuff::Update(float frameTime) {
    ForEachBuff([&](GlobalBufferState& buff) {
        buff.Update(frameTime);
        // The buff's own Update may already have led to its removal. The erase then finds nothing,
        // and Free is not called a second time.
        if (buff.IsOver() && std::erase(m_Buffs, Ref<GlobalBufferState>(&buff))) return buff.Free();
        if (!buff.TakeExpiry()) return;
        // An expiry leaves the buff in the list. The actors refresh only after GiveBack, so that
        // they see its result.
        buff.GiveBack();
        RefreshActors();
    });
}

// ---- The buffs

void GlobalBuff::Remove(GlobalBufferState& buff) {
    // Out of the list first, so that FindGlobalBuff no longer returns it to the listeners, and
    // freed last, so that they can still read it.
    std::erase(m_Buffs, Ref<GlobalBufferState>(&buff));
    buff.SetMultiLayer(0);
    buff.GiveBack();
    OnGlobalBuffEnd(&buff, nullptr);
    buff.Free();
}

void GlobalBuff::RemoveBuff(uint32_t buffId) {
    if (GlobalBufferState* buff = FindGlobalBuff(buffId)) Remove(*buff);
}

GlobalBufferState* GlobalBuff::FindGlobalBuff(uint32_t buffId) const {
    for (const Ref<GlobalBufferState>& buff : m_Buffs)
        if (buff && buff->id == buffId) return buff.Get();
    return nullptr;
}

const std::vector<GlobalBufferState*>& GlobalBuff::MatchBuffAttr(Actor* actor) {
    m_vCatchList.clear();
    ForEachBuffOf(actor, [&](GlobalBufferState& buff) {
        if (buff.CanMatch(actor)) m_vCatchList.push_back(&buff);
    });
    return m_vCatchList;
}

void GlobalBuff::OnActiveActor(Actor* actor) {
    if (!actor || !actor->IsActived()) return;
    ForEachBuffOf(actor, [&](GlobalBufferState& buff) {
        if (buff.isActived()) DoDamage(actor, &buff);
    });
}

// ---- Announcements

void GlobalBuff::RegisterCallback(IGlobalBuffCallback* callback) {
    if (callback) m_vCallback.Add(callback);
}

static void Announce(Listeners<IGlobalBuffCallback>& callbacks,
    void (IGlobalBuffCallback::*method)(GlobalBufferState*, BufferState*), GlobalBufferState* buff,
    BufferState* state) {
    // Held for the whole round, so that a listener that frees one of them does not take it from
    // the next listener.
    const HeldStateParam heldBuff = buff, heldState = state;
    callbacks.Call(method, buff, state);
}

void GlobalBuff::OnGlobalBuffBegin(GlobalBufferState* buff, BufferState* buffState) {
    Announce(m_vCallback, &IGlobalBuffCallback::OnGlobalBuffBegin, buff, buffState);
}

void GlobalBuff::OnGlobalBuffTick(GlobalBufferState* buff, BufferState* buffState) {
    Announce(m_vCallback, &IGlobalBuffCallback::OnGlobalBuffTick, buff, buffState);
}

void GlobalBuff::OnGlobalBuffEnd(GlobalBufferState* buff, BufferState* buffState) {
    Announce(m_vCallback, &IGlobalBuffCallback::OnGlobalBuffEnd, buff, buffState);
}

// ---- Conditions

template<class Test> int GlobalBuff::CountActors(uint8_t attackGroup, Test test) const {
    int count = 0;
    ForEachActor(WorldOfModule(*this), [&](const Actor& actor) {
        count += actor.GetAttackGroup() == attackGroup && actor.IsCollectAble() && actor.IsCanLogic() &&
            test(*actor.GetActorParameter());
    });
    return count;
}

int GlobalBuff::CheckActorCareer(uint8_t attackGroup, int career) {
    return CountActors(attackGroup, [&](const ActorParameter& sheet) { return sheet.GetCareerID() == career; });
}

int GlobalBuff::CheckTeampCamp(uint8_t attackGroup, int camp) {
    return CountActors(attackGroup, [&](const ActorParameter& sheet) { return sheet.GetCamp() == camp; });
}

bool GlobalBuff::CheckActorHp(uint8_t attackGroup, int rate, bool bUpper) {
    auto isBeyond = [&](const ActorParameter& sheet) {
        const ActorRuntimeParameter& pools = sheet.GetRuntimeParam();
        if (pools.max_hp < 1) return false;

        // Widened because hp times WAN_VALUE can exceed 32 bits. 450 of 1000 HP gives 4500, which
        // meets a rate of 5000 unless bUpper is set; an equal rate meets either direction. The
        // division rounds down, so 1 of 3 gives 3333.
        const int64_t hpRate = int64_t{pools.hp} * CommonUtility::WAN_VALUE / pools.max_hp;
        return bUpper ? hpRate >= rate : hpRate <= rate;
    };
    return CountActors(attackGroup, isBeyond) > 0;
}

int GlobalBuff::CheckGlobalBuffQualityCount(uint32_t quality) {
    return static_cast<int>(std::ranges::count_if(
        m_Buffs, [&](const Ref<GlobalBufferState>& buff) { return buff && buff->quality == quality; }));
}

bool GlobalBuff::IsConditionMet(GlobalBufferState& buff, Match type, int number, const UserData& inputVar) {
    // The count also becomes the layer count, even when it is 0: three matching actors give three
    // layers, and none fails the condition.
    auto stack = [&](int count) {
        buff.SetMultiLayer(count);
        return count > 0;
    };

    switch (type) {
    case Match::AssignCarrer: return stack(CheckActorCareer(buff.attackGroup, number));
    case Match::AssignBuffQuality: return stack(CheckGlobalBuffQualityCount(static_cast<uint32_t>(number)));
    case Match::TeamCamp: return stack(CheckTeampCamp(buff.attackGroup, number));
    case Match::HpRateUpper: return CheckActorHp(buff.attackGroup, number, true);
    case Match::HpRateLower: return CheckActorHp(buff.attackGroup, number, false);
    case Match::BattleResult: return inputVar.Get<Variable1>() && inputVar.Get<Variable1>()->intVal == number;
    default: return false; // only its event meets it
    }
}

void GlobalBuff::CheckConditionMatch(
    GlobalBufferState* buff, const UserData& inputVar, uint32_t nIngoreCondition, bool bCall) {
    const Held<GlobalBufferState> held = buff;
    for (size_t i = 0; buff && buff->HasValidMatch() && i < buff->matchTypes().size(); ++i) {
        const Match type = buff->matchTypes()[i];
        // Conditions already met are not tested again, so an earlier match is not undone here.
        if ((nIngoreCondition & GlobalBufferState::MaskOf(type)) || buff->IsMatched(type)) continue;

        if (IsConditionMet(*buff, type, buff->matchDatas()[i], inputVar)) buff->ActiveMatch(type, bCall);
        else buff->UnActiveMatch(type, bCall);
    }
}

// ---- The battle's events

// Meets a listed condition without an announcement. Returns whether the buff lists it and is active now.
static bool MeetQuietly(GlobalBufferState& buff, EGlobalBuffMatchType type) {
    if (!buff.HasMatched(type)) return false;
    if (!buff.isActived()) buff.ActiveMatch(type, false);
    return buff.isActived();
}

static void MeetAndStack(GlobalBufferState& buff, EGlobalBuffMatchType type) {
    if (!MeetQuietly(buff, type)) return;
    // An active buff gains a layer with each further event. It is added before Begin, which thus
    // starts with the new count.
    buff.AddMultiLayer();
    buff.Begin(false);
}

void GlobalBuff::OnBatteStart() {
    // This pass comes before the conditions are tested, so it covers only buffs that are active
    // already. The test below is silent because each active buff is announced right after it.
    ForEachActor(WorldOfModule(*this), [&](Actor& actor) { OnActiveActor(&actor); });
    ForEachBuff([&](GlobalBufferState& buff) {
        CheckConditionMatch(&buff, {}, 0, false);
        if (buff.isActived()) OnGlobalBuffBegin(&buff, nullptr);
    });
}

void GlobalBuff::OnBattleEnd(int userParam) {
    ForEachBuff([&](GlobalBufferState& buff) {
        if (userParam == 1 && !buff.isActived() && buff.HasMatched(Match::BattleResult))
            buff.ActiveMatch(Match::BattleResult, true);
    });
    // A second pass, so that the BattleResult conditions of all buffs are met before the first end
    // is announced.
    ForEachBuff([&](GlobalBufferState& buff) {
        if (buff.CanMatch(nullptr)) OnGlobalBuffEnd(&buff, nullptr);
    });
}

void GlobalBuff::OnChangeRode(int road) {
    ForEachBuff([&](GlobalBufferState& buff) {
        const int index = buff.IndexofMatched(Match::AssingRode);
        if (index < 0 || index >= std::ssize(buff.matchDatas())) return;

        // Unlike the hit and attack events, this one can also undo its condition: with 2 in the
        // buff's data, lane 2 meets it and lane 1 clears it.
        if (road == buff.matchDatas()[index]) buff.ActiveMatch(Match::AssingRode, true);
        else buff.UnActiveMatch(Match::AssingRode, true);
    });
}

void GlobalBuff::OnActorHited(AWorldNode*, AWorldNode* target) {
    ForEachBuffOf(target, [](GlobalBufferState& buff) {
        buff.AddHitedCount();
        MeetAndStack(buff, Match::ActorHit);
    });
}

void GlobalBuff::OnActorAttack(AWorldNode* attacker, AWorldNode*) {
    ForEachBuffOf(attacker, [](GlobalBufferState& buff) { MeetAndStack(buff, Match::ActorAttack); });
}

void GlobalBuff::OnSkillActionState(Actor* actor, Skill*, ActionState*, bool bBegin) {
    if (!bBegin) return;
    ForEachBuffOf(actor, [](GlobalBufferState& buff) {
        buff.AddAttackCount();
        // Adds no layer; OnActorAttack does that.
        if (MeetQuietly(buff, Match::ActorAttack)) buff.Begin(false);
    });
}

void GlobalBuff::OnWorldNodeStatus(AWorldNode* node, EWorldNodeStatus status, const UserData&) {
    if (status == EWorldNodeStatus::Killed) OnKillActor(As<Actor>(node));
}

void GlobalBuff::OnKillActor(Actor* actor) {
    ForEachBuffOf(actor, [&](GlobalBufferState& buff) {
        // The other conditions are settled first. ActorDead is left out, as IsConditionMet would
        // answer false for it, and MeetAndStack meets it next.
        if (buff.HasMatched(Match::ActorDead) && !buff.isActived())
            CheckConditionMatch(&buff, actor, GlobalBufferState::MaskOf(Match::ActorDead), false);
        MeetAndStack(buff, Match::ActorDead);
    });
}

void GlobalBuff::OnActorAttrChange(Actor* pActor, EAttrType type, float fValue, float, bool bPlus, const UserData&) {
    if (type != EAttrType::MaxHp) return;
    const bool isLoss = !bPlus && fValue > 0; // a reset announces a change by 0
    ForEachBuffOf(pActor, [&](GlobalBufferState& buff) {
        // A loss of 30 MaxHp removes an active BattleSafe buff. A gain or a change by 0 only tests
        // the open conditions, which may depend on the HP rate.
        if (isLoss && buff.isActived() && buff.HasMatched(Match::BattleSafe)) Remove(buff);
        else CheckConditionMatch(&buff, pActor, 0, true);
    });
}

// Meets the condition for the buffs of the member's group that list it, until one of them is active.
bool GlobalBuff::ActivateFirst(const AWorldNode* member, Match type) {
    bool isActive = false;
    ForEachBuffOf(member, [&](GlobalBufferState& buff) {
        // The visit cannot break off, so the flag skips the rest. A buff that was active before
        // answers without beginning again.
        if (isActive || !buff.HasMatched(type)) return;

        const bool wasActive = buff.isActived();
        isActive = MeetQuietly(buff, type);
        if (isActive && !wasActive) buff.Begin(false);
    });
    return isActive;
}

bool GlobalBuff::HashObstacleCollisionSafe(AWorldNode* node, AWorldNode*) {
    return ActivateFirst(node, Match::ObstacleCollision);
}

void GlobalBuff::OnCollisionElementMonster(AWorldNode* node, AWorldNode* element) {
    // Beginning a buff can run other code, so the element is kept as a Ref and tested again before
    // the kill.
    const Ref<AWorldNode> monster = element;
    if (ActivateFirst(node, Match::MonsterCollision) && monster) monster->SetKilled(true);
}

}
