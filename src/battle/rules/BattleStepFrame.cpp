#include "battle/rules/BattleStepFrame.h"

#include "battle/rules/BattleSvrData.h"
#include "engine/scene/Clock.h"
#include "framework/module/AFramework.h"

#include <algorithm>
#include <tuple>

namespace morvane {

REGISTER(BattleStepFrame)

int FrameCommand::CompareTo(int, const FrameCommand& other) const {
    const auto order =
        std::tie(frame, frameTime, data.type) <=> std::tie(other.frame, other.frameTime, other.data.type);
    return (order > 0) - (order < 0);
}

void BattleStepFrame::OnStart() {
    m_bBegin = true;
    m_lSvrFrameTime = m_lClosedTime = 0;

    if (const BattleSvrData* server = GetLogic<BattleSvrData>()) {
        m_nFrameInterval = server->GetStepFrameInterval();
        m_nMode = static_cast<EStepMode>(server->GetStepFrameMode());
    }
}

void BattleStepFrame::OnExit() {
    m_bBegin = false;
    m_SendFrame = m_lSvrFrameTime = m_lClosedTime = 0;
    m_mFrame.clear();
}

void BattleStepFrame::InnerUpdate(FFloat fFrameTime) {
    // A pause ends at the same place between two fixed steps, or the commands of a replay could come a frame later.
    if (fFrameTime > 0) m_fSinceFixedStep = theClock.time - theClock.fixedTime;
    else if (m_bBegin) theClock.fixedTime = theClock.time - m_fSinceFixedStep;

    const AFramework* framework = GetFrameWork();
    if (m_bBegin && framework && framework->GetFrameCount() % PingPeriod == 0)
        DoCallback(EBattleWorldCallbackType::StepFramePing);
}

bool BattleStepFrame::QueueFrame(int64_t frameTime, const FrameCommand& command) {
    if (frameTime <= m_lClosedTime) return false;

    // The order of CompareTo, with its ties broken by everything else.
    auto key = [](const Queued& queued) {
        const FrameCommand& c = queued.command;
        return std::tie(queued.frameTime, c.frame, c.frameTime, c.data.type, c.userID, c.data.data0, c.data.data1,
            c.data.data2, c.data.data3);
    };
    const Queued queued{frameTime, command};
    m_mFrame.insert(std::ranges::lower_bound(m_mFrame, key(queued), std::greater(), key), queued);
    return true;
}

// A pause counts no server frames, or the commands of a replay would come too early after it.
void BattleStepFrame::FixedUpdate(float) {
    if (!m_bBegin || IsBattlePause() || GetFrameWork()->IsPause()) return;

    const int64_t now = ++m_lSvrFrameTime;
    if (m_nMode == EStepMode::Optimistic) SendFrame(false);
    else if (m_nFrameInterval != 0 && now % m_nFrameInterval == 0) SendFrame(true);

    // A callback that exits the battle resets the time, which ends the loop.
    m_lClosedTime = m_lSvrFrameTime;
    while (!m_mFrame.empty() && m_mFrame.back().frameTime <= m_lSvrFrameTime) {
        const FrameCommand command = m_mFrame.back().command;
        m_mFrame.pop_back();
        DoCallback(EBattleWorldCallbackType::ExcudeFrame, ExcudeFrameCommand(command.userID, command));
    }
}

void BattleStepFrame::SendFrame(bool bCheck) {
    if (bCheck && m_SendFrame >= LocalFrame) return;

    ++m_SendFrame;
    const UserData frame = m_Sent.Refill(FrameCommand{0, LocalFrame, m_lSvrFrameTime, {}});
    DoCallback(EBattleWorldCallbackType::SendFrame, frame);
}

}
