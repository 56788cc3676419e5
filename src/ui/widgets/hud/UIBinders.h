#pragma once

#include "core/Engine.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/core/UIRect.h"
#include "framework/instance/FollowedTransform.h"

// Components that keep a UI element on another object.

namespace morvane {

// Keeps its element on a UI element, or on the place of the screen where a world object is seen, which only the game's
// UIBaseFramework can tell: without one, the element stays in its corner. The object is chosen whenever the component
// is enabled. To keep a distance from it, move the element's pivot.
class UIBinderTransform : public Component, public CanvasElement {
    TYPE(UIBinderTransform, Component)
public:
    FollowedTransform binderTrans;
    std::string binderName; // of a transform in DyncmicTransformCollects; it takes precedence
    bool isUpdate = true;

    // The root bone of the bound object's skinned mesh. If this is null, a world object is followed itself.
    Transform* BinderTran() const;

    void OnPooled() override { binderTrans = nullptr; }
    void Awake() override;
    void OnReuse() override { Awake(); }
    void OnEnable() override;
    void OnDisable() override { m_pBinder = nullptr; }
    void LateUpdate() override { CanvasPass::QueueLayout(*this); }
    void Rebuild(CanvasPhase phase) override; // after all late updates, which move the camera

private:
    FollowedTransform m_pBinder;
    Ref<Transform> m_pAuthored;

    FIELDS(Named("binderTrans", m_pAuthored), binderName, isUpdate)
};

// Keeps a rectangle at the world position of another object, for canvases that stand in the world.
class Bind3DTo2D : public Component {
    TYPE(Bind3DTo2D, Component)
public:
    FollowedTransform MovingObj;
    Ref<UIRect> FollowingObj;
    Ref<Canvas> RootCanvas; // for the game's scripts
    Vector3 Offset;

    void OnPooled() override { MovingObj = nullptr; }
    void Awake() override;
    void OnReuse() override { Awake(); }
    void Update() override;

private:
    Ref<Transform> m_pAuthored;

    FIELDS(Named("MovingObj", m_pAuthored), FollowingObj, RootCanvas, Offset)
};

}
