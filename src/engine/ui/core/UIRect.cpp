/*
 * Derives a rectangle's local position and size from its anchors, pivot, anchoredPosition and
 * sizeDelta. Setters store these values and call Arrange, which passes a changed rectangle on to
 * the children and then notifies the object's own components. Layout is separate: changes of
 * children or of the enabled state request it, and Rebuild carries it out in the canvas pass.
 * Screen positions are converted by intersecting a view ray with the rectangle's plane.
 */
#include "engine/ui/core/UIRect.h"

#include "engine/base/ForEachCopy.h"
#include "engine/render/Camera.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

REGISTER(UIRect)

UIRect& UIRect::Of(SceneObject& object) {
    auto* rect = As<UIRect>(&object.GetTransform());
    return rect ? *rect : object.Add<UIRect>();
}

void UIRect::SetAnchors(const Vector2& min, const Vector2& max) {
    anchorMin = min;
    anchorMax = max;
    Arrange();
}

void UIRect::SetOffsets(const Vector2& min, const Vector2& max) {
    sizeDelta = max - min;
    // Offsets of 10 and 110 with a pivot of 0.5 give a sizeDelta of 100 and an anchoredPosition of
    // 60. Both members are stored before the single Arrange, so no hook sees a half-changed
    // rectangle.
    anchoredPosition = min + Scale(sizeDelta, pivot);
    Arrange();
}

void UIRect::SetLocalPosition(const Vector3& position) {
    const Vector2 origin = PivotOrigin();
    // Reverses the sum in Arrange; otherwise the next Arrange would move the rectangle back.
    anchoredPosition = {position.x - origin.x, position.y - origin.y};
    Transform::SetLocalPosition(position);
}

Vector4 UIRect::OwnValue(EffectKind kind) const {
    if (kind == EffectKind::Position) return {anchoredPosition.x, anchoredPosition.y, LocalPosition().z, 0};
    return kind == EffectKind::Pivot ? Vector4{pivot.x, pivot.y, 0, 0} : Transform::OwnValue(kind);
}

void UIRect::SetOwnValue(EffectKind kind, const Vector4& value) {
    if (kind == EffectKind::Position) {
        // Anchors do not govern z, so it goes straight to the base class, while x and y go through
        // anchoredPosition.
        if (value.z != LocalPosition().z) Transform::SetLocalPosition({localPosition.x, localPosition.y, value.z});
        SetAnchoredPosition({value.x, value.y});
    } else if (kind == EffectKind::Pivot) {
        // Read before the pivot changes, because SetPivot alone would shift the rectangle. With a
        // width of 100, moving the pivot from 0.5 to 0 would turn the offsets -50 and 50 into 0
        // and 100; restoring them sets anchoredPosition to -50 instead.
        const Vector2 min = OffsetMin(), max = OffsetMax();
        SetPivot({value.x, value.y});
        SetOffsets(min, max);
    } else {
        Transform::SetOwnValue(kind, value);
    }
}

void UIRect::SetSizeWithCurrentAnchors(Axis axis, float size) {
    Vector2 delta = sizeDelta;
    // In a parent 400 wide, anchors at 0.25 and 0.75 already span 200, so a size of 300 needs a
    // sizeDelta of 100.
    Along(delta, axis) = size - Along(ParentRect().Size(), axis) * (Along(anchorMax, axis) - Along(anchorMin, axis));
    SetSizeDelta(delta);
}

void UIRect::SetInsetAndSizeFromParentEdge(RectEdge edge, float inset, float size) {
    const Axis axis = edge == RectEdge::Top || edge == RectEdge::Bottom ? Axis::Vertical : Axis::Horizontal;
    const bool isFarEdge = edge == RectEdge::Top || edge == RectEdge::Right;
    const float fraction = Along(pivot, axis);
    // The bool becomes 0 or 1, which puts both anchors on the chosen edge.
    Along(anchorMin, axis) = Along(anchorMax, axis) = isFarEdge;
    Along(sizeDelta, axis) = size;
    // With an inset of 10, a size of 100 and a pivot of 0.5, this is 60 from a near edge and -60
    // from a far one.
    Along(anchoredPosition, axis) = isFarEdge ? -inset - size * (1 - fraction) : inset + size * fraction;
    Arrange();
}

std::array<Vector3, 4> UIRect::LocalCorners() const {
    const Vector2 min = rect.Min(), max = rect.Max();
    return {Vector3{min.x, min.y, 0}, {min.x, max.y, 0}, {max.x, max.y, 0}, {max.x, min.y, 0}};
}

std::array<Vector3, 4> UIRect::WorldCorners() const {
    std::array<Vector3, 4> corners = LocalCorners();
    for (Vector3& corner : corners) corner = TransformPoint(corner);
    return corners;
}

Rect UIRect::BoxAround(const UIRect& other, const Rect& part, bool includesEffects) const {
    const Vector2 min = part.Min(), max = part.Max();
    const Bounds box = Bounds::FromCorners({min.x, min.y, 0}, {max.x, max.y, 0})
                           .Transformed(other.LocalToSpaceOf(*this, includesEffects));
    return {box.Min().x, box.Min().y, box.Size().x, box.Size().y};
}

