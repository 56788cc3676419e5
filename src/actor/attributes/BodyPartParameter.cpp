/*
 * Keeps the battle-side state of a body part and passes hits, breakage and visual calls on to the
 * model's part while one is bound. Records circulate through a pool: Malloc takes one, Free clears
 * it and gives it back. State changes and hit points are held here, so they work without a model
 * part. Clear and Broken cut the binding before they notify the part.
 */
#include "actor/attributes/BodyPartParameter.h"

#include "agenttree/AgentTreeManager.h"
#include "engine/base/Pool.h"

namespace morvane {

REGISTER(BodyPartParameter)

// Never destroyed: sheets may return records while the process ends.
static Pool<BodyPartParameter>& BodyPartPool() {
    static auto& pool = *new Pool<BodyPartParameter>(8);
    return pool;
}

BodyPartParameter* BodyPartParameter::Malloc() { return &BodyPartPool().Take(); }

void BodyPartParameter::Free(BodyPartParameter* part) {
    if (!part) return;
    part->Clear();
    BodyPartPool().Return(*part);
}

void BodyPartParameter::Clear() {
    IBodyPart* shown = pBodyPart.Get();
    // A cleared record is Disable while a newly constructed one is Enable, so a caller of Malloc
    // cannot assume either.
    state = EBodyPartState::Disable;
    hp_rate = max_hp_rate = 0;
    damage_rate = 1;
    // No list means all lanes; an empty list would match none in IsInRode.
    rodeLines.reset();
    pBodyPart = nullptr;
    body_id = NoId;

    // The part is reset last, through the saved pointer, when this record no longer refers to it.
    if (shown) shown->Reset(true);
}

bool BodyPartParameter::Switch(EBodyPartState from, EBodyPartState to) {
    if (state != from) return false;
    state = to;
    return true;
}

bool BodyPartParameter::IsInRode(int curRode) const {
    if (!IsEnable()) return false;
    return !rodeLines || std::ranges::find(*rodeLines, static_cast<int16_t>(curRode)) != rodeLines->end();
}

void BodyPartParameter::Broken() {
    // With hit points left, only the state changes and the binding stays, so a later call at 0 can
    // still break the model's part.
    state = EBodyPartState::Brokened;
    if (hp_rate > 0) return;

    IBodyPart* shown = pBodyPart.Get();
    pBodyPart = nullptr;
    if (shown) shown->Brocken();
}

void BodyPartParameter::DropHp(int hp) {
    constexpr uint16_t ScriptEventType = 5000;
    if (hp == 0) return;
    // The result stops at 0: 300 less 500 gives 0, not -200. Reaching 0 does not change the state;
    // that takes a call to Broken.
    hp_rate = std::max(0, WrapSub(hp_rate, hp));

    if (!pBodyPart) return;
    // OnHit can run other code, so the reference is tested again before this record is handed to
    // the script event. Without a bound part there is no event either.
    Ref<BodyPartParameter> self = this;
    pBodyPart->OnHit();
    if (self) AT::AgentTreeManager::Execute(ScriptEventType, std::string_view("bodyparthit"), this);
}

// ---- Forwarded to the model's part

const StateFrame* BodyPartParameter::GetStateFrame() const { return pBodyPart ? pBodyPart->GetStateFrame() : nullptr; }
// The forwarders test the binding on each call, because Clear and Broken can drop it; getters then
// return null and setters do nothing.
Transform* BodyPartParameter::GetTransform() const { return pBodyPart ? pBodyPart->GetTransform() : nullptr; }
AInstanceAble* BodyPartParameter::GetAmiPoint() const { return pBodyPart ? pBodyPart->GetAmiPoint() : nullptr; }

void BodyPartParameter::UpdateAimPoint(const std::string& strFile) {
    if (pBodyPart) pBodyPart->UpdateAmiPoint(strFile);
}

void BodyPartParameter::ApplayEffect(const std::string& propertyName, float fDuration, const SharedCurve& R,
    const SharedCurve& G, const SharedCurve& B, const SharedCurve& A) {
    if (pBodyPart) pBodyPart->ApplayEffect(propertyName, fDuration, R, G, B, A);
}

void BodyPartParameter::ApplayRimEffect(const std::string& propertyName, float fDuration, const SharedCurve& Rim) {
    if (pBodyPart) pBodyPart->ApplayRimEffect(propertyName, fDuration, Rim);
}

void BodyPartParameter::SetPropertyColor(const std::string& propertyName, float r, float g, float b, float a) {
    if (pBodyPart) pBodyPart->SetPropertyColor(propertyName, Color{r, g, b, a});
}

void BodyPartParameter::SetPropertyFloat(const std::string& propertyName, float fValue) {
    if (pBodyPart) pBodyPart->SetPropertyFloat(propertyName, fValue);
}

}
