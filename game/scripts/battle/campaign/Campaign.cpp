/*
 * Runs a battle from a Replay in a cycle: Begin stores it, the next LateUpdate opens it, later
 * ones hash each frame that advances until the battle is finished, and End closes it. Load must
 * have succeeded before, as BeginLevel indexes the layouts that it read. Opening prepares the
 * world, ground and relay and then builds either a level, whose regions call back into
 * OnSpawnRecord and OnSpawned, or a duel of two teams from the same plan. Commands sent meanwhile
 * collect in m_Played, for Record.
 */
#include "battle/campaign/Campaign.h"

#include "battle/campaign/BattleHash.h"
#include "battle/campaign/CampaignChecks.h"
#include "battle/combat/actors/AMecha.h"
#include "battle/CombatGame.h"
#include "battle/rules/config/TeamFormationData.h"
#include "battle/rules/level/ADropItemManager.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/team/BattlePlayers.h"
#include "battle/rules/team/BattlePVP.h"
#include "core/BinaryUtil.h"
#include "core/Variables.h"
#include "engine/base/FindIn.h"
#include "engine/base/Json.h"
#include "engine/base/LogOnce.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "render/terrain/TerrainManager.h"
#include "startup/native/JniPlugin.h"
#include "world/World.h"

#include <cinttypes>
#include <cstdio>

