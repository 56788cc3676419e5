#pragma once

#include "engine/math/Matrix.h"
#include "engine/scene/Component.h"

namespace engine {

// Where a scene object is. Every scene object has exactly one, as its first component. Euler angles are degrees.
class Transform : public Component {
    TYPE(Transform, Component)
public:
    const Vector3& LocalPosition() const { return localPosition; }
    const Quaternion& LocalRotation() const { return localRotation; }
    const Vector3& LocalScale() const { return localScale; }
    Vector3 LocalEulerAngles() const { return localRotation.EulerAngles(); }
    virtual void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(const Vector3& scale);
    void SetLocalEulerAngles(const Vector3& degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }

    Vector3 Position() const;
    Quaternion Rotation() const;
    Vector3 LossyScale() const; // the scale in the world, as far as one can be told
    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }

    Vector3 Forward() const { return Rotation() * Vector3::Forward; }
    Vector3 Up() const { return Rotation() * Vector3::Up; }
    Vector3 Right() const { return Rotation() * Vector3::Right; }
    void SetForward(const Vector3& direction) { SetRotation(Quaternion::LookRotation(direction)); }
    void LookAt(const Vector3& point, const Vector3& up = Vector3::Up);

    const Matrix4x4& LocalToWorld() const;
    // Along an axis that is scaled to nothing, every point of the world lies at 0.
    Matrix4x4 WorldToLocal() const;
    Vector3 TransformPoint(const Vector3& local) const { return LocalToWorld().MultiplyPoint3x4(local); }
    Vector3 InverseTransformPoint(const Vector3& world) const { return WorldToLocal().MultiplyPoint3x4(world); }
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

    Transform* Parent() const;

    // Another number whenever the pose in the world may have changed.
    uint32_t Version() const { return LocalToWorld(), version; }
    void MarkMoved();

    // Takes up what was changed behind its back: its parent, or its fields.
    virtual void Follow() { MarkMoved(); }
    virtual void OnChildrenChanged(); // one came, went or has another place among them; tells those above

protected:
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale = Vector3::One;

private:
    mutable Matrix4x4 localToWorld;
    mutable bool isMatrixStale = true;
    uint32_t version = 1;

    FIELDS(localPosition, localRotation, localScale)
};

}
