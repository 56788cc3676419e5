/*
 * Takes a battle from Init through Prepare, Start and Active to a result and Exit, telling the
 * rule logics about each step before the registered callbacks. Init reaches all logics, Prepare
 * collects the enabled ones in m_vAwakeLogis, and the later steps walk that list. Walk and Raise
 * both watch the m_Battle epoch, which Init, Exit and OnDestroy advance, so an operation stops
 * early once its battle is gone. The status changes before anyone is notified, so a logic or
 * callback that asks for it sees the new one.
 */
#include "battle/rules/BattleWorld.h"

#include "actor/ActorWalk.h"
#include "actor/ConfigUtil.h"
#include "ai/AIWrapper.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/BattleStatus.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/rules/BattleStepFrame.h"
#include "battle/rules/BattleSvrData.h"
#include "battle/rules/level/ADropItemManager.h"
#include "battle/rules/level/BattleRegionParser.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/stats/BattleActorAttrStater.h"
#include "battle/rules/stats/BattleStats.h"
#include "battle/rules/stats/PassCondition.h"
#include "battle/rules/team/BattlePlayers.h"
#include "battle/rules/team/BattlePVP.h"
#include "battle/rules/team/BattleSwapActorLogic.h"
#include "core/Variables.h"
#include "engine/scene/Destroy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/GlobalBuff.h"

