/*
 * Holds the players' commands until they are due and feeds them through the battle's frame queue.
 * At each server frame to be sent, Send takes the due commands off the list and queues them
 * Latency frames ahead. When the battle executes such a frame, Execute rebuilds the command and
 * moves the team or presses a hero's skill. The two events report both ends of that path.
 */
#include "battle/campaign/Relay.h"

#include "actor/Actor.h"
#include "battle/rules/BattleStepFrame.h"
#include "battle/rules/BattleSvrData.h"
#include "battle/rules/config/TeamFormationData.h"
#include "battle/rules/team/BattlePlayers.h"
#include "skill/SkillInformation.h"

#include <algorithm>

namespace morvane {

REGISTER(Relay)

void Relay::Begin(BattleWorld& battle, const std::vector<PlayerCommand>& commands) {
    m_vUnsent = commands;
    // In descending order the next command due is at the back, where Send can pop it cheaply.
    // Commands with equal times may change places.
    std::ranges::sort(m_vUnsent, std::greater(), &PlayerCommand::frameTime);

    battle.GetLogic<BattleSvrData>()->SetStepFrame(static_cast<int>(EStepMode::Optimistic), 0);
    battle.RegisterCallback(this);
}

void Relay::Post(PlayerCommand command) {
    // The commands of one server frame do not keep their order, so of the steering that has piled up during a cut
    // scene only the last may be sent.
    if (command.skill == PlayerCommand::Steer)
        std::erase_if(m_vUnsent, [&](const PlayerCommand& other) {
            // A time of 0 marks what Post has added, so steering planned for a later frame stays
            // in the list.
            return other.frameTime == 0 && other.player == command.player && other.skill == PlayerCommand::Steer;
        });

    command.frameTime = 0;
    // Zero is due in any frame, so at the back it keeps the descending order that Send relies on.
    m_vUnsent.push_back(command);
}

bool Relay::OnBattleWorldCallback(BattleWorld* pWorld, EBattleWorldCallbackType type, const UserData& takeData) {
    if (pWorld->IsOvered()) return false;

    if (type == EBattleWorldCallbackType::SendFrame) Send(*pWorld, *takeData.Get<FrameCommand>());
    if (type == EBattleWorldCallbackType::ExcudeFrame) Execute(*pWorld, takeData.Get<ExcudeFrameCommand>()->frameCmd);
    return false;
}

void Relay::Send(BattleWorld& battle, const FrameCommand& frame) {
    // With times 100, 50, 50 in the list, frame 50 takes the last two and stops at 100. Comparing
    // with <= also catches times that were passed over.
    while (!m_vUnsent.empty() && m_vUnsent.back().frameTime <= frame.frameTime) {
        PlayerCommand command = m_vUnsent.back();
        m_vUnsent.pop_back();
        command.frameTime = static_cast<int32_t>(frame.frameTime);

        const FrameCommand stamped{
            command.player, frame.frame, frame.frameTime, {0, command.slot, command.skill, command.lane}};
        // A command sent in frame 50 is queued for frame 53. One that is not accepted has already
        // left the list and raises no event.
        if (battle.GetLogic<BattleStepFrame>()->QueueFrame(frame.frameTime + Latency, stamped)) sent.Raise(command);
    }
}

// Only the team of a level has a road to steer on.
static bool SteerTeam(BattleWorld& battle, int lane) {
    constexpr int LaneWidth = 2;
    if (battle.IsPvpMode()) return false;

    BattleActorTeam& team = battle.GetLogic<BattlePlayers>()->GetTeam();
    // The places are worked out from the formation's offsets, not from the current places, so
    // repeated steering does not add up. Lane 1 shifts by 2 along x, and lane 5 is clamped to the
    // same.
    const FVector3 shift(std::clamp(lane, -1, 1) * LaneWidth, 0, 0);
    for (int slot = 0; slot < team.GetTeamLimit(); ++slot)
        team.SetTeamPosition(slot, FVector3(TeamFormationData::GetOffset(slot)) + shift);
    return true;
}

void Relay::Execute(BattleWorld& battle, const FrameCommand& frame) {
    // Slot, skill and lane are read back as Send packed them; change both places together.
    const PlayerCommand command{static_cast<int32_t>(frame.frameTime), static_cast<int32_t>(frame.userID),
        frame.data.data0, frame.data.data1, frame.data.data2};
    if (command.skill == PlayerCommand::Steer) return executed.Raise(command, SteerTeam(battle, command.lane));

    const Actor* hero = battle.GetTeamIndexActor(static_cast<uint8_t>(command.slot), command.player == 1 ? 0 : 1);
    SkillInformation* book = hero ? hero->GetSkill() : nullptr;
    // An empty place in the team, or a hero without skills, counts as a refusal.
    executed.Raise(command, book && book->CanBtnSkill(static_cast<uint32_t>(command.skill), true, true));
}

}