namespace morvane {

REGISTER(Campaign)

CombatGame& Campaign::Game() const { return *GetFramework<CombatGame>(); }

void Campaign::Awake() {
    Game().RegisterModule<Relay>()->sent.Add(
        this, [this](const PlayerCommand& command) { m_Played.commands.push_back(command); });
}

void Campaign::OnDestroy() { m_Held.Release(); }

// ---- Content

const CampaignPlan::Battle* CampaignPlan::Find(const Replay& replay) const {
    if (replay.isDuel) return &duel;
    return replay.level < levels.size() ? &levels[replay.level] : nullptr;
}

bool Campaign::Load() {
    const std::string file = PlanFile;
    const auto* text = m_Held.Load<TextAsset>(file);
    if (!text || !m_Held.Load("Assets/Datas/Config/Formation.asset") || !Game().LoadRules()) return false;
    if (const std::string problem = FromJson(text->text, plan, {file}); !problem.empty()) {
        Logger::Error(file + ": " + problem);
        return false;
    }
    if (plan.levels.empty()) {
        Logger::Error(file + ": there are no levels");
        return false;
    }
    plan.duel.replay.isDuel = true;

    // An actor acts only once it has its model. Holding the prefabs makes that independent of loading times.
    if (!HoldModels("actors", Game().tables.actors) || !HoldModels("props", Game().tables.props)) return false;
    Game().spawnsModelsAtOnce = true;

    m_vLayouts.clear();
    for (CampaignPlan::Level& level : plan.levels) {
        // The index is taken before the push, so it is also the place of this level's bytes in
        // m_vLayouts: 0 for the first level, 1 for the second. BeginLevel relies on that.
        level.replay.level = static_cast<uint32_t>(m_vLayouts.size());
        // A file that can't be read becomes an empty string, and so is refused below just like an
        // empty file.
        m_vLayouts.push_back(
            JniPlugin::ReadFileAllBytes(FileSystemUtil::StreamRawPath() + level.file, true).value_or(""));
        if (!m_vLayouts.back().empty()) continue;

        Logger::Error(file + ": levels[" + std::to_string(level.replay.level) + "].file: there is no raw file '" +
            level.file + "'; upper and lower case count");
        return false;
    }

    return CheckCampaign(Game(), plan, m_vLayouts);
}

template<class Rows> bool Campaign::HoldModels(const char* table, const Rows& rows) {
    for (const auto& [id, row] : rows) {
        // A row without a model needs nothing. The load itself does the holding, so a model that
        // loads just leads on to the next row, and the first that fails ends the search.
        if (row.model.empty() || m_Held.Load(row.model)) continue;
        Logger::Error(
            std::string(CombatGame::TablesFile) + ": " + table + '[' + std::to_string(id) + "] needs that model");
        return false;
    }
    return true;
}

// ---- Battles

void Campaign::Begin(const Replay& replay) {
    // End also drops a replay that still waits in m_Next, so it has to run before the new one is
    // stored.
    End();
    m_Next = replay;
    m_Played = {replay.isDuel, replay.level, replay.seed, {}};
    m_fSinceResult = 0;
    m_nHash = BattleHash::Empty;
    m_vFound.clear();
}

void Campaign::Open(const Replay& replay) {
    const CampaignPlan::Battle* battle = plan.Find(replay);
    if (!battle) {
        // No battle was opened, so LateUpdate would never count up to the end; this lets a loop
        // that waits for IsFinished stop.
        m_fSinceResult = 1; // finished
        return Logger::Error("the campaign has no level " + std::to_string(replay.level));
    }

    Game().OpenBattle(replay.seed);
    Game().Battle().GetLogic<BattleStats>()->Register(this);
    LayGround(battle->ground);
    Game().Get<Relay>()->Begin(Game().Battle(), replay.commands);
    // The heroes are created only after this, in FormTeam, so listeners can be in place before
    // them.
    opened.Raise(replay);

    if (replay.isDuel) BeginDuel();
    else BeginLevel(replay.level);
}

void Campaign::LayGround(const CampaignPlan::Area& area) {
    constexpr int Cell = TerrainGridSpace::WholeCell;
    auto pointAt = [](Vector2Int place) {
        return TerrainGridSpace::WorldPosToWorldGrid({static_cast<float>(place.x), 0, static_cast<float>(place.y)});
    };

    Game().AddGround().GetTerrains()->SetInlineSearch(1); // paths from a worker would arrive in any frame
    ATerrainLayers::ClearGridMaps(&Game());               // the last battle's

    auto grid = std::make_shared<TerrainGridMap>(1, 0, pointAt(area.min), pointAt(area.max), Vector2Int{Cell, Cell});
    grid->Build(false, false);
    ATerrainLayers::AddGridMap(&Game(), grid);
}

void Campaign::End() {
    m_Next.reset();
    if (Game().Battle().GetStatus() != EBattleResultStatus::None) closing.Raise();
    Game().EndBattle();
}

void Campaign::LateUpdate(FFloat fFrameTime) {
    // The exchange empties m_Next first, so a replay is opened once. The frame that opens a battle
    // isn't hashed.
    if (m_Next) return Open(*std::exchange(m_Next, std::nullopt));
    if (Game().Battle().GetStatus() == EBattleResultStatus::None || IsFinished()) return;
    if (fFrameTime <= 0) return; // a pause leaves no trace

    m_nHash = BattleHash::Add(m_nHash, Game());
    if (!Game().Battle().IsOvered()) return;

    // Hashing goes on during this last second. With frames of 0.25 the sum reaches 1 in the fourth
    // that finds the battle over.
    m_fSinceResult += fFrameTime;
    // The drops are picked once, since the next call returns early, and after the last hash was
    // added, so they leave no trace in it.
    if (IsFinished()) Game().dropManager()->ForceQuickPickDrops(); // the last coins may still be flying
}

Recording Campaign::Record() const {
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016" PRIx64, m_nHash);
    return {m_Played, digits};
}

// The formation's places are authored for a team that runs towards +z. The statistics count only the actors that are
// created after Prepare.
void Campaign::FormTeam(BattleActorTeam& team, uint8_t attackGroup, const FVector3& position) {
    const int size = static_cast<int>(plan.team.size()), sign = attackGroup == 0 ? 1 : -1;
    team.SetTeamParam({1, size - 1, 0});
    team.SetBeginPosition(position);

    for (int slot = 0; slot < size; ++slot) {
        // For the second group x and z change sign, which turns the formation by half a circle: an
        // offset of (2, 0, -3) becomes (-2, 0, 3). The angle of 180 below turns the members
        // likewise.
        const FVector3 offset = FVector3(TeamFormationData::GetOffset(slot)) * FVector3(sign, 1, sign);
        team.SetTeamPosition(slot, offset);

        const ActorRow* row = FindIn(Game().tables.actors, plan.team[slot]);
        Actor* member = row ? Game().world()->CreateNode<Actor>(row->kind, row) : nullptr;
        team.AddPlayer(member, attackGroup, offset, {0, sign > 0 ? 0 : 180, 0}, 0, 0, static_cast<uint8_t>(slot));
    }

    // A mecha gets the whole team, so this waits until every slot has been handled.
    for (const Ref<Actor>& member : team.GetPlayers())
        if (auto* mecha = As<AMecha>(member.Get())) mecha->InheritActors(team.GetPlayers());
}

// ---- The level

void Campaign::BeginLevel(uint32_t number) {
    const CampaignPlan::Level& level = plan.levels[number];
    BattleWorld& battle = Game().Battle();
    battle.EnableLogic<BattlePVP>(false);
    battle.RefreshPasstCondition(level.conditions);

    BattleRegions& regions = *battle.GetLogic<BattleRegions>();
    regions.OnSeralizeSpawnActorEvent = {this, &Campaign::OnSpawnRecord};
    regions.OnSpawnNodeEvent = {this, &Campaign::OnSpawned};
    // The reader moves on with each read: the first byte is the version, and LoadRegion goes on
    // from the second.
    BinaryUtil file(m_vLayouts[number]);
    const uint8_t version = file.ToByte();
    regions.LoadRegion(file, 0, version);

    battle.Prepare();
    FormTeam(battle.GetLogic<BattlePlayers>()->GetTeam(), 0, FVector3::zero);
    const Actor* leader = battle.GetTeamIndexActor(0, 0);
    m_nLeaderID = leader ? leader->GetInstanceID() : 0;
    battle.SetLocalStatID(m_nLeaderID);
    for (const WorldTriggerParamter& trigger : level.triggers) Game().world()->AddTrigger(nullptr, trigger);
    battle.Start();
}

bool Campaign::OnSpawnRecord(SpawnActor& record) const {
    // CheckCampaign only reports a layout's unknown ids and still lets the campaign run, so such a
    // record can get here.
    const ActorRow* row = FindIn(Game().tables.actors, record.configID);
    if (!row) {
        Logger::Error("no actor has the id " + std::to_string(record.configID));
        return false;
    }

    // Its rows have no levels, and its waves wait until they are revealed.
    const std::string message = "the sample game ignores a wave's externLevel and actived";
    if ((record.externLevel != 0 || record.actived) && log::IsNew(message)) Logger::Info(message);

    record.configData = row;
    record.nodeType = row->kind;
    return true;
}

void Campaign::OnSpawned(const SpawnActor& record, AWorldNode* node) const {
    if (record.scale != FVector3::zero) node->SetScale(node->GetScale() * record.scale);

    // An event may do away with the node, so the reference is tested again before each one.
    const Ref<AWorldNode> actor = node;
    for (const uint32_t event : record.events)
        if (actor) Game().TriggertEvent(static_cast<int>(event), actor.Get());
}

// The statistics add only what the leader finds to the battle's gold.
void Campaign::OnBattleStatsChange(BattleStats* stats, EDungonPassBit type, AWorldNode* node, const UserData& data) {
    const bool isHero = type == EDungonPassBit::Gold && node && node->GetAttackGroup() == 0;
    if (!isHero || node->GetInstanceID() == m_nLeaderID) return;

    const int total = VariableUtil::ToInt(data);
    // The data holds the hero's total, but OnGold adds, so only the growth is passed on: totals of
    // 30 and then 50 add 30 and 20. A hero not yet in the map starts from 0.
    const int before = std::exchange(m_vFound[node->GetInstanceID()], total);
    stats->OnGold(total - before, nullptr);
}

// ---- The duel

void Campaign::BeginDuel() {
    BattleWorld& battle = Game().Battle();
    battle.SetPVPMode(true);
    battle.EnableLogic<BattlePlayers>(false);
    battle.EnableLogic<BattleRegions>(false);
    battle.OnBattleResultCheckEvent = {this, &Campaign::OnDuelResult};

    battle.Prepare();
    BattlePVP& duel = *battle.GetLogic<BattlePVP>();
    // Both teams come from plan.team and face each other: with a distance of 800 they start at z =
    // -800 and z = 800, so 1600 apart.
    FormTeam(duel.GetTeam(0), 0, {0, 0, -plan.duel.distance});
    FormTeam(duel.GetTeam(1), 1, {0, 0, plan.duel.distance});

    battle.Start();
    battle.GetLogic<BattleStats>()->StartGlobalTimeDown(WrapMul(plan.duel.seconds, 1000), false);
    duel.StartPK(plan.duel.activeRadius, FVector3::zero);
}

// Only the countdown ends a duel in which both teams still stand.
void Campaign::OnDuelResult(EBattleResultStatus& result) const {
    const BattleWorld& battle = Game().Battle();
    // If a team has nobody left, the result that was passed in stands.
    if (!battle.GetPlayers(0)->empty() && !battle.GetPlayers(1)->empty()) result = EBattleResultStatus::Deuce;
}

}
