/*
 * Turns deaths and direct requests into pickups and carries each through its fall, landing, pick
 * and flight until it is counted. AddDrop stores drops by actor, OnWorldNodeStatus rolls them when
 * the actor dies, and CreateDrop rolls at once. Update then moves the listed items on by their
 * flags: bReady once an item is down, bPicked once it is taken. Game code runs between these
 * steps, so loops walk copies, and Refs are tested again after it.
 */
#include "battle/rules/level/ADropItemManager.h"

#include "actor/Actor.h"
#include "core/CommonUtility.h"
#include "engine/base/ForEachCopy.h"
#include "world/terrain/ATerrainManager.h"

// Any callback may create, pick or recycle items, including the one that it is called for.

namespace morvane {

REGISTER(ADropItemManager)

// ---- Life

ADropItemManager::~ADropItemManager() {
    // A Ref doesn't own its item, so the live ones are deleted here.
    for (const Ref<DropItem>& item : m_vDroped) delete item.Get();
}

void ADropItemManager::Awake() {
    m_fDropSpeed = DefaultDropSpeed;
    m_fBounceFalloff = DefaultFalloff;
}

void ADropItemManager::OnDestroy() {
    ClearData();
    m_vCallback.Clear();
}

// The callbacks stay registered, since they outlast a battle; OnDestroy clears them.
void ADropItemManager::Forget() {
    m_vDatas.Clear();
    m_vPicked.Clear();
    m_PlayerPosition = {};
    // The list is emptied before the loop, so the erase in Recycle can't disturb the iteration.
    for (const Ref<DropItem>& item : std::exchange(m_vDroped, {})) Recycle(*item);
}

void ADropItemManager::Recycle(DropItem& item) {
    // Does nothing for an item that isn't listed, as when Launch refuses one or Count has already
    // removed it.
    std::erase(m_vDroped, Ref<DropItem>(&item));
    item.Destroy();
    m_vRecycle.Return(item);
}

void ADropItemManager::Register(IDropItemManagerCB* callback) {
    if (callback) m_vCallback.Add(callback);
}

void ADropItemManager::Notify(void (IDropItemManagerCB::*method)(DropItem*), DropItem& item) {
    const Ref<DropItem> live = &item;
    m_vCallback.Each([&](IDropItemManagerCB& callback) {
        // Tested before each callback, as an earlier one may have recycled the item.
        if (live) (callback.*method)(&item);
    });
}

// ---- Dropping

static uint64_t DropKey(int id, EActorType type) {
    // The id fills the upper half and the type the lower: id 7 with type 2 gives
    // 0x0000000700000002. The sign bits of a negative id are shifted out, so it stays distinct
    // too.
    return static_cast<uint64_t>(id) << 32 | static_cast<uint32_t>(type);
}

void ADropItemManager::AddDrop(
    EActorType eType, int nId, uint32_t nDropId, const IContextData* pDropData, uint32_t nCount, int effectId) {
    if (nCount == 0) return;

    const uint64_t key = DropKey(nId, eType);
    // Checked before OnAddDrop, so the game's hook doesn't run for a duplicate.
    if (std::ranges::count(m_vDatas[key], nDropId, &DropData::nDropId) > 0) return;

    DropData drop{nDropId, pDropData, nullptr, nCount};
    OnAddDrop(drop, effectId);
    // The map is searched again because OnAddDrop may have changed it. A vetoed drop is stored as
    // well and keeps its id occupied; CreateDropItem skips it.
    m_vDatas[key].push_back(drop);
}

void ADropItemManager::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    const Ref<Actor> actor = status == EWorldNodeStatus::Killed ? As<Actor>(pNode) : nullptr;
    // A node killed with hp left drops nothing.
    if (!actor || actor->GetActorParameter()->GetRuntimeParam().hp > 0) return;

    const std::vector<DropData>* drops = m_vDatas.Find(DropKey(actor->GetInstanceID(), actor->GetActorType()));
    if (!drops) return;
    ForEachCopy(*drops, [&](const DropData& drop) {
        if (actor) CreateDropItem(drop, *actor, true);
    });
}

void ADropItemManager::CreateDrop(
    AWorldNode* pNode, uint32_t nDropId, const IContextData* pDropData, uint32_t nCount, int effectId, bool bAutoPick) {
    if (!pNode) return;

    DropData drop{nDropId, pDropData, nullptr, nCount};
    OnAddDrop(drop, effectId);
    CreateDropItem(drop, *pNode, bAutoPick);
}

