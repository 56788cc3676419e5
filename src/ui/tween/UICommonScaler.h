#pragma once

#include "ui/tween/VeskTweenerParam.h"

namespace engine {
class Graphic;
}

namespace morvane {

// The press feedback that all buttons share: at most one transform is scaled and one graphic tinted at a time. A new
// press first restores the previous one.
//
// The feedback undoes only its own change. If anything else sets a scale or colour meanwhile, it returns to that one.
namespace UICommonScaler {

bool IsIngoreSet(std::string_view name); // backgrounds and masks with these names give no feedback

// Tweens the scale from originalScale * from to originalScale * to.
void AddScaler(Transform* pTrans, const Vector3& originalScale, float from, float to, float fTime);
void AddHightLight(Graphic* uiGraphic, const Color& originalColor, const Color& from, const Color& to, float fTime);

// These set what the feedback of that widget returns to, if it has any.
void ReplaceOriginalScaler(const Transform* pTrans, const Vector3& originalScale);
void ReplaceOriginalHightLight(const Graphic* uiGraphic, const Color& originalColor);

// These return the widget's scale or colour as it is without the feedback.
const Vector3& ScaleBeneath(const Transform& transform);
Color ColorBeneath(const Graphic& graphic);

void Clear();                            // stops both feedbacks and restores their targets
void OnDestroy(const Transform* pTrans); // clears if this transform is the scaled one

void OnScaleTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status);
void OnColorTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status);

}

}
