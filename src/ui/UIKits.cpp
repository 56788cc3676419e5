/*
 * Forwards panel, root and coordinate calls to the main module's UI framework, and computes
 * anchors, pivots and scale factors. Forward looks the framework up on each call, so no pointer to
 * it is kept here. The size functions build on one another: GetCanvasSize divides the screen by
 * GetCanvasScaler, and the ScaleWithScreenSize that takes a size compares the fitted image with
 * that canvas.
 */
#include "ui/UIKits.h"

#include "engine/ui/core/CanvasScaler.h"
#include "framework/module/ModuleManager.h"
#include "ui/panel/UISerialized.h"
#include "ui/tween/TweenAnimation.h"

#include <cmath>

namespace morvane {

UIBaseFramework* UIKits::GetUIFramework() {
    const AFrameworkBase* framework = ModuleManager::mainModule();
    return framework ? framework->uiFramework() : nullptr;
}

// Calls the UI framework. Without one, returns null, false or nothing.
template<class Result, class... Parameters, class... Args>
static Result Forward(Result (UIBaseFramework::*method)(Parameters...), Args&&... args) {
    UIBaseFramework* ui = UIKits::GetUIFramework();
    // The arguments go on as lvalues, so an output such as `point` reaches the framework as the
    // caller's own variable. Result() is also valid for void, which lets one template serve every
    // return type used here.
    return ui ? (ui->*method)(args...) : Result();
}

// The test comes before the conversion to the framework's uint16_t, in which -1 would turn into
// 65535.
bool UIKits::IsShowUI(int uiType) { return uiType > 0 && Forward(&UIBaseFramework::IsShow, uiType); }
UIHandle* UIKits::ShowUI(int uiType) { return uiType > 0 ? Forward(&UIBaseFramework::ShowUI, uiType) : nullptr; }
void UIKits::HideUI(int uiType) {
    if (uiType > 0) Forward(&UIBaseFramework::HideUI, uiType);
}

void UIKits::SetScreenOrientation(ScreenOrientation orientation) {
    Forward(&UIBaseFramework::SetScreenOrientation, orientation);
}
Canvas* UIKits::GetUICanvasRoot() { return Forward(&UIBaseFramework::GetUICanvasRoot); }
UIRect* UIKits::GetDynamicUIRoot(int order) { return Forward(&UIBaseFramework::GetDynamicUIRoot, order); }
UIRect* UIKits::GetStaticUIRoot() { return Forward(&UIBaseFramework::GetStaticUIRoot); }
Camera* UIKits::GetUICamera() { return Forward(&UIBaseFramework::GetUICamera); }
bool UIKits::IsInView(const Transform* transform) { return Forward(&UIBaseFramework::IsInView, transform); }

UIRect* UIKits::GetAutoUIRoot(int order) {
    UIRect* root = GetDynamicUIRoot(order);
    return root ? root : GetStaticUIRoot();
}

bool UIKits::WorldPosToUIPos(const Vector3& worldPos, bool bLocal, Vector3& point, const Camera* cam) {
    // Without a framework this returns false and leaves `point` as it was, so the result has to be
    // checked before the point is used.
    return Forward(&UIBaseFramework::ConvertWorldPosToUIPos, worldPos, bLocal, point, cam);
}

bool UIKits::ScreenPosToUIPos(const Vector3& screenPos, bool bLocal, Vector3& point) {
    return Forward(&UIBaseFramework::ConvertScreenToUIPos, screenPos, bLocal, point);
}

// Both preset enumerations begin with a 3 x 3 grid, row by row from the top left.
constexpr unsigned GridPresets = 9;
static Vector2 GridPoint(unsigned preset) {
    // Preset 5, MiddleRight, is in column 5 % 3 = 2 and row 5 / 3 = 1, which gives {1, 0.5}. The y
    // axis points up, so the top row has y = 1.
    return {static_cast<float>(preset % 3) / 2, 1 - static_cast<float>(preset / 3) / 2};
}

void UIKits::SetAnchor(UIRect& source, AnchorPresets allign, int offsetX, int offsetY) {
    source.SetAnchoredPosition({static_cast<float>(offsetX), static_cast<float>(offsetY)});

    switch (allign) {
    // Anchors that differ on an axis make the rectangle stretch with its parent along it; equal
    // ones pin it to a point. Here x is pinned to the left edge and y spans the full height.
    case AnchorPresets::VertStretchLeft: return source.SetAnchors({0, 0}, {0, 1});
    case AnchorPresets::VertStretchRight: return source.SetAnchors({1, 0}, {1, 1});
    case AnchorPresets::VertStretchCenter: return source.SetAnchors({0.5f, 0}, {0.5f, 1});
    case AnchorPresets::HorStretchTop: return source.SetAnchors({0, 1}, {1, 1});
    case AnchorPresets::HorStretchMiddle: return source.SetAnchors({0, 0.5f}, {1, 0.5f});
    case AnchorPresets::HorStretchBottom: return source.SetAnchors({0, 0}, {1, 0});
    case AnchorPresets::StretchAll: return source.SetAnchors({0, 0}, {1, 1});
    default:
        // As an unsigned number a negative value becomes large, so one comparison rejects both
        // ends. Values outside the grid leave the anchors alone.
        if (const auto index = static_cast<unsigned>(allign); index < GridPresets)
            source.SetAnchors(GridPoint(index), GridPoint(index));
    }
}

void UIKits::SetPivot(UIRect& source, PivotPresets preset) {
    if (const auto index = static_cast<unsigned>(preset); index < GridPresets) source.SetPivot(GridPoint(index));
}

// Used in place of the scaler's reference resolution when the framework offers no CanvasScaler.
constexpr Vector2 DefaultLandscape{1334, 750}, DefaultPortrait{750, 1334};

static Vector2 ReferenceResolution(const Vector2& fallback) {
    const auto* scaler = As<CanvasScaler>(Forward(&UIBaseFramework::GetUICanvasScaler));
    return scaler ? scaler->referenceResolution : fallback;
}

float UIKits::GetCanvasScaler() {
    const Component* behaviour = Forward(&UIBaseFramework::GetUICanvasScaler);
    // A factor of 1 makes the canvas as large as the screen, and keeps GetCanvasSize from dividing
    // by zero.
    if (!behaviour) return 1;

    const Vector2 screen = theScreen.Size();
    if (const auto* scaler = As<CanvasScaler>(behaviour)) return scaler->ScaleFactorFor(screen);
    // The smaller ratio keeps the whole layout visible: a screen of 2668 x 1125 gives min(2, 1.5)
    // = 1.5.
    return std::min(screen.x / DefaultLandscape.x, screen.y / DefaultLandscape.y);
}

Vector2 UIKits::GetCanvasSize() { return theScreen.Size() / GetCanvasScaler(); }
Vector2 UIKits::GetReallyResolution() { return ReferenceResolution(DefaultPortrait); }

float UIKits::ScaleWithScreenSize(EFitScreenType eType) {
    const Vector2 screen = theScreen.Size(), reference = ReferenceResolution(DefaultLandscape);
    return eType == EFitScreenType::FitWidth ? screen.x / reference.x : screen.y / reference.y;
}

float UIKits::ScaleWithScreenSize(EFitScreenType eType, Vector2& size) {
    const Vector2 resolution = GetReallyResolution(), canvas = GetCanvasSize();
    // Neither component of `size` may be 0, as both are divisors. Each factor makes one side match
    // the designed resolution; the two differences below tell how far the other side then is from
    // the canvas.
    const float byWidth = resolution.x / size.x, byHeight = resolution.y / size.y;
    const float heightOff = std::abs(canvas.y - byWidth * size.y);
    const float widthOff = std::abs(canvas.x - byHeight * size.x);

    float factor = 1;
    switch (eType) {
    // For a design of 750 x 1334, a canvas of 750 x 1624 and a size of 1000 x 1000, byWidth is
    // 0.75 and byHeight 1.334. heightOff is 1624 - 750 = 874 and widthOff 1334 - 750 = 584, so
    // AutoFull takes 0.75 and AutoNearly 1.334. On a tie both take byWidth.
    case EFitScreenType::AutoFull: factor = widthOff > heightOff ? byHeight : byWidth; break;
    case EFitScreenType::AutoNearly: factor = widthOff < heightOff ? byHeight : byWidth; break;
    case EFitScreenType::FitWidth: factor = byWidth; break;
    case EFitScreenType::FitHeight: factor = byHeight; break;
    }

    size = size * factor;
    return factor;
}

bool UIKits::PlayTween(UISerialized* uiSerializeds, bool bRewind) {
    if (!uiSerializeds) return false;

    bool isFound = false;
    for (const auto& entry : uiSerializeds->Widgets)
        if (auto* tween = As<TweenAnimation>(entry.widget)) {
            if (bRewind) tween->Restart();
            else tween->Play();
            isFound = true;
        }
    return isFound;
}

}
