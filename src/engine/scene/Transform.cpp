/*
 * Keeps a lazily computed local-to-world matrix for each transform. Setters first settle a pose
 * that is still awaited, then write the local value and mark the matrix stale down the tree; world
 * queries rebuild it from the parents on demand. Effects enter through GetPose, so they show in
 * world results while the stored local values stay as they are.
 */
#include "engine/scene/Transform.h"

#include "engine/animation/Pose.h"
#include "engine/scene/SceneObject.h"

namespace engine {

REGISTER(Transform)

Transform* Transform::Parent() const {
    SceneObject* parent = Owner().Parent();
    return parent ? &parent->GetTransform() : nullptr;
}

void Transform::SettlePose() const { awaited->Settle(); }

void Transform::MarkMoved() {
    // This holds because LocalToWorld validates the parents before the child. It also means that
    // several setters in a row raise `version` once, until the matrix is read again.
    if (isMatrixStale) return; // the descendants of a stale transform are stale too

    isMatrixStale = true;
    ++version;
    for (SceneObject* child : Owner().Children()) child->GetTransform().MarkMoved();
}

const Matrix4x4& Transform::LocalToWorld() const {
    if (isMatrixStale) {
        Transform* parent = Parent();
        localToWorld = GetPose().ToParent();
        if (parent) localToWorld = parent->LocalToWorld() * localToWorld;
        isMatrixStale = false;
    }
    return localToWorld;
}

Matrix4x4 Transform::WorldToLocal() const {
    auto isFlat = [](const Vector3& scale) { return scale.x == 0 || scale.y == 0 || scale.z == 0; };
    const Transform* flat = this;
    while (flat && !isFlat(flat->GetPose().scale)) flat = flat->Parent();
    // A zero scale anywhere up the chain makes the matrix singular, so Inverse serves only chains
    // without one. Otherwise each level is undone separately, until the remaining ancestors are
    // free of zeros.
    if (!flat) return LocalToWorld().Inverse();

    const Transform* parent = Parent();
    const Matrix4x4 fromParent = GetPose().FromParent();
    return parent ? fromParent * parent->WorldToLocal() : fromParent;
}

Transform::LocalPose Transform::GetPose(bool includesEffects) const {
    LocalPose pose{LocalPosition(), LocalRotation(), LocalScale()};
    if (!includesEffects) return pose;

    if (const Vector4* offset = SeenChange(EffectKind::Position)) pose.position += ToVector3(*offset);
    // Offsets add up in degrees: own angles of (0, 90, 0) and an offset of (0, 10, 0) give (0,
    // 100, 0). Without an effect the quaternion is kept, which avoids a detour through Euler
    // angles.
    if (const Vector4* offset = SeenChange(EffectKind::Angles))
        pose.rotation = Quaternion::Euler(LocalEulerAngles() + ToVector3(*offset));
    if (const Vector4* factor = SeenChange(EffectKind::Scale)) pose.scale = Scale(pose.scale, ToVector3(*factor));
    return pose;
}

Vector4 Transform::OwnValue(EffectKind kind) const {
    if (kind == EffectKind::Position) return ToVector4(LocalPosition());
    if (kind == EffectKind::Scale) return ToVector4(LocalScale());
    return kind == EffectKind::Angles ? ToVector4(LocalEulerAngles()) : Vector4();
}

void Transform::SetOwnValue(EffectKind kind, const Vector4& value) {
    if (kind == EffectKind::Position) SetLocalPosition(ToVector3(value));
    if (kind == EffectKind::Scale) SetLocalScale(ToVector3(value));
    if (kind == EffectKind::Angles) SetLocalEulerAngles(ToVector3(value));
}

Matrix4x4 Transform::LocalPose::FromParent() const {
    auto invert = [](float factor) { return factor == 0 ? 0 : 1 / factor; };
    const Matrix4x4 unscale = Matrix4x4::TRS({}, {}, {invert(scale.x), invert(scale.y), invert(scale.z)});
    // Undoes ToParent in reverse order, translation first. With position (1, 0, 0), no rotation
    // and scale 2, the parent's point (5, 0, 0) becomes (4, 0, 0) and then (2, 0, 0).
    return unscale * Matrix4x4::TRS({}, rotation.Inverse(), Vector3::One) * Matrix4x4::Translate(-position);
}

Matrix4x4 Transform::LocalToSpaceOf(const Transform& target, bool includesEffects) const {
    Matrix4x4 up;
    const Transform* common = this;
    // Climbs to the nearest level that contains the target. From A/B/C to A/D, `up` is B * C and
    // `down` the inverse of D, so A is never used. In separate trees `common` ends as null and
    // both loops run to their roots.
    for (; common && !target.Owner().IsBelow(common->Owner()); common = common->Parent())
        up = common->GetPose(includesEffects).ToParent() * up;

    Matrix4x4 down;
    for (const Transform* level = &target; level != common; level = level->Parent())
        down = down * level->GetPose(includesEffects).FromParent();
    return down * up;
}

void Transform::OnChildrenChanged() {
    if (Transform* parent = Parent()) parent->OnChildrenChanged();
}

void Transform::SetLocalPosition(const Vector3& position) {
    // Must precede the write, or the awaited pose would later replace the new value.
    Settle();
    localPosition = position;
    MarkMoved();
}
void Transform::SetLocalRotation(const Quaternion& rotation) {
    Settle();
    localRotation = Normalize(rotation);
    MarkMoved();
}
void Transform::SetLocalScale(const Vector3& scale) {
    Settle();
    localScale = scale;
    MarkMoved();
}

Vector3 Transform::Position() const {
    const Matrix4x4& matrix = LocalToWorld();
    return {matrix(0, 3), matrix(1, 3), matrix(2, 3)};
}
Quaternion Transform::Rotation() const {
    Transform* parent = Parent();
    // Composed from quaternions instead of being taken from the matrix, where scale would distort
    // it.
    const Quaternion local = SeenChange(EffectKind::Angles) ? GetPose().rotation : LocalRotation();
    return parent ? Normalize(parent->Rotation() * local) : local;
}
Vector3 Transform::LossyScale() const {
    Transform* parent = Parent();
    if (!parent) return GetPose().scale;

    // Turning the matrix axes back keeps their signs, which lengths would lose. Under a parent
    // scaled (2, 1, 1), an unscaled child turned 90 degrees about z gets (1, 2, 1).
    Quaternion back = Rotation().Inverse();
    const Matrix4x4& matrix = LocalToWorld();
    return {(back * matrix.MultiplyVector(Vector3::Right)).x, (back * matrix.MultiplyVector(Vector3::Up)).y,
        (back * matrix.MultiplyVector(Vector3::Forward)).z};
}

void Transform::SetPosition(const Vector3& position) {
    Transform* parent = Parent();
    // With an unrotated parent at (10, 0, 0) and scale 2, the world point (14, 0, 0) is stored as
    // (2, 0, 0).
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}
void Transform::SetRotation(const Quaternion& rotation) {
    Transform* parent = Parent();
    SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}
void Transform::LookAt(const Vector3& point, const Vector3& up) {
    SetRotation(Quaternion::LookRotation(point - Position(), up));
}

}