// The plane passes through the translation t and is spanned by the matrix's x and y columns. The z column is not used,
// so a z scale of zero is harmless.
std::optional<UIRect::Meeting> UIRect::Meet(const Ray& line) const {
    const Matrix4x4& m = LocalToWorld();
    const Vector3 x{m(0, 0), m(1, 0), m(2, 0)}, y{m(0, 1), m(1, 1), m(2, 1)}, t{m(0, 3), m(1, 3), m(2, 3)};
    const Vector3 normal = Cross(x, y);
    const float area = SquaredLength(normal), slope = Dot(normal, line.direction);
    // Since `area` is the squared length of the normal, the comparison is relative and does not
    // depend on the rectangle's scale.
    if (area == 0 || slope * slope < area * 1e-10f) return {}; // degenerate, or seen edge-on

    const float distance = Dot(normal, t - line.origin) / slope;
    const Vector3 point = line.At(distance) - t;
    // Solves point = a * x + b * y, which also works for skewed axes. For x = (2, 0, 0), y = (0,
    // 3, 0) and point = (4, 3, 0), `area` is 36 and the result is 72 / 36 = 2 and 36 / 36 = 1.
    return Meeting{{Dot(Cross(point, y), normal) / area, Dot(Cross(x, point), normal) / area}, distance};
}

std::optional<Vector2> UIRect::ScreenToLocal(const Vector2& screen, const Camera* camera) const {
    auto meeting = Meet(ScreenRay(screen, camera));
    // A plane behind a camera is not visible. Without a camera the ray merely starts at z = 0, so
    // a negative distance is valid.
    if (!meeting || (camera && meeting->distance < 0)) return {};
    return meeting->point;
}

std::optional<Vector3> UIRect::ScreenToWorld(const Vector2& screen, const Camera* camera) const {
    auto point = ScreenToLocal(screen, camera);
    if (!point) return {};
    return TransformPoint({point->x, point->y, 0});
}

bool UIRect::ContainsScreenPoint(const Vector2& screen, const Camera* camera) const {
    auto point = ScreenToLocal(screen, camera);
    return point && rect.Contains(*point);
}

Canvas* UIRect::GetCanvas() const { return Owner().GetInParents<Canvas>(); }

Rect UIRect::ParentRect() const {
    auto* parent = As<UIRect>(Parent());
    return parent ? parent->rect : Rect();
}

Vector2 UIRect::PivotOrigin() const {
    const Rect area = ParentRect();
    // If the anchors coincide, the pivot has no influence here; if they are apart, it picks the
    // point between them.
    const Vector2 fraction = anchorMin + Scale(anchorMax - anchorMin, pivot);
    return area.Min() + Scale(area.Size(), fraction);
}

void UIRect::Arrange() {
    const Vector2 place = PivotOrigin() + anchoredPosition;
    // Skipping an unchanged position avoids marking the subtree as moved.
    if (place != Vector2{localPosition.x, localPosition.y}) {
        localPosition.x = place.x;
        localPosition.y = place.y;
        MarkMoved();
    }

    const Vector2 size = Scale(ParentRect().Size(), anchorMax - anchorMin) + sizeDelta,
                  corner = Vector2() - Scale(pivot, size);
    // The new rectangle must be stored before the recursion, because the children read it through
    // ParentRect.
    const Rect before = std::exchange(rect, {corner.x, corner.y, size.x, size.y});
    // Children depend on this rectangle but not on its position, so a mere move ends here.
    if (rect == before) return;

    ForEachCopy(Owner().Children(), [](SceneObject* child) {
        if (auto* below = As<UIRect>(&child->GetTransform())) below->Arrange();
    });
    // Runs after the children are arranged, so the hooks find their rectangles up to date.
    Owner().NotifyComponents(Component::RectHook, &Component::OnRectChanged);
}

void UIRect::Follow() {
    Arrange();
    // Arrange marks a move only if the local position differs, but the world position can change
    // without that.
    MarkMoved();
}

void UIRect::OnChildrenChanged() {
    // The order of the children determines the drawing order.
    Canvas::MarkOrderStale(Owner());
    // A group further up reads only this rectangle, not its children.
    if (HasLayoutController(Owner())) MarkLayoutForRebuild(*this);
}

void UIRect::OnEnable() { MarkLayoutForRebuild(*this); }
void UIRect::OnDisable() { MarkLayoutForRebuild(*this); }

void UIRect::Rebuild(CanvasPhase phase) {
    // A queued element is also called for PreLayout and PostLayout, where there is nothing to do.
    if (phase == CanvasPhase::Layout) ForceRebuildLayoutImmediate(*this);
}

Ray ScreenRay(const Vector2& screen, const Camera* camera) {
    if (camera) return camera->ScreenPointToRay(screen);
    return {{screen.x, screen.y, 0}, Vector3::Forward};
}

Vector2 WorldToScreen(const Vector3& world, const Camera* camera) {
    if (!camera) return {world.x, world.y};
    const Vector3 screen = camera->WorldToScreen(world);
    return {screen.x, screen.y};
}

}
