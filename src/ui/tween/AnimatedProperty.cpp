#include "ui/tween/AnimatedProperty.h"

#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Graphic.h"
#include "framework/instance/AInstanceAble.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/tween/UICommonScaler.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/list/ListView.h"
#include "ui/widgets/motion/ScaleTween.h"

#include <ranges>

namespace morvane {

Transform* TransformOf(EngineObject* controller) {
    if (auto* transform = As<Transform>(controller)) return transform;
    if (auto* component = As<Component>(controller)) return &component->GetTransform();
    auto* object = As<SceneObject>(controller);
    return object ? &object->GetTransform() : nullptr;
}

static Vector3 LocalPose(const Transform& transform, ETweenPropertyType type) {
    return type == ETweenPropertyType::Position ? transform.LocalPosition() : transform.LocalScale();
}

// Pop-ins write the scale in each frame, whatever else does.
static std::optional<Vector3> PopInScale(const Transform& transform) {
    const auto* popIn = transform.Owner().Get<ScaleTween>();
    if (popIn && popIn->IsPlaying()) return popIn->EndScale();

    const SceneObject* parent = transform.Owner().Parent();
    const auto* list = parent ? parent->GetInParents<ListView>() : nullptr;
    return list ? list->EntryEndScale(transform) : std::nullopt;
}

static Vector3 RestPose(const Transform& transform, ETweenPropertyType type) {
    if (type == ETweenPropertyType::Scale)
        if (const auto scale = PopInScale(transform)) return *scale;

    Vector3 pose = LocalPose(transform, type);
    if (type == ETweenPropertyType::Scale) pose = UICommonScaler::ScaleBeneath(transform);
    pose = VeskTweenerManager::getInstance().PoseBeneath(transform, type, pose);
    return UIAnimatorFactory::getInstance().PoseBeneath(transform, type, pose);
}

Vector3 RestPosition(const Transform& transform) { return RestPose(transform, ETweenPropertyType::Position); }
Vector3 RestScale(const Transform& transform) { return RestPose(transform, ETweenPropertyType::Scale); }

Vector2 WayToRest(const UIRect& rect) {
    const Vector3 way = RestPosition(rect) - rect.LocalPosition();
    return {way.x, way.y};
}

static void WritePose(Transform& transform, const AnimatedProperty::Target& target, const Vector3& value) {
    if (target.type == ETweenPropertyType::Scale) transform.SetLocalScale(value);
    else if (target.type == ETweenPropertyType::Position && target.isLocal) transform.SetLocalPosition(value);
    else if (target.type == ETweenPropertyType::Position) transform.SetPosition(value);
    else if (target.isLocal) transform.SetLocalEulerAngles(value);
    else transform.SetEulerAngles(value);
}

static Vector3 WorldPosition(const Transform& transform, const Vector3& localPosition) {
    if (localPosition == transform.LocalPosition()) return transform.Position();
    const Transform* parent = transform.Parent();
    return parent ? parent->TransformPoint(localPosition) : localPosition;
}

// Changes the pivot without moving the rectangle's edges.
static void MovePivot(UIRect& rect, const Vector2& pivot) {
    const Vector2 min = rect.OffsetMin(), max = rect.OffsetMax();
    rect.SetPivot(pivot);
    rect.SetOffsets(min, max);
}

template<class T> void AnimatedProperty::BackUpGraphics(const Transform* transform) {
    if (graphics.use_count() != 1) graphics = std::make_shared<GraphicColors>(); // a copy may still need the old ones
    UIGraphicUtil::BackupGraphic<T>(*graphics, transform);
}

// A panel's fade and that of a page in it write the same alpha group. The later one must not save a passing value.
static void IgnoreRunningFades(GraphicColors& groups) {
    for (auto& [behaviour, color, hasLeft] : groups) {
        const AlphaGroup& group = *As<AlphaGroup>(behaviour);
        std::optional<float> alpha = VeskTweenerManager::getInstance().AlphaBeforeFade(group);
        if (!alpha) alpha = UIAnimatorFactory::getInstance().AlphaBeforeFade(group);
        if (alpha) color.setAlpha(*alpha);
    }
}

// The tint of a pressed button must not be saved either: the press may have started this very effect.
static void IgnorePress(GraphicColors& graphics) {
    for (auto& [behaviour, color, hasLeft] : graphics)
        if (const auto* graphic = As<Graphic>(behaviour)) color.setColor(UICommonScaler::ColorBeneath(*graphic));
}

namespace {
// Ends what animates its pooled instance, and undoes what tweens have changed in this use. A tween may leave its last
// value, which must not reach the instance's next user.
class TweensOfUse : public Component {
    TYPE(TweensOfUse, Component)
public:
    GraphicColors colors; // before the first tween that changed them, from inside or outside the instance

