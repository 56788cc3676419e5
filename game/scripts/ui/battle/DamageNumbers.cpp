/*
 * Turns a battle's damage events into floating texts in two stages. OnBattleFrameDamage filters
 * the event, works out a place above the target's head and requests an instance, with a
 * DamageNumber in the request's user data. OnSpawned reads it back, writes and colours the text,
 * and starts it at a place that FreePlace finds clear of m_Flying, the list both share.
 */
#include "ui/battle/DamageNumbers.h"

#include "actor/Actor.h"
#include "engine/scene/Random.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/effects/motion/TweenEffecters.h"
#include "ui/UIKits.h"

#include <algorithm>

namespace morvane {

namespace {
struct DamageNumber {
    Vector3 place; // in the numbers' root
    int value = 0;
    bool isCritical = false, isOwnLoss = false, isGain = false;
};
}

// Returns the free place nearest to a number's own: beside the numbers in flight, or else above them. All rise at the
// same constant speed, so that they stay clear of each other.
Vector3 DamageNumbers::FreePlace(const Vector3& wanted, float width) const {
    constexpr float Height = 36, Step = 60;
    constexpr float Sides[] = {0, Step, -Step};

    const auto isTaken = [&](const Vector3& place) {
        // Texts 40 and 60 wide collide when their places are less than 50 apart in x and less than
        // 36 in y. Each entry is dereferenced, so m_Flying must hold no null here.
        return std::any_of(m_Flying.begin(), m_Flying.end(), [&](const Ref<BloodTweenEffecter>& other) {
            const Vector3 gap = other->GetPosition(true) - place;
            return std::abs(gap.y) < Height && std::abs(gap.x) < (other->pTex->PreferredWidth() + width) / 2;
        });
    };

    Vector3 place = wanted;
    // Tries the wanted place, then 60 to the right, 60 to the left, then 36 higher in the middle
    // (i = 3), and so on upwards.
    for (int i = 0; isTaken(place);) {
        ++i;
        place = wanted + Vector3{Sides[i % std::size(Sides)], static_cast<float>(i / std::size(Sides)) * Height, 0};
    }
    return place;
}

void DamageNumbers::OnBattleFrameDamage(const BattleDamage& battleDamage) {
    const Actor* target = battleDamage.pActor.Get();
    if (!target || !root || battleDamage.finalValue <= 0 || !battleDamage.CanPost(EDamagePostBit::PopText)) return;
    if (battleDamage.damageType == EDamageType::Sp) return;

    DamageNumber number{{}, battleDamage.finalValue, battleDamage.bCril, target->GetAttackGroup() == 0,
        !IsHarmful(battleDamage.damageType)};
    const float height = target->GetActorParameter()->GetModelHeight().ToFloat();
    const Vector3 head = static_cast<Vector3>(target->GetPosition()) + Vector3::Up * height;
    if (!UIKits::WorldPosToUIPos(head, false, number.place)) return;
    number.place = root->InverseTransformPoint(number.place);
    number.place.y += 80; // above the health bar

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/UI/DamageNumber.prefab", true);
    if (!request) return;
    request->pByParent = root.Get();
    // Only plain values travel with the request, so OnSpawned does not need the actor any more.
    request->userData0 = number;
    request->OnCallback = {this, &DamageNumbers::OnSpawned};
}

void DamageNumbers::OnSpawned(InstanceOperiaon& request) {
    constexpr Color Critical{1, 0.8f, 0.2f}, OwnLoss{1, 0.4f, 0.35f}, Gain{0.45f, 0.95f, 0.5f};

    auto* text = As<BloodTweenEffecter>(request.pPoolAble);
    if (!text || !text->pTex) return;

    const auto number = request.GetUserData<DamageNumber>(0);
    text->SetText((number.isGain ? "+" : "") + std::to_string(number.value) + (number.isCritical ? "!" : ""));
    // Gain outranks own loss, and own loss outranks critical: a critical 120 on an own hero reads
    // "120!" in the OwnLoss colour.
    text->SetColor(number.isGain ? Gain : number.isOwnLoss ? OwnLoss : number.isCritical ? Critical : Color::White);

    // This must come before FreePlace: it drops null entries, and also this text's own entry from
    // an earlier flight, which would otherwise block its new place.
    std::erase_if(m_Flying, [&](const auto& other) { return !other || !other->IsPlaying() || other == text; });
    const auto scatter = [](int range) { return static_cast<float>(thePresentationRandom.Range(-range, range + 1)); };
    const Vector3 start{scatter(text->nStartXRandomRange), scatter(text->nStartYRandomRange), 0};
    text->Play(FreePlace(number.place + start, text->pTex->PreferredWidth()));
    m_Flying.push_back(text);
}

}
