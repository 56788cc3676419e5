/*
 * Connects collectors and tween requests with the game's item tween manager, and supplies the
 * random values and icon copies for a flight. Collectors register by item id while enabled, and
 * ItemCollectUtil looks the manager up on each call and drops the call if there is none. ItemTween
 * keeps its copies in a list and reuses them for later flights.
 */
#include "ui/widgets/hud/ItemTween.h"

#include "engine/scene/Random.h"
#include "engine/scene/Transform.h"
#include "framework/module/ModuleManager.h"
#include "framework/module/UIHandle.h"
#include "startup/host/GameFramework.h"
#include "ui/UIKits.h"
#include "ui/widgets/list/ItemTemplates.h"

#include <cmath>

namespace morvane {

REGISTER(ItemTweenCollector)
REGISTER(ItemTween)

// ---- ItemCollectUtil

IItemTweenManager* ItemCollectUtil::getMgr() {
    const auto* game = ModuleManager::GetMainFramework<GameFramework>();
    return game ? game->itemTweenMgr() : nullptr;
}

void ItemCollectUtil::AddCollector(uint32_t itemId, ItemTweenCollector* collector) {
    if (IItemTweenManager* manager = getMgr()) manager->AddCollector(itemId, collector);
}

void ItemCollectUtil::RemoveCollector(uint32_t itemId, ItemTweenCollector* collector) {
    if (IItemTweenManager* manager = getMgr()) manager->RemoveCollector(itemId, collector);
}

void ItemCollectUtil::CreateTween(int itemId, int count, const Vector3& position, ItemTweenCollector* collector) {
    if (IItemTweenManager* manager = getMgr()) manager->CreateItem(itemId, count, position, collector);
}

// ---- ItemTweenCollector

void ItemTweenCollector::OnEnable() {
    if (ItemId >= 0) ItemCollectUtil::AddCollector(static_cast<uint32_t>(ItemId), this);
}

void ItemTweenCollector::OnDisable() {
    if (ItemId >= 0) ItemCollectUtil::RemoveCollector(static_cast<uint32_t>(ItemId), this);
}

void ItemTweenCollector::SetItemId(int id) {
    // OnDisable reads ItemId, so it must run before the id changes, or the old registration would
    // remain. A disabled collector only stores the id and registers in OnEnable.
    if (IsActiveAndEnabled()) OnDisable();
    ItemId = id;
    if (IsActiveAndEnabled()) OnEnable();
}

Vector3 ItemTweenCollector::GetPosition() const { return GetTransform().Position(); }

bool ItemTweenCollector::IsVisible() const {
    if (UIType == 0) return true;

    auto* panel = UIKits::CastGetUI<UIHandle>(false, UIType);
    return panel && panel->IsVisible() && !panel->IsMoveOut();
}

// ---- ItemTween

float ItemTween::RandomDuration() const { return thePresentationRandom.Range(MinDuration, MaxDuration); }

Vector3 ItemTween::RandomSpeed() const {
    const float speed = thePresentationRandom.Range(MinSpeed, MaxSpeed);
    const float angle = thePresentationRandom.Range(-Pi, Pi);
    const Vector3 scale = GetTransform().LossyScale();
    // The scale turns local units into world units: a speed of 100 at angle 0 and a scale of 0.01
    // gives (1, 0, 0).
    return {scale.x * speed * std::cos(angle), scale.y * speed * std::sin(angle), 0};
}

std::vector<UISerialized*> ItemTween::GetChildren(int count) {
    // Copies destroyed elsewhere leave empty references, which would otherwise count toward the
    // size below.
    std::erase_if(m_vList, [](const Ref<UISerialized>& icon) { return !icon; });
    const bool canAdd = IsUsableTemplate(Icon ? &Icon->Owner() : nullptr, Owner());
    while (canAdd && std::ssize(m_vList) < count)
        m_vList.push_back(CloneItem(Icon->Owner(), Owner()).Get<UISerialized>());

    for (size_t i = 0; i < m_vList.size(); ++i)
        if (m_vList[i]) m_vList[i]->Owner().SetActive(false);

    std::vector<UISerialized*> icons;
    // The list may be longer than `count` after a larger flight: with 8 copies and a count of 5,
    // the first 5 are returned, still inactive, and the rest wait for later.
    for (const Ref<UISerialized>& icon : m_vList)
        if (icon && std::ssize(icons) < count) icons.push_back(icon.Get());
    return icons;
}

}
