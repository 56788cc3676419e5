#pragma once

#include "actor/model/SoltParticle.h"

namespace morvane {

class ActorAgent;
struct SlotAvatar;

// The part of GraphicActorAgent that keeps what is bound to the actor's slots: particles, the particles of buffs, and
// avatars. Starting or removing an avatar may switch the actor's stance and start an action.
class SlotEffects {
public:
    using Particles = std::vector<SoltParticleRecyle::Held>;
    using Avatars = std::vector<AvatarParticleRecyle::Held>;

    // How a particle is bound.
    struct Binding {
        std::string_view slot;
        Transform* transform; // null: the slot is looked up once the instance has arrived
        Vector3 offset, rotateOffset;
        ESlotBindBit bit;
        float scale, lifeTime, speed;
        bool bVisibleSyncOwner;
        FVector3 slotOffset = {}; // of `transform`
    };

    explicit SlotEffects(ActorAgent& agent) : m_Agent(agent) {}

    int AddParticle(const std::string& file, const Binding& binding); // returns its id; 0 if nothing was requested
    void StopParticle(int id);
    void AddBuffParticle(uint32_t buffId, const std::string& file, const Binding& binding);
    void StopBuffParticles(uint32_t buffId);
    void ClearParticles();

    const Avatars& GetAvatars() const { return m_vAvatars; }
    void AddAvatar(const SlotAvatar& description, int id);
    void UpdateAvatar(int index, const SlotAvatar& description);
    void EnableAvatar(int id, bool bEnable);
    void RemoveAvatar(int32_t AvatarParticle::*key, int value); // the first with that value
    void ClearAvatars();
    void HideAvatars();

    void Update(FFloat fTime);
    void Place(SoltParticle& record) const;
    void SetFreezed(bool bFreeze);
    void LeaveModel();
    void Forget(const AInstanceAble& able);

private:
    SoltParticleRecyle::Held NewParticle(const std::string& file, const Binding& binding) const;
    void Describe(AvatarParticle& avatar, const SlotAvatar& description) const;
    void PutOn(const AvatarParticle& avatar) const;
    void TakeOff(const AvatarParticle& avatar) const;
    void StartAction(EActionStateType type, int tag) const;
    template<class Visit> void VisitAll(Visit visit);

    ActorAgent& m_Agent;
    OrderedMap<uint32_t, Particles> m_vBufferParticleMap;
    Particles m_Particles;
    Avatars m_vAvatars;
};

}
