/*
 * Feeds a list of player commands into a battle and reports them when they are sent and when they
 * are executed. Begin stores the commands and registers for the battle's callbacks. The send
 * callback then queues those that are due, with Latency added to the frame's time, and the execute
 * callback turns a frame back into a command.
 */
#include "battle/Relay.h"

#include "actor/Actor.h"
#include "battle/rules/BattleStepFrame.h"
#include "battle/rules/BattleSvrData.h"
#include "skill/SkillInformation.h"

#include <algorithm>

namespace morvane {

REGISTER(Relay)

void Relay::Begin(BattleWorld& battle, const std::vector<PlayerCommand>& commands) {
    m_vUnsent = commands;
    // Latest first, so that the earliest is at the back, where Send can pop it cheaply: 30, 10, 20
    // become 30, 20, 10. The order of commands with equal times is not fixed.
    std::ranges::sort(m_vUnsent, std::greater(), &PlayerCommand::frameTime);

    battle.GetLogic<BattleSvrData>()->SetStepFrame(static_cast<int>(EStepMode::Optimistic), 0);
    battle.RegisterCallback(this);
}

bool Relay::OnBattleWorldCallback(BattleWorld* pWorld, EBattleWorldCallbackType type, const UserData& takeData) {
    if (pWorld->IsOvered()) return false;

    if (type == EBattleWorldCallbackType::SendFrame) Send(*pWorld, *takeData.Get<FrameCommand>());
    if (type == EBattleWorldCallbackType::ExcudeFrame) Execute(*pWorld, takeData.Get<ExcudeFrameCommand>()->frameCmd);
    return false;
}

void Relay::Send(BattleWorld& battle, const FrameCommand& frame) {
    // A loop, since more than one command may have come due since the last frame.
    while (!m_vUnsent.empty() && m_vUnsent.back().frameTime <= frame.frameTime) {
        // Copied, because pop_back would leave a reference dangling.
        const PlayerCommand command = m_vUnsent.back();
        m_vUnsent.pop_back();

        const FrameCommand stamped{command.player, frame.frame, frame.frameTime, {0, command.slot, command.skill}};
        if (battle.GetLogic<BattleStepFrame>()->QueueFrame(frame.frameTime + Latency, stamped)) sent.Raise(command);
    }
}

void Relay::Execute(BattleWorld& battle, const FrameCommand& frame) {
    const PlayerCommand command{
        static_cast<int32_t>(frame.frameTime), static_cast<int32_t>(frame.userID), frame.data.data0, frame.data.data1};

    // Player 1 has team index 0, and any other player has 1. If the slot has no actor, the command
    // is still reported, with false.
    const Actor* hero = battle.GetTeamIndexActor(static_cast<uint8_t>(command.slot), command.player == 1 ? 0 : 1);
    SkillInformation* book = hero ? hero->GetSkill() : nullptr;
    executed.Raise(command, book && book->CanBtnSkill(static_cast<uint32_t>(command.skill), true, true));
}

}
