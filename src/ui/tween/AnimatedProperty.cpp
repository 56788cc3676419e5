#include "ui/tween/AnimatedProperty.h"

#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/Shadow.h"

#include <list>
#include <optional>

namespace morvane {

// The layer also lists what moves an object, under a kind that is never seen. Later steps on the object wait for it.
static EffectKind MoveOf(EffectKind kind) { return static_cast<EffectKind>(-static_cast<int>(kind)); }

struct AnimatedProperty::Effect : EffectSource {
    // A transform, or a graphic, shadow or alpha group below it.
    struct Part {
        explicit Part(Component& component) : component(&component), layer(As<EffectLayer>(&component)) {}

        enum class State : uint8_t {
            Waits,   // it has not begun, or has ended and left its value
            IsShown, // on top of the own value
            Moves,   // sets the own value, as code would
            Yields   // leaves an element that fades by itself alone while its panel fades in
        };

        Ref<Component> component;
        EffectLayer* layer;
        State state = State::Waits;
        bool moves = false;          // whether this play moves the object, or shows its effect on top
        bool returns = false;        // to the object's own value, as a show does
        Vector4 home;                // that value, as it was before the effect
        std::optional<Vector4> left; // and as the effect has left it; empty before the first play
    };

    Effect(const Target& target)
        : EffectSource{TransformOf(target.controller)}, controller(target.controller),
          kind(static_cast<EffectKind>(target.type)) {}
    ~Effect() { Drop(); }
    Effect(const Effect&) = delete;

    void FindParts(SceneObject& root, bool includesShadows);
    void Begin(Part& part, const Target& target, const Vector3& end);
    bool Moves(const Part& part, const Target& target, const Vector3& end) const;
    void Apply(Part& part, const Target& target, const Vector4& value);
    void Move(Part& part, const Vector3& pose, bool isLocal) const;
    void Show(Part& part, const Vector4& change, bool waits);
    bool End(Part& part) { // returns whether it was seen
        const auto state = std::exchange(part.state, Part::State::Waits);
        if (state == Part::State::Moves) part.layer->EndEffect(MoveOf(kind), *this);
        return state == Part::State::IsShown && part.layer->EndEffect(kind, *this);
    }
    void Keep(Part& part);
    void Recover(Part& part);
    void Drop(Part& part) {
        End(part);
        part.component = nullptr;
    }
    void Drop() {
        ForEach([this](Part& part) { Drop(part); });
    }

    // Calls `action` for each part that still exists.
    template<class Action> void ForEach(Action action) {
        for (Part& part : parts)
            if (part.component) action(part);
    }

    // What has been moved elsewhere belongs to others now.
    bool IsOurs(const Part& part) const {
        const Transform* root = TransformOf(controller.Get());
        return root && part.component->Owner().IsBelow(root->Owner());
    }

