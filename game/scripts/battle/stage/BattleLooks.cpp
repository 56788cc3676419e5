/*
 * Dresses actors and plays effects and sounds in answer to the battle's callbacks. Node events
 * subscribe to an actor's skills, note it once its model has loaded, and strip it when it is
 * destroyed. Skill actions spawn effects that are kept in a list until the action ends; damage
 * spawns a hit effect, and a bolt if it is critical. What must wait for the end of the frame is
 * collected in newcomers, newBolts and hasHit, which LateUpdate works off and clears.
 */
#include "battle/stage/BattleLooks.h"

#include "actionevent/effects/ParticleUtils.h"
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "battle/actors/Fighter.h"
#include "battle/combat/BattleDamager.h"
#include "battle/CombatGame.h"
#include "engine/base/Fields.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Layers.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/AParticleController.h"
#include "render/effects/ChainLightning.h"
#include "render/effects/materials/BodyPart.h"
#include "render/scene/RenderHudManager.h"
#include "services/SoundService.h"
#include "skill/SkillInformation.h"

#include <algorithm>

namespace morvane {

REGISTER(BattleLooks)

void BattleLooks::Watch(CombatGame& game) {
    game.RegisterFunction(this);
    game.Battle().GetLogic<BattleDamager>()->RegisterCallback(this);
}

// The models go back to their pools, and must not keep their gear.
void BattleLooks::OnDestroy() {
    for (const Worn& piece : worn) DestroyLater(piece.object.Get());
}

void BattleLooks::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    auto* actor = As<Actor>(pNode);
    if (!actor) return;

    if (status == EWorldNodeStatus::Create && actor->GetSkill()) actor->GetSkill()->RegisterCallback(this);
    // The actor is only noted here; LateUpdate dresses it in the same frame.
    if (status == EWorldNodeStatus::Loaded) newcomers.emplace_back(actor);
    if (status == EWorldNodeStatus::Destroy) Undress(*actor);
}

// An actor gets its attack group only after its model, and the pool cancels a delay set in a request's callback.
void BattleLooks::LateUpdate() {
    constexpr float BoltSeconds = 0.4f;
    // An actor or a bolt may have gone between its callback and this point, so each reference is
    // tested first.
    for (const Ref<Actor>& actor : newcomers)
        if (actor && !actor->IsDestroy()) Dress(*actor);
    for (const Ref<AInstanceAble>& bolt : newBolts)
        if (bolt) bolt->DelayDestroy(BoltSeconds);
    if (std::exchange(hasHit, false)) SoundService::Play(ESound::Hit);

    newcomers.clear();
    newBolts.clear();
}

// ---- Gear

void BattleLooks::Dress(Actor& actor) {
    actor.SetRenderLayer(Layers::Index("ForeLayer")); // the pipeline outlines that layer, and draws its shadows

    for (const Gear& row : gear) {
        const bool isWearer = std::ranges::count(row.actors, RowOf(actor).name) > 0;
        // Rows are independent of each other, so one actor can wear several pieces. A row with
        // group 0 dresses only that side, and one with -1 dresses both.
        if (!isWearer || (row.group >= 0 && row.group != actor.GetAttackGroup())) continue;

        Transform* slot = actor.FindBindSlot(row.slot);
        if (!slot || !row.prefab) continue;

        SceneObject& object = row.prefab->Clone(&slot->Owner());
        // The layer set on the actor above came before this piece existed, so the piece needs its
        // own call.
        RenderHudManager::SetModelForeLayer(&object);
        worn.push_back({&actor, &object});
    }
}

void BattleLooks::Undress(const Actor& actor) {
    // The objects must be handed over before the entries are erased, as the entries are what leads
    // to them.
    for (const Worn& piece : worn)
        if (piece.wearer.Get() == &actor) DestroyLater(piece.object.Get());
    std::erase_if(worn, [&](const Worn& piece) { return piece.wearer.Get() == &actor; });
}

void BattleLooks::HitGear(const Actor& actor) {
    constexpr float FlashTime = 0.3f;
    // Falls from 1 to 0 within the flash. It is built once and shared by all later hits.
    static const SharedCurve glow = std::make_shared<const AnimationCurve>(AnimationCurve::Linear(0, 1, FlashTime, 0));
    const ActorParameter& sheet = *actor.GetActorParameter();

    for (const Worn& piece : worn) {
        // Pieces of other actors, pieces already destroyed and those without a BodyPart all end up
        // as null here.
        auto* part = piece.object && piece.wearer.Get() == &actor ? piece.object->Get<BodyPart>() : nullptr;
        if (!part) continue;

        // Exactly half does not break it: with 100 MaxHp, a hit at 50 HP flashes and one at 49
        // breaks. Further hits below half call Brocken again.
        if (FFloat(sheet.GetRuntimeParam().hp) < sheet.GetAttr(EAttrType::MaxHp) / 2) part->Brocken();
        else part->ApplayEffect("_EmissionColor", FlashTime, glow, glow, glow, nullptr);
    }
}

