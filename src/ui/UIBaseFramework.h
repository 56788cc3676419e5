#pragma once

#include "engine/math/Vector.h"
#include "engine/render/Screen.h"
#include "framework/module/UIHandle.h"

#include <set>

namespace engine {
class Camera;
class Canvas;
class Component;
class Transform;
class UIRect;
}

namespace morvane {

// Opens, stacks and closes panels. The game's scripts implement it and store it in their framework; the system reaches
// it through UIKits. A panel's type is its key in the UIConfig table.
class UIBaseFramework {
public:
    virtual void Clear() = 0;
    virtual void StartUp() = 0;
    virtual void ShowAll() = 0;

    virtual UIHandle* ShowUI(uint16_t type) = 0;
    virtual UIHandle* CreateUI(uint16_t type, bool bShow = false) = 0;
    virtual void HideUI(uint16_t type) = 0;
    virtual void HideAll() = 0;
    virtual void HideAllIngores(const std::set<int>& vIngores = {}) = 0;
    virtual void HideAllIngore(uint16_t uiType) = 0;
    virtual void CloseUI(uint16_t type) = 0;
    virtual void CloseAll() = 0;
    virtual bool IsShow(uint16_t type) = 0;

    // With a type of 0, the panel is found by the class of its handle. bAuto creates a panel that does not exist yet.
    template<class T> T* CastShowUI(uint16_t type = 0) { return As<T>(ShowUI(type ? type : TypeOf(T::type))); }
    template<class T> T* CastGetUI(uint16_t type = 0, bool bAuto = true) {
        return As<T>(GetUI(type ? type : TypeOf(T::type), bAuto));
    }
    virtual UIHandle* GetUI(uint16_t type, bool bAuto) = 0;
    virtual uint16_t TypeOf(const TypeInfo& handleClass) const = 0; // 0 if no panel has that class

    virtual Component* GetUICanvasScaler() = 0;
    virtual Canvas* GetUICanvasRoot() = 0;
    virtual UIRect* GetDynamicUIRoot(int order = 0) = 0;
    virtual UIRect* GetStaticUIRoot() = 0;
    virtual Camera* GetUICamera() = 0;
    virtual void SetScreenOrientation(ScreenOrientation orientation) = 0;

    // A UI position is in world space, or with bLocal in the space of the static root.
    virtual bool IsInView(const Transform* trans) = 0;
    virtual bool ConvertScreenToUIPos(const Vector3& screenPos, bool bLocal, Vector3& point) = 0;
    virtual Vector3 ConvertUIPosToScreen(const Vector3& uiWorldPos) = 0;
    virtual bool ConvertWorldPosToUIPos(
        const Vector3& worldPos, bool bLocal, Vector3& point, const Camera* cam = nullptr) = 0;
    virtual Vector3 UGUIPosToWorldPos(const Camera* cam, const Vector3& uiguiPos, float distance = 0) = 0;

protected:
    ~UIBaseFramework() = default;
};

}