    const Ref<EngineObject> controller;
    const EffectKind kind;
    std::list<Part> parts; // changes of a colour call listeners, which may add some
};

void AnimatedProperty::Effect::FindParts(SceneObject& root, bool includesShadows) {
    auto add = [this](Component& component) {
        if (std::ranges::none_of(parts, [&](const Part& part) { return part.component.Get() == &component; }))
            parts.emplace_back(component);
    };
    const bool isFade = kind == EffectKind::Alpha;
    if (!isFade && kind != EffectKind::Color) return add(root.GetTransform());
    if (auto* group = As<AlphaGroup>(controller); group && isFade) return add(*group);

    for (Component* part : root.GetAllInChildren<Component>(true))
        if (isFade ? part->Is<AlphaGroup>() : part->Is<Graphic>() || (includesShadows && part->Is<Shadow>()))
            add(*part);
}

// A show has to end where its panel was before all effects, wherever a hide or an earlier show has left that. So does a
// fade-in, since no factor brings back what has faded out. Anything else goes on from where the object is, but first
// takes back what it has left itself: a button that grows by a tenth at each click does not grow on and on.
void AnimatedProperty::Effect::Begin(Part& part, const Target& target, const Vector3& end) {
    const EffectLayer& layer = *part.layer;
    const bool isMoving = part.left && layer.HasEffectFor(MoveOf(kind), object); // by an earlier step, or by this one
    if (part.state == Part::State::IsShown || isMoving) return;

    const bool isFade = kind == EffectKind::Alpha;
    part.returns = isFade ? end.x != 0 : kind != EffectKind::Color && target.isOffset && end == Vector3();
    const bool isShow = part.returns && (isFade || part.left);

    const Vector4 own = layer.OwnValue(kind);
    const Vector4 found = isShow || layer.IsOnTheWay(kind, *this) ? layer.ValueBeforeEffects(kind, *this) : own;
    part.home = part.left ? EffectLayer::TakeBack(own, *part.left, part.home, found) : found;
    part.left = own;
    part.moves = Moves(part, target, end);
    if (!target.isOffset && part.component->Is<Transform>()) part.returns = !part.moves;

    const Transform* element = &part.component->GetTransform();
    const bool yields = isFade && part.returns && element != object && layer.HasEffectFor(kind, element);
    part.state = yields ? Part::State::Yields : Part::State::Waits;
}

// Returns what a tween without offset would set to get an own value.
static Vector3 LocalPose(const Transform& transform, EffectKind kind, const Vector4& own) {
    const bool isPlace = kind == EffectKind::Position; // a rectangle's own value is the place from its anchors
    return isPlace ? transform.LocalPosition() + ToVector3(own - transform.OwnValue(kind)) : ToVector3(own);
}

bool AnimatedProperty::Effect::Moves(const Part& part, const Target& target, const Vector3& end) const {
    const auto* transform = As<Transform>(part.component);
    if (!transform) return false;

    const bool isScale = kind == EffectKind::Scale;
    if (isScale && (part.home.x == 0 || part.home.y == 0)) return true; // no factor makes a scale out of nothing
    if (target.isOffset) return false;

    const Vector3 way = end - LocalPose(*transform, kind, part.home);
    const bool isFlat = transform->Is<UIRect>() && kind != EffectKind::Angles; // a widget's depth is often left out
    return SquaredLength(Vector3{way.x, way.y, isFlat ? 0 : way.z}) > 1e-6f || !(target.isLocal || isScale);
}

bool AnimatedProperty::BackUp(const Target& target, const VeskTweenerProperty& end, bool includesShadows) {
    Transform* transform = TransformOf(target.controller);
    if (!transform || target.type == ETweenPropertyType::UserDef) return false;

    const bool isFirst = !IsFor(target), isPivot = target.type == ETweenPropertyType::Pivot;
    if (isPivot && !isFirst) return false;
    if (isFirst) effect = std::make_shared<Effect>(target); // copies may need the old one

    const auto held = effect;
    held->FindParts(transform->Owner(), includesShadows);
    held->ForEach([&](Effect::Part& part) {
        if (!held->IsOurs(part)) return;

        const bool isLook = held->kind == EffectKind::Color || held->kind == EffectKind::Alpha;
        KeepForNextUse(part.component.Get(), isLook ? EKeptProperty::Color : static_cast<EKeptProperty>(target.type));
        held->Begin(part, target, end.toVector3());
    });
    if (isPivot) {
        transform->SetOwnValue(EffectKind::Pivot, end.toVector4());
        held->parts.front().left = transform->OwnValue(EffectKind::Pivot);
    }
    return isFirst;
}

void AnimatedProperty::Effect::Move(Part& part, const Vector3& pose, bool isLocal) const {
    auto& transform = *As<Transform>(part.component);
    if (kind == EffectKind::Scale) transform.SetLocalScale(pose);
    else if (kind == EffectKind::Position) isLocal ? transform.SetLocalPosition(pose) : transform.SetPosition(pose);
    else isLocal ? transform.SetLocalEulerAngles(pose) : transform.SetEulerAngles(pose);
    part.left = transform.OwnValue(kind);
    part.state = Part::State::Moves;
    transform.ShowEffect(MoveOf(kind), *this, {});
}

void AnimatedProperty::Effect::Show(Part& part, const Vector4& change, bool waits) {
    EffectLayer& layer = *part.layer;
    if (part.state != Part::State::IsShown) {
        if (waits && layer.HasEffectFor(kind, object)) return;

        // An earlier step may have left another value since the start, or a layout may have set one. A hide that has
        // interrupted a show begins where that was stopped.
        const Vector4 own = layer.OwnValue(kind), before = layer.ValueBeforeEffects(kind, *this);
        part.home = EffectLayer::TakeBack(own, *part.left, part.home, before);
        if (part.home != own && (part.returns || !layer.IsOnTheWay(kind, *this)))
            layer.LeaveValue(kind, *this, part.home);
        part.left = layer.OwnValue(kind);
        if (!part.component) return; // a listener has ended it
        part.state = Part::State::IsShown;
    }
    layer.ShowEffect(kind, *this, change);
}

// Turns an offset in the space of the world into one in the parent's.
static Vector3 InParent(const Transform& transform, EffectKind kind, const Vector3& offset) {
    const Transform* parent = transform.Parent();
    if (!parent) return offset;
    if (kind == EffectKind::Position) return parent->WorldToLocal().MultiplyVector(offset);

    const Quaternion world = parent->Rotation() * transform.LocalRotation();
    return (parent->Rotation().Inverse() * Quaternion::Euler(world.EulerAngles() + offset)).EulerAngles() -
        transform.LocalEulerAngles();
}

void AnimatedProperty::Effect::Apply(Part& part, const Target& target, const Vector4& value) {
    if (!IsOurs(part)) return (void)End(part);
    if (part.state == Part::State::Yields) return;
    if (kind == EffectKind::Color) return Show(part, value, target.waits);
    if (kind == EffectKind::Alpha) return Show(part, {1, 1, 1, value.x}, target.waits);

    const auto& transform = *As<Transform>(part.component);
    if (target.waits && part.state != Part::State::Moves && transform.HasEffectFor(MoveOf(kind), object)) {
        if (!target.isOffset) { // it will go on from where the earlier step has moved the object
            End(part);
            part.moves = true;
        }
        if (part.state == Part::State::Waits) return;
    }

    const Vector3 home = LocalPose(transform, kind, part.home), set = ToVector3(value);
    const Vector3 pose = target.isOffset ? home + set : set;
    const bool isScale = kind == EffectKind::Scale, isLocal = target.isLocal || isScale;
    if (part.moves) return Move(part, pose, isLocal);
    if (isScale)
        return Show(part, {pose.x / home.x, pose.y / home.y, home.z == 0 ? 1 : pose.z / home.z, 0}, target.waits);

    const Vector3 offset = target.isOffset ? set : set - home;
    Show(part, ToVector4(isLocal ? offset : InParent(transform, kind, offset)), target.waits);
}

void AnimatedProperty::Apply(const Target& target, const VeskTweenerProperty& value, const Vector3& shift) {
    if (!IsFor(target) || target.type == ETweenPropertyType::Pivot) return;

    const auto held = effect;
    const bool isPlace = target.type == ETweenPropertyType::Position;
    const Vector4 shown = isPlace ? value.toVector4() + ToVector4(shift) : value.toVector4();
    held->ForEach([&](Effect::Part& part) { held->Apply(part, target, shown); });
}

void AnimatedProperty::Effect::Keep(Part& part) {
    const Vector4 seen = part.layer->SeenValue(kind);
    if (!End(part)) return; // it was set already, or a later effect goes on

    // What is hidden at the end of a fade must not come back half transparent.
    const Component& component = *part.component;
    const bool isSeen = &component == controller.Get() || (component.IsEnabled() && component.Owner().IsActiveSelf());
    if (!IsOurs(part) || (kind == EffectKind::Alpha && !isSeen)) return;

    const Vector4 own = part.layer->OwnValue(kind);
    part.home = EffectLayer::TakeBack(own, *part.left, part.home, own); // code may have set it since the start
    if (seen != own) part.layer->LeaveValue(kind, *this, seen, part.returns);
    part.left = part.layer->OwnValue(kind); // angles are rounded
}

void AnimatedProperty::Effect::Recover(Part& part) {
    End(part);
    if (!part.left || !IsOurs(part)) return;

    const Vector4 own = part.layer->OwnValue(kind), value = EffectLayer::TakeBack(own, *part.left, part.home, own);
    part.left = part.home = value;
    if (value == own) return;
    if (part.moves) part.layer->SetOwnValue(kind, value);
    else part.layer->LeaveValue(kind, *this, value);
}

void AnimatedProperty::Keep() const {
    if (const auto held = effect) held->ForEach([&](Effect::Part& part) { held->Keep(part); });
}

void AnimatedProperty::Recover() const {
    if (const auto held = effect) held->ForEach([&](Effect::Part& part) { held->Recover(part); });
}

void AnimatedProperty::LetGo(const AInstanceAble& instance) const {
    if (const auto held = effect)
        held->ForEach([&](Effect::Part& part) {
            if (IsPartOf(part.component.Get(), instance)) held->Drop(part);
        });
}

void AnimatedProperty::Forget() {
    if (const auto held = std::exchange(effect, nullptr)) held->Drop();
}

bool AnimatedProperty::IsFor(const Target& target) const {
    return effect && target.controller && effect->controller == target.controller &&
        effect->kind == static_cast<EffectKind>(target.type);
}

GraphicColors AnimatedProperty::Graphics() const {
    GraphicColors colors;
    if (effect)
        effect->ForEach([&](const Effect::Part& part) {
            if (!part.component->Is<Transform>()) colors.emplace_back(part.component).color.setVector4(part.home);
        });
    return colors;
}

VeskTweenerProperty AnimatedProperty::Saved(const Target& target) const {
    VeskTweenerProperty saved;
    if (!IsFor(target) || effect->parts.empty()) return saved;

    const Effect::Part& part = effect->parts.front();
    if (As<AlphaGroup>(target.controller)) saved.setAlpha(part.home.w);
    const auto* transform = As<Transform>(part.component);
    if (!transform) return saved;

    Vector3 pose = LocalPose(*transform, effect->kind, part.home);
    if (const Transform* parent = target.isLocal ? nullptr : transform->Parent()) {
        if (effect->kind == EffectKind::Position) pose = parent->TransformPoint(pose);
        if (effect->kind == EffectKind::Angles) pose = (parent->Rotation() * Quaternion::Euler(pose)).EulerAngles();
    }
    saved.setVector3(pose);
    return saved;
}

}
