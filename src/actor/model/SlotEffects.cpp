/*
 * Keeps the records of effects bound to an actor's slots, from the request for an instance to its
 * recycling. The lists own their records through holders, so dropping an entry also recycles its
 * instance. Update first frees the records that are finished and then places the others, at the
 * slot's transform or, failing that, by the actor's own position. A record may exist before its
 * instance; until then Place passes over it. Recycling, stance switches and actions can call back
 * into this class, so records leave their list before they are freed.
 */
#include "actor/model/SlotEffects.h"

#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/model/EffectPlacement.h"
#include "engine/base/Assign.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/BaseConfig.h"

namespace morvane {

// Frees the records that match. Each leaves the list first, because recycling its instance calls other code.
template<class List, class Matches> static void FreeRecords(List& records, Matches matches) {
    // Index and size are read afresh on every pass, so no iterator is held while recycling may
    // change the list.
    for (size_t i = 0; i < records.size();) {
        if (!matches(*records[i])) {
            ++i;
            continue;
        }
        // The holder frees the record at the end of this pass, after the erase. The index stays,
        // because the next record has moved into the gap: if record 1 of three matches, the former
        // record 2 is tested at index 1.
        auto freed = std::move(records[i]);
        records.erase(records.begin() + static_cast<ptrdiff_t>(i));
    }
}

static void Park(SoltParticle& record) {
    record.bSpawnTransfrom = true; // it comes back even without the Position bit
    if (record.particle) record.particle->SetPosition(BaseConfig::INVAILD_POS);
}

// Returns whether the record's time is up.
static bool CountDown(SoltParticle& record, FFloat fTime) {
    // A lifetime that starts at 0 or less never runs down. With 0.5 left and steps of 0.2 it goes
    // to about 0.3, 0.1 and -0.1, and the third step marks the record. The mark holds the result
    // from then on, since the lifetime no longer passes this test.
    if (record.fLifeTime > 0 && fTime > 0) {
        record.fLifeTime = (FFloat(record.fLifeTime) - fTime).ToFloat();
        if (record.fLifeTime <= 0) record.bDestroyed = true;
    }
    // The mark may also come from Destroy, when a request ended without an instance.
    return record.bDestroyed;
}

// ---- Particles

SoltParticleRecyle::Held SlotEffects::NewParticle(const std::string& file, const Binding& binding) const {
    Actor* actor = m_Agent.GetActor();
    // The game module is needed for the id below.
    if (!actor || !actor->GetGameModule()) return nullptr;

    SoltParticleRecyle::Held record(SoltParticleRecyle::Malloc());
    // Without a parent the instance arrives under the root of all particles; Place attaches it
    // later if it looks the slot up itself. If the request fails, the holder returns the record to
    // its pool.
    if (!record->Spawn(file, *actor, nullptr)) return nullptr;

    record->guid = actor->GetGameModule()->AutoGUID();
    record->slot = binding.slot;
    // A transform given here is only followed: Place makes a slot the parent only when it had to
    // find it.
    record->pSlotTranform.Set(binding.transform);
    record->slot_offset = binding.slotOffset;
    record->offset = binding.offset;
    record->rotateOffset = binding.rotateOffset;
    record->bindBit = static_cast<uint8_t>(binding.bit);
    record->scaleFactor = binding.scale;
    record->fLifeTime = binding.lifeTime;
    record->fParticleSpeed = binding.speed;
    record->bVisibleSyncOwner = binding.bVisibleSyncOwner;
    record->SetRenderLayer(actor->GetRenderLayer());
    return record;
}

int SlotEffects::AddParticle(const std::string& file, const Binding& binding) {
    SoltParticleRecyle::Held record = NewParticle(file, binding);
    // The id is read through the stored holder, because `record` is empty after the move.
    return record ? m_Particles.emplace_back(std::move(record))->guid : 0;
}

void SlotEffects::StopParticle(int id) {
    FreeRecords(m_Particles, [id](const SoltParticle& record) { return record.guid == id; });
}

void SlotEffects::AddBuffParticle(uint32_t buffId, const std::string& file, const Binding& binding) {
    // The entry of the buff is created only once there is a record, so a failed request leaves no
    // empty list behind.
    if (auto record = NewParticle(file, binding)) m_vBufferParticleMap[buffId].push_back(std::move(record));
}

void SlotEffects::StopBuffParticles(uint32_t buffId) {
    Particles* listed = m_vBufferParticleMap.Find(buffId);
    if (!listed) return;

    // List and key are gone before `freed` ends with the function, so a call that comes back
    // during recycling finds nothing under this buff.
    Particles freed = std::move(*listed);
    m_vBufferParticleMap.Remove(buffId);
}

void SlotEffects::ClearParticles() {
    // Both members are empty before the first record is freed at the end of the function.
    auto freedOfBuffs = std::exchange(m_vBufferParticleMap, {});
    auto freed = std::exchange(m_Particles, {});
}

// ---- Avatars

void SlotEffects::Describe(AvatarParticle& avatar, const SlotAvatar& description) const {
    avatar.bindSymbolID = description.bindSymbolID;
    avatar.bindBit = description.bindBit;
    avatar.offset = description.offset_pos;
    avatar.rotateOffset = description.offset_rot;
    avatar.scaleFactor = description.scale;
    avatar.fLifeTime = description.lifeTime;
    avatar.bEnable = description.visible;
    avatar.hideInStates = description.hideInState;
    avatar.switch_stance = description.switch_stance;
    avatar.avatar_on_play_actionType = description.avatar_on_play_actionType;
    avatar.avatar_on_play_action_tag = description.avatar_on_play_action_tag;
    avatar.avatar_off_play_actionType = description.avatar_off_play_actionType;
    avatar.avatar_off_play_action_tag = description.avatar_off_play_action_tag;

    // An instance that exists already is moved to its new slot when it is placed next.
    if (avatar.particle && avatar.slot == description.parent_slot) return;
    // Without an instance this happens even if the slot's name is unchanged. It also turns a
    // pending request to the particle root, and the missing transform makes Place look the slot up
    // again.
    avatar.LeaveSlot();
    avatar.slot = description.parent_slot;
    avatar.bSpawnTransfrom = true;
}

void SlotEffects::AddAvatar(const SlotAvatar& description, int id) {
    Actor* actor = m_Agent.GetActor();
    if (!actor) return;

    // A negative id stands for the position in the list: the third avatar gets 2.
    if (id < 0) id = static_cast<int>(m_vAvatars.size());
    AvatarParticle& avatar = *m_vAvatars.emplace_back(AvatarParticleRecyle::Malloc());
    avatar.guid = id;
    avatar.avatarFile = description.prefab;
    avatar.SetRenderLayer(actor->GetRenderLayer());
    // Describe comes before the slot lookup because it sets the slot's name and clears the old
    // transform and offset.
    Describe(avatar, description);
    avatar.pSlotTranform.Set(actor->GetEventSlot(avatar.slot, avatar.slot_offset));
    avatar.Spawn(avatar.avatarFile, *actor, avatar.pSlotTranform.Get());

    // An enabled avatar without a stance starts no action here, whereas EnableAvatar and
    // UpdateAvatar call PutOn without that condition.
    if (avatar.bEnable && !avatar.switch_stance.empty()) PutOn(avatar);
}

void SlotEffects::UpdateAvatar(int index, const SlotAvatar& description) {
    Actor* actor = m_Agent.GetActor();
    if (!actor || index < 0 || index >= std::ssize(m_vAvatars)) return;

    // The Ref lets the last step notice that the record was freed in the meantime.
    Ref<AvatarParticle> avatar = m_vAvatars[index].get();
    Describe(*avatar, description);

    // An empty or unchanged prefab keeps the present instance, and only the description is taken
    // over.
    if (!description.prefab.empty() && description.prefab != avatar->avatarFile) {
        // The name changes before the request, since OnSign refuses an instance whose file differs
        // from it.
        avatar->avatarFile = description.prefab;
        avatar->pSlotTranform.Set(actor->GetEventSlot(avatar->slot, avatar->slot_offset));
        avatar->Spawn(avatar->avatarFile, *actor, avatar->pSlotTranform.Get());
        // The record lets go of the old instance before recycling it, as that calls other code.
        if (AInstanceAble* old = std::exchange(avatar->particle, nullptr).Get()) old->RecyleDestroy(1);
    }
    if (avatar && avatar->bEnable) PutOn(*avatar);
}

void SlotEffects::EnableAvatar(int id, bool bEnable) {
    auto found = std::ranges::find(m_vAvatars, id, [](const auto& avatar) { return avatar->guid; });
    // Only a change runs the actions. The instance itself is parked or placed by the next Update,
    // where isHide reads this flag.
    if (found == m_vAvatars.end() || !Assign((*found)->bEnable, bEnable)) return;

    if (bEnable) PutOn(**found);
    else TakeOff(**found);
}

void SlotEffects::RemoveAvatar(int32_t AvatarParticle::*key, int value) {
    // The key selects the field to compare, such as guid or bindSymbolID.
    auto found = std::ranges::find(m_vAvatars, value, [key](const auto& avatar) { return (*avatar).*key; });
    if (found == m_vAvatars.end()) return;

    // The local holder keeps the record alive through TakeOff, whatever that does to the list, and
    // frees it at the end.
    AvatarParticleRecyle::Held avatar = std::move(*found);
    m_vAvatars.erase(found);
    TakeOff(*avatar);
}

// Switching the stance restarts the actor's states, whose events may free the avatar: it is read first.
void SlotEffects::PutOn(const AvatarParticle& avatar) const {
    auto [type, tag] = std::pair(avatar.avatar_on_play_actionType, avatar.avatar_on_play_action_tag);
    if (!avatar.switch_stance.empty() && m_Agent.GetActor())
        m_Agent.GetActor()->SwitchStand(std::string(avatar.switch_stance));
    // The action follows the stance, because the switch restarts the actor's states.
    StartAction(type, tag);
}

void SlotEffects::TakeOff(const AvatarParticle& avatar) const {
    // Read first for the same reason as in PutOn.
    auto [type, tag] = std::pair(avatar.avatar_off_play_actionType, avatar.avatar_off_play_action_tag);
    if (!avatar.switch_stance.empty() && m_Agent.GetActor()) m_Agent.GetActor()->SwitchDefaultStance();
    StartAction(type, tag);
}

void SlotEffects::StartAction(EActionStateType type, int tag) const {
    Actor* actor = m_Agent.GetActor();
    if (actor && type != EActionStateType::None) actor->StartActionByTag(type, tag, 0, 1, true);
}

void SlotEffects::ClearAvatars() { auto freed = std::exchange(m_vAvatars, {}); }

void SlotEffects::HideAvatars() {
    // This lasts until the next Update, which places those that isHide does not hold back.
    for (const auto& avatar : m_vAvatars) Park(*avatar);
}

// ---- Every frame

void SlotEffects::Update(FFloat fTime) {
    // A particle whose effect has ended by itself has nothing left to wait for.
    FreeRecords(m_Particles,
        [&](SoltParticle& record) { return CountDown(record, fTime) || (!record.particle && !record.IsWaiting()); });
    // An avatar stays listed without an instance, unlike a particle, because UpdateAvatar can
    // still give it another one.
    FreeRecords(m_vAvatars, [&](SoltParticle& record) { return CountDown(record, fTime); });

    const Actor* actor = m_Agent.GetActor();
    if (!actor) return;

    // Particles of buffs are not counted down; they stay until their buff is stopped, all are
    // cleared or their instance is forgotten.
    for (const auto& [buff, particles] : m_vBufferParticleMap)
        for (const auto& record : particles) Place(*record);
    for (const auto& record : m_Particles) Place(*record);

    auto keyOf = [](const ActionState* state) {
        return state ? ActionStateManager::BuildActionKey(state) : AvatarParticle::NoState;
    };
    for (const auto& avatar : m_vAvatars) {
        // Either state is enough to hide the avatar. A missing state gives NoState, which hides
        // only a disabled one.
        bool isHidden = avatar->isHide(keyOf(actor->GetCurrentActionState())) ||
            avatar->isHide(keyOf(actor->GetCurrentOverrideActionState()));
        if (isHidden) Park(*avatar);
        else Place(*avatar);
    }
}

void SlotEffects::Place(SoltParticle& record) const {
    const Actor* actor = m_Agent.GetActor();
    AInstanceAble* able = record.particle.Get();
    if (!able || !actor) return;
    if (!actor->IsVisible() && record.bVisibleSyncOwner) return Park(record);

    // The slot is looked up only while the actor is visible, and again whenever the transform has
    // become null.
    if (actor->IsVisible() && !record.pSlotTranform.Get()) {
        record.pSlotTranform.Set(actor->GetEventSlot(record.slot, record.slot_offset));
        if (Transform* found = record.pSlotTranform.Get()) able->SetParent(found);
    }

    EffectPlacement placement;
    if (const Transform* anchor = actor->IsVisible() ? record.pSlotTranform.Get() : nullptr) {
        placement = {anchor->Position(), anchor->EulerAngles(), anchor->LossyScale()};
    } else {
        // Reached by effects that outlast the actor's visibility, or when no slot was found.
        placement = {Vector3(actor->GetFinalPosition()), FacingOf(*actor), Vector3(actor->GetScale())};
        if (record.slot == CenterRodeSlot) placement.position.x = 0;
    }

    const Transform* slot = record.pSlotTranform.Get();
    // For a slot of scale 2, an instance below it gets 1 here, while one that only follows it
    // keeps 2.
    if (slot && able->GetParent() == slot) placement.anchorScale = Vector3::One; // it has the slot's scale already
    // The offsets are added without turning them by the anchor's rotation: (10, 0, 5) with offset
    // (0, 1, 0) and slot offset (0, 0, 2) gives (10, 1, 7).
    placement.position += record.offset + Vector3(record.slot_offset);
    placement.eulerAngles += record.rotateOffset;
    // The flag counts for one placement only; Park, a new slot or a new instance sets it again.
    bool isFirst = std::exchange(record.bSpawnTransfrom, false);
    placement.ApplyTo(*able, record.bindBit, record.GetScaleFactor(), isFirst, *actor);
}

// ---- All records

// Over a copy: the visitor may call an instance, and that may free any record.
template<class Visit> void SlotEffects::VisitAll(Visit visit) {
    std::vector<Ref<SoltParticle>> records;
    for (const auto& [buff, particles] : m_vBufferParticleMap)
        for (const auto& record : particles) records.emplace_back(record.get());
    for (const auto& record : m_Particles) records.emplace_back(record.get());
    for (const auto& record : m_vAvatars) records.emplace_back(record.get());

    // The test skips a record that an earlier visit has freed.
    for (const Ref<SoltParticle>& record : records)
        if (record) visit(*record);
}

void SlotEffects::SetFreezed(bool bFreeze) {
    VisitAll([bFreeze](SoltParticle& record) { record.OnFreezed(bFreeze); });
}

// What hangs on the model's bones would go into the pool with it, and show on the next actor.
void SlotEffects::LeaveModel() {
    VisitAll([](SoltParticle& record) {
        Transform* anchor = record.pSlotTranform.Get();
        // An instance with another parent is not in the model's hierarchy and may keep its anchor.
        // A record still waiting does not count as such, since its request may name the slot as
        // parent.
        bool followsOnly = anchor && record.particle && record.particle->GetParent() != anchor;
        if (!followsOnly) record.LeaveSlot();
    });
}

void SlotEffects::Forget(const AInstanceAble& able) {
    auto shows = [&](const SoltParticle& record) { return record.particle.Get() == &able; };
    // Freeing a record also recycles the instance it shows. A buff's list may end up empty here,
    // but its key stays.
    for (size_t i = 0; i < m_vBufferParticleMap.Count(); ++i)
        FreeRecords(m_vBufferParticleMap.begin()[i].second, shows);
    FreeRecords(m_Particles, shows);
    FreeRecords(m_vAvatars, shows);
}

}
