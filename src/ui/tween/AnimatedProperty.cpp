#include "ui/tween/AnimatedProperty.h"

#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/Shadow.h"

#include <list>
#include <optional>

namespace morvane {

struct AnimatedProperty::Effect : EffectSource {
    // A transform, or a graphic, shadow or alpha group below it.
    struct Part {
        explicit Part(Component& component) : component(&component), layer(As<EffectLayer>(&component)) {}

        enum class State : uint8_t {
            Waits, // for its next step or play
            Shows, // on top of the own value
            Moves, // sets the own value, as code would
            Yields // leaves an element that fades by itself alone while its panel fades in
        };

        Ref<Component> component;
        EffectLayer* layer;
        State state = State::Waits;
        std::optional<LeftValue> left; // empty before the first play
        Vector3 whole;                 // the scale that offsets refer to: a hide may begin at a smaller one
    };

    Effect(const Target& target)
        : EffectSource{TransformOf(target.controller)}, controller(target.controller),
          kind(static_cast<EffectKind>(target.type)) {}
    ~Effect() { Drop(); }
    Effect(const Effect&) = delete;

    void FindParts(SceneObject& root, bool includesShadows);
    Vector4 Home(const Part& part) const;
    void Start(Part& part, const Target& target);
    bool Moves(const Part& part, const Target& target, const Vector4& home) const;
    void Apply(Part& part, const Target& target, const Vector4& value);
    void Move(Part& part, const Vector3& pose, bool isLocal) const;
    bool End(Part& part) { // returns whether it was seen
        part.state = Part::State::Waits;
        return part.layer->EndEffect(kind, *this);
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
    bool returns = false;  // whether one of its steps is a show or a fade-in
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

// Returns the own value on which a play is based. It goes on from where the object is, but first takes back what it has
// left itself: a button that grows by a tenth at each click does not grow on and on. A show also takes back what other
// effects have left, since it has to end where its panel was before a hide. So does a fade-in, since no factor brings
// back what has faded out.
Vector4 AnimatedProperty::Effect::Home(const Part& part) const {
    const bool isShow = returns && (part.left || kind == EffectKind::Alpha);
    const Vector4 own = part.layer->OwnValue(kind), found = isShow ? part.layer->ValueBeforeEffects(kind, *this) : own;
    return part.left ? part.left->Undo(own, found) : found;
}

bool AnimatedProperty::BackUp(const Target& target, bool includesShadows) {
    Transform* transform = TransformOf(target.controller);
    if (!transform || target.type == ETweenPropertyType::UserDef) return false;

    const bool isFirst = !IsFor(target), isPivot = target.type == ETweenPropertyType::Pivot;
    if (isPivot && !isFirst) return false;
    if (isFirst) effect = std::make_shared<Effect>(target); // copies may need the old one

    const auto held = effect;
    const bool isFade = held->kind == EffectKind::Alpha, isLook = isFade || held->kind == EffectKind::Color;
    held->returns |=
        isFade ? target.end.property1 != 0 : !isLook && target.isOffset && target.end.toVector3() == Vector3();
    held->FindParts(transform->Owner(), includesShadows);
    held->ForEach([&](Effect::Part& part) {
        if (!held->IsOurs(part)) return;

        KeepForNextUse(part.component.Get(), isLook ? EKeptProperty::Color : static_cast<EKeptProperty>(target.type));
        if (part.state == Effect::Part::State::Waits) part.left = {held->Home(part), part.layer->OwnValue(held->kind)};
    });
    if (isPivot) {
        transform->SetOwnValue(EffectKind::Pivot, target.end.toVector4());
        held->parts.front().left->value = transform->OwnValue(EffectKind::Pivot);
    }
    return isFirst;
}

bool AnimatedProperty::Join(const Target& target, const AnimatedProperty& earlier) {
    if (!earlier.IsFor(target) || target.type == ETweenPropertyType::Pivot) return false;

    earlier.effect->returns |= effect->returns;
    effect = earlier.effect;
    return true;
}

// Returns what a tween without offset would set to get an own value.
static Vector3 LocalPose(const Transform& transform, EffectKind kind, const Vector4& own) {
    const bool isPlace = kind == EffectKind::Position; // a rectangle's own value is the place from its anchors
    return isPlace ? transform.LocalPosition() + ToVector3(own - transform.OwnValue(kind)) : ToVector3(own);
}

// Whether no change on top can show the play: it ends at another place than `home`, or in the space of the world.
bool AnimatedProperty::Effect::Moves(const Part& part, const Target& target, const Vector4& home) const {
    const auto* transform = As<Transform>(part.component);
    if (!transform) return false;

    const bool isScale = kind == EffectKind::Scale;
    if (isScale && (part.whole.x == 0 || part.whole.y == 0)) return true; // no factor makes a scale out of nothing
    if (target.isOffset) return false;

    const Vector3 way = target.end.toVector3() - LocalPose(*transform, kind, home);
    const bool isFlat = transform->Is<UIRect>() && kind != EffectKind::Angles; // a widget's depth is often left out
    return SquaredLength(Vector3{way.x, way.y, isFlat ? 0 : way.z}) > 1e-6f || !(target.isLocal || isScale);
}

void AnimatedProperty::Effect::Start(Part& part, const Target& target) {
    EffectLayer& layer = *part.layer;
    const Transform* element = &part.component->GetTransform();
    const bool isFadeIn = returns && kind == EffectKind::Alpha,
               yields = isFadeIn && element != object && layer.HasEffectFor(kind, element);
    const Vector4 home = Home(part);
    const Vector4 before = layer.ValueBeforeEffects(kind, *this);
    part.whole = ToVector3(target.isOffset && home.x < before.x ? before : home);
    part.state = yields ? Part::State::Yields : Moves(part, target, home) ? Part::State::Moves : Part::State::Shows;
    if (part.state == Part::State::Moves) layer.ListMove(kind, *this); // later ones that wait leave it in sight
    if (part.state == Part::State::Shows && home != layer.OwnValue(kind)) layer.LeaveValue(kind, *this, home);
    part.left = {home, layer.OwnValue(kind)};
}

void AnimatedProperty::Effect::Move(Part& part, const Vector3& pose, bool isLocal) const {
    auto& transform = *As<Transform>(part.component);
    if (kind == EffectKind::Scale) transform.SetLocalScale(pose);
    else if (kind == EffectKind::Position) isLocal ? transform.SetLocalPosition(pose) : transform.SetPosition(pose);
    else isLocal ? transform.SetLocalEulerAngles(pose) : transform.SetEulerAngles(pose);
    part.left->value = transform.OwnValue(kind);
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
    if (target.waits && part.layer->HasEffectFor(kind, object)) return; // an earlier step or effect stays in sight
    if (part.state == Part::State::Waits) Start(part, target);
    if (!part.component || part.state == Part::State::Yields) return; // a listener may have ended it

    EffectLayer& layer = *part.layer;
    if (kind == EffectKind::Color) return layer.ShowEffect(kind, *this, value);
    if (kind == EffectKind::Alpha) return layer.ShowEffect(kind, *this, {1, 1, 1, value.x});

    const bool isScale = kind == EffectKind::Scale, isLocal = target.isLocal || isScale;
    const Vector3 set = ToVector3(value);
    if (part.state == Part::State::Moves && !target.isOffset) return Move(part, set, isLocal);

    const auto& transform = *As<Transform>(part.component);
    const Vector3 home = LocalPose(transform, kind, part.left->before);
    if (part.state == Part::State::Moves) return Move(part, home + set, isLocal);
    if (isScale) {
        const Vector3 whole = part.whole, scale = target.isOffset ? whole + set : set;
        return layer.ShowEffect(
            kind, *this, {scale.x / whole.x, scale.y / whole.y, whole.z == 0 ? 1 : scale.z / whole.z, 0});
    }

    const Vector3 offset = target.isOffset ? set : set - home;
    layer.ShowEffect(kind, *this, ToVector4(isLocal ? offset : InParent(transform, kind, offset)));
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
    part.left->before = part.left->Undo(own); // code may have set it since the start
    if (seen != own) part.layer->LeaveValue(kind, *this, seen);
    part.left->value = part.layer->OwnValue(kind); // angles are rounded
}

void AnimatedProperty::Effect::Recover(Part& part) {
    End(part);
    if (!part.left || !IsOurs(part)) return;

    EffectLayer& layer = *part.layer;
    const Vector4 own = layer.OwnValue(kind), value = part.left->Undo(own);
    part.left = {value, value};
    if (value == own) return;
    if (layer.ValueBeforeEffects(kind, *this) == own) layer.SetOwnValue(kind, value);
    else layer.LeaveValue(kind, *this, value); // a hide may go back to where it has interrupted a show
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
            if (part.left && !part.component->Is<Transform>())
                colors.emplace_back(part.component).color.setVector4(part.left->before);
        });
    return colors;
}

VeskTweenerProperty AnimatedProperty::Saved(const Target& target) const {
    VeskTweenerProperty saved;
    if (!IsFor(target) || effect->parts.empty()) return saved;

    const Effect::Part& part = effect->parts.front();
    if (!part.left) return saved;
    if (As<AlphaGroup>(target.controller)) saved.setAlpha(part.left->before.w);
    const auto* transform = As<Transform>(part.component);
    if (!transform) return saved;

    Vector3 pose = LocalPose(*transform, effect->kind, part.left->before);
    if (const Transform* parent = target.isLocal ? nullptr : transform->Parent()) {
        if (effect->kind == EffectKind::Position) pose = parent->TransformPoint(pose);
        if (effect->kind == EffectKind::Angles) pose = (parent->Rotation() * Quaternion::Euler(pose)).EulerAngles();
    }
    saved.setVector3(pose);
    return saved;
}

}
