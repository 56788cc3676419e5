#pragma once

#include "battle/CombatGame.h"

namespace morvane {

class AccountService;
class Presentation;
class RecordSender;
class SoundService;

// A game framework with the services that every screen and battle shares: content, agent trees, sound, quality tiers,
// render passes, themes, usage records and the SDKs. Their settings are the built-in resources that the host refers to.
class ServiceGame : public CombatGame {
    TYPE(ServiceGame, CombatGame)
public:
    AccountService* Account() const { return account.Get(); }
    Presentation& GetPresentation() const { return *presentation; }
    RecordSender* Records() const { return records.Get(); }

    IDSoundData GetSoundByID(uint32_t nId) override;
    void OnGameQuality(int level, AConfig* qualityConfig) override;

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
    void InnerUpdate(float fFrame) override;

private:
    Ref<Presentation> presentation;
    Ref<SoundService> sounds;
    Ref<AccountService> account;
    Ref<RecordSender> records;
};

}