void ADropItemManager::CreateDropItem(const DropData& drop, AWorldNode& dropper, bool bAutoPick) {
    if (!drop.pData) return;

    const Ref<AWorldNode> source = &dropper;
    const int sourceID = dropper.GetInstanceID();
    // Read before the rolls, because a callback may remove the dropper while items are still to
    // come.
    const auto position = static_cast<Vector3>(dropper.GetPosition());

    // Each roll asks the game anew: 3 rolls of 2 items each make 6 items, and a roll that yields
    // none doesn't stop the rest.
    for (uint32_t roll = 0; roll < drop.nCount; ++roll) {
        m_vTempPrams.clear();
        if (!OnDropItemWeightAdjust(drop, m_vTempPrams)) continue;

        // The list is a shared member, which a callback that creates another drop would clear, so
        // a copy is walked.
        ForEachCopy(m_vTempPrams, [&](const ItemParam& param) {
            DropItem& item = m_vRecycle.Take();
            item.Clear();
            item.nGUID = sourceID;
            item.pDropBy = source;
            item.bAutoPick = bAutoPick;
            item.SetPosition(position);
            Launch(item, drop, param);
        });
    }
}

void ADropItemManager::Launch(DropItem& item, const DropData& drop, const ItemParam& param) {
    item.nDropId = drop.nDropId;
    item.pData = drop.pData;
    item.nCount = param.nCount;
    item.fPower = param.fPower;
    item.bGoldStat = param.isGold;
    item.bScoreStat = param.isScore;
    // Comes before the hook, which can then use the ground's point and normal.
    FindGround(item);

    log::Guard(Type().name, [&] { OnDropItemEffectParamFill(drop, param, &item); });
    Notify(&IDropItemManagerCB::OnCreateDropItem, item);

    // The hook or a callback can refuse the item by clearing pData. It is listed only now, so a
    // pick of all items made from those calls passes it by.
    if (item.pData) m_vDroped.push_back(&item);
    else Recycle(item);
}

void ADropItemManager::FindGround(DropItem& item) const {
    FVector3 point, normal;
    const bool isFound =
        ATerrainManager::FindGround(GetFramework(), item.GetPosition(), 0, point, normal) == EPhyTerrain::Hit;
    // Without a hit, the launch point serves as level ground, so the item still lands.
    item.terrain = isFound ? static_cast<Vector3>(point) : item.GetPosition();
    item.terrainUp = isFound ? static_cast<Vector3>(normal) : Vector3::Up;
}

// ---- The frame

void ADropItemManager::Update(float fFrame) {
    if (fFrame <= 0) return;
    ForEachCopy(m_vDroped, [&](const Ref<DropItem>& item) {
        if (item) UpdateItem(*item, fFrame);
    });
}

void ADropItemManager::UpdateItem(DropItem& item, float dt) {
    // The order matters: a destroyed item goes back uncounted, and one picked in the air must land
    // before it waits, flies and is counted.
    if (item.IsDestroy()) return Recycle(item);
    if (!item.bReady) return Fall(item, dt);
    if (!item.bPicked) return;

    if (item.dropIdle > 0) item.dropIdle -= dt;
    else if (item.fPickFinishDelta > 0) FlyToPlayer(item, dt);
    else Count(item);
}

void ADropItemManager::Fall(DropItem& item, float dt) {
    Vector3& speed = item.vSpeed;
    speed.y -= (CommonUtility::GTRAVITY_VALUE * dt).ToFloat();

    // The vertical speed acts along the ground's normal, so items bounce away from a slope, while
    // x and z keep to the world's axes.
    const Vector3 velocity = Vector3::Right * speed.x + item.terrainUp * speed.y + Vector3::Forward * speed.z;
    item.SetPosition(item.GetPosition() + velocity * dt * std::max(1.0f, m_fDropSpeed));
    if (!item.IsTerrainBelow()) return;

    item.SetPosition(item.ProjectileTerrain(item.GetPosition()));
    // A rising item is only lifted onto the ground, so that one launched from below it uses up no
    // bounce.
    if (speed.y >= 0) return;

    // With a count of 2 and a falloff of 0.5, an item that hits at 8 rises at 4, bounces once more
    // and lands at the third touch. The falloff slows x and z too.
    if (item.nBounceCount-- > 0) speed = Vector3(speed.x, -speed.y, speed.z) * m_fBounceFalloff;
    else Land(item);
}

static void StartPick(DropItem& item) {
    constexpr float DefaultDuration = 2.5f;
    // FlyToPlayer divides by the duration, so it must be above zero.
    if (item.fPickFinishDuration <= 0) item.fPickFinishDuration = DefaultDuration;
    item.fPickFinishDelta = item.fPickFinishDuration;
    item.bPicked = true;
}

void ADropItemManager::Land(DropItem& item) {
    const Ref<DropItem> live = &item;
    // Set before the callbacks, so that PickDropItem called from one leaves the item alone.
    item.bReady = true;
    Notify(&IDropItemManagerCB::OnReadyToPick, item);
    if (live && item.bAutoPick) StartPick(item);
}

