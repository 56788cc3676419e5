/*
 * Admits buffs to an actor and turns them into attribute sums, effect bits, damage and game
 * events. BeginBuffer takes a buff through the checks to StartBuff, and the hooks for begin, tick
 * and end do the rest. The sums and bits are rebuilt from scratch out of the buffs in effect,
 * while changes of HP and SP, steals and transfers wait in m_vSpecBuffTick for the agent's next
 * update, which m_bTickBuffer requests. Global buffs come from the game's own list and have
 * separate sums and bits, which UpdateGlobalAttr rebuilds.
 */
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "ai/AIWrapper.h"
#include "battle/combat/actors/GameActorAgent.h"
#include "battle/combat/BattleDamager.h"
#include "battle/rules/BattleKits.h"
#include "battle/rules/stats/BattleStats.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/buff/GlobalBuff.h"
#include "skill/SkillInformation.h"
#include "world/World.h"

// The buffs of a GameActorAgent. Any event or callback may end the buff, kill the actor or free it: a buff is held
// across such calls, and m_pActor is read again after them.

namespace morvane {

static AFrameworkModule* GameOfActor(const Actor* actor) { return actor ? actor->GetGameModule() : nullptr; }

// ---- Beginning and ending

bool GameActorAgent::CanBeInterrupted() const {
    const SkillInformation* book = m_pActor ? m_pActor->GetSkill() : nullptr;
    // Without an actor or a skill book nothing stands in the way, so the answer is true.
    return !book || book->CanInterrupt();
}

BufferState* GameActorAgent::BeginBuffer(
    uint32_t dwBufferID, uint32_t dwLevel, AWorldNode* trigger, const IBuffParam* param) {
    // Asked again after each call into the game, since the check and the creation of a buff can
    // kill the actor or start clearing its buffs.
    auto canTakeBuff = [&] { return m_pActor && !m_pActor->IsKilled() && !m_Buffs.IsClearing(); };
    AFrameworkModule* game = GameOfActor(m_pActor);
    if (dwBufferID == 0 || !trigger || !game || !canTakeBuff() || !CanBeInterrupted()) return nullptr;
    if (!game->OnCheckAddBuff(m_pActor, static_cast<int>(dwBufferID)) || !canTakeBuff()) return nullptr;

    // Held before the game creates the buff. After that call `param` is only compared with null,
    // so what it points to need not outlive it.
    const HeldStateParam source = param ? param->GetStateParam() : nullptr;
    const Held<BufferState> existing = GetBuffer(dwBufferID);
    const Held<BufferState> buff =
        game->OnCreateBuffer(m_pActor, trigger, existing.Get(), dwBufferID, dwLevel, nullptr, param);
    if (!buff) return GetBuffer(dwBufferID);
    // The game answered with the buff that the actor already has. No begin hook or event runs for
    // it; only its action is queued once more.
    if (buff.Get() == existing.Get()) {
        if (buff->IsInEffect()) QueueAction(*buff, 1); // it was given again
        return GetBuffer(dwBufferID);
    }

    // A buff that has ended need not wait for the next frame to make room.
    if (existing && existing->end) m_Buffs.Remove(*existing, false);
    // Admit has to come last, because it uses up charges of other buffs and may end a rival. A
    // buff that fails an earlier test costs the actor nothing.
    if (GetBuffer(dwBufferID) || !canTakeBuff() || !Admit(*buff)) {
        buff->Free();
        return GetBuffer(dwBufferID);
    }

    if (param) buff->triggerStateParam = source;
    StartBuff(dwBufferID, *buff, *trigger);
    return buff->IsRetired() ? nullptr : buff.Get();
}

bool GameActorAgent::Admit(BufferState& buff) {
    // Every buff that blocks one of its effects is charged for it, not only the first.
    for (const auto& [id, ward] : GetBufferData()) {
        if (!ward->IsInEffect() || ward->applayOverEffectFinish <= 0) continue;
        if (!(ward->applayOverEffectBit & buff.effectTypeFlag)) continue;

        // With applayOverEffectFinish at 2, the first blocked buff leaves 1 and the second leaves
        // 0, which ends the ward. Both buffs are only marked with `end`, so the container stays
        // unchanged while the loop runs over it.
        buff.end = true;
        if (--ward->applayOverEffectFinish == 0) ward->end = true;
    }
    if (buff.end) return false;

    BufferState* rival = GetBuffGroupType(buff.groupType);
    if (!rival || rival->end) return true;
    // A tie keeps the old buff: against a rival of priority 3, a new one of 3 is refused and one
    // of 4 ends the rival.
    if (rival->priority >= buff.priority) return false;
    EndBuffer(rival, false, true, 0, 0);
    return true;
}

void GameActorAgent::StartBuff(uint32_t id, BufferState& buff, AWorldNode& trigger) {
    AFrameworkModule& game = *m_pActor->GetGameModule();
    // Read now for the AI's notification at the end, as the events in between may free the
    // trigger.
    const int triggerID = trigger.GetInstanceID(), triggerGroup = trigger.GetAttackGroup();

    // Added before the hook, since UpdateBuffEffectBit goes through the actor's buffs and would
    // otherwise miss this one.
    m_Buffs.Add(id, buff);
    OnBeginBuffer(&buff);
    if (buff.IsInEffect() && buff.TicksAtOnce()) BufferTick(&buff);
    if (!buff.data || !m_pActor) return;

    log::Guard(game.Type().name, [&] { game.OnBeginBuff(m_pActor, &buff); });
    if (!m_pActor) return;
    AIWrapper::OnNotifyAddBuff(game.aiSystem(), nullptr, triggerID, m_pActor->GetInstanceID(), id, buff.buffType,
        buff.effectTypeFlag, buff.GetLayer(), triggerGroup, m_pActor->GetAttackGroup(), buff.groupType,
        buff.dispelLevel);
}

bool GameActorAgent::EndBufferByEffectType(
    uint32_t bits, int cnt, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    auto hasEffect = [](const BufferState& buff, uint32_t effects) {
        return buff.isActived() && buff.data && (buff.effectTypeFlag & effects);
    };
    // A `cnt` of zero or less counts as 1.
    return EndBuffersWhere(hasEffect, bits, std::max(cnt, 1), bTriggerEvent, dispelLevel, removeLayer);
}

// ---- Hooks

void GameActorAgent::OnBeginBuffer(BufferState* buff) {
    const Held<BufferState> held = buff;
    if (!buff || !buff->isActived()) return;

    Base::OnBeginBuffer(buff);
    // BuffMaterial asks the agent for its effects, so the bits have to include the new buff first.
    // A change of the bits also calls the skill book, hence the test for a retired buff
    // afterwards.
    UpdateBuffEffectBit();
    if (!buff->IsRetired()) m_BuffMaterial.OnBegin(*buff); // before the events, whose buffs have newer looks
    if (buff->triggerEvent) FireBuffEvents(buff->starEvent, m_pActor, buff);
}

void GameActorAgent::OnBufferTick(BufferState* buff) {
    const Held<BufferState> held = buff;
    if (!buff || !buff->isActived()) return;

    Base::OnBufferTick(buff);
    QueueAction(*buff, 1);
    // A buff's share is multiplied by its layers and tick_count, so the sums are out of date once
    // either has changed.
    UpdateBuffAttr();
    UpdateBuffEffectBit();
    if (buff->tickDamage) QueueTickDamage(*buff);
    if (buff->triggerEvent) FireBuffEvents(buff->intervalEvent, m_pActor, buff);
}

// The three lists are parallel and are read with one index. A buff whose lists differ in length is
// treated as having no attributes.
static bool HasAttributes(const BufferState& buff) {
    const size_t count = buff.attrTypes.size();
    return count > 0 && buff.valueTypes.size() == count && buff.values.size() == count;
}

// Has the buff change HP and SP, steal or transfer in the next update. HP and SP change once for all its ticks until
// then.
void GameActorAgent::QueueAction(BufferState& buff, int multiLayer) {
    if (!HasAttributes(buff)) return;
    // InnerUpdate looks at the queue only while this is raised, so it must go up with each queued
    // action.
    m_bTickBuffer = true;

    const SpecBuffFunc::Function function = BuffUtil::GetSpecBuffFunc(buff.buffType);
    auto buffOf = [](const SpecBuffFunc& action) { return action.pBuffer.Get(); };
    const auto queued = std::ranges::find(m_vSpecBuffTick, &buff, buffOf);
    // A buff with a function gets one entry for each call, so two ticks before the update act
    // twice. One without a function keeps a single entry, which takes the multiLayer of the latest
    // call.
    if (function || queued == m_vSpecBuffTick.end()) m_vSpecBuffTick.push_back({&buff, multiLayer, function});
    else queued->multiLayer = multiLayer;
}

// Once the giver has been freed, only what is not based on an attacker hurts. Each further layer adds the whole damage
// again.
void GameActorAgent::QueueTickDamage(BufferState& buff) {
    auto* damager = BattleKits::GetBattleLogic<BattleDamager>(GameOfActor(m_pActor));
    if (!damager) return;

    Actor& target = *m_pActor;
    ActorAttackData attack;
    attack.attack_state_param = buff.triggerStateParam;
    attack.buffDamageCall = &buff;
    // Three layers add 2 to the power; one layer, or none, adds 0.
    attack.damage_power += std::max(buff.GetLayer(), 1) - 1;
    attack.hit_position = target.GetPosition();
    if (AWorldNode* giver = buff.FindGiver(target)) {
        attack.hit_direction = target.GetPosition() - giver->GetPosition();
        attack.attacker_ptr = giver;
        attack.attacker_id = giver->GetInstanceID();
        attack.attacker_config_id = static_cast<int32_t>(giver->GetConfigID());
        attack.attacker_type = giver->GetActorType();
    }
    attack.attacker_element_flags = buff.tick_damage_element;

    attack.target_ptr = &target;
    attack.target_id = target.GetInstanceID();
    attack.target_config_id = static_cast<int32_t>(target.GetConfigID());
    attack.target_type = target.GetActorType();
    attack.target_element_flags = target.GetElementFlags();
    damager->AddTickDamage(buff.tickDamage, attack, PostAll);
}

// Some buffs have a layer for each actor in the battle. Friends are attack group 0 and enemies group 1, for any owner.
void GameActorAgent::OnBuffUpdate(BufferState* buff) {
    using enum EBuffEffectBit;
    constexpr uint32_t LayerEffects =
        EffectMask(FriendStatToLayer) | EffectMask(EnemyStatToLayer) | EffectMask(AllActorToLayer);

    // This runs for every buff in every frame, and nearly always ends here.
    if (!buff || !GameActorAgent::IsBuffEffect(LayerEffects) || !CanBeInterrupted()) return;

    const Held<BufferState> held = buff;
    const auto* stats = BattleKits::GetBattleLogic<BattleStats>(GameOfActor(m_pActor));
    if (!stats) return;

    // Compared with the layer after the count is set, so that a steady number of actors causes no
    // tick.
    const int before = buff->GetLayer();
    // If a buff has several of these effects, the count of all actors goes before that of enemies,
    // and that before friends.
    if (buff->HasEffect(AllActorToLayer)) buff->extern_layer = stats->AllActorStat();
    else if (buff->HasEffect(EnemyStatToLayer)) buff->extern_layer = stats->AttackGroupStat(1);
    else if (buff->HasEffect(FriendStatToLayer)) buff->extern_layer = stats->AttackGroupStat(0);

    const int after = buff->GetLayer();
    if (after != before) OnBufferTick(buff);
    // Fires on crossing the limit only: with max_layer 5, going from 4 to 5 or to 7 fires, from 5
    // to 6 does not. Falling below 5 and rising again fires once more.
    if (before < buff->max_layer && after >= buff->max_layer) FireBuffEvents(buff->layersMaxEvent, m_pActor, buff);
}

void GameActorAgent::OnEndBuffer(BufferState* buff, bool bDeleteOnly) {
    const Held<BufferState> held = buff;
    if (!buff) return;

    const Ref<World> world = m_pActor ? m_pActor->GetWorld() : nullptr;
    Base::OnEndBuffer(buff, bDeleteOnly);

    // bDeleteOnly is passed to the base class alone; it does not hold these events back.
    if (buff->triggerEvent) {
        FireBuffEvents(buff->endEvent, m_pActor, nullptr);
        AWorldNode* giver = m_pActor ? buff->FindGiver(*m_pActor) : nullptr;
        if (giver && !giver->IsKilled()) FireBuffEvents(buff->endEventByTrigger, giver, nullptr);
    }

    // The events still see the theft. The thief returns it even if they have freed the owner.
    BuffStealFunc::GiveBack(world.Get(), *buff, m_pActor);
    // Rebuilt only after the events, which therefore still find the old sums unless they cause a
    // rebuild themselves.
    UpdateBuffAttr();
    UpdateBuffEffectBit();
    if (BuffUtil::HasEffectAction(buff->effectTypeFlag)) BuffUtil::DoCancelBuffEffectAction(m_pActor);
    if (AFrameworkModule* game = GameOfActor(m_pActor); game && buff->data)
        log::Guard(game->Type().name, [&] { game->OnEndBuff(m_pActor, buff); });
    // Comes after the bits are rebuilt: if another buff still has the same effect, its look stays
    // where it is.
    m_BuffMaterial.OnEnd(*buff);
}

void GameActorAgent::FireBuffEvents(const BufferState::EventIds& ids, AWorldNode* subject, StateParam* param) {
    AFrameworkModule* game = ids.empty() ? nullptr : GameOfActor(m_pActor);
    AEventSystemTrigger* trigger = game ? game->eventSystem() : nullptr;
    if (!trigger) return;

    trigger->Begin();
    trigger->ATuserData(subject);
    trigger->TriggerEventPos = trigger->TriggerEventRealPos = m_pActor->GetPosition();
    trigger->TriggerActorDir = m_pActor->GetDirection();
    if (param) trigger->TriggerActorActionStateParam = param;
    // `ids` belongs to a buff that these events may end, so the caller must hold that buff until
    // this returns. Indexing reads the size anew in each round.
    for (size_t i = 0; i < ids.size(); ++i)
        log::Guard(game->Type().name, [&] { game->OnTriggerEvent(static_cast<int>(ids[i]), false); });
    trigger->End();
}

// ---- Global buffs

// For one state of a global buff, or for all of them.
template<class Visit> static void ForStatesOf(GlobalBufferState* global, BufferState* only, Visit visit) {
    auto visitHeld = [&](const Ref<BufferState>& state) {
        if (const Held<BufferState> held = state.Get()) visit(*held);
    };
    // Goes through a copy, as the visits fire events that can change the global buff's list.
    if (only) visitHeld(only);
    else if (global) ForEachCopy(global->GetBuffs(), visitHeld);
}

// The changes of HP and SP, steals, transfers and damage of a global buff, if it reaches this actor. Without `only` it
// has just begun.
void GameActorAgent::QueueGlobalActions(GlobalBufferState* global, BufferState* only) {
    const AFrameworkModule* game = GameOfActor(m_pActor);
    if (!global || !game || !game->globalBuff()) return;
    if (std::ranges::count(game->globalBuff()->MatchBuffAttr(m_pActor), global) == 0) return;

    ForStatesOf(global, only, [&](BufferState& buff) {
        QueueAction(buff, global->GetMultiActiveLayer());
        // When a whole global buff begins, only the states that tick at once deal damage. A call
        // for a single state deals it in either case.
        if (buff.tickDamage && (only || buff.TicksAtOnce())) QueueTickDamage(buff);
    });
}

void GameActorAgent::OnGlobalBuffBegin(GlobalBufferState* state, BufferState* buff) {
    QueueGlobalActions(state, buff);
    UpdateGlobalAttr();
    // Runs after the sums and bits are renewed, so the events see them. The base hook is named
    // explicitly, because this class's own override is for the actor's own buffs and would also
    // touch their bits and looks.
    ForStatesOf(state, buff, [&](BufferState& begun) {
        Base::OnBeginBuffer(&begun);
        if (begun.triggerEvent) FireBuffEvents(begun.starEvent, m_pActor, &begun);
    });
}

void GameActorAgent::OnGlobalBuffTick(GlobalBufferState* state, BufferState* buff) {
    QueueGlobalActions(state, buff);
    UpdateGlobalAttr();
    Base::OnBufferTick(buff);
}

void GameActorAgent::OnGlobalBuffEnd(GlobalBufferState* state, BufferState* buff) {
    const uint32_t effects = m_nGlobalNpcBuffEffectBits;
    UpdateGlobalAttr();
    // Cancels only if a bit is really gone: from 0110 to 0010 the bit 0100 is lost, but if another
    // global buff still supplies it, nothing is cancelled.
    if (effects & ~m_nGlobalNpcBuffEffectBits) BuffUtil::DoCancelBuffEffectAction(m_pActor);
    ForStatesOf(state, buff, [&](BufferState& ended) {
        Base::OnEndBuffer(&ended, false);
        if (ended.triggerEvent) FireBuffEvents(ended.endEvent, m_pActor, nullptr);
    });
}

// ---- Effects

bool GameActorAgent::IsBuffEffect(EBuffEffectBit type) const {
    return GameActorAgent::IsBuffEffect(EffectMask(type)) && CanBeInterrupted();
}

// Counts the actor's own buffs, not the global ones. A buff that has several of the wanted effects
// adds its layers once.
int GameActorAgent::GetBuffLayerByEffect(uint32_t bits) const {
    int layers = 0;
    for (const auto& [id, buff] : GetBufferData())
        if (buff->IsInEffect() && (buff->effectTypeFlag & bits)) layers = WrapAdd(layers, buff->GetLayer());
    return layers;
}

void GameActorAgent::UpdateBuffEffectBit() {
    const uint32_t before = m_nBuffEffectBits;
    // Built anew rather than by removing one buff's bits, as another buff may have the same ones.
    // This also brings back what UnBuffEffect has hidden.
    m_nBuffEffectBits = m_nCooldownSkillFags = m_nSkillForbidFlags = m_nBuffElementFlags = 0;
    for (const auto& [id, buff] : GetBufferData()) {
        if (!buff->IsInEffect()) continue;
        m_nBuffEffectBits |= buff->effectTypeFlag;
        m_nCooldownSkillFags |= buff->skillTypeCDFlag;
        m_nSkillForbidFlags |= buff->skillForbidFlags;
        m_nBuffElementFlags |= buff->buffElementFlag;
    }

    // Copied because the callbacks below may begin or end buffs and so change the member. They run
    // for a change of effects only, not for one of cooldown, forbid or element flags alone.
    const uint32_t after = m_nBuffEffectBits;
    if (after == before) return;
    if (m_pActor && m_pActor->GetSkill()) m_pActor->GetSkill()->OnBuffStateEffect(before, after);
    OnBuffStateEffect(before, after);
    if ((before ^ after) & EffectMask(EBuffEffectBit::Charm)) ClearLockTargets();
}

// ---- Attributes

void GameActorAgent::UpdateBuffAttr() {
    if (!m_pActor) return;

    ActorParameter& sheet = *m_pActor->GetActorParameter();
    sheet.ResetBuffAttr();
    for (const auto& [id, buff] : GetBufferData())
        if (buff->IsInEffect()) ApplayBufferAttr(*buff, sheet.GetBufferValueCache(), sheet.GetBufferRateCache(), 1);

    // Makes the next InnerUpdate fit the maxima of HP and SP to the new sums.
    m_bTickBuffer = true;
    Base::UpdateBuffAttr();
}

void GameActorAgent::UpdateGlobalAttr() {
    m_nGlobalPlayerBuffEffectBits = m_nGlobalNpcBuffEffectBits = 0;
    m_nGlobalCooldownSkillFags = m_nGlobalSkillForbidFags = 0;
    const AFrameworkModule* game = GameOfActor(m_pActor);
    if (!game || !game->globalBuff()) return;

    ActorParameter& sheet = *m_pActor->GetActorParameter();
    sheet.ResetGlobalBuffAttr();
    const std::vector<GlobalBufferState*>& matching = game->globalBuff()->MatchBuffAttr(m_pActor);
    const bool wasBuffed = std::exchange(m_bGlobalBuffed, !matching.empty());
    // Raised too when the last global buff has gone, so that the maxima come down again. With none
    // before and none now, the flag is left alone.
    if (wasBuffed || m_bGlobalBuffed) m_bTickBuffer = true;
    for (GlobalBufferState* global : matching)
        for (const Ref<BufferState>& buff : global->GetBuffs()) {
            if (!buff || buff->end) continue;
            ApplayBufferAttr(*buff, sheet.GetGlobalBufferValueCache(), sheet.GetGlobalBufferRateCache(),
                global->GetMultiActiveLayer());
            m_nGlobalNpcBuffEffectBits |= buff->effectTypeFlag;
            m_nGlobalCooldownSkillFags |= buff->skillTypeCDFlag;
            m_nGlobalSkillForbidFags |= buff->skillForbidFlags;
        }
}

void GameActorAgent::ApplayBufferAttr(BufferState& buff, BuffAttrs& values, BuffAttrs& rates, int multiLayer) {
    const int layer = buff.GetLayer();
    // Stands before the test for attributes, so a shield without any still gives its time. With a
    // running_duration of 10, a running_delta of 4 and two layers it adds 12; multiLayer plays no
    // part.
    if (buff.buffType == EBuffType::Shield)
        values[IndexOf(EBuffAttrType::ShieldDuration)] += (buff.running_duration - buff.running_delta) * layer;

    // Buffs with a function of their own act through the queue and must not count among the sums
    // as well.
    if (!HasAttributes(buff) || BuffUtil::GetSpecBuffFunc(buff.buffType)) return;

    for (size_t i = 0; i < buff.attrTypes.size(); ++i) {
        const uint32_t kind = buff.attrTypes[i];
        const auto valueType = static_cast<EValueType>(buff.valueTypes[i]);
        if (kind >= BuffAttrCount) continue;

        // A value of 5 with multiLayer 1, two layers and a tick_count of 3 adds 30; at a
        // tick_count of 0 it adds nothing. Rates use the same factors, scaled by WAN_RATE.
        if (valueType == EValueType::Value)
            values[kind] += FFloat(buff.values[i]) * multiLayer * layer * buff.tick_count;
        if (valueType == EValueType::Rate)
            rates[kind] += CommonUtility::WAN_RATE * static_cast<float>(buff.values[i]) * static_cast<float>(layer) *
                static_cast<float>(buff.tick_count) * static_cast<float>(multiLayer);
    }
}

}
