#pragma once

#include "ui/tween/VeskTweenerParam.h"

namespace engine {
class Graphic;
}

namespace morvane {

// The press feedback that all buttons share: at most one transform is scaled and one graphic tinted at a time. A new
// press first restores the previous one.
namespace UICommonScaler {

bool IsIngoreSet(std::string_view name); // backgrounds and masks with these names give no feedback

// Tweens the scale from originalScale * from to originalScale * to.
void AddScaler(Transform* pTrans, const Vector3& originalScale, float from, float to, float fTime);
void AddHightLight(Graphic* uiGraphic, const Color& originalColor, const Color& from, const Color& to, float fTime);

// These notify a running feedback that the widget's own scale or colour has changed.
void ReplaceOriginalScaler(const Transform* pTrans, const Vector3& originalScale);
void ReplaceOriginalHightLight(const Graphic* uiGraphic, const Color& originalColor);

void Clear();                            // stops both feedbacks and restores their targets
void OnDestroy(const Transform* pTrans); // clears if this transform is the scaled one

void OnScaleTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status);
void OnColorTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status);

}

}
