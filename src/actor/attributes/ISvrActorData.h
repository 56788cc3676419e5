#pragma once

#include "core/IContextData.h"
#include "core/UserData.h"

#include <vector>

namespace morvane {

struct SlotAvatar;

// An actor as the server describes it. The game implements it; see ActorParameter::SetSvrData.
struct ISvrActorData {
    virtual ~ISvrActorData() = default;

    virtual uint32_t GetConfigID() const = 0;
    virtual int64_t GetGUID() const = 0;
    virtual uint16_t GetLevel() const = 0;
    virtual void SetExternLevel(uint16_t level, bool bAmount) = 0; // `bAmount` adds instead of replacing
    virtual uint16_t GetExternLevel() const = 0;
    virtual uint8_t GetCareerID() const = 0;
    virtual const IContextData* GetContextData() const = 0;
    virtual uint32_t GetWeight() const = 0;
    virtual uint32_t GetBWeight() const = 0;
    virtual const std::vector<UserData>* GetSkills() const = 0;        // the game's own records; may be null
    virtual const std::vector<SlotAvatar>* GetSlotAvatars() const = 0; // null: those of the action graph
};

}