// ---- Effects

void BattleLooks::OnSkillActionState(Actor* pActor, Skill* skill, ActionState* state, bool bBegin) {
    constexpr auto FollowsPose =
        static_cast<uint8_t>(ESlotBindBit::Position) | static_cast<uint8_t>(ESlotBindBit::Rotation);
    // The end of any action ends all of the actor's effects, whichever skill they belong to.
    if (!bBegin) return EndCasts(*pActor);

    const AInstanceAble* model = pActor->GetObjectAble();
    if (!skill || !model) return;

    for (const SkillEffect& row : skills) {
        if (row.skill != static_cast<const SkillRow*>(skill->skillData)->name) continue;

        // An empty slot name means the model's own transform. A name that the model lacks gives
        // null, and the row is skipped.
        Transform* slot = row.slot.empty() ? model->GetTransorm() : pActor->FindBindSlot(row.slot);
        InstanceOperiaon* request = slot ? FileSystemUtil::SpawnInstance(row.effect, true) : nullptr;
        if (!request) continue;

        // A faster action needs a shorter effect: 1.2 s at speed 1.5 lasts 0.8 s.
        const float lifeTime = row.lifeTime / state->GetSpeed().ToFloat();
        ParticleUtils::Describe(
            *request, *this, {.slot = slot, .bindBit = FollowsPose, .lifeTime = lifeTime, .scale = row.scale});
        // The callback holds a reference instead of the bare pointer, because the actor may be
        // gone when the instance arrives.
        request->OnCallback = {this, [this, owner = Ref<Actor>(pActor)](InstanceOperiaon& done) {
                                   ParticleUtils::OnSpawnFrameHit(done);
                                   if (auto* effect = As<AParticleController>(done.GetAble())) AddCast(owner, *effect);
                               }};
    }
}

void BattleLooks::AddCast(const Ref<Actor>& owner, AParticleController& effect) {
    effect.SetOwner(owner.Get()); // with which it stands still in a pause
    // Effects that have run out by themselves are dropped here, which keeps the list from growing
    // through a long battle.
    std::erase_if(casts, [](const Cast& cast) { return !cast.effect; });
    casts.push_back({owner, effect.GetTransorm()});
}

// The warning of a blow that never falls must not go on filling.
void BattleLooks::EndCasts(const Actor& owner) {
    // Running backwards, an erased entry moves only those already visited. An empty list ends the
    // loop at once.
    for (size_t i = casts.size(); i-- > 0;) {
        if (casts[i].owner.Get() != &owner) continue;
        // The entry is copied and removed before its effect is destroyed, so the list never holds
        // an effect that is being torn down here.
        const Cast ended = casts[i];
        casts.erase(casts.begin() + static_cast<ptrdiff_t>(i));
        if (ended.effect) ended.effect->Owner().Get<AInstanceAble>()->Destroy();
    }
}

void BattleLooks::OnBattleFrameDamage(const BattleDamage& hit) {
    const Transform* chest = hit.pActor ? hit.pActor->FindBindSlot("F_chest01") : nullptr;
    // Other kinds of damage, and actors without this slot, get no effect, flash or sound.
    if (!chest || hit.damageType != EDamageType::AttackDamage) return;

    if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance(hitEffect, true))
        ParticleUtils::Describe(*request, *this, {.position = chest->Position()});
    if (hit.bCril) StrikeFromSky(chest->Position());
    HitGear(*hit.pActor);
    hasHit = true;
}

void BattleLooks::StrikeFromSky(const Vector3& target) {
    // The target is captured by value, since the callback may run after this method has returned.
    auto place = [this, target](InstanceOperiaon& request) {
        constexpr Vector3 ToCloud{-1, 9, 1};
        if (auto* bolt = As<ChainLightning>(request.GetAble())) {
            // A target at (0, 1, 0) is struck from (-1, 10, 1), so the bolt comes down at a slight
            // slant.
            bolt->SetStart(target + ToCloud, nullptr);
            bolt->SetEnd(target, nullptr);
        }
        // Added even if it is not a ChainLightning, so that LateUpdate ends whatever was spawned.
        newBolts.emplace_back(request.GetAble());
    };
    if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance(criticalBolt, true))
        request->OnCallback = {this, place};
}

}
