/*
 * Inspects, removes, moves, gives and alters the buffs of actors, and hands modifiers to the
 * damage and status logics. GetBuffCommands ties each id to a function that works on the ports of
 * its CommandCall. Questions and changes in place walk the agent's own buff container through
 * ForEachBuffOf. MoveBuffs and ActivateBuffs can disturb that container, so they collect ids with
 * SelectBuffs first and work from those.
 */
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "ai/battle/CommandCall.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/BattleStatus.h"
#include "core/Variables.h"
#include "framework/module/AFramework.h"
#include "skill/buff/BufferState.h"
#include "skill/Skill.h"

// The commands and queries about buffs, and the modifiers of the hit that is being resolved. The table at the end names
// their ports.

namespace morvane {

namespace {

// `visit` must not begin, move or remove buffs.
template<class Visit> void ForEachBuffOf(const Actor& actor, Visit visit) {
    // The loop runs over the agent's live container, which is why a visitor that adds or removes
    // entries could break it. The buffs are not const even though the actor is, and the commands
    // that change buffs in place rely on that. An actor without an agent has nothing to visit.
    if (const ActorAgent* agent = actor.GetActorAgent())
        for (const auto& [id, buff] : agent->GetBufferData()) visit(*buff);
}

// For the commands that do: the ids of the buffs that pass the test.
template<class Test> std::vector<uint32_t> SelectBuffs(const Actor& actor, Test test) {
    // Ids are kept in place of pointers, as a buff may be gone by the time its turn comes. An id
    // can be looked up again, and a pointer would dangle.
    std::vector<uint32_t> ids;
    ForEachBuffOf(actor, [&](const BufferState& buff) {
        if (test(buff)) ids.push_back(buff.id);
    });
    return ids;
}

BufferState* BuffOf(const Actor* actor, int id) {
    return actor ? actor->GetBuffer(static_cast<uint32_t>(id)) : nullptr;
}

// ---- Questions

bool HasBuffID(CommandCall& call) {
    // This question and the two after it concern the agent's own actor only, as they have no port
    // for another.
    const Actor* actor = call.OwnActor();
    if (actor) call.Out(1, BuffOf(actor, call.In(0)) != nullptr);
    return actor;
}

bool HasBuffType(CommandCall& call) {
    const Actor* actor = call.OwnActor();
    if (actor) call.Out(1, actor->HasBuffer(call.In<EBuffType>(0)));
    return actor;
}

bool HasEffect(CommandCall& call) {
    const Actor* actor = call.OwnActor();
    if (actor) call.Out(1, actor->HasBuffEffect(call.In<EBuffEffectBit>(0)));
    return actor;
}

// What an actor has of a buff type, a set of effects and a buff id. Each is left out if its port is 0.
struct BuffMatch {
    // A count of 0 means either that the criterion was left out or that nothing met it.
    // MatchAllBuffs has to look at the ports again to tell the two apart.
    int typeLayers = 0, effectLayers = 0;
    const BufferState* buff = nullptr;

    BuffMatch(const CommandCall& call, const Actor* actor) {
        const ActorAgent* agent = actor ? actor->GetActorAgent() : nullptr;
        if (!agent) return;

        // Raising negative counts to 0 keeps one criterion from taking layers away from another in
        // the sum.
        if (call.In(1) != 0) typeLayers = std::max(agent->GetBuffLayerByType(call.In<EBuffType>(1)), 0);
        if (call.In(2) != 0) effectLayers = std::max(agent->GetBuffLayerByEffect(call.In<uint32_t>(2)), 0);
        if (call.In(3) != 0) buff = BuffOf(actor, call.In(3));
    }

