#pragma once

#include "ui/tween/UIGraphicUtil.h"

#include <memory>

namespace morvane {

// What an effect remembers of the value that it animates: the value at rest, and the one that it has written last. If
// anything else shows at the effect's next step or play, code or a layout has set it, and that is the new value at
// rest. The copies of a tween share one memory. All memories are listed, since an effect has to look beneath the
// others.
struct EffectMemory : std::enable_shared_from_this<EffectMemory> {
    EffectMemory(EngineObject& controller, ETweenPropertyType type);
    ~EffectMemory();
    EffectMemory(const EffectMemory&) = delete;

    void UpdateRest(const Transform& transform); // finds the pose that anything else has set
    void MarkWritten();                          // the latest effect to write is on top
    // Returns whether a layout or code has set a widget's place or alpha since the running effect has written it, or
    // has activated a widget that is to fade.
    bool IsOverwritten() const;

    static const std::vector<EffectMemory*>& All();

    const Ref<EngineObject> controller;
    const ETweenPropertyType type;
    Vector3 rest, shown;  // of a transform, as PoseOf returns them
    GraphicColors colors; // of the graphics or alpha groups below it
    uint64_t lastWrite = 0;

    struct {
        VeskTweenerProperty value;
        Vector3 shift;
        bool isOffset = false, isLocal = true;
    } effect; // as last applied
};

// Returns a transform's local position, scale, rotation or pivot. A rectangle's position is the one from its anchors,
// which stays when its parent is resized.
Vector3 PoseOf(const Transform& transform, ETweenPropertyType type);
// A new pivot does not move the rectangle's edges.
void SetPose(Transform& transform, ETweenPropertyType type, const Vector3& pose);

// These return what would show without the press feedback and the running effects, and with `alsoEnded`, without what
// earlier ones have left. The colour is that of a graphic, a shadow or an alpha group.
Vector3 PoseAtRest(const Transform& transform, ETweenPropertyType type, bool alsoEnded);
Color ColorAtRest(const Component& behaviour, bool alsoEnded);
bool IsMovedByEffect(const Transform& transform); // at the moment

}
