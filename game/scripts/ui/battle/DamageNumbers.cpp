#include "ui/battle/DamageNumbers.h"

#include "actor/Actor.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Random.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/effects/motion/TweenEffecters.h"
#include "ui/UIKits.h"

namespace morvane {

namespace {
struct DamageNumber {
    Vector3 place; // in the UI's root
    int value = 0;
    bool isCritical = false, isOwnLoss = false;
};
}

// Returns how far above its target's head a number begins. Numbers that follow each other closely stand in rows, so
// that each can be read.
float DamageNumbers::NextRow() {
    constexpr double Moment = 0.6; // seconds
    constexpr int Rows = 6;
    constexpr float Height = 36;

    const double now = theClock.time;
    m_nRow = now - m_fLast < Moment ? (m_nRow + 1) % Rows : 0;
    m_fLast = now;
    return static_cast<float>(m_nRow) * Height;
}

void DamageNumbers::OnBattleFrameDamage(const BattleDamage& battleDamage) {
    const Actor* target = battleDamage.pActor.Get();
    if (!target || battleDamage.finalValue <= 0 || !battleDamage.CanPost(EDamagePostBit::PopText)) return;

    DamageNumber number{{}, battleDamage.finalValue, battleDamage.bCril, target->GetAttackGroup() == 0};
    const float height = target->GetActorParameter()->GetModelHeight().ToFloat();
    const Vector3 head = static_cast<Vector3>(target->GetPosition()) + Vector3::Up * height;
    if (!UIKits::WorldPosToUIPos(head, true, number.place)) return;
    number.place.y += NextRow();

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/UI/DamageNumber.prefab", true);
    if (!request) return;
    request->pByParent = UIKits::GetAutoUIRoot();
    request->userData0 = number;
    request->OnCallback = {this, &DamageNumbers::OnSpawned};
}

void DamageNumbers::OnSpawned(InstanceOperiaon& request) {
    constexpr Color Critical{1, 0.8f, 0.2f}, OwnLoss{1, 0.4f, 0.35f};

    auto* text = As<BloodTweenEffecter>(request.pPoolAble);
    if (!text) return;

    const auto number = request.GetUserData<DamageNumber>(0);
    text->SetText(std::to_string(number.value) + (number.isCritical ? "!" : ""));
    text->SetColor(number.isOwnLoss ? OwnLoss : number.isCritical ? Critical : Color::White);

    const auto scatter = [](int range) { return static_cast<float>(thePresentationRandom.Range(-range, range + 1)); };
    text->Play(number.place + Vector3{scatter(text->nStartXRandomRange), scatter(text->nStartYRandomRange), 0});
    text->SetRuntimeEndPos({scatter(text->nRandomRange), 0, 0}, true);
}

}