    int BuffLayers() const { return buff ? buff->GetLayer() : 0; }
    // Fills ports 4 to 7. The group and the dispel level describe the single buff and are 0
    // without one, even if a type or an effect matched.
    void Report(CommandCall& call, bool passes, int layers) const {
        call.Out(4,
            {passes, layers, buff ? static_cast<int>(buff->groupType) : 0,
                buff ? static_cast<int>(buff->dispelLevel) : 0});
    }
};

bool MatchAllBuffs(CommandCall& call) {
    const Actor* actor = call.OwnIfMissing(0);
    const BuffMatch match(call, actor);
    // A criterion with a port of 0 is passed, so with all three at 0 it is enough that the actor
    // exists. For the single buff its presence decides, not its layers.
    const bool passes = actor && (call.In(1) == 0 || match.typeLayers > 0) &&
        (call.In(2) == 0 || match.effectLayers > 0) && (call.In(3) == 0 || match.buff);

    // Layers of 2 by type, 3 by effect and 1 for the buff are reported as 6. A buff that meets
    // several criteria is counted under each, and the sum is reported even if the match fails.
    match.Report(call, passes, WrapAdd(WrapAdd(match.typeLayers, match.effectLayers), match.BuffLayers()));
    return actor;
}

bool MatchAnyBuff(CommandCall& call) {
    const Actor* actor = call.OwnIfMissing(0);
    BuffMatch match(call, actor);
    // The first criterion with layers decides, in the order type, effects, buff, and only its
    // layers are reported: 2 by type and 3 by effect give 2.
    int layers = match.typeLayers > 0 ? match.typeLayers : match.effectLayers;
    // The buff did not decide the match, so it is dropped and Report gives 0 for its group and
    // dispel level.
    if (layers > 0) match.buff = nullptr;
    else layers = match.BuffLayers();

    // Layers decide here, so a buff that is present with 0 layers does not pass, though
    // MatchAllBuffs would accept it.
    match.Report(call, layers > 0, layers);
    return actor;
}

bool DescribeBuff(CommandCall& call) {
    call.Out(2, {0, 0, 0, 0});
    const BufferState* buff = BuffOf(call.OwnIfMissing(0), call.In(1));
    if (!buff) return false;

    call.Out(2,
        {static_cast<int>(buff->groupType), static_cast<int>(buff->effectTypeFlag), buff->layer,
            static_cast<int>(buff->dispelLevel)});
    return true;
}

// Counts the buffs of one group and adds up their layers: two buffs with 3 layers and 1 give a
// count of 2 and 4 layers. Add does not reset the totals, so CountBuffGroupOfSide can run it over
// many actors.
struct GroupTally {
    uint32_t groupType;
    int count = 0, layers = 0;

