/*
 * Lists the enabled banks and finds events by path through an index that points into each bank's
 * events.
 */
#include "engine/audio/SoundBank.h"

#include "engine/base/FindIn.h"

namespace engine {

REGISTER(SoundBank)

static std::vector<Ref<SoundBank>> loadedBanks;

void SoundBank::OnEnable() {
    eventsByPath.clear();
    for (const SoundEvent& event : events) eventsByPath.emplace(event.path, &event);

    // Enabling a bank again moves it to the front.
    std::erase_if(loadedBanks, [this](const Ref<SoundBank>& bank) { return !bank || bank.Get() == this; });
    loadedBanks.insert(loadedBanks.begin(), this);
}

const SoundEvent* SoundBank::FindEvent(std::string_view path, SoundBank*& bank) {
    for (const Ref<SoundBank>& loaded : loadedBanks) {
        // Stays set after a failed search, which tells CreateInstance that banks are loaded.
        bank = loaded.Get();
        if (auto* event = bank ? FindIn(bank->eventsByPath, path) : nullptr) return *event;
    }
    return nullptr;
}

}
