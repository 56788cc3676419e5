/*
 * Runs battles on the framework: it registers the rules, drops and battle modules, loads the
 * content and creates the classes for actors and props. LoadRules comes before the first battle,
 * since it fills the tables in which Spawn and Place look up their rows. BeginBattle goes through
 * OpenBattle and then takes the battle module through Prepare, Start and Active; EndBattle leaves
 * the battle and clears the world.
 */
#include "battle/CombatGame.h"

#include "actionevent/RootsLayerer.h"
#include "ai/AIDatas.h"
#include "battle/actors/Kinds.h"
#include "battle/actors/Prop.h"
#include "battle/combat/BattleDamager.h"
#include "battle/Drops.h"
#include "battle/Rules.h"
#include "battle/rules/config/DamageCoefficientParams.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/team/BattlePlayers.h"
#include "engine/base/FindIn.h"
#include "engine/scene/Clock.h"
#include "Loading.h"
#include "world/World.h"

namespace morvane {

REGISTER(CombatGame)

bool CombatGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!Base::OnAwake(plusSetting)) return false;

    RegisterModule<Rules>();
    m_pDropManager = RegisterModule<Drops>();
    m_pBattleWorld = RegisterModule<BattleWorld>(); // last, so that it sees what the others have done in a frame
    return true;
}

bool CombatGame::LoadRules() {
    ConfigUtil::ConstDef1 = 0.95f;
    ConfigUtil::ConstDef2 = 1.05f;

    // Only the player's own actors run into props, and shots pass through chests.
    auto ignores = [](EActorType kind) -> uint16_t& {
        return ConfigUtil::bitObstacleIgnoreFilter[static_cast<size_t>(kind)];
    };
    // Each bit stands for one obstacle type: UINT16_MAX sets all 16, so monsters and summons
    // ignore every type, while the filter for shots has a single bit set.
    ignores(EActorType::Monster) = ignores(EActorType::Summon) = UINT16_MAX;
    ignores(EActorType::Projectile) = 1 << static_cast<int>(EObstacleType::Gold);

    const auto* coefficients = LoadNow<DamageCoefficientParams>("Assets/Datas/Config/Coefficients.asset");
    const auto* graphs = LoadNow<AIDatas>("Assets/Datas/Config/AI/AIDatas.asset");
    // Neither the AI system nor the tables are touched if an asset is missing, but the constants
    // and filters above stay set.
    if (!coefficients || !graphs) return false;

    aiSystem()->Init(graphs->allDatas(), &graphs->globalVariables);
    coefficients->Refresh(); // the asset may have been loaded already
    return tables.Load(TablesFile);
}

// ---- Battles

void CombatGame::OpenBattle(uint32_t seed) {
    // The call names Base because this class's BeginBattle calls OpenBattle, so a plain virtual
    // call would recurse without end.
    Base::BeginBattle(seed);
    Battle().Init();
    Battle().GetLogic<BattleDamager>()->RegisterCallback(Get<Rules>()); // Init has dropped the callbacks
}

void CombatGame::BeginBattle(uint32_t seed) {
    constexpr int HalfField = 1000;
    OpenBattle(seed);
    Battle().EnableLogic<BattleRegions>(false);
    Battle().EnableLogic<BattlePlayers>(false);

    Battle().Prepare();
    // The field spans 2000 units in x and in z, from -1000 to 1000.
    world()->SetLimitZoom({-HalfField, 0, -HalfField}, {HalfField, 0, HalfField});
    Battle().Start();
    Battle().Active(true);
}

void CombatGame::EndBattle() {
    Battle().Exit();
    world()->ClearWorld();

    // Events may have left layer rules, a lock or a slow-down, which would change or hold up the next battle.
    if (auto* layerer = RootsLayerer::GetInstance()) layerer->Clear();
    ClearLock();
    ResetTimeScale();
    theClock.timeScale = 1;
}

// ---- Actors

Actor* CombatGame::Spawn(uint32_t actorID, const FVector3& position, uint8_t attackGroup) {
    // The actor goes on using the row inside `tables`, which must therefore outlive it. The row
    // also gives the kind, and with it the class: a row of kind Monster becomes a Monster.
    if (const ActorRow* row = FindIn(tables.actors, actorID)) return Spawn(*row, position, attackGroup, row->kind);

    Logger::Error("no actor has the id " + std::to_string(actorID));
    return nullptr;
}

Prop* CombatGame::Place(uint32_t propID, const FVector3& position, uint8_t attackGroup) {
    const PropRow* row = FindIn(tables.props, propID);
    if (!row) Logger::Error("no prop has the id " + std::to_string(propID));
    // Element is the kind for which ExcudeWorldNodeMalloc makes a Prop.
    auto* prop = world()->CreateNode<Prop>(EActorType::Element, row);
    if (!prop) return nullptr;

    prop->SetAttackGroup(attackGroup);
    prop->SetPosition(position);
    prop->EnableLogic(true);
    RequestModel(*prop, row->model);
    return prop;
}

AWorldNode* CombatGame::ExcudeWorldNodeMalloc(EActorType kind) {
    switch (kind) {
    case EActorType::Player: return Create<Hero>();
    case EActorType::Monster: return Create<Monster>();
    case EActorType::Element: return Create<Prop>();
    case EActorType::Summon: return Create<Summon>();
    case EActorType::Mecha: return Create<Mecha>();
    // Kinds without a class here, such as Projectile, are left to the base.
    default: return Base::ExcudeWorldNodeMalloc(kind);
    }
}

}
