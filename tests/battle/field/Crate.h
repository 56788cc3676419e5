#pragma once

#include "../Spies.h"
#include "battle/actors/Prop.h"

namespace morvane {

// A prop that records its states, and has a death to play.
class Crate : public Prop {
    TYPE(Crate, Prop)
public:
    std::string states; // each followed by a blank, without repetitions

    bool PlayState(std::string_view state) override {
        const std::string entry = std::string(state) + " ";
        if (!states.ends_with(entry)) states += entry;
        return true;
    }
};
inline REGISTER(Crate)

// Makes crates for props, and has lanes that are 4 units apart.
class CrateGame : public SpyGame {
    TYPE(CrateGame, SpyGame)
public:
    AWorldNode* ExcudeWorldNodeMalloc(EActorType kind) override {
        return kind == EActorType::Element ? Create<Crate>() : SpyGame::ExcudeWorldNodeMalloc(kind);
    }
    bool RodeToPosX(int rode, FFloat& posX) override {
        posX = 4 * rode;
        return true;
    }
};
inline REGISTER(CrateGame)

struct CrateField : Battlefield {
    enum PropID : uint32_t { Chest = 301, Barrel = 302 };

    CrateField() : Battlefield(CrateGame::type) {}
    Crate& Put(PropID id, const FVector3& position) { return *As<Crate>(game.Place(id, position)); }
};

}
