#pragma once

#include "battle/rules/ABattleLogic.h"
#include "world/SvrSyncData.h"

namespace morvane {

enum class EStepMode : int32_t {
    LockStep = 0,   // sends the local frame once, at the first full interval
    Optimistic = 1, // sends in every fixed step
};

// What one player does at one server frame.
struct FrameCommand {
    int64_t userID = 0, frame = 0, frameTime = 0;
    SvrSyncData data;

    int CompareTo(int type, const FrameCommand& other) const; // orders by frame, frame time and the data's type
    void Destroy() {}
};

struct ExcudeFrameCommand {
    int64_t userID = 0;
    FrameCommand frameCmd;

    ExcudeFrameCommand() = default;
    ExcudeFrameCommand(int64_t userID, const FrameCommand& frameCmd) : userID(userID), frameCmd(frameCmd) {}
    void Destroy() {}
};

// Paces the exchange of commands with a server. Each fixed step is one server frame: it raises SendFrame, as the mode
// says, and then ExcudeFrame for each command that the game's transport has queued for that frame.
class BattleStepFrame : public ABattleLogic, public IFixedUpdate {
    TYPE(BattleStepFrame, ABattleLogic)
public:
    // Returns false if that server frame has passed. The commands of one frame run in an order that does not depend on
    // their arrival.
    [[nodiscard]] bool QueueFrame(int64_t frameTime, const FrameCommand& command);
    void SendFrame(bool bCheck); // `bCheck`: only if the local frame has not been sent yet
    void FixedUpdate(float fFrameTime) override;

protected:
    void OnAwake() override { OnExit(); }
    void OnStart() override;
    void OnExit() override;
    void InnerUpdate(FFloat fFrameTime) override;

private:
    static constexpr int PingPeriod = 30; // rendered frames
    static constexpr int64_t LocalFrame = 1;

    struct Queued {
        int64_t frameTime;
        FrameCommand command;
    };

    EStepMode m_nMode = EStepMode::Optimistic;
    int m_nFrameInterval = 0;
    bool m_bBegin = false;
    int64_t m_SendFrame = 0, m_lSvrFrameTime = 0;
    int64_t m_lClosedTime = 0;    // the last server frame that takes no more commands
    double m_fSinceFixedStep = 0; // seconds, in the last frame in which the battle went on
    std::vector<Queued> m_mFrame; // the next to run is last
    UserData m_Sent;              // a member only so that its allocation is reused
};

}
