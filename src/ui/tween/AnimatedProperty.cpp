#include "ui/tween/AnimatedProperty.h"

#include "engine/ui/controls/ScrollArea.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/Graphic.h"

namespace morvane {

// Turns a pose as PoseOf returns it into a position within the parent.
static Vector3 LocalPosition(const Transform& transform, const Vector3& pose) {
    return As<UIRect>(&transform) ? transform.LocalPosition() + (pose - PoseOf(transform, ETweenPropertyType::Position))
                                  : pose;
}

Vector3 RestPosition(const Transform& transform) {
    return LocalPosition(transform, PoseAtRest(transform, ETweenPropertyType::Position, false));
}
Vector3 RestScale(const Transform& transform) { return PoseAtRest(transform, ETweenPropertyType::Scale, false); }

Vector2 WayToRest(const UIRect& rect) {
    const Vector3 way = RestPosition(rect) - rect.LocalPosition();
    return {way.x, way.y};
}

void ShowAtRest(const SceneObject& original, SceneObject& copy) {
    for (const auto type : {ETweenPropertyType::Position, ETweenPropertyType::Scale, ETweenPropertyType::Rotate})
        SetPose(copy.GetTransform(), type, PoseAtRest(original.GetTransform(), type, true));
    for (size_t i = 0; i < std::min(original.Components().size(), copy.Components().size()); ++i)
        if (UIGraphicUtil::HasColor(*original.Components()[i]))
            UIGraphicUtil::SetColorOf(*copy.Components()[i], ColorAtRest(*original.Components()[i], true));
    for (size_t i = 0; i < std::min(original.Children().size(), copy.Children().size()); ++i)
        ShowAtRest(*original.Children()[i], *copy.Children()[i]);
}

static Vector3 WorldPosition(const Transform& transform, const Vector3& pose) {
    const Transform* parent = transform.Parent();
    const Vector3 position = LocalPosition(transform, pose);
    return parent ? parent->TransformPoint(position) : position;
}

static Vector3 WorldAngles(const Transform& transform, const Vector3& angles) {
    const Transform* parent = transform.Parent();
    return parent ? (parent->Rotation() * Quaternion::Euler(angles)).EulerAngles() : angles;
}

static void FindColors(EffectMemory& memory, const SceneObject& root, bool includesEffects) {
    const bool isFade = memory.type == ETweenPropertyType::Alpha;
    for (Component* behaviour : root.GetAllInChildren<Component>(true)) {
        const bool isGroup = behaviour->Is<AlphaGroup>();
        if (isFade ? isGroup : behaviour->Is<Graphic>() || (includesEffects && !isGroup))
            UIGraphicUtil::AddGraphic(memory.colors, *behaviour);
    }
}

// The caller holds the memory while it writes colours, which calls the graphics' listeners.
static GraphicColors& OwnColors(EffectMemory& memory, bool isRunning) {
    if (const Transform* root = TransformOf(memory.controller.Get()))
        UIGraphicUtil::LetGoOfMoved(memory.colors, *root, isRunning);
    return memory.colors;
}

static void BeginColors(EffectMemory& memory, const Transform& root, bool isFirst, bool includesEffects) {
    auto* group = memory.type == ETweenPropertyType::Alpha ? As<AlphaGroup>(memory.controller) : nullptr;
    if (isFirst && group) UIGraphicUtil::AddGraphic(memory.colors, *group);
    else if (isFirst) FindColors(memory, root.Owner(), includesEffects);

    for (GraphicColor& entry : OwnColors(memory, false)) {
        if (!entry.behaviour || entry.hasLeft) continue;

        KeepForNextUse(entry.behaviour.Get(), EKeptProperty::Color);
        if (isFirst) entry.color.setColor(ColorAtRest(*entry.behaviour, false));
    }
    if (!isFirst) UIGraphicUtil::UpdateRest(memory.colors);
}

static void BeginPose(EffectMemory& memory, Transform& transform, bool isFirst, const VeskTweenerProperty& to) {
    using enum ETweenPropertyType;
    KeepForNextUse(&transform, static_cast<EKeptProperty>(memory.type));
    if (!isFirst && memory.type != Pivot) return memory.UpdateRest(transform);
    if (!isFirst) return;

    memory.rest = PoseAtRest(transform, memory.type, false);
    memory.shown = PoseOf(transform, memory.type);
    if (memory.type == Pivot) SetPose(transform, Pivot, to.toVector3());
}

static void Show(EffectMemory& memory) {
    using enum ETweenPropertyType;
    const auto& [value, shift, isOffset, isLocal] = memory.effect;
    Transform& transform = *TransformOf(memory.controller.Get());
    const Vector3 pose = value.toVector3();
    if (memory.type == Color) {
        UIGraphicUtil::UpdateGraphicColor(OwnColors(memory, true), value.toColor());
    } else if (memory.type == Alpha) {
        UIGraphicUtil::UpdateGraphicAlpha(OwnColors(memory, true), value.property1, memory.controller.Get());
    } else {
        memory.UpdateRest(transform);
        const Vector3& rest = memory.rest;
        if (memory.type == Scale) transform.SetLocalScale(isOffset ? rest + pose : pose);
        else if (memory.type == Position && !isLocal)
            transform.SetPosition((isOffset ? WorldPosition(transform, rest) + pose : pose) + shift);
        else if (memory.type == Position && isOffset) SetPose(transform, Position, rest + pose + shift);
        else if (memory.type == Position) transform.SetLocalPosition(pose + shift);
        else if (isLocal) transform.SetLocalEulerAngles(isOffset ? rest + pose : pose);
        else transform.SetEulerAngles(isOffset ? WorldAngles(transform, rest) + pose : pose);
        memory.shown = PoseOf(transform, memory.type);
    }
    memory.MarkWritten();
}

namespace {
// Before the meshes are built, effects are shown again on top of what a layout or code has set since their last step.
// Otherwise a new entry would be drawn at its place for as long as its slide waits, and then jump away.
struct EffectsAfterLayout : Tracked {
    EffectsAfterLayout() {
        CanvasPass::LaidOut().Add(this, &EffectsAfterLayout::Show);
        ScrollArea::isAnimated = IsMovedByEffect;
    }