    void Keep(const AnimatedProperty::Target& target, const AnimatedProperty& before) {
        for (const Change& change : changes)
            if (change.object.Get() == target.controller && change.type == target.type) return;
        changes.push_back({target.controller, target.type, target.isLocal, before});
    }

    void OnPooled() override {
        const auto& instance = *Owner().Get<AInstanceAble>();
        VeskTweenerManager::getInstance().LetGo(instance);
        UIAnimatorFactory::getInstance().LetGo(instance);
        const auto undone = std::exchange(changes, {});
        for (const Change& change : std::views::reverse(undone)) // two may be of the same transform
            change.before.Recover({change.object.Get(), change.type, change.isLocal});
        UIGraphicUtil::RecoverGraphic(std::exchange(colors, {}));
    }

private:
    struct Change {
        Ref<EngineObject> object;
        ETweenPropertyType type;
        bool isLocal;
        AnimatedProperty before;
    };
    std::vector<Change> changes;
};
REGISTER(TweensOfUse)
}

bool IsPartOf(EngineObject* controller, const AInstanceAble& instance) {
    const Transform* transform = TransformOf(controller);
    return transform && AInstanceAble::PooledInstanceOf(transform->Owner()) == &instance;
}

static TweensOfUse* TweensOf(const Transform* animated) {
    AInstanceAble* instance = animated ? AInstanceAble::PooledInstanceOf(animated->Owner()) : nullptr;
    return instance ? &instance->Owner().GetOrAdd<TweensOfUse>() : nullptr;
}
void EndWithUse(const Transform* animated) { TweensOf(animated); }

// `knower` is a part of an instance that has kept its colours already.
static void KeepForPools(const std::shared_ptr<GraphicColors>& graphics, const Transform* knower = nullptr) {
    if (!graphics) return;

    for (const GraphicColor& entry : *graphics) {
        if (!entry.behaviour || entry.hasLeft) continue;
        AInstanceAble* instance = AInstanceAble::PooledInstanceOf(entry.behaviour->Owner());
        if (!instance || (knower && knower->Owner().IsBelow(instance->Owner()))) continue;

        GraphicColors& kept = instance->Owner().GetOrAdd<TweensOfUse>().colors;
        if (std::ranges::count(kept, entry.behaviour, &GraphicColor::behaviour) == 0) kept.push_back(entry);
    }
}

// The caller holds the result while it writes colours, which calls the graphics' listeners.
std::shared_ptr<GraphicColors> AnimatedProperty::OwnGraphics(const Target& target, bool isRunning) const {
    const Transform* transform = TransformOf(target.controller);
    auto held = graphics;
    if (held && transform) UIGraphicUtil::LetGoOfMoved(*held, *transform, isRunning);
    return held;
}

bool AnimatedProperty::BackUp(const Target& target, const VeskTweenerProperty& to, bool includesEffects) {
    if (!target.controller) return false;
    if (savedFor.Get() == target.controller) {
        KeepForPools(OwnGraphics(target, false), TransformOf(target.controller));
        return false;
    }
    savedFor = nullptr; // an old value must not count as one beneath this effect
    saved.Reset();

    Transform* transform = TransformOf(target.controller);
    switch (target.type) {
    case ETweenPropertyType::Position:
    case ETweenPropertyType::Scale:
        if (!transform) break;
        restPose = RestPose(*transform, target.type);
        shownPose = LocalPose(*transform, target.type);
        if (const auto* rect = As<UIRect>(transform))
            restAnchored = rect->AnchoredPosition() + Vector2{restPose.x - shownPose.x, restPose.y - shownPose.y};
        saved.setVector3(target.type == ETweenPropertyType::Position && !target.isLocal
                ? WorldPosition(*transform, restPose)
                : restPose);
        break;
    case ETweenPropertyType::Rotate:
        if (!transform) break;
        restPose = transform->LocalEulerAngles();
        saved.setVector3(target.isLocal ? restPose : transform->EulerAngles());
        break;
    case ETweenPropertyType::Color:
        if (includesEffects) BackUpGraphics<Component>(transform);
        else BackUpGraphics<Graphic>(transform);
        IgnorePress(*graphics);
        std::erase_if(*graphics, [](const GraphicColor& entry) { return As<AlphaGroup>(entry.behaviour); });
        break;
    case ETweenPropertyType::Pivot:
        if (auto* rect = As<UIRect>(transform)) {
            saved.setVector2(rect->Pivot());
            MovePivot(*rect, to.toVector2());
        }
        break;
    case ETweenPropertyType::Alpha:
        BackUpGraphics<AlphaGroup>(transform);
        if (auto* group = As<AlphaGroup>(target.controller))
            std::erase_if(*graphics, [&](const GraphicColor& entry) { return entry.behaviour.Get() != group; });
        IgnoreRunningFades(*graphics);
        if (target.controller->Is<AlphaGroup>()) saved.setAlpha(graphics->front().color.toAlpha());
        break;
    default: break;
    }
    savedFor = target.controller;
    if (target.type == ETweenPropertyType::UserDef) return true;

    TweensOfUse* tweens = TweensOf(transform);
    if (target.type == ETweenPropertyType::Color || target.type == ETweenPropertyType::Alpha) KeepForPools(graphics);
    else if (tweens) tweens->Keep(target, *this);
    return true;
}

void AnimatedProperty::Apply(
    const Target& target, const VeskTweenerProperty& value, bool isOffset, const Vector3& shift) {
    if (!target.controller) return;

    switch (target.type) {
    case ETweenPropertyType::Position:
    case ETweenPropertyType::Scale:
    case ETweenPropertyType::Rotate:
        if (Transform* transform = TransformOf(target.controller)) {
            const Vector3 pose = isOffset ? value.toVector3() + saved.toVector3() : value.toVector3();
            WritePose(*transform, target, target.type == ETweenPropertyType::Position ? pose + shift : pose);
            if (target.type != ETweenPropertyType::Rotate) shownPose = LocalPose(*transform, target.type);
        }
        break;
    case ETweenPropertyType::Color: // the saved value of a colour is zero, so an offset changes nothing
        if (auto held = OwnGraphics(target, true)) UIGraphicUtil::UpdateGraphicColor(*held, value.toColor());
        break;
    case ETweenPropertyType::Alpha:
        if (auto* group = As<AlphaGroup>(target.controller)) group->alpha = saved.toAlpha() * value.property1;
        else if (auto held = OwnGraphics(target, true)) UIGraphicUtil::UpdateGraphicAlpha(*held, value.property1);
        break;
    default: break;
    }
}

void AnimatedProperty::Recover(const Target& target) const {
    if (!target.controller || savedFor.Get() != target.controller) return;

    Transform* transform = TransformOf(target.controller);
    switch (target.type) {
    case ETweenPropertyType::Position:
    case ETweenPropertyType::Scale:
    case ETweenPropertyType::Rotate: // locally, because the parent may have moved
        if (transform) WritePose(*transform, {target.controller, target.type, true}, restPose);
        if (auto* rect = As<UIRect>(transform); rect && target.type == ETweenPropertyType::Position)
            rect->SetAnchoredPosition(restAnchored);
        break;
    case ETweenPropertyType::Pivot:
        if (auto* rect = As<UIRect>(transform)) MovePivot(*rect, saved.toVector2());
        break;
    case ETweenPropertyType::Color:
    case ETweenPropertyType::Alpha:
        if (auto held = OwnGraphics(target, false)) UIGraphicUtil::RecoverGraphic(*held);
        break;
    default: break;
    }
}

}
