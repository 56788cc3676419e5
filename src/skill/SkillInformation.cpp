/*
 * Keeps an actor's skills in a map by guid that owns them, beside lists and references that only
 * point at them. Skills enter through OnAddSkill and leave through RemoveSkill or ReleaseSkills,
 * which must also clear those other references. Update does nothing until there is an owner and
 * skills are enabled; then it runs the cooldowns and the queue. Requests find their skill by guid,
 * tag or config id, and most pass through InnerCanSkill. Hooks and callbacks may release a skill
 * at nearly any point, which is why several methods hold it while they work.
 */
#include "skill/SkillInformation.h"

#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/GlobalSkillInfomation.h"
#include "world/SvrSyncData.h"

// The lifetime of a skill book, its skills and the requests for them.

namespace morvane {

REGISTER(SkillInformation)

// ---- Life

SkillInformation::~SkillInformation() {
    // The map stores plain pointers, so its own destruction would free no skill.
    for (const auto& [guid, skill] : m_vSkills) skill->Free();
}

void SkillInformation::CreateSkill(Actor* pActor) {
    m_pActor = pActor;
    m_bEnableSkill = false;
    m_bEnableCommand = true;
}

AFrameworkModule* SkillInformation::GetFramework() const { return m_pActor ? m_pActor->GetGameModule() : nullptr; }

// The two timers run one after the other. With trigger_cd at 0.1 and a step of 0.25, trigger_cd
// ends at -0.15, which counts as over, and runingCD starts to fall only in the next frame.
void SkillInformation::UpdateCD(Skill& skill, FFloat step) {
    if (skill.trigger_cd > 0) skill.trigger_cd -= step;
    else if (skill.runingCD > 0) skill.runingCD = FMath::Max(skill.runingCD - step, 0);
}

void SkillInformation::Update(FFloat fFrame) {
    if (!m_bEnableSkill || !m_pActor) return;
    const FFloat step = fFrame * m_pActor->GetTimeSpeed();

    // The loop below dereferences each entry without a test, so released skills must go first.
    std::erase_if(m_vLearnedSkills, [](const Ref<Skill>& skill) { return !skill || skill->nGuid == 0; });
    for (const Ref<Skill>& skill : m_vLearnedSkills) {
        if (skill->init_cd > 0) skill->init_cd -= step;
        else UpdateCD(*skill, step);
    }
    // Asked after the cooldowns, so that they also run down while the owner cannot use skills.
    if (!IsCanDriveSkill(nullptr)) return;

    // Queued before DoCommand, so that an automatic skill can start in the same frame.
    QueueAutomaticSkill();
    DoCommand();
    RunPassives();
    OnInnerUpdate(step);
}

// Lets go of all skills without the per-skill steps of RemoveSkill: no callback, no sync data and
// no OnRemoveSkill.
void SkillInformation::ReleaseSkills() {
    // The next skills may get the same guids, and must not inherit the requests for these.
    if (m_pActor)
        GlobalSkillInfomation::RemoveQueueSkill(
            GetFramework(), m_pActor->GetAttackGroup(), this, GlobalSkillInfomation::AnySkill);

    for (const auto& [guid, skill] : m_vSkills) skill->Free();
    m_vSkills.Clear();
    m_vSkillByTags.Clear();
    m_vLearnedSkills.clear();
    m_vPassivitys.clear();
    m_vCommandList.clear();

    // Assigned directly, so OnChangeCurrentSkill is not called for skills that have just been
    // freed.
    m_pCurrentSkill = m_pPreareSkil = nullptr;
    m_pCurrentState = nullptr;
    m_nTriggerBit = 0;
    m_nAttackCnt = m_nHitedCnt = 0;
}

void SkillInformation::ClearSkill() { ReleaseSkills(); }

void SkillInformation::ResetSkills() {
    ReleaseSkills();
    m_nPreDoSkill = -1;
}

// The skills go before the owner, because ReleaseSkills needs the owner to find the framework and
// the attack group whose requests it withdraws. The qualified call runs this class's ResetSkills
// even if a derived book overrides it.
void SkillInformation::Clear() {
    SkillInformation::ResetSkills();
    m_pActor = nullptr;
    m_bEnableSkill = m_bAutoAllSkill = false;
    m_bEnableCommand = true;
    m_vCallback.Clear();
}

// The mark makes OnActionStateBegin and OnActionStateEnd return at once, until RegisterCallback
// lifts it again. The owner stays set.
void SkillInformation::Destroy() {
    ReleaseSkills();
    m_vCallback.Clear();
    m_bDestroyed = true;
}

void SkillInformation::RegisterCallback(ISkillCallback* callback) {
    m_bDestroyed = false;
    if (callback) m_vCallback.Add(callback);
}

// ---- Adding and removing

Skill* SkillInformation::MallocSkill() { return SkillPool::NewSkill(GetFramework()); }

void SkillInformation::FreeSkill(Skill* skill) {
    if (skill) skill->Free();
}

void SkillInformation::SendSync(int type, const Skill& skill) const {
    if (m_pActor) m_pActor->OutSyncData({type, skill});
}

// Takes a skill out of the lists that are not keyed by its guid. The queue drops it when it meets it.
void SkillInformation::Forget(Skill& skill) {
    std::erase(m_vLearnedSkills, Ref<Skill>(&skill));
    // Searched by pointer, not by tag: if a newer skill has taken over the same tag, its entry
    // must stay.
    auto tagged = std::ranges::find(m_vSkillByTags, &skill, &std::pair<uint32_t, Skill*>::second);
    // The key is copied, because the original lives in the entry that Remove takes out.
    if (tagged != m_vSkillByTags.end()) m_vSkillByTags.Remove(uint32_t{tagged->first});
}

void SkillInformation::OnAddSkill(Skill* skill) {
    if (!skill) return;
    const Held<Skill> added = skill;

    // If the same skill is added twice, older is the skill itself. Forget then takes it out of the
    // lists, so that the lines below do not enter it a second time, and it is not freed.
    if (Skill* older = std::exchange(m_vSkills[skill->nGuid], skill)) {
        Forget(*older);
        if (older != skill) FreeSkill(older);
    }
    if (skill->Tag != 0) m_vSkillByTags[skill->Tag] = skill;
    if (skill->bLearned) m_vLearnedSkills.push_back(skill);
    m_nTriggerBit |= skill->nTriggerBit;

    m_vCallback.Call(&ISkillCallback::OnSkillAddAndRemove, m_pActor.Get(), skill, true);
    // A callback may have removed the skill by now, and a retired skill must not be reported as
    // added.
    if (!skill->IsRetired()) SendSync(SvrSyncData::SkillAdded, *skill);
}

// Takes the skill out of the book first and frees it last. Listeners therefore no longer find it
// by guid, but the pointer they receive, and the guid that OnRemoveSkill needs, can still be read.
void SkillInformation::RemoveSkill(uint32_t guid) {
    Skill* skill = GetSkill(guid);
    if (!skill) return;

    m_vSkills.Remove(guid);
    Forget(*skill);
    if (m_pPreareSkil.Get() == skill) m_pPreareSkil = nullptr;
    if (GetCurrentSkill() == skill) SetCurrentSkill(nullptr);

    m_vCallback.Call(&ISkillCallback::OnSkillAddAndRemove, m_pActor.Get(), skill, false);
    SendSync(SvrSyncData::SkillRemoved, *skill);
    OnRemoveSkill(skill);
    FreeSkill(skill);
}

void SkillInformation::OnRemoveSkill(Skill* skill) {
    m_nTriggerBit = 0;
    // Rebuilt from the remaining skills, since they may share a trigger with the removed one: if
    // bits 0110 go and 0100 stays, the result is 0100. The skill must already be out of the map.
    for (const auto& [guid, other] : m_vSkills) m_nTriggerBit |= other->nTriggerBit;

    if (m_pActor && skill)
        GlobalSkillInfomation::RemoveQueueSkill(GetFramework(), m_pActor->GetAttackGroup(), this, skill->nGuid);
}

// ---- Finding

Skill* SkillInformation::GetSkill(uint32_t guid) const { return m_vSkills.FindOrNull(guid); }
Skill* SkillInformation::GetSkillByTag(uint32_t tag) const { return m_vSkillByTags.FindOrNull(tag); }
Skill* SkillInformation::GetConfigFirstSkill() const {
    return m_vSkills.IsEmpty() ? nullptr : m_vSkills.begin()->second;
}

Skill* SkillInformation::GetLearnedSkillByIndex(int index) const {
    return index >= 0 && index < std::ssize(m_vLearnedSkills) ? m_vLearnedSkills[index].Get() : nullptr;
}

Skill* SkillInformation::GetPowerSkill() const {
    for (const auto& [guid, skill] : m_vSkills)
        if (skill->skillType == ESkillType::PowerSkill && skill->HasTrigger(ESkillTriggerType::Initiative))
            return skill;
    return nullptr;
}

// The skill must have all the bits in triggers. A mask of 0 accepts any skill, as CanSkillLevel
// uses it.
Skill* SkillInformation::FindLearned(uint32_t configId, uint32_t level, uint32_t triggers) const {
    for (const Ref<Skill>& skill : m_vLearnedSkills)
        if (skill && skill->configId == configId && skill->skillLevel == level &&
            (skill->nTriggerBit & triggers) == triggers)
            return skill.Get();
    return nullptr;
}

void SkillInformation::ClearSkillsTargets() {
    for (const auto& [guid, skill] : m_vSkills) skill->ClearLockTargets();
}

// ---- Requests

bool SkillInformation::InnerCanSkill(Skill* skill, bool bAddCommand, bool bHead) {
    // The checks are virtual and may release the skill, so it is held until it has been queued.
    const Held<Skill> held = skill;
    if (!skill || !IsCanDriveSkill(skill) || !InnerCheckSkill(skill, ESkillTriggerType::Count, -1, true)) return false;

    if (bAddCommand) AddCommand(skill, bHead);
    return true;
}

bool SkillInformation::CanSkill(uint32_t skillId, bool bAddCommand, bool bHead) {
    return InnerCanSkill(GetSkill(skillId), bAddCommand, bHead);
}

bool SkillInformation::CanSkillByTag(uint32_t nTag, bool bAddCommand, bool bHead) {
    return InnerCanSkill(GetSkillByTag(nTag), bAddCommand, bHead);
}

bool SkillInformation::CanSkillLevel(uint32_t configId, uint32_t level, bool bAddCommand, bool bHead) {
    return InnerCanSkill(FindLearned(configId, level, 0), bAddCommand, bHead);
}

bool SkillInformation::CanBtnSkill(uint32_t skillId, bool bAddCommand, bool bHead) {
    Skill* skill = GetSkill(skillId);
    return skill && skill->bLearned && skill->HasTrigger(ESkillTriggerType::Initiative) &&
        InnerCanSkill(skill, bAddCommand, bHead);
}

bool SkillInformation::CanBtnSkill(uint32_t skillId, uint32_t level, bool bAddCommand, bool bHead) {
    return InnerCanSkill(FindLearned(skillId, level, TriggerMask(ESkillTriggerType::Initiative)), bAddCommand, bHead);
}

// Does not go through InnerCanSkill, so IsCanDriveSkill is not asked here. A skill queued at the
// head is tried at once from position 0, and the result is then that of DoSkill; otherwise
// queueing it is enough.
bool SkillInformation::CanPowerSkill(bool bAddCommand, bool bHead) {
    const Held<Skill> skill = GetPowerSkill();
    if (!skill || !InnerCheckSkill(skill.Get(), ESkillTriggerType::Count, -1, true)) return false;
    if (!bAddCommand) return true;

    AddCommand(skill.Get(), bHead);
    return !bHead || DoSkill(0, m_vCommandList, true);
}

// The result tells whether a skill has this tag, not whether it started.
bool SkillInformation::DoSkillByTag(uint32_t nTag) {
    Skill* skill = GetSkillByTag(nTag);
    ForceCommand(skill);
    return skill != nullptr;
}

// ---- The actor's side

void SkillInformation::SetCurrentSkill(Skill* skill) {
    const Held<Skill> previous = GetCurrentSkill();
    if (skill == previous.Get()) return;

    // Set before the hook runs, so that a hook that asks for the current skill gets the new one.
    // The previous skill is held until the hook returns.
    m_pCurrentSkill = skill;
    OnChangeCurrentSkill(skill, previous.Get());
}

// The skill that the state carries as its parameter comes first; the tag of the state's core is
// only the fallback. Null if neither leads to a skill.
Skill* SkillInformation::SkillOfState(const ActionState& state) const {
    auto* skill = As<Skill>(state.GetStateParam());
    return skill || !state.GetCore() ? skill : GetSkillByTag(state.GetCore()->tag);
}

void SkillInformation::OnActionStateBegin(ActionState* state) {
    if (m_bDestroyed || !state) return;

    const Held<Skill> skill = SkillOfState(*state);
    m_vCallback.Call(&ISkillCallback::OnSkillActionState, m_pActor.Get(), skill.Get(), state, true);
    if (skill) SendSync(SvrSyncData::SkillBegun, *skill);
}

void SkillInformation::OnActionStateEnd(ActionState* state) {
    if (m_bDestroyed || !state) return;

    const Held<Skill> skill = SkillOfState(*state);
    m_vCallback.Call(&ISkillCallback::OnSkillActionState, m_pActor.Get(), skill.Get(), state, false);
    // Only the end of its own state clears the current skill, and listeners have been called
    // before that. For a state without a skill, null equals null at most, and SetCurrentSkill
    // returns at once.
    if (skill.Get() == GetCurrentSkill()) SetCurrentSkill(nullptr);
}

void SkillInformation::OnBuffStateEffect(uint32_t preEffectFlags, uint32_t newEffectFlags) {
    // The XOR leaves the bits that changed, so both the start and the end of Charm clear the queue
    // and the targets, while a Charm that merely continues does not.
    if (!m_pActor || !((preEffectFlags ^ newEffectFlags) & EffectMask(EBuffEffectBit::Charm))) return;
    ClearCommand();
    ClearSkillsTargets();
}

void SkillInformation::OnSkillActionAfter(Skill* skill, ActionState* pState) {
    if (m_pActor) m_pActor->OnBeginAttacked(pState, skill);
}

// A candidate that does not qualify is passed over and does not end the search: if the prepared
// skill is passive and skipsPassive is set, the current skill is asked next.
Skill* SkillInformation::GetLeadingSkill(bool skipsPassive) const {
    auto leads = [=](const Skill* skill) {
        return skill && !(skipsPassive && skill->skillType == ESkillType::PassivitySkill);
    };
    if (Skill* prepared = m_pPreareSkil.Get(); leads(prepared)) return prepared;
    if (Skill* current = GetCurrentSkill(); leads(current)) return current;
    Skill* next = HasCommands() ? m_vCommandList[0].Get() : nullptr;
    return leads(next) ? next : nullptr;
}

FFloat SkillInformation::GetOverride(FFloat Skill::*distance) const {
    const Skill* skill = GetLeadingSkill(false);
    // -1 tells the caller that no skill overrides the distance.
    return skill ? skill->*distance : FFloat::negOne;
}

bool SkillInformation::GetCanFaceToTarget() const {
    const Skill* skill = GetLeadingSkill(true);
    // Without a leading skill the answer is yes, whereas CanLookHitFlyTarget answers no.
    return !skill || skill->canFaceToTarget;
}

bool SkillInformation::CanLookHitFlyTarget() const {
    const Skill* skill = GetLeadingSkill(false);
    return skill && skill->canLockHitFlyTarget;
}

}
