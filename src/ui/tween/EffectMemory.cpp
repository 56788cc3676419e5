/*
 * Finds the pose or colour that an object would have without the effects shown on it. Each memory
 * enters itself in one shared list when it is made, leaves it when it is destroyed, and gets a
 * rising stamp when it is marked as written. A search starts from the value that shows and goes
 * from the latest stamp to earlier ones, as long as each effect accounts for the value found so
 * far. The tests for an overwritten or moved widget go through the same list.
 */
#include "ui/tween/EffectMemory.h"

#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/Graphic.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/tween/KeepForNextUse.h"
#include "ui/tween/UICommonScaler.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/list/ListView.h"
#include "ui/widgets/motion/ScaleTween.h"

#include <limits>

namespace morvane {

// The list is created at the first use and never freed, so a memory that is destroyed as late as
// program exit can still take itself out of it.
static std::vector<EffectMemory*>& Memories() {
    static auto& memories = *new std::vector<EffectMemory*>;
    return memories;
}

EffectMemory::EffectMemory(EngineObject& controller, ETweenPropertyType type) : controller(&controller), type(type) {
    Memories().push_back(this);
}

const std::vector<EffectMemory*>& EffectMemory::All() { return Memories(); }

EffectMemory::~EffectMemory() { std::erase(Memories(), this); }

// The first stamp is 1, so a `lastWrite` of 0 means that the effect has not written yet, and
// BeneathEffects passes it over.
void EffectMemory::MarkWritten() {
    static uint64_t writes = 0;
    lastWrite = ++writes;
}

Vector3 PoseOf(const Transform& transform, ETweenPropertyType type) {
    if (type == ETweenPropertyType::Scale) return transform.LocalScale();
    if (type == ETweenPropertyType::Rotate) return transform.LocalEulerAngles();

    const auto* rect = As<UIRect>(&transform);
    if (!rect) return type == ETweenPropertyType::Pivot ? Vector3() : transform.LocalPosition();
    if (type == ETweenPropertyType::Pivot) return {rect->Pivot().x, rect->Pivot().y, 0};
    return {rect->AnchoredPosition().x, rect->AnchoredPosition().y, rect->LocalPosition().z};
}

static void MovePivot(UIRect* rect, const Vector3& pivot) {
    if (!rect) return;

    // Both offsets are read before the pivot changes and written back afterwards, so that the
    // anchored position takes up the difference and not the edges.
    const Vector2 min = rect->OffsetMin(), max = rect->OffsetMax();
    rect->SetPivot({pivot.x, pivot.y});
    rect->SetOffsets(min, max);
}

void SetPose(Transform& transform, ETweenPropertyType type, const Vector3& pose) {
    if (type == ETweenPropertyType::Scale) return transform.SetLocalScale(pose);
    if (type == ETweenPropertyType::Rotate) return transform.SetLocalEulerAngles(pose);

    auto* rect = As<UIRect>(&transform);
    if (type == ETweenPropertyType::Pivot) return MovePivot(rect, pose);
    // For a rectangle this call is needed only for z. It also sets x and y, but in the parent's
    // space, so the anchored position has to be written after it.
    if (!rect || pose.z != rect->LocalPosition().z) transform.SetLocalPosition(pose);
    if (rect) rect->SetAnchoredPosition({pose.x, pose.y});
}

static Vector3 PoseBeneathPress(const Transform& transform, ETweenPropertyType type) {
    return type == ETweenPropertyType::Scale ? UICommonScaler::ScaleBeneath(transform) : PoseOf(transform, type);
}

static bool IsRunning(const EffectMemory& memory) {
    return VeskTweenerManager::getInstance().IsRunning(memory) || UIAnimatorFactory::getInstance().IsRunning(memory);
}

// Goes down from the effect that has written last, as long as each one's value is what shows above it. `find` returns
// an effect's value at rest and the one shown, if it has written this value.
template<class Value, class Find> static Value BeneathEffects(Value value, bool alsoEnded, const Find& find) {
    // Example: A has rest 0 and shown 10, and B wrote later with rest 10 and shown 30. A value of
    // 30 is B's and becomes 10, which is A's and becomes 0. If code has set 25 meanwhile, B does
    // not account for it, and 25 is returned at once. `above` falls with each round, so no memory
    // is taken twice and the loop ends.
    for (uint64_t above = std::numeric_limits<uint64_t>::max();;) {
        const EffectMemory* latest = nullptr;
        for (const EffectMemory* memory : Memories())
            if (memory->lastWrite > (latest ? latest->lastWrite : 0) && memory->lastWrite < above && find(*memory) &&
                (alsoEnded || IsRunning(*memory)))
                latest = memory;
        if (!latest) return value;

        // `latest` was chosen only because `find` returned a value for it, so the result can be
        // dereferenced.
        const auto [rest, shown] = *find(*latest);
        if (value != shown) return value;
        value = rest;
        above = latest->lastWrite;
    }
}

// Pop-ins write the scale in each frame, whatever else does.
static std::optional<Vector3> PopInScale(const Transform& transform) {
    // A pop-in that is playing answers with its end scale, as the scale of the moment is just a
    // point on its way. With no such pop-in and no list above the parent, the result is empty and
    // the caller searches the effects.
    const auto* popIn = transform.Owner().Get<ScaleTween>();
    if (popIn && popIn->IsPlaying()) return popIn->EndScale();

    const SceneObject* parent = transform.Owner().Parent();
    const auto* list = parent ? parent->GetInParents<ListView>() : nullptr;
    return list ? list->EntryEndScale(transform) : std::nullopt;
}

// These two return what an effect remembers of the value: the one at rest and the one shown.
static auto PoseIn(const Transform& transform, ETweenPropertyType type) {
    return [&transform, type](const EffectMemory& memory) {
        // A controller may be a scene object, a component or a transform, so they are compared by
        // the transform that they lead to.
        const bool isWriter = memory.type == type && TransformOf(memory.controller.Get()) == &transform;
        return isWriter ? std::optional(std::pair(memory.rest, memory.shown)) : std::nullopt;
    };
}
static auto ColorIn(const Component& behaviour) {
    return [&behaviour](const EffectMemory& memory) {
        const auto written = std::ranges::find(memory.colors, &behaviour, &GraphicColor::GetBehaviour);
        // An entry that has left no longer accounts for the colour, even if the value happens to
        // match.
        return written != memory.colors.end() && !written->hasLeft
            ? std::optional(std::pair(written->color.toColor(), written->shown))
            : std::nullopt;
    };
}

Vector3 PoseAtRest(const Transform& transform, ETweenPropertyType type, bool alsoEnded) {
    if (type == ETweenPropertyType::Scale)
        if (const auto scale = PopInScale(transform)) return *scale;

    return BeneathEffects(PoseBeneathPress(transform, type), alsoEnded, PoseIn(transform, type));
}

Color ColorAtRest(const Component& behaviour, bool alsoEnded) {
    return BeneathEffects(UIGraphicUtil::ColorOf(behaviour), alsoEnded, ColorIn(behaviour));
}

bool IsMovedByEffect(const Transform& transform) {
    return std::ranges::any_of(
        Memories(), [find = PoseIn(transform, ETweenPropertyType::Position)](const EffectMemory* memory) {
            return find(*memory) && IsRunning(*memory);
        });
}

template<class Value, class Find> static bool IsShownByEffect(const Value& value, const Find& find) {
    return std::ranges::any_of(Memories(), [&](const EffectMemory* memory) {
        const auto found = find(*memory);
        return found && found->second == value && IsRunning(*memory);
    });
}

bool EffectMemory::IsOverwritten() const {
    const auto* rect = As<UIRect>(TransformOf(controller.Get()));
    if (!rect) return false; // such as a camera, by whose view labels over heads have been placed

    // A value that this effect has not written is still no overwrite if another running effect
    // shows it, as when two tweens work on one widget.
    const auto isOverwritten = [this](const auto& now, const auto& written, const auto& find) {
        return now != written && IsRunning(*this) && !IsShownByEffect(now, find);
    };
    // A position is tested only if the effect is an offset. Any other position falls through to
    // the last return and gives false.
    if (type == ETweenPropertyType::Position && effect.isOffset)
        return isOverwritten(PoseOf(*rect, type), shown, PoseIn(*rect, type));
    return type == ETweenPropertyType::Alpha && std::ranges::any_of(colors, [&](const GraphicColor& entry) {
        const Component* behaviour = entry.behaviour.Get();
        if (!behaviour || entry.hasLeft) return false;

        // A graphic that was not faded when its entry was last updated, but is now, has come into
        // the fade since. That counts even if its colour is still the one written.
        const bool hasAppeared = !entry.isFaded && UIGraphicUtil::IsFaded(*behaviour, controller.Get());
        return (hasAppeared && IsRunning(*this)) ||
            isOverwritten(UIGraphicUtil::ColorOf(*behaviour), entry.shown, ColorIn(*behaviour));
    });
}

void EffectMemory::UpdateRest(const Transform& transform) {
    // Example: with rest 0 and shown 40, reading 40 or 0 changes nothing. Reading 15 means that
    // something else wrote it: the rest becomes 15, or what lies beneath if 15 is itself what
    // another effect has left.
    const Vector3 now = PoseBeneathPress(transform, type);
    if (now != shown && now != rest) rest = PoseAtRest(transform, type, true);
}

}
