#pragma once

#include "battle/rules/BattleWorld.h"
#include "framework/module/AModule.h"

namespace morvane {

struct FrameCommand;

// What one player tells one of the heroes, or the team, to do.
struct PlayerCommand {
    static constexpr int32_t Steer = 0; // in place of a skill: the team runs in `lane`

    int32_t frameTime = 0; // the server frame in which it is sent; there are 50 in a second
    int32_t player = 1;    // player 1 commands attack group 0, player 2 group 1
    int32_t slot = 0;      // the hero's place in the team
    int32_t skill = 0;
    int32_t lane = 0; // -1, 0 or 1, along x
    FIELDS(frameTime, player, slot, skill, lane)
};

// The sample's transport. It stands where a network would: it takes each command when it is due, and has every client
// execute it a few server frames later.
class Relay : public AModule, public IBattleWorldCallback {
    TYPE(Relay, AModule)
public:
    static constexpr int Latency = 3; // server frames

    Event<const PlayerCommand&> sent;
    Event<const PlayerCommand&, bool> executed; // true if the hero has taken it

    void Awake() override {}
    void OnDestroy() override {}

    void Begin(BattleWorld& battle, const std::vector<PlayerCommand>& commands); // after the battle's Init
    void Post(PlayerCommand command); // sends it in the next server frame, whatever its frameTime
    bool OnBattleWorldCallback(BattleWorld* pWorld, EBattleWorldCallbackType type, const UserData& takeData) override;

private:
    void Send(BattleWorld& battle, const FrameCommand& frame);
    void Execute(BattleWorld& battle, const FrameCommand& frame);

    std::vector<PlayerCommand> m_vUnsent; // the next one is last
};

}
