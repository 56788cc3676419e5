/*
 * Sets up and drives a crowd fight between pairs of animated fighters. The constructor loads the
 * tables, graphs and models' paths once, Begin builds the field and starts the fight, and Act
 * gives orders to the fighters that are free. The caller runs the game between calls of Act, and
 * may call Begin again for a new fight. All methods rely on the order of the actor list: heroes
 * have even indices, and each one's ogre follows it directly.
 */
#pragma once

#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actor/Actor.h"
#include "AddGraph.h"
#include "battle/CombatGame.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "skill/Skill.h"
#include "SmallGame.h"
#include "world/World.h"

#include <stdexcept>

namespace morvane {

// Animated heroes and ogres with the graphs and projectiles of examples/projectiles. Each attacks whenever it is idle.
// For tests and benchmarks.
class Melee {
public:
    // Must stay before the battle reference, which is initialised from it, as members are set up
    // in the order of their declaration.
    SmallGame game;
    CombatGame& battle = game.Framework<CombatGame>();
    // Plain pointers to actors that the battle spawns. They are dropped whenever Begin ends the
    // battle.
    std::vector<Actor*> actors;

    explicit Melee(const std::string& folder) : game(folder, "game/content", CombatGame::type) {
        game.files->SetCapability(1000, 1000, 60);
        Require(battle.tables.Read(Text("Tables")));

        for (auto [row, graph, figure] : {std::tuple{&m_Hero, "Hero", "Archer"}, {&m_Ogre, "Ogre", "Ogre"}}) {
            row->graph = graph;
            row->model = std::string("Assets/Battle/Figures/") + figure + ".prefab";
            row->attributes.MaxHp = 1e6f;

            AddGraphFromJson(graph, Text(graph));
        }
    }

    // Clears the world, and sets up pairs of a hero and an ogre, face to face, on a grid of that spacing.
    void Begin(int pairs, int spacing, uint32_t seed) {
        // The battle ends before the skills are freed, because attack states were started with
        // plain pointers to them.
        battle.EndBattle();
        actors.clear();
        m_vSkills.clear();

        for (int i = 0; i < pairs; ++i) {
            // Six pairs make a row. With a spacing of 4, pair 7 stands at x = 7 % 6 * 4 = 4 and z
            // = 7 / 6 * 4 = 4; the integer division has to come before the product.
            const FVector3 place(i % 6 * spacing, 0, i / 6 * spacing);
            actors.push_back(battle.Spawn(m_Hero, place, 0));
            actors.push_back(battle.Spawn(m_Ogre, place + FVector3(0.5f, 0, 1.6f), 1));
            actors.back()->SetDirectionImmediately(FVector3::back);

            Skill& skill = *m_vSkills.emplace_back(Create<Skill>());
            skill.SetLockHitType(ELockHitType::Enemy, 30, 1);
            skill.AddLockCondition(ELockHitCondition::Random);
        }

        // Models come sooner from their pool than from their file, so the fight starts its states again.
        game.Run(20);
        battle.BeginBattle(seed);
        for (Actor* actor : actors) actor->StartActionByType(EActionStateType::Idle, 0, 1, true);
    }

    void Act() {
        for (size_t i = 0; i < actors.size(); ++i) {
            Actor& actor = *actors[i];
            const bool isHero = i % 2 == 0;
            // An actor that is busy or held by another gets no orders. One that is holding
            // somebody throws first, and attacks in a later call.
            if (actor.GetCurrentActionStateType() != EActionStateType::Idle || actor.IsGrabbed()) continue;
            if (actor.IsGrabing()) {
                actor.GrabThrow();
                continue;
            }

            // Flipping the lowest bit of the index gives the opponent: 0 and 1 face each other,
            // then 2 and 3.
            const FVector3 way = (actors[i ^ 1]->GetPosition() - actor.GetPosition()) * FVector3::zZero;
            actor.SetDirection(way);
            // Only ogres walk, and only while more than 2 away, since 4 is the squared distance.
            // They start closer than that: 0.5 and 1.6 give at most 2.81. In reach, the speed is
            // set back to zero, or the ogre would keep sliding.
            if (!isHero && way.sqrMagnitude() > 4) actor.SetSpeedXZ(way.normalized() * 3);
            else if (!isHero) actor.SetSpeedXZ({});
            // Draws from the battle, not from a generator of its own. An actor that fails the draw
            // stays idle and tries again in the next call.
            if (!battle.CheckerRandom(0.2f)) continue;

            const int tag = isHero ? battle.GetRamdom(1, 5) : 1;
            actor.StartActionByTag(
                EActionStateType::AttackGround, tag, 0, 1, true, isHero ? m_vSkills[i / 2].get() : nullptr);
        }
    }

private:
    // The path is relative, so programs that use this class must start in the directory that holds
    // examples. A missing file ends in an exception.
    static std::string Text(const std::string& name) {
        return ReadFileOrThrow("examples/projectiles/" + name + ".json");
    }
    static void Require(bool isRead) {
        if (!isRead) throw std::runtime_error("cannot read examples/projectiles");
    }

    ActorRow m_Hero, m_Ogre;
    // One skill for each pair, used by its hero. They are held by pointer so that their addresses
    // stay the same while the vector grows.
    std::vector<std::unique_ptr<Skill>> m_vSkills;
};

}
