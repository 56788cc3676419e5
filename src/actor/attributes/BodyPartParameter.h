#pragma once

#include "actionstate/IBodyPart.h"
#include "actionstate/StateFrame.h"
#include "core/UserData.h"

namespace morvane {

// The battle's record of one breakable part of an actor. The game fills one in AFrameworkModule::OnCreateBodyPart; the
// attribute sheet binds it to the part of the model, keeps it and frees it.
class BodyPartParameter : public IUserData {
    TYPE(BodyPartParameter, IUserData)
public:
    static constexpr uint32_t NoId = StateFrame::None;

    int32_t hp_rate = 0, max_hp_rate = 0; // in ten-thousandths of the actor's maximum HP
    float damage_rate = 1;
    uint32_t body_id = NoId, frame_id = NoId;
    std::optional<std::vector<int16_t>> rodeLines; // the lanes from which it can be hit; no list means all
    Ref<IBodyPart> pBodyPart;
    EBodyPartState state = EBodyPartState::Enable;

    static BodyPartParameter* Malloc(); // a reused record is as Clear left it
    static void Free(BodyPartParameter* part);

    void Clear();
    void Destroy() override { Clear(); }

    bool IsEnable() const { return state == EBodyPartState::Enable; }
    bool IsBroken() const { return state == EBodyPartState::Brokened; }
    bool IsDisable() const { return state == EBodyPartState::Disable || IsBroken(); }
    bool IsInRode(int curRode) const;

    // These two return whether the state changed. A broken part stays broken.
    bool Enable() { return Switch(EBodyPartState::Disable, EBodyPartState::Enable); }
    bool Disable() { return Switch(EBodyPartState::Enable, EBodyPartState::Disable); }
    void Broken(); // the model's part breaks only if no hit points are left
    void DropHp(int hp);

    // ---- Forwarded to the model's part, if one is bound

    const StateFrame* GetStateFrame() const;
    Transform* GetTransform() const;
    AInstanceAble* GetAmiPoint() const;
    void UpdateAimPoint(const std::string& strFile);
    void ApplayEffect(const std::string& propertyName, float fDuration, const SharedCurve& R, const SharedCurve& G,
        const SharedCurve& B, const SharedCurve& A);
    void ApplayRimEffect(const std::string& propertyName, float fDuration, const SharedCurve& Rim);
    void SetPropertyColor(const std::string& propertyName, float r, float g, float b, float a);
    void SetPropertyFloat(const std::string& propertyName, float fValue);

private:
    bool Switch(EBodyPartState from, EBodyPartState to);
};

}
