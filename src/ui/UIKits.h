#pragma once

#include "ui/UIBaseFramework.h"

namespace morvane {

class UISerialized;

// How an image is scaled to fit the screen. The aspect ratio is always kept.
enum class EFitScreenType : int {
    AutoFull,   // Fits the width or the height, whichever leaves the other further from the screen's size.
    AutoNearly, // Fits the width or the height, whichever leaves the other closer to the screen's size.
    FitWidth,
    FitHeight,
};

enum class AnchorPresets : int {
    TopLeft,
    TopCenter,
    TopRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    BottomLeft,
    BottonCenter,
    BottomRight,
    BottomStretch,
    VertStretchLeft,
    VertStretchRight,
    VertStretchCenter,
    HorStretchTop,
    HorStretchMiddle,
    HorStretchBottom,
    StretchAll,
};

enum class PivotPresets : int {
    TopLeft,
    TopCenter,
    TopRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    BottomLeft,
    BottomCenter,
    BottomRight,
};

// The system's way to the game's UI framework, and helpers for anchors and screen sizes. Without a UI framework, the
// forwarding functions return null or false and do nothing.
class UIKits {
public:
    UIKits() = delete;

    static UIBaseFramework* GetUIFramework();

    // Panel types are positive. The two templates also accept 0, and then find the panel by its class.
    static bool IsShowUI(int uiType);
    static UIHandle* ShowUI(int uiType);
    static void HideUI(int uiType);
    template<class T> static T* ShowUI(int uiType = 0) {
        UIBaseFramework* ui = GetUIFramework();
        return ui ? ui->CastShowUI<T>(static_cast<uint16_t>(uiType)) : nullptr;
    }
    template<class T> static T* CastGetUI(bool bAuto = true, int uiType = 0) {
        UIBaseFramework* ui = GetUIFramework();
        return ui ? ui->CastGetUI<T>(static_cast<uint16_t>(uiType), bAuto) : nullptr;
    }

    static void SetScreenOrientation(ScreenOrientation orientation);
    static Canvas* GetUICanvasRoot();
    static UIRect* GetDynamicUIRoot(int order = 0);
    static UIRect* GetStaticUIRoot();
    static UIRect* GetAutoUIRoot(int order = 0); // The dynamic root, or else the static one.
    static Camera* GetUICamera();
    static bool IsInView(const Transform* transform);
    [[nodiscard]] static bool WorldPosToUIPos(
        const Vector3& worldPos, bool bLocal, Vector3& point, const Camera* cam = nullptr);
    [[nodiscard]] static bool ScreenPosToUIPos(const Vector3& screenPos, bool bLocal, Vector3& point);

    static void SetAnchor(UIRect& source, AnchorPresets allign, int offsetX = 0, int offsetY = 0);
    static void SetPivot(UIRect& source, PivotPresets preset);

    static float GetCanvasScaler();       // Screen pixels per canvas unit.
    static Vector2 GetCanvasSize();       // The screen in canvas units.
    static Vector2 GetReallyResolution(); // The resolution that the UI is designed for.
    // Returns the screen's width (FitWidth) or height (any other type) relative to the designed one.
    static float ScaleWithScreenSize(EFitScreenType eType);
    // Scales `size` to fit the screen, and returns the scale factor.
    static float ScaleWithScreenSize(EFitScreenType eType, Vector2& size);
    // Sets the scale of a fitted image. It is 1, since fitting already uses the designed resolution.
    static void ScaleWithScreenScale(Vector3& scale) { scale = Vector3::One; }

    // Plays, or with bRewind restarts, every TweenAnimation among the widgets. Returns whether there is one.
    static bool PlayTween(UISerialized* uiSerializeds, bool bRewind);
};

}