namespace morvane {

REGISTER(BattleWorld)

// ---- The module

BattleWorld::BattleWorld() : m_pRegionParser(std::make_unique<BattleRegionParser>()) {}

// OnDestroy leaves the list empty, so this deletes only the logics of a module that did not go
// through it.
BattleWorld::~BattleWorld() {
    for (ABattleLogic* logic : m_vLogics) delete logic;
}

void BattleWorld::Awake() {
    m_bBattleActived = m_bPvpMode = false;
    m_eLastBattleStatus = m_eBattleStatus = EBattleResultStatus::None;
    m_bDirtyCheckAllActor = 0;
    m_vCallbacks.Clear();
    m_vAwakeLogis.clear();
    OnBattleResultCheckEvent = nullptr;

    // The status is None by now, so registration only creates each logic and calls its Init. This
    // order is also the order in which the walks visit them.
    RegisterLogic<BattleDamager>();
    m_pStats = RegisterLogic<BattleStats>();
    RegisterLogic<BattleStatus>();
    RegisterLogic<BattleStepFrame>();
    RegisterLogic<BattleLinker>();
    RegisterLogic<BattleActorAttrStater>();
    RegisterLogic<PassCondition>();
    RegisterLogic<BattleSvrData>();
    RegisterLogic<BattleRegions>();
    RegisterLogic<BattlePlayers>();
    RegisterLogic<BattlePVP>();
    RegisterLogic<BattleSwapActorLogic>();
}

void BattleWorld::OnDestroy() {
    m_Battle.Next();
    m_bBattleActived = m_bPvpMode = false;
    m_eLastBattleStatus = m_eBattleStatus = EBattleResultStatus::None;
    m_bDirtyCheckAllActor = 0;
    m_vCallbacks.Clear();
    OnBattleResultCheckEvent = nullptr;

    m_pStats = nullptr;
    m_pPlayerGet = nullptr;
    m_vAwakeLogis.clear();
    // The list is emptied before the first logic is handed over, so GetLogic no longer finds any
    // of them.
    for (ABattleLogic* logic : std::exchange(m_vLogics, {})) FreeLater(logic);
}

AFrameworkModule* BattleWorld::GetGameModule() const { return As<AFrameworkModule>(m_pFramework); }

World* BattleWorld::GetWorld() const {
    const auto* framework = As<AFramework>(m_pFramework);
    return framework ? framework->world() : nullptr;
}

// ---- Logics

ABattleLogic* BattleWorld::GetLogic(const TypeInfo& type) const {
    // The type must match exactly: asking for a base class does not find a logic derived from it.
    for (ABattleLogic* logic : m_vLogics)
        if (logic->Type().hash == type.hash) return logic;
    return nullptr;
}

// Returns the existing logic if the type is already registered, so a repeated Awake creates no
// second set. The type must belong to an ABattleLogic, because the cast of the created object is
// not checked.
ABattleLogic* BattleWorld::RegisterLogic(const TypeInfo& type) {
    if (ABattleLogic* known = GetLogic(type)) return known;

    auto* logic = static_cast<ABattleLogic*>(type.create());
    // Listed before its Init, so a request for the same type from inside Init gets this instance
    // and not a second one.
    m_vLogics.push_back(logic);
    logic->Init(this);

    // Replays the steps that the battle has already taken. In a started, active and unpaused
    // battle the logic receives Awake, Prepare, Start and BattleActive(true), in that order,
    // before the caller gets it.
    if (m_eBattleStatus != EBattleResultStatus::None) logic->Awake();
    if (IsStarting() || m_eBattleStatus == EBattleResultStatus::Prepare) logic->Prepare();
    if (IsStarting()) logic->Start();
    if (IsStartingAndActive()) logic->BattleActive(true);
    if (IsPause()) logic->Pause(true);
    return logic;
}

// ---- The status machine

void BattleWorld::Init() {
    if (m_eBattleStatus == EBattleResultStatus::Awake) return;
    // Ends the marks held by any walk or notification still running for the previous battle. It
    // comes before this battle's own walk, which takes a fresh mark.
    m_Battle.Next();

    // Always last among the world's callbacks, so that a kill is passed around in the same order in every battle.
    if (World* world = GetWorld()) {
        world->UnRegisterCallback(this);
        world->RegisterCallback(this);
    }
    ResetLimitZoom();

    m_bPvpMode = m_bBattleActived = false;
    m_bDirtyCheckAllActor = 0;
    m_pPlayerGet = nullptr;
    if (m_pFramework) m_pFramework->ResetRuntime(~0u);
    m_vAwakeLogis.clear();

    SetStatus(EBattleResultStatus::Awake);
    // Disabled logics awake too, as the choice of rules is made between Init and Prepare. The
    // world's own callbacks are kept, so they can be registered before Init and still receive
    // AwakeBattle.
    if (Walk(m_vLogics, [](ABattleLogic& logic) { logic.Awake(); })) Raise(EBattleWorldCallbackType::AwakeBattle);
}

void BattleWorld::ResetLimitZoom() {
    const FFloat width = ConfigUtil::DefaultBattleRegionWidth;
    // The limits lie on both sides of zero along x, so the whole range is twice the width.
    if (World* world = GetWorld()) world->SetLimitZoom({-width, 0, 0}, {width, 0, 0});
}

void BattleWorld::Prepare() {
    if (m_eBattleStatus == EBattleResultStatus::Prepare) return;
    SetStatus(EBattleResultStatus::Prepare);
    ResetLimitZoom();

    m_vAwakeLogis.clear();
    auto join = [this](ABattleLogic& logic) {
        if (!logic.IsEnable()) return;
        m_vAwakeLogis.push_back(&logic);
        // Set before the logic's own Prepare, so that this Prepare can already ask the world about
        // the teams. Later team keepers do not replace the first; only Init and OnDestroy reset
        // the choice.
        if (!m_pPlayerGet) m_pPlayerGet = As<IBattleWorldPlayerGet>(&logic);
        logic.Prepare();
    };
    if (Walk(m_vLogics, join)) Raise(EBattleWorldCallbackType::PrepareBattle);
}

void BattleWorld::Start() {
    if (m_eBattleStatus == EBattleResultStatus::Start) return;
    m_bDirtyCheckAllActor = 0;
    // A started battle is inactive until Active(true), even if an earlier one was left active.
    m_bBattleActived = false;
    SetStatus(EBattleResultStatus::Start);

    // There is no IsEnable test here, nor in Pause and Exit: a logic disabled after Prepare still
    // gets these calls, but misses BattleActive and OnBattleResult.
    if (!Walk(m_vAwakeLogis, [](ABattleLogic& logic) { logic.Start(); })) return;
    if (!Raise(EBattleWorldCallbackType::StartBattle)) return;

    const AFrameworkModule* game = GetGameModule();
    if (!game) return;
    if (GlobalBuff* buffs = game->globalBuff()) buffs->OnBatteStart();
    CallAllNodes();
}

void BattleWorld::CallAllNodes() {
    ForEachNode(
        GetWorld(), [this](AWorldNode& node) { log::Guard(node.Type().name, [&] { node.OnLogicCall(this); }); });
}

void BattleWorld::Active(bool bActive) {
    if (!IsStarting() || m_bBattleActived == bActive) return;
    m_bBattleActived = bActive;

    if (bActive && m_pFramework) {
        // Only raises a time scale that is too low; a faster one stays as it is.
        if (m_pFramework->TimeScale() < ConfigUtil::lowerBattleSpeed)
            m_pFramework->TimeScale(ConfigUtil::lowerBattleSpeed);
        CallAllNodes();
    }

    auto notify = [bActive](ABattleLogic& logic) {
        if (logic.IsEnable()) logic.BattleActive(bActive);
    };
    if (Walk(m_vAwakeLogis, notify))
        Raise(bActive ? EBattleWorldCallbackType::ActiveBattle : EBattleWorldCallbackType::UnActiveBattle);
}

void BattleWorld::Pause(bool bPause) {
    if (IsPause() == bPause) return;
    // SetStatus keeps the replaced status in m_eLastBattleStatus. After a victory, pausing gives
    // Pause with Victory as the last status, so IsOvered holds and resuming restores Victory.
    // Without a result the status becomes Start.
    if (bPause) SetStatus(EBattleResultStatus::Pause);
    else SetStatus(IsOvered() ? m_eLastBattleStatus : EBattleResultStatus::Start);

    if (Walk(m_vAwakeLogis, [bPause](ABattleLogic& logic) { logic.Pause(bPause); }))
        Raise(bPause ? EBattleWorldCallbackType::PauseBattle : EBattleWorldCallbackType::ResumeBattle);
}

void BattleWorld::Exit() {
    if (m_eBattleStatus == EBattleResultStatus::None) return;
    m_Battle.Next();
    // With None set first, an Exit called from inside a logic or callback returns at once.
    SetStatus(EBattleResultStatus::None);
    if (World* world = GetWorld()) world->UnRegisterCallback(this);
    m_bDirtyCheckAllActor = 0;

    if (!Walk(m_vAwakeLogis, [](ABattleLogic& logic) { logic.Exit(); })) return;
    // Callbacks are dropped only after this, so that they still hear of the exit. If one of them
    // begins a new battle here, the return keeps the clean-up below from wiping what that battle
    // has registered.
    if (!Raise(EBattleWorldCallbackType::ExitBattle)) return;

    OnBattleResultCheckEvent = nullptr;
    m_vCallbacks.Clear();
    m_pRegionParser->Clear();
    m_bPvpMode = false;
    if (const AFrameworkModule* game = GetGameModule(); game && game->dropManager()) game->dropManager()->Reset();
}

// ---- The result

void BattleWorld::ForceVictory(const UserData& userVariable) {
    Decide(EBattleResultStatus::Victory, false, userVariable, userVariable);
}

void BattleWorld::ForceDefeated(bool bLimitTimeOut, const UserData& userVariable) {
    Variable1 timeOut;
    timeOut.boolVal = bLimitTimeOut;
    const VariableMultiData report{timeOut, userVariable, {}, {}};
    if (!Decide(EBattleResultStatus::Defeated, bLimitTimeOut, userVariable, report)) return;

    // The AI is told the current status instead of Defeated, because the result check may have
    // turned the proposal into another result.
    const BattleSvrData* server = GetLogic<BattleSvrData>();
    if (server && m_pFramework)
        AIWrapper::OnBattleOver(m_pFramework->aiSystem(), nullptr, server->GetChapterLevel(), m_eBattleStatus);
}

// Returns whether this call has decided the battle, and the battle is still there.
bool BattleWorld::Decide(
    EBattleResultStatus proposal, bool bLimitTimeOut, const UserData& userVariable, const UserData& report) {
    if (IsOvered()) return false;

    const Epoch::Mark battle = m_Battle.Now();
    const EBattleResultStatus result = OnBattleResultCheck(proposal);
    // The check handler may itself force a result, or exit or restart the battle. The nested
    // result then stands and this proposal is dropped.
    if (IsOvered() || !battle) return false;
    SetStatus(result);

    auto notify = [&](ABattleLogic& logic) {
        if (logic.IsEnable()) logic.OnBattleResult(result, bLimitTimeOut, userVariable);
    };
    if (!Walk(m_vAwakeLogis, notify)) return false;

    // A Deuce is raised as DefeatedBattle too; the logics get the exact result through
    // OnBattleResult.
    const bool isWon = result == EBattleResultStatus::Victory;
    if (!Raise(isWon ? EBattleWorldCallbackType::VictoryBattle : EBattleWorldCallbackType::DefeatedBattle, report))
        return false;

    if (const AFrameworkModule* game = GetGameModule()) {
        if (GlobalBuff* buffs = game->globalBuff()) buffs->OnBattleEnd(static_cast<int>(result));
        ForEachNode(GetWorld(), [](AWorldNode& node) { node.EnableAI(false); });
    }
    return static_cast<bool>(battle);
}

EBattleResultStatus BattleWorld::OnBattleResultCheck(EBattleResultStatus status) const {
    const Callback<EBattleResultStatus&> check = OnBattleResultCheckEvent; // the handler may replace itself
    EBattleResultStatus verdict = status;
    check(verdict);
    // A verdict outside Victory to Deuce is discarded: a handler that writes None for a proposed
    // Victory leaves it at Victory.
    return EBattleResultStatus::Victory <= verdict && verdict <= EBattleResultStatus::Deuce ? verdict : status;
}

// ---- Callbacks

void BattleWorld::RegisterCallback(IBattleWorldCallback* callback) {
    if (callback) m_vCallbacks.Add(callback);
}

// A callback that restarts the battle registers again, and must not receive the old battle's notification a second
// time.
bool BattleWorld::Raise(EBattleWorldCallbackType type, const UserData& takeData) {
    const Epoch::Mark battle = m_Battle.Now();
    bool isHandled = false;
    m_vCallbacks.Each([&](IBattleWorldCallback& callback) {
        if (!isHandled && battle) isHandled = callback.OnBattleWorldCallback(this, type, takeData);
    });
    // Tells only whether the battle is still the same one. A notification that a callback has kept
    // from the others still returns true.
    return static_cast<bool>(battle);
}

// ---- The level

BattleRegionParser& BattleWorld::ParserRegions(BinaryUtil& serializer, int regionCnt, uint8_t version) {
    // The parser belongs to the world, and Exit clears the regions loaded here.
    m_pRegionParser->LoadRegion(serializer, regionCnt, version);
    return *m_pRegionParser;
}

void BattleWorld::RefreshPasstCondition(EDungonPassBit passType, int value1, int value2) {
    if (auto* conditions = GetLogic<PassCondition>()) conditions->SetPassParam(passType, value1, value2, true);
}

void BattleWorld::RefreshPasstCondition(const PassConditionParam& param) {
    if (auto* conditions = GetLogic<PassCondition>())
        conditions->SetPassData(
            param.victoryConditionType, param.conditionRelation, param.conditionParam1, param.conditionParam2);
}

void BattleWorld::RefreshPasstCondition(const PassConditionData& param) {
    if (auto* conditions = GetLogic<PassCondition>()) conditions->SetPassData(param);
}

// ---- Services

int BattleWorld::GetRandom(int min, int max) { return m_pFramework ? m_pFramework->GetRamdom(min, max) : 0; }

// Without a framework the check fails, just as GetRandom then returns 0 whatever the range:
// GetRandom(5, 10) gives 0.
bool BattleWorld::CheckerRandom(int cur, int min, int max) {
    return m_pFramework && m_pFramework->CheckerRandom(cur, min, max);
}

void BattleWorld::SetStatIdMapGUID(int id, int64_t guid) {
    // Uses the pointer kept by Awake instead of a lookup; after OnDestroy it is null and the call
    // does nothing.
    if (m_pStats) m_pStats->SetActorGUIDMap(id, guid);
}

void BattleWorld::SetLocalStatID(int id) {
    if (m_pStats) m_pStats->SetLocalStatID(id);
}

}