    void Show() {
        const auto& all = EffectMemory::All();
        for (size_t i = all.size(); i-- > 0;)
            if (i < all.size() && all[i]->IsOverwritten()) morvane::Show(*all[i]->shared_from_this());
    }
};
}

bool AnimatedProperty::BackUp(const Target& target, const VeskTweenerProperty& to, bool includesEffects) {
    Transform* transform = TransformOf(target.controller);
    if (!transform || target.type == ETweenPropertyType::UserDef) return false;

    static const auto& afterLayout = *new EffectsAfterLayout;
    (void)afterLayout;

    const bool isFirst = !IsFor(target);
    if (isFirst)
        memory = std::make_shared<EffectMemory>(*target.controller, target.type); // copies may need the old one

    const bool isColor = target.type == ETweenPropertyType::Color || target.type == ETweenPropertyType::Alpha;
    if (isColor) BeginColors(*memory, *transform, isFirst, includesEffects);
    else BeginPose(*memory, *transform, isFirst, to);
    return isFirst;
}

void AnimatedProperty::Apply(
    const Target& target, const VeskTweenerProperty& value, bool isOffset, const Vector3& shift) {
    if (!IsFor(target) || target.type == ETweenPropertyType::Pivot) return;

    const auto held = memory;
    held->effect = {value, shift, isOffset, target.isLocal};
    Show(*held);
}

void AnimatedProperty::Recover(const Target& target) const {
    if (!IsFor(target)) return;

    const auto held = memory;
    if (target.type == ETweenPropertyType::Color || target.type == ETweenPropertyType::Alpha) {
        UIGraphicUtil::RecoverGraphic(OwnColors(*held, false));
    } else {
        Transform& transform = *TransformOf(target.controller);
        if (target.type != ETweenPropertyType::Pivot) held->UpdateRest(transform);
        SetPose(transform, target.type, held->rest);
        held->shown = PoseOf(transform, target.type);
    }
    held->MarkWritten();
}

VeskTweenerProperty AnimatedProperty::Saved(const Target& target) const {
    VeskTweenerProperty saved;
    if (!IsFor(target)) return saved;

    const bool isFade = target.type == ETweenPropertyType::Alpha && As<AlphaGroup>(target.controller);
    const Transform& transform = *TransformOf(target.controller);
    if (isFade) saved.setAlpha(memory->colors.front().color.toAlpha());
    else if (target.type == ETweenPropertyType::Position)
        saved.setVector3(
            target.isLocal ? LocalPosition(transform, memory->rest) : WorldPosition(transform, memory->rest));
    else if (target.type == ETweenPropertyType::Rotate && !target.isLocal)
        saved.setVector3(WorldAngles(transform, memory->rest));
    else saved.setVector3(memory->rest);
    return saved;
}

}
