/*
 * Finds the battle of a framework and applies the bonuses of its server data to actors. The Applay
 * functions start at ServerDataOf and change nothing if it finds no data. They then add to the
 * base attributes, begin buffs or apply a formula. The refill of the pools comes last, so that it
 * sees the finished attributes.
 */
#include "battle/rules/BattleKits.h"

#include "actor/attributes/ISvrActorData.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/rules/BattleSvrData.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/ModuleManager.h"
#include "world/World.h"

namespace morvane {

BattleWorld* BattleKits::GetBattle(AFrameworkBase* pFramework) {
    const auto* game = As<AFrameworkModule>(pFramework);
    return game ? As<BattleWorld>(game->battleWorld()) : nullptr;
}

bool BattleKits::IsOvered(AFrameworkBase* pFramework) {
    const BattleWorld* battle = GetBattle(pFramework);
    return !battle || battle->IsOvered();
}

bool BattleKits::IsStarting(AFrameworkBase* pFramework) {
    const BattleWorld* battle = GetBattle(pFramework);
    return !battle || battle->IsStarting();
}

bool BattleKits::IsStartingAndActive(AFrameworkBase* pFramework) {
    const BattleWorld* battle = GetBattle(pFramework);
    return !battle || battle->IsStartingAndActive();
}

AMonster* BattleKits::FindRegionBoss(AFrameworkBase* pFramework) {
    const AFramework* framework =
        pFramework ? As<AFramework>(pFramework) : ModuleManager::GetMainFramework<AFramework>();
    const World* world = framework ? framework->world() : nullptr;

    // The walk ends at the first boss in the node list, so the list's order decides between
    // several.
    for (AWorldNode* node = world ? world->GetRootNode() : nullptr; node; node = node->GetNext())
        if (auto* monster = As<AMonster>(node); monster && monster->GetMonsterType() == EMonsterType::Boss)
            return monster;
    return nullptr;
}

// ---- Bonuses

static const BattleSvrData* ServerDataOf(const Actor* actor) {
    // A null actor gives null here, so the callers may use pActor as soon as they have a server.
    return actor ? BattleKits::GetBattleLogic<BattleSvrData>(actor->GetGameModule()) : nullptr;
}

static void AddToBaseAttrs(ActorParameter& sheet, const ExternAttrParam& bonus) {
    if (!bonus.IsValid()) return;

    for (size_t i = 0; i < bonus.attrTypes.size(); ++i) {
        // An entry whose type is out of range is skipped, and the others still count.
        if (bonus.attrTypes[i] >= AttrCount) continue;
        const auto type = static_cast<EAttrType>(bonus.attrTypes[i]);
        const auto valueType = static_cast<EValueType>(bonus.valueTypes[i]);
        const FFloat value = bonus.GetIndexValue(static_cast<int>(i));

        // A rate is a share of the base at this moment, so the order of the entries matters. From
        // a base of 200, adding 50 and then a rate of 0.1 gives 275, while the reverse gives 270.
        if (valueType == EValueType::Rate) sheet.AddpendBaseAttr(type, sheet.GetBaseAttr(type) * value);
        if (valueType == EValueType::Value) sheet.AddpendBaseAttr(type, value);
    }
}

void BattleKits::ApplayAttackGroupAttrParam(Actor* pActor, bool bResetRumtime) {
    const BattleSvrData* server = ServerDataOf(pActor);
    const auto* bonuses = server ? server->GetAttackGroupAttrParam(pActor->GetAttackGroup()) : nullptr;
    // This also returns before the refill, so bResetRumtime has no effect without bonuses.
    if (!bonuses || bonuses->empty()) return;

    ActorParameter& sheet = *pActor->GetActorParameter();
    // The bonuses build on each other: a rate in a later one works on the base that the earlier
    // ones have raised.
    ForEachCopy(*bonuses, [&](const ExternAttrParam& bonus) { AddToBaseAttrs(sheet, bonus); });
    if (bResetRumtime) sheet.ResetRunTimeParameter(true, true, true);
}

void BattleKits::ApplayExpandChapterBuff(Actor* pActor) {
    const BattleSvrData* server = ServerDataOf(pActor);
    if (const auto* buffs = server ? server->GetAttackGroupBuffs(pActor->GetAttackGroup()) : nullptr)
        ForEachCopy(
            *buffs, [&](ChapterBuff buff) { pActor->BeginBuffer(buff.buffGroup, buff.level, nullptr, nullptr); });
}

void BattleKits::ApplayExpandChapterAttr(
    Actor* pActor, bool bResetRumtime, const UserData& externAttrParam, bool bDoLevel) {
    const BattleSvrData* server = ServerDataOf(pActor);
    if (!server) return;

    // An externAttrParam that holds another type gives a default ExternAttrParam, not the
    // server's.
    ActorParameter& sheet = *pActor->GetActorParameter();
    const ExternAttrParam bonus =
        externAttrParam ? externAttrParam.GetOr<ExternAttrParam>() : server->GetExternAttrParam();
    // A chapter level of 10 and a record level of 5 give 15, and without a record the chapter
    // level stands alone. The cast keeps only the low 16 bits of the sum.
    if (bDoLevel) {
        const auto* record = sheet.GetSvrData().As<ISvrActorData>();
        sheet.SetLevel(
            static_cast<uint16_t>(WrapAdd(server->GetChapterLevel(), record ? record->GetLevel() : 0)), true);
    }

    AddToBaseAttrs(sheet, bonus);
    // Runs even if the bonus was not valid, so a change of level alone can refill the pools too.
    if (bResetRumtime) sheet.ResetRunTimeParameter(true, true, true);
}

void BattleKits::ApplayAdjustAttrCoefficientFormula(Actor* pActor, bool bResetRumtime) {
    const BattleSvrData* server = ServerDataOf(pActor);
    if (!server) return;

    ActorParameter& sheet = *pActor->GetActorParameter();
    const AttrAdjustCoefficientFormula& formula = server->GetAttrAdjustCoefficientFormula(pActor->GetAttackGroup());
    // A formula that is not valid leaves the attributes alone, but the refill below still takes
    // place.
    if (formula.IsValid()) sheet.AdjustFormula(formula);
    if (bResetRumtime) sheet.ResetRunTimeParameter(true, false, true);
}

}
