#pragma once

#include "engine/math/Matrix.h"
#include "engine/scene/Component.h"
#include "engine/scene/EffectLayer.h"

namespace engine {

class Pose;

// The position, rotation and scale of a scene object, and always its first component. Euler angles are in degrees.
// Main thread only, also for reads: the first one after an animation computes the figure's pose.
//
// Effects change the world pose, in which the object is seen, but not the local one. See EffectLayer.
class Transform : public Component, public EffectLayer {
    TYPE(Transform, Component)
public:
    const Vector3& LocalPosition() const { return Settled().localPosition; }
    const Quaternion& LocalRotation() const { return Settled().localRotation; }
    const Vector3& LocalScale() const { return Settled().localScale; }
    Vector3 LocalEulerAngles() const { return LocalRotation().EulerAngles(); }
    virtual void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(const Vector3& scale);
    void SetLocalEulerAngles(const Vector3& degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }

    Vector3 Position() const;
    Quaternion Rotation() const;
    Vector3 LossyScale() const; // the world scale; approximate if the hierarchy is skewed
    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void SetPosition(const Vector3& position); // of the object itself; its effects are seen on top
    void SetRotation(const Quaternion& rotation);
    void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }

    Vector3 Forward() const { return Rotation() * Vector3::Forward; }
    Vector3 Up() const { return Rotation() * Vector3::Up; }
    Vector3 Right() const { return Rotation() * Vector3::Right; }
    void SetForward(const Vector3& direction) { SetRotation(Quaternion::LookRotation(direction)); }
    void LookAt(const Vector3& point, const Vector3& up = Vector3::Up);

    const Matrix4x4& LocalToWorld() const;
    // An axis with a scale of zero maps every world point to 0.
    Matrix4x4 WorldToLocal() const;
    // Maps local points into the space of `target`. Unlike a detour through world space, it is unaffected by the pose
    // of their common ancestors. Layouts leave the effects out.
    Matrix4x4 LocalToSpaceOf(const Transform& target, bool includesEffects = true) const;
    Vector3 TransformPoint(const Vector3& local) const { return LocalToWorld().MultiplyPoint3x4(local); }
    Vector3 InverseTransformPoint(const Vector3& world) const { return WorldToLocal().MultiplyPoint3x4(world); }
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

    Transform* Parent() const;

    // Returns a number that changes whenever the world pose may have changed.
    uint32_t Version() const {
        LocalToWorld(); // `version` advances only when a valid matrix becomes stale
        return version;
    }
    void MarkMoved();

    // Writes the pose that this transform awaits, if any (see Pose). Only code that reads or copies the fields directly
    // has to call it.
    void Settle() const {
        if (awaited) SettlePose();
    }

    // Updates derived state after the parent changed, or after the fields were written directly.
    virtual void Follow() { MarkMoved(); }
    // Called when a child is added, removed or reordered; notifies the ancestors.
    virtual void OnChildrenChanged();

    Vector4 OwnValue(EffectKind kind) const override;
    void SetOwnValue(EffectKind kind, const Vector4& value) override;

protected:
    void OnEffectChanged() override { MarkMoved(); }

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale = Vector3::One;

private:
    friend class Pose;

    void SettlePose() const;
    const Transform& Settled() const {
        Settle();
        return *this;
    }
    struct LocalPose {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale;

        Matrix4x4 ToParent() const { return Matrix4x4::TRS(position, rotation, scale); }
        Matrix4x4 FromParent() const;
    };
    LocalPose GetPose(bool includesEffects = true) const;

    mutable Matrix4x4 localToWorld;
    mutable bool isMatrixStale = true;
    uint32_t version = 1;
    Pose* awaited = nullptr; // the matrix is stale as long as it is set

    FIELDS(localPosition, localRotation, localScale)
};

}