// ---- Picking

void ADropItemManager::UpdatePlayerPosition(const Vector3& vPosition, Actor* pActor) {
    constexpr float DefaultHeight = 2;
    // Copied because the callbacks run by the loop may change what the reference points to.
    const Vector3 position = vPosition;
    m_PlayerPosition = position + Vector3::Up * (pActor ? pActor->GetModelHeight().ToFloat() * 0.5f : DefaultHeight);

    const Ref<Actor> picker = pActor;
    ForEachCopy(m_vDroped, [&](const Ref<DropItem>& item) { PickDropItem(item.Get(), position, picker.Get(), true); });
}

bool ADropItemManager::PickDropItem(DropItem* pDrop, const Vector3& vPosition, Actor* pActor, bool bCheckDis) {
    if (!pDrop) return false;
    if (pDrop->bPicked || pDrop->bReady) return true;
    // The distance is compared squared, so an fPickDistance of 9 reaches 3 units. Items with
    // bAutoPick are taken from anywhere.
    if (bCheckDis && !pDrop->bAutoPick && SquaredLength(pDrop->GetPosition() - vPosition) > pDrop->fPickDistance)
        return false;

    StartPick(*pDrop);
    pDrop->pPickBy = pActor;
    // An item at rest can fly at once; a moving one becomes ready when it lands.
    pDrop->bReady = pDrop->vSpeed == Vector3();
    if (pDrop->pickType == EPickType::CloseToPick) pDrop->dropIdle = 0;

    if (pDrop->bReady) Notify(&IDropItemManagerCB::OnReadyToPick, *pDrop);
    return true;
}

Vector3 ADropItemManager::GetPickTarget(const DropItem& item) const {
    // The slot is looked up in each frame, so the item follows a moving picker. Without a picker
    // or slot it heads for the last player position.
    const Transform* slot =
        item.pPickBy && !item.pickSlot.empty() ? item.pPickBy->FindBindSlot(item.pickSlot) : nullptr;
    return slot ? slot->Position() : m_PlayerPosition;
}

void ADropItemManager::FlyToPlayer(DropItem& item, float dt) {
    item.fPickFinishDelta -= dt;
    if (item.pickType == EPickType::FlyUI) {
        const Ref<DropItem> live = &item;
        bool isFlying = false;
        log::Guard(Type().name, [&] { isFlying = OnDraopFlyUIEffect(&item); });
        // Ends the flight early. The countdown above runs for this type too, so it ends at the
        // latest when the time is used up.
        if (live && (!isFlying || item.bIsReachedUI)) item.fPickFinishDelta = 0;
        return;
    }

    const float left = item.fPickFinishDelta / item.fPickFinishDuration; // from 1 down to 0
    Vector3 target = GetPickTarget(item);
    bool hasArrived = left <= 0;

    if (item.pickType == EPickType::CircleRound) {
        constexpr float Turns = 3, Radius = 5, Height = 3, LeastHeight = 0.2f, Reach = 0.1f; // Reach is squared
        const float angle = 2 * Pi * Turns * left;
        // The target spirals inward: at half time it is 2.5 out and 1.7 up, after one and a half
        // of the three turns.
        target = target + item.terrainUp * (Height * left + LeastHeight) +
            Vector3(std::cos(angle), 0, std::sin(angle)) * (Radius * left);
        // Replaces the test of time, so the item may arrive early. If it never comes this close,
        // UpdateItem still counts it once the time is up.
        hasArrived = SquaredLength(target - item.GetPosition()) < Reach;
    }

    if (hasArrived) item.fPickFinishDelta = 0;
    // Blends from the current position, not the start, so the item speeds up: it covers a quarter
    // of the remaining way at 0.75 left and three quarters at 0.25.
    item.SetPosition(target * (1 - left) + item.GetPosition() * left);
    item.SetScale(Vector3::One * (left + (1 - left) * item.pickScale));
}

// The item leaves the list first, so that no callback can have it counted again.
void ADropItemManager::Count(DropItem& item) {
    std::erase(m_vDroped, Ref<DropItem>(&item));
    m_vPicked[item.nDropId] += item.nCount;
    Notify(&IDropItemManagerCB::OnPickedDrop, item);
    // Comes after the callbacks, which still need to read the item.
    Recycle(item);
}

void ADropItemManager::ForceQuickPickDrops() {
    ForEachCopy(m_vDroped, [&](const Ref<DropItem>& item) {
        // Falling and unpicked items count too. A destroyed one is left for Update to recycle.
        if (item && !item->IsDestroy()) Count(*item);
    });
}

}