    void Add(const Actor& actor) {
        ForEachBuffOf(actor, [this](const BufferState& buff) {
            if (buff.groupType != groupType) return;
            ++count;
            layers = WrapAdd(layers, buff.GetLayer());
        });
    }
};

bool HasBuffGroup(CommandCall& call) {
    call.Out(2, 0);
    const Actor* actor = call.OwnIfMissing(0);
    if (!actor) return false;

    GroupTally tally{call.In<uint32_t>(1)};
    tally.Add(*actor);
    // The number of buffs is tested, not the layers, so a buff with 0 layers still counts.
    call.Out(2, tally.count > 0);
    return true;
}

bool CountBuffGroup(CommandCall& call) {
    call.Out(2, {0, 0});
    const Actor* actor = call.OwnIfMissing(0);
    if (!actor) return false;

    GroupTally tally{call.In<uint32_t>(1)};
    tally.Add(*actor);
    call.Out(2, {tally.count, tally.layers});
    return true;
}

bool CountBuffGroupOfSide(CommandCall& call) {
    call.Out(2, {0, 0});
    const int side = call.In(0);
    GroupTally tally{call.In<uint32_t>(1)};
    ForEachActor(call.game.world(), [&](const Actor& actor) {
        if (side < 0 || actor.GetAttackGroup() == side) tally.Add(actor);
    });

    // A side without actors is not a failure, and both results are then 0.
    call.Out(2, {tally.count, tally.layers});
    return true;
}

bool ShareBuffGroups(CommandCall& call) {
    const Actor* actor = call.OwnIfZero(0);
    if (!actor) return false;

    call.Out(4, 0);
    const int lowest = call.In(1), highest = call.In(2), base = call.In(3);
    ForEachBuffOf(*actor, [&](const BufferState& buff) {
        const auto group = static_cast<int>(buff.groupType);
        // Both ends of the range are included, and the groups are shifted so that the lowest
        // becomes the base: with lowest 200 and base 1000, group 205 is shared as 1005.
        if (lowest <= group && group <= highest) call.agent.AddShareList(WrapAdd(base, WrapSub(group, lowest)));
    });

    // The count covers the whole share list, including what was there before.
    call.Out(4, call.agent.GetShareListCount());
    return true;
}

// ---- Removing, moving and giving

bool StopMatchingBuffs(const CommandCall& call, Actor& actor, int count) {
    const auto type = call.In<EBuffType>(2);
    const auto effects = call.In<uint32_t>(3), dispelLevel = call.In<uint32_t>(4);

    // The criteria are applied one after the other, and |= does not skip a call once something has
    // stopped. The count is handed to each call anew, so it limits each criterion and not their
    // total.
    bool hasStopped = call.In(1) > 0 && actor.StopBufferByGroup(call.In(1), count, true, dispelLevel, 0);
    if (type != EBuffType::None) hasStopped |= actor.StopBuffers(type, count, true, dispelLevel, 0);
    if (effects != 0) hasStopped |= actor.StopEffectsBuffers(effects, count, true, dispelLevel, 0);
    return hasStopped;
}

bool DispelSide(CommandCall& call) {
    const int most = call.In(5);
    int dispelled = 0; // counted only toward a limit
    ForEachActor(call.game.world(), [&](Actor& actor) {
        // The limit is on actors, not buffs, and one that had nothing to stop does not use it up.
        // The loop cannot be left early, so once the limit is reached the remaining actors are
        // passed over.
        if (actor.GetAttackGroup() != call.In<uint8_t>(0) || (most > 0 && dispelled >= most)) return;
        if (StopMatchingBuffs(call, actor, -1) && most > 0) ++dispelled;
    });

    call.Out(6, dispelled > 0);
    return true;
}

bool DispelActor(CommandCall& call) {
    Actor* actor = call.FindActor(0);
    // Port 5 limits the buffs here, whereas DispelSide takes it as a number of actors.
    if (actor) call.Out(6, StopMatchingBuffs(call, *actor, call.In(5)));
    return actor;
}

bool MoveBuffs(CommandCall& call) {
    // Moving a buff may run other nodes that free one of the two actors. The references let the
    // loop notice that before each move.
    const Ref<Actor> source = call.OwnIfMissing(0), target = call.FindActor(1);
    if (!source || !target || source == target) return false;

    const uint32_t wanted = call.In<uint32_t>(2), group = call.In<uint32_t>(3), effects = call.In<uint32_t>(5);
    const auto type = call.In<EBuffType>(4);
    // One criterion is enough to select a buff. A group, type or effect mask of zero selects
    // nothing by itself.
    std::vector<uint32_t> ids = SelectBuffs(*source, [&](const BufferState& buff) {
        return buff.id == wanted || (group != 0 && buff.groupType == group) ||
            (type != EBuffType::None && buff.buffType == type) || (buff.effectTypeFlag & effects);
    });

    const int most = call.In(6);
    // Without a limit the ids are moved from front to back. With a limit each is drawn at random,
    // so a limit of 2 with 5 ids moves 2 of them in no fixed order.
    for (int moved = 0; !ids.empty() && (most < 1 || moved < most) && source && target; ++moved) {
        const auto chosen = ids.begin() + (most < 1 ? 0 : call.game.GetRamdom(0, static_cast<int>(ids.size())));
        source->TranslateBuffer(*chosen, target.Get());
        // Removing the id keeps it from being drawn twice. The iterator is still good after the
        // move, since the list is local and the move cannot touch it.
        ids.erase(chosen);
    }
    return true;
}

bool GiveBuff(CommandCall& call) {
    Actor* giver = call.OwnIfZero(0);
    // A target of 0 means the giver, who need not be the agent's own actor: with giver 7 and
    // target 0 the buff goes to actor 7.
    Actor* target = call.In(1) == 0 ? giver : call.FindActor(1);
    if (!giver || !target) return true;

    int level = call.In(3);
    // When the giver is in a state driven by a skill or a buff, the level of that skill or buff
    // replaces the one from the port.
    if (const auto* skill = As<Skill>(giver->GetStateParam())) level = skill->skillLevel;
    if (const auto* buff = As<BufferState>(giver->GetStateParam())) level = buff->level;

    // The level is raised to at least 1 before the cast, as a negative one would become a huge
    // unsigned number.
    target->BeginBuffer(call.In<uint32_t>(2), static_cast<uint32_t>(std::max(level, 1)), giver, nullptr);
    return true;
}

bool ActivateBuffs(CommandCall& call) {
    // Held by reference because activating a buff may run nodes that free the actor, and the loop
    // below goes on after that.
    const Ref<Actor> actor = call.OwnIfZero(0);
    if (!actor) return false;

    const auto wanted = call.In<uint32_t>(2), group = call.In<uint32_t>(1);
    // A buff id is used alone, and the group matters only if the id is 0.
    auto isWanted = [=](const BufferState& buff) { return wanted != 0 ? buff.id == wanted : buff.groupType == group; };
    Variable1 value;
    value.intVal = call.In(4);

    for (uint32_t id : SelectBuffs(*actor, isWanted)) {
        // Looked up again for each id, since activating an earlier buff may have removed this one.
        BufferState* buff = actor ? actor->GetBuffer(id) : nullptr;
        if (!buff) continue;

        // A buff that is not yet active gets the condition and its value. One that is active is
        // left alone unless port 5 asks for a restart, which begins it again with the same level
        // and giver.
        if (!buff->isActived()) actor->OnActiveBuffCondition(buff, call.In<EBuffActiveType>(3), value);
        else if (call.In(5)) actor->BeginBuffer(id, buff->level, buff->FindGiver(*actor), nullptr);
    }
    return true;
}

// ---- Changing

void ChangeBuffEntry(const CommandCall& call, BufferState& buff) {
    const auto attribute = call.In<uint32_t>(1);
    const int value = call.In(3);

    buff.CheckAttrData();
    // The attribute types, value types and values are parallel lists that share one index. A new
    // attribute is therefore appended to all three, and its value is stored as given, whether or
    // not port 5 asks to add.
    const size_t index = std::ranges::find(buff.attrTypes, attribute) - buff.attrTypes.begin();
    if (index == buff.attrTypes.size()) {
        buff.attrTypes.push_back(attribute);
        buff.valueTypes.push_back(call.In<uint32_t>(2));
        buff.values.push_back(value);
    } else if (index < buff.values.size()) {
        int32_t& entry = buff.values[index];
        // The product is formed in 64 bits, as an entry of 100000 times a value of 100000 would
        // not fit in 32.
        const int share = ToInteger<int>(static_cast<float>(int64_t{entry} * value) * CommonUtility::WAN_RATE);
        // For a plain value of 50, an entry of 200 becomes 250 when adding and 50 otherwise. For a
        // rate, the share of the old entry takes the place of the 50.
        entry = WrapAdd(call.In(5) ? entry : 0, call.In<EValueType>(2) == EValueType::Rate ? share : value);
    }
}

template<class Test> bool ChangeBuffAttributes(const CommandCall& call, Test test) {
    const Actor* actor = call.OwnUnlessPositive(4);
    // A value of 0 is refused whether it would be added or put in place of the entry. The
    // attribute must lie below BuffAttrCount before it may be entered in a buff's lists.
    if (!actor || call.In(3) == 0 || call.In<uint32_t>(1) >= BuffAttrCount) return false;

    bool hasChanged = false;
    ForEachBuffOf(*actor, [&](BufferState& buff) {
        if (!test(buff)) return;
        ChangeBuffEntry(call, buff);
        hasChanged = true;
    });

    // Done once after all entries are changed and not for each buff. The agent needs no check,
    // since a visited buff can only have come from it.
    if (hasChanged) actor->GetActorAgent()->UpdateBuffAttr();
    return hasChanged;
}

bool ChangeAttributeByID(CommandCall& call) {
    return ChangeBuffAttributes(call, [&](const BufferState& buff) { return buff.id == call.In<uint32_t>(0); });
}

bool ChangeAttributeByType(CommandCall& call) {
    return ChangeBuffAttributes(call, [&](const BufferState& buff) { return buff.buffType == call.In<EBuffType>(0); });
}

// The value is at `index`, and whether to add it follows.
void ChangeDuration(const CommandCall& call, BufferState& buff, int mode, size_t index) {
    constexpr int ByShare = 2;
    FFloat& duration = buff.running_duration;
    // In mode 2 the amount is the scaled duration itself: 10 with a value of 2500 gives 12.5. In
    // other modes the value is in milliseconds, so 2500 stands for 2.5 seconds.
    const FFloat amount = mode == ByShare ? duration * (call.TenThousandths(index) + 1) : call.Thousandths(index);
    // Both are worked out before the assignment, because `duration` refers to the buff's own field
    // and its old value is lost afterwards.
    const bool isTimed = duration > 0, isChange = mode == ByShare || call.In(index + 1);
    duration = call.In(index + 1) ? duration + amount : amount;
    // A buff with 3 seconds left that loses 4 is ended, while one plainly set to 0 becomes
    // endless. It is only marked, not removed, because ChangeDurations is still walking the
    // container.
    if (isTimed && isChange && duration <= 0) buff.end = true; // as a duration of 0 is endless
}

bool ChangeDurationByID(CommandCall& call) {
    BufferState* buff = BuffOf(call.OwnIfZero(0), call.In(1));
    if (buff) ChangeDuration(call, *buff, call.In(2), 3);
    return buff;
}

bool ChangeDurations(CommandCall& call) {
    const Actor* actor = call.OwnIfZero(0);
    if (!actor) return false;

    const auto effects = call.In<uint32_t>(2), group = call.In<uint32_t>(3);
    ForEachBuffOf(*actor, [&](BufferState& buff) {
        // The criteria narrow each other here, so a buff must meet each one that is given, whereas
        // in MoveBuffs one is enough. With all three at 0 every buff of the actor is changed.
        if (call.In(1) != 0 && buff.buffType != call.In<EBuffType>(1)) return;
        if ((effects != 0 && !(buff.effectTypeFlag & effects)) || (group != 0 && buff.groupType != group)) return;
        ChangeDuration(call, buff, call.In<uint8_t>(4), 5);
    });
    return true;
}

bool ChangeTicks(CommandCall& call) {
    const Actor* actor = call.FindActor(0);
    BufferState* buff = BuffOf(actor, call.In(1));
    // An actor that does not have the buff is still a success, with nothing changed.
    if (!buff) return actor;

    // Clearing both fields first lets the same additions also serve to replace them. A step of 2
    // with a value of 3 becomes 5 when adding and 3 otherwise.
    if (!call.In(3)) buff->tick_step_duration = buff->tick_step_offset = 0;
    buff->tick_step_duration += call.In(4);
    buff->tick_step_offset += call.Hundredths(2);
    return true;
}

// ---- Modifiers

bool ModifyHitAttribute(CommandCall& call) {
    BattleDamager* damager = call.OwnActor() ? call.Logic<BattleDamager>() : nullptr;
    // The ports are not in the order of the arguments: the side is the last port but the first
    // argument.
    if (damager)
        damager->SetExternBuffAIAttr(
            call.In<EDamageValueType>(4), call.In<EBuffAttrType>(0), call.In<EValueType>(1), call.In(2), call.In(3));
    return damager;
}

bool ScaleHitAttribute(CommandCall& call) {
    BattleDamager* damager = call.OwnActor() ? call.Logic<BattleDamager>() : nullptr;
    if (damager)
        damager->SetExternAIAttrDiscount(call.In<EAttrType>(0), call.In<EDamageValueType>(1), call.In(2), call.In(3));
    return damager;
}

bool RaiseChanceOfGroup(CommandCall& call) {
    BattleStatus* status = call.OwnActor() ? call.Logic<BattleStatus>() : nullptr;
    // The own actor can be used without another check, as the logic was only looked up if that
    // actor exists.
    if (status) status->AddBuffProbabilityByGroup(call.OwnActor()->GetInstanceID(), call.In(0), call.In(1), call.In(2));
    return status;
}

bool RaiseChanceOfType(CommandCall& call) {
    BattleStatus* status = call.OwnActor() ? call.Logic<BattleStatus>() : nullptr;
    if (status)
        status->AddBuffProbabilityByType(
            call.OwnActor()->GetInstanceID(), call.In<EBuffType>(0), call.In(1), call.In(2));
    return status;
}

}

// The ports of each row; results follow the arrow. An actor id of 0 means the agent's own, except for 419 and 421.
std::span<const BattleCommand> GetBuffCommands() {
    using enum BattleCommand::Use;
    // Each function writes its results from the port that follows the inputs listed in its row:
    // 405 has four inputs, so its results start at port 4. If an input is added, the result index
    // in the function has to move with it. Rows with both Node and Query run the same function for
    // either caller.
    static constexpr BattleCommand commands[] = {
        {402, Node | Query, HasBuffID},             // buff -> has
        {403, Node | Query, HasBuffType},           // EBuffType -> has
        {404, Node | Query, HasEffect},             // EBuffEffectBit -> has
        {405, Node | Query, MatchAllBuffs},         // actor, type, effects, buff -> passes, layers, group, dispel level
        {406, Node | Query, MatchAnyBuff},          // the same
        {407, Node | PassesOn, ModifyHitAttribute}, // EBuffAttrType, EValueType, value, adds, side
        {408, Node | PassesOn, ScaleHitAttribute},  // EAttrType, side, percent, adds
        {409, Node | PassesOn, ChangeAttributeByID},   // buff, EBuffAttrType, EValueType, value, actor, adds
        {410, Node | PassesOn, ChangeAttributeByType}, // type, then the same
        {411, Node | PassesOn, RaiseChanceOfGroup},    // group, value, adds
        {412, Node | PassesOn, RaiseChanceOfType},     // type, value, adds
        {413, Node | PassesOn, ChangeDurationByID},    // actor, buff, mode (2 scales, else ms), value, adds
        {415, Node | Query | PassesOn, DescribeBuff},  // actor, buff -> group, effects, layer, dispel level
        {416, Node | Query, HasBuffGroup},             // actor, group -> has
        {417, Node | Query, CountBuffGroup},           // actor, group -> buffs, layers
        {418, Node | Query, DispelSide},         // attack group, group, type, effects, dispel level, most actors -> any
        {419, Node | Query, DispelActor},        // actor, group, type, effects, dispel level, most buffs -> any
        {420, Node, MoveBuffs},                  // source, target, buff, group, type, effects, most; unused
        {421, Node, ChangeTicks},                // actor, buff, offset in hundredths, adds, seconds
        {422, Node, CountBuffGroupOfSide},       // attack group (negative: all), group -> buffs, layers
        {423, Node, GiveBuff},                   // giver, target (0: the giver), buff, level
        {425, Node | PassesOn, ChangeDurations}, // actor, type, effects, group, mode, value, adds
        {426, Node | PassesOn, ShareBuffGroups}, // actor, lowest group, highest, base -> shared
        {427, Node | PassesOn, ActivateBuffs},   // actor, group, buff, EBuffActiveType, value, restarts
    };
    return commands;
}

}
