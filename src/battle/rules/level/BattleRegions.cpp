/*
 * Holds the queue of regions and the nodes spawned from them. LoadRegion fills the queue through
 * AddRegion; StartRegion takes the front region and spawns its actors through Spawn, CreateNode
 * and AddActor, which leave them in the lists that the per-frame update works on. Hooks must be
 * set after OnAwake, whose Clear drops them, and before LoadRegion, which calls two of them;
 * OnPrepare then starts the first region. Hooks and callbacks may clear the battle in the middle
 * of a step, so the longer steps take a mark from m_Battle and stop once it no longer holds.
 */
#include "battle/rules/level/BattleRegions.h"

#include "actor/attributes/CalcActorAtribute.h"
#include "actor/ConfigUtil.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/combat/actors/AWingman.h"
#include "battle/rules/BattleKits.h"
#include "battle/rules/BattleSvrData.h"
#include "battle/rules/level/BattleRegionParser.h"
#include "battle/rules/team/BattlePlayers.h"
#include "battle/rules/team/BattleTeamUtil.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFramework.h"
#include "world/World.h"

#include <algorithm>

namespace morvane {

REGISTER(BattleRegions)

static bool HoldsOnlyElements(const Region& region) {
    // This is also true for a region without actors, which therefore counts as one without a
    // fight.
    return std::ranges::all_of(
        region.actors, [](const SpawnActor& actor) { return actor.nodeType == EActorType::Element; });
}

// ---- Life

void BattleRegions::Clear() {
    // This comes first, so that a loop further up the call stack finds its mark ended and does not
    // go on with the emptied lists.
    m_Battle.Next();
    m_curRegion.Destroy();
    m_vRegions.clear();
    m_nTotalLength = 0;
    m_MonsterTotalCount = {};
    m_vEnterEventID = m_nStartBattleEventID = m_nEndBattleEventID = {};

    m_ActiveBattleRegion = m_RegionPosition = {};
    m_RegionNearest = TEMP_REGION_POS;
    m_vPreparePosition = DefaultPreparePosition;
    // Below zero, both radii count as passed, so neither reveal nor approach runs until
    // StartRegion sets them. A battle that starts with nothing loaded goes straight to
    // UpdateFight, finds no node and wins.
    m_fActiveRadius = m_fVisibleRadius = PhaseOver;
    m_bMustEngage = false;

    m_Players = nullptr;
    OnSeralizeRegionEvent = nullptr;
    OnSeralizeSpawnActorEvent = nullptr;
    OnSpawnNodeEvent = nullptr;
    DestroyFollowers(m_vPreparePreviewNodes);
    DestroyNodes();
}

void BattleRegions::OnAwake() {
    Clear();
    // The lookup has to follow Clear, which resets this reference.
    m_Players = GetLogic<BattlePlayers>();
}

// Starts the first region while the battle is still being prepared. If that brings only elements
// or nothing at all, the next region with other actors is shown as a preview, so that there is an
// enemy to see.
void BattleRegions::OnPrepare() {
    StartRegion();

    auto isElement = [](const Ref<AWorldNode>& node) { return !node || node->GetActorType() == EActorType::Element; };
    if (std::ranges::all_of(m_vNodes, isElement)) ShowNextWave();
}

void BattleRegions::OnStart() {
    // UpdatePreview has moved the actors to the prepare position, so they are put back where their
    // records place them.
    for (const SpawnActor& record : m_curRegion.actors)
        if (record.pNode) record.pNode->SetFinalPosition(record.position);

    DestroyFollowers(m_vPreparePreviewNodes);
    FireEvents(m_vEnterEventID);
}

void BattleRegions::OnBattleActive(bool bEnable) {
    auto toggle = [bEnable](AWorldNode* node) {
        auto* actor = As<Actor>(node);
        if (!actor) return;
        actor->EnableSkill(bEnable);
        actor->EnableLogic(bEnable);
        BattleTeamUtil::AutoSkill(*actor, bEnable);
        actor->EnableAI(bEnable);
    };
    ForEachCopy(m_vNodes, [&](const Ref<AWorldNode>& node) { toggle(node.Get()); });
    ForEachCopy(m_vWingmans, [&](const Follower& wingman) { toggle(wingman.pNode.Get()); });
    if (!bEnable) return;

    FireEvents(m_nStartBattleEventID);
    // A zero box means that the level sets none, and the limits from ResetLimitZoom stay.
    if (m_ActiveBattleRegion == FVector3::zero || !GetWorld()) return;

    const auto [behind, ahead, width] =
        std::tuple(m_ActiveBattleRegion.x, m_ActiveBattleRegion.y, m_ActiveBattleRegion.z);
    // With x at 0 the limits lie evenly around the middle of the track. A box of (10, 30, 8)
    // around a region at z 100 gives x from -4 to 4 and z from 90 to 130.
    m_RegionPosition.x = 0;
    GetWorld()->SetLimitZoom(
        m_RegionPosition - FVector3(width / 2, 0, behind), m_RegionPosition + FVector3(width / 2, 0, ahead));
}

void BattleRegions::OnBattleResult(EBattleResultStatus result, bool, const UserData&) {
    // The test relies on the order of the enum. A result outside this range neither fires the end
    // events nor puts the actors into idle.
    if (result < EBattleResultStatus::Victory || result > EBattleResultStatus::Over) return;

    FireEvents(m_nEndBattleEventID);
    for (const Ref<AWorldNode>& node : m_vNodes)
        if (auto* actor = As<Actor>(node.Get())) actor->SetIdleType(EActionStateType::Idle);
}

// Empties the list before the first event runs, so a handler that leads back here cannot fire it
// twice, and Clear cannot pull it away from under the loop. The mark is tested before each id, so
// the events that remain are dropped once a handler has cleared the battle.
void BattleRegions::FireEvents(EventIds& ids) {
    const Epoch::Mark battle = m_Battle.Now();
    for (int32_t id : std::exchange(ids, {}))
        if (AFramework* game = battle ? GetFrameWork() : nullptr)
            log::Guard(game->Type().name, [&] { game->OnTriggerEvent(id, true); });
}

World* BattleRegions::GetWorld() const { return GetFrameWork() ? GetFrameWork()->world() : nullptr; }

void BattleRegions::ResetLimitZoom() {
    // The default width is applied to each side, so the limits span twice that width.
    const FFloat width = ConfigUtil::DefaultBattleRegionWidth;
    if (World* world = GetWorld()) world->SetLimitZoom({-width, 0, 0}, {width, 0, 0});
}

// ---- Loading

// The actors that the hook leaves out still count for the region's middle.
static void FilterAndAssignRows(Region& region, const Callback<SpawnActor&>& hook) {
    // The bounds start the wrong way round, so a region without actors leaves through the early
    // return below. They have 64 bits because the difference of two 32-bit depths may not fit into
    // 32.
    int64_t front = INT32_MAX, back = INT32_MIN;
    std::vector<SpawnActor> kept;
    for (SpawnActor& actor : region.actors) {
        // The depth is taken before the hook runs. A position that the hook changes does not move
        // the middle, but the changed position is what gets compared with it below.
        front = std::min<int64_t>(front, actor.position.z.ToInt());
        back = std::max<int64_t>(back, actor.position.z.ToInt());
        if (!hook || hook(actor)) kept.push_back(std::move(actor));
    }

    region.actors = std::move(kept);
    // If all actors stand at the same whole depth there is no back half, and the rows stay as they
    // are.
    if (front >= back) return;
    // With depths from 10 to 31 the middle is 10 + 21 / 2 = 20, so an actor at 20 is in row 0 and
    // one at 21 in row 1.
    for (SpawnActor& actor : region.actors) actor.teamRow = actor.position.z > front + (back - front) / 2;
}

void BattleRegions::LoadRegion(BinaryUtil& serializer, int regionCnt, uint8_t version) {
    if (!m_pState) return;
    ResetLimitZoom();
    m_vRegions.clear();

    // Moves the result out of the state's parser and leaves that empty. The hooks below then run
    // on a local layout, which a nested load cannot change.
    BattleRegionParser layout = std::exchange(m_pState->ParserRegions(serializer, regionCnt, version), {});
    m_vEnterEventID = std::move(layout.EnterEvents);
    m_nStartBattleEventID = std::move(layout.StartBattleEvents);
    m_nEndBattleEventID = std::move(layout.EndBattleEvents);
    m_ActiveBattleRegion = layout.ActiveBattleRegion;

    for (Region& region : layout.vRegions) {
        FilterAndAssignRows(region, Callback(OnSeralizeSpawnActorEvent));
        // A region that the hook has emptied is dropped before it gets a number, so the ids leave
        // no gap for it.
        if (!region.actors.empty()) AddRegion(std::move(region));
    }
}

void BattleRegions::AddRegion(Region region) {
    for (const SpawnActor& actor : region.actors) m_nTotalLength = std::max(m_nTotalLength, actor.position.z.ToInt());

    const int queued = static_cast<int>(m_vRegions.size());
    // A region of elements gets 0, so after one the place in the queue takes over the count.
    // Monsters, elements, monsters become 1, 0, 2; with two element regions in between they become
    // 1, 0, 0, 3.
    if (HoldsOnlyElements(region)) region.npcRegion = 0;
    else region.npcRegion = queued == 0 ? 1 : WrapAdd(std::max(m_vRegions.back().npcRegion, queued - 1), 1);
    region.regionId = queued + 1;

    const Callback hook = OnSeralizeRegionEvent; // it may replace itself
    // The region is numbered but not yet queued, so what the hook changes in it is what gets
    // queued.
    hook(region);
    m_vRegions.push_back(std::move(region));
}

// ---- Spawning

void BattleRegions::StartRegion() {
    DestroyFollowers(m_vPreparePreviewNodes);
    m_RegionNearest = TEMP_REGION_POS;
    // With nothing left in the queue, the current region and its radii stay untouched.
    if (m_vRegions.empty()) return;

    ResetLimitZoom();
    m_curRegion = std::move(m_vRegions.front());
    m_vRegions.pop_front();
    m_RegionPosition = m_curRegion.position;
    // Half the radius, squared, because UpdateReveal compares it with a squared distance: 20
    // becomes 400 / 4 = 100, which is 10 squared. The active radius below is compared along z
    // alone and stays plain, so 20 becomes 10.
    m_fVisibleRadius = m_curRegion.visibleRadius * m_curRegion.visibleRadius / 4;
    m_fActiveRadius = m_curRegion.activeRadius / 2;
    // Keeps a region whose active radius is 0 from skipping Engage: IsApproaching holds while this
    // is set, even without a radius.
    m_bMustEngage = !HoldsOnlyElements(m_curRegion);

    const Epoch::Mark battle = m_Battle.Now();
    Variable1 hasBoss;
    // Spawning runs hooks that may clear the battle and with it m_curRegion, so the loop goes by
    // index and tests the mark and the size before each actor.
    for (size_t i = 0; battle && i < m_curRegion.actors.size(); ++i)
        if (const auto* monster = As<AMonster>(Spawn(i)); monster && !monster->IsDestroy())
            hasBoss.boolVal |= monster->GetMonsterType() == EMonsterType::Boss;
    if (battle) DoCallback(EBattleWorldCallbackType::StartRegion, hasBoss);
}

AWorldNode* BattleRegions::CreateNode(const SpawnActor& record) {
    return GetWorld() ? GetWorld()->CreateNode(record.nodeType, record.configData, record.assignID, record) : nullptr;
}

static void ReplaceBaseAttributes(Actor& actor) {
    const BaseAttrs* values = CalcActorAtribute::CalcAttribute(
        *actor.GetShareFrameParams(), actor.GetContextData(), BaseAttrParam(), CalcExternAttrParam::DEF, &actor);
    if (!values) return;

    const BaseAttrs copy = *values; // the sheet's listeners may calculate again
    // A calculated 0 leaves the actor's present base value in place.
    for (size_t i = 0; i < AttrCount; ++i)
        if (copy[i] != 0) actor.GetActorParameter()->SetBasseAttr(static_cast<EAttrType>(i), copy[i]);
}

// Creates the node for one record of the current region and prepares it. Returns null if no node
// was created, or if the battle was cleared on the way.
AWorldNode* BattleRegions::Spawn(size_t index) {
    // The chapter level is added to the stored record before it is copied, so the node is created
    // with the sum: level 5 in chapter 3 gives 8.
    if (const BattleSvrData* server = GetLogic<BattleSvrData>())
        m_curRegion.actors[index].SetExternLevel(static_cast<uint16_t>(server->GetChapterLevel()), true);

    const Epoch::Mark battle = m_Battle.Now();
    // A copy, because Clear would destroy the stored record while the calls below still use it.
    SpawnActor record = m_curRegion.actors[index];
    AWorldNode* node = CreateNode(record);
    if (!node) return nullptr;
    // The battle ended during the creation. The node is in no list yet, so nothing else here would
    // destroy it.
    if (!battle) {
        node->SetDestroy();
        return nullptr;
    }

    auto* actor = As<Actor>(node);
    if (actor) {
        if (record.bReplaceBaseAttr) ReplaceBaseAttributes(*actor);
        else BattleTeamUtil::AppendExternAttr(actor, record.externAttr.get(), false);
        BattleTeamUtil::AppendExternAttrs(actor, &m_curRegion.externAttrs, false);
    }
    AddActor(node, record.attackGroup, record.position, record.rotate, false);
    // From here on the index is used on m_curRegion again, which a clear during AddActor would
    // have emptied.
    if (!battle) return nullptr;

    if (node->Is<AMonster>()) node->SetTerrainType(record.terrainHeightType, 0);
    m_RegionNearest = FVector3::Min(m_RegionNearest, node->GetPosition());
    if (actor) {
        // The link goes into the copy for the hook and into the stored record, through which
        // OnStart and UpdatePreview find the node.
        record.pNode = m_curRegion.actors[index].pNode = node;
        ActorParameter& sheet = *actor->GetActorParameter();
        sheet.SetTeamRow(record.teamRow);
        sheet.SetTeamIndex(static_cast<uint8_t>(index));
        actor->EnableSkill(false);
        sheet.ResetRunTimeParameter(true, false, true);
    }

    const Callback hook = OnSpawnNodeEvent;
    hook(record, node);
    return node;
}

void BattleRegions::ShowNextWave() {
    // Regions of elements are passed over, as they would show no enemy.
    const auto next = std::ranges::find_if_not(m_vRegions, HoldsOnlyElements);
    if (next == m_vRegions.end() || !next->IsValid()) return;

    // Copied because creating nodes runs callbacks, which may change the queue.
    const Region wave = *next;
    DestroyFollowers(m_vPreparePreviewNodes);
    for (const SpawnActor& record : wave.actors) {
        AWorldNode* node = CreateNode(record);
        if (!node) continue;
        // Previews stay out of m_vNodes, so they are neither counted nor fought. Only the offset
        // is kept: an actor at z 130 in a region at 100 stands 30 behind the prepare position, at
        // 310 by default.
        m_vPreparePreviewNodes.push_back({node, record.position - wave.position});
        node->SetActived(false);
        node->EnableAI(false);
    }
}

// ---- Nodes

void BattleRegions::AddActor(
    AWorldNode* pNode, uint8_t attackGroup, const FVector3& position, const FVector3& rotate, bool bCheckSkill) {
    if (!pNode) return;
    BattleTeamUtil::Enlist(*pNode, attackGroup, false, true);
    pNode->EnableAI(false);
    pNode->SetPosition(position);

    if (auto* monster = As<AMonster>(pNode)) {
        monster->SetEulerAngleImmediately(rotate);
        // Types without a counter of their own are left out, as they would index past the array.
        if (const auto type = static_cast<size_t>(monster->GetMonsterType()); type < m_MonsterTotalCount.size())
            ++m_MonsterTotalCount[type];
    } else {
        pNode->SetEulerAngle(rotate);
    }

    auto* actor = As<Actor>(pNode);
    const bool fights = bCheckSkill && IsBattleStartingAndActive();
    if (actor) actor->EnableSkill(fights);
    if (actor && fights) {
        actor->SetActived(true); // only the approach activates nodes, and it is over
        BattleTeamUtil::AutoSkill(*actor, true);
        actor->EnableAI(true);
    }

    // Wingmen have a list of their own, so they do not keep a region from ending. This position is
    // absolute and is turned into an offset, while AddWinman is given the offset itself.
    if (pNode->Is<AWingman>()) {
        m_vWingmans.push_back({pNode, position - m_RegionPosition});
    } else {
        m_vNodes.push_back(pNode);
        BattleKits::ApplayAttackGroupAttrParam(actor, false);
        BattleKits::ApplayExpandChapterAttr(actor, false, {}, false);
        BattleKits::ApplayAdjustAttrCoefficientFormula(actor, true);
        BattleKits::ApplayExpandChapterBuff(actor);
    }
    DoCallback(EBattleWorldCallbackType::AddActor, pNode);
}

void BattleRegions::AddWinman(
    AWingman* pWingman, uint8_t attackGroup, const FVector3& position, const FVector3& rotate) {
    if (!pWingman) return;
    m_vWingmans.push_back({pWingman, position});

    const bool isStarting = IsBattleStarting();
    pWingman->EnableAI(isStarting);
    pWingman->EnableSkill(isStarting);
    BattleTeamUtil::Enlist(*pWingman, attackGroup, isStarting, true);
    BattleTeamUtil::EnableRunerAI(*pWingman);

    pWingman->SetPosition(position);
    pWingman->SetEulerAngle(rotate);
    BattleTeamUtil::AutoSkill(*pWingman, false);
    DoCallback(EBattleWorldCallbackType::AddActor, pWingman);
}

// Returns null for an index outside the list.
AWingman* BattleRegions::GetWinmangs(int index) const {
    return index >= 0 && index < GetWinmangCount() ? As<AWingman>(m_vWingmans[index].pNode.Get()) : nullptr;
}

void BattleRegions::DestroyFollowers(std::vector<Follower>& followers) {
    // The list is emptied first, so code that runs during the destruction finds no dying node in
    // it and cannot destroy one twice. DestroyNodes does the same.
    for (const Follower& follower : std::exchange(followers, {}))
        if (follower.pNode) follower.pNode->SetDestroy();
}

void BattleRegions::ClearWingmans() { DestroyFollowers(m_vWingmans); }

void BattleRegions::DestroyNodes() {
    for (const Ref<AWorldNode>& node : std::exchange(m_vNodes, {}))
        if (node) node->SetDestroy();
    ClearWingmans();
}

void BattleRegions::DestroyNodeByConfigID(uint32_t configID) {
    const auto found = std::ranges::find_if(
        m_vNodes, [&](const Ref<AWorldNode>& node) { return node && node->GetConfigID() == configID; });
    if (found == m_vNodes.end()) return;

    // The reference is taken before the erase, which invalidates the iterator. Only the first node
    // with this id goes.
    AWorldNode& node = **found;
    m_vNodes.erase(found);
    node.SetDestroy();
}

}
