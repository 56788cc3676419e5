#include "battle/CombatGame.h"

#include "battle/combat/BattleDamager.h"
#include "battle/Kinds.h"
#include "battle/Rules.h"
#include "battle/rules/config/DamageCoefficientParams.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/team/BattlePlayers.h"
#include "engine/base/FindIn.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "world/World.h"

namespace morvane {

REGISTER(CombatGame)

bool CombatGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!Base::OnAwake(plusSetting)) return false;

    RegisterModule<Rules>();
    m_pBattleWorld = RegisterModule<BattleWorld>(); // last, so that it sees what the others have done in a frame
    return true;
}

bool CombatGame::LoadRules() {
    ConfigUtil::ConstDef1 = 0.95f;
    ConfigUtil::ConstDef2 = 1.05f;

    const Asset* asset = FileSystemUtil::LoadAsset("Assets/Datas/Config/Coefficients.asset", false, true, false);
    const auto* coefficients = asset ? asset->GetOrigin<DamageCoefficientParams>() : nullptr;
    if (!coefficients) {
        Logger::Error("cannot load the damage coefficients");
        return false;
    }

    coefficients->Refresh(); // the asset may have been loaded already
    return tables.Load("Assets/Datas/Config/Battle.json");
}

// ---- Battles

void CombatGame::OpenBattle(uint32_t seed) {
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
    world()->SetLimitZoom({-HalfField, 0, -HalfField}, {HalfField, 0, HalfField});
    Battle().Start();
    Battle().Active(true);
}

void CombatGame::EndBattle() {
    Battle().Exit();
    world()->ClearWorld();
}

// ---- Actors

Actor* CombatGame::Spawn(uint32_t actorID, const FVector3& position, uint8_t attackGroup) {
    if (const ActorRow* row = FindIn(tables.actors, actorID)) return Spawn(*row, position, attackGroup, row->kind);

    Logger::Error("no actor has the id " + std::to_string(actorID));
    return nullptr;
}

AWorldNode* CombatGame::ExcudeWorldNodeMalloc(EActorType kind) {
    switch (kind) {
    case EActorType::Player: return Create<Hero>();
    case EActorType::Monster: return Create<Monster>();
    case EActorType::Summon: return Create<Summon>();
    case EActorType::Mecha: return Create<Mecha>();
    default: return Base::ExcudeWorldNodeMalloc(kind);
    }
}

}
